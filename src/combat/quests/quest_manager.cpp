#include "combat/quests/quest_manager.h"

#include "combat/ai/ai_manager_x.h"
#include "combat/skills/skill_contexts.h"
#include "combat/timeline/timeline_assets.h"
#include "core/log.h"
#include "data/schema/npcs.h"
#include "data/schema/spells.h"
#include "effects/kinds/simple_effects.h"
#include "engine/base/text.h"
#include "engine/base/time.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/actor.h"
#include "resources/pool_asset_manager.h"
#include "world/game.h"
#include "world/level_manager.h"

namespace {

constexpr int MustToDoMaxCount = 4;  // tasks whose targets the quest needs
constexpr int questPointEffectId = 74;
constexpr int sceneWithoutMark = 3;

std::vector<std::string_view> Pieces(std::string_view position) {
    return engine::Split(position.substr(0, position.find('|')), ';');
}

}  // namespace

// --- One quest

bool TraceQuest::InitTraceQuest(const VoskStaticDataQuestEle* record, QuestStep questStep,
                                int executiveStep) {
    staticData = record;
    return InitTraceQuest(questStep, executiveStep);
}

bool TraceQuest::InitTraceQuest(QuestStep questStep, int executiveStep) {
    TraceQuestStep = questStep;
    ExecutiveStep = executiveStep;
    return true;
}

const QuestDo* TraceQuest::ToDo() const {
    if (!staticData || ExecutiveStep < 0 || ExecutiveStep >= static_cast<int>(staticData->QuestToDo.size()))
        return nullptr;
    return &staticData->QuestToDo[static_cast<size_t>(ExecutiveStep)];
}

const QuestDo* TraceQuest::CurrentToDo() const {
    return TraceQuestStep == QuestStep::executing ? ToDo() : nullptr;
}

// --- Tracing

void QuestManager::InitCurTraceQuest(const VoskStaticDataQuestEle* record, QuestStep questStep,
                                     int executiveStep) {
    const int id = record ? record->Id : -1;
    if (curTraceQuest) {
        LogMgr::LogWarningFormat("Traced quest {0}, step {1}, task {2} goes on as {3}, step {4}, task {5}",
                                 curTraceQuest->Id(), curTraceQuest->TraceQuestStep,
                                 curTraceQuest->ExecutiveStep, id, questStep, executiveStep);
        curTraceQuest->InitTraceQuest(record, questStep, executiveStep);
    } else {
        AIManagerX::Instance()->AddTarget_AutoQuest();
        LogMgr::LogWarningFormat("开始自动任务: id={0}, step={1}, executiveStep={2} , time {3}", id,
                                 questStep, executiveStep, engine::Time::Now());
        curTraceQuest = std::make_shared<TraceQuest>(record, questStep, executiveStep);
    }
    game::CallFight("ChangeCurTraceQuest");
}

void QuestManager::ClearCurTraceQuest() {
    if (!curTraceQuest) return;
    LogMgr::LogWarningFormat("停止当前自动任务: id={0}, step={1}, executiveStep={2}", curTraceQuest->Id(),
                             curTraceQuest->TraceQuestStep, curTraceQuest->ExecutiveStep);
    curTraceQuest.reset();
    HideQuestPointEffect();
    game::CallFight("ChangeCurTraceQuest");
}

void QuestManager::UpdateCurrentTrunkTrackQuest(const VoskStaticDataQuestEle* record, QuestStep questStep,
                                                int executiveStep) {
    currentTrunkTrackQuest =
        record ? std::make_shared<TraceQuest>(record, questStep, executiveStep) : nullptr;
}

bool QuestManager::TraceTrunkQuest() {
    if (!currentTrunkTrackQuest) return false;
    curTraceQuest = currentTrunkTrackQuest;
    game::CallFight("ChangeCurTraceQuest");
    return true;
}

bool QuestManager::CanBreakAutoQuestAI() const {
    const QuestDo* toDo = curTraceQuest ? curTraceQuest->CurrentToDo() : nullptr;
    return toDo && toDo->QuestType == "qttKillNpc";
}

bool QuestManager::CheckTargetIdIsInActiveQuestTodo(int id) const {
    if (!curTraceQuest || !curTraceQuest->staticData || curTraceQuest->TraceQuestStep != QuestStep::executing)
        return false;
    const auto& list = curTraceQuest->staticData->QuestToDo;
    const auto end =
        list.begin() + std::min<ptrdiff_t>(MustToDoMaxCount, static_cast<ptrdiff_t>(list.size()));
    return std::any_of(list.begin(), end, [id](const QuestDo& toDo) { return toDo.Param1 == id; });
}

void QuestManager::OnLeaveGame() {
    HideQuestPointEffect();
    curTraceQuest.reset();
    currentTrunkTrackQuest.reset();
}

// --- The active ones

bool QuestManager::IsInActiveQuestMap(int questId) const {
    return activeQuestMap && !activeQuestMap.Get(questId).IsNil();
}

bool QuestManager::HasQuestOnGoing(std::span<const int> quests) const {
    for (const int id : quests) {
        const auto quest =
            activeQuestMap ? activeQuestMap.Get<engine::script::Table>(id) : engine::script::Table();
        const auto isComplete =
            quest ? quest.Get<engine::script::Function>("IsComplete") : engine::script::Function();
        if (!isComplete) continue;
        bool isOver = true;
        engine::CallGuarded("IsComplete", [&] { isOver = isComplete.Call<bool>(quest); });
        if (!isOver) return true;
    }
    return false;
}

std::string QuestManager::GetNpcQuestAction(const VoskStaticDataNpcQuestStateEle* npcQuestState) const {
    if (!npcQuestState) return {};
    if (HasQuestOnGoing(npcQuestState->specialNpcQuest1)) return std::string(npcQuestState->specialNpcAct1);
    if (HasQuestOnGoing(npcQuestState->specialNpcQuest2)) return std::string(npcQuestState->specialNpcAct2);
    return {};
}

void QuestManager::UpdateQuests() {
    EntityManager::Instance()->UpdateQuestProxiesVisible();
}

void QuestManager::AddQuestHandleDoodad(int doodadId) {
    ++questHandleDoodadMap[doodadId];
    game::CallFight("UpdateCanOperationDoodads");
}

void QuestManager::ReduceQuestHandleDoodad(int doodadId) {
    const auto count = questHandleDoodadMap.find(doodadId);
    if (count != questHandleDoodadMap.end() && --count->second < 1) questHandleDoodadMap.erase(count);
    game::CallFight("UpdateCanOperationDoodads");
}

// --- Places

int QuestManager::GetToDoPositionDestScene(std::string_view positionStr) const {
    if (positionStr.empty()) {
        LogMgr::LogAlert("positionStr is null");
        return -1;
    }
    return engine::ParseNumber<int>(Pieces(positionStr).front()).value_or(-1);
}

std::optional<engine::Vec3> QuestManager::GetToDoPositionDest(std::string_view questDestStr) const {
    const auto pieces = Pieces(questDestStr);
    if (pieces.size() < 3) return {};
    const auto x = engine::ParseNumber<int>(pieces[1]), y = engine::ParseNumber<int>(pieces[2]);
    if (!x || !y) return {};
    const engine::Vec3 place = LevelManager::Instance()->InterpreterFrom(*x, *y, true);
    return place == engine::Vec3(0) ? std::nullopt : std::optional(place);
}

void QuestManager::ShowQuestPointEffect(engine::Vec3 position) {
    if (LevelManager::Instance()->CurSceneTempId == sceneWithoutMark) return;
    questPointPosition = position;
    const auto* row = game::Row(&VoskStaticDataCenter::effectXXXTable, questPointEffectId);
    const SEffectItem* item = row ? row->effectItem.Get() : nullptr;
    if (!item) return LogMgr::LogAlertFormat("{0}号特效的effectItem为空", questPointEffectId);
    const bool isGone = questPointEffect && !questPointEffect->IsLoading && !questPointEffect->TheAsset;
    if (isGone) HideQuestPointEffect();  // it has ended by itself
    if (!questPointEffect) {
        questPointEffect = PoolAssetManager::Instance()->LoadAsset(
            PoolType::UI, item->prefabPath, {this, &QuestManager::OnPointEffectLoaded});
    } else if (questPointEffect->TheAsset) {
        questPointEffect->TheAsset->GetTransform()->SetPosition(position + item->offset);
    }
}

void QuestManager::OnPointEffectLoaded(bool isLoaded, engine::SceneObject* object) {
    const auto* row = game::Row(&VoskStaticDataCenter::effectXXXTable, questPointEffectId);
    if (!isLoaded || !object || !row) return HideQuestPointEffect();  // the next call tries again
    const Hold<SkillXContext> cast(SelfRecycleObjectPool<SkillXContext>::Instance()->SpawnObject());
    cast->Init(0, 0, 0, 0);
    cast->Position = questPointPosition;
    auto* effect = SelfRecycleObjectPool<TarnGame::ActionEffect>::Instance()->SpawnObject();
    pointEffect_ = effect;
    effect->AssignGameObject(object);
    effect->Init(row->effectItem.Get(), cast.Get(), nullptr, {});
}

void QuestManager::HideQuestPointEffect() {
    const auto request = std::exchange(questPointEffect, nullptr);
    if (BaseEffect* effect = std::exchange(pointEffect_, {}).Get())
        effect->RecycleMe();  // gives the object back
    if (request) PoolAssetManager::Instance()->UnloadAsset(request);
}

// --- For automatic play

void QuestManager::PushHangUpAIQuestList(int questId) {
    if (std::count(hangUpAIQuestList.begin(), hangUpAIQuestList.end(), questId) == 0) {
        hangUpAIQuestList.push_back(questId);
    }
}

int QuestManager::GetHangUpAIQuest(const CheckRequireQuest& check) const {
    const std::vector<int> quests = hangUpAIQuestList;  // the check may change it
    for (const int quest : quests) {
        if (IsInActiveQuestMap(quest) && (!check || check(quest))) return quest;
    }
    return 0;
}
