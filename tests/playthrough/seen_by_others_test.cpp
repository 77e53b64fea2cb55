#include "entity/manager/entity_manager.h"
#include "entity/proxies/actor_proxy.h"
#include "in_level.h"

namespace {

using engine::Vec3;

// What another player's client shows of the hero, frame by frame: his double does here what the server tells there.
class SeenByOthersTest : public InLevel {
  protected:
    struct Frame {
        Vec3 hero, seen;
    };

    SeenByOthersTest() : InLevel(1001) {
        hero_ = WholeGame::Ask<uint32_t>("server.hero.uid");
        double_ = WholeGame::Ask<uint32_t>("server.ShowDouble()");
        Play(1);
    }

    std::vector<Frame> Record(double seconds) const {
        const auto place = [](uint32_t uid) {
            return EntityManager::Instance()->FindActorProxy(uid)->GetTransform()->Position();
        };
        std::vector<Frame> frames;
        for (double time = 0; time < seconds; time += 1.0 / 30) {
            Play(1.0 / 30);
            frames.push_back({place(hero_), place(double_)});
        }
        return frames;
    }
    std::vector<Frame> Walk(const std::string& goal, double seconds) const {
        WholeGame::Run("InputManager.Instance:MoveTo(Vector3" + goal + ")");
        return Record(seconds);
    }

    // On his way he neither stands nor jumps.
    static void ExpectSmooth(const std::vector<Frame>& frames) {
        constexpr float still = 0.01f, jump = 0.5f;
        const auto step = [&](size_t i) { return engine::Distance(frames[i].seen, frames[i - 1].seen); };
        size_t first = 1, last = frames.size() - 1;
        while (first < last && step(first) < still) ++first;
        while (first < last && step(last) < still) --last;
        EXPECT_LT(first, last);
        for (size_t i = first; i <= last; ++i) {
            EXPECT_GT(step(i), still) << "frame " << i;
            EXPECT_LT(step(i), jump) << "frame " << i;
        }
    }

  private:
    uint32_t hero_ = 0, double_ = 0;
};

TEST_F(SeenByOthersTest, AShortWalkIsSeenStepByStep) {
    const std::vector<Frame> frames = Walk("(0, 0, -5)", 2);
    ExpectSmooth(frames);
    for (const Frame& frame : frames) EXPECT_LT(engine::Distance(frame.hero, frame.seen), 1);
}

TEST_F(SeenByOthersTest, AWalkEndsForAllInTheSamePlace) {
    for (const char* goal : {"(-6, 0, -9)", "(6, 0, -9)", "(0, 0, -2)"}) {
        const Frame end = Walk(goal, 4).back();
        EXPECT_LT(engine::Distance(end.hero, end.seen), 0.1f) << goal;
    }
}

}  // namespace
