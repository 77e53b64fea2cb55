#pragma once
// The quests of each story, the first quest first. Built from the quest table when somebody asks for it; the
// quest table empties it whenever it is made ready.

#include <unordered_map>

#include "data/schema/stories.h"

class DataQuestStoryLines : public StaticDataObject {
    TARN_TYPE(DataQuestStoryLines, StaticDataObject, "DataQuestStoryLines")
  public:
    static void Describe(engine::TypeBuilder<DataQuestStoryLines>& type);

    void Joined(VoskStaticDataCenter& center) override;
    void Init();
    bool BuildQuestLineList();
    const std::vector<int32_t>* GetStoryQuestList(int id);

    std::vector<DataQuestStoryLine> questStoryLines;
    std::optional<std::unordered_map<int32_t, std::vector<int32_t>>> storyMap;

  private:
    engine::Ref<VoskStaticDataCenter> center_;
};
