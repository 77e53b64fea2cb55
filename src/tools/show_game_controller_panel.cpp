// The showcase's panel: whom to show, what he does, and how fast.

#include "combat/skills/skill_manager.h"
#include "combat/timeline/timeline_assets.h"
#include "core/log.h"
#include "data/game_data.h"
#include "data/schema/characters.h"
#include "engine/base/text.h"
#include "engine/base/time.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/input_field.h"
#include "engine/ui/slider.h"
#include "entity/model/pet.h"
#include "tools/show_game_controller.h"

using COMMON_DEF::ROLE_CLASS_TYPE;

namespace {

// An NPC or a pet by its number, then the classes.
enum Subject { npcSubject, petSubject, firstClass };
// The order matters: SetUI adds the dropdown's entries in it after "npc" and "pet", and PlayChosen
// turns an entry back into a class by subtracting firstClass, so entry 3 is classes[1], the
// werewolf.
constexpr ROLE_CLASS_TYPE classes[] = {ROLE_CLASS_TYPE::rcltMale, ROLE_CLASS_TYPE::rcltWerewolf,
                                       ROLE_CLASS_TYPE::rcltVampire};

void ShowOrHide(const engine::Ref<engine::Button>& button, bool on) {
    if (button) button->Owner()->SetActive(on);
}

std::string TextOf(const engine::Ref<engine::InputField>& input) {
    return input ? std::string(engine::Trim(input->GetText())) : std::string();
}

}  // namespace

void ShowGameController::SetUI() {
    ShowOrHide(playSpawnButton, false);
    if (dropDownList) {
        // These two must stay in the order of Subject, because PlayChosen compares the dropdown's
        // position with its enumerators.
        dropDownList->AddOptions(std::vector<std::string>{"npc", "pet"});
        for (const ROLE_CLASS_TYPE job : classes)
            dropDownList->AddOptions(std::vector<std::string>{NameOf(static_cast<int>(job))});
        // Only an NPC or a pet is chosen by number, so the number field goes away for a class.
        dropDownList->onValueChanged.Add({this, [this](int subject) {
                                              if (npcIdInput)
                                                  npcIdInput->Owner()->SetActive(subject < firstClass);
                                          }});
    }
    if (playButton) playButton->onClick.Add(this, &ShowGameController::PlayChosen);
    if (playSpellButton) playSpellButton->onClick.Add(this, &ShowGameController::PlayChosenSpell);
    if (playSpawnButton) playSpawnButton->onClick.Add(this, &ShowGameController::PlaySpawnAction);
    if (timeScaleSlider) timeScaleSlider->onValueChanged.Add(&engine::Time::SetScale);
    if (runSpeedSlider) runSpeedSlider->onValueChanged.Add(this, &ShowGameController::SetRunSpeed);
}

template <class T>
void ShowGameController::PlayOnly(const SEData<T>& entry,
                                  engine::Routine (ShowGameController::*play)(const SEData<T>&)) {
    // Stopping comes first, so that the stop can't hit the routine started below.
    StopAction();
    SetSpellDropDown(entry.spellIdList);
    // The routine gets the entry by reference, so the row has to stay in place for as long as the
    // routine reads it.
    StartRoutine((this->*play)(entry));
}

void ShowGameController::PlayChosen() {
    // A typed spell has precedence over the list in PlayChosenSpell; one left from the previous
    // subject would hide the new subject's spells.
    if (spellIdInput) spellIdInput->SetText("");
    // Only the pet branch below brings the button back, after its row was found.
    ShowOrHide(playSpawnButton, false);
    const int subject = dropDownList ? dropDownList->Value() : 0;
    if (subject >= firstClass) {
        return PlayOnly(*GetRoleData(static_cast<int>(classes[subject - firstClass])),
                        &ShowGameController::PlayRole);
    }
    const auto id = engine::ParseNumber<int>(TextOf(npcIdInput));
    // Without a number nothing is stopped, and whoever is on show goes on. An unknown number does
    // the same but leaves a warning.
    if (!id) return;
    if (subject == npcSubject) {
        const auto* npc = GetNpcData(*id);
        npc ? PlayOnly(*npc, &ShowGameController::PlayNpc) : LogMgr::LogWarning("找不到这个 npc");
    } else if (const auto* pet = GetPetData(*id)) {
        PlayOnly(*pet, &ShowGameController::PlayPet);
        ShowOrHide(playSpawnButton, true);
    } else {
        LogMgr::LogWarning("找不到这个 pet");
    }
}

void ShowGameController::SetSpellDropDown(const Spells& spellIds) {
    if (!spellDropDownList) return;
    std::vector<std::string> texts;
    for (const int id : spellIds) texts.push_back(std::to_string(id));
    // Without this the spells of the previous subject would stay in the list before the new ones.
    spellDropDownList->ClearOptions();
    spellDropDownList->AddOptions(texts);
}

void ShowGameController::PlayChosenSpell() {
    const std::string typed = TextOf(spellIdInput);
    std::optional<int> id = engine::ParseNumber<int>(typed);
    // Only a typed number is looked up; an id from the list comes from the entry's own spellIdList
    // and is taken as it is.
    if (id && !SkillManager::Instance()->GetPlayerSpellById(*id)) {
        LogMgr::LogError(engine::Format("无法找到该技能 ID: {0}", *id));
        return;
    }
    // The list counts only when nothing was typed. Text that isn't a number leaves id empty, and
    // the method ends at the next check.
    if (typed.empty() && spellDropDownList && !spellDropDownList->Options().empty()) {
        const auto choice = static_cast<size_t>(spellDropDownList->Value());
        id = engine::ParseNumber<int>(spellDropDownList->Options()[choice].text);
    }
    if (!id || !Shown()) return;
    StopAction();
    StartRoutine(PlayAction({*id}));
}

void ShowGameController::PlaySpawnAction() {
    // The cast turns both nobody and a figure that isn't a pet into null, which then passes down
    // through details and row to the single check below.
    const auto* pet = dynamic_cast<Pet*>(Shown());
    const SyncPetData* details = pet ? pet->DetailData() : nullptr;
    const auto* row =
        details ? game::Row(&VoskStaticDataCenter::petTable, details->pet_template_id) : nullptr;
    if (!row || !row->spawnAction) return;
    StopAction();
    StartRoutine(PlayPetAction(row->spawnAction.Get()));
}

void ShowGameController::SetRunSpeed(float speed) {
    BaseActor* shown = Shown();
    if (!shown) return;
    // He is stopped at any speed, so zero or less leaves him standing and a greater one starts the
    // run afresh.
    shown->OnStop();
    if (speed > 0) shown->OnRun(speed);
}
