/*
 * Resets an actor for reuse, runs its frame and ties its model, animations and HUD node to the
 * proxy it currently has. ShowAppearance links the proxy, replays cached server messages and
 * starts the shape or the real look; OnAppearanceShow then sets health and visibility and starts
 * the wait that ends in ShowHudNode. Questions about what the actor is doing, and orders to stop,
 * go to commandCom. `appearanceLoading` spans this path and keeps idle events from cutting the
 * wait short.
 */
#include "entity/model/actor.h"

#include <set>

#include "appearance/animation/animator_helper.h"
#include "appearance/animation/animator_helper_com.h"
#include "appearance/animation/animator_ik_com.h"
#include "appearance/assembly/appearance_xx_com.h"
#include "combat/skills/aura_com.h"
#include "combat/skills/skill_command.h"
#include "combat/skills/spell_cache_com.h"
#include "combat/timeline/skill_timeline_request.h"
#include "core/log.h"
#include "data/schema/spells.h"
#include "engine/animation/animator.h"
#include "engine/base/time.h"
#include "engine/gfx/skinned_renderer.h"
#include "entity/components/alert_com.h"
#include "entity/components/attribute_com.h"
#include "entity/components/command_com.h"
#include "entity/components/operation_com.h"
#include "entity/components/sensor_com.h"
#include "entity/components/server_cache_com.h"
#include "entity/manager/entity_manager.h"
#include "entity/proxies/actor_proxy.h"
#include "entity/proxies/treasure_proxy.h"
#include "entity/strategies/friend_strategy.h"
#include "hud/nodes/hud_node.h"
#include "hud/nodes/hud_node_manager.h"
#include "world/game.h"

namespace {

constexpr float hpRefreshSeconds = 10;  // after entering a fight

// Takes the pointer by reference to clear it as well, so a second reset cannot recycle the same
// object twice.
void Release(Actor::PassiveMoveData*& push) {
    if (push) push->RecycleMe();
    push = nullptr;
}

// Once for each model.
void WarnOfStillModel(const std::string& model) {
    // Shared by all actors for the life of the program; `insert` reports true only the first time
    // a name is added.
    static std::set<std::string> told;
    if (told.insert(model).second)
        LogMgr::WarningParam(LogMgr::Character, "{0} has no AnimatorHelper, so it stands still", model);
}

}  // namespace

void Actor::PassiveMoveData::OnResetImp() {
    dirty = false;
    dest = engine::zero3;
    speed = 0;
    finishAngle = 0;
    age = 0;
}

// `isEnable` stays, since it tells of the renderers, which come back on when the model is cleared.
// `lastSpDamageSponsorId` counts only with `soulDamageDirty`.
void Actor::OnResetImp() {
    BaseActor::OnResetImp();
    // Components stay with the object through its reuses, so they are added on the first reset
    // only.
    if (!operaCom) operaCom = AddCom<::OperationCom>();
    if (!spellCom) spellCom = AddCom<::SpellCacheCom>();
    if (!cacheCom) cacheCom = AddCom<ServerCacheCom>();
    if (!attrCom) attrCom = AddCom<AttributeCom>();
    if (!auraCom) auraCom = AddCom<::AuraCom>();
    if (!alertCom) alertCom = AddCom<::AlertCom>();
    friendStrategy = EntityManager::GetFriendStrategyAlwaysEnemy();
    appearData.reset();
    proxy = nullptr;
    transformAura = nullptr;
    isFreezed = bodyCrushed = inFighting = _isFriend = false;
    appearanceLoading = transformLoading = exitTransformDirty = captureTransformLoading = false;
    exitCaptureTransformDirty = soulEmptyDirty = soulDamageDirty = false;
    transformDelay = 0;
    cachedHpPercent = 0;
    // Makes the first show work out the health from appearData instead of taking the cached 0.
    needCalShowPercent = true;
    refreshHpCountdown = -1;
    actorHudNodeType = HudNodeType::Head;
    Release(lastPassiveMoveData);
    Release(diePassiveMoveData);
}

void Actor::SetAppearData(const CharAppearData& data) {
    appearData = data;
    UID = data.char_id;
}

// Null clears this side of the link only; the former proxy is not told.
void Actor::SetProxy(ActorProxy* value) {
    proxy = value;
    if (value) value->SetActor(this);
}

EntityProxy* Actor::EntityProxy() {
    return proxy.Get();
}

void Actor::Update() {
    // A frozen actor gives its commands no time, but its spells, delayed blows and timers below
    // run on.
    if (!isFreezed) commandCom->UpdateCommand(this);
    spellCom->Update(this);
    AwaitBlow(engine::Time::Delta());
    BaseActor::Update();
    if (sensorCom) sensorCom->UpdatePerception();
    // Runs once for each start: at zero it goes back to -1, which means idle, and the HUD node is
    // refreshed a single time.
    if (refreshHpCountdown > 0) {
        refreshHpCountdown -= engine::Time::Delta();
        if (refreshHpCountdown <= 0) {
            refreshHpCountdown = -1;
            HudNodeManager::Instance()->RefreshHudNode(UID, 0, actorHudNodeType);
        }
    }
    AwaitShape(engine::Time::Delta());
    // Checked last, after the commands and the shape timer have had their turn in this frame.
    if (exitTransformDirty) OnExitTransform();
    if (exitCaptureTransformDirty) OnExitCaptureTransform();
}

// Commands stopped by freezing do not resume, and thawing sets the animator speed to 1, not to
// what it was before.
void Actor::OnFreeze(bool freeze) {
    if (freeze == isFreezed) return;
    isFreezed = freeze;
    if (freeze) ForceStopAllCommands();
    SetAnimatorSpeed(freeze ? 0 : 1);
}

void Actor::SetLocked(bool locked) {
    HudNodeManager::Instance()->RefreshHudNode(UID, locked ? 2 : 1, actorHudNodeType);
    Entity::SetLocked(locked);
}

void Actor::SetEnabled(bool enable) {
    if (!proxy) return;
    proxy->Owner()->ForEachComponent<engine::SkinnedRenderer>(
        [&](engine::SkinnedRenderer* renderer) {
            renderer->SetEnabled(enable);
            // Set inside the loop, so `isEnable` changes only if there was a renderer to switch.
            isEnable = enable;
        },
        true);
}

void Actor::WarmUp(int spec) {
    Entity::WarmUp(spec);
    if (spec == Anim) animCom->WarmUp();
}

// --- Appearance

void Actor::ShowAppearance(::EntityProxy* shown) {
    auto* body = dynamic_cast<ActorProxy*>(shown);
    if (!body) return;
    SetProxy(body);
    // The replay comes before the next line reads transformAura, so a shape it sets or ends is
    // taken into account.
    if (!game::IsShowcase() && game::IsPlaying()) cacheCom->ApplyCache(this);
    transformAura ? ShowShape(*transformAura) : ShowRealAppearance();
    appearanceLoading = true;
}

void Actor::OnAppearanceShow(engine::SceneObject* root, bool resetAnim) {
    BaseActor::OnAppearanceShow(root, resetAnim);
    animCom->TryRecoverBackupAnimations();
    for (const auto& treasure : treasureProxies) {
        if (treasure) treasure->SyncLayerSelf();
    }
    UpdateActorLayer();
    if (!appearData) {
        LogMgr::LogAlertFormat("on appearance show: but appear data is null");
    } else if (needCalShowPercent) {
        // The cast comes before the division, which would otherwise be whole-number: 150 of 600
        // gives 0.25, not 0. A maximum of 0 gives 0 rather than a division by zero.
        UpdateHpPercent(appearData->max_hp ? static_cast<float>(appearData->cur_hp) / appearData->max_hp : 0);
    } else {
        UpdateHpPercent(cachedHpPercent);
    }
    // FindHeadHeight uses the proxy without a test of its own, so an actor without one stops here.
    if (!proxy) return;
    proxy->UpdateVisible(true);
    FindHeadHeight(true);
    RefreshTargetShow();
}

void Actor::OnAppearanceNodeLoaded(engine::SceneObject* object, AppearanceIdentity identity) {
    if (!object) return;
    if (auto* helper = object->GetComponent<::AnimatorHelper>()) {
        animCom->OnInit(helper, identity, AppearanceIdentity::None);
    } else if (identity == AppearanceIdentity::Actor && object->GetComponent<engine::Animator>()) {
        WarnOfStillModel(object->name);
    }
    animIKCom->OnInit(object, identity);
}

void Actor::RefreshAppearance() {
    ClearAppearance(false);
    if (proxy) ShowAppearance(proxy.Get());
}

void Actor::ClearAppearance(bool force) {
    // Done before the base clears the model, while its renderers can still be reached through the
    // proxy.
    if (!isEnable) SetEnabled(true);
    BaseActor::ClearAppearance(force);
}

// Each new state of the body begins the wait anew.
void Actor::FindHeadHeight(bool isLoading) {
    headRoutine.Stop();
    proxy->StartRoutine(headRoutine, DelayShowHudNode(isLoading));
}

engine::Routine Actor::DelayShowHudNode(bool isLoading) {
    // The actor may be recycled during the wait, so it is tested through the reference before any
    // member is touched.
    const PoolRef<Actor> self(this);
    co_await engine::WaitSeconds{0.2f};
    if (!self) co_return;
    if (isLoading) appearanceLoading = false;
    ShowHudNode();
}

// Straight above a living actor's head, beside a dead one that lies.
void Actor::ShowHudNode() {
    TarnGame::HudNode* node = proxy && !game::IsShowcase() ? proxy->GetHudNode(actorHudNodeType) : nullptr;
    if (!node) return;
    const engine::Transform* head = appXXCom->FindNodeSocket(AppearanceIdentity::Actor, "Bip001 HeadNub");
    // Without the head bone the proxy's height is used. A head 1.6 up and 0.2 to the side gives
    // (0, 1.9, 0) while alive, but keeps the 0.2 when dead.
    engine::Vec3 offset =
        head ? head->Position() - proxy->GetTransform()->Position() : engine::Vec3(0, proxy->height, 0);
    // A head at or below the proxy's origin leaves the node's earlier offset as it is.
    if (offset.y > 0) {
        if (!isDead) offset.x = offset.z = 0;
        offset.y += 0.3f;
        node->SetHeadOffset(offset);
    }
    node->CustomLateUpdate();
}

void Actor::OnIdle(engine::Animator* animator) {
    BaseActor::OnIdle(animator);
    OnDead(animator);
}

void Actor::OnStandBy(engine::Animator* animator) {
    BaseActor::OnStandBy(animator);
    OnDead(animator);
}

// The head lies elsewhere once the body has settled in its new state.
void Actor::OnDead(engine::Animator* animator) {
    // Idle and stand-by come through here too, for the living as well. While loading it must not
    // start a new wait: that would stop the running one, which alone clears `appearanceLoading`,
    // and the flag would stay set.
    if (proxy && !appearanceLoading && IsMainAnimator(animator)) FindHeadHeight(false);
}

// A rider is judged by the mount's animator, and an event from any other animator is refused.
bool Actor::CheckIdleShow(engine::Animator* animator) {
    ::AnimatorHelper* helper = HasMount() ? animCom->RideHelper() : animCom->Helper();
    return helper && helper->Animator() == animator && helper->OverrideAnimation("idleshow", "", false);
}

// The answer is true even without a helper, when no pose is played.
bool Actor::CheckNpcUp() {
    if (AnimatorHelper()) DoAction("pose4");
    return true;
}

// --- What it is doing

bool Actor::IsIdle() {
    return commandCom->IsIdle();
}
bool Actor::IsActiveMoving() {
    return commandCom->IsActiveMoving();
}
bool Actor::IsPassiveMoving() {
    return commandCom->IsPassiveMoving();
}
bool Actor::IsAttacking() {
    return commandCom->IsAttacking();
}
bool Actor::IsCommandBlocking() {
    return commandCom->IsCommandBlocking();
}
bool Actor::IsPreparing() {
    return commandCom->IsPreparing();
}
bool Actor::IsCasting() {
    return commandCom->IsCasting();
}
bool Actor::IsNormalAttacking() {
    return commandCom->IsNormalAttack();
}
bool Actor::IsHurting() {
    return commandCom->IsHurting();
}
bool Actor::IsCollecting() {
    return commandCom->IsCollecting();
}

// Gives 0 when the latest command is not a skill or has no data.
int Actor::GetCurrentSkillStage() const {
    const auto* skill = dynamic_cast<const SkillCommand*>(commandCom->LatestCommand());
    return skill && skill->data ? skill->data->CurrentStage() : 0;
}

uint32_t Actor::GetCurrentSkillSeries() const {
    const auto* skill = dynamic_cast<const SkillCommand*>(commandCom->LatestCommand());
    const SkillXContext* cast = skill && skill->data ? skill->data->SkillContex() : nullptr;
    return cast ? cast->SeriesId() : 0;
}

// Without a cast nothing matches, so even a spellId of 0 gives false for an actor that is not
// casting.
bool Actor::IsPlayingSkill(int spellId) const {
    const auto* skill = dynamic_cast<const SkillCommand*>(commandCom->LatestCommand());
    const SkillXContext* cast = skill && skill->data ? skill->data->SkillContex() : nullptr;
    return cast && cast->SpellId() == spellId;
}

void Actor::ForceStopCurrentCommand() {
    commandCom->StopCurrentCommand(this, true);
}

void Actor::ForceStopCurrentCommand(float delay) {
    commandCom->StopCurrentCommand(this, true, delay);
}

void Actor::ForceStopAllCommands() {
    commandCom->StopAllCommands(this, true);
}

void Actor::ChangeAnimatorFighting(bool fighting) {
    // Entering again restarts the full ten seconds; leaving the fight does not cancel a countdown
    // already running.
    if (fighting) refreshHpCountdown = hpRefreshSeconds;
    animCom->ChangeFighting(fighting, true);
}
