#include "ui/ui_util_manager.h"

#include "core/bind_singleton.h"

void BindUIUtilManager(engine::script::Binder& binder) {
    BindSingleton<UIUtilManager>(binder).Fields<&UIUtilManager::uiUtilClipboard>();
    // Scripts reach the clipboard by its class and by the manager's.
    binder.Class<UIUtilClipboard>("UIUtilClipboard")
        .Constructor<>()
        .Method("To", [](const UIUtilClipboard&, const std::string& text) { UIUtilClipboard::To(text); });
}
