#pragma once
// The quests, found by id or by the NPC that offers them.

#include <unordered_map>

#include "data/schema/quests.h"

class VoskStaticDataQuest : public voskStaticIDDataTable<VoskStaticDataQuestEle, int32_t> {
    TARN_TYPE(VoskStaticDataQuest, voskStaticDataTableBase, "VoskStaticDataQuest")
  public:
    void Joined(VoskStaticDataCenter& center) override;
    void OnInit() override;  // also empties the centre's quest story lines

    // The ids of the quests that an NPC offers outside the story lines.
    std::optional<std::vector<int32_t>> GetNpcAcceptQuestListByNpcId(int id) const;
    int GetNpcAcceptQuestCountByNpcId(int id) const;

    std::unordered_map<int32_t, std::vector<int32_t>> npcAcceptTable;

  private:
    engine::Ref<VoskStaticDataCenter> center_;
};
