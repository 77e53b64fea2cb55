#pragma once
// What an actor's animators show: chooses the default clips of its body by speed, fighting, mount and form,
// and keeps mount, wings and weapon in step. What is asked while the model loads waits for it.

#include <map>
#include <string>
#include <string_view>

#include "engine/base/ref.h"
#include "entity/model/entity_com.h"

class AnimatorHelper;
class IEntityPropertyProvider;
enum class AppearanceIdentity : int32_t;
struct SyncRoleData;

class AnimatorHelperCom : public EntityCom {
  public:
    bool IsTansform = false;  // the form with animations of its own
    bool IsXPGState = false;
    bool IsNeedResetPos = false;  // put the body at the local origin when it is attached
    int fightingRefCount = 0;     // fighting states that the body's animator is in

    AnimatorHelper* Helper() const { return helper.Get(); }
    AnimatorHelper* RideHelper() const { return rideHelper.Get(); }
    AnimatorHelper* WingHelper() const { return wingHelper.Get(); }
    AnimatorHelper* WeaponHelper() const { return weaponHelper.Get(); }
    float Speed() const { return speed; }
    float HpPercent() const { return hpPercent; }
    bool Running() const { return running; }

    void OnInit(AnimatorHelper* animatorHelper, AppearanceIdentity identity, AppearanceIdentity baseIdentity);
    void TryRecoverBackupAnimations();
    void Reset(IEntityPropertyProvider* actor);
    using EntityCom::Reset;
    void SyncDefaults();
    void OnIdle(IEntityPropertyProvider* actor);
    void OnStandBy(IEntityPropertyProvider* actor);
    void OnStun(IEntityPropertyProvider* actor);
    void OnFightState(IEntityPropertyProvider* actor, bool value);
    void ChangeMoveSpeed(float speed);
    void OnRun(IEntityPropertyProvider* actor, float speed) { ChangeMoveSpeed(speed); }
    void OnStop(IEntityPropertyProvider* actor) { ChangeMoveSpeed(0); }
    void ChangeHpPercent(float hp);
    void ChangeFighting(bool fighting, bool needSync);
    void ChangeEndBegin(bool autoTransition);
    void ChangePose(bool value);
    void OnEnterPoseState();
    void OnLeavePoseState();
    void OnDie(bool dirty);
    void OnRelive();
    void ChangeDie(bool die);
    void OverrideAction(std::string_view state, std::string_view action, bool play);
    void SetBackupOnLoadOverride(std::string_view state, std::string_view action);
    void OverrideAnimation(std::string_view animName, std::string_view clipName);
    void CrossFadeInFixedTime(std::string_view stateName, float transitionDuration);
    void OnInitRoleData(const SyncRoleData* detailData);
    void WarmUp();
    void Null();  // forgets the models

    EntityComType ComType() const override { return EntityComType::Animator; }
    void OnResetImp() override;

  private:
    bool HasMount() const;
    std::string GetRideAnimationName(bool isIdle) const;
    AnimatorHelper* ActiveBody() const;
    void SyncAdhering(bool runningChanged);
    void LeaveRide();
    void ApplyBackups(AnimatorHelper* part);

    std::map<std::string, std::string, std::less<>> overrideLookupTable;   // of skill actions
    std::map<std::string, std::string, std::less<>> backupOnLoadOverride;  // asked while nothing was loaded
    std::string backupOnLoadPlayState;
    std::string playingState;
    float playingTransitionDuration = 0;
    int curMountId = 0;
    float speed = 0;
    float hpPercent = 1;
    std::string SexIdleName;
    bool running = false;
    bool hasRidden = false;  // some states have clips of a rider
    engine::Ref<AnimatorHelper> helper;
    engine::Ref<AnimatorHelper> rideHelper;
    engine::Ref<AnimatorHelper> wingHelper;
    engine::Ref<AnimatorHelper> weaponHelper;
};
