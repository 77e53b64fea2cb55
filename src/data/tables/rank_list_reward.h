#pragma once
// What the places of each ranking earn. Its groups list the row ids of one ranking.

#include "data/group_index.h"
#include "data/schema/rewards.h"

class VoskStaticDataRankListReward : public voskStaticIDDataTable<VoskStaticDataRankListRewardEle, int32_t> {
    TARN_TYPE(VoskStaticDataRankListReward, voskStaticDataTableBase, "VoskStaticDataRankListReward")
  public:
    using RANK_LIST_TYPE = ::RANK_LIST_TYPE;
    static void Describe(engine::TypeBuilder<VoskStaticDataRankListReward>& type);

    void OnInit() override;  // throws when a group id repeats
    void BuildGroups(const VoskStaticDataCenter& center) override;

    // None while the table isn't built.
    const VoskStaticDataRankListRewardGroup* FindGroup(int id) const { return groupLookupTable.Find(id); }

    std::vector<VoskStaticDataRankListRewardGroup> group;
    GroupIndex<VoskStaticDataRankListRewardGroup> groupLookupTable;
};
