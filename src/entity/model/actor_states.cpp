// An actor's death and return, its control flags, its other shapes, who sees it and whose friend it is.

#include "appearance/animation/animator_helper.h"
#include "appearance/animation/animator_helper_com.h"
#include "appearance/looks/looks_com.h"
#include "camera/input/input_manager.h"
#include "combat/skills/aura_com.h"
#include "combat/skills/skill_command.h"
#include "combat/skills/skill_contexts.h"
#include "combat/skills/skill_monitor.h"
#include "core/log.h"
#include "data/schema/spells.h"
#include "effects/effect_manager.h"
#include "effects/performance_manager.h"
#include "engine/animation/animator.h"
#include "engine/base/format.h"
#include "engine/base/time.h"
#include "entity/components/command_com.h"
#include "entity/components/operation_com.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/main_role.h"
#include "entity/model/pet.h"
#include "entity/proxies/actor_proxy.h"
#include "entity/strategies/component_strategy.h"
#include "entity/strategies/friend_strategy.h"
#include "entity/strategies/interact_strategy.h"
#include "world/game.h"
#include "world/level_manager.h"

namespace {

// Keeps the lasting states of an actor: dead or alive, held by control flags, changed into another
// shape, hidden, or friendly. Death either flies on with a running push or goes through OnDie, and
// OnVisible applies it again to a new model. A shape starts from an aura, loads in one routine at
// a time and ends in LeaveShape, which asks the auras what is left. While a shape loads, its
// loading flag makes exits wait. Visibility, safe areas and friendship then decide whether the
// player may lock on to the actor.
constexpr int effectTransformStart = 108;
constexpr int effectTransformMove = 109;
constexpr int effectCaptured = 110;
constexpr int effectTransformEnd = 112;
constexpr int safeAreaLayer = 2;
constexpr float longestWithoutShape = 6;  // seconds

void PlayOn(Actor& actor, int effectId) {
    if (!PerformanceManager::Instance()->NeedPlayEffect(&actor)) return;
    EffectManager::Instance()->CreateEffectWithoutSkill(effectId, actor.UID, actor.UID);
}

bool IsDyingRecord(const CharAppearData* record) {
    // Without a record nobody is taken for dying.
    return record && record->move_state == static_cast<int>(COMMON_DEF::CHAR_MOVE_STATE::cmsDie);
}

}  // namespace

// --- Death

void Actor::OnSkillDie(SkillXContext* skillCtx) {
    if (proxy && proxy->debugCommand) {
        LogMgr::LogErrorFormat("char {0}: OnSkillDie, {1}", UID, engine::Time::Now());
    }
    if (!isDead) {
        // If the blow that kills him is still throwing him, the die command takes over the rest of
        // that dash; otherwise he simply dies where he is. GetDashInfo fills dest and speed only
        // when it returns true, so they aren't read before.
        auto* hurt = IsHurting() ? dynamic_cast<SkillCommand*>(commandCom->LatestCommand()) : nullptr;
        engine::Vec3 dest;
        float speed;
        if (hurt && hurt->GetDashInfo(dest, speed)) {
            PushDieCommand(dest, speed);
            isDead = true;
        } else {
            OnDie(true);
        }
    }
    // Done even if he was dead already, since the lock and the script must hear of it in any case.
    SkillMonitor::Instance()->LostLockTarget(UID);
    game::CallFight("OnDie", UID, skillCtx ? skillCtx->SponsorId() : 0u);
}

void Actor::OnDie(bool) {
    isDead = true;
    // The deadly push waited for a hit, but he is dead now, and PushSkillRequest turns away
    // requests for the dead.
    if (PassiveMoveData* push = std::exchange(diePassiveMoveData, nullptr)) push->RecycleMe();
    HideAlert();
    // A die command already plays the death. Stopping it would cut that short, so only the flag is
    // set.
    if (commandCom->IsDying()) return;
    ForceStopAllCommands();
    OnAfterDie();
}

void Actor::OnRelive() {
    if (commandCom->IsDying()) ForceStopAllCommands();  // else he would die of being thrown back
    const engine::Animator* body = AnimatorHelper() ? AnimatorHelper()->Animator() : nullptr;
    if (body && !body->IsEnabled()) {  // it fell limply
        AnimatorHelper()->OnSpawn();
        animCom->Reset(this);
    }
    animCom->OnRelive();
    // The first blow after his return would kill him.
    if (PassiveMoveData* push = std::exchange(diePassiveMoveData, nullptr)) push->RecycleMe();
    // Both flags must fall. isDead turns away skill requests, and isDeadByServer would make
    // OnVisible kill him again; either one forbids him to move.
    isDead = false;
    SetIsDeadByServer(false);
    // Its next model asks the record again.
    if (appearData) appearData->move_state = static_cast<int>(COMMON_DEF::CHAR_MOVE_STATE::cmsStand);
}

void Actor::OnDelete(float duration) {
    // The alert is hidden on the first call only, while the base method runs on every call.
    if (!deleted) HideAlert();
    Entity::OnDelete(duration);
}

void Actor::OnVisible(bool isAppear) {
    // Not an appearance, so no spawn or revival is played. The body is just brought back into
    // line: dead if the server says so, running if he is on his way.
    if (!isAppear) {
        if (isDeadByServer) {
            OnDie(false);
        } else if (!isDead && (IsActiveMoving() || IsPassiveMoving())) {
            OnRun(moveSpeed);
        }
        return;
    }
    // Whoever gets another model later doesn't appear once more.
    constexpr int inRange = static_cast<int>(SCENE_OBJECT_APPEAR_TYPE::soatInRange);
    // Reading the type also resets it. A first model with soatSpawn plays the spawn; a second one
    // finds soatInRange and at most starts to run.
    const int type = appearData ? std::exchange(appearData->appear_type, inRange) : inRange;
    // Death may be known from the flag or only from the record, and it goes before spawn and
    // revival. The flag is set in both cases, so that the two agree.
    if (isDeadByServer || IsDyingRecord(AppearData())) {
        SetIsDeadByServer(true);
        OnDie(false);
        return;
    }
    if (type == static_cast<int>(SCENE_OBJECT_APPEAR_TYPE::soatSpawn)) {
        OnSpawn();
    } else if (type == static_cast<int>(SCENE_OBJECT_APPEAR_TYPE::soatRevive)) {
        OnRelive();
    } else if (moveSpeed > 0) {
        OnRun(moveSpeed);
    }
}

// --- Control flags

void Actor::AddOperationFlags(std::span<const CHAR_CONTROL_FLAG> flags, bool isNew) {
    for (const CHAR_CONTROL_FLAG flag : flags) {
        if (flag == CHAR_CONTROL_FLAG::ccfInvalid) continue;
        // A walk the actor makes himself ends before the flag is added. Moves the server makes him
        // do aren't touched.
        if (::OperationCom::IsOperationInFlg(flag, OperationType::NoMove) && IsActiveMoving()) {
            ForceStopCurrentCommand();
        }
        if (::OperationCom::IsOperationInFlg(flag, OperationType::SuperPose)) CheckNpcUp();
        operaCom->AddCtrlFlag(flag, isNew);
    }
    // Handled after the loop, so the animation is set once even if the flag is listed twice.
    if (std::find(flags.begin(), flags.end(), CHAR_CONTROL_FLAG::ccfXPGUsing) == flags.end()) return;
    const auto* role = dynamic_cast<Role*>(this);
    // The pointer becomes a bool: true for a role, false for any other actor.
    animCom->IsXPGState = role;
    animCom->IsTansform = role && isNew && role->DetailData() && role->DetailData()->role_class == 0;
}

void Actor::ReleaseOperationFlags(std::span<const CHAR_CONTROL_FLAG> flags) {
    for (const CHAR_CONTROL_FLAG flag : flags) {
        if (flag == CHAR_CONTROL_FLAG::ccfInvalid) continue;
        operaCom->ReleaseCtrlFlag(flag);
        // IsOn is asked after the release: if the flag still holds, the state must stay. Only when
        // it is off are both animation switches cleared and the defaults restored.
        if (flag != CHAR_CONTROL_FLAG::ccfXPGUsing || operaCom->IsOn(flag)) continue;
        animCom->IsXPGState = animCom->IsTansform = false;
        animCom->SyncDefaults();
    }
}

void Actor::RefreshTransformState() {
    const auto* role = dynamic_cast<Role*>(this);
    // Works IsTansform out again from the present data, without the isNew that AddOperationFlags
    // asks for. That helps when DetailData changed after the flag came.
    animCom->IsTansform =
        animCom->IsXPGState && role && role->DetailData() && role->DetailData()->role_class == 0;
}

// --- Other shapes. An exit asked for while the shape still loads is tried again each frame. Which shape holds then is
// for the auras to say.

bool Actor::IsTransforming() {
    // The time between the move and its aura counts too, although no shape is set yet.
    return transformDelay > 0 || transformAura;
}

int Actor::TransformNpcId() const {
    return transformAura ? transformAura->NpcIDOnTransform : 0;
}

void Actor::OnTransformMove(engine::Vec2 start, engine::Vec2 end, float) {
    ClearAppearance(true);
    const auto x = static_cast<int>(start.x), y = static_cast<int>(start.y);
    const engine::Vec3 from = LevelManager::Instance()->InterpreterFrom(x, y, true);
    // The delay does two things: it spreads the walk over 2 s, and while it is above zero
    // AwaitShape counts down and IsTransforming is true.
    transformDelay = 2;
    shapeCountdown = longestWithoutShape;
    // The speed is chosen to cover the whole way within the delay. It is cut to an int on passing,
    // and MoveToFromServer ignores anything below 1, so a very short way gives no walk.
    const float speed = glm::distance(start, end) * UNIT_LENGTH / (CONST_SERVER_FPS * transformDelay);
    Actor::MoveToFromServer(x, y, static_cast<int>(end.x), static_cast<int>(end.y), static_cast<int>(speed));
    if (!PerformanceManager::Instance()->NeedPlayEffect(this)) return;
    EffectManager::Instance()->CreateWorldEffect(effectTransformStart, from);
    PlayOn(*this, effectTransformMove);
}

// The aura that is to give the new shape may be lost on its way.
void Actor::AwaitShape(float seconds) {
    // The countdown runs only while a shape is awaited. OnEnterTransform sets the delay to zero,
    // which ends the wait in time.
    if (transformDelay <= 0 || (shapeCountdown -= seconds) > 0) return;
    engine::LogWarning("{0} has waited for another shape for {1} s, and gets his own", UID,
                       longestWithoutShape);
    // Must be cleared, or IsTransforming would stay true and the warning would come again on the
    // next call.
    transformDelay = 0;
    ShowRealAppearance();
}

void Actor::ShowShape(const VoskStaticDataAuraEle& aura) {
    // An aura without an NPC, with an id of 0 or less, is of the capture kind.
    aura.NpcIDOnTransform < 1 ? OnEnterCaptureTransform(&aura, false) : OnEnterTransform(&aura, false);
}

// Into the one that is left, or back to himself.
void Actor::LeaveShape() {
    const VoskStaticDataAuraEle* left = auraCom->Shape();
    // The shape he wears is still the one the auras name, so nothing has ended and no effect is
    // played.
    if (left && left == transformAura) return;
    transformAura = nullptr;
    PlayOn(*this, effectTransformEnd);
    // Another shape takes over, so the script isn't told that he is himself again.
    if (left) return ShowShape(*left);
    ShowRealAppearance();
    game::CallFight("OnActorExitTransform", UID);
}

// A newer shape takes its place, and nobody waits for its end.
void Actor::StopShapeRoutine() {
    shapeRoutine.Stop();
    // A stopped routine never reaches the line that clears its flag. Left true, the flag would put
    // off each later exit without end.
    transformLoading = captureTransformLoading = false;
}

void Actor::OnEnterTransform(const VoskStaticDataAuraEle* auraEle, bool dirty) {
    transformAura = auraEle;
    // The aura is recorded even without a proxy, though there is nothing yet to run the routine
    // on.
    if (!proxy) return;
    StopShapeRoutine();
    if (transformDelay > 0) {
        // The exchange hands the 2 s to the routine and ends AwaitShape's wait in one step.
        proxy->StartRoutine(shapeRoutine, WaitAndTransform(std::exchange(transformDelay, 0.0f), auraEle));
    } else if (game::IsPlaying()) {
        // A dirty entry waits 0.5 s here and 0.5 s more in the routine, 1 s in all; any other
        // starts loading at once.
        proxy->StartRoutine(shapeRoutine, WaitAndTransform(dirty ? 0.5f : 0, auraEle));
    }
}

engine::Routine Actor::WaitAndTransform(float waitTime, const VoskStaticDataAuraEle* auraEle) {
    // The actor may go back to its pool during a wait, so self is tested before anything of his is
    // touched again.
    const PoolRef<Actor> self(this);
    transformLoading = true;
    if (waitTime > 0) {
        co_await engine::WaitSeconds{waitTime};
        co_await engine::WaitSeconds{0.5f};
        if (!self) co_return;
    }
    looksCom->TransformLookToNpc(auraEle->NpcIDOnTransform, false, true, "");
    game::CallFight("OnActorEnterTransform", UID, auraEle->Id, auraEle->NpcIDOnTransform,
                    auraEle->IsTransform);
    // The script call may have removed the actor as well, hence another test.
    if (!self) co_return;
    if (componentStrategy) componentStrategy->OnStaticDataAssigned(this);
    // Cleared last, so that an exit asked for while the look changes is put off and not lost.
    transformLoading = false;
}

void Actor::OnExitTransform() {
    // Assigned either way: a request made while loading is remembered, and one that can be met now
    // leaves no old mark behind.
    exitTransformDirty = transformLoading;
    if (!transformLoading) LeaveShape();
}

// Only roles change. Others who get a new model under such an aura get their own.
void Actor::OnEnterCaptureTransform(const VoskStaticDataAuraEle* auraEle, bool dirty) {
    transformAura = auraEle;
    // A dirty entry only records the aura and leaves the looks alone.
    if (!dirty) ShowRealAppearance();
}

engine::Routine Actor::WaitAndCaptureTransform(float waitTime, int auraId, int captureId) {
    const PoolRef<Actor> self(this);
    captureTransformLoading = true;
    if (waitTime > 0) {
        co_await engine::WaitSeconds{waitTime};
        // Tested between the two waits too, since the effect is played on the actor there.
        if (!self) co_return;
        PlayOn(*this, effectCaptured);
        co_await engine::WaitSeconds{0.5f};
        if (!self) co_return;
    }
    looksCom->TransformLookToCapture(captureId, false, true, 0);
    game::CallFight("OnActorEnterTransform", UID, auraId, captureId, true);
    if (!self) co_return;
    if (componentStrategy) componentStrategy->OnStaticDataAssigned(this);
    captureTransformLoading = false;
}

void Actor::OnExitCaptureTransform() {
    // Unlike the other exit, this one also waits for an attack to end, so his looks don't change
    // in the middle of it.
    exitCaptureTransformDirty = captureTransformLoading || IsAttacking();
    if (!exitCaptureTransformDirty) LeaveShape();
}

void Actor::OnExitXpgTransform() {
    exitCaptureTransformDirty = captureTransformLoading || IsAttacking();
    // Only the record of the shape is brought up to date. No effect is played, no looks change and
    // the script isn't called.
    if (!exitCaptureTransformDirty) transformAura = auraCom->Shape();
}

// --- Who sees it, whose friend it is

bool Actor::IsVisible() {
    Actor* controlled = game::Controlled();
    auto* player = dynamic_cast<MainRole*>(controlled);
    // The player sees himself even while invisible.
    if (controlled == this && player) return true;
    if (!operaCom->CheckOperation(OperationType::Invisible)) return true;
    // An invisible actor is seen only by a main role that can detect the invisible and can also
    // sense this one's soul. If something else is controlled, player is null and he stays hidden.
    return player && player->OperationCom()->CheckOperation(OperationType::DetectInvisible) &&
           player->IsSoulDetectable(this);
}

bool Actor::IsLockable(bool) {
    if (!IsVisible() || isDeadByServer || operaCom->CheckOperation(OperationType::NoneTargetable))
        return false;
    // Friends and those in a safe area can be seen but not locked.
    return !IsInSafeArea() && !IsFriend();
}

bool Actor::IsInSafeArea() const {
    // Without a proxy there is no position to test, and he counts as outside.
    return proxy &&
           LevelManager::Instance()->IsPointInsideGridLayer(safeAreaLayer, proxy->GetTransform()->Position());
}

void Actor::SetFriend(bool value) {
    // The exchange gives the old value; if nothing changed, neither the target display nor the
    // companions are bothered.
    if (std::exchange(_isFriend, value) == value) return;
    RefreshTargetShow();
    if (!dynamic_cast<Role*>(this)) return;
    // Also those of whom the server told first.
    for (const auto& companion : CompanionsOf(UID)) {
        if (companion) companion->SetFriend(value);
    }
}

void Actor::RefreshTargetShow() {
    const Entity* locked = SkillMonitor::Instance()->LockedTarget();
    // Only the target now locked has a display to refresh.
    if (locked && locked->UID == UID && interactStrategy) interactStrategy->SetTargetShow(this, true);
}

void Actor::UpdateFriendState() {
    if (friendStrategy) {
        friendStrategy->UpdateFriendState(this, SkillMonitor::Instance()->PKMode);
    } else {
        LogMgr::LogAlert(engine::Format("未能找到它的friendStrategy {0}", UID));
    }
}

engine::Color Actor::GetSoulColor() {
    const EnvVar& env = game::Env();
    const MainRole* player = game::PlayerRole();
    // Asked before friendship, so the player and whatever he owns get the self color rather than
    // the friend color.
    if (player && GetOwnerId(UID) == player->UID) return env.SoulSelfColor;
    return IsFriend() ? env.SoulFriendColor : env.SoulEnemyColor;
}
