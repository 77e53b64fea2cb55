#include "ui/ui_manager.h"

#include <algorithm>

#include "camera/camera_manager.h"
#include "core/log.h"
#include "data/schema/windows.h"
#include "entity/model/main_role.h"
#include "script/lua_manager.h"
#include "start/game_state_manager.h"
#include "ui/window/ui_module.h"
#include "ui/window/ui_tables.h"
#include "world/game.h"

using Corvel::UI::UILoadState;
using Corvel::UI::UIModule;
using TarnGame::LuaManager;

const std::string UIManager::mainWindowName = "MainWindowX", UIManager::guideWindowName = "GuideWindow",
                  UIManager::tipWindowName = "TipWindow",
                  UIManager::commonPopPoolName = "CommonPopPoolWindow",
                  UIManager::deadWindowName = "ResurgenceWindow",
                  UIManager::netDisconnectName = "NetDisconnectWindow",
                  UIManager::cashResourceBarName = "CashResourceBar",
                  UIManager::cashBrigadeBar = "CashBrigadeBar",
                  UIManager::uiEffectCanvasName = "UIEffectCanvas";

void UIManager::OnSceneUnloaded() {
    UIModule::Instance()->CheckAndDestroyDelayDestroy();
}

void UIManager::Destroyed() {
    Super::Destroyed();
    // The event belongs to the UIModule class and not to this object, so a listener left there
    // would be called after the manager is gone.
    UIModule::OnGoneEvent.Remove(this, &UIManager::OnGone);
    if (const auto held = std::exchange(loader, nullptr)) held->Release();
}

// --- Single windows

UIManager::UILoadStatePtr UIManager::OpenWindow(bool needCallLuaOnOpen, Text templateName,
                                                const Arguments& args) {
    CheckOutClosingList(templateName);
    return UIModule::Instance()->OpenWindow(needCallLuaOnOpen, templateName, args);
}

UIManager::UILoadStatePtr UIManager::OpenDynamicWindow(Text templateName, Text instanceName,
                                                       const Arguments& args) {
    CheckOutClosingList(instanceName);
    return UIModule::Instance()->OpenDynamicWindow(templateName, instanceName, args);
}

void UIManager::CloseWindow(bool needCallLuaOnClose, Text templateName, float delay) {
    const uint32_t token = ++lastToken;
    // A close of this name is pending already. The first one stands, with its own delay and token.
    if (!closingWindowList.emplace(templateName, token).second) return;
    // The next one is there already, and nobody should see both.
    Corvel::UI::UIController* window = delay > 0 ? nullptr : UIModule::Instance()->GetUIBase(templateName);
    // Without a delay the window goes out of sight now, though its close waits for the next frame.
    if (window) window->HideWindowByTransforming(true);
    StartRoutine(CloseLater(needCallLuaOnClose, templateName, delay, token));
}

// A close that was called off must not do the work of a later one.
engine::Routine UIManager::CloseLater(bool needCallLuaOnClose, std::string name, float delay,
                                      uint32_t token) {
    if (delay > 0) {
        co_await engine::WaitSeconds{delay};
    } else {
        co_await engine::NextFrame{};
    }
    const auto pending = closingWindowList.find(name);
    // For example, a close with token 5 is called off and a new one gets token 6: the routine of 5
    // wakes, finds 6 and leaves the entry to the later routine.
    if (pending == closingWindowList.end() || pending->second != token) co_return;
    closingWindowList.erase(pending);
    UIModule::Instance()->CloseWindow(needCallLuaOnClose, name);
}

bool UIManager::IsLoad(Text name) const {
    return UIModule::Instance()->IsLoad(name);
}

bool UIManager::IsOpen(Text name) const {
    return UIModule::Instance()->IsOpen(name);
}

template <class F>
UIManager::UILoadStatePtr UIManager::Open(const UILoadStatePtr& standIn, F&& open) {
    const UILoadStatePtr window = open();
    bool isThere = false;
    for (UILoadStatePtr* slot : {&mainWindow, &currentWindow, &hangingWindow, &deadWindow}) {
        if (*slot != standIn) continue;
        *slot = window;
        isThere = true;
    }
    // A failed opening leaves null in a slot, but in a list the entry is taken out, so the lists
    // hold no null.
    for (std::vector<UILoadStatePtr>* list : {&popWindows, &popAlongWindows}) {
        const auto place = std::find(list->begin(), list->end(), standIn);
        if (place == list->end()) continue;
        isThere = true;
        if (window) {
            *place = window;
        } else {
            list->erase(place);
        }
    }
    if (!isThere || !window) return nullptr;
    if (standIn->HideWhenFinish) window->ForceHide(true);
    return window;
}

// --- Full-screen windows

void UIManager::SetCurrentWindow(UILoadStatePtr window) {
    currentWindow = window;
    if (window && window->HasFailed()) OnGone(*window);  // inside the call that opened it
    const VoskStaticDataUIEle* row = window ? ui_tables::FindWindow(window->TemplateName) : nullptr;
    // Above 0 asks for the resource bar, below 0 for the brigade bar, 0 for none. The bar that is
    // wanted isn't closed first, and a null window closes both.
    const int bar = row ? row->needCashBar : 0;
    if (bar <= 0) CloseWindow(true, cashResourceBarName, 0);
    if (bar >= 0) CloseWindow(true, cashBrigadeBar, 0);
    if (bar == 0) return;
    CallGuarded([] { LuaManager::CallMethod("Game.Fight", "ResetCashResourceBarStr"); });
    OpenWindow(true, bar > 0 ? cashResourceBarName : cashBrigadeBar);
}

void UIManager::Show(Text templateName, const Arguments& args) {
    if (isdisconnect || (!currentWindow && blocking)) return;
    if (HideFullWindows() && currentWindow) return;  // a script that heard of it has asked for another one
    const UILoadStatePtr standIn = UILoadState::StandIn(templateName, templateName);
    currentWindow = standIn;
    const UILoadStatePtr window = Open(standIn, [&] { return OpenWindow(true, templateName, args); });
    if (currentWindow != window) return;  // its own hooks have asked for another one
    // Nothing was opened, so the player goes back to the parked window or the main one.
    if (!window) return CloseCurrent();
    SetCurrentWindow(window);
    // Stays hidden behind the death window until HideDeadWindow shows it.
    if (deadWindow) window->ForceHide(true);
}

void UIManager::ShowNext(Text templateName, const Arguments& args) {
    if (isdisconnect) return;
    if (!currentWindow) {
        if (!blocking) Show(templateName, args);
        return;
    }
    // Only one window can be parked. With A parked and B current, a call for C closes A here and
    // then parks B, so that closing C leads back to B.
    if (hangingWindow && hangingWindow->TemplateName != deadWindowName) {
        const UILoadStatePtr parked = std::exchange(hangingWindow, nullptr);
        CloseWindow(true, parked->TemplateName, 0);
    }
    const UILoadStatePtr before = currentWindow;
    // A second window of the same template would share its name with the parked one, so the
    // current one is closed instead.
    if (before->TemplateName == templateName || hangingWindow) {
        Close(before->TemplateName, false);
    } else {
        before->ForceHide(true);
        // Hiding may run scripts that change the slot; it is parked only if it is still the
        // current one.
        if (currentWindow == before) hangingWindow = std::exchange(currentWindow, nullptr);
    }
    if (currentWindow) return;  // a script that heard of it has asked for another one
    // Takes the bars of the window before away, until the new one asks for its own.
    SetCurrentWindow(nullptr);
    const UILoadStatePtr standIn = UILoadState::StandIn(templateName, templateName);
    currentWindow = standIn;
    const UILoadStatePtr window = Open(standIn, [&] { return OpenWindow(true, templateName, args); });
    if (currentWindow != window) return;
    window ? SetCurrentWindow(window) : CloseCurrent();
}

void UIManager::EndCurrent() {
    if (!currentWindow) return;
    const UILoadStatePtr ended = currentWindow;
    CloseWindow(true, ended->TemplateName, 0);
    // With no window this also closes both cash bars.
    SetCurrentWindow(nullptr);
}

void UIManager::Close(Text templateName, bool include) {
    // An empty name stands for whichever window is current.
    if (currentWindow && (templateName.empty() || currentWindow->TemplateName == templateName)) EndCurrent();
    if (include && hangingWindow) {
        // The slot is emptied before the close, so that whatever runs during it finds no parked
        // window.
        const UILoadStatePtr parked = std::exchange(hangingWindow, nullptr);
        CloseWindow(true, parked->TemplateName, 0);
    }
    CallGuarded([] { LuaManager::CallMethod("Game.Fight", "CloseAttachingPop"); });
}

void UIManager::Hide(Text templateName) {
    // The parked window goes too, so unlike after CloseCurrent the player gets back to the main
    // window.
    Close(templateName, true);
    if (!currentWindow) ShowMain();
}

void UIManager::CloseCurrent(Text templateName) {
    Close(templateName, false);
    // The current window has another name, or a script has opened a new one; either stays.
    if (currentWindow) return;
    // The parked window may have been closed while it was out of sight, and showing it would leave
    // the player with nothing.
    if (hangingWindow && IsGone(*hangingWindow)) hangingWindow = nullptr;
    if (!hangingWindow) {
        ShowMain();
        return;
    }
    const UILoadStatePtr parked = std::exchange(hangingWindow, nullptr);
    SetCurrentWindow(parked);
    parked->ForceHide(false);
}

bool UIManager::IsGone(const Corvel::UI::UILoadState& window) {
    const auto* controller = window.UIWindow.Get();
    // One that is still loading isn't open yet, but that doesn't make it gone.
    return window.HasFailed() || !UIModule::Instance()->IsLoad(window.InstanceName) ||
           (controller && !window.IsLoading && !controller->IsOpenning());
}

// Scripts and buttons may close any window, and some can't be loaded. Whoever opens it again in this frame keeps it.
void UIManager::OnGone(const Corvel::UI::UILoadState& window) {
    // Only the top pop-up matters here; ShowToppestPop drops gone ones further down when they come
    // to the top.
    const bool isTopPop = !popWindows.empty() && popWindows.back().get() == &window;
    if (currentWindow.get() == &window || deadWindow.get() == &window || isTopPop)
        StartRoutine(ReplaceIfGone());
}

engine::Routine UIManager::ReplaceIfGone() {
    // The slots are looked at afresh after the wait, as they may hold other windows by then.
    co_await engine::NextFrame{};
    if (currentWindow && IsGone(*currentWindow)) CloseCurrent();
    if (deadWindow && IsGone(*deadWindow)) HideDeadWindow();
    if (!popWindows.empty() && IsGone(*popWindows.back())) ShowToppestPop();
}

// False while the player is told that the connection is lost, which nothing replaces.
bool UIManager::HideFullWindows() {
    if (currentWindow && currentWindow->TemplateName == netDisconnectName) return false;
    Close("", true);
    HideMain();
    return true;
}

void UIManager::HideAllWindows() {
    if (!HideFullWindows() || !deadWindow) return;
    const UILoadStatePtr dead = std::exchange(deadWindow, nullptr);
    CloseWindow(true, dead->TemplateName, 0);
}

void UIManager::HideAll() {
    HideAllWindows();
    // Hooks may open new ones; those stay.
    for (size_t count = popWindows.size(); count > 0 && !popWindows.empty(); --count) Dismiss();
    // The list is emptied first, so that a window opened during the closing goes into the new list
    // and stays.
    const std::vector<UILoadStatePtr> beside = std::exchange(popAlongWindows, {});
    for (const UILoadStatePtr& window : beside) UIModule::Instance()->CloseWindow(true, window->InstanceName);
}

bool UIManager::CurrentFullWindowIsSpecialWindow() const {
    return currentWindow && currentWindow->TemplateName == "PayFirstWindow";
}

bool UIManager::CurrentPresentWindowIsSpecialWindow() const {
    // These are looked for among the windows beside the pop-ups, not in the stack.
    static const std::string special[] = {"DemonsWindow", "QuestDancingPartyWindow", "AwardAvatarWindow"};
    return std::any_of(std::begin(special), std::end(special),
                       [this](const std::string& name) { return IsPresent(name); });
}

// --- Pop-ups

void UIManager::Present(Text templateName, const Arguments& args) {
    // A failed top has nothing to hide or wait for. While a sound one is loading, the new request
    // is dropped.
    if (!popWindows.empty() && !popWindows.back()->HasFailed()) {
        const UILoadStatePtr top = popWindows.back();
        if (top->IsLoading) return;
        top->ForceHide(true);
    }
    // The number is the size of the stack before the push: TipWindow above two others becomes
    // TipWindow2. One template can thus be open more than once.
    const std::string instanceName = templateName + std::to_string(popWindows.size());
    const UILoadStatePtr standIn = UILoadState::StandIn(templateName, instanceName);
    popWindows.push_back(standIn);
    const UILoadStatePtr window =
        Open(standIn, [&] { return OpenDynamicWindow(templateName, instanceName, args); });
    if (!window) {
        // The pop-up below was hidden for this one and has to come back.
        ShowToppestPop();
    } else if (window->HasFailed()) {
        OnGone(*window);
    } else if (deadWindow) {
        window->ForceHide(true);
    }
}

void UIManager::PresentInclusive(Text templateName, const Arguments& args) {
    const std::string instanceName = templateName + std::to_string(popAlongWindows.size());
    const UILoadStatePtr standIn = UILoadState::StandIn(templateName, instanceName);
    popAlongWindows.push_back(standIn);
    Open(standIn, [&] { return OpenDynamicWindow(templateName, instanceName, args); });
}

void UIManager::ShowToppestPop() {
    while (!popWindows.empty() && IsGone(*popWindows.back())) popWindows.pop_back();
    if (!popWindows.empty()) popWindows.back()->ForceHide(false);
}

void UIManager::Dismiss(Text templateName) {
    // No name means the top pop-up alone; a name means all pop-ups of that template.
    if (templateName.empty()) {
        if (!popWindows.empty()) {
            const UILoadStatePtr top = popWindows.back();
            popWindows.pop_back();
            CloseWindow(true, top->InstanceName, 0);
        }
        ShowToppestPop();
        return;
    }
    const size_t before = popWindows.size();
    std::erase_if(popWindows, [&](const UILoadStatePtr& window) {
        if (window->TemplateName != templateName) return false;
        CloseWindow(true, window->InstanceName, 0);
        return true;
    });
    // If the stack had none of that template, the windows beside it are searched.
    popWindows.size() < before ? ShowToppestPop() : DismissInclusive(templateName);
}

void UIManager::DismissPrecisely(Text instanceName) {
    if (instanceName.empty()) return;
    const auto window = std::find_if(popWindows.begin(), popWindows.end(), [&](const UILoadStatePtr& entry) {
        return entry->InstanceName == instanceName;
    });
    if (window == popWindows.end()) {
        DismissInclusivePrecisely(instanceName);
        return;
    }
    popWindows.erase(window);
    CloseWindow(true, instanceName, 0);
    ShowToppestPop();
}

void UIManager::DismissInclusive(Text templateName) {
    if (templateName.empty()) return;
    std::erase_if(popAlongWindows, [&](const UILoadStatePtr& window) {
        if (window->TemplateName != templateName) return false;
        CloseWindow(true, window->InstanceName, 0);
        return true;
    });
}

void UIManager::DismissInclusivePrecisely(Text instanceName) {
    const auto window =
        std::find_if(popAlongWindows.begin(), popAlongWindows.end(),
                     [&](const UILoadStatePtr& entry) { return entry->InstanceName == instanceName; });
    if (window == popAlongWindows.end()) return;
    popAlongWindows.erase(window);
    CloseWindow(true, instanceName, 0);
}

bool UIManager::IsPoping(Text templateName) const {
    return std::any_of(popWindows.begin(), popWindows.end(),
                       [&](const UILoadStatePtr& window) { return window->TemplateName == templateName; });
}

bool UIManager::IsPresent(Text templateName) const {
    return std::any_of(popAlongWindows.begin(), popAlongWindows.end(),
                       [&](const UILoadStatePtr& window) { return window->TemplateName == templateName; });
}

bool UIManager::HasGuide() const {
    const UILoadStatePtr window = UIModule::Instance()->_GetUIState(guideWindowName);
    // A guide that is still loading counts already.
    return window && !window->HasFailed() && (window->IsLoading || IsOpen(guideWindowName));
}

// --- The main window, the death window

void UIManager::PreloadMain() {
    // Only loads it. The slot stays empty, so that ShowMain still opens the window.
    if (!mainWindow) UIModule::Instance()->LoadWindow(mainWindowName, false);
}

void UIManager::ShowMain() {
    const UILoadStatePtr before = currentWindow;
    if (mainWindow && IsGone(*mainWindow)) mainWindow = nullptr;
    // Outside the game-play state no main window is created, but the current one is still closed
    // below.
    if (!mainWindow && GameStateManager::Instance()->IsGamePlayState) {
        const UILoadStatePtr standIn = mainWindow = UILoadState::StandIn(mainWindowName, mainWindowName);
        Open(standIn, [&] { return OpenWindow(true, mainWindowName); });
        if (currentWindow && currentWindow != before) return;  // which its own script has asked for
    }
    // The main window takes the place of the full-screen one, so both are never current together.
    EndCurrent();
    // A close of the main window may still be pending and would otherwise remove it in the next
    // frame.
    CheckOutClosingList(mainWindowName);
    if (mainWindow) mainWindow->ForceHide(false);
    ShowUIHudLayer(true);
}

void UIManager::HideMain() {
    // Hidden and not closed, so that ShowMain has only to show it again.
    if (mainWindow) mainWindow->ForceHide(true);
    ShowUIHudLayer(false);
}

void UIManager::CloseMain() {
    EndCurrent();
    if (!mainWindow) return;
    mainWindow = nullptr;
    CloseWindow(true, mainWindowName, 0);
}

bool UIManager::IsMainShow() const {
    const auto* window = mainWindow && !mainWindow->IsLoading ? mainWindow->UIWindow.Get() : nullptr;
    return window && window->Owner()->IsActive();
}

bool UIManager::IsMainHideWhenFinish() const {
    return mainWindow && !mainWindow->IsLoading && mainWindow->HideWhenFinish;
}

void UIManager::ShowDeadWindow(const Arguments& args) {
    if (deadWindow) {
        const MainRole* player = game::PlayerRole();
        LogMgr::LogErrorFormat("ShowDeadWindow but deadWindow is not null {0}", player ? player->UID : 0);
        return;
    }
    // Full-screen windows are closed, while pop-ups stay in their stack for HideDeadWindow to show
    // again.
    HideAllWindows();
    const UILoadStatePtr standIn = deadWindow = UILoadState::StandIn(deadWindowName, deadWindowName);
    Open(standIn, [&] { return OpenWindow(true, deadWindowName, args); });
    if (!deadWindow && !currentWindow) return ShowMain();  // the content may have no such window
    if (deadWindow && deadWindow->HasFailed()) OnGone(*deadWindow);
}

void UIManager::HideDeadWindow() {
    if (!deadWindow) return;
    deadWindow = nullptr;
    CloseWindow(true, deadWindowName, 0);
    if (currentWindow) {
        // Show may have opened this one behind the death window and hidden it.
        currentWindow->ForceHide(false);
    } else {
        ShowMain();
    }
    ShowToppestPop();
}

// Opening without the scripts only loads a window, and those that stay loaded survive their closing. One that is
// loaded already may be open, and stays so.
void UIManager::WarmUp() {
    const VoskStaticDataCenter* center = game::Data();
    if (!center || !center->uiTable) return;
    constexpr int64_t secondsOfDay = 86400;
    // With 7 days the limit is 604800 seconds, and a server of exactly that age is no longer new.
    const bool isNewServer = serverAge < ui_tables::NewServerAgeDays() * secondsOfDay;
    for (const VoskStaticDataUIEle& row : center->uiTable->datalist) {
        if (row.persistLevel != PersistLevel::PreloadAlways &&
            !(row.persistLevel == PersistLevel::PreloadByServerAge && isNewServer))
            continue;
        const std::string name(row.Id.View());
        if (IsLoad(name)) continue;
        OpenWindow(false, name);
        CloseWindow(false, name, 0);
    }
}
