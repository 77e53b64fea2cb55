#pragma once
// The achievements of each achievement group. No table: it is built by its first search.

#include "data/group_index.h"
#include "data/schema/rewards.h"

class DataAchieveGroup : public StaticDataObject {
    TARN_TYPE(DataAchieveGroup, StaticDataObject, "DataAchieveGroup")
  public:
    static void Describe(engine::TypeBuilder<DataAchieveGroup>& type);

    void Init();  // throws when a group id repeats
    // None for a group without achievements, too.
    const std::vector<int32_t>* GetAchieveList(int id);
    void BuildGroups(const VoskStaticDataCenter& center) override;

    std::vector<AchieveGroupData> achieveGroupDataList;
    std::optional<std::unordered_map<int32_t, const std::vector<int32_t>*>> achieveGroupMap;
};
