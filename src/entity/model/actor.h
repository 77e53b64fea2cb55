/*
 * Holds what an actor keeps between frames and between proxies, and the hooks through which
 * derived classes change its behaviour. The components are added on the first reset and stay,
 * while the proxy may be absent at any time, so code that needs the body tests for it. Work that
 * cannot finish at once is left in fields here, such as countdowns, flags and stored pushes, and
 * Update moves it on frame by frame. The object is pooled: OnResetImp has to bring such fields
 * back to their starting values before the next use.
 */
#pragma once
// What walks and fights: roles, NPCs, pets. Its proxy drives it each frame while the game is played; commands
// (CommandCom) do the visible work. Server moves are applied at once while the proxy is shown, otherwise
// cached in ServerCacheCom and replayed when it is. The main role overrides the reporting hooks.
//
// Server positions are ints of 4 cm, server speeds (`move_speed`) centimetres a server frame, directions
// 1/8192 of a turn; world positions and speeds are metres. One class in four files: actor.cpp (state,
// appearance), actor_moves.cpp, actor_skills.cpp, actor_states.cpp (death, transforms, visibility).

#include <span>

#include "data/schema/enums/spells.h"
#include "engine/scene/routine.h"
#include "entity/model/base_actor.h"
#include "entity/records/appear_data.h"
#include "hud/hud_node_type.h"

// Where an accessor bears the name of its type, the class writes the type with a leading `::`,
// because inside the class the bare name means the accessor.
class ActorProxy;
class AlertCom;
class AttributeCom;
class AuraCom;
class FriendStrategy;
class OperationCom;
class ServerCacheCom;
class SkillXContext;
class SpellCacheCom;
class SpellCacheItem;
class STimelineTrack;
class SkillTimelineRequest;
class VoskStaticDataAuraEle;
class VoskStaticDataSpellEle;

class Actor : public BaseActor {
  public:
    // A cell is 16 position units wide, 64 divided by 4.
    static constexpr int GRID_LENGTH = 64;       // centimetres of a server grid cell
    // 25 units make a metre, so a server coordinate of 250 lies at 10 metres.
    static constexpr int UNIT_LENGTH = 4;        // centimetres of a server position unit
    // Turns frames into seconds: 8 frames last half a second, and 25 centimetres a frame is 400 a
    // second, or 4 metres.
    static constexpr int CONST_SERVER_FPS = 16;  // server frames a second

    // A push by the server that waits for the hit it belongs to.
    class PassiveMoveData : public SelfRecyleObject {
      public:
        bool dirty = false;  // a server stop has set the final place and angle
        engine::Vec3 dest{0};
        float speed = 0;
        int finishAngle = 0;
        float age = 0;  // seconds
        // The object is pooled, so each field above is cleared here, or an old push would show
        // through in the next.
        void OnResetImp() override;
    };

    bool IsBossFoundInQuest = false;
    ::SpellCacheCom* SpellCacheCom() const { return spellCom; }
    ::OperationCom* OperationCom() const { return operaCom; }
    ::ServerCacheCom* CacheCom() const { return cacheCom; }
    ::AttributeCom* AttrCom() const { return attrCom; }
    ::AuraCom* AuraCom() const { return auraCom; }
    ::AlertCom* AlertCom() const { return alertCom; }
    // Null until SetAppearData and again after a reset. It points into this actor, so it must not
    // be kept beyond either.
    const CharAppearData* AppearData() const { return appearData ? &*appearData : nullptr; }
    void SetAppearData(const CharAppearData& data);  // also its UID
    // Null while the actor has no body, so test it before use.
    ActorProxy* Proxy() const { return proxy.Get(); }
    void SetProxy(ActorProxy* value);  // links both ways
    ::FriendStrategy* FriendStrategy() const { return friendStrategy; }
    HudNodeType ActorHudNodeType() const { return actorHudNodeType; }
    // Only stores the flag; the animation change and the HUD countdown belong to
    // ChangeAnimatorFighting.
    void SetInFighting(bool value) { inFighting = value; }
    void SetBodyCrushed(bool value) { bodyCrushed = value; }  // it bursts when it dies

    // --- State, appearance, HUD
    ::EntityProxy* EntityProxy() override;
    void OnResetImp() override;
    void Update() override;
    void OnFreeze(bool freeze);
    void SetLocked(bool locked) override;
    // Does nothing without a proxy, and the setting is undone by ClearAppearance.
    void SetEnabled(bool enable);  // its skinned renderers
    void WarmUp(int spec) override;
    using BaseActor::ShowAppearance;
    // The using line above keeps the base's other overloads of this name visible, which this
    // override alone would hide. A proxy that is not an ActorProxy is ignored.
    void ShowAppearance(::EntityProxy* proxy) override;
    void OnAppearanceShow(engine::SceneObject* root, bool resetAnim) override;
    void OnAppearanceNodeLoaded(engine::SceneObject* object, AppearanceIdentity identity) override;
    // Clears the model and shows it again on the same proxy; without a proxy it only clears.
    void RefreshAppearance();
    void ClearAppearance(bool force) override;
    // Waits 0.2 seconds and then places the HUD node. Only a run started with true ends the
    // loading state.
    engine::Routine DelayShowHudNode(bool isLoading);
    void ShowHudNode();
    void OnIdle(engine::Animator* animator) override;
    void OnStandBy(engine::Animator* animator) override;
    // Reached from OnIdle and OnStandBy as well as on death, to measure the head again in the new
    // pose.
    void OnDead(engine::Animator* animator) override;
    bool CheckIdleShow(engine::Animator* animator) override;
    bool CheckNpcUp() override;

    // --- What it is doing
    bool IsIdle() override;
    bool IsActiveMoving() override;
    bool IsPassiveMoving() override;
    bool IsAttacking() override;
    bool IsCommandBlocking() override;
    bool IsPreparing() override;
    bool IsCasting() override;
    bool IsNormalAttacking() override;
    bool IsHurting() override;
    bool IsCollecting() override;
    // 0 also stands for no skill, so it cannot tell that case from a stage numbered 0.
    int GetCurrentSkillStage() const;
    uint32_t GetCurrentSkillSeries() const;
    bool IsPlayingSkill(int spellId) const;
    // Stops the current command only, whereas ForceStopAllCommands, used when freezing, stops them
    // all.
    void ForceStopCurrentCommand();
    void ForceStopCurrentCommand(float delay);
    void ForceStopAllCommands();

    // --- Moves
    void MoveTo(engine::Vec3 dest, bool blocking, bool isManual);
    void UpdateDragging(engine::Vec3 dragVec);
    bool CheckMoveCondition(bool isManual);
    static float SpeedServerToClient(int move_speed);
    static float SpeedClientToServer(int speed);
    void StopMoveFromServer(bool is_force, int dest_x, int dest_y, int face_direction);
    void StiffFromServer(uint32_t series_id, uint32_t remain_frame);
    // Places come in server units: a src_x of 100 is 4 metres, not 100.
    void PassiveMoveFromServer(int move_state, int move_speed, int src_x, int src_y, int dest_x, int dest_y,
                               int face_direction);
    void OnDashMove(engine::Vec3 dest, float speed);
    void OnDashMoveWithFaceDir(engine::Vec3 dest, float speed, int faceDir);
    void OnKnockBack(engine::Vec3 dest, float speed);
    void OnDieKnockBack(engine::Vec3 dest, float speed);
    void JumpTo(engine::Vec3 dest, int angle);

    // --- Skills, hits, damage
    void PushSkillRequest(BaseSkillRequest* request) override;
    bool CheckHitIfWillPlay(SkillTimelineRequest* request);
    void PushDieCommand(engine::Vec3 dest, float speed);
    bool HasPassiveMoveData() const;
    void PushSpellCacheItem(SpellCacheItem* cacheItem);
    void CheckoutSpellCacheItem(SkillXContext* skillCtx, bool damageUseOut);
    bool CheckSpellCondition(const VoskStaticDataSpellEle* spellEle);
    void SyncAttackInfo(int spell_id, uint32_t series_id, bool is_empty);
    void SyncAttackDamage(int spell_id, int spell_level, int spell_rune, uint32_t series_id,
                          DamageInfo* damageInfo, uint32_t sponsor_id) override;
    void ShowAttackDamage(const VoskStaticDataSpellEle* spellEle, uint32_t series_id, DamageInfo* damageInfo,
                          uint32_t sponsor_id);
    void OnSkillDamage(int hp_change, uint32_t series_id, DamageInfo* damageInfo,
                       uint32_t sponsor_id) override;
    void ChangeAnimatorFighting(bool fighting);
    void UpdateAttribute(int attr_type, int attr_value);
    bool IsSpEmptyState() override;

    // --- Death, flags, transforms, visibility
    virtual void OnRelive();
    void OnDelete(float duration) override;
    // The span only views the caller's flags, so the array has to live through the call and must
    // not be kept by reference afterwards.
    void AddOperationFlags(std::span<const CHAR_CONTROL_FLAG> flags, bool isNew);
    void ReleaseOperationFlags(std::span<const CHAR_CONTROL_FLAG> flags);
    void RefreshTransformState();
    bool IsTransforming() override;
    int TransformNpcId() const;
    void OnEnterTransform(const VoskStaticDataAuraEle* auraEle, bool dirty);
    void OnExitCaptureTransform();
    void OnExitXpgTransform();
    bool IsVisible() override;
    bool IsLockable(bool deadLock) override;
    bool IsInSafeArea() const;
    // A second name for IsInSafeArea, with the same result.
    bool CheckIsInSafeArea() const { return IsInSafeArea(); }
    bool IsFriend() override { return _isFriend; }
    void SetFriend(bool value);  // the scripts' and the strategies' isFriend
    void RefreshTargetShow();
    void UpdateFriendState();
    engine::Color GetSoulColor() override;

    virtual void OnDie(bool dirty);
    virtual void OnAfterDie() {}
    virtual void OnSpawn() {}
    virtual void MoveToFromServer(int src_x, int src_y, int dest_x, int dest_y, int move_speed);
    virtual void MoveForwardFromServer(int direction, int move_speed);
    // Empty here, like the other hooks with empty bodies, so shared code can call them on any
    // actor without asking its kind. An override adds the work and need not call this one.
    virtual void UpdatePositionToServer(bool stop) {}
    virtual void SetUpdateMoveDirty() {}
    virtual void UpdateMoveToServer(engine::Vec3 move) {}
    virtual void SendSpellCast(int spellId, uint32_t targetId, int targetX, int targetY,
                               bool releaseAccumulate) {}
    virtual void SendSpellCancel() {}
    virtual void OperateDoodad(uint32_t doodadId, const STimelineTrack* react);
    virtual void ForceStopMove(engine::Vec3 dest, int angle);
    virtual void TeleportTo(engine::Vec3 dest, int angle);  // an angle below 0 keeps its facing
    virtual void StopMove(engine::Vec3 dest, int angle);
    virtual void OnSkillDie(SkillXContext* skillCtx);
    virtual void OnServerDead() {}
    // Takes a fraction, not a number out of a hundred: a quarter of the health is 0.25.
    virtual void UpdateHpPercent(float hp_percent);
    virtual void OnTransformMove(engine::Vec2 start, engine::Vec2 end, float duration);
    // Called by Update while exitTransformDirty is set, and so runs at the end of a frame.
    virtual void OnExitTransform();
    virtual void OnEnterCaptureTransform(const VoskStaticDataAuraEle* auraEle, bool dirty);
    virtual void ShowAlert(const VoskStaticDataSpellEle* spellEle, float time, uint32_t target_id,
                           int target_x, int target_y) {}
    virtual void HideAlert() {}
    virtual void OnVisible(bool isAppear);
    virtual void OnInvisible() {}
    virtual void OnQuestMoveStart(engine::Vec3 dest) {}
    virtual void OnQuestMoveEnd() {}
    virtual void UpdateSpEmptyState(bool isEmpty, bool isNew);
    virtual void OnSpDamage(uint32_t sponsor_id);
    virtual void OnSpEmptyEffect(uint32_t sponsor_id);

  protected:
    // Needs a proxy, which the caller must have checked, since the routine is started on it. A new
    // call stops the wait before it.
    void FindHeadHeight(bool isLoading);  // once the body has settled
    // Update calls this and AwaitBlow once a frame with the time passed: blows before the base
    // update, shapes after it.
    void AwaitShape(float seconds);
    void AwaitBlow(float seconds);
    void ShowShape(const VoskStaticDataAuraEle& aura);
    void LeaveShape();
    void StopShapeRoutine();
    engine::Routine WaitAndTransform(float waitTime, const VoskStaticDataAuraEle* auraEle);
    engine::Routine WaitAndCaptureTransform(float waitTime, int auraId, int captureId);

    ::SpellCacheCom* spellCom = nullptr;
    ::OperationCom* operaCom = nullptr;
    ::ServerCacheCom* cacheCom = nullptr;
    ::AttributeCom* attrCom = nullptr;
    ::AuraCom* auraCom = nullptr;
    ::AlertCom* alertCom = nullptr;
    std::optional<CharAppearData> appearData;
    // Points at a body that may be taken away, so it is read anew at each use rather than held
    // across a wait.
    engine::Ref<ActorProxy> proxy;
    ::FriendStrategy* friendStrategy = nullptr;
    // What the renderers were last told; ClearAppearance reads it to see whether they must be
    // switched back on.
    bool isEnable = true;
    // While set, Update skips the commands.
    bool isFreezed = false;
    float transformDelay = 0;
    float shapeCountdown = 0;  // seconds until he gets his own back
    engine::RoutineHandle shapeRoutine;
    // One handle for all head waits, so at most one is running and the latest pose decides.
    engine::RoutineHandle headRoutine;
    // While not null, ShowAppearance shows this shape in place of the actor's real look.
    const VoskStaticDataAuraEle* transformAura = nullptr;
    bool bodyCrushed = false;
    // Chooses the health for the next show: true works it out from appearData, false takes
    // cachedHpPercent.
    bool needCalShowPercent = true;
    float cachedHpPercent = 0;
    bool inFighting = false;
    // Above 0 it counts down in seconds; -1 means that no refresh is due.
    float refreshHpCountdown = -1;
    HudNodeType actorHudNodeType = HudNodeType::Head;
    // Set by ShowAppearance and cleared 0.2 seconds after the model has shown, if the wait is not
    // stopped.
    bool appearanceLoading = false;
    bool transformLoading = false;
    // Update looks at this each frame and calls OnExitTransform as long as it is set;
    // exitCaptureTransformDirty works likewise for the capture shape.
    bool exitTransformDirty = false;
    bool captureTransformLoading = false;
    bool exitCaptureTransformDirty = false;
    bool soulEmptyDirty = false;
    bool soulDamageDirty = false;
    bool _isFriend = false;
    // Owned by the actor. Null means that no push is stored; a reset recycles both this one and
    // diePassiveMoveData.
    PassiveMoveData* lastPassiveMoveData = nullptr;
    PassiveMoveData* diePassiveMoveData = nullptr;
    uint32_t lastSpDamageSponsorId = 0;
};
