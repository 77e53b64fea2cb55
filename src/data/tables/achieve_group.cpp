/*
 * Collects achievement ids by group from the achievement table and finds them by group id.
 * BuildGroups fills the list, and the first GetAchieveList has Init index it. The map points into
 * the list's elements, so the list must not change after that.
 */
#include "data/tables/achieve_group.h"

#include "data/schema/quests.h"
#include "data/static_data_center.h"

void DataAchieveGroup::Describe(engine::TypeBuilder<DataAchieveGroup>& type) {
    type.Fields<&DataAchieveGroup::achieveGroupDataList>(engine::fieldReadOnly);
}

void DataAchieveGroup::Init() {
    achieveGroupMap.emplace();
    for (const AchieveGroupData& group : achieveGroupDataList) {
        if (group.achieveIdList.empty()) continue;
        // emplace refuses an id that is already there, which is how a repeated group shows.
        if (!achieveGroupMap->emplace(group.id, &group.achieveIdList).second) {
            throw std::invalid_argument("An achievement group stands twice: " + std::to_string(group.id));
        }
    }
}

const std::vector<int32_t>* DataAchieveGroup::GetAchieveList(int id) {
    if (!achieveGroupMap) Init();
    auto found = achieveGroupMap->find(id);
    return found == achieveGroupMap->end() ? nullptr : found->second;
}

void DataAchieveGroup::BuildGroups(const VoskStaticDataCenter& center) {
    CollectGroups(
        achieveGroupDataList, &AchieveGroupData::id, center.achievementTable->datalist,
        [](const auto& row) { return row.achieveGroup; },
        [](auto& group, const auto& row) { group.achieveIdList.push_back(row.Id); });
}
