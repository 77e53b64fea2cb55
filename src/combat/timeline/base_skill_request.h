#pragma once
// Plays one timeline on one executor for one cast. A command drives it: OnStart once, IsFinishedOnUpdate each
// frame until it is true, OnFinished once; the command gives it back. The timeline's items call the Do...
// hooks.

#include <memory>

#include "combat/skills/skill_contexts.h"
#include "combat/timeline/timeline_assets.h"
#include "core/pool.h"

class BaseSkillRequest : public RenewObject {
  public:
    using LightCallback = std::function<void()>;

    bool blocking = true;  // no newer command may cut it

    BaseSkillRequest() = default;
    BaseSkillRequest(const BaseSkillRequest&) = delete;

    void Assign(const STimelineTrack* timeline, SkillXContext* skill, SpellContext* spell);
    const STimelineTrack* TimelineTrack() const { return timelineTrack.Get(); }
    SkillXContext* SkillContex() const { return skillCtx.Get(); }
    void SetSkillContex(SkillXContext* value);
    ::SpellContext* SpellContext() const { return spellCtx.Get(); }
    void SetSpellContext(::SpellContext* value) { spellCtx = Hold<::SpellContext>(value); }
    int CurrentStage() const { return currentStage; }
    bool IsActive() const { return currentStage >= 0; }
    ::ActionStage ActionStage() const { return actionStage; }
    bool SyncAttackDamage(DamageInfo* damage);  // true when it shows the damage itself

    void Reset() override { Null(); }
    void OnDelete() override;
    virtual void Null();
    virtual void OnStart();
    virtual bool IsFinishedOnUpdate(float runningTime, float deltaTime) { return true; }
    virtual void OnFinished(uint32_t ownerId);
    virtual void SetAnimatorSpeed(float speed) {}
    virtual void DoActionX(::ActionStage stage, std::string_view actionName) {}
    virtual void DoHit(const SOnHitEvent* hitEvent);
    virtual void DoEffect(const SEffectItem* effectItem, bool hasSpecificTarget);
    virtual void SetPlaybackSpeed(float speed);
    virtual void DoVibrate(float shakeTime, engine::Vec3 shakeDirection, const engine::Curve& shakeSpeedCurve,
                           const engine::Curve& shakeMaxOffsetCurve) {}
    virtual void DoCameraMove(float offset, float speed) {}
    virtual void DoMotionBlur(bool flag) {}
    virtual void DoDash() {}
    virtual void DoAfterImage() {}
    virtual void DoStiffness(bool flag) { blocking = flag; }
    virtual void DoFreeze(float freezeTime);
    virtual void OnFreeze(bool freeze);
    virtual void DoShift(engine::Vec3 shift, float duration);
    virtual void JumpToNextTarget(float speed) {}
    virtual void JumpBack() {}
    virtual void DoGhost(bool on, float cycle, float shapeLife,
                         const std::shared_ptr<engine::Material>& material) {}
    virtual void DoHide(bool isHide) {}
    virtual void DoFlyHide(bool isHide, std::string_view socket) {}
    virtual void DoSound(std::string_view eventName);
    virtual engine::Transform* GetExecutorTransform() { return nullptr; }
    virtual void DoChangeMainLight(bool backToNormalflg, float duration, float desVal, float desLuminance,
                                   LightCallback callBack) {}
    virtual void DoWeapon(WeaponIdentity identity, WeaponState state, std::string_view socket, bool show) {}
    virtual void DoWeaponFade(WeaponIdentity identity, WeaponState state, std::string_view socket, float dura,
                              const std::shared_ptr<engine::Material>& targetMat,
                              std::string_view matPropName, const engine::Curve& animCurve) {}

  protected:
    // Has the executor play the track's own clips in place of those that its genre has.
    void OverrideActions(
        const std::function<void(std::string_view animation, std::string_view clip)>& override) const;
    // False when the item has ended this request: it may strike the executor himself.
    bool Fire(const STimelineItem& item);
    // True as long as it lasts. With its end, what is left of the step goes on.
    bool IsFrozenFor(float& deltaTime);
    void ApplyDamage(DamageInfo* damage, const SOnHitEvent* hitEvent, bool isLate);
    bool OnDamageReceived(DamageInfo* damage);

    engine::Ref<const STimelineTrack> timelineTrack;
    Hold<SkillXContext> skillCtx;
    Hold<::SpellContext> spellCtx;
    int currentStage = 0;
    ::ActionStage actionStage = ::ActionStage::Begin;
    int currentHitIndex = -1;
    float totalHitDamagePercent = 0;
    float leftFreezeTime = 0;
    bool freezing = false;
    float elapsedTime = 0;
    float playbackSpeed = 1;
    float playbackSpeedPlus = 1;
    int damageCount = 0;
    float damageTime = 0;
    float moveSpeed = 0;
    engine::Vec3 moveDest{0};
    bool interrupted = false;

  private:
    void DoUnfreeze();
    void LeaveCast();

    bool hasStarted = false;
    bool countsForCast = false;
    // Made once: many requests begin in each second of a fight. It is with the cast from start to finish.
    const engine::Callback<void(bool)> onFreeze_ = [this](bool freeze) {
        if (hasStarted) OnFreeze(freeze);
    };
};
