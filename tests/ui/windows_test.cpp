/*
 * Checks in which order windows open, hide, come back and go, and what their scripts are told
 * meanwhile. Requests go either to `windows`, which keeps track of full-screen windows and
 * pop-ups, or straight to `module`, which opens and closes single windows without asking it.
 * Several tests do the latter on purpose, to see that the manager notices. Others set Lua hooks
 * that make new requests while a window is still in the middle of an event. Part of the work is
 * put off to later frames, so the number of steps before a check matters.
 */
#include "../data/table_fixture.h"
#include "data/env_var.h"
#include "engine/ui/input_field.h"
#include "engine/ui/selectable.h"
#include "ui/widgets/window_parts.h"
#include "ui/window/ui_controller_plus.h"
#include "window_stage.h"

namespace {

class WindowsTest : public WindowStage {};

TEST_F(WindowsTest, AWindowIsOpenedClosedAndOpenedAgainWithItsScript) {
    windows->OpenWindow(true, "AWindow", {1, "x"});
    EXPECT_EQ(Log(), "AWindow.Init AWindow.Open1,x ");
    windows->CloseWindow(true, "AWindow", 0);
    windows->OpenWindow(true, "AWindow", {7});
    // There is neither a Disable nor a second Init: the window was told of its closing and of the
    // new argument, but it never left the screen.
    EXPECT_EQ(Log(), "AWindow.Close AWindow.Open7 ") << "opened again in the same frame, it stays";
    Step(3);
    EXPECT_TRUE(windows->IsOpen("AWindow"));
    windows->CloseWindow(true, "AWindow", 0);
    // A close through the manager takes effect in a later frame, even with a delay of 0.
    EXPECT_TRUE(windows->IsOpen("AWindow"));
    Step(2);
    EXPECT_FALSE(windows->IsOpen("AWindow"));
    EXPECT_EQ(Log(), "AWindow.Disable AWindow.Close ");
    // Its row says AlwaysExist, so closing hides it but keeps it loaded.
    EXPECT_TRUE(windows->IsLoad("AWindow"));

    const LogLines log;
    EXPECT_FALSE(windows->OpenWindow(true, "Foo"));
    // The expected text has 33 characters. Comparing 34 also shows that nothing follows the name.
    EXPECT_EQ(log.lines.front().substr(0, 34), "windowTemplateName not found: Foo");
    windows->OpenWindow(true, "AWindow", {1, 2, 3, 4, 5, 6, 7, 8, 9});
    EXPECT_EQ(Log(), "") << "too many arguments";
}

TEST_F(WindowsTest, HowLongAClosedWindowLivesStandsInItsRow) {
    module->OpenWindow(true, "CWindow");
    module->CloseWindow(true, "CWindow");
    // The module closes within the call, without a frame in between, and since the row says Never
    // the window is uninitialised at once.
    EXPECT_EQ(Log(), "CWindow.Init CWindow.Open CWindow.Disable CWindow.Close CWindow.Uninit ");
    EXPECT_FALSE(windows->IsLoad("CWindow"));
    module->OpenWindow(true, "DelayWindow");
    Step();
    module->CloseWindow(true, "DelayWindow");
    const auto waits = [&](float seconds) {
        // A quarter is exact in binary, so 5 seconds are 20 frames and 5.25 are 21. What has been
        // closed for too long is collected when a scene is unloaded, so that is reported after the
        // wait.
        for (float time = 0; time < seconds; time += 0.25f) engine::RunFrame(0.25);
        windows->OnSceneUnloaded();
    };
    waits(5);
    EXPECT_TRUE(windows->IsLoad("DelayWindow"));
    // Opening it again calls off its end: after 1 more second, 6 since it was first closed, it is
    // still there. The second wait is one frame longer than the first, which was just not long
    // enough.
    module->OpenWindow(true, "DelayWindow");
    waits(1);
    EXPECT_TRUE(windows->IsOpen("DelayWindow"));
    module->CloseWindow(true, "DelayWindow");
    waits(5.25f);
    EXPECT_FALSE(windows->IsLoad("DelayWindow"));
}

TEST_F(WindowsTest, FullScreenWindowsTakeTurns) {
    windows->Show("AWindow");
    // ShowNext parks the window before it, to come back later, while Show replaces it.
    windows->ShowNext("BWindow");
    Step(2);
    EXPECT_EQ(InSight(), "BWindow ");
    windows->ShowNext("CWindow");  // one is parked at a time
    Step(2);
    EXPECT_FALSE(windows->IsOpen("AWindow"));
    // BWindow returns because CWindow had parked it. AWindow had to make room and is closed for
    // good.
    windows->CloseCurrent();
    Step(2);
    EXPECT_EQ(InSight(), "BWindow ");
    windows->ShowDeadWindow();
    windows->Show("AWindow");
    Step(2);
    EXPECT_EQ(InSight(), "ResurgenceWindow ") << "it covers whatever opens";
    windows->HideDeadWindow();
    Step(2);
    EXPECT_EQ(InSight(), "AWindow ");
    // During play the main window takes the place of the last full-screen window; otherwise the
    // screen stays empty, as other tests show.
    GameStateManager::Instance()->IsGamePlayState = true;
    windows->Hide();
    Step(2);
    EXPECT_EQ(InSight(), "MainWindowX ");
    // While disconnected, a request to show a window changes nothing.
    windows->isdisconnect = true;
    windows->Show("AWindow");
    Step(2);
    EXPECT_EQ(InSight(), "MainWindowX ");
}

TEST_F(WindowsTest, PopUpsStackOrStandSideBySide) {
    // Copies are named after their template and a number, Tip0 to Tip2 here. Those below the top
    // one are hidden but wait for their turn.
    for (int i = 0; i < 3; ++i) windows->Present("Tip", {i});
    Step();
    EXPECT_EQ(InSight(), "Tip2 ");
    windows->Dismiss();
    Step(2);
    EXPECT_EQ(InSight(), "Tip1 ");
    EXPECT_FALSE(windows->IsLoad("Tip2"));
    // These stand beside the others instead of covering them, so Tip1 stays in sight and the
    // copies have numbers of their own.
    windows->PresentInclusive("Hint");
    windows->PresentInclusive("Hint");
    EXPECT_EQ(InSight(), "Tip1 Hint0 Hint1 ");
    windows->Present("Foo");
    windows->PresentInclusive("Foo");
    Step();
    EXPECT_EQ(InSight(), "Tip1 Hint0 Hint1 ") << "what there isn't leaves no trace";
    windows->Present("Broken");
    windows->Present("Tip");  // nobody waits for what can't be loaded
    Step();
    // The number of the dismissed Tip2 isn't given out again while others are still waiting.
    EXPECT_TRUE(IsInSight("Tip3"));
    windows->HideAll();
    Step(2);
    EXPECT_EQ(InSight(), "");
    EXPECT_FALSE(windows->HasPoping());
}

TEST_F(WindowsTest, AWindowThatFailsLeavesTheOthersAloneAndCanBeClosed) {
    const LogLines log;
    // One round takes CWindow through all six events: it opens, is parked behind AWindow, comes
    // back and is unloaded by Hide. As it doesn't stay loaded, the next round begins with Init
    // again.
    for (const char* hook : {"Init", "Open", "Close", "Enable", "Disable", "Uninit"}) {
        Run("hooks['CWindow." + std::string(hook) + "'] = function() error 'oh' end");
        windows->Show("CWindow");
        windows->ShowNext("AWindow");
        Step(2);
        EXPECT_EQ(InSight(), "AWindow ") << hook;
        windows->CloseCurrent();
        Step(2);
        EXPECT_EQ(InSight(), "CWindow ") << hook;
        windows->Hide();
        Step(2);
        EXPECT_EQ(InSight(), "") << hook;
        EXPECT_FALSE(windows->IsLoad("CWindow")) << hook;
        Run("hooks = {}");
    }
    const auto isFailure = [](const std::string& line) { return line.find("oh") != std::string::npos; };
    // There may be more than six errors, since a window is enabled and disabled more than once in
    // a round.
    EXPECT_GE(std::count_if(log.lines.begin(), log.lines.end(), isFailure), 6);
}

TEST_F(WindowsTest, AWindowLoadedAnewStartsAfresh) {
    module->OpenWindow(true, "AWindow", {3});
    // A Ref, unlike a plain pointer, shows that the old controller is gone after the reload.
    const engine::Ref<Corvel::UI::UIController> before = module->GetUIBase("AWindow");
    bool isDone = false;
    module->ReloadWindow("AWindow", [&] { isDone = true; });
    Step(2);
    EXPECT_TRUE(isDone);
    EXPECT_FALSE(before);
    // The new window is opened with the arguments of the old one. Uninit isn't called on this way,
    // unlike in DestroyWindow below.
    EXPECT_EQ(Log(), "AWindow.Init AWindow.Open3 AWindow.Disable AWindow.Close AWindow.Init AWindow.Open3 ");
    EXPECT_EQ(InSight(), "AWindow ");
    module->CloseWindow(true, "AWindow");
    module->LoadWindow("BWindow", false);
    module->OpenWindow(true, "BWindow", {4});
    Log();
    // AWindow is closed by now and gets just its Init, while BWindow is open and is opened again
    // with its 4.
    for (const char* name : {"AWindow", "BWindow"}) module->ReloadWindow(name);
    Step(2);
    EXPECT_EQ(Log(), "AWindow.Init BWindow.Disable BWindow.Close BWindow.Init BWindow.Open4 ")
        << "each as it was";
    module->DestroyWindow("BWindow");
    EXPECT_EQ(Log(), "BWindow.Disable BWindow.Close BWindow.Uninit ");
}

TEST_F(WindowsTest, AWindowThatGoesMayAskForItself) {
    GameStateManager::Instance()->IsGamePlayState = true;
    windows->ShowMain();
    // Runs one case: while `act` closes or reloads AWindow, its script makes `wish` from within
    // `event`. The actions are plain function pointers, so their lambdas can't capture and get the
    // module as an argument.
    const auto play = [&](const char* event, const std::string& wish, void (*act)(Corvel::UI::UIModule&)) {
        windows->Show("AWindow");
        windows->ShowNext("BWindow");  // it was hidden once
        windows->Show("AWindow");
        Step(2);
        // {0} becomes the event and {1} the call, for instance OpenWindow(true, 'AWindow') within
        // AWindow.Close.
        Run(engine::Format("hooks['AWindow.{0}'] = function(self) Corvel.UI.UIModule.Instance:{1} end", event,
                           wish));
        act(*module);
        // The hook is taken away as soon as `act` returns. What still happens in the next frames
        // doesn't make the wish again.
        Run("hooks = {}");
        Step(3);
        return InSight();
    };
    const auto reload = [](Corvel::UI::UIModule& all) { all.ReloadWindow("AWindow"); };
    const auto close = [](Corvel::UI::UIModule& all) { all.CloseWindow(true, "AWindow"); };
    const char *open = "OpenWindow(true, 'AWindow')", *end = "CloseWindow(true, 'AWindow')";
    EXPECT_EQ(play("Close", open, reload), "AWindow ");
    // Closing itself during a reload wins over the reload, and then the main window has to fill
    // the gap.
    EXPECT_EQ(play("Close", end, reload), "MainWindowX ") << "the player has a window in every case";
    EXPECT_EQ(play("Close", open, close), "AWindow ");
    EXPECT_EQ(play("Disable", open, close), "AWindow ");
}

TEST_F(WindowsTest, ACopyIsClosedByItsButtonWhoeverHasOpenedIt) {
    const auto close = [&](const char* copy) {
        engine::SceneObject* ok = module->GetUIBase(copy)->Owner()->Find("ok");
        // The button names the template, not the copy it sits on. The copy must close all the
        // same, and no other window with it.
        ok->AddComponent<UIButtonClose>()->mCloseWindowName = "AWindow";
        // The new component gets a frame to attach itself to the button before the click.
        Step();
        ok->GetComponent<engine::Button>()->Click();
        Step(2);
    };
    module->OpenDynamicWindow("AWindow", "Mine");
    // The second pop-up covers the first, but not "Mine", which was opened through the module and
    // isn't part of the stack.
    for (int i = 0; i < 2; ++i) windows->Present("AWindow");
    EXPECT_EQ(InSight(), "Mine AWindow1 ");
    close("AWindow1");
    EXPECT_EQ(InSight(), "Mine AWindow0 ");
    close("Mine");
    EXPECT_EQ(InSight(), "AWindow0 ");
}

TEST_F(WindowsTest, WindowsOfAWindowHideAndCloseWithIt) {
    // BWindow now belongs to AWindow. It is parked, brought back and closed together with it,
    // without being named in any of the requests below.
    Run("hooks['AWindow.Open'] = function(self) self.Controller:OpenSubWindow 'BWindow' end");
    windows->Show("AWindow");
    Step();
    EXPECT_EQ(InSight(), "AWindow BWindow ");
    windows->ShowNext("DelayWindow");
    Step(2);
    EXPECT_EQ(InSight(), "DelayWindow ");
    windows->CloseCurrent();
    Step(2);
    EXPECT_EQ(InSight(), "AWindow BWindow ");
    windows->Hide();
    Step(2);
    EXPECT_EQ(InSight(), "");
    Log();
    // Loads the windows whose row says PreloadAlways without opening them, so Init is all that
    // their scripts hear.
    windows->WarmUp();
    Step(2);
    EXPECT_TRUE(windows->IsLoad("Loaded"));
    EXPECT_FALSE(windows->IsOpen("Loaded"));
    EXPECT_EQ(Log(), "Loaded.Init ") << "nobody has opened it";
}

TEST_F(WindowsTest, AWindowOfAWindowMayCloseOrOpenIt) {
    // BWindow closes its owner while the owner is still in its own Open, so the owner's closing
    // overlaps with the opening of its part.
    Run("hooks['AWindow.Open'] = function(self) self.Controller:OpenSubWindow 'BWindow' end "
        "hooks['BWindow.Open'] = function() Corvel.UI.UIModule.Instance:CloseWindow(true, 'AWindow') end");
    module->OpenWindow(true, "AWindow");
    Step(2);
    EXPECT_EQ(InSight(), "") << "it doesn't stay behind";
    Run("hooks = {}");
    module->OpenWindow(true, "AWindow");
    const auto find = [&](const char* name) { return engine::As<UIControllerPlus>(module->GetUIBase(name)); };
    // The two windows now ask for each other. The circle must neither run for ever nor leave both
    // open.
    find("AWindow")->OpenSubWindow("BWindow");
    find("BWindow")->OpenSubWindow("AWindow");
    Step(2);
    EXPECT_EQ(InSight(), "AWindow ");
    find("AWindow")->OpenSubWindow("BWindow");
    find("AWindow")->CloseSubWindow("BWindow");
    find("AWindow")->OpenSubWindow("BWindow");
    Step(2);
    EXPECT_EQ(InSight(), "AWindow BWindow ") << "closed and opened again in the same frame, it stays";
    // No frame is run after this, so the windows of AWindow have to go within the call itself.
    module->DestroyWindow("AWindow");
    EXPECT_EQ(InSight(), "") << "it takes its own windows along";
}

TEST_F(WindowsTest, AWindowComesBackHoweverItWent) {
    windows->Present("Tip");
    // The object is destroyed behind the manager's back. Dismiss has to cope with an entry that no
    // longer has a window, and the next pop-up gets number 0 again.
    module->GetUIBase("Tip0")->Owner()->DestroyNow();
    windows->Dismiss();
    windows->Present("Tip");
    Step(2);
    EXPECT_EQ(InSight(), "Tip0 ");
    Log();
    module->OpenWindow(true, "Tip");  // so far it was only there to be copied
    EXPECT_EQ(Log(), "Tip.Init Tip.Open ");
    // Hiding the template's own window must leave the copies made from it alone.
    module->_GetUIState("Tip")->ForceHide(true);
    EXPECT_EQ(InSight(), "Tip0 ");
    // This copy bears the name of its template, so a later request for "Hint" must not take its
    // remains for the real window.
    module->OpenDynamicWindow("Hint", "Hint");
    EXPECT_TRUE(IsInSight("Hint"));
    module->DestroyWindow("Hint");  // its object waits for the next collection
    Log();
    module->OpenWindow(true, "Hint");
    EXPECT_EQ(Log(), "Hint.Init Hint.Open ") << "nothing is left of its former life";
    module->OpenWindow(true, "Loaded");
    // A window that is already open when the others are loaded ahead stays open.
    windows->WarmUp();
    Step(2);
    EXPECT_TRUE(windows->IsOpen("Loaded"));
}

TEST_F(WindowsTest, TheMainWindowComesBackToWhoeverTookItForAnOrdinaryOne) {
    GameStateManager::Instance()->IsGamePlayState = true;
    windows->ShowMain();
    // ShowMain has to bring the main window back in three cases: after it was closed by name,
    // while it is shown as an ordinary window, and after another window has replaced it as such.
    const auto expectMain = [&] {
        windows->ShowMain();
        Step(2);
        EXPECT_EQ(InSight(), "MainWindowX ");
    };
    windows->CloseWindow(true, "MainWindowX", 0);
    Step(2);
    expectMain();
    windows->Show("MainWindowX");
    expectMain();
    windows->Show("MainWindowX");
    windows->Show("AWindow");
    Step(2);
    expectMain();
}

TEST_F(WindowsTest, ThePlayerIsNeverLeftWithoutAWindow) {
    GameStateManager::Instance()->IsGamePlayState = true;
    windows->ShowMain();
    // "Broken" fails only when it is loaded, "Unknown" has no row at all. In both cases the main
    // window must return and no full-screen window may be left on record.
    for (const char* name : {"Broken", "Unknown"}) {
        windows->Show(name);
        Step(4);
        EXPECT_EQ(InSight(), "MainWindowX ") << name;
        EXPECT_FALSE(windows->HasFullWindow()) << name;
    }
    windows->Show("AWindow");
    windows->ShowNext("BWindow");
    Step(2);
    // The window on top is closed by name instead of with CloseCurrent, and the parked one must
    // come back nevertheless.
    windows->CloseWindow(true, "BWindow", 0);
    Step(3);
    EXPECT_EQ(InSight(), "AWindow ");
    module->CloseWindow(true, "AWindow");
    Step(3);
    EXPECT_EQ(InSight(), "MainWindowX ");
    windows->Show("AWindow");
    windows->ShowNext("BWindow");
    // AWindow is gone before its turn comes, so closing BWindow leads to the main window instead
    // of to nothing.
    module->CloseWindow(true, "AWindow");  // while it is parked
    windows->CloseCurrent();
    Step(3);
    EXPECT_EQ(InSight(), "MainWindowX ");
    windows->ShowDeadWindow();
    // Closed without the manager, which must not believe afterwards that this window still covers
    // everything.
    module->CloseWindow(true, "ResurgenceWindow");
    Step(3);
    EXPECT_EQ(InSight(), "MainWindowX ");
    windows->ShowDeadWindow();
    Step(2);
    EXPECT_EQ(InSight(), "ResurgenceWindow ") << "he may fall again";
    windows->HideDeadWindow();
    windows->Present("Tip");
    for (const char* name : {"Hint", "Broken"}) {
        windows->Present(name);
        // The number counts on across templates, so Hint above Tip0 is Hint1. In the round with
        // "Broken" there is no such window, and Tip0 must come back because the one above it
        // failed to load.
        module->CloseWindow(true, "Hint1");
        Step(3);
        EXPECT_EQ(InSight(), "MainWindowX Tip0 ") << name;
    }
}

TEST_F(WindowsTest, GroupsOfWindowsHavePlacesOnTheCanvas) {
    // The first call makes the group, later ones with the same name find it again. With false as
    // the second argument no group is made and the canvas root itself is returned.
    engine::Transform* group = windows->GetRootTransform("Names", true, 20);
    EXPECT_EQ(group->Owner()->Parent(), windows->CanvasRoot()->Owner());
    EXPECT_EQ(group->Owner()->Layer(), 20);
    EXPECT_EQ(windows->GetRootTransform("Names", true, 20), group);
    EXPECT_EQ(windows->GetRootTransform("Others", false, 20), windows->CanvasRoot());

    // From here on the table canvasRoot is asked: "Top" has a row and gets a canvas of its own at
    // its distance of 300, while a name without a row falls back to the canvas root.
    StaticDataManager::Instance()->DataCenter()->envVar->isEnableMultipleCanvasRoot = true;
    const engine::Transform* top = windows->GetRootTransform("Top", true, 5);
    ASSERT_TRUE(top->GetComponent<engine::Canvas>());
    EXPECT_EQ(top->GetComponent<engine::Canvas>()->WorldCamera(), windows->UICamera());
    EXPECT_EQ(top->GetComponent<engine::Canvas>()->PlaneDistance(), 300);
    EXPECT_EQ(windows->GetRootTransform("Unknown", true, 5), windows->CanvasRoot());
    windows->Show("AWindow");
    Step();
    EXPECT_EQ(InSight(), "AWindow ");
}

// A window may open others or close itself while it opens.
TEST_F(WindowsTest, TheLastRequestCountsAlsoFromWithinAWindow) {
    GameStateManager::Instance()->IsGamePlayState = true;
    windows->ShowMain();
    // The main window is disabled because AWindow takes its place, and at that moment it asks for
    // BWindow. This is the later request, so it wins. The hook clears all hooks first and thus
    // runs once.
    Run("hooks['MainWindowX.Disable'] = function() hooks = {} UIManager.Instance:Show 'BWindow' end");
    windows->Show("AWindow");
    Step(2);
    EXPECT_EQ(InSight(), "BWindow ");
    // Without play and without the main window, the screen may be empty, which the cases below
    // expect.
    GameStateManager::Instance()->IsGamePlayState = false;
    windows->CloseMain();
    Run("hooks['AWindow.Open'] = function() UIManager.Instance:Show 'BWindow' end");
    windows->Show("AWindow");
    Step(2);
    EXPECT_EQ(InSight(), "BWindow ");
    Run("hooks['AWindow.Open'] = function() UIManager.Instance:CloseCurrent() end");
    windows->Show("AWindow");
    Step(2);
    EXPECT_EQ(InSight(), "");
    Run("hooks['Tip.Open'] = function() UIManager.Instance:Dismiss() end");
    windows->Present("Tip");
    Step(2);
    EXPECT_EQ(InSight(), "");
    // The window is opened again in the middle of its own removal. The hooks are cleared
    // afterwards, so that the next removal doesn't bring it back too.
    Run("hooks['CWindow.Uninit'] = function() Corvel.UI.UIModule.Instance:OpenWindow(true, 'CWindow') hooks "
        "= {} end");
    module->OpenWindow(true, "CWindow");
    module->CloseWindow(true, "CWindow");
    Step();
    EXPECT_EQ(InSight(), "CWindow ");
}

TEST_F(WindowsTest, RandomRequestsDuringEachOtherEndInOrder) {
    // The seed is fixed so that a failure can be repeated. The metatable gives one event in five a
    // hook that makes another request, which may set off further events. `depth` stops this after
    // four levels, and the pcall makes sure it is counted down again even if a request fails.
    Run(R"(
        math.randomseed(7)
        local windows, full, pops = UIManager.Instance, {"AWindow", "BWindow", "CWindow", "DelayWindow"}, {"Tip", "Hint"}
        local function Any(list) return list[math.random(#list)] end
        local requests = {
            function() windows:Show(Any(full)) end, function() windows:ShowNext(Any(full)) end,
            function() windows:CloseCurrent() end, function() windows:Hide(Any(full)) end,
            function() windows:Present(Any(pops)) end, function() windows:PresentInclusive(Any(pops)) end,
            function() windows:Dismiss() end, function() windows:Dismiss(Any(pops)) end,
            function() windows:OpenWindow(true, Any(full)) end, function() windows:CloseWindow(true, Any(full), 0) end,
            function() windows:HideAllWindows() end, function() windows:ShowDeadWindow() end,
            function() windows:HideDeadWindow() end, function() error "as scripts do" end,
        }
        local depth = 0
        function Request()
            if depth > 3 then return end
            depth = depth + 1
            pcall(Any(requests))
            depth = depth - 1
        end
        setmetatable(hooks, {__index = function() return math.random() < 0.2 and Request or nil end})
    )");
    for (int i = 0; i < 1000; ++i) {
        Run("Request()");
        // A frame follows only one request in three, so requests also pile up within a frame.
        if (i % 3 == 0) Step();
    }
    // Without the metatable the events of the clean-up make no new requests. The window that
    // covers everything is hidden first, then the rest, and those opened by name are closed by
    // name.
    Run("setmetatable(hooks, nil)");
    windows->HideDeadWindow();
    windows->HideAll();
    Step(3);
    for (const char* name : {"AWindow", "BWindow", "CWindow", "DelayWindow"})
        windows->CloseWindow(true, name, 0);
    Step(3);
    EXPECT_EQ(InSight(), "");
    for (const auto& [name, state] : module->UIWindows) {
        // Whatever the order was, no window may be stuck while loading or opening, as it would
        // block later requests.
        EXPECT_FALSE(state->IsLoading) << name;
        EXPECT_FALSE(state->UIWindow && state->UIWindow->IsOpenning()) << name;
    }
    // Ordinary requests work as on the first day, and pop-ups are numbered from 0 again.
    windows->Show("AWindow");
    windows->Present("Tip");
    Step(2);
    EXPECT_EQ(InSight(), "AWindow Tip0 ");
}

TEST_F(WindowsTest, ScriptsHearOfTheirControls) {
    // A control takes one AddClick: the second is refused with a log line, so "never" isn't
    // written. AddAttachClick adds to what is there. The globals ok, cancelButton and panel let
    // later scripts reach the controls. The input field is put on the object "ok", as that is what
    // panel stands for.
    Run(R"(
        hooks['AWindow.Init'] = function(self)
            local events, cancel = self.uiEventRegister, self.Controller:GetControl(Button, "cancel")
            events:AddClick(self.btnOk, function(button) log = log .. button.sceneObject.name .. " " end)
            events:AddClick(self.btnOk, function() log = log .. "never " end)
            events:AddAttachClick(cancel, function() log = log .. "first " end)
            events:AddAttachClick(cancel, function() log = log .. "second " end)
            ok, cancelButton, panel = self.btnOk, cancel, self.panel
            local field = panel:AddComponent(InputField)
            events:AddEditChange(field, function() log = log .. "changed " end)
            events:AddEditEnd(field, function() log = log .. "ended " end)
            events:RemoveEditChangeEvents(field)
        end)");
    const LogLines log;
    windows->OpenWindow(true, "AWindow");
    EXPECT_NE(log.lines.front().find("AddFunction id conflict, path="), std::string::npos);
    engine::RunFrame(0.5);
    Log();
    Run("ok:Click() ok:Click() Time.scale = 0");  // the second one comes too soon
    engine::RunFrame(0.3);                        // a click that stops the game's clock isn't the last one
    Run("ok:Click() cancelButton:Click() log = log .. panel.name");
    // The first click writes "ok" and the one right after it is dropped. After 0.3 seconds "ok" is
    // clicked again, then cancel writes "first second". The last "ok" is the name of the panel.
    EXPECT_EQ(Log(), "ok ok first second ok");
    auto* field = module->GetUIBase("AWindow")->Owner()->Find("ok")->GetComponent<engine::InputField>();
    field->onValueChanged("");
    field->onEndEdit("");
    // The change handler was removed again in Init, so the end of the editing is all that is
    // heard.
    EXPECT_EQ(Log(), "ended ");
    module->DestroyWindow("AWindow");
    Log();
    // Long enough after the last click, so that the silence below can't come from the limit on
    // quick clicks.
    engine::RunFrame(0.3);
    Run("ok:Click()");
    EXPECT_EQ(Log(), "") << "the window has let go of them";
}

TEST_F(WindowsTest, PeriodicUpdatesGoOnWheneverTheWindowShows) {
    Run(R"(
        hooks['AWindow.Init'] = function(self)
            function self:OnUpdate() log = log .. "update " end
            self.Controller:StartUpdate(0.1)
        end)");
    // AWindow stays loaded, so Init and StartUpdate run in the first round alone. In the second
    // the updates must resume by themselves.
    for (int opening = 0; opening < 2; ++opening) {
        windows->OpenWindow(true, "AWindow");
        Log();
        // One frame of 0.15 seconds holds one interval of 0.1, so exactly one update is due.
        engine::RunFrame(0.15);
        EXPECT_EQ(Log(), "update ") << opening;
        module->CloseWindow(true, "AWindow");
        Log();
        engine::RunFrame(0.15);
        EXPECT_EQ(Log(), "");
    }
}

TEST_F(WindowsTest, WindowsStayOffUntilNobodyWantsThemOffAnyMore) {
    engine::Component* movie = engine::SceneObject::Create("movie")->AddComponent<engine::Camera>();
    engine::SceneObject* room = engine::SceneObject::Create("room");
    const auto isOn = [this] {
        return windows->IsUIRootCanvasActiveTouch() && windows->UICamera()->IsEnabled();
    };
    // Whoever wants the windows off is remembered, not counted: the movie asks twice, and its one
    // withdrawal below is enough.
    windows->EnableGameUIRdendererAndTouchEvent(false, movie);
    windows->EnableGameUIRdendererAndTouchEvent(false, movie);
    windows->EnableGameUIRdendererAndTouchEvent(false, room);
    // A script may leave out who is asking. Such a request stands on its own and is withdrawn in
    // the same way.
    Run("UIManager.Instance:EnableGameUIRdendererAndTouchEvent(false)");
    windows->EnableGameUIRdendererAndTouchEvent(true, movie);
    EXPECT_FALSE(isOn());
    Run("UIManager.Instance:EnableGameUIRdendererAndTouchEvent(true)");
    EXPECT_FALSE(isOn());
    // The room never withdraws its request. Once it is destroyed the request no longer counts,
    // which takes a frame to be noticed.
    room->DestroyNow();
    Step();
    EXPECT_TRUE(isOn());
}

}  // namespace
