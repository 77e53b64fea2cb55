/*
 * Sorts the quests that have a story line into one list per story and puts the starting quest at
 * the front. BuildQuestLineList does the work: it gathers the ids from the quest table into
 * storyMap, finds each story's first quest through the prerequisites, and copies the result into
 * questStoryLines. Init empties both, so lookups find nothing until the next build.
 */
#include "data/tables/quest_story_lines.h"

#include "core/log.h"
#include "data/static_data_center.h"
#include "data/tables/quest.h"

namespace {

// True when at least one prerequisite lies in the same story. Prerequisites from other stories
// don't count, so a quest that needs only those can still be the first; 0 means the slot is
// unused.
bool FollowsQuestOf(const std::vector<int32_t>& story, const VoskStaticDataQuestEle& quest) {
    for (int32_t before : {quest.PreQuestID1, quest.PreQuestID2, quest.PreQuestID3, quest.PreQuestID4}) {
        if (before != 0 && std::find(story.begin(), story.end(), before) != story.end()) return true;
    }
    return false;
}

// The first quest that follows none of its own story; 0 when each follows one.
int32_t FindFirstQuest(int32_t storyId, const std::vector<int32_t>& story, VoskStaticDataQuest& quests) {
    int32_t first = 0;
    for (int32_t id : story) {
        const VoskStaticDataQuestEle* quest = quests.findItemWithId(id);
        if (!quest || FollowsQuestOf(story, *quest)) continue;
        // The first candidate in table order wins; further ones are only logged, with the story
        // and their id.
        if (first) {
            LogMgr::LogErrorFormat("任务配置错误:任务线{0}中存在两个及以上可以作为第一个任务的配置{1}",
                                   storyId, id);
        } else {
            first = id;
        }
    }
    return first;
}

}  // namespace

void DataQuestStoryLines::Describe(engine::TypeBuilder<DataQuestStoryLines>& type) {
    type.Fields<&DataQuestStoryLines::questStoryLines>(engine::fieldRuntime);
}

void DataQuestStoryLines::Joined(VoskStaticDataCenter& center) {
    center_ = &center;
}

void DataQuestStoryLines::Init() {
    questStoryLines.clear();
    // Gives storyMap an empty map, which also marks it as present for GetStoryQuestList.
    storyMap.emplace();
}

bool DataQuestStoryLines::BuildQuestLineList() {
    VoskStaticDataQuest* quests = center_ ? center_->questTable.get() : nullptr;
    // This has to come before Init and the loop below: if the stories were emptied later, the
    // lists being built would be lost.
    if (quests) quests->CountKeys();  // a quest table that gets ready empties the stories
    Init();
    if (!quests) return true;
    for (const VoskStaticDataQuestEle& quest : quests->datalist) {
        if (quest.storyLineId == 0) continue;
        std::vector<int32_t>& story = (*storyMap)[quest.storyLineId];
        // An empty list means this is the story's first quest, so each story gets one line, in the
        // order in which the stories turn up in the table.
        if (story.empty()) questStoryLines.push_back({quest.storyLineId, {}});
        story.push_back(quest.Id);
    }
    for (DataQuestStoryLine& line : questStoryLines) {
        std::vector<int32_t>& story = (*storyMap)[line.storyId];
        const int32_t first = FindFirstQuest(line.storyId, story, *quests);
        if (first > 0) {
            auto place = std::find(story.begin(), story.end(), first);
            // Moves the first quest to the front and keeps the order of the others: 4, 5, 6 with
            // first 6 becomes 6, 4, 5.
            std::rotate(story.begin(), place, place + 1);
        }
        line.questLine = story;
    }
    return true;
}

const std::vector<int32_t>* DataQuestStoryLines::GetStoryQuestList(int id) {
    // Makes sure there is a map to search; this doesn't build the stories, so an unknown or
    // unbuilt story gives null.
    if (!storyMap) Init();
    auto found = storyMap->find(id);
    return found == storyMap->end() ? nullptr : &found->second;
}
