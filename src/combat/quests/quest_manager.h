#pragma once
// What the client itself must know of quests, whose rules are scripts: which one is traced, which are active, and what
// of the world depends on them.

#include <unordered_map>

#include "core/i_game_flow.h"
#include "core/singleton.h"
#include "data/schema/quests.h"
#include "effects/place_mark.h"
#include "engine/base/maths.h"
#include "engine/reflect/enum.h"
#include "engine/script/handles.h"

class VoskStaticDataNpcQuestStateEle;

using QuestDo = VoskStaticDataQuestEle::QuestDo;

// Shared with the scripts.
class TraceQuest : public std::enable_shared_from_this<TraceQuest> {
  public:
    TARN_CLASS_ENUM(QuestStep, int32_t, toAccept, executing, tofinished)

    TraceQuest(const VoskStaticDataQuestEle* record, QuestStep questStep, int executiveStep) {
        InitTraceQuest(record, questStep, executiveStep);
    }
    const VoskStaticDataQuestEle* staticData = nullptr;
    QuestStep TraceQuestStep = QuestStep::toAccept;
    int ExecutiveStep = 0;  // which of its tasks

    bool InitTraceQuest(const VoskStaticDataQuestEle* record, QuestStep questStep, int executiveStep);
    bool InitTraceQuest(QuestStep questStep, int executiveStep);
    int Id() const { return staticData ? staticData->Id : -1; }
    const QuestDo* ToDo() const;         // the task of that step; null beyond the list
    const QuestDo* CurrentToDo() const;  // the same while it is being worked on
};

class QuestManager : public VoskSingleton<QuestManager>, public IGameFlow {
    TARN_TYPE(QuestManager, VoskSingleton, "QuestManager")
  public:
    using QuestStep = TraceQuest::QuestStep;
    using CheckRequireQuest = engine::Callback<bool(int)>;

    // --- The traced quest
    TraceQuest* CurTraceQuest() const { return curTraceQuest.get(); }
    void InitCurTraceQuest(const VoskStaticDataQuestEle* record, QuestStep questStep, int executiveStep);
    void ClearCurTraceQuest();
    int GetCurTraceQuestId() const { return curTraceQuest ? curTraceQuest->Id() : -1; }
    TraceQuest* CurrentTrunkTrackQuest() const { return currentTrunkTrackQuest.get(); }
    void UpdateCurrentTrunkTrackQuest(const VoskStaticDataQuestEle* record, QuestStep questStep,
                                      int executiveStep);
    bool TraceTrunkQuest();  // from then on both are one
    bool CanBreakAutoQuestAI() const;
    bool CheckTargetIdIsInActiveQuestTodo(int id) const;

    // --- The active ones, in the scripts' table by id
    const engine::script::Table& ActiveQuestMap() const { return activeQuestMap; }
    void SetActiveQuestMap(engine::script::Table quests) { activeQuestMap = std::move(quests); }
    bool IsInActiveQuestMap(int questId) const;
    size_t CountKeys() const { return activeQuestMap ? activeQuestMap.Entries().size() : 0; }
    template <class Ids>
    bool IsUnderQuest(bool showCondition, const Ids& showQuests) const {
        const bool isAnyActive = std::any_of(showQuests.begin(), showQuests.end(),
                                             [this](int quest) { return IsInActiveQuestMap(quest); });
        return isAnyActive != showCondition;
    }
    std::string GetNpcQuestAction(const VoskStaticDataNpcQuestStateEle* npcQuestState) const;
    bool HasQuestOnGoing(std::span<const int> quests) const;
    void UpdateQuests();  // what is seen of the world follows them

    // --- Things that quests let the player handle, counted
    void AddQuestHandleDoodad(int doodadId);
    void ReduceQuestHandleDoodad(int doodadId);
    bool IsQuestHandleDoodad(int doodadId) const { return questHandleDoodadMap.contains(doodadId); }

    // --- Places as quests write them: "scene;x;y", more after a "|"
    int GetToDoPositionDestScene(std::string_view positionStr) const;  // -1: none
    std::optional<engine::Vec3> GetToDoPositionDest(std::string_view questDestStr) const;

    // --- Marks the place that a quest sends the player to
    void ShowQuestPointEffect(engine::Vec3 position);
    void HideQuestPointEffect() { questPointEffect.Hide(); }

    // --- Quests that automatic play takes up by itself, the oldest first
    void PushHangUpAIQuestList(int questId);
    void RemoveHangUpAIQuestList(int questId) { std::erase(hangUpAIQuestList, questId); }
    void ClearHangUpAIQuestList() { hangUpAIQuestList.clear(); }
    int GetHangUpAIQuest(const CheckRequireQuest& check) const;  // 0: none

    void OnEnterGame() override {}
    void OnLeaveGame() override;
    void OnSceneFinished() override {}
    void OnSceneUnloaded() override {}
    void OnSceneLoaded() override {}

  private:
    std::shared_ptr<TraceQuest> curTraceQuest;
    std::shared_ptr<TraceQuest> currentTrunkTrackQuest;
    engine::script::Table activeQuestMap;
    std::unordered_map<int, int> questHandleDoodadMap;
    std::vector<int> hangUpAIQuestList;
    static constexpr int questPointEffectId = 74;
    PlaceMark questPointEffect{this, questPointEffectId};
};
