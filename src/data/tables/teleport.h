#pragma once
// The teleport points between scenes, found by id or by the level from which they depart.

#include "data/group_index.h"
#include "data/schema/teleports.h"

class VoskStaticDataTeleport : public voskStaticIDDataTable<VoskStaticDataTeleportEle, int32_t> {
    TARN_TYPE(VoskStaticDataTeleport, voskStaticDataTableBase, "VoskStaticDataTeleport")
  public:
    static void Describe(engine::TypeBuilder<VoskStaticDataTeleport>& type);

    void OnInit() override;  // throws when a group id repeats
    void BuildGroups(const VoskStaticDataCenter& center) override;

    // None while the table isn't built.
    const VoskStaticDataTeleportGroup* FindGroup(int id) const { return groupLookupTable.Find(id); }

    std::vector<VoskStaticDataTeleportGroup> group;
    GroupIndex<VoskStaticDataTeleportGroup> groupLookupTable;
};
