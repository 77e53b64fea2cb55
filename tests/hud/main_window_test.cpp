/*
 * Plays a finger, the clock and Lua scripts against the widgets of the main window: a skill button
 * with its cool-down, a wheel with two pages, a menu bar of portals and an orb. Scripts append a
 * word to the global log for each call they get, and Log() hands back what has come since it was
 * last read, so the order of the expectations matters. Frames run between the steps, since
 * presses, turns and cool-downs are timed.
 */
#include "../ui/pointer_stage.h"
#include "camera/input/input_manager.h"
#include "engine/gfx/material.h"
#include "engine/scene/template.h"
#include "engine/ui/text.h"
#include "hud/main_window/main_ui_skill_btn_trigger.h"
#include "hud/main_window/orb_fill.h"
#include "hud/main_window/portal_collection.h"
#include "hud/main_window/skill_circle_scroll.h"
#include "ui/widgets/time_count_down_tool.h"

namespace {

using engine::SceneObject;

// The base class is built first and sets up the stage, so the members below can already place
// their boxes on it.
class SkillButtonTest : public PointerStage {
  protected:
    SkillButtonTest() {
        windows->Owner()->AddComponent<InputManager>();
        GiveScripts("button", trigger);
        // Says makes a callback that checks that it gets the table it was registered with, then
        // logs its word. The third argument is nil for calls that don't tell a length; otherwise
        // it adds "long" or "short".
        Run(R"(own = {}
            function Says(word) return function(table, object, isLong)
                assert(table == own)
                log = log .. word .. (isLong == nil and "" or isLong and " long" or " short") .. " "
            end end
            button:SetLuaPointerCallback(own, Says "down", Says "up", Says "held")
            button:SetLuadragCallback(own, Says "begin", Says "drag", Says "end"))");
        Step();
    }

    SceneObject* object = Box("button");
    // Members are initialised before the constructor's body runs, so the trigger exists when it is
    // handed to the scripts there.
    MainUISkillBtnTrigger* trigger = object->AddComponent<MainUISkillBtnTrigger>();
};

// The three times enclose two limits: a press turns long somewhere between 0.3 and 0.6 seconds,
// and "held" comes between 0.6 and 1.
TEST_F(SkillButtonTest, TellsHowLongAFingerStays) {
    const std::pair<float, const char*> cases[] = {
        {0.3f, "down up short "}, {0.6f, "down up long "}, {1, "down held up long "}};
    for (const auto& [seconds, calls] : cases) {
        Press({0, 0});
        Wait(seconds);
        Release({0, 0});
        EXPECT_EQ(Log(), calls) << seconds;
    }
    // The whole second passes in a single frame, yet "held" must still come before "up". The wait
    // after the release shows that it doesn't come a second time.
    Press({0, 0});
    engine::RunFrame(1);  // nobody could look at the time while the finger was down
    Release({0, 0});
    Wait(1);
    EXPECT_EQ(Log(), "down held up long ");
    // Both calls come in the same frame without a pointer, so no time passes between them and the
    // tap counts as short.
    Run("button:OnPointerDown() button:OnPointerUp()");
    EXPECT_EQ(Log(), "down up short ") << "a tap that nobody made";
    // Callbacks may be nil: a tap then calls nothing and must not raise an error.
    Run("button:SetLuaPointerCallback(own, nil, nil, nil)");
    Tap({0, 0});
    EXPECT_EQ(Log(), "");
}

TEST_F(SkillButtonTest, AFingerThatLeavesOrDragsHoldsNothing) {
    // The first move begins the drag. The second leaves the button, which ends the press as a
    // short one, while the drag goes on until the release. The second of waiting brings no "held".
    Press({0, 0});
    MoveTo({20, 0});
    MoveTo({200, 0});
    Wait(1);
    Release({200, 0});
    EXPECT_EQ(Log(), "down begin drag up short drag end ");

    // Thumb 1 presses the button. Thumb 2 comes down beside it, crosses it and leaves on the other
    // side, and none of that may end or repeat the first one's press.
    Thumb(1, Kind::TouchBegan, {0, 0});
    Thumb(2, Kind::TouchBegan, {-200, 0});
    Thumb(2, Kind::TouchMoved, {0, 20});
    Thumb(2, Kind::TouchMoved, {200, 0});
    EXPECT_EQ(Log(), "down ") << "the other thumb only glides over it";
    // Switching the object off has to take back preparingSkill and forget the press, so neither
    // the wait nor the lifted thumb is reported after it is on again.
    InputManager::Instance()->preparingSkill = true;
    object->SetActive(false);
    EXPECT_FALSE(InputManager::Instance()->preparingSkill);
    object->SetActive(true);
    Wait(1);
    Thumb(1, Kind::TouchEnded, {0, 0});
    EXPECT_EQ(Log(), "") << "it was hidden meanwhile";

    // While the game's UI is switched off the handlers stay silent even if a script calls them. As
    // that "down" was ignored, the "up" after switching on has no press to end.
    windows->EnableGameUIRdendererAndTouchEvent(false);
    Run("button:OnPointerDown() button:OnBeginDrag() button:OnDrag() button:OnEndDrag() "
        "button:OnPointerExit()");
    windows->EnableGameUIRdendererAndTouchEvent(true);
    Run("button:OnPointerUp()");
    EXPECT_EQ(Log(), "");
}

TEST_F(SkillButtonTest, ACoolDownEmptiesItsMaskAndShowsThatTheSkillIsReady) {
    SceneObject *mask = Box(object, "mask", {0, 0}, {100, 100}),
                *icon = Box(object, "icon", {0, 0}, {100, 100}),
                *effect = Box(object, "effect", {0, 0}, {100, 100});
    auto* image = mask->GetComponent<engine::Image>();
    image->SetKind(engine::Image::Kind::Filled);
    // The text is the mask's first child, which is where the check of the seconds finds it.
    mask->AddComponent<TimeCountDownTool>()->text =
        Box(mask, "seconds", {0, 0}, {100, 100})->AddComponent<engine::Text>();
    effect->SetActive(false);
    // Reading also switches the effect off, so each call tells whether it came on since the call
    // before.
    const auto showsEffect = [&] {
        const bool isOn = effect->IsActive();
        effect->SetActive(false);
        return isOn;
    };
    // This cool-down begins before there is a mask to show it on, and registering the parts must
    // not bring it up afterwards.
    trigger->SkillBtnCDState(true, 1, 1);
    trigger->RegisterCDComponents(mask->GetTransform(), icon->GetTransform(), effect->GetTransform(), true);
    EXPECT_FALSE(mask->IsActive());

    // The mask starts at 0.8 and empties over 2 seconds. After 1 second half is left, 0.8 * 1 / 2
    // = 0.4, and the tolerance allows for the length of frames.
    trigger->SkillBtnCDState(true, 2, 0.8f);
    Wait(1);
    EXPECT_TRUE(mask->IsActive());
    EXPECT_NEAR(image->FillAmount(), 0.4f, 0.03f);
    EXPECT_EQ(mask->Children()[0]->GetComponent<engine::Text>()->GetText(), "1");
    Wait(1.1f);
    EXPECT_FALSE(mask->IsActive());
    EXPECT_FALSE(showsEffect()) << "too short, and nobody has pressed";

    // At 3.5 seconds the first countdown would have ended, so a mask that is still there shows
    // that the second one replaced it. Four seconds are long enough for the effect without a
    // press.
    trigger->SkillBtnCDState(true, 3, 1);
    trigger->SkillBtnCDState(true, 4, 1);  // in its place
    Wait(3.5f);
    EXPECT_TRUE(mask->IsActive() && !showsEffect());
    Wait(0.6f);
    EXPECT_TRUE(!mask->IsActive() && showsEffect());

    // After a tap even a cool-down of one second ends with the effect. Calling one off shows
    // nothing and doesn't use up the tap, so the next one still shows it.
    Tap({0, 0});
    trigger->SkillBtnCDState(true, 1, 1);
    trigger->SkillBtnCDState(false);
    EXPECT_FALSE(mask->IsActive());
    Wait(1.1f);
    EXPECT_FALSE(showsEffect()) << "it was called off";
    trigger->SkillBtnCDState(true, 1, 1);
    Wait(1.1f);
    EXPECT_TRUE(showsEffect()) << "since the press";

    // The tap was used up by the effect before. If the 5 seconds of the cancelled cool-down were
    // remembered, the short one would wrongly show the effect.
    trigger->SkillBtnCDState(true, 5, 1);
    trigger->SkillBtnCDState(false);
    trigger->SkillBtnCDState(true, 1, 1);
    Wait(1.1f);
    EXPECT_FALSE(showsEffect()) << "the long one was called off";
}

class MainWindowTest : public PointerStage {
  protected:
    // Supplies the script of a portal's controller. It logs its calls, and raises an error after
    // logging "init" while the global fails is true.
    MainWindowTest()
        : PointerStage({{"Assets/Lua/Refactoring/UI/Portal/PortalShopCtrl.lua",
                         R"(return {OnInit = function(self, controller)
                                log = log .. "init " .. controller.UIName .. " "
                                if fails then error "no goods" end
                            end, OnUninit = function() log = log .. "uninit " end})"}}) {}
};

TEST_F(MainWindowTest, TheSkillWheelFollowsTheFingerToItsOtherPage) {
    // The mark sits on the wheel at -150, and the wheel's half turn brings it to +150. Its
    // position later tells how far the wheel has turned.
    SceneObject *area = Box("area", {0, 0}, {400, 400}), *wheel = Box(area, "wheel", {0, 0}, {400, 400}),
                *mark = Box(wheel, "mark", {-150, 0},
                            {10, 10});  // right of the middle, as the wheel stands on page 1
    // The wheel and the mark lie over the area and would otherwise take the finger's hits from the
    // image that is the touchArea.
    wheel->GetComponent<engine::Image>()->raycastTarget = false;
    mark->GetComponent<engine::Image>()->raycastTarget = false;
    wheel->GetTransform()->SetEuler({0, 0, 180});
    auto* scroll = area->AddComponent<SkillCircleScroll>();
    scroll->touchArea = area->GetComponent<engine::Image>();
    scroll->scrollArea = wheel->GetComponent<engine::Image>();
    scroll->page_1 = Box("first");
    scroll->page_2 = Box("second");
    scroll->page_1->GetTransform()->SetLocalPosition({0, 300, 0});
    scroll->page_2->GetTransform()->SetLocalPosition({0, 300, 0});
    scroll->page_2->SetActive(false);
    Run("Game = {Fight = {OnSkillCircleDragOver = function() log = log .. 'over ' end}}");
    Step(2);
    // Each call also checks that just one page is on and that the wheel's angle fits it: 180
    // degrees for page 1, 0 for page 2.
    const auto page = [&] {
        EXPECT_NE(scroll->page_1->IsActive(), scroll->page_2->IsActive());
        const int shown = scroll->page_1->IsActive() ? 1 : 2;
        EXPECT_NEAR(wheel->GetTransform()->Euler().z, shown == 1 ? 180 : 0, 0.01f);
        return shown;
    };

    // The way counts from the move that begins the drag: 71 - 12 = 59.
    Press({150, 0});
    MoveTo({150, 12});
    MoveTo({150, 71});
    Release({150, 71});
    EXPECT_EQ(page(), 1) << "59 units are no turn";
    EXPECT_EQ(Log(), "");

    // The finger goes a quarter round and back to 45 degrees. The wheel starts to follow at (150,
    // 12), which is already atan(12 / 150), about 4.6 degrees, so the mark lags by that much. The
    // page turns at the release, not before.
    Press({150, 0});
    MoveTo({150, 12});
    for (const Vec2& place : {Vec2(106, 106), Vec2(0, 150), Vec2(106, 106)}) MoveTo(place);
    const Vec2 at = mark->GetTransform()->Position() - area->GetTransform()->Position();
    EXPECT_LT(engine::Angle(engine::Vec3(at, 0), {1, 1, 0}), 6) << "it lags by the first pixels";
    EXPECT_EQ(Log(), "");
    Release({106, 106});
    EXPECT_EQ(page(), 2);
    EXPECT_EQ(Log(), "over ");

    // From page 2 the resting finger turns the wheel by itself. What it does afterwards must not
    // turn it again, hence a single "over".
    Press({150, 0});
    MoveTo({150, 12});
    MoveTo({106, 106});
    Wait(0.5f);
    EXPECT_EQ(page(), 1) << "a finger that rests";
    MoveTo({0, 150});
    Release({0, 150});
    EXPECT_EQ(page(), 1);
    EXPECT_EQ(Log(), "over ");

    // The finger rests before it moves, and the drag then does nothing. SetPage to the page that
    // is already shown reports nothing either, while a real change does.
    Press({150, 0});
    Wait(0.9f);
    MoveTo({106, 106});
    MoveTo({0, 150});
    Release({0, 150});
    scroll->SetPage(1);
    EXPECT_EQ(page(), 1) << "held for too long";
    EXPECT_EQ(Log(), "");
    scroll->SetPage(2);
    EXPECT_EQ(page(), 2);
    EXPECT_EQ(Log(), "over ");
}

TEST_F(MainWindowTest, PortalsAreBuiltOnceAndStartAgain) {
    SceneObject* window = Box("window");
    // The window is off while the array is filled, so it is switched on with its portals in place.
    window->SetActive(false);
    auto* portals = window->AddComponent<PortalCollection>();
    auto tree = SceneObject::CreateDetached("shop");
    auto* rect = tree->AddComponent<engine::RectTransform>();
    rect->SetAnchorMin({0, 0});
    // An odd position, to show below that a portal is put at zero in the bar. The tree moves into
    // the template afterwards, so rect isn't used again.
    rect->SetLocalPosition({5, 5, 5});
    portals->portalArray = {{"Shop", std::make_shared<engine::Template>(std::move(tree))},
                            {"Empty", nullptr}};
    window->SetActive(true);
    SceneObject* bar = Box(window, "bar", {50, 0}, {300, 50});
    const auto add = [&](const std::string& name) { portals->AddPortalInMenuBar(name, "PortalShop", *bar); };

    for (const char* name : {"Unknown", "Empty"}) add(name);
    EXPECT_TRUE(bar->Children().empty());
    // A controller whose start fails is still kept: the second call neither starts it again nor
    // builds a second portal. After the uninit the next call starts it once more, in the same
    // object.
    Run("fails = true");
    add("Shop");
    add("Shop");
    EXPECT_EQ(Log(), "init Shop ");
    ASSERT_EQ(bar->Children().size(), 1u);
    const SceneObject* button = bar->Children()[0]->Children()[0];
    EXPECT_EQ(button->GetTransform()->LocalPosition(), engine::Vec3(0));
    Run("fails = false");
    portals->OnUIControllerUninit();
    add("Shop");
    EXPECT_EQ(Log(), "uninit init Shop ");
    // Here the portal is destroyed without the collection being told, and the next call has to
    // build a new one.
    bar->Children()[0]->DestroyNow();
    add("Shop");
    EXPECT_EQ(bar->Children().size(), 1u) << "its window had gone";
}

// Without a material there is nowhere to keep the level, so it is dropped and reads as 0. It has
// to be set again once there is one.
TEST_F(MainWindowTest, TheOrbKeepsItsLevelInItsMaterial) {
    auto* orb = Box("orb")->AddComponent<OrbFill>();
    orb->SetUIEnergyBall(0.25f);
    EXPECT_EQ(orb->GetFill(), 0);
    orb->GetComponent<engine::Image>()->SetMaterial(std::make_shared<engine::Material>());
    orb->SetUIEnergyBall(0.25f);
    EXPECT_EQ(orb->GetFill(), 0.25f);
}

}  // namespace
