/*
 * Tests small components that sit on buttons, toggles, panels and windows, and helpers that
 * scripts call. A test typically builds boxes, adds a component, sets its public fields, then
 * drives it by taps, waits or changes of state and looks at the picture, the object tree or the
 * log. Inline scripts append to a global log that Log() reads and empties, so a check sees what
 * came since the last one.
 */
#include "data/game_data.h"
#include "data/irregular_screen_table.h"
#include "engine/gfx/material.h"
#include "engine/reflect/json.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/shadow.h"
#include "engine/ui/slider.h"
#include "hud/parts/follow_marker.h"
#include "launcher/version_manager.h"
#include "pointer_stage.h"
#include "script/ui_util_list_data_source.h"
#include "ui/input/auto_click_support.h"
#include "ui/input/button_parts.h"
#include "ui/input/event_listeners.h"
#include "ui/widgets/character_comparator.h"
#include "ui/widgets/out_panel_clicked.h"
#include "ui/widgets/tips_container.h"
#include "ui/widgets/ui_util_lists.h"
#include "ui/widgets/window_behaviours.h"
#include "ui/window/canvas_adapter.h"
#include "ui/window/ui_util_safe_area_adapter.h"

namespace {

using engine::SceneObject;

class SmallWidgets : public PointerStage {
  protected:
    SmallWidgets() {
        // Says makes a handler that drops its first argument, the module given at registration,
        // and adds its word to the log.
        Run("function Says(word) return function(_, ...) log = log .. word .. ' ' end end own = {}");
    }
};

TEST_F(SmallWidgets, ScriptsListenToAnyKindOfEvent) {
    auto* events = Box("box")->AddComponent<EventTriggerCom>();
    GiveScripts("events", events);
    // The second round of registering replaces this one, or the log would hold forgotten as well.
    Run("events:InitLStateAndModule(own) events:RegisterEvent(2, Says 'forgotten')");
    Run("events:InitLStateAndModule(own) events:RegisterEvent(2, Says 'down') events:RegisterEvent(4, Says "
        "'click')");
    Tap({0, 0});
    EXPECT_EQ(Log(), "down click ");
    windows->EnableGameUIRdendererAndTouchEvent(false);
    Tap({0, 0});
    EXPECT_EQ(Log(), "");
    // The number picks the kind of event: 2 is down and 4 is click above, 16 is still accepted and
    // 17 isn't.
    EXPECT_TRUE(events->SwitchRegisterEvent(16));
    EXPECT_FALSE(events->SwitchRegisterEvent(17));
}

TEST_F(SmallWidgets, AButtonClicksItselfAfterACountDown) {
    SceneObject* object = Box("ok");
    // Inactive until the button and the text are set, as the count begins when the object is
    // switched on.
    object->SetActive(false);
    auto* button = object->AddComponent<engine::Button>();
    auto* text = SceneObject::Create("text", object)->AddComponent<engine::Text>();
    auto* count = object->AddComponent<AutoClickSupport>();
    count->clickButton = button;
    count->timeText = text;
    int clicks = 0;
    button->onClick.Add([&] { ++clicks; });
    object->SetActive(true);
    std::string shown;
    for (int i = 0; i < 120; ++i) {
        // A text is added only if the gathered string doesn't end with it yet, so 3s shown for
        // many frames is written once.
        if (!shown.ends_with(text->GetText())) shown += text->GetText();
        Step();
    }
    EXPECT_EQ(shown, "3s2s1s0s");
    EXPECT_EQ(clicks, 1);
    // SetEnable starts the count anew. The click at its end comes from the component and not from
    // a pointer, so a button that can't be used is clicked all the same.
    button->SetInteractable(false);
    count->SetEnable(true);
    Wait(4);
    EXPECT_EQ(clicks, 2) << "though no finger could click it";
    // Both buttons count into clicks, so 3 and not 4 shows that one of them alone was clicked.
    count->clickButton = Box("later")->AddComponent<engine::Button>();
    count->clickButton->onClick.Add([&] { ++clicks; });
    count->SetEnable(true);
    Wait(5);
    EXPECT_EQ(clicks, 3) << "once, also when the script gives it another button";
    count->SetEnable(true);
    count->clickButton = nullptr;
    Wait(5);
    EXPECT_EQ(text->GetText(), "0s") << "there is nothing left to count to";
}

TEST_F(SmallWidgets, AButtonThatIsOffLooksSo) {
    auto& tuning = *game::Data()->envVar;
    tuning.ImageGrayWithBlendColor = std::make_shared<engine::Material>();
    tuning.ButtonDisabledColor = {0.1f, 0.2f, 0.3f, 0.4f};
    SceneObject* object = Box("ok");
    auto* image = object->GetComponent<engine::Image>();
    auto* button = object->AddComponent<engine::Button>();
    auto* shadow = SceneObject::Create("text", object)
                       ->AddComponent<engine::Text>()
                       ->Owner()
                       ->AddComponent<engine::Outline>();
    GiveScripts("ok", object->GetTransform());
    image->SetColor({1, 0, 0, 1});
    Run("ButtonHelper.EnableButton(ok, false)");
    EXPECT_FALSE(button->Interactable() || shadow->IsEnabled());
    EXPECT_EQ(image->GetMaterial(), tuning.ImageGrayWithBlendColor);
    EXPECT_EQ(image->GetColor(), (engine::Color{1, 0, 0, 1})) << "the button's own tint does it";
    EXPECT_EQ(button->GetColors().disabled, tuning.ButtonDisabledColor);
    Run("ButtonHelper.EnableButton(ok, true)");
    EXPECT_TRUE(button->Interactable() && shadow->IsEnabled());
    EXPECT_FALSE(image->GetMaterial());
    // Without a transition the button tints nothing, so the helper writes to the image itself:
    // red, green and blue from the tuning with alpha 1, while the tuning's alpha of 0.4 goes to
    // the material's _Blend.
    button->SetTransition(engine::Selectable::Transition::None);
    Run("ButtonHelper.EnableButton(ok, false)");
    EXPECT_EQ(image->GetColor(), (engine::Color{0.1f, 0.2f, 0.3f, 1}));
    EXPECT_FLOAT_EQ(image->GetMaterial()->GetFloat(engine::PropertyId("_Blend")), 0.4f);
}

TEST_F(SmallWidgets, APressedButtonShrinks) {
    SceneObject* object = Box("ok");
    object->AddComponent<engine::Button>();
    object->AddComponent<ButtonScal>()->isAutoZoom = true;
    Step();
    Press({0, 0});
    // Half a second is enough for the whole movement, in either direction.
    Wait(0.5f);
    EXPECT_NEAR(object->GetTransform()->LocalScale().x, 0.9f, 0.001f);
    Release({0, 0});
    Wait(0.5f);
    EXPECT_NEAR(object->GetTransform()->LocalScale().x, 1, 0.001f);
}

TEST_F(SmallWidgets, ATapBesideAPanelClosesIt) {
    SceneObject* panel = Box("panel");
    Box(panel, "panel", {200, 0}, {50, 50});  // belongs to it by its name
    GiveScripts("panel", panel->AddComponent<OutPanelClicked>());
    Run("panel:SetCallBack(own, Says 'closed')");
    // The first tap lands on the panel and the second on its inner box; only the third, left of
    // both, closes it.
    Tap({0, 0});
    Tap({200, 0});
    EXPECT_TRUE(panel->IsActive());
    Tap({-200, 0});
    EXPECT_FALSE(panel->IsActive());
    EXPECT_EQ(Log(), "closed ");
}

TEST_F(SmallWidgets, ABorrowedTipGoesBackToItsPlace) {
    SceneObject *place = Box("place"), *first = Box(place, "first", {0, 0}, {10, 10});
    SceneObject *second = Box(place, "second", {0, 0}, {10, 10}), *object = Box("tips");
    object->SetActive(false);
    auto* tips = object->AddComponent<TipsContainer>();
    // The background covers 1280 by 720, so the tap at 300, 0 lands on it, clear of the tip of 10
    // by 10.
    tips->btnBg = Box(object, "background", {0, 0}, {1280, 720})->AddComponent<engine::Button>();
    // Opening moves the tip below the container. The second argument is the parent it goes back
    // to, either when another tip is opened or when the background is tapped.
    tips->OpenTips(first->GetTransform(), place->GetTransform());
    tips->OpenTips(second->GetTransform(), place->GetTransform());
    EXPECT_EQ(first->Parent(), place) << "the next one doesn't keep it";
    EXPECT_EQ(second->Parent(), object);
    Step();
    Tap({300, 0});
    EXPECT_EQ(second->Parent(), place);
    EXPECT_FALSE(second->IsActive() || object->IsActive());
}

TEST_F(SmallWidgets, APictureFollowsItsToggle) {
    auto* toggle = Box("toggle")->AddComponent<engine::Toggle>();
    SceneObject* object = Box("picture");
    object->SetActive(false);
    auto* follower = object->AddComponent<ShowWithToggleController>();
    follower->toggle = toggle;
    // Turned round: the picture shows while the toggle is off. It is hidden by a tint with alpha 0
    // and not by switching the object off.
    follower->isOnToShow = false;
    toggle->SetIsOn(true);
    object->SetActive(true);
    toggle->SetIsOn(false);  // as a window does when it opens
    Step();
    const auto* image = object->GetComponent<engine::Image>();
    EXPECT_EQ(image->Tint().a, 1);
    toggle->SetIsOn(true);
    EXPECT_EQ(image->Tint().a, 0);
}

TEST_F(SmallWidgets, APictureKnowsWhatItsToggleDidWhileItWasHidden) {
    auto* toggle = Box("toggle")->AddComponent<engine::Toggle>();
    SceneObject* object = Box("picture");
    auto* selector = object->AddComponent<ImageSpriteSelector>();
    selector->toggle = toggle;
    selector->normalSprite = std::make_shared<engine::Sprite>();
    selector->selectSprite = std::make_shared<engine::Sprite>();
    Step();
    const auto* image = object->GetComponent<engine::Image>();
    EXPECT_EQ(image->GetSprite(), selector->normalSprite);
    object->SetActive(false);
    toggle->SetIsOn(true);
    // No Step follows, so the right sprite has to be there as soon as the object is active.
    object->SetActive(true);
    EXPECT_EQ(image->GetSprite(), selector->selectSprite);
}

TEST_F(SmallWidgets, ABarOverAHeadFollowsItsSlider) {
    auto* slider = Box("slider")->AddComponent<engine::Slider>();
    auto* bar = Box("bar")->AddComponent<HeadFollowSlider>();
    bar->bar = slider;
    // The fill is ten times the slider's value: 0.05 gives 0.5 and 0.02 gives 0.2.
    for (const float value : {0.05f, 0.02f}) {
        slider->SetValue(value);
        Step();
        EXPECT_FLOAT_EQ(bar->GetComponent<engine::Image>()->FillAmount(), value * 10);
    }
}

TEST_F(SmallWidgets, AScriptFillsADropDown) {
    SceneObject* object = Box("list");
    auto* list = object->AddComponent<engine::Dropdown>();
    list->AddOptions(std::vector<std::string>{"old"});
    auto* scripts = TarnGame::LuaManager::Instance()->GetState();
    Run("function Options(what, kind) return {what, kind, 'c'} end function Fails() error 'oh' end");
    UIUtilDropDown::AddOptionsFunc(object, scripts->FindFunction("Options"), "a");
    // The first call has replaced the option old. A function that fails leaves the options as they
    // are, so the three from that call remain.
    UIUtilDropDown::AddOptionsFunc(object, scripts->FindFunction("Fails"), "a");
    ASSERT_EQ(list->Options().size(), 3u);
    // The 1 in the middle is the second argument, which the call above doesn't pass by itself,
    // turned into text.
    EXPECT_EQ(list->Options()[0].text + list->Options()[1].text + list->Options()[2].text, "a1c");
}

TEST_F(SmallWidgets, ScriptsGetTheClientsLists) {
    Vosk::Model::VoskGameZoneCfg zones;
    zones.zones.resize(2);
    zones.zones[1].name = "North";
    auto* scripts = TarnGame::LuaManager::Instance()->GetState();
    // The list counts from 0, unlike Lua's own tables, so with a count of 2 the last zone is at
    // index 1.
    Run("function Take(table, list, count) log = list[count - 1].name .. list.Count end");
    UIUtilListDataSource::GetListData(zones, {}, scripts->FindFunction("Take"));
    EXPECT_EQ(Log(), "North2");
}

TEST_F(SmallWidgets, WindowsFitTheScreen) {
    SceneObject* canvas = SceneObject::Create("canvas");
    canvas->AddComponent<engine::Canvas>();
    const auto* scaler = canvas->AddComponent<engine::CanvasScaler>();
    canvas->AddComponent<CanvasAdapter>();
    // 1440 by 1080 is 4:3 and gets match 0, while 20:9 and 16:9 get 1. An inset of 0.03 for each
    // side takes 0.06 of the canvas's width from the 20:9 screen; the two less wide ones lose
    // nothing.
    const struct {
        int width, height;
        float match, narrower;
    } cases[] = {{1440, 1080, 0, 0}, {2400, 1080, 1, 0.06f}, {1280, 720, 1, 0}};
    for (const auto& c : cases) {
        engine::Window::Resize(c.width, c.height);
        Step(2);
        EXPECT_EQ(scaler->Match(), c.match) << c.width;
        auto* window = Box(canvas, "window", {0, 0}, {0, 0})->AddComponent<UIUtilSafeAreaAdapter>();
        window->SetScreen(0.03f);
        EXPECT_NEAR(engine::RectOf(window->Owner())->SizeDelta().x,
                    -c.narrower * engine::RectOf(canvas)->SizeDelta().x, 0.01f)
            << c.width;
    }
    // Models and sizes go together by position. A gets 1 from the first pair and B, without a
    // size, the defSize of 5. The second A has no size either and doesn't replace the first.
    IrregularScreenTable phones;
    phones.defSize = 5;
    phones.models = {"A", "B", "A"};
    phones.sizes = {1};
    phones.Init();
    EXPECT_EQ(phones.data, (std::map<std::string, int32_t>{{"A", 1}, {"B", 5}}));
}

TEST_F(SmallWidgets, TheEndOfAnAnimationIsToldOnceEachTime) {
    const auto still = std::make_shared<engine::AnimatorController>();
    engine::ClipData data{.bones = {"part"}, .rate = 10};
    // Eleven steps at a rate of 10 span ten intervals, which is one second. So 0.9 seconds stops
    // just short of the end.
    for (int i = 0; i <= 10; ++i) data.steps.emplace_back(1);
    std::string error;
    ASSERT_TRUE(engine::FromJson(R"({"layers": [{"states": [{"name": "show"}, {"name": "rest"},
            {"name": "once", "transitions": [{"to": "rest", "exitTime": 1, "seconds": 0}]}]}]})",
                                 *still, error))
        << error;
    // The states show and once get a clip, rest has none. From once the change to rest comes at
    // the very end of its clip and takes no time, so the end and the new state fall together.
    for (int state : {0, 2}) still->layers[0].states[state].clip = engine::AnimationClip::Create(data);
    EXPECT_EQ(still->Resolve(), std::vector<std::string>());
    SceneObject* object = Box("banner");
    Box(object, "part", {0, 0}, {1, 1});
    auto* animator = object->AddComponent<engine::Animator>();
    animator->SetController(still);
    int told = 0;
    object->AddComponent<AnimationCompleteEvent>()->m_completeEvent.Add([&] { ++told; });
    Wait(0.9f);
    EXPECT_EQ(told, 0);
    Wait(2);
    EXPECT_EQ(told, 1);
    // Two seconds spent past the end brought no second call; playing the state again allows the
    // next one.
    animator->Play("show");
    Wait(1.5f);
    EXPECT_EQ(told, 2);
    animator->Play("once");
    Wait(0.5f);
    EXPECT_EQ(told, 2);
    Wait(1);
    EXPECT_EQ(told, 3) << "also when another state begins in the same step";
}

TEST(CharacterComparator, LettersGoBeforeDigitsBeforeTheRest) {
    // Strings are compared character by character, so 10 goes before 9. The empty string goes
    // before a letter, and two equal strings give true: the answer means not after, rather than
    // strictly before.
    const struct {
        const char *a, *b;
        bool isBefore;
    } cases[] = {{"a", "b", true},    {"b", "a", false}, {"9", "a", false},   {"10", "9", true},
                 {"#", "5", false},   {"5", "#", true},  {"zoo", "安", true}, {"安", "波", true},
                 {"波", "安", false}, {"", "a", true},   {"a", "", false},    {"a", "a", true}};
    for (const auto& c : cases)
        EXPECT_EQ(CharacterComparator::CompareString(c.a, c.b), c.isBefore) << c.a << c.b;
}

}  // namespace
