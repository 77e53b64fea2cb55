#include "data/tables/teleport.h"

#include "data/schema/maps.h"
#include "data/static_data_center.h"

void VoskStaticDataTeleport::Describe(engine::TypeBuilder<VoskStaticDataTeleport>& type) {
    VoskStaticDataTable::Describe(type);
    type.Field("group", &VoskStaticDataTeleport::group);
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
    bool good = voskStaticIDData::Check(details, center);
    const auto checkScene = [&](std::string_view field, int32_t id) {
        if (center.mapTable && center.mapTable->findItemWithId(id)) return;
        details.push_back(engine::Format("{0} {1} not exist", field, id));
        good = false;
    };
    checkScene("SrcSceneID", SrcSceneID);
    checkScene("DstSceneID", DstSceneID);
    return good;
}
