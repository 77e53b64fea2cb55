/*
 * Groups the reward rows by ranking type and finds a group by its id. BuildGroups stores row ids,
 * not rows, and OnInit indexes the groups, so they must be in place by then.
 */
#include "data/tables/rank_list_reward.h"

#include "core/log.h"

int VoskStaticDataRankListRewardGroup::Count() const {
    return static_cast<int>(groupedElements.size());
}

int VoskStaticDataRankListRewardGroup::RankList(int i) const {
    // Places count from 0. Callers that loop up to Count() never meet the logged case.
    if (i >= 0 && i < Count()) return groupedElements[static_cast<size_t>(i)];
    LogMgr::LogErrorFormat("Ranking {0} has no reward {1} of {2}", groupId, i, Count());
    return 0;
}

void VoskStaticDataRankListReward::Describe(engine::TypeBuilder<VoskStaticDataRankListReward>& type) {
    VoskStaticDataTable::Describe(type);
    type.Fields<&VoskStaticDataRankListReward::group>(engine::fieldReadOnly);
}

void VoskStaticDataRankListReward::OnInit() {
    voskStaticIDDataTable::OnInit();
    // The index is built over group itself, so group must not be changed afterwards without
    // building it again.
    groupLookupTable.Build(group, &VoskStaticDataRankListRewardGroup::groupId);
}

void VoskStaticDataRankListReward::BuildGroups(const VoskStaticDataCenter&) {
    CollectGroups(
        group, &VoskStaticDataRankListRewardGroup::groupId, datalist,
        [](const auto& row) { return row.RankListType; },
        [](auto& ranking, const auto& row) { ranking.groupedElements.push_back(row.Id); });
}
