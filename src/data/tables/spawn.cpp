/*
 * BuildGroups gathers the row ids by GetKey2 into one group for each key, and OnInit then makes
 * the groups findable, so the groups have to be there before OnInit runs.
 */
#include "data/tables/spawn.h"

void VoskStaticDataSpawn::Describe(engine::TypeBuilder<VoskStaticDataSpawn>& type) {
    VoskStaticDataTable::Describe(type);
    type.Fields<&VoskStaticDataSpawn::group>(engine::fieldReadOnly);
}

void VoskStaticDataSpawn::OnInit() {
    voskStaticIDDataTable::OnInit();
    // When a group id repeats, the first group is the one found.
    groupLookupTable.BuildKeepingFirst(group, &VoskStaticDataSpawnGroup::groupId, name);
}

void VoskStaticDataSpawn::BuildGroups(const VoskStaticDataCenter&) {
    CollectGroups(
        group, &VoskStaticDataSpawnGroup::groupId, datalist, [](const auto& row) { return row.GetKey2(); },
        [](auto& map, const auto& row) { map.groupedElements.push_back(row.Id); });
}
