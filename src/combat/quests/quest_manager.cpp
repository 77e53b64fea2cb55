/*
 * Keeps the traced quest and the trunk quest, and answers questions about the active ones from a
 * table that scripts supply. Starting a trace adds the goal for automatic play; later calls change
 * the same TraceQuest object, and scripts hear of it through ChangeCurTraceQuest. Places are read
 * from quest text and turned into world positions. Completion is decided by each quest's own
 * IsComplete script function.
 */
#include "combat/quests/quest_manager.h"

#include "combat/ai/ai_manager_x.h"
#include "core/log.h"
#include "data/schema/npcs.h"
#include "engine/base/text.h"
#include "engine/base/time.h"
#include "entity/manager/entity_manager.h"
#include "world/game.h"
#include "world/level_manager.h"

namespace {

constexpr int MustToDoMaxCount = 4;  // tasks whose targets the quest needs
constexpr int sceneWithoutMark = 3;

// Keeps what precedes the first "|" and cuts it at ";": "12;30;40|13;5;6" gives "12", "30" and
// "40". Without a "|" the whole text is used. The pieces are views, so the text must outlive them.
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
    // The step comes from callers unchecked and may lie outside the list. With three tasks, 0 to 2
    // are valid; -1 and 3 give null.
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
        // Changes the object in place, so whoever shares it sees the new step, and no second goal
        // is added. If TraceTrunkQuest made it the trunk quest too, that one changes with it.
        curTraceQuest->InitTraceQuest(record, questStep, executiveStep);
    } else {
        // The goal is added before curTraceQuest is set, so during this call CurTraceQuest still
        // returns null.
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
    // The log above reads the quest, so it must come before the reset. The scripts are told
    // afterwards and then find no traced quest.
    curTraceQuest.reset();
    questPointEffect.Hide();
    game::CallFight("ChangeCurTraceQuest");
}

void QuestManager::UpdateCurrentTrunkTrackQuest(const VoskStaticDataQuestEle* record, QuestStep questStep,
                                                int executiveStep) {
    // Builds a new object, which ends any sharing with the traced quest; a null record clears the
    // trunk quest.
    currentTrunkTrackQuest =
        record ? std::make_shared<TraceQuest>(record, questStep, executiveStep) : nullptr;
}

bool QuestManager::TraceTrunkQuest() {
    if (!currentTrunkTrackQuest) return false;
    // Copies the pointer, not the quest. Unlike InitCurTraceQuest, this adds no goal for automatic
    // play.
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
    // Limits the search to the first four tasks without running past a shorter list: six tasks
    // give four, two give two.
    const auto end =
        list.begin() + std::min<ptrdiff_t>(MustToDoMaxCount, static_cast<ptrdiff_t>(list.size()));
    return std::any_of(list.begin(), end, [id](const QuestDo& toDo) { return toDo.Param1 == id; });
}

void QuestManager::OnLeaveGame() {
    questPointEffect.Hide();
    // Resets directly instead of through ClearCurTraceQuest, so no ChangeCurTraceQuest reaches the
    // scripts here.
    curTraceQuest.reset();
    currentTrunkTrackQuest.reset();
}

// --- The active ones

bool QuestManager::IsInActiveQuestMap(int questId) const {
    // The table handle is empty until scripts set it, so it is tested before the lookup.
    return activeQuestMap && !activeQuestMap.Get(questId).IsNil();
}

bool QuestManager::HasQuestOnGoing(std::span<const int> quests) const {
    for (const int id : quests) {
        const auto quest =
            activeQuestMap ? activeQuestMap.Get<engine::script::Table>(id) : engine::script::Table();
        const auto isComplete =
            quest ? quest.Get<engine::script::Function>("IsComplete") : engine::script::Function();
        // Skips ids that are not active as well as quests without an IsComplete function.
        if (!isComplete) continue;
        // Starts as true, so a call that fails before assigning counts as over and the search
        // moves on to the next id.
        bool isOver = true;
        engine::CallGuarded("IsComplete", [&] { isOver = isComplete.Call<bool>(quest); });
        if (!isOver) return true;
    }
    return false;
}

std::string QuestManager::GetNpcQuestAction(const VoskStaticDataNpcQuestStateEle* npcQuestState) const {
    if (!npcQuestState) return {};
    // The first list takes precedence: when both have a quest going on, specialNpcAct1 is
    // returned.
    if (HasQuestOnGoing(npcQuestState->specialNpcQuest1)) return std::string(npcQuestState->specialNpcAct1);
    if (HasQuestOnGoing(npcQuestState->specialNpcQuest2)) return std::string(npcQuestState->specialNpcAct2);
    return {};
}

void QuestManager::UpdateQuests() {
    EntityManager::Instance()->UpdateQuestProxiesVisible();
}

void QuestManager::AddQuestHandleDoodad(int doodadId) {
    // A new id starts at 0 and becomes 1 here. Two quests that need the same thing make 2, so it
    // stays usable until both have released it.
    ++questHandleDoodadMap[doodadId];
    game::CallFight("UpdateCanOperationDoodads");
}

void QuestManager::ReduceQuestHandleDoodad(int doodadId) {
    const auto count = questHandleDoodadMap.find(doodadId);
    // The entry has to go at 0, because IsQuestHandleDoodad tests for its presence, not its count.
    // An unknown id changes nothing.
    if (count != questHandleDoodadMap.end() && --count->second < 1) questHandleDoodadMap.erase(count);
    game::CallFight("UpdateCanOperationDoodads");
}

// --- Places

int QuestManager::GetToDoPositionDestScene(std::string_view positionStr) const {
    if (positionStr.empty()) {
        LogMgr::LogAlert("positionStr is null");
        return -1;
    }
    // "12;30;40" gives 12; a first piece that is no number gives -1.
    return engine::ParseNumber<int>(Pieces(positionStr).front()).value_or(-1);
}

std::optional<engine::Vec3> QuestManager::GetToDoPositionDest(std::string_view questDestStr) const {
    const auto pieces = Pieces(questDestStr);
    // Pieces 1 and 2 are the coordinates, so three are needed even though the scene in piece 0 is
    // not read here.
    if (pieces.size() < 3) return {};
    const auto x = engine::ParseNumber<int>(pieces[1]), y = engine::ParseNumber<int>(pieces[2]);
    if (!x || !y) return {};
    const engine::Vec3 place = LevelManager::Instance()->InterpreterFrom(*x, *y, true);
    // The zero vector is taken to mean that no place was found.
    return place == engine::Vec3(0) ? std::nullopt : std::optional(place);
}

void QuestManager::ShowQuestPointEffect(engine::Vec3 position) {
    if (LevelManager::Instance()->CurSceneTempId != sceneWithoutMark) questPointEffect.Show(position);
}

// --- For automatic play

void QuestManager::PushHangUpAIQuestList(int questId) {
    // A quest pushed again keeps its earlier position, which preserves the order that
    // GetHangUpAIQuest follows.
    if (std::count(hangUpAIQuestList.begin(), hangUpAIQuestList.end(), questId) == 0) {
        hangUpAIQuestList.push_back(questId);
    }
}

int QuestManager::GetHangUpAIQuest(const CheckRequireQuest& check) const {
    const std::vector<int> quests = hangUpAIQuestList;  // the check may change it
    for (const int quest : quests) {
        // Activity is tested first, so the check runs just for active quests; an empty check
        // accepts the first of them. Quests passed over stay on the list.
        if (IsInActiveQuestMap(quest) && (!check || check(quest))) return quest;
    }
    return 0;
}
