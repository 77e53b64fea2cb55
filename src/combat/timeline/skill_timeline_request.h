/*
 * Carries the calls through which timed items act on one actor. An item's Trigger receives the
 * request as BaseSkillRequest and calls one of the Do or Jump overrides. The private fields hold
 * the state of this one play, because the track and its items are shared by all casts and cannot
 * hold it.
 */
#pragma once
// Plays a skill timeline on an actor.

#include "combat/timeline/base_skill_request.h"
#include "entity/model/base_actor.h"

class SkillTimelineRequest : public BaseSkillRequest {
  public:
    PoolRef<BaseActor> actor;  // the executor, set after Assign
    bool dashEnable = false;   // the timeline has reached its dash

    void Null() override;
    void OnStart() override;
    bool IsFinishedOnUpdate(float runningTime, float deltaTime) override;
    void OnFinished(uint32_t ownerId) override;
    void SetAnimatorSpeed(float speed) override;
    void DoActionX(::ActionStage stage, std::string_view actionName) override;
    void DoVibrate(float shakeTime, engine::Vec3 shakeDirection, const engine::Curve& shakeSpeedCurve,
                   const engine::Curve& shakeMaxOffsetCurve) override;
    void DoCameraMove(float offset, float speed) override;
    void DoMotionBlur(bool flag) override;
    void DoDash() override;
    void DoShift(engine::Vec3 shift, float duration) override;
    void JumpToNextTarget(float speed) override;
    void JumpBack() override;
    // The material refers to the item's own field, so anything that needs it after the call must
    // copy the shared_ptr.
    void DoGhost(bool on, float cycle, float shapeLife,
                 const std::shared_ptr<engine::Material>& material) override;
    void DoHide(bool isHide) override;
    void DoFlyHide(bool isHide, std::string_view socket) override;
    void DoSound(std::string_view eventName) override;
    engine::Transform* GetExecutorTransform() override;
    // SChangeMainLight hands over an empty callBack, so this has to cope with having none.
    void DoChangeMainLight(bool backToNormalflg, float duration, float desVal, float desLuminance,
                           LightCallback callBack) override;
    void DoWeapon(WeaponIdentity identity, WeaponState state, std::string_view socket, bool show) override;
    void DoWeaponFade(WeaponIdentity identity, WeaponState state, std::string_view socket, float dura,
                      const std::shared_ptr<engine::Material>& targetMat, std::string_view matPropName,
                      const engine::Curve& animCurve) override;

  private:
    bool IsOnPlayer() const;  // the player's own role plays it
    void Undo();              // what it has switched on: camera, light, ghosts
    // Goes with STimelineItem::Undoes. Without it, an actor hidden by SOnHideEvent would stay
    // hidden when the timeline is cut short before the item that shows it again.
    void TriggerWhatUndoes();
    void Move(float deltaTime);
    bool HasStayedTooLong() const;

    float playedFor = 0;  // seconds, with freezes
    // A count is enough because the track keeps its items by time: at 3, items 0 to 2 have fired
    // and item 3 is next.
    size_t fired_ = 0;    // so many of the items
    bool jumping = false;
    engine::Vec3 jumpStart{0};
    engine::Vec3 jumpDest{0};
    bool freezesCamera = false;  // for the jump
    bool motionblur = false;
    int ghosting = 0;
    bool cameraMoved = false;
    bool changeMainLighting = false;
};
