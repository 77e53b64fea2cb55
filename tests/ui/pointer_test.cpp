/*
 * Drives the touch components with simulated fingers and checks what their listeners hear. A test
 * builds boxes, hands components to the scripts as globals, registers listeners there and then
 * plays gestures. The script listeners add words to a shared log, and Log() empties it on reading,
 * so an expectation covers only what came since the last one. The order in which boxes are made
 * matters too, since it decides which of them lies on top.
 */
#include "engine/tween/tween.h"
#include "engine/ui/polygon_shape.h"
#include "engine/ui/selectable.h"
#include "messages/events/event_center.h"
#include "messages/events/event_factory.h"
#include "pointer_stage.h"
#include "ui/input/button_event_com.h"
#include "ui/input/drag_component.h"
#include "ui/input/mask_behaviour.h"
#include "ui/input/pass_event_trigger.h"
#include "ui/input/swipes.h"
#include "ui/input/touch_reports.h"
#include "ui/input/vui_drag_handler.h"
#include "ui/ui_button_event.h"
#include "ui/widgets/custom_turn_round.h"

namespace {

class PointerTest : public PointerStage {
  protected:
    PointerTest() {
        // Says makes a listener that drops its first argument and logs its word with a blank
        // behind it. The table own is what the components get as the listeners' owner.
        Run("function Says(word) return function(_, ...) log = log .. word .. ' ' end end own = {}");
    }
};

TEST_F(PointerTest, AButtonTellsTapsHoldsAndDoubleTapsApart) {
    engine::SceneObject* object = Box("button");
    auto* button = object->AddComponent<ButtonEventCom>();
    GiveScripts("button", button);
    // Lua counts from 1 and the events from 0, hence i - 1: 0 is down, 1 is up and 2 is click.
    Run("button:InitTable(own) for i, word in ipairs {'down', 'up', 'click'} do button:RegisterEvent(i - 1, "
        "Says(word)) end");
    Step();
    Press({0, 0});
    Wait(1);
    Release({0, 0});
    EXPECT_EQ(Log(), "down up click ") << "nobody cares how long";
    Run("button:RegisterEvent(3, Says 'long')");
    Press({0, 0});
    // The long press comes somewhere between 0.7 and 0.9 seconds. Once it has come, the release
    // still gives an up but no click, while the short tap after it clicks as before.
    Wait(0.7f);
    EXPECT_EQ(Log(), "down ");
    Wait(0.2f);
    Release({0, 0});
    Tap({0, 0});
    EXPECT_EQ(Log(), "long up down up click ");
    Press({0, 0});
    // The button ends at x = 50, so this leaves it. The up still arrives, the click does not, and
    // the second of waiting shows that no long press is left pending.
    MoveTo({300, 0});
    Release({300, 0});
    Wait(1);
    EXPECT_EQ(Log(), "down up ") << "the finger has left";

    Run("for i = 0, 1 do button:RemoveEvent(i, print) end button:RegisterEvent(4, Says 'twice')");
    // With the scale at 0 scaled time stands still, so the wait for a second tap has to run on
    // real time.
    engine::Time::SetScale(0);  // a button that has stopped the game starts it again
    Tap({0, 0});
    // Once somebody listens for double taps, a click is held back until no second tap can follow.
    // It is not there right after the tap, but has come 0.3 seconds later.
    EXPECT_EQ(Log(), "");
    Wait(0.3f);
    EXPECT_EQ(Log(), "click ");
    // The pair is told as one double tap, with no click for either half.
    Tap({0, 0});
    Tap({0, 0});
    Wait(0.3f);
    EXPECT_EQ(Log(), "twice ");

    Run("button:RemoveEvent(2, print)");
    Tap({0, 0});
    Wait(5);
    Tap({0, 0});
    EXPECT_EQ(Log(), "") << "not within five seconds";
}

TEST_F(PointerTest, ASecondThumbDisturbsNothingThatTheFirstHolds) {
    auto* part = Box("part", {300, 0})->AddComponent<DragComponent>();
    GiveScripts("part", part);
    GiveScripts("button", Box("button", {0, 0})->AddComponent<ButtonEventCom>());
    Run("part:AddClickEvent(function() log = log .. 'click ' end) button:InitTable(own) "
        "button:RegisterEvent(3, Says 'held') button:RegisterEvent(1, Says 'up')");
    engine::SceneObject* view = Box("view", {-300, 0}, {200, 200});
    auto* scroll = view->AddComponent<engine::ScrollRect>();
    scroll->content = engine::RectOf(Box(view, "content", {0, 0}, {200, 1000}));
    scroll->movementType = engine::ScrollRect::MovementType::Unrestricted;
    // Without inertia or limits the content moves only as far as a finger drags it, so the
    // distances below are exact.
    scroll->inertia = false;
    Step();
    const auto tap = [](const Vec2& place) {
        Thumb(2, Kind::TouchBegan, place);
        Thumb(2, Kind::TouchEnded, place);
    };

    Thumb(1, Kind::TouchBegan, {300, 0});
    Thumb(1, Kind::TouchMoved, {320, 0});
    // The part now reaches from 270 to 370, so this tap lands on it while the first finger holds
    // it. It must not count as a click.
    tap({310, 10});
    EXPECT_EQ(Log(), "");
    Thumb(1, Kind::TouchMoved, {350, 50});
    EXPECT_NEAR(part->GetTransform()->LocalPosition().x, 350, 0.1f) << "it follows the first one";
    Thumb(1, Kind::TouchEnded, {350, 50});

    Thumb(1, Kind::TouchBegan, {0, 0});
    // Neither wait is long enough for a long press by itself, but together they are. Had the
    // second finger's tap started the count anew, nothing would be held; had its release counted,
    // an up would be logged too.
    Wait(0.4f);
    tap({10, 10});
    Wait(0.4f);
    EXPECT_EQ(Log(), "held ");
    Thumb(1, Kind::TouchEnded, {0, 0});
    EXPECT_EQ(Log(), "up ");

    Thumb(1, Kind::TouchBegan, {-300, 0});
    Thumb(2, Kind::TouchBegan, {-300, -90});
    float place = scroll->content->AnchoredPosition().y;
    for (int i = 1; i <= 4; ++i) {
        Thumb(1, Kind::TouchMoved, {-300, static_cast<float>(20 * i)});
        Thumb(2, Kind::TouchMoved, {-300, static_cast<float>(20 * i - 90)});
        // The exchange stores the new place for the next round and yields the old one, so way is
        // the distance of this round alone.
        const float way = scroll->content->AnchoredPosition().y -
                          std::exchange(place, scroll->content->AnchoredPosition().y);
        // The first move only begins the drag, so it shifts nothing. After that a round gives the
        // first finger's 20, and the equal 20 of the second adds nothing.
        EXPECT_NEAR(way, i == 1 ? 0 : 20, 0.1f) << i;
    }
}

TEST_F(PointerTest, AShapedButtonLetsTouchesBesideItThrough) {
    // "button" is made last, so it lies over "below" and is also what the global button means
    // afterwards.
    for (const char* name : {"below", "button"}) {
        engine::SceneObject* object = Box(name);
        // The triangle fills the half of the box where x + y is at most 0. (-20, -20) is inside
        // it; (30, 30) is beside it, though still within the square.
        if (object->name == "button")
            object->AddComponent<engine::PolygonShape>()->points = {{-50, -50}, {-50, 50}, {50, -50}};
        GiveScripts("button", object->AddComponent<ButtonEventCom>());
        Run("button:InitTable(own) button:RegisterEvent(2, Says '" + object->name + "')");
    }
    Step();
    Tap({-20, -20});
    // Until shouldPassEvent is set, a tap beside the shape is lost: neither button hears it.
    Tap({30, 30});
    EXPECT_EQ(Log(), "button ");
    Run("button.shouldPassEvent = true");
    Tap({30, 30});
    EXPECT_EQ(Log(), "below ");
    Run("button:RegisterEvent(0, Says 'down') button:RegisterEvent(1, Says 'up')");
    Press({-20, -20});
    MoveTo({30, 30});
    Release({30, 30});
    // Only the beginning is compared: the up must follow although the finger was lifted outside
    // the shape.
    EXPECT_TRUE(Log().starts_with("down up ")) << "wherever the finger has slid to";
}

TEST_F(PointerTest, ALayerWatchesTouchesAndHandsThemOn) {
    std::string clicks;
    // The last one made lies on top, so the layer hands a click to "near" before "far". "blocked"
    // lies above both but is left out through blockGameObject.
    for (const char* name : {"far", "near", "blocked"}) {
        engine::SceneObject* object = Box(name);
        object->AddComponent<engine::Button>()->onClick.Add([&clicks, name] { clicks += name; });
    }
    engine::SceneObject* object = Box("layer");
    auto* layer = object->AddComponent<PassEventTrigger>();
    layer->blockGameObject = {windows->CanvasRoot()->Owner()->Find("blocked")};
    GiveScripts("layer", layer);
    Run("layer:SetLuaCtrl(own) layer:SetLuaPointerClickHandler(Says 'click')");
    Tap({0, 0});
    EXPECT_EQ(clicks, "nearfar");
    EXPECT_EQ(Log(), "click ");
    layer->enablePassButton = true;  // a tap is three events
    // Down, up and click are now each handed on as a click, so "nearfar" is added three times to
    // the one already there.
    Tap({0, 0});
    EXPECT_EQ(clicks, "nearfarnearfarnearfarnearfar");
    layer->isPass = false;
    Tap({0, 0});
    // Four times the seven letters of "nearfar" are 28, so nothing was added once isPass was off.
    EXPECT_EQ(clicks.size(), 28u);
}

TEST_F(PointerTest, LayersThatHandOnLieOverEachOther) {
    int clicks = 0;
    engine::SceneObject* button = Box("button");
    button->AddComponent<engine::Button>()->onClick.Add([&] { ++clicks; });
    // Both masks let the same button through. A tap must still reach it once, not once for each
    // mask, and the layer put on top later must not change that.
    for (const char* name : {"mask", "second mask"})
        Box(name)->AddComponent<MaskBehaviour>()->passAeras = {engine::RectOf(button)};
    Tap({0, 0});
    EXPECT_EQ(clicks, 1);
    Box("layer")->AddComponent<PassEventTrigger>();
    Tap({0, 0});
    EXPECT_EQ(clicks, 2);
}

TEST_F(PointerTest, SwipesAndLongPressesAreReportedOnce) {
    auto* swipe = Box("wide", {0, 0}, {1280, 300})->AddComponent<CanvasTouchCtrl>();
    GiveScripts("swipe", swipe);
    Run("swipe:InitLua(own, Says 'swipe')");
    // 319 pixels are too few for a swipe. The 320 further down are a quarter of the screen's width
    // and are reported; the 400 after them add no second report.
    Drag({0, 0}, {319, 0});
    engine::UiEvent lifted;  // as it comes after a finger's release
    lifted.position = {900, 300};
    lifted.hit.object = swipe->Owner();
    // Called by hand when the gesture is already over, so it must not be taken for the end of a
    // swipe.
    swipe->OnPointerExit(lifted);
    EXPECT_EQ(Log(), "");
    Drag({0, 0}, {-320, 0});
    Drag({0, 0}, {400, 0});
    EXPECT_EQ(Log(), "swipe ");

    // The wide box ends at y = 150 and this one begins at 200, so the two don't share touches.
    auto* press = Box("press", {0, 250})->AddComponent<LongPressTriggerEvent>();
    GiveScripts("press", press);
    Run("press:RegisterLuaEvent(own, Says 'held') press.triggerTime = 0.5");
    Press({0, 250});
    Wait(0.3f);
    Release({0, 250});
    // Together with the 0.3 seconds before the release this exceeds triggerTime, so a count that
    // outlived the release would show up here. The later hold lasts four times as long as needed
    // and still reports once.
    Wait(0.5f);
    EXPECT_EQ(Log(), "");
    Press({0, 250});
    Wait(2);
    Release({0, 250});
    EXPECT_EQ(Log(), "held ");
}

TEST_F(PointerTest, APartIsDraggedAboutWithinItsRoot) {
    auto* part = Box("part")->AddComponent<DragComponent>();
    GiveScripts("part", part);
    Run("part:AddClickEvent(function() log = log .. 'click ' end) part:AddPlusClickEvent(Says 'plus')");
    Step();
    Tap({0, 0});
    EXPECT_EQ(Log(), "click plus ");
    Drag({0, 0}, {630, -355});
    EXPECT_EQ(Log(), "");
    const engine::Vec3 place = part->GetTransform()->LocalPosition();
    // The part stops with its edge at the root's: 640 less half its width of 100 is 590, and 360
    // less 50 is 310.
    EXPECT_NEAR(place.x, 590, 0.1f);
    EXPECT_NEAR(place.y, -310, 0.1f);

    std::string heard;
    VuiDragHandler::Get(Box("card", {0, 200}))->onDrag.Add([&](engine::SceneObject* card, engine::UiEvent&) {
        heard = card->name;
    });
    Drag({0, 200}, {50, 200});
    EXPECT_EQ(heard, "card");
}

TEST_F(PointerTest, ASwipeHasADirectionAndTurnsPages) {
    auto* swipe = Box("swipe")->AddComponent<CustomDragSupport>();
    GiveScripts("swipe", swipe);
    Run("swipe:RegisterLuaEvent(own, function(_, isRight) log = log .. tostring(isRight) .. ' ' end)");
    // A finger going left gives isRight as true, one going right gives false.
    Drag({0, 0}, {-40, 0});
    Drag({0, 0}, {40, 0});
    EXPECT_EQ(Log(), "true false ");

    engine::SceneObject* view = Box("view", {0, 200}, {1100, 100});
    // The view stays inactive while it is put together, so that CustomDragEvent wakes up with its
    // fields filled in. Switching it on below is enough to set both places; no step is needed.
    view->SetActive(false);
    engine::SceneObject* content = Box(view, "content", {0, 0}, {1100, 100});
    auto* layout = content->AddComponent<engine::HorizontalLayoutGroup>();
    layout->SetPadding({10, 0, 0, 0});
    layout->SetSpacing(20);
    auto* pages = view->AddComponent<CustomDragEvent>();
    pages->scrollRect = view->AddComponent<engine::ScrollRect>();
    pages->scrollRect->content = engine::RectOf(content);
    pages->cell = engine::RectOf(Box(view, "cell", {0, 0}, {200, 100}));
    pages->rightPos = engine::RectOf(Box(view, "right", {0, 0}, {1, 1}));
    pages->leftPos = engine::RectOf(Box(view, "left", {0, 0}, {1, 1}));
    view->SetActive(true);
    // The two places mirror each other: each lies 110 from its end of the 1100 wide view.
    EXPECT_EQ(pages->rightPos->AnchoredPosition().x, 990);
    EXPECT_EQ(pages->leftPos->AnchoredPosition().x, 110);
}

TEST_F(PointerTest, ATurntableComesToRestWithACardInFront) {
    engine::SceneObject* view = Box("view", {0, 0}, {1000, 700});
    engine::SceneObject* table = Box(view, "table", {0, 0}, {900, 900});
    engine::SceneObject* cards = Box(view, "cards", {0, 0}, {1, 1});
    auto* turntable = view->AddComponent<CustomTurnRound>();
    turntable->transTurnTable = engine::RectOf(table);
    turntable->transLocation = Box(table, "markers", {0, 0}, {1, 1})->GetTransform();
    turntable->transLocationItem = Box(table, "front", {0, -200}, {1, 1})->GetTransform();
    turntable->avatorRoot = cards->GetTransform();
    turntable->avatorPrefab = Box(view, "card", {0, 300}, {40, 40});
    turntable->radius = -200;  // the first one stands in front
    turntable->halfSize = 2;
    GiveScripts("turntable", turntable);
    // A view of no cards reports ready as well, and the second call then fills it with four.
    Run("turntable:RegisterLuaEvent(own, Says 'ready') turntable:InitTurnView(0) turntable:InitTurnView(4)");
    EXPECT_EQ(Log(), "ready ready ");
    ASSERT_EQ(cards->Children().size(), 4u);
    const auto scale = [&](const char* card) { return cards->Find(card)->GetTransform()->LocalScale().x; };
    // Four cards stand 90 degrees apart: item1 in front at full size, item3 at the back at half of
    // it, and item2 at the side midway between, at 0.75.
    EXPECT_NEAR(scale("item1"), 1, 1e-3f);
    EXPECT_NEAR(scale("item2"), 0.75f, 0.03f);  // markers stand a little above the table
    EXPECT_NEAR(scale("item3"), 0.5f, 1e-3f);

    const auto turn = [&](float pixels) {
        Press({100, 40});
        MoveTo({111, 40});  // far enough to be a drag, which counts from here
        MoveTo({111 + pixels, 40});
        Release({111 + pixels, 40});
        Wait(0.4f);
        // The front card is the last child, so that it is drawn over the others. That reorders the
        // children, which is why scale looks cards up by name.
        return cards->Children().back()->name;
    };
    EXPECT_EQ(turn(140), "item1") << "less than half a step";
    // A step is a quarter turn, and half of one lies between 140 and 150 pixels. Beyond half the
    // table goes on to the next card, short of it back to where it was, so this turn starts from
    // item1 again.
    EXPECT_EQ(turn(150), "item4");
    EXPECT_NEAR(scale("item4"), 1, 1e-3f);
    // The second call wins over the slow first one, and index 5 has no card and changes nothing.
    // Waiting six seconds outlasts the five of the first move, which would otherwise still bring
    // item3 to the front.
    Run("turntable:MoveToTargetPosByIndex(3, 5) turntable:MoveToTargetPosByIndex(2, 0.1) "
        "turntable:MoveToTargetPosByIndex(5, 0.1)");
    Wait(6);
    EXPECT_EQ(cards->Children().back()->name, "item2");

    // The view and the cards' root are both centred on the screen, so the card's position serves
    // as a place to touch.
    const Vec2 card = engine::RectOf(cards->Children().back())->AnchoredPosition();
    Thumb(1, Kind::TouchBegan, {100, 40});
    Thumb(1, Kind::TouchMoved, {111, 40});
    Thumb(2, Kind::TouchBegan, card);
    // 300 pixels are twice what turned the table by a card above, but the first finger is still
    // dragging it.
    Thumb(2, Kind::TouchMoved, card + Vec2(300, 0));
    Thumb(2, Kind::TouchEnded, card + Vec2(300, 0));
    Thumb(1, Kind::TouchEnded, {111, 40});
    Wait(0.4f);
    EXPECT_EQ(cards->Children().back()->name, "item2") << "another thumb has it";
}

TEST_F(PointerTest, AButtonStartsTheEventOfItsName) {
    struct Pressed : tEvent {
        explicit Pressed(std::string& n) : names(n) {}
        void setData(std::shared_ptr<tNiceData> data) override { given = std::move(data); }
        // The data has to be set before this runs. It logs the name and flag, so a single string
        // shows both what was passed on and how often.
        bool _DoEvent() override {
            names += given->getString("NAME") + std::to_string(given->getInt("FLAG"));
            return true;
        }
        std::string& names;
        std::shared_ptr<tNiceData> given;
    };
    struct Factory : tEventFactory {
        explicit Factory(std::string& n) : names(n) {}
        EventPtr NewEvent() override { return std::make_shared<Pressed>(names); }
        std::string& names;
    };
    // A fresh centre takes the place of the shared one, and the old one is put back at the end.
    // The factory registered here refers to a local string and must not stay reachable after the
    // test.
    const auto before = std::exchange(EventCenter::Self, std::make_shared<EventCenter>());
    std::string names;
    // The event's name is "Button_" followed by the name of the object, here "buy".
    EventCenter::StaticRegister("Button_buy", std::make_shared<Factory>(names));
    engine::SceneObject* object = Box("buy");
    object->AddComponent<engine::Button>();
    object->AddComponent<UIButtonEvent>()->mFlag = 7;
    Step();
    Tap({0, 0});
    EXPECT_EQ(names, "buy7");
    EventCenter::Self = before;
}

TEST_F(PointerTest, WhatWentThroughALayerEndsWhereverTheFingerIs) {
    engine::SceneObject* view = Box("view", {0, 0}, {200, 200});
    auto* scroll = view->AddComponent<engine::ScrollRect>();
    scroll->content = engine::RectOf(Box(view, "content", {0, 0}, {200, 400}));
    // The content takes no touches itself, so the view's own image is what gets hit.
    scroll->content->GetComponent<engine::Image>()->raycastTarget = false;
    const auto drag = [&] {
        Step();
        Press({0, 0});
        MoveTo({0, -40});
        MoveTo({0, -80});
        EXPECT_TRUE(scroll->IsDragging());
        // The view and the layer end at y = -100, so the finger is now outside both. The scrolling
        // must end with the release all the same.
        MoveTo({0, -200});
        Release({0, -200});
        EXPECT_FALSE(scroll->IsDragging());
    };
    engine::SceneObject* layer = Box("layer", {0, 0}, {200, 200});
    layer->AddComponent<PassEventTrigger>();
    drag();
    layer->DestroyNow();
    // This mask reaches down to -300, so the same release is still on the mask but outside the
    // area it lets through.
    Box("mask", {0, 0}, {800, 600})->AddComponent<MaskBehaviour>()->passAeras = {engine::RectOf(view)};
    drag();

    GiveScripts("below", Box("below")->AddComponent<ButtonEventCom>());
    Run("below:InitTable(own) below:RegisterEvent(0, Says 'down') below:RegisterEvent(1, Says 'up')");
    engine::SceneObject* shaped = Box("shaped");
    // The triangle leaves out the middle, so the press at (0, 0) passes through to the button
    // below.
    shaped->AddComponent<engine::PolygonShape>()->points = {{30, 30}, {40, 30}, {40, 40}};
    shaped->AddComponent<ButtonEventCom>()->shouldPassEvent = true;
    Step();
    Press({0, 0});
    // No release is injected: switching off the upper button must itself send the up to the one
    // that got the down.
    shaped->SetActive(false);
    EXPECT_EQ(Log(), "down up ");
}

}  // namespace
