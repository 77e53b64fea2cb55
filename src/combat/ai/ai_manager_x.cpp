/*
 * Decides what the controlled player does on his own. At most one target runs and one waits; the
 * AddTarget methods end or hang the running one and start the next. Update drives it each frame,
 * ends it once it is complete or has failed, and then brings back the one that waits. Run tells
 * the scripts of a change at once, and these may stop or start targets before the call returns, so
 * code after a stop has to look at runningTarget again.
 */
#include "combat/ai/ai_manager_x.h"

#include "combat/ai/battle_targets.h"
#include "combat/ai/behavior_trees.h"
#include "combat/ai/follow_targets.h"
#include "combat/ai/interact_targets.h"
#include "combat/ai/move_targets.h"
#include "combat/ai/quest_target.h"
#include "combat/quests/quest_manager.h"
#include "core/log.h"
#include "engine/base/time.h"
#include "engine/scene/world.h"
#include "entity/model/actor.h"
#include "hud/guide/guide_manager.h"
#include "ui/ui_manager.h"
#include "world/game.h"
#include "world/level_manager.h"
#include "world/loading.h"
#include "world/path_manager.h"

using engine::Time;

namespace {

// Stands in for the time of lifting while an interrupt is still on. It is stored and compared
// unchanged, so the exact float comparison holds.
constexpr float on = -1;  // in the table of interrupts

bool HasSpecialWindow() {
    const UIManager* windows = UIManager::Instance();
    return windows->CurrentPresentWindowIsSpecialWindow() || windows->CurrentFullWindowIsSpecialWindow() ||
           windows->IsOpen("ChatWindow");
}

template <class T>
bool Is(const AITarget* target) {
    return dynamic_cast<const T*>(target) != nullptr;
}

}  // namespace

// --- The two places

void AIManagerX::Run(std::unique_ptr<AITarget> target) {
    // A null target just empties the place. The scripts are told either way, and only after the
    // new target is in, so they already see the new state.
    if (runningTarget) Bury(std::move(runningTarget));
    runningTarget = std::move(target);
    game::CallFight("SyncAIState");
}

template <class T, class... Args>
void AIManagerX::Start(Args&&... args) {
    if (runningTarget) StopRunningTarget();  // the scripts heard that the last one ended, and started this
    Run(std::make_unique<T>(game::Controlled(), std::forward<Args>(args)...));
}

// Scripts hear of the end, and may stop it once more or start another one.
void AIManagerX::StopRunningTarget() {
    const AITarget* target = runningTarget.get();
    // Keeps Terminate from running twice: if a script stops the same target from inside it, the
    // inner call goes straight to Run(nullptr). The outer value is put back afterwards, because a
    // second target may be started and stopped while the first one is still ending.
    if (target && target != terminating_) {
        const AITarget* outer = std::exchange(terminating_, target);
        runningTarget->Terminate();
        terminating_ = outer;
    }
    // If a script has started B while A was ending, B stays. With nothing running both sides are
    // null, and the scripts still get their SyncAIState.
    if (runningTarget.get() == target) Run(nullptr);
}

// Targets leave him on his way, so that the next one can go on with it.
void AIManagerX::StopAndStand() {
    const bool moved = IsRunning();  // else the player steers
    StopRunningTarget();
    Actor* player = game::Controlled();
    if (moved && !runningTarget && player && player->IsActiveMoving()) player->ForceStopCurrentCommand();
}

void AIManagerX::StopAI() {
    StopAndStand();
    // No Terminate here: Hang already called it when this target was put aside.
    if (hangingTarget) Bury(std::move(hangingTarget));
}

void AIManagerX::Hang() {
    // Needs a running target, which is dereferenced below. Only one can wait, so an earlier one
    // gives way and is kept in ended_ until the next Update.
    if (hangingTarget) ended_.push_back(std::move(hangingTarget));
    hangingTarget = std::move(runningTarget);
    // Terminate comes after the move, so scripts that answer it find the running place empty; a
    // target they start there survives the check below.
    hangingTarget->Terminate();
    if (!runningTarget) Run(nullptr);
}

// Who switches off what waits means it, too.
void AIManagerX::ForgetHanging(bool (*isMeant)(const AITarget*)) {
    // The predicates passed in are false for null, since dynamic_cast of null gives null, so an
    // empty place is left alone.
    if (isMeant(hangingTarget.get())) Bury(std::move(hangingTarget));
}

void AIManagerX::HangBattleOrStop() {
    IsAutoBattle() ? Hang() : StopRunningTarget();
}

// --- What runs

bool AIManagerX::IsAutoBattleTarget(const AITarget* target) {
    // Auto battle and the attack on an explicit target share one class; battleMode alone tells
    // them apart.
    const auto* battle = dynamic_cast<const AITarget_AutoBattle*>(target);
    return battle && battle->battleMode != BattleMode::Explicit;
}

bool AIManagerX::IsAttackingTarget() const {
    const auto* battle = dynamic_cast<const AITarget_AutoBattle*>(runningTarget.get());
    return battle && battle->battleMode == BattleMode::Explicit;
}

bool AIManagerX::IsAutoTalkNpcTarget(const AITarget* target) {
    return Is<AITarget_TalkNpc>(target);
}
bool AIManagerX::IsAutoQuest() const {
    return Is<AITarget_AutoQuest>(runningTarget.get());
}
bool AIManagerX::IsTrustee() const {
    return Is<AITarget_Trustee>(runningTarget.get());
}
bool AIManagerX::IsTrusteeWaiting() const {
    return IsAutoPick() && Is<AITarget_Trustee>(hangingTarget.get());
}
bool AIManagerX::IsFollowLeader() const {
    return Is<AITarget_FollowLeader>(runningTarget.get());
}
bool AIManagerX::IsMarch() const {
    return Is<AITarget_March>(runningTarget.get());
}
bool AIManagerX::IsAutoPick() const {
    return Is<AITarget_AutoGetDropItem>(runningTarget.get());
}
bool AIManagerX::IsAutoContinueAttack() const {
    return Is<AITarget_AutoContinueAttack>(runningTarget.get());
}

bool AIManagerX::IsRunnable() {
    // Not a plain query: CheckInterrupts may empty the table of interrupts and call the scripts.
    return game::IsPlaying() && aiStartLeftTime <= 0 && !CheckInterrupts(false);
}

// --- Starting

void AIManagerX::AddTarget_AutoQuest() {
    LogMgr::LogWarning("自动任务开始");
    StopRunningTarget();
    Start<AITarget_AutoQuest>();
    // The result is not used; the call logs what would hold the quest up right now.
    CheckInterrupts(true);
    aiStartLeftTime = GuideManager::Instance()->IsGuiding() ? 0.5f : 0;
}

void AIManagerX::AddTarget_Trustee(int state) {
    // A running auto quest is not replaced, only the scripts hear of the wish. Otherwise any state
    // but 1 ends the running target and a waiting trustee.
    if (IsAutoQuest()) {
        game::CallFight("OnSwitchTrustee", state == 1 ? hostsPlay : playsNothing);
        return;
    }
    StopAndStand();
    ForgetHanging(Is<AITarget_Trustee>);
    if (state == 1) Start<AITarget_Trustee>();
}

void AIManagerX::AddTarget_SwitchTrustee() {
    if (IsTrustee() || IsTrusteeWaiting()) return;
    StopRunningTarget();
    Start<AITarget_Trustee>();
}

void AIManagerX::AddTarget_StopTrustee() {
    // Works as a toggle. The state must be read before the stop, which empties the place it looks
    // at.
    const bool wasOn = IsTrustee() || IsTrusteeWaiting();
    StopAndStand();
    ForgetHanging(Is<AITarget_Trustee>);
    if (!wasOn) Start<AITarget_Trustee>();
}

void AIManagerX::AddTarget_AutoBattle(int state) {
    // With any state but 1, a running target of another kind goes on; only an auto battle is
    // ended, whether it runs or waits.
    if (state == 1 || IsAutoBattle()) StopAndStand();
    ForgetHanging(IsAutoBattleTarget);
    if (state == 1) Start<AITarget_AutoBattle>(BattleMode::Npc_Random, 0);
}

void AIManagerX::AddTarget_Attack() {
    if (IsAttackingTarget()) return;
    // These two wait and come back through Update when the attack is over; other targets are
    // ended.
    IsAutoBattle() || IsAutoContinueAttack() ? Hang() : StopRunningTarget();
    Start<AITarget_AutoBattle>(BattleMode::Explicit, 0);
}

void AIManagerX::AddTarget_FollowLeader() {
    StopRunningTarget();
    Start<AITarget_FollowLeader>();
}

void AIManagerX::AddTarget_TalkNpc(int npcTemplateId, int sceneId) {
    StopRunningTarget();
    // The target takes the scene before the template, the reverse of the parameters here. Both are
    // int, so the compiler would not notice a swap.
    Start<AITarget_TalkNpc>(sceneId, npcTemplateId);
}

void AIManagerX::AddTarget_TalkNpc(uint32_t npcUid) {
    StopRunningTarget();
    Start<AITarget_TalkNpc>(npcUid);
}

void AIManagerX::AddTarget_KillMonster(int npcTemplateId, int sceneId) {
    StopRunningTarget();
    Start<AITarget_KillMonster>(sceneId, npcTemplateId);
}

void AIManagerX::AddTarget_FindNpc(int npcTemplateId, int sceneId, float maxRange) {
    HangBattleOrStop();
    Start<AITarget_MoveDest>(sceneId, AbortType::Npc, npcTemplateId, maxRange);
}

void AIManagerX::AddTarget_FindDoodad(int doodadTemplateId, int sceneId, float maxRange) {
    HangBattleOrStop();
    Start<AITarget_MoveDest>(sceneId, AbortType::Doodad, doodadTemplateId, maxRange);
}

void AIManagerX::AddTarget_MoveDest(int sceneId, int placeId, float) {
    HangBattleOrStop();
    Start<AITarget_MoveDest>(sceneId, AbortType::QuestPoint, placeId);
}

void AIManagerX::AddTarget_GoTo(int sceneId, engine::Vec3 place) {
    HangBattleOrStop();
    Start<AITarget_MoveDest>(sceneId, AbortType::None, 0, place);
}

void AIManagerX::AddTarget_AutoGetDropItem() {
    engine::Log("{0}", IsAutoPick());
    engine::Log("如果当前正在自动战斗，移动到对应的掉落物的位置后 应该恢复自动战斗");
    // A repeated request leaves the present pickup alone, and with it whatever waits behind it.
    if (IsAutoPick()) return;
    IsAutoBattle() || IsMarch() || IsTrustee() ? Hang() : StopRunningTarget();
    Start<AITarget_AutoGetDropItem>();
}

void AIManagerX::AddTarget_OperateDoodad(uint32_t doodadUid) {
    StopRunningTarget();
    Start<AITarget_OperateDoodad>(doodadUid);
}

void AIManagerX::AddTarget_OperateDoodad(int doodadTemplateId, int sceneId) {
    StopRunningTarget();
    Start<AITarget_OperateDoodad>(sceneId, doodadTemplateId);
}

void AIManagerX::AddTarget_MoveTo(float x, float y, float z) {
    StopRunningTarget();
    Start<AITarget_MoveTo>(engine::Vec3(x, y, z), AbortType::None, 0);
}

void AIManagerX::AddTarget_March(float x, float y, float z, int templateId) {
    StopRunningTarget();
    // A templateId of 0 gives Npc_Random and 7 gives Npc; the id is handed over in both cases.
    Start<AITarget_March>(AITarget_March::MarchMode::ActiveAttack, engine::Vec3(x, y, z), 0.0f,
                          templateId < 1 ? BattleMode::Npc_Random : BattleMode::Npc, templateId);
}

void AIManagerX::AddTarget_ContinueAttack(int state, int skillId) {
    if (state == 1 || IsAutoContinueAttack()) StopAndStand();
    ForgetHanging(Is<AITarget_AutoContinueAttack>);
    if (state == 1) Start<AITarget_AutoContinueAttack>(skillId);
}

// --- The player's hands

void AIManagerX::StopAutoAI() {
    // Whoever steers while he fetches something means what waits for that.
    if (IsAutoPick() && hangingTarget) {
        StopRunningTarget();
        // Scripts may have changed both places during the stop, hence the second check. What
        // returns is then treated like any running target: a trustee is pended below, a march is
        // ended.
        if (!runningTarget && hangingTarget) Run(std::move(hangingTarget));
    }
    if (IsTrustee() || IsAutoBattle()) {
        runningTarget->Pend(3);
    } else {
        StopRunningTarget();
    }
    game::CallFight("CheckAutoQuestState");
}

void AIManagerX::StopAutoAIBySkill() {
    if (!IsAttackingTarget()) StopAutoAI();
}

// --- Interrupts

void AIManagerX::InterruptAI(std::string_view name, bool isOn) {
    if (debugEnable) LogMgr::LogAlertFormat("AIManagerX: InterruptAI {0}  {1}", name, isOn);
    if (!isOn) {
        const auto entry = interrupts.find(name);
        // Lifting does not unblock at once: it notes the time from which HasBlockingInterrupt
        // counts. A name that was never set is ignored.
        if (entry != interrupts.end()) entry->second = Time::Now();
        return;
    }
    interrupts.insert_or_assign(std::string(name), on);
    Actor* player = game::Controlled();
    if (player && player->IsActiveMoving()) player->ForceStopCurrentCommand();
}

bool AIManagerX::HasBlockingInterrupt(bool log) const {
    bool blocks = false;
    for (const auto& [name, lifted] : interrupts) {
        // If InterruptResumeTime were 2, an interrupt lifted at 10 would block until just before
        // 12. The loop goes on after the first hit so that each blocking name is logged.
        if (lifted != on && Time::Now() - lifted >= InterruptResumeTime) continue;
        if (log) LogMgr::LogWarningFormat("{0} 将会打断自动任务执行", name);
        blocks = true;
    }
    return blocks;
}

bool AIManagerX::CheckInterrupts(bool log) {
    if (interruptLeftTime > 0 || HasBlockingInterrupt(log)) return true;
    if (interrupts.contains("Reconnect")) return false;
    // By now each entry has run out, so clearing loses nothing that still blocks.
    interrupts.clear();
    const auto because = [log](std::string_view reason) {
        if (log) LogMgr::LogWarning(reason);
        return true;
    };
    const Actor* player = game::Controlled();
    if (!player || player->IsDeadByServer()) return because("主角死亡 将会打断自动任务执行");
    if (GuideManager::Instance()->WillInterruptAI()) return because("新手引导正在执行 将会打断自动任务执行");
    if (HasSpecialWindow()) game::CallFight("HideGuideEffect");
    return false;
}

// --- Each frame

void AIManagerX::Update() {
    // Displaced targets are kept until here, because freeing one on the spot could destroy it
    // while its own method is still running.
    ended_.clear();
    if (!game::IsPlaying() || Loading::isLoading) return;
    const float delta = Time::Delta();
    if (aiStartLeftTime > 0 || aiSleepTime > 0) {
        // The start delay stands still while the main UI is hidden, the sleep time does not. At
        // 0.25 seconds a frame, a delay of 0.5 uses up two frames and the target runs in the
        // third.
        if (UIManager::Instance()->IsMainShow()) aiStartLeftTime = std::max(aiStartLeftTime - delta, 0.0f);
        aiSleepTime = std::max(aiSleepTime - delta, 0.0f);
        return;
    }
    Actor* player = game::Controlled();
    if (CheckInterrupts(false)) {
        if (interruptLeftTime > 0) interruptLeftTime -= delta;
        // A target that is already inactive is not paused again, and the player's own steps are
        // not cut short each frame.
        if (runningTarget && !runningTarget->isInactive()) {
            runningTarget->Pause();
            if (player && player->IsActiveMoving()) player->ForceStopCurrentCommand();
        }
        return;
    }
    if (!player) return;
    if (runningTarget && (runningTarget->isComplete() || runningTarget->hasFailed())) {
        StopRunningTarget();
        // The scripts hear of each change, and may start or stop one themselves.
        if (!runningTarget) {
            if (!hangingTarget) return;
            Run(std::move(hangingTarget));
            if (IsTrustee()) game::CallFight("OnSwitchTrustee", fights);
        }
    }
    if (runningTarget) {
        // Scripts may have changed the controlled character since the start of this update, so it
        // is asked for anew here and once more after the target's update.
        runningTarget->GoOnFor(game::Controlled());
        runningTarget->Update();
    }
    player = game::Controlled();
    if (!player) return;
    TellIdlePlace(*player);
    TellPreviewPath(*player);
}

void AIManagerX::TellIdlePlace(Actor& player) {
    if (idlePlaceAILeftTime > 0) {
        idlePlaceAILeftTime -= Time::Delta();
        return;
    }
    // Set before the checks, so a refused attempt also waits a second.
    idlePlaceAILeftTime = 1;
    const int type = LevelManager::Instance()->CurrentMapClientAIType();
    const bool hasWindow = HasSpecialWindow() || UIManager::Instance()->HasFullWindow();
    if (type == 0 || hasWindow || QuestManager::Instance()->GetHangUpAIQuest({}) >= 1) return;
    const bool isIdle = player.IsIdle();
    // During an auto quest the scripts hear of it only when the player stands idle.
    if (isIdle || !IsAutoQuest()) game::CallFight("IdlePlaceAIHandle", type, isIdle);
}

void AIManagerX::TellPreviewPath(Actor& player) {
    if (LevelManager::Instance()->CurrentMapClientAIType() == 0) return;
    const bool isIdle = player.IsIdle();
    if (!isIdle) PathManager::Instance()->SethaveSetPreviewPathState(false);
    // Standing and walking have separate timers, and each counts down only in its own state.
    float& timer = isIdle ? pathIdlePlaceTimer : pathMovePlaceTimer;
    if (timer > 0) {
        timer -= Time::Delta();
        return;
    }
    timer = isIdle ? 1 : 2;
    game::CallFight("ShowPreviewPath", isIdle);
}

void AIManagerX::OnEntityDisappear(uint32_t uid) {
    // Only the running target hears of this, not the one that waits.
    if (runningTarget) runningTarget->OnEntityDisappear(uid);
}

void AIManagerX::ShowAutoTip(bool show, const AITarget* target) {
    const bool isErrand = Is<AITarget_MoveTo>(target) || Is<AITarget_TalkNpc>(target);
    if (isErrand && IsFollowLeader()) return;  // the leader's own tip stays
    // An explicit attack is no auto battle here and gets kind 3, as does null.
    const int kind = IsAutoBattleTarget(target) ? 1 : Is<AITarget_FollowLeader>(target) ? 2 : 3;
    game::CallFight("ShowAutoTip", show, kind);
}

// --- Trees

void AIManagerX::OnEnterGame() {
    // Builds both trees ahead of their first use. Without data this yields null, and a later call
    // builds them.
    GetBehaviorTree("AttackTarget");
    GetBehaviorTree("InteractTarget");
}

// A place means nothing in another level.
void AIManagerX::OnSceneUnloaded() {
    // Must capture nothing, since ForgetHanging takes a plain function pointer.
    constexpr auto goesToPlace = [](const AITarget* target) {
        return Is<AITarget_MoveTo>(target) || Is<AITarget_March>(target);
    };
    ForgetHanging(goesToPlace);
    if (goesToPlace(runningTarget.get())) StopRunningTarget();
}

engine::Transform* AIManagerX::BehaviorRoot() {
    // Looked up by name before one is created, so a root that already exists is reused along with
    // its trees.
    if (!behaviorRoot) behaviorRoot = engine::World::Get().FindObject("behaviorRoot");
    if (!behaviorRoot) {
        behaviorRoot = engine::SceneObject::Create("behaviorRoot");
        behaviorRoot->SurviveSceneChanges();
    }
    return behaviorRoot->GetTransform();
}

engine::BehaviorTree* AIManagerX::GetBehaviorTree(std::string_view treeName) {
    engine::SceneObject* root = BehaviorRoot()->Owner();
    // The children of the root serve as the cache: each tree sits on an object that bears its name
    // and is built once.
    if (const engine::SceneObject* known = root->Find(treeName))
        return known->GetComponent<engine::BehaviorTree>();
    const VoskStaticDataCenter* data = game::Data();
    const auto* cfg = data ? engine::As<BehaviorCfg>(data->behaviorCfg.Get()) : nullptr;
    if (!cfg || !cfg->findItemWithId(treeName)) return nullptr;  // asked again when there is data
    auto* tree = engine::SceneObject::Create(treeName, root)->AddComponent<engine::BehaviorTree>();
    tree->behaviorName = treeName;
    tree->SetExternalBehavior(cfg->findItemWithId(treeName));
    return tree;
}
