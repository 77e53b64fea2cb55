// Two thumbs that never rest, while levels change, lines break, movies begin and windows open and close under them. After
// each burst the player gets back to all that he had before, by his fingers alone.

#include <deque>
#include <random>

#include "engine/gfx/camera.h"
#include "engine/platform/input.h"
#include "engine/ui/event_system.h"
#include "engine/ui/screen_points.h"
#include "finger.h"
#include "in_level.h"
#include "ui/ui_manager.h"

namespace {

using engine::Vec2;
using Kind = engine::InputEvent::Kind;

class RestlessThumbsSoak : public InLevel {
  protected:
    RestlessThumbsSoak() : InLevel(1001) {
        WholeGame::Run(Finger());
        RunFile("restless", "restless_thumbs.lua");
        // The scripts' dice are seeded from the fixture's own, so one seed decides the choices on
        // both sides.
        WholeGame::Run(engine::Format("math.randomseed({0})", Any(1 << 30)));
    }

    // In each frame both thumbs act first, then perhaps something happens to the game, and then
    // the engine runs. Afterwards the plans are dropped and thumbs that are still down are lifted,
    // so the next burst starts with no touch held over.
    void Burst(double seconds) {
        done_.clear();
        double happens = Some(0, seconds);
        for (double time = 0; time < seconds; time += frame) {
            for (Thumb& thumb : thumbs_) {
                if (thumb.plan.empty()) Plan(thumb);
                Go(thumb);
            }
            if (time > happens) {
                done_ += "\n*** " + WholeGame::Ask<std::string>("Happen()");
                // The first event falls somewhere within the burst and later ones at random
                // distances: in a burst of 6 seconds the next comes 1 to 12 seconds on, and so
                // often not at all.
                happens = time + Some(1, 2 * seconds);
            }
            engine::RunFrame(frame);
        }
        for (Thumb& thumb : thumbs_) {
            thumb.plan.clear();
            if (thumb.isDown) Do(thumb, Kind::TouchEnded, thumb.place);
            engine::RunFrame(frame);
        }
    }
    const std::string& Done() const { return done_; }
    unsigned Seed() const { return seed_; }
    double Some(double from, double to) { return std::uniform_real_distribution(from, to)(dice_); }

  private:
    static constexpr double frame = 1.0 / 30;
    struct Step {
        double pause;  // before it
        Kind kind;
        Vec2 place;
    };
    struct Thumb {
        int number;
        std::deque<Step> plan;
        bool isDown = false;
        Vec2 place{};
    };

    int Any(int count) { return static_cast<int>(dice_() % static_cast<unsigned>(count)); }

    // Where something takes a finger: the middle of each control in sight.
    static void FindControls(const engine::SceneObject& object,
                             std::vector<std::pair<std::string, Vec2>>& found) {
        // Children of an inactive object aren't shown either, so the whole branch is passed over.
        if (!object.IsActive()) return;
        const auto* rect = engine::RectOf(&object);
        const auto takesFingers = [](engine::Component* part) {
            return dynamic_cast<engine::UiEventHandler*>(part) != nullptr;
        };
        if (rect && std::ranges::any_of(object.Components(), takesFingers)) {
            const engine::Rect box = rect->LocalRect();
            const engine::Vec3 middle(box.x + box.width / 2, box.y + box.height / 2, 0);
            const Vec2 place =
                engine::WorldToScreenPoint(rect->PointToWorld(middle), UIManager::Instance()->UICamera());
            // The same 1280 by 720 from which AnyPlace draws its random points. A control whose
            // middle lies outside can't be reached by a finger.
            const bool isInSight = place.x > 0 && place.y > 0 && place.x < 1280 && place.y < 720;
            if (isInSight) found.emplace_back(object.Path(), place);
        }
        for (const engine::SceneObject* child : object.Children()) FindControls(*child, found);
    }
    Vec2 AnyPlace() {
        std::vector<std::pair<std::string, Vec2>> controls;
        FindControls(*UIManager::Instance()->CanvasRoot()->Owner(), controls);
        // One time in four the finger lands just anywhere, on a control or not. The empty list has
        // to be caught here, since Any(0) below would divide by zero.
        if (controls.empty() || Any(4) == 0) return {Any(1280), Any(720)};
        const auto& [name, place] = controls[static_cast<size_t>(Any(static_cast<int>(controls.size())))];
        done_ += " " + name;
        return place;
    }

    void Plan(Thumb& thumb) {
        done_ += engine::Format("\n{0}", thumb.number);
        const auto add = [&](double pause, Kind kind, const Vec2& place) {
            thumb.plan.push_back({pause, kind, place});
        };
        // Only the first thumb steers, in about six plans of ten, and then from a fixed place.
        // Otherwise one plan in three is a drag, and the rest are taps or holds.
        const bool steers = thumb.number == 1 && Any(10) < 6;
        const Vec2 from = steers ? Vec2(177) : AnyPlace();
        // The offset runs from -way to way - 1 on each axis, so from -120 to 119 when steering. It
        // is measured from where the touch began and not from the last move, so the finger doesn't
        // wander off.
        const auto aside = [&](int way) { return from + Vec2(Any(2 * way) - way, Any(2 * way) - way); };
        if (steers || Any(3) == 0) {
            done_ += steers ? " steers" : " drags";
            add(Some(0, 0.5), Kind::TouchBegan, from);
            for (int moves = 1 + Any(8); moves > 0; --moves)
                add(Some(0.03, 0.4), Kind::TouchMoved, aside(steers ? 120 : 200));
            // The finger is lifted where it last moved to, and one time in thirty the touch is
            // cancelled instead. The place is passed as a reference into the plan itself, which
            // stays valid because adding at the end of a deque moves no element.
            return add(0.05, Any(30) ? Kind::TouchEnded : Kind::TouchCancelled, thumb.plan.back().place);
        }
        const bool holds = Any(5) == 0;
        done_ += holds ? " holds" : " taps";
        // A hold is a single touch of 0.3 to 4 seconds. Of the other plans two in three tap once,
        // and one in three taps five times in a row.
        for (int taps = holds || Any(3) ? 1 : 5; taps > 0; --taps) {
            add(Some(0.05, 0.3), Kind::TouchBegan, from);
            add(holds ? Some(0.3, 4) : 0.06, Kind::TouchEnded, from);
        }
    }
    // Does at most one step a frame, and needs a plan that isn't empty. A tap's pause of 0.06 has
    // 0.027 left after one frame of 0.033 and is used up in the next, so the finger stays down for
    // two frames.
    void Go(Thumb& thumb) {
        Step& next = thumb.plan.front();
        next.pause -= frame;
        if (next.pause > 0) return;
        Do(thumb, next.kind, next.place);
        thumb.plan.pop_front();
    }
    static void Do(Thumb& thumb, Kind kind, const Vec2& place) {
        engine::Input::Get().Inject({.kind = kind, .number = thumb.number, .position = place});
        // Both an ended and a cancelled touch count as up. The place is kept because Burst lifts a
        // thumb where it last was.
        thumb.isDown = kind == Kind::TouchBegan || kind == Kind::TouchMoved;
        thumb.place = place;
    }

    // Must stay declared before the dice, since members are initialised in that order and the dice
    // are seeded from it.
    const unsigned seed_ = SoakSeed();
    std::mt19937 dice_{seed_};
    std::array<Thumb, 2> thumbs_{Thumb{.number = 1, .plan = {}}, Thumb{.number = 2, .plan = {}}};
    std::string done_;
};

TEST_F(RestlessThumbsSoak, ThePlayerCanAlwaysGoOn) {
    SCOPED_TRACE(engine::Format("TARN_SOAK_SEED={0}", Seed()));
    // The time is looked at only between bursts, so one that has begun is always followed by its
    // check. The first failure ends the loop, which keeps the seed and the list of what was done
    // tied to that burst.
    for (const engine::Stopwatch watch; watch.Seconds() < SoakSeconds() && !HasFailure();) {
        Burst(Some(3, 12));
        WholeGame::Run("GoOn()");
        // Six lessons may hold him for a quarter of a minute each.
        for (int seconds = 0; seconds < 180 && !WholeGame::Ask<bool>("isFree"); ++seconds) Play(1);
        ASSERT_TRUE(WholeGame::Ask<bool>("isFree"))
            << "he is held by " << WholeGame::Ask<std::string>("trouble or 'what comes again'") << Done();
        EXPECT_EQ(WholeGame::Ask<std::string>("trouble or ''"), "") << Done();
    }
}

}  // namespace
