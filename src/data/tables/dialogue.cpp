/*
 * Groups the dialogue rows by dialogId and serves them as whole dialogues or by the name of their
 * sound bank. BuildGroups fills and sorts dialoguesList; OnInit then derives the bank names from
 * it, while the index for GetDialogue is built at the first request.
 */
#include "data/tables/dialogue.h"

#include "core/log.h"

void VoskStaticDataDialogue::Describe(engine::TypeBuilder<VoskStaticDataDialogue>& type) {
    VoskStaticDataTable::Describe(type);
    type.Fields<&VoskStaticDataDialogue::dialoguesList>(engine::fieldReadOnly);
}

void VoskStaticDataDialogue::OnInit() {
    voskStaticIDDataTable::OnInit();
    dialogueBankMap.clear();
    for (const VoskStaticDataDialogueList& dialogue : dialoguesList) {
        // Dialogues without a bank get no entry, and emplace keeps the first name when a dialogId
        // repeats.
        if (!dialogue.bankName.empty()) dialogueBankMap.emplace(dialogue.dialogId, dialogue.bankName);
    }
}

void VoskStaticDataDialogue::InitDialogsMap() {
    dialogsMap.BuildKeepingFirst(dialoguesList, &VoskStaticDataDialogueList::dialogId, name);
}

// The result points at the dialogue's own line list, which in turn points at rows of datalist, so
// callers must not keep it across a rebuild of the table.
const std::vector<const VoskStaticDataDialogueEle*>* VoskStaticDataDialogue::GetDialogue(int id) {
    if (!dialogsMap.IsBuilt()) InitDialogsMap();
    if (id == 0) {
        LogMgr::ErrorParam(LogMgr::Resource, "dialog config is error : no id");
        return nullptr;
    }
    const VoskStaticDataDialogueList* dialogue = dialogsMap.Find(id);
    if (!dialogue) LogMgr::ErrorParam(LogMgr::Resource, "dialog config is error : for id : {0}", id);
    return dialogue ? &dialogue->dialogList : nullptr;
}

// An unknown id and a dialogue without a bank both give an empty string, and nothing is logged.
std::string VoskStaticDataDialogue::GetDialogueBankName(int id) const {
    auto found = dialogueBankMap.find(id);
    return found == dialogueBankMap.end() ? std::string() : found->second;
}

void VoskStaticDataDialogue::BuildGroups(const VoskStaticDataCenter&) {
    CollectGroups(
        dialoguesList, &VoskStaticDataDialogueList::dialogId, datalist,
        [](const auto& row) { return row.dialogId; },
        [](auto& dialogue, const auto& row) { dialogue.dialogList.push_back(&row); });
    for (VoskStaticDataDialogueList& dialogue : dialoguesList) {
        // Lines are spoken by index, not by table order; lines with the same index keep the order
        // of the table.
        std::stable_sort(dialogue.dialogList.begin(), dialogue.dialogList.end(),
                         [](const auto* a, const auto* b) { return a->index < b->index; });
    }
}
