#pragma once
// The spawn points of the maps, found by id or by their map.

#include "data/group_index.h"
#include "data/schema/maps.h"

class VoskStaticDataSpawn : public voskStaticIDDataTable<VoskStaticDataSpawnEle, int32_t> {
    TARN_TYPE(VoskStaticDataSpawn, voskStaticDataTableBase, "VoskStaticDataSpawn")
  public:
    static void Describe(engine::TypeBuilder<VoskStaticDataSpawn>& type);

    void OnInit() override;
    void BuildGroups(const VoskStaticDataCenter& center) override;

    // None while the table isn't built.
    const VoskStaticDataSpawnGroup* FindGroup(int id) const { return groupLookupTable.Find(id); }

    std::vector<VoskStaticDataSpawnGroup> group;
    GroupIndex<VoskStaticDataSpawnGroup> groupLookupTable;
};
