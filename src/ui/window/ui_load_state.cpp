/*
 * Keeps requests that a window can't take yet: hiding is noted in HideWhenFinish, and callbacks
 * wait in two queues whose entries belong together by position and run in the order they came.
 */
#include "ui/window/ui_load_state.h"

#include "core/log.h"

namespace Corvel::UI {

void UILoadState::ForceHide(bool hide) {
    HideWhenFinish = hide;
    if (IsPending()) return;
    if (UIController* window = UIWindow.Get()) {
        RunHook(window, [&] { window->ForceHide(hide); });
    } else {
        LogMgr::LogErrorFormat("template {0} not loading, but window is null", TemplateName);
    }
}

void UILoadState::DoCallback(const WindowCallback& callback, const Arguments& args) {
    if (IsLoading) {
        CallbacksWhenFinish.push_back(callback);
        CallbacksArgsWhenFinish.push_back(args);
    } else {
        RunHook(UIWindow, [&] { callback(UIWindow.Get(), args); });
    }
}

void UILoadState::OnUIWindowLoadedCallbacks(UILoadState& state, UIController*) {
    while (!state.CallbacksWhenFinish.empty() && !state.IsLoading) {  // one may have it loaded anew
        // Taken out of both queues before it runs, since the callback may queue others or have the
        // window loaded anew.
        const WindowCallback callback = std::move(state.CallbacksWhenFinish.front());
        const Arguments args = std::move(state.CallbacksArgsWhenFinish.front());
        state.CallbacksWhenFinish.pop_front();
        state.CallbacksArgsWhenFinish.pop_front();
        DoCallback(callback, args);
    }
}

}  // namespace Corvel::UI
