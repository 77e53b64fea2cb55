// Goals of automatic play and the quests that it takes up, without a level.

#include <gtest/gtest.h>

#include "combat/ai/ai_manager_x.h"
#include "combat/quests/quest_manager.h"
#include "engine/scene/world.h"
#include "engine/script/state.h"
#include "entity/model/main_role.h"

namespace {

class AutomaticPlayTest : public testing::Test {
  protected:
    AutomaticPlayTest() {
        engine::SceneObject* managers = engine::SceneObject::Create("managers");
        managers->AddComponent<AIManagerX>();
        quests = managers->AddComponent<QuestManager>();
    }
    ~AutomaticPlayTest() override { engine::World::Get().Clear(); }

    QuestManager* quests;
};

// Can't begin yet, as a jump into another level can't during a fight.
struct Waiting : AITarget {
    using AITarget::AITarget;
    Status Update() override { return status; }
};

struct Errand : AITarget_Composite {
    using AITarget_Composite::AITarget_Composite;
    int plans = 0;
    void Activate() override {
        AITarget::Activate();
        ++plans;
        Push<Waiting>();
    }
    Status Update() override {
        ActivateIfInactive();
        return status = UpdateTargets();
    }
};

TEST_F(AutomaticPlayTest, AGoalWhosePartWaitsIsNotPlannedAnew) {
    Errand errand(nullptr);
    for (int frame = 0; frame < 3; ++frame) EXPECT_EQ(errand.Update(), AITarget::Status::active);
    EXPECT_EQ(errand.plans, 1);
}

// Else a wait for monsters makes hundreds of them, which all end in one frame.
TEST_F(AutomaticPlayTest, WhatHasFailedGoesBeforeTheNextTry) {
    struct Hopeless : AITarget {
        using AITarget::AITarget;
        Status Update() override { return Fail(); }
    };
    struct Stubborn : AITarget_Composite {
        using AITarget_Composite::AITarget_Composite;
        Status Update() override {
            if (UpdateTargets() != Status::active) Push<Hopeless>();
            return Status::active;
        }
        size_t Count() const { return targets.size(); }
    };
    Stubborn goal(nullptr);
    for (int frame = 0; frame < 9; ++frame) goal.Update();
    EXPECT_EQ(goal.Count(), 1U);
}

// As it does when the follower of a leader comes out of another level.
TEST_F(AutomaticPlayTest, ARunningGoalGoesOnForTheRoleThatComesBack) {
    struct Walk : Errand {
        using Errand::Errand;
        Actor* Walker() const { return owner.Get(); }
    };
    PoolStack<MainRole> pool;
    MainRole* before = pool.New();
    Walk walk(before);
    walk.Update();
    pool.Delete(before);
    ASSERT_EQ(walk.Walker(), nullptr);
    MainRole* after = pool.New();
    walk.GoOnFor(after);
    EXPECT_EQ(walk.Walker(), after);
    EXPECT_EQ(walk.plans, 1);
}

TEST_F(AutomaticPlayTest, TheCheckOfWaitingQuestsMayChangeTheirList) {
    engine::script::State state;
    const engine::script::Table active = state.NewTable();
    for (const int quest : {5, 7}) active.Set(quest, true);
    quests->SetActiveQuestMap(active);
    for (const int quest : {3, 5, 7}) quests->PushHangUpAIQuestList(quest);
    EXPECT_EQ(quests->GetHangUpAIQuest({}), 5);  // 3 is not active
    const QuestManager::CheckRequireQuest check([this](int quest) {
        quests->ClearHangUpAIQuestList();
        for (int added = 100; added < 200; ++added) quests->PushHangUpAIQuestList(added);
        return quest == 7;
    });
    EXPECT_EQ(quests->GetHangUpAIQuest(check), 7);
    quests->SetActiveQuestMap({});
}

}  // namespace
