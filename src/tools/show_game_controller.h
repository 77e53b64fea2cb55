#pragma once
// The developers' showcase: a scene that shows roles, NPCs and pets and plays their spells, without a server. It is a
// start-up of its own, with only the managers that this takes, and makes the records that the server would send.
// Left alone it goes once through all of them; a touch of its panel takes over. While it lives, characters and skills
// leave out what concerns the server (game::IsShowcase).

#include "combat/ai/ai_table.h"
#include "engine/base/ordered_map.h"
#include "engine/scene/component.h"
#include "entity/records/sync_data.h"

class Actor;
class ActorProxy;
class STimelineTrack;

namespace engine {
class Button;
class Dropdown;
class InputField;
class Slider;
class Text;
}  // namespace engine

class ShowGameController : public engine::Component {
    TARN_TYPE(ShowGameController, engine::Component, "ShowGameController")
  public:
    static void Describe(engine::TypeBuilder<ShowGameController>& type);
    static constexpr bool lateUpdateLast = true;  // it places the camera

    template <class T>
    struct SEData {
        T syncData;
        std::vector<int> spellIdList;
    };
    template <class T>
    using Entries = std::vector<SEData<T>>;

    static ShowGameController* Instance() { return instance.Get(); }

    engine::HashMap<int, AIElement> aiDict;  // by AI id: the spells of NPCs and pets
    std::string roleInfo;                    // what the title says of the actor on show
    Entries<SyncRoleData> roleDataList;
    Entries<SyncNpcData> npcDataList, allNpcDataList;  // one for each look; all of them
    Entries<SyncPetData> petDataList, allPetDataList;

    void Created() override { instance = this; }
    void Started() override;
    void LateUpdate() override;
    void Destroyed() override;

  private:
    using Spells = std::vector<int>;

    // --- Start
    engine::Routine DoInit();
    void InitProxy();
    void SetRoleData();
    void SetNpcData();
    void SetPetData();
    Spells FindSpells(int aiId) const;
    const SEData<SyncRoleData>* GetRoleData(int roleClass) const;
    const SEData<SyncNpcData>* GetNpcData(int npcTemplateId) const;
    const SEData<SyncPetData>* GetPetData(int petTemplateId) const;

    // --- The actor on show and its target
    void CreateRole(const SyncRoleData& data);
    void CreateNpc(const SyncNpcData& data);
    void CreatePet(const SyncPetData& data);
    void CreateTarget(const SyncNpcData& data);
    static void CreateActorProxy(uint32_t uid);
    void TakeStage(uint32_t uid, const std::string& info);  // once it has its record
    void ClearStage();
    void SetTargetPos(float distance = 4);
    void SetAnimation();
    void SetFacing();
    Actor* Shown() const;  // null while there is none
    static std::string NameOf(int roleClass);

    // --- What it does. Entries stay where they are once they are built.
    engine::Routine StartPlay();
    engine::Routine PlayRole(const SEData<SyncRoleData>& entry);
    engine::Routine PlayNpc(const SEData<SyncNpcData>& entry);
    engine::Routine PlayPet(const SEData<SyncPetData>& entry);
    engine::Routine PlayAction(Spells spellIds);
    engine::Routine PlayPetAction(const STimelineTrack* timeline);
    void StopAction();

    // --- The panel (show_game_controller_panel.cpp)
    void SetUI();
    template <class T>
    void PlayOnly(const SEData<T>& entry,
                  engine::Routine (ShowGameController::*play)(const SEData<T>&));  // ends what runs
    void PlayChosen();
    void PlayChosenSpell();
    void PlaySpawnAction();
    void SetSpellDropDown(const Spells& spellIds);
    void SetRunSpeed(float speed);

    static inline engine::Ref<ShowGameController> instance;
    engine::Ref<ActorProxy> proxy, targetProxy;

    std::vector<std::string> soundBanks;  // of the spells; in the game its scripts load them
    engine::Ref<engine::Text> title;
    engine::Ref<engine::Button> playButton, playSpellButton, playSpawnButton;
    engine::Ref<engine::Dropdown> dropDownList, spellDropDownList;  // whom to show, and which spell
    engine::Ref<engine::InputField> npcIdInput, spellIdInput;
    engine::Ref<engine::Slider> roleRotationSlider, timeScaleSlider, runSpeedSlider;
};
