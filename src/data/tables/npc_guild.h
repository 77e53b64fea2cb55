#pragma once
// The guilds of the NPCs.

#include "data/schema/npcs.h"

class VoskStaticDataNpcGuild : public voskStaticIDDataTable<VoskStaticDataNpcGuildEle, int32_t> {
    TARN_TYPE(VoskStaticDataNpcGuild, voskStaticDataTableBase, "VoskStaticDataNpcGuild")
  public:
    // The first three guilds of that status; always three places, the rest of them empty.
    std::vector<const VoskStaticDataNpcGuildEle*> GetSameSocietyStatusNpcGuilds(int status) const;
};
