/*
 * Checks the widgets that windows are made of, partly from script and partly by direct calls, and
 * reads the results back from the scene objects. The fixture opens AWindow from the JSON text
 * below and gives scripts panel and Find; script callbacks add words to the global log. Log()
 * hands over what was written since it was last read, so the order of the reads matters. Step
 * moves frames on, and FramesUntil waits for assets. The radar test stands apart and needs neither
 * window nor script.
 */
#include "../data/table_fixture.h"
#include "data/language_manager.h"
#include "data/schema/maps.h"
#include "data/schema/windows.h"
#include "effects/ui/ui_effect_helper.h"
#include "engine/gfx/renderer.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "engine/ui/toggle.h"
#include "resources/loaders/asset_file_loader.h"
#include "ui/widgets/attribute_ele.h"
#include "ui/widgets/base_ui_form.h"
#include "ui/widgets/child_creators.h"
#include "ui/widgets/gene_obj_move.h"
#include "ui/widgets/menus.h"
#include "ui/widgets/pro_gress_bar.h"
#include "ui/widgets/radar_map.h"
#include "ui/widgets/t_ui_window.h"
#include "ui/widgets/tab_group.h"
#include "ui/widgets/ui_animation_util.h"
#include "ui/widgets/window_frame_animator.h"
#include "ui/widgets/window_parts.h"
#include "window_stage.h"

namespace {

using engine::RectTransform;
using engine::SceneObject;
using engine::Vec3;

// Tests lean on details here: the picture's alpha of 80 hex is 128/255, about 0.5; the three tab
// colours are pure red, green and blue so that a text's state can be read from its colour;
// Template and its Item are inactive because the menu copies them.
constexpr const char* window = R"({"size": [640, 480], "Image": {}, "children": [
    {"name": "picture", "size": [100, 50], "Image": {"color": "#ffffff80"}},
    {"name": "words", "size": [100, 50], "Text": {}},
    {"name": "tabs", "size": [300, 50], "ToggleGroup": {}, "TabGroup": {"Tabs": ["one", "two", "three"],
        "onSelFadeOut": true, "textChange": "TextGray", "onColr": "#ff0000", "offColor": "#00ff00",
        "disColor": "#0000ff"}, "children": [
        {"name": "one", "size": [90, 50], "Image": {}, "Toggle": {"group": "..", "isOn": true},
         "children": [{"name": "text", "size": [90, 50], "Text": {}}]},
        {"name": "two", "size": [90, 50], "Image": {}, "Toggle": {"group": ".."},
         "children": [{"name": "text", "size": [90, 50], "Text": {}}]},
        {"name": "three", "size": [90, 50], "Image": {}, "Toggle": {"group": ".."},
         "children": [{"name": "text", "size": [90, 50], "Text": {}}]}]},
    {"name": "menu", "size": [100, 50], "Image": {}, "Button": {}, "UIMenuView": {"DataList": ["a", "b", "c"]},
     "children": [{"name": "Template", "active": false, "size": [100, 150], "children": [
        {"name": "Viewport", "size": [100, 150], "children": [
            {"name": "Content", "size": [100, 150], "children": [
                {"name": "Item", "active": false, "size": [100, 50], "Image": {}, "Button": {},
                 "children": [{"name": "Item Label", "size": [100, 50], "Text": {}}]}]}]}]}]}]})";

class FormWidgets : public WindowStage {
  protected:
    // Each pair is an asset path and its contents. The npcTable has a row for each npc id that the
    // relation rows name; a 0 as npcId2 means that the node has one npc only.
    FormWidgets()
        : WindowStage(
              {{"Assets/GameRoot/UI/AWindow.prefab.json", window},
               {"Assets/GameRoot/UI/Node.prefab.json", R"({"size": [80, 80]})"},
               {"Assets/GameRoot/UI/Line.prefab.json",
                R"({"size": [10, 10], "LayoutElement": {}, "children": [{"name": "Line", "size": [10, 4]}]})"},
               {"Assets/GameRoot/UI/Relations.prefab.json",
                R"({"size": [500, 500], "UIViewNpcRelationLineCreator": {"lineViews": "lines",
                    "npcLayerPrefab": "Assets/GameRoot/UI/Node.prefab", "npcNodePrefab": "Assets/GameRoot/UI/Node.prefab",
                    "npcLineLayerPrefab": "Assets/GameRoot/UI/Node.prefab",
                    "npcLinePrefab": "Assets/GameRoot/UI/Line.prefab"}, "children": [{"name": "lines", "size": [9, 9]}]})"},
               {"Assets/GameRoot/Config/StaticData/Tables/locazationTable.csv", "Id,cn\nattack,Attack\n"},
               {"Assets/GameRoot/Config/StaticData/Tables/locationClientTable.csv",
                "Id,cn\nAttrTemplate,{0} > {1}\n"},
               {"Assets/GameRoot/Config/StaticData/Tables/npcTable.csv", "Id\n1\n2\n3\n4\n5\n6\n"},
               {"Assets/GameRoot/Config/StaticData/Tables/npcRelationLineTable.csv",
                "Id,relationLineId,nodeIndex,npcId1,npcId2,questStoryId1,questStoryId2\n"
                "1,1,1,1,0,7,8\n2,1,2,2,3,9,9\n3,1,3,4,0,0,0\n4,2,1,5,0,7,0\n5,2,9,6,0,0,0\n"}}) {
        windows->OpenWindow(true, "AWindow");
        panel = module->GetUIBase("AWindow")->Owner();
        Give("panel", panel);
        Run("function Find(path) return panel:Find(path) end");
        // Drops whatever opening the window has logged, so that a test starts with an empty log.
        Log();
    }

    template <class T>
    static void Give(std::string_view name, T* value) {
        TarnGame::LuaManager::Instance()->GetState()->Globals().Set(name, value);
    }
    // The path must exist below the panel, as the result of Find is used at once.
    template <class T>
    T* Part(std::string_view path) const {
        return panel->Find(path)->GetComponent<T>();
    }
    // The RectTransform goes on before any widget, for the tests that read the place or size of
    // such an object through RectOf.
    SceneObject* Box(std::string_view name) const {
        SceneObject* object = SceneObject::Create(name, panel);
        object->AddComponent<RectTransform>();
        return object;
    }

    SceneObject* panel;
};

TEST_F(FormWidgets, ScriptsTweenWhatIsInTheirWindows) {
    // Told logs its word and the number of arguments; select counts nil too, so the size tween,
    // whose table is nil, still logs 1. The two named never stay silent for different reasons: the
    // offset move does run, as y ends at 5, but calls nobody, while the colour tween asks for a
    // Sprite on an Image.
    Run(R"(
        picture, words = Find("picture"), Find("words")
        image, text, rect = picture:GetComponent("Image"), words:GetComponent("Text"), picture.transform
        me = {name = "me"}
        function Told(name) return function(...) log = log .. name .. select("#", ...) .. " " end end
        TweenHelper.DoScale(rect, 2, 3, 4, 0.1, me, Told "scale")
        TweenHelper.DoLocalMove(rect, Vector3(10, 0, 0), 0.1, me, Told "move")
        TweenHelper.DoLocalMoveWithOffset(rect, 0, 5, 0, 0.1, nil, Told "never")
        TweenHelper.DoFade(image, "Image", 0, 1, 0.1, me, Told "fade")
        TweenHelper.DoMaskSize(words, 1, 1, 30, 40, 0.1, nil, Told "size")
        TweenHelper.DoColor(image, "Sprite", 0.1, 1, 0, 0, 1, me, Told "never")
        TweenHelper.DoText(text, "<b>ab</b>", 0.1, true, me, Told "typed")
        TweenHelper.DoRotate(words, 0, 0, 90, 0.1, me, Told "turned"))");
    EXPECT_NEAR(Part<engine::Image>("picture")->GetColor().a, 0.5f, 0.01f) << "it fades from where it is";
    Step(5);
    EXPECT_EQ(Log(), "scale1 move2 fade1 size1 typed1 turned1 ");
    const auto* rect = Part<RectTransform>("picture");
    EXPECT_EQ(rect->LocalScale(), Vec3(2, 3, 4));
    EXPECT_NEAR(rect->LocalPosition().x, 10, 1e-3f);
    EXPECT_NEAR(rect->LocalPosition().y, 5, 1e-3f);
    EXPECT_EQ(Part<RectTransform>("words")->SizeDelta(), engine::Vec2(30, 40));
    EXPECT_EQ(Part<engine::Text>("words")->GetText(), "<b>ab</b>");

    // DoKill with false drops the scale tween without a call, with true it finishes the fade and
    // calls at once. The game's time is stopped before the delay begins, so the delay has to count
    // real time.
    Run(R"(
        TweenHelper.DoScale(rect, 1, 9, me, Told "killed")
        TweenHelper.DoFade(image, "Image", 0, 0, 9, me, Told "completed")
        TweenHelper.DoKill(rect, "Transform", false)
        TweenHelper.DoKill(image, "Image", true)
        TweenHelper.StopTweens(rect, 2, true, me, Told "never")
        TweenHelper.StopTweens(rect, 7, true, nil, Told "stopped")
        rect.localPosition = Vector3(1, 2, -5000)
        Time.scale = 0
        TweenHelper.DoDelay(rect, 0.2, me, Told "delayed"))");
    EXPECT_EQ(Log(), "completed1 stopped1 ");
    // After 3 steps the delay of 0.2 is still running and z is untouched. After 8 it is over: z
    // has gone from -5000 to 0 and the callback has come.
    Step(3);
    EXPECT_EQ(rect->LocalPosition().z, -5000);
    Step(5);
    EXPECT_EQ(rect->LocalPosition().z, 0);
    EXPECT_EQ(Log(), "delayed1 ");
}

TEST_F(FormWidgets, ClientCodeTweensForAScript) {
    Run("me = {} function Told(...) log = log .. select('#', ...) .. ' ' end");
    auto globals = TarnGame::LuaManager::Instance()->GetState()->Globals();
    const auto table = globals.Get<engine::script::Table>("me");
    const auto func = globals.Get<engine::script::Function>("Told");
    auto* image = Part<engine::Image>("picture");
    // Given the same 0 and 1, the script's DoFade left the alpha at 0.5; this one sets it to 0
    // before a frame has run.
    UIAnimationUtil::DoFade(image, "Image", 0, 1, 0.1f, table, func);
    EXPECT_EQ(image->GetColor().a, 0) << "always from the given value";
    UIAnimationUtil::DoShakePosition(image->GetTransform(), 0.1f, 5, 10, 90, table, func);
    // An Image is no Transform, so this call has nothing to fade. Of the four calls two reach
    // Told, one with a single argument and one with none.
    UIAnimationUtil::DoFade(image, "Transform", 0, 1, 0.1f, table, func);
    UIAnimationUtil::DoColor(image, "Image", 0.1f, 1, 0, 0, 1, {}, func);
    Step(5);
    EXPECT_EQ(Log(), "1 0 ");
}

TEST_F(FormWidgets, AnAttributeShowsWhatItWouldBecome) {
    // The attribute's name and the template are looked up in the fixture's language tables, so the
    // manager has to be there before the first SetContent.
    GameStateManager::Instance()->Owner()->AddComponent<LanguageManager>();
    auto* line = Box("attribute")->AddComponent<AttributeEle>();
    line->txtAttrType = Part<engine::Text>("words");
    line->txtAttrValue = Part<engine::Text>("tabs/one/text");
    line->SetContent("attack", 5, 0);
    EXPECT_EQ(line->txtAttrType->GetText(), "Attack");
    EXPECT_EQ(line->txtAttrValue->GetText(), "+5");
    // With a change of 0 only the value shows. With 3, AttrTemplate joins the value and the sum 5
    // + 3 = 8, which gives +5 > 8.
    line->SetContent("attack", 5, 3);
    EXPECT_EQ(line->txtAttrValue->GetText(), "+5 > 8");
}

TEST_F(FormWidgets, TheColumnOfLevelsGoesOnForEver) {
    auto* column = Box("column")->AddComponent<GeneObjMove>();
    // These objects have no parent, so the world position set here is also the LocalPosition read
    // further down.
    const auto put = [&](std::string_view name, float y) {
        engine::Transform* place = SceneObject::Create(name)->GetTransform();
        place->SetPosition({1, y, 2});
        return place;
    };
    engine::Transform *left = put("left", 3), *center = put("center", 4), *right = put("right", 5);
    column->LeftObj = left;
    column->CenterObj = center;
    column->RightObj = right;
    // The levels on both sides of each change: 19 to 27 are nine levels of one band, and 28 begins
    // the next.
    const std::pair<int, int> bands[] = {{18, 0}, {19, 1}, {27, 1}, {28, 2}};
    for (const auto& [level, band] : bands) {
        column->SelectIndex = level;
        column->InitLiefNum();
        EXPECT_EQ(column->LiefNum, band) << level;
    }
    // With three objects, three turns bring each field back to the object it began with. The
    // center object then stands two spacings of 1.98, that is 3.96, above the left one.
    EXPECT_EQ(column->LeftObj, left) << "three turns";
    EXPECT_FLOAT_EQ(center->Position().y, left->Position().y + 2 * 1.98f);
    column->MovePosi = put("panel", -7);
    column->MovePosi2 = put("panel2", -3.1f);
    column->OnValueChangedUP();
    EXPECT_FLOAT_EQ(column->MovePosi->LocalPosition().y, -7) << "below level 33 nothing moves";
    // 33 is the first level that moves anything: MovePosi goes up from -7 to 0.8, while MovePosi2
    // keeps its place.
    column->SelectIndex = 33;
    column->OnValueChangedUP();
    EXPECT_FLOAT_EQ(column->MovePosi->LocalPosition().y, 0.8f);
    EXPECT_FLOAT_EQ(column->MovePosi2->LocalPosition().y, -3.1f);
}

TEST_F(FormWidgets, ATabGroupTellsOfEachNewlyChosenTab) {
    // Tabs count from 1. The second SetTabOn(2) tells nothing because that tab is on already, and
    // 4 lies past the last tab and is ignored, so four calls give two words. The last call shows
    // that an object serves as well as a number.
    Run(R"(
        tabs = Find("tabs"):GetComponent("TabGroup")
        tabs:AddChangeValueListener({}, function(self, tab) log = log .. tab.name .. " " end)
        tabs:SetTabOn(2) tabs:SetTabOn(2) tabs:SetTabOn(4) tabs:SetTabOn(Find("tabs/three")))");
    EXPECT_EQ(Log(), "two three ");
    // Reads the state back from the colours in the window text: onColr is red, offColor green,
    // disColor blue.
    const auto color = [&](const std::string& tab) {
        const engine::Color shown = Part<engine::Text>("tabs/" + tab + "/text")->GetColor();
        return shown.r > 0 ? "on" : shown.g > 0 ? "off" : "disabled";
    };
    EXPECT_STREQ(color("three"), "on");
    EXPECT_STREQ(color("two"), "off");
    // onSelFadeOut makes the picture of the chosen tab transparent and leaves the others opaque.
    EXPECT_EQ(Part<engine::Image>("tabs/three")->GetColor().a, 0);
    EXPECT_GE(Part<engine::Image>("tabs/one")->GetColor().a, 1);

    // Told of again once it has been disabled; and one that is on already, if the group allows it.
    Run("tabs:EnableToggle(3, false) log = log .. tostring(tabs.LastOn)");
    // Disabling the tab that is on also turns it off and clears LastOn.
    EXPECT_EQ(Log(), "nil");
    EXPECT_FALSE(Part<engine::Toggle>("tabs/three")->IsOn());
    Part<engine::ToggleGroup>("tabs")->allowSwitchOff = true;
    // A disabled tab can't be chosen: LastOn stays nil and the text keeps the disabled colour.
    Run("tabs:SetTabOn(3) log = log .. tostring(tabs.LastOn)");
    EXPECT_EQ(Log(), "nil");
    EXPECT_STREQ(color("three"), "disabled");
    Run("tabs:EnableToggle(3, true)");
    EXPECT_STREQ(color("three"), "off");
    // In this mode the off colour isn't applied. The green seen afterwards is the colour the text
    // had before it was disabled, kept and put back.
    Part<TabGroup>("tabs")->textChange = TabGroup::TextChange::Normal;
    Run("tabs:EnableToggle(3, false) tabs:EnableToggle(3, true)");
    EXPECT_STREQ(color("three"), "off") << "its own colour is back";
    Part<TabGroup>("tabs")->textChange = TabGroup::TextChange::TextGray;
    // The first call tells of a change. The second finds the tab on already and tells again only
    // because of EnableReCallSameTab.
    Run("tabs:SetTabOn(3) tabs.EnableReCallSameTab = true tabs:SetTabOn(3)");
    EXPECT_EQ(Log(), "three three ");
    panel->SetActive(false);
    panel->SetActive(true);
    Log();
    Run("tabs:SetTabOn(1)");
    EXPECT_EQ(Log(), "one ") << "however often it was enabled";
    panel->SetActive(false);
    // The same tab comes first and last with another between, so a group that kept only the first
    // choice, or left both on, would be found out. The order has to survive although no toggle is
    // active.
    Run("for _, tab in ipairs {'three', 'one', 'three'} do tabs:SetTabOn(Find('tabs/' .. tab)) end");
    panel->SetActive(true);
    EXPECT_TRUE(Part<engine::Toggle>("tabs/three")->IsOn()) << "chosen while the window was hidden";
    EXPECT_FALSE(Part<engine::Toggle>("tabs/one")->IsOn());
    Log();
    // This function gets the tab as its first argument, where the earlier listener had its table
    // before it. It also sets the log instead of adding to it, hence no space after the word.
    Run("tabs.lTable = nil panel:AddComponent('LuaEventsRegister'):AddTabGroupChange(tabs, function(tab) log "
        "= tab.name end)"
        "tabs:SetTabOn(2)");
    EXPECT_EQ(Log(), "two");
}

TEST_F(FormWidgets, AMenuOpensTellsWhatWasChosenAndCloses) {
    auto* menu = Part<UIMenuView>("menu");
    Run("Find('menu'):GetComponent('UIMenuView').onSubClick:Add(function(i) log = log .. i .. ' ' end)");
    Part<engine::Button>("menu")->Click();
    ASSERT_TRUE(menu->IsShown());
    const SceneObject* items = panel->Find("menu/Menu/Viewport/Content");
    // The inactive Item stays as the first child and its three copies follow. Children()[3] is
    // therefore c, which the script hears of as 2, since its count starts at 0.
    EXPECT_EQ(items->Children().size(), 4u);
    EXPECT_EQ(items->Children()[3]->Find("Item Label")->GetComponent<engine::Text>()->GetText(), "c");
    items->Children()[3]->GetComponent<engine::Button>()->Click();
    EXPECT_EQ(Log(), "2 ");
    EXPECT_FALSE(menu->IsShown());

    // Looked up anew on each call, because the blocker comes and goes with the menu and a kept
    // pointer would go stale.
    const auto blocker = [&] { return windows->CanvasRoot()->Owner()->Find("Blocker"); };
    // The blocker is asked for only after a frame, both here and after the panel is hidden.
    Step();
    EXPECT_FALSE(blocker());
    menu->CreateMenu();
    ASSERT_TRUE(blocker());
    EXPECT_EQ(blocker()->GetComponent<engine::Canvas>()->SortingOrder(), 29999);
    panel->SetActive(false);
    Step();
    EXPECT_FALSE(blocker()) << "it would lie over everything for ever";
    panel->SetActive(true);
    // With no entries CreateMenu leaves nothing behind: no copy of the Template and no menu that
    // counts as shown.
    menu->SetDataList({});
    menu->CreateMenu();
    EXPECT_FALSE(menu->IsShown());
    EXPECT_FALSE(panel->Find("menu/Menu"));
}

TEST_F(FormWidgets, AFrameThatSeveralWindowsHaveComesInOnce) {
    const auto frame = [&](std::string_view name) {
        SceneObject* object = Box(name);
        // Kept inactive while the fields are filled in, since playOnEnable acts on activation and
        // would otherwise run with the defaults.
        object->SetActive(false);
        object->AddComponent<engine::CanvasGroup>();
        auto* animator = object->AddComponent<WindowFrameAnimator>();
        // Both windows use this name, and by it the second one is known as a frame that is there
        // already.
        animator->frameName = "bar";
        animator->mode = WindowFrameAnimationMode::MoveFadeIn;
        animator->playOnEnable = true;
        animator->moveOffset = {100, 0};
        animator->animationCurve = engine::Curve::Linear(0, 0, 1, 1);
        return object;
    };
    const auto place = [](const SceneObject* object) { return engine::RectOf(object)->AnchoredPosition().x; };
    SceneObject *first = frame("first"), *second = frame("second");
    engine::Time::SetScale(0);  // windows come in while the game stands still, too
    first->SetActive(true);
    // The start pose is set inside SetActive, so the frame isn't seen in its final place first.
    EXPECT_EQ(place(first), 100);
    EXPECT_EQ(first->GetComponent<engine::CanvasGroup>()->Alpha(), 0);
    // With a linear curve the offset of 100 is down to 50 at half time. The second window turns up
    // in the middle of this and goes straight to 0, without moving.
    Step(15);
    EXPECT_NEAR(place(first), 50, 1);
    second->SetActive(true);
    EXPECT_EQ(place(second), 0);
    Step(16);
    EXPECT_EQ(place(first), 0);
    // With both hidden the name is remembered for a short while: after 3 steps the frame comes
    // back in place, after 20 it moves in from 100 again.
    first->SetActive(false);
    second->SetActive(false);
    Step(3);
    first->SetActive(true);
    EXPECT_EQ(place(first), 0) << "one was there a moment ago";
    first->SetActive(false);
    Step(20);
    first->SetActive(true);
    EXPECT_EQ(place(first), 100);
}

TEST_F(FormWidgets, APartTurnsByANamedRecordAndEndsExactlyThere) {
    auto* helper = Box("wheel")->AddComponent<UIRotationHelper>();
    for (const float angle : {90.0f, 45.0f}) {
        helper->animationList.push_back(std::make_shared<WindowFrameAnimation>());
        helper->animationList.back()->name = angle == 90 ? "quarter" : "eighth";
        helper->animationList.back()->angleOffset = angle;
        helper->animationList.back()->duration = 0.2f;
    }
    // The curve ends at 0.5 on purpose. Under way the angle goes from 10 to at most 10 + 0.5 * 90
    // = 55, yet it must end at 10 + 90 = 100, so the last step can't come from the curve.
    helper->rotationCurve = engine::Curve::Linear(0, 0, 1, 0.5f);
    helper->GetTransform()->SetLocalEuler({0, 0, 10});
    helper->PlayAnim("quarter");
    Step(4);
    // Ignored while the quarter turn runs; otherwise the wheel would not end at 100.
    helper->PlayAnim("eighth");  // one is running
    const float halfWay = helper->GetTransform()->LocalEuler().z;
    EXPECT_TRUE(halfWay > 20 && halfWay < 55) << halfWay;
    Step(6);
    EXPECT_NEAR(helper->GetTransform()->LocalEuler().z, 100, 0.01f);
}

TEST_F(FormWidgets, AFormAppearsAsItsRowSays) {
    Run("form = {CallBackShow = function(self) log = log .. 'show ' end, CallBackHide = function() log = log "
        ".. 'hide ' end,"
        "OnDestory = function() log = log .. 'end ' end}");
    // The form is given a pointer to this row, so each change of appearWay below counts from the
    // next Show, and the row has to outlive the form's use of it.
    VoskStaticDataUIEle row;
    row.sortOrder = 7;
    row.appearTime = 0.1f;
    SceneObject* object = Box("form");
    auto* form = object->AddComponent<BaseUIForm>();
    form->staticData = &row;
    form->LuaController =
        TarnGame::LuaManager::Instance()->GetState()->Globals().Get<engine::script::Table>("form");
    form->Init();
    engine::Time::SetScale(0);  // it appears while the game stands still, too
    for (const int way : {0, 2, 3, 9}) {
        row.appearWay = way;
        // A 0 leaves the order to the row, which says 7; with 5 the order becomes 15.
        form->Show(way == 0 ? 0 : 5);
        Step(5);
        EXPECT_TRUE(form->IsShowCanvas()) << way;
        EXPECT_EQ(form->GetLayerOrder(), way == 0 ? 7 : 15);
        EXPECT_EQ(Log(), way == 0 ? "" : "show ") << "the first time is silent";
        if (way == 3) {
            EXPECT_NEAR(object->GetTransform()->LocalPosition().y, -20, 1e-3f);
        }
        // The object is inactive as soon as Hide returns, whichever way it appeared.
        form->Hide();
        EXPECT_FALSE(object->IsActive());
        Step(5);
        EXPECT_FALSE(form->IsShowCanvas()) << way;
        EXPECT_EQ(Log(), "hide ");
    }
    row.appearWay = 2;
    // No frame passes between the two calls, so the first is still unfinished when the second
    // comes. The later call has to win, here and in the reverse order below.
    form->Show(0);
    form->Hide();
    Step(5);
    EXPECT_FALSE(object->IsActive()) << "hidden before it was there";
    form->Hide();
    form->Show(0);
    Step(5);
    EXPECT_TRUE(object->IsActive()) << "shown again before it was gone";
    form->Hide();
    Log();
    row.appearWay = 1;
    form->Show(0);
    Step(5);
    EXPECT_FALSE(object->IsActive()) << "there is no such way";
    // The script was told of the show even though nothing appeared. Close(true) then adds
    // OnDestory without a hide before it.
    form->Close(true);
    EXPECT_EQ(Log(), "show end ");
}

TEST_F(FormWidgets, ARelationLineRunsStraightForksAndJoins) {
    const auto prefab = Corvel::AssetFileLoader::Load("Assets/GameRoot/UI/Relations.prefab");
    // Loading takes frames, and Asset may be used only once it is completed.
    ASSERT_TRUE(FramesUntil([&] { return prefab->IsCompleted(); }));
    SceneObject* view = prefab->Asset<engine::Template>()->Instantiate(panel);
    auto* creator = view->GetComponent<UIViewNpcRelationLineCreator>();
    Give("creator", creator);
    // Logs layer and place, then + and - for the two lines the script is handed. A node with one
    // npc uses place 0, one with two uses 1 and 2. The first row's stories 7 and 8 give 00+-; the
    // second row splits its two stories between its npcs, 11+ and 12-.
    Run(R"(function Fill(self, node, layer, place, line, other)
               log = log .. layer .. place .. (line and "+" or "") .. (other and "-" or "") .. " "
           end
           creator:CreateView(1, {}, Fill))");
    EXPECT_EQ(Log(), "00+- 11+ 12- 20 ");
    // Euler angles may come back as 330, which the remainder turns into -30; rounding first takes
    // off the small float error.
    const auto angle = [&](size_t line) {
        return std::remainder(std::round(creator->lineNodes[line]->GetTransform()->LocalEuler().z), 360);
    };
    // The layers hold 1, 2 and 1 npcs: two lines fork from the first and two join at the last,
    // which makes four.
    ASSERT_EQ(creator->lineNodes.size(), 4u);
    EXPECT_EQ(angle(0), 30);
    EXPECT_EQ(angle(1), -30);
    EXPECT_EQ(angle(2), -30);
    EXPECT_EQ(angle(3), 30);
    EXPECT_EQ(engine::RectOf(creator->lineNodes[0]->Find("Line"))->Size().x, 150);

    // Two layers, of which the second one's node names a layer that isn't there.
    const LogLines log;
    Run("creator:CreateView(2, {}, Fill)");
    EXPECT_EQ(Log(), "00+ ");
    EXPECT_NE(log.lines.back().find("do not find layer for :8"), std::string::npos);
    EXPECT_EQ(angle(0), 0);
    EXPECT_EQ(creator->lineNodes[0]->name, "01");
    EXPECT_EQ(engine::RectOf(creator->lineNodes[0]->Find("Line"))->Size().x, 110);
    EXPECT_FALSE(creator->npcLayers[2]->IsActive());
    EXPECT_FALSE(creator->lineNodes[1]->IsActive());
}

TEST_F(FormWidgets, AScriptMayFailOrBeginAnewWhileItFillsChildren) {
    const auto prefab = Corvel::AssetFileLoader::Load("Assets/GameRoot/UI/Node.prefab");
    ASSERT_TRUE(FramesUntil([&] { return prefab->IsCompleted(); }));
    auto* creator = Box("children")->AddComponent<UIViewChildCreator>();
    creator->childPrefab = prefab->Asset<engine::Template>();
    Give("creator", creator);
    const LogLines log;
    // The error at index 0 is logged and filling goes on. Index 1 then asks for 2 children from
    // inside the callback: that inner run logs 0 and 1, and the outer one stops, so its 2, 3 and 4
    // don't appear. The flag again is set before the inner call, or it would repeat without end.
    Run(R"(function Fill(self, child, index)
               log = log .. index .. " "
               if index == 0 then error("no such hero") end
               if index == 1 and not again then again = true creator:CreateViewChild(2, {}, Fill) end
           end
           creator:CreateViewChild(5, {}, Fill))");
    EXPECT_EQ(Log(), "0 1 0 1 ");
    EXPECT_EQ(creator->Owner()->Children().size(), 2u);
    EXPECT_NE(log.lines.front().find("no such hero"), std::string::npos);
    // Counts are kept within 0 and 1000: a million gives 1000 children, and -1 removes them all.
    Run("creator:CreateViewChild(1000000, {}, function() end)");
    EXPECT_EQ(creator->Owner()->Children().size(), 1000u);
    Run("creator:CreateViewChild(-1, {}, Fill)");
    EXPECT_TRUE(creator->Owner()->Children().empty());
}

TEST_F(FormWidgets, ABarFillsWhileItsMarkerTurns) {
    auto* bar = Box("bar")->AddComponent<ProGressBar>();
    bar->bar1 = Part<engine::Image>("picture");
    bar->header = engine::RectOf(Box("header"));
    bar->ProgressMoto(0.25f, 2, 0);
    Step(62);
    EXPECT_NEAR(bar->bar1->FillAmount(), 0.25f, 1e-4f);
    // The marker turns backwards with the filling: 0.25 is a quarter turn, -90 or 270, and 0.5 is
    // half a turn. The remainder and the abs accept either way of writing the same angle.
    EXPECT_NEAR(std::remainder(bar->header->LocalEuler().z - 270, 360), 0, 5);
    bar->ProgressSetTo(0.5f, 0);
    EXPECT_NEAR(std::abs(bar->header->LocalEuler().z), 180, 1e-2f);
}

TEST_F(FormWidgets, AnElementIsLiftedAboveAMaskAndPutBack) {
    auto* plain = Box("plain")->AddComponent<CanvasOrderController>();
    SceneObject* mask = Box("mask");
    auto* over = mask->AddComponent<engine::Canvas>();
    over->SetOverrideSorting(true);
    over->SetSortingOrder(40);
    plain->OverMaskOrder(*mask);
    // 15 above the mask's 40.
    EXPECT_EQ(plain->GetComponent<engine::Canvas>()->SortingOrder(), 55);
    Step();
    plain->TurnOrderBack();
    // The lift's Canvas is removed altogether, not just given its old order.
    EXPECT_FALSE(plain->GetComponent<engine::Canvas>());
}

// A canvas of a part has an order of its own only if it says so.
TEST_F(FormWidgets, EffectsOfAPartAreDrawnInFrontOfItsWindow) {
    SceneObject* form = Box("form");
    auto* canvas = form->AddComponent<engine::Canvas>();
    canvas->SetOverrideSorting(true);
    canvas->SetSortingOrder(40);
    SceneObject* part = SceneObject::Create("part", form);
    auto* effect = SceneObject::Create("effect", part)->AddComponent<engine::MeshRenderer>();
    // The part's own canvas doesn't override sorting, so the window's 40 counts and the effect
    // gets 40 + 1.
    TarnGame::UIEffectHelper::SetParticleLayer(part->AddComponent<engine::Canvas>(), effect->Owner());
    EXPECT_EQ(effect->sortingOrder, 41);
}

TEST_F(FormWidgets, AWindowThatIsAnEventLoadsItsTemplateOnce) {
    engine::SceneObject::Create("assets")->AddComponent<AssetCenter>();
    windows->CanvasRoot()->Owner()->name = "GameUICanvas";
    const auto opened = std::make_shared<LuaWindow>("BWindow");
    // Closing and opening again before the template has arrived must not lose the window.
    opened->Open();
    opened->Close();
    opened->Open();
    ASSERT_TRUE(FramesUntil([&] { return opened->PlaneObject(); }));
    EXPECT_EQ(opened->PlaneObject()->Parent(), windows->CanvasRoot()->Owner());
    opened->Close();
    EXPECT_FALSE(opened->PlaneObject()->IsActive());
    // The first window is closed, but its inactive object still holds the name. The twin counts as
    // open and yet gets no object.
    const auto twin = std::make_shared<LuaWindow>("BWindow");
    twin->Open();
    Step(30);
    EXPECT_TRUE(twin->IsOpen());
    EXPECT_FALSE(twin->PlaneObject()) << "there is one of that name";
}

// Describe makes value readable as a field, which lets Convert2RD turn four Points into a series
// of four values.
struct Point {
    static void Describe(engine::TypeBuilder<Point>& type) { type.Fields<&Point::value>(); }
    float value;
};

TEST(RadarMap, EachTypeDrawsItsOwnMesh) {
    const auto draw = [](RadarType type, const RadarBaseData& data) {
        engine::UiMesh mesh;
        BaseRadarFactory::Create(type)->DrawRadar(mesh, {0, 0, 200, 200}, &data);
        return mesh;
    };
    RadarBaseData data;
    data.Base = data.ShowAsixMesh = false;
    data.LineColors = data.MumLayerColors = {{1, 0, 0, 1}, {0, 1, 0, 1}};
    data.LayerColors.assign(5, {0, 0, 1, 1});
    data.Adddata(RadarDataProxy::Convert2RD(std::vector<Point>{{1}, {1}, {1}, {1}}));
    // Counted in quads of four vertices, for one series of four values: Base takes 4 + 3 = 7
    // quads, 28 vertices, and Type6 takes 4 * (1 + 8) = 36 quads, 144 vertices.
    const std::pair<RadarType, int> quads[] = {{RadarType::Base, 4 + 3},       {RadarType::Type1, 5 * 7 + 7},
                                               {RadarType::Type2, 3 + 2},      {RadarType::Type3, 4 + 4 + 3},
                                               {RadarType::Type4, 7},          {RadarType::Type5, 7},
                                               {RadarType::Type6, 4 * (1 + 8)}};
    for (const auto& [type, count] : quads) {
        EXPECT_EQ(draw(type, data).VertexCount(), count * 4) << static_cast<int>(type);
    }
    const engine::UiMesh lines = draw(RadarType::Base, data);
    // Vertices 0 and 3 lie on the two sides of the line, so their middle is the corner itself,
    // whatever the width. A value of 1 lies 80 out along x.
    const Vec3 corner = (lines.Vertex(0).position + lines.Vertex(3).position) / 2.0f;
    EXPECT_NEAR(corner.x, 80, 1e-3f);
    EXPECT_NEAR(corner.y, 0, 1e-3f);

    data.LineWidth = 0.1f;
    const auto factory = BaseRadarFactory::Create(RadarType::Base);
    // The width of 0.1 in the data is below this least width, so the line is drawn 1.5 wide.
    factory->leastLineWidth = 1.5f;
    engine::UiMesh visible;
    factory->DrawRadar(visible, {0, 0, 200, 200}, &data);
    EXPECT_NEAR(engine::Distance(visible.Vertex(0).position, visible.Vertex(3).position), 1.5f, 1e-3f);

    // A further series of petals that has more values than the one before it.
    data.Adddata(RadarData({0.5f, 0.5f, 0.5f, 0.5f, 0.5f}));
    // Each series counts its own values: 4 * 9 + 5 * 14 = 106 quads, 424 vertices.
    EXPECT_EQ(draw(RadarType::Type6, data).VertexCount(), (4 * 9 + 5 * 14) * 4);
    data.ItemCount = 0;
    EXPECT_EQ(draw(RadarType::Base, data).VertexCount(), 0);
}

}  // namespace
