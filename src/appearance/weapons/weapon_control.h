#pragma once
// On the model of a weapon: in which states of its owner it shows, and in which hand. Some move by themselves.

#include "appearance/animation/animator_helper_com.h"
#include "appearance/weapons/weapon_com.h"
#include "engine/base/maths.h"
#include "engine/gfx/renderer.h"
#include "engine/scene/component.h"
#include "entity/model/base_actor.h"

class AnimatorHelperCom;
class AppearanceXXNode;

class WeaponSocket : public engine::Asset {
    TARN_TYPE(WeaponSocket, engine::Asset, "WeaponSocket")
  public:
    static void Describe(engine::TypeBuilder<WeaponSocket>& type);
    std::vector<std::string> states;  // of the owner's animator
    bool show = false;
    std::string socket;  // empty: wherever it hangs
};

class WeaponControl : public engine::Component, public IEntityActionProvider, public IEntityPropertyProvider {
    TARN_TYPE(WeaponControl, engine::Component, "WeaponControl")
  public:
    static void Describe(engine::TypeBuilder<WeaponControl>& type);
    std::vector<std::shared_ptr<WeaponSocket>> weaponSockets;  // the first that fits counts
    WeaponState weaponState = WeaponState::Default;

    static bool IsWeaponIdentity(AppearanceIdentity identity);
    AppearanceXXNode* TheNode() const { return theNode_; }
    void SetTheNode(AppearanceXXNode* node) { theNode_ = node; }
    AnimatorHelperCom* AnimCom() const { return animCom.get(); }

    void OnInit(BaseActor* owner);
    void OnStateChange(int stateHash, BaseActor* owner);
    void Show(std::string_view socketName);
    void Hide();

    void OnIdle(engine::Animator* animator) override;
    void OnIdleExit(engine::Animator*) override {}
    void OnStandBy(engine::Animator* animator) override;
    void OnStun(engine::Animator* animator) override;
    void OnDead(engine::Animator*) override {}
    void OnFightState(engine::Animator* animator, bool value) override;
    void OnRun(float speed) override;
    void OnStop() override;
    void SetAnimatorTrigger(std::string_view name) override;
    bool CheckIdleShow(engine::Animator*) override { return false; }

    // A weapon does nothing by itself.
    bool IsIdle() override { return false; }
    bool IsActiveMoving() override { return false; }
    bool IsPassiveMoving() override { return false; }
    bool IsAttacking() override { return false; }
    bool IsCommandBlocking() override { return false; }
    bool IsPreparing() override { return false; }
    bool IsCasting() override { return false; }
    bool IsHurting() override { return false; }

  private:
    AppearanceXXNode* theNode_ = nullptr;  // the part, which holds this model
    std::unique_ptr<AnimatorHelperCom> animCom;
};

// Lets a weapon fade out and hides it then.
class WeaponFadeControl : public engine::Component {
    TARN_TYPE(WeaponFadeControl, engine::Component, "WeaponFadeControl")
  public:
    void Begin(WeaponControl* control, float duration, std::shared_ptr<engine::Material> material,
               std::string_view propertyName, const engine::Curve& curve);
    void Enabled() override;
    void Update() override;
    void Disabled() override;

  private:
    engine::Ref<WeaponControl> weaponControl;
    bool isFading_ = false;  // ends with the weapon's stay on the model
    float duration = 0;
    float finishTime = 0;
    std::shared_ptr<engine::Material> targetMaterial;
    std::string materialPropName;
    engine::Curve animCurve;
    struct Faded {
        engine::Ref<engine::Renderer> renderer;
        std::vector<std::shared_ptr<engine::Material>> materials;  // its own
    };
    std::vector<Faded> faded_;
};
