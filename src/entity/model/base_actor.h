/*
 * Declares the common base of animated entities and the two interfaces that link it to its
 * animation: through one the animator's states report events, through the other the animation asks
 * what the actor is doing. The base answers most questions with false and leaves many hooks empty,
 * so a derived class overrides just what it supports. Component pointers are null until OnResetImp
 * fills them. The remaining fields hold the small state that the base keeps itself, for stopping,
 * looking and the camera.
 */
#pragma once
// An entity with a body: an animated model, weapons, sound and a command queue. Actors of the world and the
// display actors of windows and studios derive from it. Calls on the animation go to body and weapons alike.

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/maths.h"
#include "engine/scene/transform.h"
#include "entity/model/entity.h"

namespace engine {
class Animator;
class Material;
class Transform;
}  // namespace engine
class AnimatorHelper;
class AnimatorHelperCom;
class AnimatorIKCom;
class AnimatorStateCom;
class AppearanceModifyCom;
class CommandCom;
class TreasureProxy;
class WeaponCom;
class WwiseSoundCom;
struct SyncEntityData;
// An enum with a fixed underlying type can be declared without its values. The type given here has
// to match the one in the definition.
enum class WeaponIdentity : int32_t;
enum class WeaponState : int32_t;

// What the states of an animator tell the actor that it belongs to.
class IEntityActionProvider {
  public:
    virtual ~IEntityActionProvider() = default;
    // The argument is the animator whose state is calling. BaseActor compares it with the body's
    // own and ignores the call if they differ.
    virtual void OnIdle(engine::Animator* animator) = 0;
    virtual void OnIdleExit(engine::Animator* animator) = 0;
    virtual void OnStandBy(engine::Animator* animator) = 0;
    virtual void OnStun(engine::Animator* animator) = 0;
    virtual void OnDead(engine::Animator* animator) = 0;
    // True counts one fight state in and false counts one out, so the calls have to come in pairs.
    virtual void OnFightState(engine::Animator* animator, bool value) = 0;
    virtual void OnRun(float speed) = 0;
    virtual void OnStop() = 0;
    virtual void SetAnimatorTrigger(std::string_view name) = 0;
    virtual bool CheckIdleShow(engine::Animator* animator) = 0;
};

// What the animation asks its actor.
class IEntityPropertyProvider {
  public:
    virtual ~IEntityPropertyProvider() = default;
    // BaseActor answers false to this and to the other questions below.
    virtual bool IsIdle() = 0;
    virtual bool IsActiveMoving() = 0;
    virtual bool IsPassiveMoving() = 0;
    virtual bool IsAttacking() = 0;
    virtual bool IsCommandBlocking() = 0;
    virtual bool IsPreparing() = 0;
    virtual bool IsCasting() = 0;
    virtual bool IsHurting() = 0;
};

// Entity also supplies members that the methods use but that are not declared here, among them
// appXXCom, looksCom, effectCom, skillStrategy and the access to the body's proxy.
class BaseActor : public Entity, public IEntityActionProvider, public IEntityPropertyProvider {
  public:
    // The head follows its target only while all of them hold.
    enum class LookAtCondition : int32_t { Camera = 0, Action = 1, Count = 2 };

    ::AnimatorHelperCom* AnimCom() const { return animCom; }
    ::AnimatorStateCom* AnimStateCom() const { return animStateCom; }
    ::WwiseSoundCom* WwiseCom() const { return wwiseCom; }
    ::AnimatorIKCom* AnimIKCom() const { return animIKCom; }
    ::WeaponCom* WeaponCom() const { return weaponCom; }
    ::CommandCom* CommandCom() const { return commandCom; }
    ::AppearanceModifyCom* AppModCom() const { return appModCom; }
    // Refers to the live list, which is replaced when a model is shown and emptied on reset or
    // clear. Do not hold on to iterators or elements across those calls.
    const std::vector<engine::Ref<TreasureProxy>>& TreasureProxies() const { return treasureProxies; }
    ::AnimatorHelper* AnimatorHelper() const;  // the body's, null while it loads

    // --- Animation, for the body and then the weapons
    void SetAnimatorTrigger(std::string_view name) override;
    void ResetAnimatorTrigger(std::string_view name);
    void CrossFade(std::string_view stateName, float transitionDuration);
    void SetAnimatorSpeed(float speed);
    void SetAnimatorEndBegin(bool autoTransition);
    void OverrideAnimation(std::string_view animName, std::string_view clipName);
    void DoAction(std::string_view animName);  // cross-fades to that state; an empty name does nothing
    void OnRun(float speed) override;
    void OnStop() override;
    // Not virtual, but when the time is up Update calls the virtual OnStop(), so an override takes
    // part. A derived class that declares its own OnStop() hides this overload unless it adds a
    // using declaration.
    void OnStop(float delay);  // unless it runs again before
    // Drops a pending stop without stopping; the speed is left alone.
    void ResetStopDelay();
    bool IsMainAnimator(engine::Animator* animator) const;
    void OnStateChange(int stateHash);
    void OnStateExit(int stateHash);

    // --- Weapons
    void ShowWeapon(std::string_view socket);
    void ShowWeapon(WeaponIdentity identity, WeaponState state, std::string_view socket);
    void HideWeapon();
    void HideWeapon(WeaponIdentity identity, WeaponState state);
    void FadeWeapon(WeaponIdentity identity, WeaponState state, float dura,
                    const std::shared_ptr<engine::Material>& targetMat, std::string_view matPropName,
                    const engine::Curve& animCurve);

    // --- Where the head looks
    void IKLookAt(engine::Transform* target);
    void IKLookAtMainCamera();
    void IKLookAtSpecificCamera(std::string_view cameraName);
    // Changes one condition and passes on whether all of them now hold.
    void ActivateLookAt(LookAtCondition condition, bool on);

    // --- Looks
    void UpdateActorLayer();
    void SetupMakeupLight(engine::Vec3 dir, engine::Color color);
    void SetupFakeHighlight(engine::Color color, float scale, float dirX, float dirY) {}
    void TriggerHitRim(float rimDuration, const engine::Curve& rimCurve) {}
    // Counts its requests: each one that switches on needs one that switches off.
    void SwitchGhostShape(bool on, float cycle, float shapeLife,
                          const std::shared_ptr<engine::Material>& material);
    void SwitchOutline(bool on);
    void TriggerShake(engine::Vec3 dir);
    void UpdateFashionEffect(int fashion_id, bool show);
    void ResetTreasurePosition();
    engine::Vec3 GetCameraLookAtOffset() const { return cameraLookatOffset; }
    // Lasts until the next reset, which puts back one unit upwards.
    void SetCameraLookAtOffset(engine::Vec3 offset) { cameraLookatOffset = offset; }

    void OnResetImp() override;
    void Update() override;
    void SetBankName(std::string_view configBankName) override;
    void LoadBank() override;
    // Without force the model's nodes and the sound bank stay loaded.
    void ClearAppearance(bool force) override;
    void ShowRealAppearance() override;
    void OnAppearanceShow(engine::SceneObject* rootObject, bool resetAnim) override;

    // The two overloads are overridden separately. A class that overrides one hides the other for
    // calls made through its own type.
    virtual void ShowAppearance(engine::Transform* trans, int layer) {}
    virtual void ShowAppearance(::EntityProxy* proxy) {}
    virtual std::vector<std::string> ReportPreloadAssets(const SyncEntityData* data) { return {}; }
    virtual bool IsSpEmptyState() { return false; }
    // True by default, as is CheckNpcUp, unlike the other yes-or-no questions here: a derived
    // class has to override these to say no.
    virtual bool NeedSyncLayerOnSoul() { return true; }
    virtual Bati_Highlight_Type GetBatiHighlightType() { return Bati_Highlight_Type::Normal; }
    virtual engine::Color GetSoulColor();
    void OnIdle(engine::Animator* animator) override;
    void OnDead(engine::Animator* animator) override {}
    void OnIdleExit(engine::Animator* animator) override;
    void OnStandBy(engine::Animator* animator) override;
    void OnStun(engine::Animator* animator) override;
    void OnFightState(engine::Animator* animator, bool value) override;
    bool CheckIdleShow(engine::Animator* animator) override { return false; }
    virtual bool CheckNpcUp() { return true; }
    // The base only logs a warning, so a class whose actors can ride has to override this together
    // with HasMount.
    virtual void Mount(int templateId);
    virtual void SyncTreasureShow(int treasureId) {}
    virtual void SwitchDissolveMaterial() {}
    virtual void TriggerDissolve(bool value) {}
    virtual bool HasMount() { return false; }
    bool IsIdle() override { return false; }
    bool IsActiveMoving() override { return false; }
    bool IsPassiveMoving() override { return false; }
    bool IsAttacking() override { return false; }
    bool IsCommandBlocking() override { return false; }
    bool IsPreparing() override { return false; }
    bool IsCasting() override { return false; }
    virtual bool IsNormalAttacking() { return false; }
    bool IsHurting() override { return false; }
    virtual bool IsCollecting() { return false; }
    // Virtual, so a forced ClearAppearance runs the derived class's version.
    virtual void UnLoadBank();

  protected:
    ::CommandCom* commandCom = nullptr;
    ::AppearanceModifyCom* appModCom = nullptr;
    ::AnimatorHelperCom* animCom = nullptr;
    ::AnimatorStateCom* animStateCom = nullptr;
    ::WwiseSoundCom* wwiseCom = nullptr;
    ::AnimatorIKCom* animIKCom = nullptr;
    ::WeaponCom* weaponCom = nullptr;
    std::vector<engine::Ref<TreasureProxy>> treasureProxies;  // of the loaded model
    // The speed last passed to OnRun, or 0 after a stop. It keeps its value while a delayed stop
    // is waiting.
    float moveSpeed = 0;
    engine::Vec3 cameraLookatOffset{0, 1, 0};
    // True only while a delayed stop is waiting; stopDelay and stopTimer, both in seconds, count
    // only then.
    bool needStopDirty = false;
    float stopDelay = 0;
    float stopTimer = 0;
    // Indexed by LookAtCondition. Count is written out as a number, so a new condition needs it
    // raised by hand, and the head then stays still until something switches that condition on
    // too.
    bool lookAtConditions[static_cast<size_t>(LookAtCondition::Count)] = {};
};
