/*
 * Groups teleport ids by the scene they leave from and checks that both ends of each teleport
 * exist. BuildGroups makes the groups, which OnInit then indexes; Check reads the map table
 * through the center.
 */
#include "data/tables/teleport.h"

#include "data/schema/maps.h"
#include "data/static_data_center.h"

void VoskStaticDataTeleport::Describe(engine::TypeBuilder<VoskStaticDataTeleport>& type) {
    VoskStaticDataTable::Describe(type);
    type.Fields<&VoskStaticDataTeleport::group>(engine::fieldReadOnly);
}

void VoskStaticDataTeleport::OnInit() {
    voskStaticIDDataTable::OnInit();
    groupLookupTable.Build(group, &VoskStaticDataTeleportGroup::groupId);
}

void VoskStaticDataTeleport::BuildGroups(const VoskStaticDataCenter&) {
    CollectGroups(
        group, &VoskStaticDataTeleportGroup::groupId, datalist,
        [](const auto& row) { return row.SrcSceneID; },
        [](auto& level, const auto& row) { level.groupedElements.push_back(row.Id); });
}

bool VoskStaticDataTeleportEle::Check(std::vector<std::string>& details,
                                      const VoskStaticDataCenter& center) const {
    // Starts from the base result, so a row that failed there stays bad even when both scenes
    // exist.
    bool good = voskStaticIDData::Check(details, center);
    const auto checkScene = [&](int32_t id, std::string_view message) {
        // Without a map table no scene can be found, and both ends are reported.
        if (center.mapTable && center.mapTable->findItemWithId(id)) return;
        details.push_back(engine::Format(message, id));
        good = false;
    };
    // Both ends are checked whatever the first gives, so one pass can add two messages.
    checkScene(SrcSceneID, "SrcSceneID {0} not exist");
    checkScene(DstSceneID, "DstSceneID {0} not exist");
    return good;
}
