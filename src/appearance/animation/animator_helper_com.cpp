/*
 * Chooses which clips an actor's body shows and passes speed, hp and fighting on to the animators.
 * OnInit sorts arriving models into the slots for body, mount, wings and weapon, then hands over
 * what was asked while no body was there. Speed and hp are remembered even without an active body,
 * so that Reset can give them to a new one. SyncDefaults is the centre: from speed, fighting,
 * mount and form it picks one slot and the clip for it. Skill overrides live in a table of their
 * own, and Reset puts them on top of the defaults.
 */
#include "appearance/animation/animator_helper_com.h"

#include <set>

#include "appearance/animation/animator_helper.h"
#include "appearance/animation/animator_parameters.h"
#include "appearance/assembly/appearance_types.h"
#include "core/log.h"
#include "data/schema/characters.h"
#include "engine/animation/animator.h"
#include "engine/base/format.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/npc.h"
#include "world/game.h"

namespace {

const int runTrigger = engine::AnimatorHash("Run");
const int hpParameter = engine::AnimatorHash("Hp");
const int endBeginParameter = engine::AnimatorHash("EndBegin");
const int enterPoseTrigger = engine::AnimatorHash("EnterPose");
const int leavePoseTrigger = engine::AnimatorHash("LeavePose");
const int changePoseParameter = engine::AnimatorHash("ChangePose");

// The order of the tests matters: a null helper or a missing animator ends the chain before the
// owner is asked.
bool IsActive(const AnimatorHelper* helper) {
    return helper && helper->Animator() && helper->Animator()->Owner()->IsActiveInHierarchy();
}

// Once for each.
void WarnOfMissingClip(const std::string& model, std::string_view clip, std::string_view state) {
    // The state isn't part of the key, so a clip missing under two states of one model is logged
    // for the first alone.
    static std::set<std::string> told;
    if (told.insert(engine::Format("{0}/{1}", model, clip)).second)
        engine::LogWarning("{0} has no clip {1} to play as {2}", model, clip, state);
}

}  // namespace

void AnimatorHelperCom::OnResetImp() {
    Null();
    overrideLookupTable.clear();
    backupOnLoadOverride.clear();
    backupOnLoadPlayState.clear();
    playingState.clear();
    playingTransitionDuration = 0;
    curMountId = 0;
    speed = 0;
    fightingRefCount = 0;
    running = false;
    hpPercent = 1;
    IsNeedResetPos = false;
    IsTansform = IsXPGState = false;
    hasRidden = false;
}

// Speed, hp, the fighting count and the waiting clips stay, so a model that arrives later can
// still be given them. OnResetImp is what clears those too.
void AnimatorHelperCom::Null() {
    helper = nullptr;
    rideHelper = nullptr;
    wingHelper = nullptr;
    weaponHelper = nullptr;
}

// A result that isn't null also has an animator, so callers use Animator() without a test of their
// own. Methods that test only helper also reach a body that is switched off.
AnimatorHelper* AnimatorHelperCom::ActiveBody() const {
    return IsActive(helper.Get()) ? helper.Get() : nullptr;
}

// --- Models that arrive

void AnimatorHelperCom::OnInit(AnimatorHelper* part, AppearanceIdentity identity,
                               AppearanceIdentity baseIdentity) {
    if (!part) return;
    part->SetUp();
    using Identity = AppearanceIdentity;
    // This test comes first, so a part whose identity equals baseIdentity becomes the body
    // whatever it is: Ride with a base of Ride fills helper and leaves rideHelper alone.
    if (identity == Identity::Actor || identity == baseIdentity) {
        helper = part;
        if (IsNeedResetPos) part->GetTransform()->SetLocalPosition(engine::Vec3(0));
    } else if (identity == Identity::guadian_Shield || identity == Identity::guadian_TransSpell) {
        weaponHelper = part;
    } else if (identity == Identity::Wing) {
        wingHelper = part;
    } else if (identity == Identity::Ride) {
        rideHelper = part;
    }
    // A part of an unlisted identity takes no slot but still goes through the steps from here on.
    if (part->Animator()) part->OnSpawn();
    // The clips must be in place before the waiting state is played, or it would start with the
    // old clip.
    ApplyBackups(part);
    // Plays on the body, not on the part: if the weapon arrives first, the state goes on waiting.
    TryRecoverBackupAnimations();
    if (Entity) Entity->RegisterWarmUpMe(::Entity::Anim);
}

// The entries aren't removed here, because several parts may arrive before SyncDefaults clears
// them.
void AnimatorHelperCom::ApplyBackups(AnimatorHelper* part) {
    for (const auto& [slot, clip] : backupOnLoadOverride) part->OverrideAnimation(slot, clip, false);
}

void AnimatorHelperCom::TryRecoverBackupAnimations() {
    if (backupOnLoadPlayState.empty() || !helper) return;
    if (!helper->Owner()->IsActiveInHierarchy()) {
        // The state isn't taken out yet, so a later call can still play it once the body is
        // active.
        LogMgr::WarningParam(LogMgr::Character, "Not activated");
        return;
    }
    // The exchange empties the field before Play runs, so one request is played once.
    helper->Play(std::exchange(backupOnLoadPlayState, {}));
}

void AnimatorHelperCom::Reset(IEntityPropertyProvider* actor) {
    // Read before the count can be cleared: with a count of 1 and a new body the count drops to 0,
    // but the animator is still told that he fights.
    const bool wasFighting = fightingRefCount > 0;
    // A body that was kept is still in its states and will leave them; a new one has entered none.
    const AnimatorHelper* body = ActiveBody();
    if (!body || body->Animator()->CurrentState().nameHash == 0) fightingRefCount = 0;
    ChangeFighting(wasFighting, false);
    // Passing the stored speed leaves running as it was, so this sends the value without a new Run
    // trigger and without a sync.
    ChangeMoveSpeed(speed);
    ChangeHpPercent(hpPercent);
    // Must come before SyncDefaults, which then fills the current slot again after all four were
    // emptied of ride clips.
    LeaveRide();
    SyncDefaults();
    SyncAdhering(true);
    if (!actor->IsAttacking() || overrideLookupTable.empty() || !helper) return;
    // Comes after SyncDefaults so that skill clips win over the defaults in a shared slot.
    for (const auto& [slot, clip] : overrideLookupTable) helper->OverrideAnimation(slot, clip, false);
    if (helper->HasAnimation(playingState))
        helper->CrossFadeInFixedTime(playingState, playingTransitionDuration);
}

// Of the states, SyncDefaults only knows the one that he stands in. Who gets off in the middle of a blow comes back
// to another one, where he would still sit.
void AnimatorHelperCom::LeaveRide() {
    AnimatorHelper* body = ActiveBody();
    // The exchange stands last, so hasRidden is used up only when there is an active body and the
    // mount is gone. Until then the flag waits for a later Reset.
    if (!body || HasMount() || !std::exchange(hasRidden, false)) return;
    for (const std::string_view slot : {"idle", "standby", "run-01", "run-02"})
        body->OverrideAnimation(slot, "", true);
}

void AnimatorHelperCom::WarmUp() {
    if (!helper) return;
    helper->LoadDefaultAnimation("dead", "");
    helper->LoadDefaultAnimation("death", "");
}

// --- Default clips

void AnimatorHelperCom::SyncDefaults() {
    AnimatorHelper* body = ActiveBody();
    if (!body) return;
    // Fighting is read from the animator and not from fightingRefCount, so ChangeFighting has to
    // set the parameter before it syncs.
    const bool isFighting = body->Animator()->GetBool(fightingParameter);
    const bool hasMount = HasMount();
    hasRidden |= hasMount;
    std::string clip = hasMount ? GetRideAnimationName(!running) : std::string();
    // Standing at peace gives idle, running at peace run-01, standing in a fight standby, and
    // running in a fight run-02.
    const std::string_view slot =
        isFighting ? (running ? "run-02" : "standby") : (running ? "run-01" : "idle");
    // The form comes after the mount's clip was chosen and replaces it.
    if (IsTansform) {
        clip = !running     ? "xpg-vam-idle-01-common"
               : isFighting ? "xpg-vam-run-02-common"
                            : "xpg-vam-run-01-common";
    } else if (!isFighting && !running && !SexIdleName.empty() && EntityManager::Instance()->isResetIdel) {
        // With SexIdleName "2" and an IdleIndex of 3 this gives idle_2_dance_3-common.
        clip = engine::Format("idle_{0}_dance_{1}-common", SexIdleName, EntityManager::Instance()->IdleIndex);
    }
    // A body that is set on a mount begins anew, with standing still.
    if (hasMount && running)
        body->OverrideAnimation(isFighting ? "standby" : "idle", GetRideAnimationName(true), true);
    // The override is tried in every case; only its refusal, at peace and on foot, leads to a
    // substitute. A runner without a clip for run-01 gets the clip run-02 in the slot run-01.
    if (!body->OverrideAnimation(slot, clip, true) && !isFighting && !hasMount) {
        const std::string_view fallback = IsTansform
                                              ? (running ? "xpg-vam-run-02-common" : "xpg-vam-idle-01-common")
                                              : (running ? "run-02" : "standby");
        body->OverrideAnimation(slot, fallback, false);
    }
    // What was asked during loading goes over the defaults just set. It is then forgotten, so the
    // next sync is free to choose these slots again.
    ApplyBackups(body);
    backupOnLoadOverride.clear();
}

// An Npc counts as mounted when a ride model is attached; other actors are asked themselves,
// whatever rideHelper holds. A null Entity fails both casts and gives false.
bool AnimatorHelperCom::HasMount() const {
    if (dynamic_cast<Npc*>(Entity)) return static_cast<bool>(rideHelper);
    auto* actor = dynamic_cast<BaseActor*>(Entity);
    return actor && actor->HasMount();
}

std::string AnimatorHelperCom::GetRideAnimationName(bool isIdle) const {
    const auto* mount = game::Row(&VoskStaticDataCenter::mountTable, curMountId);
    // No row, as with an unknown id, gives an empty name, the same that SyncDefaults passes for
    // someone on foot.
    if (!mount) return {};
    return std::string(isIdle ? mount->rideActionIdle : mount->rideActionRun);
}

void AnimatorHelperCom::OnInitRoleData(const SyncRoleData* detailData) {
    if (!detailData) {
        curMountId = 0;
        return;
    }
    if (const int mount = detailData->mount_monster_id) {
        const bool isKnown = game::Row(&VoskStaticDataCenter::mountTable, mount);
        if (!isKnown) LogMgr::ErrorParam(LogMgr::Character, "怪物表找不到ID {0}", mount);
        curMountId = isKnown ? mount : 0;
    }
    // Any value other than 1 becomes "2"; the text ends up in the name of the dance clip.
    SexIdleName = detailData->role_sex == 1 ? "1" : "2";
}

// --- What the actor does

void AnimatorHelperCom::OnIdle(IEntityPropertyProvider*) {
    SyncDefaults();
    if (running) return;  // his body has only begun anew
    for (const auto* adhering : {&rideHelper, &wingHelper, &weaponHelper}) {
        if (*adhering) (*adhering)->CrossFade("idle", 0.1f);
    }
}

void AnimatorHelperCom::OnStandBy(IEntityPropertyProvider* actor) {
    OnIdle(actor);
}

// Clips are tried in order: a rider gets the seated one, others the default under an empty name,
// and standby if that is refused.
void AnimatorHelperCom::OnStun(IEntityPropertyProvider*) {
    if (!helper) return;
    if (HasMount()) {
        helper->OverrideAnimation("stun", "ride-idle-02", false);
    } else if (!helper->OverrideAnimation("stun", "", false)) {
        helper->OverrideAnimation("stun", "standby", false);
    }
}

void AnimatorHelperCom::OnFightState(IEntityPropertyProvider*, bool value) {
    // A count, because one fighting state may be entered before the last is left: 1, then 2, then
    // 1 again, and he is still fighting in between.
    fightingRefCount += value ? 1 : -1;
}

void AnimatorHelperCom::ChangeMoveSpeed(float newSpeed) {
    const bool wasRunning = running;
    // Stored before the body is looked for, so that Reset can send them to a body that comes
    // later.
    speed = newSpeed;
    running = speed > 0;
    AnimatorHelper* body = ActiveBody();
    if (!body || !body->Animator()->IsEnabled()) return;
    body->Animator()->SetFloat(speedParameter, speed);
    // The trigger marks the start alone: going from 0 to 3 fires it, from 3 to 5 only the float
    // changes.
    if (running && !wasRunning) body->Animator()->SetTrigger(runTrigger);
    if (running != wasRunning) SyncDefaults();
    SyncAdhering(running != wasRunning);
}

void AnimatorHelperCom::SyncAdhering(bool runningChanged) {
    for (const auto* adhering : {&rideHelper, &wingHelper, &weaponHelper}) {
        AnimatorHelper* part = adhering->Get();
        if (!part || !part->Animator()) continue;
        // This is the playback rate of the animator; the actor's speed goes in as a parameter on
        // the next line.
        part->Animator()->speed = 1;
        part->Animator()->SetFloat(speedParameter, speed);
        if (!runningChanged) continue;
        if (running) part->Animator()->SetTrigger(runTrigger);
        part->OverrideAnimation(running ? "run-01" : "idle", "", false);
    }
}

void AnimatorHelperCom::ChangeHpPercent(float hp) {
    hpPercent = hp;
    if (AnimatorHelper* body = ActiveBody()) body->Animator()->SetFloat(hpParameter, hp);
}

void AnimatorHelperCom::ChangeFighting(bool fighting, bool needSync) {
    AnimatorHelper* body = ActiveBody();
    if (!body) return;
    const bool inFightingState = fightingRefCount > 0;
    body->Animator()->SetBool(fightingParameter, fighting);
    // A sync is needed only when the wish differs from the states the body is in: with a count of
    // 1, true changes nothing here, while false chooses new clips.
    if (needSync && fighting != inFightingState) SyncDefaults();
}

void AnimatorHelperCom::ChangeEndBegin(bool autoTransition) {
    if (AnimatorHelper* body = ActiveBody()) body->Animator()->SetBool(endBeginParameter, autoTransition);
}

void AnimatorHelperCom::ChangePose(bool value) {
    AnimatorHelper* body = ActiveBody();
    if (body && body->Animator()->GetBool(changePoseParameter) != value) {
        body->Animator()->SetBool(changePoseParameter, value);
    }
}

void AnimatorHelperCom::OnEnterPoseState() {
    if (AnimatorHelper* body = ActiveBody()) body->Animator()->SetTrigger(enterPoseTrigger);
}

void AnimatorHelperCom::OnLeavePoseState() {
    if (AnimatorHelper* body = ActiveBody()) body->Animator()->SetTrigger(leavePoseTrigger);
}

void AnimatorHelperCom::OnDie(bool dirty) {
    AnimatorHelper* body = ActiveBody();
    if (!body) return;
    // Clips are loaded before the state starts. A dirty death goes through the MakeDie trigger and
    // needs both clips; the other jumps straight to dead.
    body->LoadDefaultAnimation("dead", "");
    if (dirty) {
        body->LoadDefaultAnimation("death", "");
        body->SetTrigger("MakeDie");
    } else {
        body->Animator()->Play("dead");
    }
    ChangeDie(true);
}

void AnimatorHelperCom::OnRelive() {
    if (!helper) return;
    helper->Play("standby");
    ChangeDie(false);
    IsTansform = false;
    IsXPGState = false;
}

void AnimatorHelperCom::ChangeDie(bool die) {
    if (helper && helper->Animator()) helper->Animator()->SetBool(dieParameter, die);
}

// --- Clips that others ask for

void AnimatorHelperCom::OverrideAction(std::string_view state, std::string_view action, bool play) {
    if (helper) {
        // The state is played only if the clip was accepted.
        if (helper->OverrideAnimation(state, action, false) && play) helper->Play(state);
        return;
    }
    // Without a body the last request for each state stays, but only one state to play: after a
    // and then b, both clips wait and b alone is played.
    backupOnLoadOverride.insert_or_assign(std::string(state), std::string(action));
    if (play) backupOnLoadPlayState = state;
}

void AnimatorHelperCom::SetBackupOnLoadOverride(std::string_view state, std::string_view action) {
    const auto stored = backupOnLoadOverride.find(state);
    // Only changes a request that is already waiting; an unknown state isn't added.
    if (stored != backupOnLoadOverride.end()) stored->second = action;
}

void AnimatorHelperCom::OverrideAnimation(std::string_view animName, std::string_view clipName) {
    // Recorded even when the body is missing or refuses the clip, since Reset applies the table to
    // the next body.
    overrideLookupTable.insert_or_assign(std::string(animName), std::string(clipName));
    if (!helper || helper->OverrideAnimation(animName, clipName, false)) return;
    WarnOfMissingClip(helper->Owner()->name, clipName, animName);
}

void AnimatorHelperCom::CrossFadeInFixedTime(std::string_view stateName, float transitionDuration) {
    // Remembered before the test, so that Reset can start the same state again on a new body in
    // the middle of an attack.
    playingState = stateName;
    playingTransitionDuration = transitionDuration;
    if (helper && helper->HasAnimation(stateName))
        helper->CrossFadeInFixedTime(stateName, transitionDuration);
}
