/*
 * Exposes the guild, mount, fashion, state action, appearance and skin socket types to scripts
 * through the binder. A member that can be called as it stands is bound by its pointer; where the
 * arguments or the result need reshaping, a lambda is bound under the member's name.
 */
#include "data/copy_for_scripts.h"
#include "data/tables/appearance.h"
#include "data/tables/fashion.h"
#include "data/tables/mount_level.h"
#include "data/tables/npc_guild.h"
#include "data/tables/state_action.h"
#include "engine/script/binder.h"

using engine::script::Binder;

void BindCharacterTables(Binder& binder) {
    binder.Class<VoskStaticDataNpcGuild>().Methods<&VoskStaticDataNpcGuild::GetSameSocietyStatusNpcGuilds>();
    // The lambda's deduced return type drops the reference, so the binder receives a vector of its
    // own and not the table's cached mountSkillList.
    binder.Class<VoskStaticDataMountLevel>().Method(
        "GetMountSkillList", [](VoskStaticDataMountLevel& table) { return table.GetMountSkillList(); });
    binder.Class<VoskStaticDataFashion>().Methods<&VoskStaticDataFashion::InitNpcFashion>().Method(
        "GetRelationNpcAllFashion", [](VoskStaticDataFashion& table, int npc) {
            return CopyForScripts(table.GetRelationNpcAllFashion(npc));
        });
    binder.Class<StateActionTable>().Methods<&StateActionTable::GetDataWithJob>();
    // The problems follow as a second result.
    binder.Class<VoskStaticDataAppearance>().Methods<&VoskStaticDataAppearance::CheckSoundBank>();
    using Look = VoskStaticDataAppearanceEle;
    binder.Class<Look>().Methods<&Look::CheckSoundBank>().Method(
        "CheckAnimHelperAssets", [](const Look& look, std::string_view path) {
            // CheckAnimHelperAssets adds to a collection that its caller supplies, so the lambda
            // provides one and returns the paths as a list of strings.
            AssetPaths paths;
            look.CheckAnimHelperAssets(path, paths);
            return std::vector<std::string>(paths.begin(), paths.end());
        });
    binder.Class<voskAttachmentSkinSocket>()
        .Methods<&voskAttachmentSkinSocket::empty, &voskAttachmentSkinSocket::equal>();
}
