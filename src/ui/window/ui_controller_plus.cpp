/*
 * Keeps a window's sub-windows and its update routine in step with the window. subWindows maps
 * template names to load states: opening fills it, closing empties it, and ForceHide is passed on
 * to what it holds. Deactivation stops the update routine but leaves interval as it is, and from
 * that OnActivated starts the routine again.
 */
#include "ui/window/ui_controller_plus.h"

#include "core/log.h"
#include "engine/script/binder.h"
#include "ui/ui_manager.h"
#include "ui/window/ui_module.h"

using Corvel::UI::UIController;
using Corvel::UI::UILoadState;
using Corvel::UI::UILoadStatePtr;
using Corvel::UI::UIModule;

void UIControllerPlus::OpenSubWindow(const std::string& templateName, const Arguments& args) {
    if (!IsOpenning()) {
        LogMgr::LogWarningFormat("当前window {0} 尚未Open,不应该允许打开SubWindow {1},之后会屏蔽",
                                 UITemplateName, templateName);
    }
    // A new one has its place before it opens, since its script may already close it or this window.
    UILoadStatePtr standIn;
    if (!UIModule::Instance()->IsOpen(templateName)) {
        standIn = UILoadState::StandIn(templateName, templateName);
        subWindows.Set(templateName, standIn);
    }
    const engine::Ref<UIControllerPlus> self = this;
    const bool wasOpen = IsOpenning();
    // The manager calls off a close of this very frame.
    const UILoadStatePtr window = UIManager::Instance()->OpenWindow(true, templateName, args);
    if (!self) return;
    if (standIn) {
        const UILoadStatePtr* place = subWindows.Find(templateName);
        // The place was emptied or given to another opening while hooks ran, so there is nothing
        // left to record for this one.
        if (!place || *place != standIn) return;
        if (!window) subWindows.Remove(templateName);
    }
    // One that was open may have had this window as its own, which then went when it opened again.
    if (!window || (wasOpen && !IsOpenning())) return;
    subWindows.Set(templateName, window);
    if (!Owner()->IsActiveInHierarchy() || (standIn && standIn->HideWhenFinish)) window->ForceHide(true);
}

void UIControllerPlus::CloseSubWindow(const std::string& templateName) {
    // Taken out first, so the sub-window's close hooks no longer find it here. A window that isn't
    // in the list is left alone.
    if (!subWindows.Remove(templateName)) return;
    UIManager::Instance()->CloseWindow(true, templateName, 0);
}

void UIControllerPlus::CloseAllSubWindows() {
    // Emptied before anything closes: when two windows hold each other, the second visit finds
    // nothing and the recursion ends.
    const auto closing = std::exchange(subWindows, {});
    for (const auto& [name, window] : closing) UIModule::Instance()->CloseWindow(true, name);
}

UIController* UIControllerPlus::FindSubWindow(const std::string& templateName) const {
    const UILoadStatePtr* window = subWindows.Find(templateName);
    if (!window) return nullptr;
    if ((*window)->IsLoading) LogMgr::LogWarningFormat("FindSubWindow {0} fail: still loading", templateName);
    return (*window)->UIWindow.Get();
}

void UIControllerPlus::OnClose() {
    Super::OnClose();
    CloseAllSubWindows();
}

void UIControllerPlus::OnUninit() {
    CloseAllSubWindows();  // it may go without having been closed
    StopUpdate();
    Super::OnUninit();
}

// Two windows may have opened each other.
void UIControllerPlus::ForceHide(bool hide) {
    CallGuarded([&] { Super::ForceHide(hide); });
    if (isHidingSubWindows) return;
    isHidingSubWindows = true;
    const auto all = subWindows;
    for (const auto& [name, window] : all) window->ForceHide(hide);
    isHidingSubWindows = false;
}

void UIControllerPlus::StartUpdate(float seconds) {
    StopUpdate();
    // Must come after StopUpdate, which sets it back to -1.
    interval = seconds;
    StartRoutine(updateRoutine, OnUpdate(seconds));
}

void UIControllerPlus::StopUpdate() {
    updateRoutine.Stop();
    updateRoutine = {};
    interval = noUpdate;
}

void UIControllerPlus::ResumeUpdate() {
    // ForceHide(false) on a window already shown calls OnActivated again, so a running routine is
    // left alone. An interval of 0 is valid; -1 means none.
    if (interval >= 0 && !updateRoutine.IsRunning()) StartUpdate(interval);
}

void UIControllerPlus::OnActivated() {
    Super::OnActivated();
    ResumeUpdate();
}

void UIControllerPlus::OnDeactivated() {
    Super::OnDeactivated();
    StopAllRoutines();
}

// The base waits one frame and ends without using the interval; work comes from overrides.
engine::Routine UIControllerPlus::OnUpdate(float) {
    co_await engine::NextFrame{};
}
