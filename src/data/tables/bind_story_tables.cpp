/*
 * Exposes the NPC relation lines, the quest stories, the quests and the dialogues to scripts.
 * GetStoryQuestList and GetDialogue return a pointer to a vector, null for an unknown id, so both
 * are wrapped in lambdas that pass the pointer through CopyForScripts.
 */
#include "data/copy_for_scripts.h"
#include "data/tables/dialogue.h"
#include "data/tables/npc_relation_line.h"
#include "data/tables/quest.h"
#include "data/tables/quest_story_lines.h"
#include "engine/script/binder.h"

using engine::script::Binder;

void BindStoryTables(Binder& binder) {
    binder.Class<DataNpcRelationLine>().Methods<&DataNpcRelationLine::GetNpcRelationLineDataByIndex>();
    // GetStoryQuestList finds nothing until BuildQuestLineList has run, because Init only empties
    // the stories.
    binder.Class<DataQuestStoryLines>()
        .Methods<&DataQuestStoryLines::Init, &DataQuestStoryLines::BuildQuestLineList>()
        .Method("GetStoryQuestList", [](DataQuestStoryLines& stories, int id) {
            return CopyForScripts(stories.GetStoryQuestList(id));
        });
    binder.Class<VoskStaticDataQuest>()
        .Methods<&VoskStaticDataQuest::GetNpcAcceptQuestListByNpcId,
                 &VoskStaticDataQuest::GetNpcAcceptQuestCountByNpcId>()
        .Fields<&VoskStaticDataQuest::npcAcceptTable>();
    binder.Class<VoskStaticDataDialogue>()
        .Method("GetDialogue",
                [](VoskStaticDataDialogue& table, int id) { return CopyForScripts(table.GetDialogue(id)); })
        .Methods<&VoskStaticDataDialogue::GetDialogueBankName, &VoskStaticDataDialogue::InitDialogsMap>();
}
