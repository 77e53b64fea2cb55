/*
 * Picks guilds by society status in table order.
 */
#include "data/tables/npc_guild.h"

std::vector<const VoskStaticDataNpcGuildEle*> VoskStaticDataNpcGuild::GetSameSocietyStatusNpcGuilds(
    int status) const {
    // The vector starts with three null pointers, so callers must test each place before using it.
    std::vector<const VoskStaticDataNpcGuildEle*> guilds(3);
    size_t found = 0;
    for (const VoskStaticDataNpcGuildEle& guild : datalist) {
        if (guild.societyStatus != status) continue;
        guilds[found++] = &guild;
        if (found == guilds.size()) break;
    }
    return guilds;
}
