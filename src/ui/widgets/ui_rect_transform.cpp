/*
 * Registers the rectangle field with the type builder, and binds the left edge and the clipboard
 * call for scripts; copied text goes straight to the engine's window.
 */
#include "ui/widgets/ui_rect_transform.h"

#include "engine/platform/window.h"
#include "engine/script/binder.h"

void UIRectTransform::Describe(engine::TypeBuilder<UIRectTransform>& type) {
    type.Fields<&UIRectTransform::rect>();
}

void UIUtilClipboard::To(const std::string& text) {
    engine::Window::SetClipboard(text);
}

void BindUIRectTransform(engine::script::Binder& binder) {
    binder.Class<UIRectTransform>().Methods<&UIRectTransform::GetRectX>();
    binder.Class<UIUtilClipboard>("UIUtilClipboard").Methods<&UIUtilClipboard::To>();
}
