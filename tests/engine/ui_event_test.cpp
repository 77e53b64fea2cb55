/*
 * Sends pointer, touch and key input to objects on a canvas and checks who is told what, and in
 * which order. A Witness on an object appends "name:event" to the fixture's log, and a test
 * compares the whole log, so a missing, surplus or misplaced event shows up alike. Log() also
 * empties the log, so each comparison covers only what happened since the one before. The later
 * tests look at raycasts, selection, scrolling and buttons by their state.
 */
#include "engine/ui/event_system.h"
#include "engine/ui/scroll_rect.h"
#include "engine/ui/selectable.h"
#include "ui_stage.h"

namespace {

using namespace engine;
using EventKind = UiEventKind;

// Writes down what reaches it.
class Witness : public Component, public UiEventHandler {
    TARN_TYPE(Witness, Component, "Test.Witness")
  public:
    // Handles nothing at first. Kinds that aren't asked for in Watch pass by this object to a
    // handler further up.
    Witness() : UiEventHandler({}) {}
    // Has to come before any event, because HandleEvent writes through log_, which is null until
    // then.
    void Watch(std::string& log, std::initializer_list<EventKind> kinds) {
        log_ = &log;
        AlsoHandle(kinds);
    }
    void HandleEvent(EventKind kind, UiEvent& event) override {
        *log_ += Owner()->name + ":" + std::string(DescribeEnum(kind).NameOf(static_cast<int>(kind))) + " ";
    }

  private:
    std::string* log_ = nullptr;
};

class UiEventTest : public UiStage {
  protected:
    void Watch(SceneObject* object, std::initializer_list<EventKind> kinds) {
        object->AddComponent<Witness>()->Watch(log, kinds);
    }
    std::string Log() { return std::exchange(log, ""); }
    std::string log;
};

constexpr std::initializer_list<EventKind> taps = {EventKind::PointerDown, EventKind::PointerUp,
                                                   EventKind::PointerClick};
constexpr std::initializer_list<EventKind> drags = {EventKind::InitializePotentialDrag, EventKind::BeginDrag,
                                                    EventKind::Drag, EventKind::EndDrag, EventKind::Drop};

TEST_F(UiEventTest, ATapIsPressReleaseClickOnTheNearestHandlerUpwards) {
    SceneObject* panel = Box(canvas, "panel", {0, 0, 400, 400});
    SceneObject* button = Box(panel, "button", {100, 100, 100, 100});
    Box(button, "icon", {10, 10, 50, 50});
    Watch(panel, taps);
    Watch(button, taps);
    Step();
    // The point lies on the icon, which has no handler, so the button above it in the tree gets
    // the events.
    Press({130, 130});
    Release({130, 130});
    EXPECT_EQ(Log(), "button:PointerDown button:PointerUp button:PointerClick ");
    Press({130, 130});
    // This point is on the panel. The release still goes to the button that took the press, but a
    // click needs both on the same handler.
    Release({300, 300});  // let go elsewhere
    EXPECT_EQ(Log(), "button:PointerDown button:PointerUp ");
    Press({300, 300});
    Release({300, 300});
    EXPECT_EQ(Log(), "panel:PointerDown panel:PointerUp panel:PointerClick ");
}

TEST_F(UiEventTest, ADragOfAnotherObjectTakesTheClickAway) {
    SceneObject* list = Box(canvas, "list", {0, 0, 400, 400});
    SceneObject* button = Box(list, "button", {100, 100, 100, 100});
    Watch(list, drags);
    Watch(button, taps);
    Step();
    Press({130, 130});
    MoveTo({134, 130});  // still a tap
    EXPECT_EQ(Log(), "button:PointerDown list:InitializePotentialDrag ");
    // 30 units from the press are beyond the tolerance that 4 were within. The drag belongs to the
    // list, so the button is released at once and gets no click when the finger lifts.
    MoveTo({160, 130});
    Release({160, 130});
    // Drop reaches the list because it is also what lies under the finger at the end; it comes
    // before EndDrag.
    EXPECT_EQ(Log(), "list:BeginDrag button:PointerUp list:Drag list:Drop list:EndDrag ");
}

TEST_F(UiEventTest, WhatOneFingerHoldsAnotherCanNeitherPressNorDrag) {
    SceneObject* list = Box(canvas, "list", {0, 0, 400, 400});
    Watch(list, drags);
    for (const float y : {100.0f, 250.0f}) {
        // At x = 150 the low row takes y from 100 to 200 and the high one from 250 to 350.
        SceneObject* row = Box(list, y == 100 ? "low" : "high", {100, y, 100, 100});
        Watch(row, taps);
    }
    Step();
    const auto finger = [](int number, InputEvent::Kind kind, float y) {
        Input::Get().Inject({.kind = kind, .number = number, .position = {150, y}});
        Step(2);
    };
    const auto press = [&](int number, float y) { finger(number, InputEvent::Kind::TouchBegan, y); };
    const auto move = [&](int number, float y) { finger(number, InputEvent::Kind::TouchMoved, y); };
    const auto lift = [&](int number, float y) { finger(number, InputEvent::Kind::TouchEnded, y); };
    press(1, 150);
    // The low row is held by finger 1, so finger 2 leaves nothing in the log: no press, and no
    // drag either, although it moves by 30.
    press(2, 160);
    move(2, 190);
    lift(2, 190);
    EXPECT_EQ(Log(), "low:PointerDown list:InitializePotentialDrag ");
    move(1, 180);
    EXPECT_EQ(Log(), "list:BeginDrag low:PointerUp list:Drag ");
    // The high row is free and takes a tap as usual. The list, which finger 1 is dragging, isn't
    // even offered a possible drag.
    press(2, 300);
    lift(2, 300);
    EXPECT_EQ(Log(), "high:PointerDown high:PointerUp high:PointerClick ");
    press(2, 300);
    // Far enough for a drag, but the list is taken. The press is no tap any more either, so the
    // click is dropped.
    move(2, 330);
    lift(2, 330);
    EXPECT_EQ(Log(), "high:PointerDown high:PointerUp ") << "it would have dragged the list";
    lift(1, 180);
    EXPECT_EQ(Log(), "list:Drop list:EndDrag ");
    // Both are free again, and finger 2 gets the full course that was refused to it at first.
    press(2, 160);
    move(2, 190);
    lift(2, 190);
    EXPECT_EQ(Log(),
              "low:PointerDown list:InitializePotentialDrag list:BeginDrag low:PointerUp list:Drag "
              "list:Drop list:EndDrag ");
}

TEST_F(UiEventTest, APointerEntersAndLeavesAWholeBranchAndReachesNothingLocked) {
    SceneObject* panel = Box(canvas, "panel", {0, 0, 400, 400});
    SceneObject* inner = Box(panel, "inner", {100, 100, 100, 100});
    for (SceneObject* object : {panel, inner})
        Watch(object, {EventKind::PointerEnter, EventKind::PointerExit});
    // Starts from outside both boxes and drops the log, so it doesn't matter where the pointer was
    // before.
    MoveTo({900, 450});
    Log();
    MoveTo({150, 150});
    MoveTo({300, 300});
    MoveTo({900, 450});
    // Entering goes from the inside out. The panel counts as entered while the pointer is on its
    // child, so moving from inner to panel tells only of inner's exit.
    EXPECT_EQ(Log(), "inner:PointerEnter panel:PointerEnter inner:PointerExit panel:PointerExit ");
    // A group on the panel shuts out its child as well.
    panel->AddComponent<CanvasGroup>()->blocksRaycasts = false;
    MoveTo({150, 150});
    EXPECT_EQ(Log(), "");
    std::vector<UiHit> hits;
    EventSystem::Current()->RaycastAll({150, 150}, hits);
    EXPECT_TRUE(hits.empty());
    panel->GetComponent<CanvasGroup>()->blocksRaycasts = true;
    EventSystem::Current()->RaycastAll({150, 150}, hits);
    ASSERT_EQ(hits.size(), 2u);
    EXPECT_EQ(hits[0].object, inner) << "front first";
}

TEST_F(UiEventTest, AWindowFarBeforeItsCanvasIsOutOfSightAndReach) {
    SceneObject* window = Box(canvas, "window", {0, 0, 400, 400});
    SceneObject* inner = Box(window, "inner", {100, 100, 100, 100});
    // With a canvas and raycaster of its own, inner is drawn and hit apart from the outer canvas,
    // so both ways have to notice that the window is out of sight.
    auto* own = inner->AddComponent<Canvas>();
    own->SetOverrideSorting(true);
    inner->AddComponent<GraphicRaycaster>();
    const auto shows = [&](size_t hits) {
        Step();
        std::vector<UiHit> found;
        EventSystem::Current()->RaycastAll({150, 150}, found);
        // Each canvas must have no batches exactly when no hits are expected: !hits is true only
        // for 0.
        return found.size() == hits &&
               canvas->GetComponent<Canvas>()->GetContent().batches.empty() == !hits &&
               own->GetContent().batches.empty() == !hits;
    };
    EXPECT_TRUE(shows(2));
    RectOf(window)->SetAnchoredPosition3D({0, 0, -2000});
    EXPECT_TRUE(shows(0));
    RectOf(window)->SetAnchoredPosition3D({0, 0, 0});
    EXPECT_TRUE(shows(2));
}

TEST_F(UiEventTest, KeysGoToTheSelectedObjectOnly) {
    SceneObject* field = Box(canvas, "field", {0, 0, 100, 100});
    Watch(field,
          {EventKind::Select, EventKind::Deselect, EventKind::Submit, EventKind::Cancel, EventKind::Move});
    const auto type = [](Key key) {
        Input::Get().Inject({.kind = InputEvent::Kind::KeyDown, .key = key});
        Input::Get().Inject({.kind = InputEvent::Kind::KeyUp, .key = key});
        Step();
    };
    // Nothing is selected yet, so Enter reaches nobody.
    type(Key::Enter);
    EXPECT_EQ(Log(), "");
    EventSystem::Current()->SetSelected(field);
    type(Key::Enter);
    type(Key::Left);
    field->SetActive(false);
    // The selection is gone after this frame. The field watches Deselect too, so its absence from
    // the log is part of the check.
    Step();
    EXPECT_EQ(Log(), "field:Select field:Submit field:Move ") << "who is away isn't told that it was left";
    EXPECT_EQ(EventSystem::Current()->Selected(), nullptr);
}

TEST_F(UiEventTest, ADraggedViewGlidesOnAndSpringsBackAndTellsOnceAFrame) {
    SceneObject* view = Box(canvas, "view", {100, 100, 200, 200});
    // The content is 500 high in a view of 200, which leaves 300 to scroll; at -300 its top meets
    // the view's.
    SceneObject* content = Box(view, "content", {0, -300, 200, 500});  // its top at the view's
    auto* scroll = view->AddComponent<ScrollRect>();
    scroll->content = RectOf(content);
    scroll->horizontal = false;
    int told = 0;
    Vec2 last(0);
    scroll->onValueChanged.Add([&](const Vec2& position) {
        ++told;
        last = position;
    });
    Press({200, 130});
    MoveTo({200, 150});  // from here on it is a drag
    told = 0;
    MoveTo({200, 200});
    EXPECT_EQ(told, 1);
    EXPECT_NEAR(RectOf(content)->AnchoredPosition().y, -250, 1) << "the content follows the finger";
    // 1 is the top and 0 the bottom; 50 of the 300 have been scrolled.
    EXPECT_NEAR(last.y, 1 - 50.0f / 300, 0.01f);
    MoveTo({200, 250});
    Release({200, 250});
    Step(5);
    EXPECT_GT(RectOf(content)->AnchoredPosition().y, -200) << "it glides on";
    // Lets the glide run out, so that it doesn't mix with the next drag.
    Step(300);
    // The first argument is the axis, 1 for vertical; the second puts the view back at the top.
    scroll->SetNormalizedPosition(1, 1);
    Press({200, 250});
    MoveTo({200, 230});
    // Pulls the content 80 further down though it is at its end already. It yields while held and
    // returns to -300 after the release.
    MoveTo({200, 150});
    EXPECT_LT(RectOf(content)->AnchoredPosition().y, -301) << "it gives way a little beyond its end";
    Release({200, 150});
    Step(100);
    EXPECT_NEAR(RectOf(content)->AnchoredPosition().y, -300, 0.5f);
    told = 0;
    RectOf(content)->SetSizeDelta({200, 800});
    Step(2);
    // Two frames have passed, but the second changed nothing and stays silent.
    EXPECT_EQ(told, 1) << "a content that grows moves the view along it";
}

TEST_F(UiEventTest, AButtonClicksOnlyWhileItMay) {
    SceneObject* object = Box(canvas, "button", {0, 0, 100, 100});
    auto* button = object->AddComponent<Button>();
    int clicks = 0;
    button->onClick.Add([&] { ++clicks; });
    Step();
    const auto tap = [] {
        Press({50, 50});
        Release({50, 50});
    };
    tap();
    button->Click();
    EXPECT_EQ(clicks, 2);
    canvas->AddComponent<CanvasGroup>()->SetInteractable(false);
    // Gives the change of colour time to finish, as the tint is compared exactly.
    Step(20);
    EXPECT_EQ(object->GetComponent<Image>()->Tint(), button->GetColors().disabled);
    tap();
    // A call from code is refused just like the tap, so the count stays at 2.
    button->Click();
    EXPECT_EQ(clicks, 2);
}

}  // namespace
