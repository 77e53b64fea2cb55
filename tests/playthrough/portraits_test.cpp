// Windows that show somebody in a studio, in a level of the sample game.

#include "appearance/dress/dress_actor.h"
#include "cutscene/studio/tele_studio.h"
#include "in_level.h"

namespace {

class PortraitsInLevel : public InLevel {
  protected:
    PortraitsInLevel() : InLevel(1001) {}  // where nobody fights and dies

    // Each window has to be seen with somebody in it before it is closed, and empty before the
    // next one opens. Without the first wait a window could close before anything was made, and
    // the counts would prove nothing.
    static void OpenAndClose() {
        for (const char* window : {"RoleWindow", "PetWindow", "MountWindow"}) {
            WholeGame::Run(std::string("UIManager.Instance:Show '") + window + "'");
            PlayUntil([&] { return IsSomebodyThere(); });
            WholeGame::Run(std::string("UIManager.Instance:CloseCurrent '") + window + "'");
            PlayUntil([&] { return !IsSomebodyThere(); });
        }
        for (const int item : {102, 1100020, 1100021}) {
            WholeGame::Run(engine::Format("UIManager.Instance:OpenWindow(true, 'ItemTipWindow', {0})", item));
            PlayUntil([&] { return IsSomebodyThere(); });
            WholeGame::Run("UIManager.Instance:CloseWindow(true, 'ItemTipWindow')");
            PlayUntil([&] { return !IsSomebodyThere(); });
        }
    }

    // Whatever is kept for the next use is kept once.
    static void ExpectNothingMoreAfter(int times) {
        // Three rounds come before the first count, so that what is loaded once and then kept
        // isn't taken for growth.
        for (int i = 0; i < 3; ++i) OpenAndClose();
        const Kept before = Count();
        for (int i = 0; i < times; ++i) OpenAndClose();
        const Kept after = Count();
        EXPECT_LE(after.objects, before.objects);
        EXPECT_EQ(after.actors, before.actors);
        // The allowance is for the whole run, not for each round: over 1000 rounds it comes to
        // less than 0.3 kilobytes a round.
        EXPECT_LT(after.scriptKilobytes, before.scriptKilobytes + 300);
    }

  private:
    struct Kept {
        size_t objects;
        int actors;
        double scriptKilobytes;
    };
    // An actor alone isn't enough. His object must have children, so one that still has nothing
    // hung on it counts as nobody.
    static bool IsSomebodyThere() {
        for (const TeleStudio* studio : engine::World::Get().FindComponents<TeleStudio>()) {
            const DressActor* actor = studio->GetActor();
            if (actor && actor->Transform() && !actor->Transform()->Owner()->Children().empty()) return true;
        }
        return false;
    }
    static Kept Count() {
        Play(5);  // what has just been given back settles
        // A full collection runs twice because Lua calls finalizers in one cycle and frees their
        // objects in a later one.
        WholeGame::Run("collectgarbage() collectgarbage()");
        return {CountObjects(engine::World::Get().Roots()),
                SelfRecycleObjectPool<DressRole>::Instance()->ReportSize() +
                    SelfRecycleObjectPool<DressPet>::Instance()->ReportSize() +
                    SelfRecycleObjectPool<DressMount>::Instance()->ReportSize(),
                WholeGame::Ask<double>("collectgarbage 'count'")};
    }
};

TEST_F(PortraitsInLevel, LeaveNothingBehindWhenTheirWindowsClose) {
    ExpectNothingMoreAfter(10);
}

// A suite name of its own lets a test filter pick or skip the long run without the short one.
class PortraitsSoak : public PortraitsInLevel {};

TEST_F(PortraitsSoak, LeaveNothingBehindAfterAThousandTimes) {
    ExpectNothingMoreAfter(1000);
}

}  // namespace
