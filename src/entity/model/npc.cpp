/*
 * Takes an NPC from reset to deletion. SetDetailData stores the server's record and has the
 * component strategy fill the table fields; the appearance methods then dress the model from that
 * record. While it is in the world, the quest state can hide it or replace its idle with a quest
 * action. Drops are collected in a list until DropItem hands them out. A boss also reports its
 * coming and going, with isAnnounced_ pairing the two events.
 */
#include "entity/model/npc.h"

#include "appearance/animation/animator_helper.h"
#include "appearance/animation/animator_helper_com.h"
#include "appearance/looks/appearance_modify_com.h"
#include "appearance/looks/looks_com.h"
#include "audio/wwise_manager.h"
#include "camera/camera_manager.h"
#include "combat/quests/quest_manager.h"
#include "combat/skills/skill_manager.h"
#include "core/call_count_manager.h"
#include "core/game_const.h"
#include "core/log.h"
#include "data/schema/npcs.h"
#include "effects/effect_manager.h"
#include "engine/animation/animator.h"
#include "engine/base/time.h"
#include "engine/gfx/camera.h"
#include "engine/ui/screen_points.h"
#include "entity/components/capture_trigger_com.h"
#include "entity/components/npc_interaction_com.h"
#include "entity/components/operation_com.h"
#include "entity/components/sensor_com.h"
#include "entity/manager/entity_manager.h"
#include "entity/proxies/actor_proxy.h"
#include "entity/strategies/component_strategy.h"
#include "entity/strategies/friend_strategy.h"
#include "entity/strategies/interact_strategy.h"
#include "ui/ui_manager.h"
#include "world/game.h"

namespace {

constexpr int effectBigBreak = 239;
constexpr int effectSmallBreak = 240;

}  // namespace

// Other types are ignored here, so callers needn't test for a boss. npcType has to be set by then:
// after a reset it is INVALID and nothing is sent.
void Npc::TellBossEvent(BossEventType type) {
    if (npcType == NPC_TYPE::BOSS) EntityManager::Instance()->OnBossEvent(UID, static_cast<int>(type));
}

void Npc::OnResetImp() {
    Actor::OnResetImp();
    detailData.reset();
    npcType = NPC_TYPE::INVALID;
    bornAction.clear();
    hasDeadForm = needTweenRotate = bigBati = smallBati = isShowInMap = soulCatchable = captureable = false;
    spawnAction = nullptr;
    deadEffect = nullptr;
    questStateInfo = nullptr;
    monsterType = forceId = noCache = npcGuildID = BossView = originalLayer = 0;
    npcClassType = -1;
    lockAlertTargetUid = 0;
    useFHD = isActor = isQuestAnimating = ShowingSpawn = isAnnounced_ = false;
    showAttachments = true;
    dropItemDataList.clear();
    onVisibleCorotine = {};
    dieDuration = 0;
    proxyRoot = nullptr;
    actorHudNodeType = HudNodeType::NpcHud;
    // Components are added only when their pointer is still null, so an object that is reset again
    // keeps those it has.
    if (!sensorCom) sensorCom = AddCom<SensorCom>();
    if (!captureTriggerCom) captureTriggerCom = AddCom<::CaptureTriggerCom>();
    if (!npcInteractionCom) npcInteractionCom = AddCom<::NpcInteractionCom>();
    interactStrategy = EntityManager::GetInteractStrategyNpc();
    componentStrategy = EntityManager::GetComponentStrategyNpc();
    friendStrategy = EntityManager::GetFriendStrategyNPC();
}

void Npc::SetDetailData(const SyncNpcData& data) {
    // The record is stored before the strategy runs, because the strategy gets only this NPC and
    // has no other way to the new data.
    detailData = data;
    LoadConfig();
}

void Npc::LoadConfig() {
    if (componentStrategy) componentStrategy->OnStaticDataAssigned(this);
}

// --- Appearance

void Npc::ShowAppearance(::EntityProxy* shown) {
    Actor::ShowAppearance(shown);
    // The exchange sets the flag and returns its old value: the first model gets false and goes on
    // to report Appear, a later one gets true and leaves here.
    if (std::exchange(isAnnounced_, true)) return;
    CallCountManager* counter = CallCountManager::Instance();
    counter->BeginCustomCall("OnBossEvent");
    TellBossEvent(BossEventType::Appear);
    counter->EndCustomCall("OnBossEvent");
}

// A model that is only exchanged leaves its boss in sight.
void Npc::ClearAppearance(bool force) {
    Actor::ClearAppearance(force);
    ShowingSpawn = false;  // a model that goes doesn't tell that its spawn is over
    // Without force the exchange isn't evaluated, so the flag stays set and the next model reports
    // nothing. With force, Disappear is sent only if Appear was sent before.
    if (force && std::exchange(isAnnounced_, false)) TellBossEvent(BossEventType::Disappear);
}

void Npc::ShowRealAppearance() {
    BaseActor::ShowRealAppearance();
    if (detailData) looksCom->TransformLookToNpc(detailData->npc_template_id, useFHD, showAttachments, "");
}

void Npc::ChangeRealAppreanceFHD(bool value) {
    // The flag is set first because ShowRealAppearance passes it on when it dresses the model
    // anew.
    useFHD = value;
    ShowRealAppearance();
}

void Npc::OnAppearanceShow(engine::SceneObject* root, bool resetAnim) {
    Actor::OnAppearanceShow(root, resetAnim);
    proxyRoot = root;
    if (!root) return;
    // The layer has to be read before ResetLayer can replace it, or there would be nothing to go
    // back to once the NPC is no longer an actor.
    originalLayer = root->Layer();
    if (isActor) ResetLayer();
    if (npcType != NPC_TYPE::BOSS || !proxy) return;
    TarnGame::WwiseManager::Instance()->SetState("STATE_BGM_GD_LV", "STATE_LV_01", proxy->Owner());
}

// Only the flag changes here. A model that is already shown moves to its other layer when
// ResetLayer is called.
void Npc::BecomeActor(bool value) {
    isActor = value;
}

void Npc::ResetLayer() {
    if (proxyRoot) proxyRoot->SetLayer(isActor ? GameConst::Layers::Actor : originalLayer, true);
}

void Npc::OnSpawn() {
    ::AnimatorHelper* helper = AnimatorHelper();
    if (helper && helper->HasAnimation("pose3") && helper->GetAnimationClip("pose3")) {
        helper->OverrideAnimation("pose3", "", false);
        helper->OverrideAnimation("pose4", "", false);
    }
    // A spawn timeline, cast like a skill, takes precedence; bornAction is played only when there
    // is none.
    if (spawnAction) {
        const Hold<SkillXContext> cast(SelfRecycleObjectPool<SkillXContext>::Instance()->SpawnObject());
        cast->Init(0, UID, 0, 0);
        SkillManager::Instance()->OnSpell(spawnAction, cast.Get(), nullptr);
    } else if (!bornAction.empty()) {
        animCom->OverrideAction("spawn", bornAction, true);
    }
}

void Npc::Update() {
    Actor::Update();
    npcInteractionCom->UpdatePerception();
}

// --- Quests

bool Npc::IsVisibleUnderQuest() {
    return !questStateInfo || QuestManager::Instance()->IsUnderQuest(questStateInfo->showCondition,
                                                                     questStateInfo->showNpcQuests);
}

bool Npc::IsVisible() {
    // The record is tested first, so an NPC without data stays hidden whatever its quests say.
    return detailData && IsVisibleUnderQuest() && Actor::IsVisible();
}

// A quest action takes the place of Actor::OnVisible, which isn't called then. When no action is
// due any more, the return to idle is scheduled and Actor::OnVisible runs as usual.
void Npc::OnVisible(bool isAppear) {
    if (questStateInfo && proxy) {
        const std::string action = QuestManager::Instance()->GetNpcQuestAction(questStateInfo);
        if (!action.empty()) {
            // A return to idle may still be waiting from an earlier call; left running, it would
            // replace this action one frame later.
            onVisibleCorotine.Stop();
            if (isQuestAnimating && !isAppear) return;  // a new model has to begin with it
            isQuestAnimating = true;
            animCom->OverrideAction("show-loop", action, true);
            LogMgr::LogFormat("OnVisible: npc {0}, play action {1}, Time {2}",
                              detailData ? detailData->npc_template_id : 0, action, engine::Time::Now());
            return;
        }
        if (isQuestAnimating) {
            onVisibleCorotine.Stop();
            onVisibleCorotine = proxy->StartRoutine(ReturnToIdle());
        }
    }
    Actor::OnVisible(isAppear);
}

// The wait of one frame gives OnVisible the chance to start another quest action and stop this
// routine before idle is set.
engine::Routine Npc::ReturnToIdle() {
    const PoolRef<Npc> self(this);
    co_await engine::NextFrame{};
    // The NPC may have gone back to its pool during the wait, and its fields must not be touched
    // then.
    if (!self) co_return;
    isQuestAnimating = false;
    animCom->OverrideAction("idle", "", true);
    LogMgr::LogFormat("OnVisible: npc {0}, no action play, Time {1}",
                      detailData ? detailData->npc_template_id : 0, engine::Time::Now());
}

void Npc::OnInvisible() {
    Actor::OnInvisible();
    // With the flag cleared, the next OnVisible starts the quest action again even when isAppear
    // is false.
    isQuestAnimating = false;
    ShowingSpawn = false;  // an animator that is switched off doesn't tell that it is over
}

// --- Drops

void Npc::AddDropItemDataToDropList(const DropItemData& data) {
    // After death the list may already have been emptied, so a late drop is shown directly instead
    // of waiting for the deletion.
    if (noCache == 1 || isDead) {
        EntityManager::Instance()->HandleDropItemAppear(data);
    } else {
        dropItemDataList.push_back(data);
    }
}

void Npc::RemoveDropItemData(uint32_t dropId) {
    std::erase_if(dropItemDataList, [=](const DropItemData& data) { return data.dropId == dropId; });
}

void Npc::DropItem() {
    // The list is emptied before the loop, so a handler that adds or removes drops can't disturb
    // the iteration. OnAfterDie and OnDelete both come here, and the second call finds nothing to
    // drop twice.
    for (const DropItemData& data : std::exchange(dropItemDataList, {})) {
        EntityManager::Instance()->HandleDropItemAppear(data);
    }
}

// --- Locking, armour

bool Npc::IsLockable(bool deadLock) {
    // deadLock says which kind is sought: true accepts only the dead that can be caught, false
    // only the living that are targetable. A visible living monster thus gives false for deadLock
    // true.
    if (!IsVisible()) return false;
    if (npcType == NPC_TYPE::BOSS && EntityManager::Instance()->IsBossHomeFatigue) return false;
    if (isDeadByServer) return deadLock && CanLockInDead();
    return !deadLock && !operaCom->CheckOperation(OperationType::NoneTargetable);
}

bool Npc::IsSpEmptyState() {
    // An NPC with neither kind of bati counts as empty all the time, as does a dead one.
    return operaCom->CheckOperation(OperationType::SpEmpty) || isDead || (!bigBati && !smallBati);
}

Bati_Highlight_Type Npc::GetBatiHighlightType() {
    // A class of 0 or more rules out a highlight whatever the bati flags are; otherwise big wins
    // over small when both are set.
    if (npcClassType >= 0) return Bati_Highlight_Type::Normal;
    return bigBati     ? Bati_Highlight_Type::Gold
           : smallBati ? Bati_Highlight_Type::Silver
                       : Bati_Highlight_Type::Normal;
}

void Npc::UpdateSpEmptyState(bool isEmpty, bool isNew) {
    Actor::UpdateSpEmptyState(isEmpty, isNew);
    // Empty and new together is left out, since OnSpEmptyEffect makes that change itself.
    if (!isEmpty || !isNew) appModCom->ChangeBati(this, isNew, engine::zero3);
}

void Npc::OnSpEmptyEffect(uint32_t) {
    // This comes before the early returns below, so the look changes even when there is no camera
    // or canvas for the effect.
    appModCom->ChangeBati(this, true, engine::zero3);
    const CameraMan* rig = CameraManager::Instance()->GetCamera(CameraName::Default);
    const auto* camera = rig ? rig->GetComponent<engine::Camera>() : nullptr;
    UIManager* windows = UIManager::Instance();
    engine::RectTransform* canvas = windows->CanvasRoot();
    if (!proxy || !camera || !canvas) return;
    const engine::Vec3 foot = proxy->GetTransform()->Position();
    const engine::Vec3 footOnScreen = camera->WorldToScreenPoint(foot);
    const engine::Vec3 topOnScreen = camera->WorldToScreenPoint(foot + engine::Vec3(0, proxy->height, 0));
    // The effect sits halfway up the body and grows with its height on the screen: with the foot
    // at y 200 and the top at 340, it is placed at 270 with scale 140 / 70 = 2.
    const engine::Vec2 middle = engine::Vec2(footOnScreen + topOnScreen) / 2.0f;
    const auto local = engine::ScreenToLocalPoint(*canvas, middle, windows->UICamera());
    if (!local) return;
    EffectManager::Instance()->CreateEffectOnCanvas(bigBati ? effectBigBreak : effectSmallBreak, canvas,
                                                    *local, (topOnScreen.y - footOnScreen.y) / 70, {});
}

void Npc::ActivateNpcInteraction(bool value, int interactType) {
    npcInteractionCom->OnActivateInteraction(value, interactType);
}

void Npc::OnDelete(float duration) {
    // The components are told only while the NPC isn't yet marked as deleted, so a repeated call
    // doesn't end them twice.
    if (!deleted) {
        if (sensorCom->Detectable()) sensorCom->OnPerceived(-1);
        captureTriggerCom->OnDeleteNew();
        npcInteractionCom->OnDeleteNew();
    }
    // An NPC that is removed without having died still gives up its waiting drops here.
    DropItem();
    Actor::OnDelete(duration);
}
