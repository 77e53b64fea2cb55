/*
 * Keeps references to the weapons of one model and spreads calls over them. OnInit fills the list;
 * UnloadAllWeapons and a reset empty it. In between, the owner's state changes go to all weapons,
 * while Show, Hide and Fade reach those that match both a WeaponIdentity and a WeaponState.
 */
#pragma once
// The weapons of an entity's model. They follow the owner's animator states, and skills show, hide and fade
// them.

#include <string_view>
#include <vector>

#include "appearance/assembly/appearance_types.h"
#include "engine/base/ref.h"
#include "engine/reflect/enum.h"
#include "entity/model/entity_com.h"

namespace engine {
class Animator;
}
class BaseActor;
class WeaponControl;

// Each name needs its counterpart in ConvertToAppearanceIdentity, or it is treated as
// guadian_R_hand.
TARN_ENUM(WeaponIdentity, int32_t, guadian_R_hand, guadian_L_hand, guadian_Shield, guadian_R_talon,
          guadian_L_talon, guadian_TransSpell, Weapon_B)
TARN_ENUM(WeaponState, int32_t, Default, State_1)

class WeaponCom : public EntityCom {
  public:
    void OnInit(std::vector<WeaponControl*> controls, BaseActor* owner);
    // Only drops the references; the weapons are not hidden by it.
    void UnloadAllWeapons() { weapons.clear(); }
    void OnStateChange(int stateHash, BaseActor* owner);
    void Show(WeaponIdentity identity, WeaponState state, std::string_view socketName);
    void Hide(WeaponIdentity identity, WeaponState state);
    void Fade(WeaponIdentity identity, WeaponState state, float duration,
              const std::shared_ptr<engine::Material>& material, std::string_view propertyName,
              const engine::Curve& curve);
    static AppearanceIdentity ConvertToAppearanceIdentity(WeaponIdentity identity);

    // --- For the weapons' own animators
    void OnIdle(engine::Animator* animator);
    void OnStandBy(engine::Animator* animator);
    void OnStun(engine::Animator* animator);
    void OnRun(float speed);
    void OnStop();
    void SetAnimatorTrigger(std::string_view name);
    void ResetAnimatorTrigger(std::string_view name);
    void CrossFade(std::string_view stateName, float duration);
    void CrossFadeInFixedTime(std::string_view name, float duration);
    void SetAnimatorSpeed(float speed);
    void OverrideAnimation(std::string_view stateName, std::string_view clipName);
    void ChangeEndBegin(bool autoTransition);

    EntityComType ComType() const override { return EntityComType::Weapon; }
    void OnResetImp() override { weapons.clear(); }

  private:
    // The three templates are defined in weapon_com.cpp, so they can be used only there.
    template <class Call>
    void ForEach(Call call);
    template <class Call>
    void ForEachAnimated(Call call);
    template <class Call>
    void ForEachOf(WeaponIdentity identity, WeaponState state, Call call);

    // An entry may be empty, so each walk tests it before use.
    std::vector<engine::Ref<WeaponControl>> weapons;
};
