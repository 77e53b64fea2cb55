#pragma once
// The lines that are spoken, found by their text id or as whole dialogues.

#include "data/group_index.h"
#include "data/schema/quests.h"

class VoskStaticDataDialogue : public voskStaticIDDataTable<VoskStaticDataDialogueEle, std::string> {
    TARN_TYPE(VoskStaticDataDialogue, voskStaticDataTableBase, "VoskStaticDataDialogue")
  public:
    static void Describe(engine::TypeBuilder<VoskStaticDataDialogue>& type);

    void OnInit() override;
    void BuildGroups(const VoskStaticDataCenter& center) override;

    // The lines of a dialogue; none, with a log line, when there is no such dialogue.
    const std::vector<const VoskStaticDataDialogueEle*>* GetDialogue(int id);
    std::string GetDialogueBankName(int id) const;
    void InitDialogsMap();

    std::vector<VoskStaticDataDialogueList> dialoguesList;
    GroupIndex<VoskStaticDataDialogueList> dialogsMap;
    std::unordered_map<int32_t, std::string> dialogueBankMap;
};
