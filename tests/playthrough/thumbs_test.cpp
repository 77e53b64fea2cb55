#include "camera/camera_manager.h"
#include "engine/platform/input.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "in_level.h"

namespace {

using engine::Vec2;
using Kind = engine::InputEvent::Kind;

// The player has two thumbs, on a screen of 1280 by 720 pixels.
class ThumbsTest : public InLevel {
  protected:
    ThumbsTest() : InLevel(1001) {}

    static void Thumb(int number, Kind kind, const Vec2& place) {
        engine::Input::Get().Inject({.kind = kind, .number = number, .position = place});
        Play(0.1);
    }
    static void Tap(int number, const Vec2& place) {
        Thumb(number, Kind::TouchBegan, place);
        Thumb(number, Kind::TouchEnded, place);
    }
    // How far the hero gets in a second.
    static float Way() {
        const auto place = [] {
            return EntityManager::Instance()->MainRole()->Proxy()->GetTransform()->Position();
        };
        const engine::Vec3 from = place();
        Play(1);
        return engine::Length(place() - from);
    }
};

TEST_F(ThumbsTest, OneSteersWhateverTheOtherDoes) {
    const Vec2 joystick(177, 177);
    Thumb(1, Kind::TouchBegan, joystick);
    Thumb(1, Kind::TouchMoved, joystick - Vec2(0, 60));
    EXPECT_GT(Way(), 2);
    for (const Vec2& place : {Vec2(250, 120), Vec2(900, 300)}) {  // on the joystick, and beside it
        Tap(2, place);
        EXPECT_GT(Way(), 2);
        Thumb(2, Kind::TouchBegan, place);
        Thumb(2, Kind::TouchMoved, place + Vec2(0, 60));
        EXPECT_GT(Way(), 2);
        Thumb(2, Kind::TouchEnded, place);
    }
    Thumb(1, Kind::TouchEnded, joystick);
    EXPECT_LT(Way(), 0.5f);
}

TEST_F(ThumbsTest, DrawnApartTheyLeadToTheNearViewsAndTogetherBack) {
    const auto pinch = [](float from, float to) {
        const Vec2 middle(640, 360);
        Thumb(1, Kind::TouchBegan, middle - Vec2(from, 0));
        Thumb(2, Kind::TouchBegan, middle + Vec2(from, 0));
        Thumb(2, Kind::TouchMoved, middle + Vec2((from + to) / 2, 0));
        Thumb(2, Kind::TouchMoved, middle + Vec2(to, 0));
        Thumb(2, Kind::TouchEnded, middle + Vec2(to, 0));
        Thumb(1, Kind::TouchEnded, middle - Vec2(from, 0));
        Play(3);
        return CameraManager::Instance()->CurrentViewStrategy;
    };
    EXPECT_EQ(pinch(60, 200), 1);
    EXPECT_EQ(pinch(60, 200), 2);
    EXPECT_EQ(pinch(200, 60), 1);
    EXPECT_EQ(pinch(200, 60), 0);
    Tap(1, Vec2(560, 250));
    EXPECT_GT(Way(), 0.5f) << "the world takes taps again";
}

TEST_F(ThumbsTest, OnlyATapBesideAllWindowsSendsTheHeroThere) {
    const Vec2 left(560, 250), right(800, 250);
    // Two come together, and one is lifted a little later.
    Thumb(1, Kind::TouchBegan, left);
    Thumb(2, Kind::TouchBegan, right);
    Thumb(2, Kind::TouchMoved, right - Vec2(100, 0));
    Thumb(2, Kind::TouchEnded, right - Vec2(100, 0));
    Thumb(1, Kind::TouchEnded, left);
    EXPECT_LT(Way(), 0.1f);

    WholeGame::Run("UIManager.Instance:Show 'BagWindow'");
    PlayUntil("UIManager.Instance:IsOpen 'BagWindow'");
    Play(1);
    Thumb(1, Kind::TouchBegan, left);
    WholeGame::Run("UIManager.Instance:CloseCurrent 'BagWindow'");
    Play(1);
    Thumb(1, Kind::TouchEnded, left);
    EXPECT_LT(Way(), 0.1f);

    Tap(1, left);
    EXPECT_GT(Way(), 0.5f);
}

}  // namespace
