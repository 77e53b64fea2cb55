#include "ui/window/ui_controller_plus.h"

#include "core/log.h"
#include "engine/script/binder.h"
#include "ui/ui_manager.h"
#include "ui/window/ui_module.h"

using Corvel::UI::UIController;
using Corvel::UI::UILoadStatePtr;
using Corvel::UI::UIModule;

void UIControllerPlus::OpenSubWindow(const std::string& templateName, const Arguments& args) {
    if (!IsOpenning()) {
        LogMgr::LogWarningFormat("当前窗口 {0} 尚未Open,不应该允许打开SubWindow {1},之后会屏蔽",
                                 UITemplateName, templateName);
    }
    const UILoadStatePtr window = UIModule::Instance()->OpenWindow(true, templateName, args);
    if (!window) return;
    subWindows.Set(templateName, window);  // the one before may have been destroyed
    if (!Owner()->IsActiveInHierarchy()) window->ForceHide(true);
}

void UIControllerPlus::CloseSubWindow(const std::string& templateName) {
    if (!subWindows.Remove(templateName)) return;
    if (UIManager* windows = UIManager::Instance()) windows->CloseWindow(true, templateName, 0);
}

void UIControllerPlus::CloseAllSubWindows() {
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

void UIControllerPlus::ForceHide(bool hide) {
    Super::ForceHide(hide);
    const auto all = subWindows;
    for (const auto& [name, window] : all) window->ForceHide(hide);
}

void UIControllerPlus::StartUpdate(float seconds) {
    StopUpdate();
    interval = seconds;
    StartRoutine(updateRoutine, OnUpdate(seconds));
}

void UIControllerPlus::StopUpdate() {
    updateRoutine.Stop();
    updateRoutine = {};
    interval = noUpdate;
}

void UIControllerPlus::OnActivated() {
    Super::OnActivated();
    if (interval >= 0) StartUpdate(interval);
}

void UIControllerPlus::OnDeactivated() {
    Super::OnDeactivated();
    StopAllRoutines();
}

engine::Routine UIControllerPlus::OnUpdate(float) {
    co_await engine::NextFrame{};
}
