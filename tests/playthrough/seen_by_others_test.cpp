/*
 * Compares the hero with a double whom the server shows beside him. Orders go to the hero's input
 * alone, and the double follows what the server makes of them. Record steps the game by a
 * thirtieth of a second at a time and notes both positions and the double's heading. The tests let
 * the hero walk, push, stall, talk, fight or fall, and then judge the frames: ExpectSmooth looks
 * at the double's own steps and turns, ExpectTogether at his distance from the hero.
 */
#include "appearance/animation/animator_helper.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/actor.h"
#include "entity/proxies/actor_proxy.h"
#include "in_level.h"

namespace {

using engine::Vec3;

// What another player's client shows of the hero, frame by frame: his double does here what the server tells there.
class SeenByOthersTest : public InLevel {
  protected:
    struct Frame {
        Vec3 hero, seen;
        Vec3 ahead;  // of the one who is seen
    };

    explicit SeenByOthersTest(int level = 1001) : InLevel(level) {
        hero_ = WholeGame::Ask<uint32_t>("server.hero.uid");
        double_ = WholeGame::Ask<uint32_t>("server.ShowDouble()");
        // Record needs both actors to be there, so the double gets a second to appear.
        Play(1);
    }

    std::vector<Frame> Record(double seconds) const {
        const auto body = [](uint32_t uid) {
            return EntityManager::Instance()->FindActorProxy(uid)->GetTransform();
        };
        std::vector<Frame> frames;
        for (double time = 0; time < seconds; time += 1.0 / 30) {
            Play(1.0 / 30);
            frames.push_back({body(hero_)->Position(), body(double_)->Position(), body(double_)->Forward()});
        }
        return frames;
    }
    // Records for the given time whether he arrives or not, so a caller who wants him at the goal
    // must allow enough of it: 2 seconds give about 60 frames.
    std::vector<Frame> Walk(const std::string& goal, double seconds) const {
        WholeGame::Run("InputManager.Instance:MoveTo(Vector3" + goal + ")");
        return Record(seconds);
    }

    // On his way he neither stands nor jumps, and then he keeps his heading.
    static void ExpectSmooth(const std::vector<Frame>& frames) {
        // Distances for one frame: at 30 frames a second they stand for speeds of 0.3 and 15 a
        // second.
        constexpr float still = 0.01f, jump = 0.5f;
        const auto step = [&](size_t i) { return engine::Distance(frames[i].seen, frames[i - 1].seen); };
        // Step i leads from frame i - 1 to frame i, so counting begins at 1, and the record
        // mustn't be empty. The loops below cut off the standing at both ends, which leaves only a
        // halt on the way to fail.
        size_t first = 1, last = frames.size() - 1;
        while (first < last && step(first) < still) ++first;
        while (first < last && step(last) < still) --last;
        EXPECT_LT(first, last);
        for (size_t i = first; i <= last; ++i) {
            EXPECT_GT(step(i), still) << "frame " << i;
            EXPECT_LT(step(i), jump) << "frame " << i;
        }
        // Goes on to the end of the record and not just to the last step, so that a spin after he
        // has stopped is found too. The turn into the first step is left out.
        for (size_t i = first + 1; i < frames.size(); ++i)
            EXPECT_LT(engine::Angle(frames[i].ahead, frames[i - 1].ahead), 45) << "frame " << i;
    }

    static void ExpectTogether(const std::vector<Frame>& frames) {
        for (size_t i = 0; i < frames.size(); ++i)
            EXPECT_LT(engine::Distance(frames[i].hero, frames[i].seen), 1) << "frame " << i;
    }

    uint32_t hero_ = 0, double_ = 0;
};

TEST_F(SeenByOthersTest, AShortWalkIsSeenStepByStep) {
    const std::vector<Frame> frames = Walk("(0, 0, -5)", 2);
    ExpectSmooth(frames);
    ExpectTogether(frames);
}

// He reports in every second, and the ways that others hear of cut the corner of a house. Where he comes from decides where
// his steps fall on the way.
TEST_F(SeenByOthersTest, NothingHoldsUpALongOne) {
    const char* const ways[][2] = {{"(-6, 0, -9)", "(6, 0, -9)"}, {"(6, 0, 3.8)", "(-6, 0, 3.8)"}};
    for (const char* beginning : {"(0, 0, -5)", "(0.1, 0, -5)", "(0.2, 0, -5)", "(0.3, 0, -5)"}) {
        for (const auto& [start, goal] : ways) {
            SCOPED_TRACE(engine::Format("from {0} to {1}", beginning, goal));
            // The first two walks only bring him to the start, each time from a slightly different
            // side. Only the third is judged.
            Walk(beginning, 3);
            Walk(start, 4);
            const std::vector<Frame> frames = Walk(goal, 6);
            ExpectSmooth(frames);
            ExpectTogether(frames);
        }
    }
}

TEST_F(SeenByOthersTest, WhoPushesAgainstAHouseIsSeenBesideIt) {
    Walk("(3, 0, -8)", 3);
    WholeGame::Run("InputManager.Instance:UpdateDragging(Vector3(0.9, 0, 0.3))");
    std::vector<Frame> frames = Record(4);
    WholeGame::Run("InputManager.Instance:UpdateDragging(Vector3(0, 0, 0))");
    for (const Frame& frame : Record(1)) frames.push_back(frame);
    // ExpectSmooth won't do here, since whoever pushes against a wall may well stand still. Only
    // jumps are ruled out, and the two may be up to 2.1 apart while he pushes. A second after he
    // lets go they must have met to within 0.1.
    for (size_t i = 1; i < frames.size(); ++i) {
        EXPECT_LT(engine::Distance(frames[i].hero, frames[i].seen), 2.1f) << "frame " << i;
        EXPECT_LT(engine::Distance(frames[i].seen, frames[i - 1].seen), 0.5f) << "frame " << i;
    }
    EXPECT_LT(engine::Distance(frames.back().hero, frames.back().seen), 0.1f);
}

// What he did meanwhile comes all at once.
TEST_F(SeenByOthersTest, AfterAStallHeCatchesUpOnHisFeet) {
    const std::pair<std::string, double> stalls[] = {{"31", 1.4}, {"9", 2.4}};  // he runs; he strolls
    for (const auto& [speed, seconds] : stalls) {
        SCOPED_TRACE(speed);
        // The speed is set only after this walk, so in the second case he still comes here at the
        // first one's.
        Walk("(-6, 0, -9)", 4);
        WholeGame::Run("server.hero.speed = " + speed + " server.world.ShowChange(server.hero)");
        Walk("(6, 0, -9)", 1);
        WholeGame::Run("server.HoldBack()");
        // These frames are thrown away, since a double without news may stop. What counts is how
        // he moves once the news comes.
        Record(seconds);
        WholeGame::Run("server.LetGo()");
        ExpectSmooth(Record(2));
    }
}

TEST_F(SeenByOthersTest, WhoHearsLateThatHeHasStoppedDoesntSeeHimSpin) {
    WholeGame::Run("InputManager.Instance:UpdateDragging(Vector3(0, -1, 0))");
    Record(1);
    // Holding back comes first in the same script, or the news of the stop would still get
    // through.
    WholeGame::Run("server.HoldBack() InputManager.Instance:UpdateDragging(Vector3(0, 0, 0))");
    std::vector<Frame> frames = Record(0.1);
    WholeGame::Run("server.LetGo()");
    // The frames from before and after the release are judged as one record, so that a turn just
    // between them is seen.
    for (const Frame& frame : Record(1)) frames.push_back(frame);
    ExpectSmooth(frames);
}

TEST_F(SeenByOthersTest, NobodyTurnsRoundFromOnePictureToTheNext) {
    Walk("(-6, 0, -9)", 4);
    Walk("(6, 0, -9)", 1);
    WholeGame::Run("InputManager.Instance:MoveTo(Vector3(-6, 0, -9))");
    // The first pass watches the hero turn back. The order at its end turns him round again, and
    // that is the turn on which the second pass watches the double.
    for (const uint32_t uid : {hero_, double_}) {
        const Actor* actor = EntityManager::Instance()->FindActorProxy(uid)->Actor();
        // Taken from the animator's object and not from the proxy, as the two can face different
        // ways during a turn. In 15 frames, half a second, it must come round by more than 170
        // degrees, but by less than 45 in any one of them.
        const auto ahead = [&] { return actor->AnimatorHelper()->GetTransform()->Forward(); };
        const Vec3 start = ahead();
        for (int i = 0; i < 15; ++i) {
            const Vec3 before = ahead();
            Play(1.0 / 30);
            EXPECT_LT(engine::Angle(before, ahead()), 45) << "frame " << i;
        }
        EXPECT_GT(engine::Angle(start, ahead()), 170);
        WholeGame::Run("InputManager.Instance:MoveTo(Vector3(6, 0, -9))");
    }

    // Whoever mounts meanwhile sits straight.
    ActorProxy* hero = EntityManager::Instance()->FindActorProxy(hero_);
    engine::SceneObject* body = hero->Actor()->AnimatorHelper()->Owner();
    WholeGame::Run("InputManager.Instance:MoveTo(Vector3(-6, 0, -9))");
    Play(0.1);
    // A tenth of a second after the order he is still turning. Whatever is left of the turn
    // mustn't stay on the body once it hangs on another parent.
    body->SetParent(engine::SceneObject::Create("saddle", hero->Owner()), false);
    Play(0.5);
    EXPECT_LT(engine::Angle(body->GetTransform()->Forward(), hero->GetTransform()->Forward()), 5);
}

TEST_F(SeenByOthersTest, HeTurnsForAllToWhomHeSpeaksWith) {
    Walk("(0, 0, -2)", 3);
    WholeGame::Run(R"(
        for uid, being in pairs(server.world.beings) do
            if being.npc == 2001 then require "Game/Talk".Begin(uid) end
        end)");
    Record(1);
    const auto ahead = [](uint32_t uid) {
        return EntityManager::Instance()->FindActorProxy(uid)->GetTransform()->Forward();
    };
    EXPECT_LT(engine::Angle(ahead(hero_), ahead(double_)), 5);
}

TEST_F(SeenByOthersTest, HeFallsForAllWhereHeRan) {
    const Vec3 place = Walk("(-6, 0, -9)", 1).back().hero;
    WholeGame::Run(R"(
        local wolf = server.Settle(3001, 1001, 2500, 2400, 0)
        wolf.attack = 99999
        server.world.Show(wolf)
        server.fights.Cast(wolf, 10001, server.hero))");
    const std::vector<Frame> frames = Record(2.5);
    ExpectTogether(frames);
    // The double is held to the hero above, and the hero here to where he was before the blow.
    // Without this both could slide on together unnoticed.
    EXPECT_LT(engine::Distance(frames.back().hero, place), 0.5f);
}

TEST_F(SeenByOthersTest, ABlowFallsForAllInTheSamePlace) {
    // The wolf is a global on purpose, because the scripts below ask for its uid and its health.
    WholeGame::Run(R"(
        wolf = server.Settle(3001, 1001, 2650, 2250, 0)
        server.world.Show(wolf))");
    Play(0.5);
    WholeGame::Run(R"(
        SkillMonitor.Instance:LockTarget(EntityManager.Instance:FindActor(wolf.uid))
        SkillMonitor.Instance:TryTriggerSkill(10101, false))");
    const std::vector<Frame> frames = Record(5);
    // Makes sure that the blow has landed, or the positions would say nothing about one.
    EXPECT_LT(WholeGame::Ask<int>("wolf.hp"), WholeGame::Ask<int>("wolf.maxHp"));
    ExpectTogether(frames);
}

TEST_F(SeenByOthersTest, AWalkEndsForAllInTheSamePlace) {
    for (const char* goal : {"(-6, 0, -9)", "(6, 0, -9)", "(0, 0, -2)"}) {
        const Frame end = Walk(goal, 4).back();
        // Ten times stricter than ExpectTogether, but for the last frame only, when he has had 4
        // seconds to arrive.
        EXPECT_LT(engine::Distance(end.hero, end.seen), 0.1f) << goal;
    }
}

// On a hill.
class SeenByOthersInRingTest : public SeenByOthersTest {
  protected:
    SeenByOthersInRingTest() : SeenByOthersTest(1004) {}
};

TEST_F(SeenByOthersInRingTest, AWalkUphillIsSeenFromItsFirstStep) {
    for (const char* goal : {"(16, 0, 6)", "(16, 0, 9.6)"}) {
        const std::vector<Frame> frames = Walk(goal, 1.2);
        ExpectSmooth(frames);
        // ExpectSmooth passes over a late start, so it is the distance that gives away a double
        // who sets out too late.
        ExpectTogether(frames);
    }
}

}  // namespace
