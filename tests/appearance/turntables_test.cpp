/*
 * Turns models with injected touches, mouse events and drags, then reads the yaw of their
 * transforms. A Seat follows the pointer itself, one degree for each unit of sideways movement,
 * and to the right is negative. A SeatRotationListern instead turns its target by the share of its
 * element's width that a drag covers. SeatMgr chooses which child of a stage gets a seat. The
 * helpers step a frame after adding a seat and after each mouse event, so that a test reads the
 * yaw after the event has been handled.
 */
#include "appearance/dress/turntables.h"

#include "../ui/pointer_stage.h"
#include "core/game_const.h"

namespace {

using engine::SceneObject;
using engine::Vec3;

class TurntablesTest : public PointerStage {
  protected:
    static Seat* AddSeat(SceneObject* object) {
        Seat* seat = object->AddComponent<Seat>();
        seat->EnableSeat = true;
        Step();
        return seat;
    }
    // Folds the angle into the range above -180 up to 180, so that a small turn to the negative
    // side reads as -30 and not as 330.
    static float Yaw(const SceneObject* object) {
        const float yaw = object->GetTransform()->LocalEuler().y;
        return yaw > 180 ? yaw - 360 : yaw;
    }
    static void MouseButton(Kind kind, const Vec2& place) {
        engine::Input::Get().Inject({.kind = kind, .number = 1, .position = place});
        Step();
    }
};

TEST_F(TurntablesTest, ASeatGoesWithTheFingerThatHoldsIt) {
    SceneObject* model = SceneObject::Create("model");
    Seat* seat = AddSeat(model);
    Thumb(1, Kind::TouchBegan, {100, 0});
    // 30 units to the right give -30 degrees; the 40 units upwards count for nothing.
    Thumb(1, Kind::TouchMoved, {130, 40});
    EXPECT_NEAR(Yaw(model), -30, 0.01f);
    Thumb(2, Kind::TouchBegan, {-300, 0});
    Thumb(2, Kind::TouchMoved, {-200, 0});
    // The first finger is now 20 units from where it began, hence -20. The 100 units of the second
    // finger would show at once if they were added.
    Thumb(1, Kind::TouchMoved, {120, 0});
    EXPECT_NEAR(Yaw(model), -20, 0.01f) << "a second finger changes nothing";
    Thumb(1, Kind::TouchEnded, {120, 0});
    Thumb(2, Kind::TouchMoved, {-180, 0});
    EXPECT_NEAR(Yaw(model), -20, 0.01f) << "nor after the first has gone";
    Thumb(2, Kind::TouchEnded, {-180, 0});

    // A seat that is locked when the touch begins ignores that touch to its end, even if it is
    // unlocked halfway. The yaw stays at -20 instead of jumping by the distance moved.
    seat->EnableSeat = false;
    Thumb(1, Kind::TouchBegan, {0, 0});
    Thumb(1, Kind::TouchMoved, {50, 0});
    seat->EnableSeat = true;
    Thumb(1, Kind::TouchMoved, {90, 0});
    Thumb(1, Kind::TouchEnded, {90, 0});
    EXPECT_NEAR(Yaw(model), -20, 0.01f) << "it was locked when the finger came down";
    seat->Reset();
    EXPECT_EQ(Yaw(model), 0);
}

TEST_F(TurntablesTest, AFingerOnAButtonOrAListTurnsNoSeat) {
    SceneObject* model = SceneObject::Create("model");
    AddSeat(model);
    Box("picture", {0, 0}, {400, 400});
    SceneObject* button = Box("button", {300, 0});
    auto* clicks = button->AddComponent<engine::EventTrigger>();
    Step(2);
    // What lies under the finger when it comes down decides. This one begins on the button and
    // then leaves it, and still turns nothing.
    Thumb(1, Kind::TouchBegan, {300, 0});
    Thumb(1, Kind::TouchMoved, {100, 0});
    Thumb(1, Kind::TouchEnded, {100, 0});
    EXPECT_EQ(Yaw(model), 0);
    clicks->DestroyNow();
    Thumb(1, Kind::TouchBegan, {0, 0});
    Thumb(1, Kind::TouchMoved, {10, 0});
    Thumb(1, Kind::TouchEnded, {10, 0});
    EXPECT_NEAR(Yaw(model), -10, 0.01f) << "the picture of the model lets it through";
}

TEST_F(TurntablesTest, TheSecondMouseButtonTurnsASeat) {
    SceneObject* model = SceneObject::Create("model");
    AddSeat(model);
    // Pressing only marks the start. The move from 200 to 150 is 50 units to the left and so gives
    // +50.
    MouseButton(Kind::MouseDown, {200, 100});
    EXPECT_EQ(Yaw(model), 0);
    MouseButton(Kind::MouseMoved, {150, 100});
    EXPECT_NEAR(Yaw(model), 50, 0.01f);
    MouseButton(Kind::MouseUp, {150, 100});
    // Moves without the button held are not counted, and the new press starts from 0. Measured
    // from the old place at 150, it would turn the model by another 150 degrees.
    MouseButton(Kind::MouseMoved, {0, 100});
    MouseButton(Kind::MouseDown, {0, 100});
    EXPECT_NEAR(Yaw(model), 50, 0.01f) << "the next drag begins where it begins";
    MouseButton(Kind::MouseUp, {0, 100});
}

TEST_F(TurntablesTest, ADragOverAWholeElementIsAFullTurn) {
    SceneObject *area = Box("area", {0, 0}, {400, 200}), *model = SceneObject::Create("model");
    auto* listener = area->AddComponent<SeatRotationListern>();
    listener->targetTransform = model->GetTransform();
    Step(2);
    Press({-100, 0});
    MoveTo({-80, 0});  // far enough to be a drag, which counts from here
    // From -80 to 20 is 100 of the element's 400 units, a quarter turn, so 90 degrees.
    MoveTo({20, 50});
    EXPECT_NEAR(Yaw(model), 90, 0.5f);
    EXPECT_TRUE(listener->IsDragging());
    Release({20, 50});
    EXPECT_FALSE(listener->IsDragging());
    // The factor scales and reverses the turn: 50 of 400 units are 45 degrees, times -2 makes -90,
    // which brings the model from 90 back to 0.
    listener->dir = {0, -2, 0};
    Press({-100, 0});
    MoveTo({-80, 0});
    MoveTo({-30, 0});
    Release({-30, 0});
    EXPECT_NEAR(Yaw(model), 0, 0.5f);
}

TEST_F(TurntablesTest, AModelThatComesLaterGetsASeat) {
    SceneObject* stage = SceneObject::Create("stage");
    auto* manager = stage->AddComponent<SeatMgr>();
    for (const char* name : {"first", "last", "other"}) SceneObject::Create(name, stage);
    stage->Children()[0]->SetLayer(GameConst::Layers::Actor);
    stage->Children()[1]->SetLayer(GameConst::Layers::Actor);
    // The children were added after the manager, so the stage is switched off and on again to make
    // it look at them.
    stage->SetActive(false);
    stage->SetActive(true);
    Wait(0.5f);
    ASSERT_TRUE(manager->seat);
    // The last child on the Actor layer wins; "other" comes after it but is on another layer. Once
    // "last" is destroyed, the seat falls to the remaining actor.
    EXPECT_EQ(manager->seat->Owner()->name, "last");
    EXPECT_TRUE(manager->seat->GetComponent<Seat>()->EnableSeat);
    stage->Children()[1]->DestroyNow();
    Wait(0.3f);
    ASSERT_TRUE(manager->seat);
    EXPECT_EQ(manager->seat->Owner()->name, "first");
}

}  // namespace
