/*
 * Indexes the quests by the NPC that offers them, and resets the story lines whenever the quest
 * table is initialised.
 */
#include "data/tables/quest.h"

#include "data/static_data_center.h"
#include "data/tables/quest_story_lines.h"

void VoskStaticDataQuest::Joined(VoskStaticDataCenter& center) {
    center_ = &center;
}

void VoskStaticDataQuest::OnInit() {
    voskStaticIDDataTable::OnInit();
    for (const VoskStaticDataQuestEle& quest : datalist) {
        // Quests of a story line are left to DataQuestStoryLines, so they don't count as offered
        // by their NPC here.
        if (quest.storyLineId != 0 || !(quest.QuestAcceptType == "qatNpc")) continue;
        std::vector<int32_t>& quests = npcAcceptTable[quest.StartObjectID];
        // OnInit can run again on a filled table, so an id already listed is not added twice.
        if (std::find(quests.begin(), quests.end(), quest.Id) == quests.end()) quests.push_back(quest.Id);
    }
    if (center_ && center_->questStoryTable) center_->questStoryTable->Init();
}

// An NPC without quests gives no list at all, where the count below gives 0.
std::optional<std::vector<int32_t>> VoskStaticDataQuest::GetNpcAcceptQuestListByNpcId(int id) const {
    auto found = npcAcceptTable.find(id);
    return found == npcAcceptTable.end() ? std::nullopt : std::optional(found->second);
}

int VoskStaticDataQuest::GetNpcAcceptQuestCountByNpcId(int id) const {
    auto found = npcAcceptTable.find(id);
    return found == npcAcceptTable.end() ? 0 : static_cast<int>(found->second.size());
}
