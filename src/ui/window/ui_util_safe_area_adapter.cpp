/*
 * Narrows the owner's rectangle by the rate that the SDK manager reports, once at creation and
 * again whenever SetSafeArea is called. ForceSetScale is a second way, which shrinks the whole
 * rectangle by a margin in window pixels, and CheckNeedToForceSetScale tells beforehand whether
 * such a margin leaves too narrow a screen.
 */
#include "ui/window/ui_util_safe_area_adapter.h"

#include "engine/platform/window.h"
#include "engine/scene/scene_object.h"
#include "engine/script/binder.h"
#include "launcher/sdk_manager.h"

void UIUtilSafeAreaAdapter::Describe(engine::TypeBuilder<UIUtilSafeAreaAdapter>& type) {
    type.Fields<&UIUtilSafeAreaAdapter::_lastSafeArea, &UIUtilSafeAreaAdapter::NeedAdjust,
                &UIUtilSafeAreaAdapter::NeedReset, &UIUtilSafeAreaAdapter::StandardWidth,
                &UIUtilSafeAreaAdapter::StandardHeight, &UIUtilSafeAreaAdapter::CurrentSreenTrans>();
}

void BindUIUtilSafeAreaAdapter(engine::script::Binder& binder) {
    using T = UIUtilSafeAreaAdapter;
    binder.Class<T>()
        .Methods<&T::SetSafeArea, &T::GetSafeArea, &T::SetScreen, &T::ForceReset,
                 &T::CheckNeedToForceSetScale, &T::ForceSetScale>();
}

engine::RectTransform* UIUtilSafeAreaAdapter::TakeRect() {
    // Looked up again at each use, so CurrentSreenTrans holds the result of the last lookup and
    // may be null.
    CurrentSreenTrans = engine::RectOf(Owner());
    return CurrentSreenTrans.Get();
}

void UIUtilSafeAreaAdapter::Created() {
    // The reset comes first: it rewrites the rectangle's offsets and would undo the narrowing if
    // it ran afterwards.
    if (NeedReset) ForceReset();
    SetSafeArea();
}

void UIUtilSafeAreaAdapter::SetSafeArea() {
    const float rate = NeedAdjust ? GetSafeArea() : 0;
    if (rate != 0) SetScreen(rate);
}

float UIUtilSafeAreaAdapter::GetSafeArea() const {
    return SDKManager::Instance()->OffSetRate();
}

// A screen that would end up narrower than the windows are designed for stays as it is.
void UIUtilSafeAreaAdapter::SetScreen(float offsetRate) {
    engine::RectTransform* rect = TakeRect();
    if (!rect || offsetRate == 0) return;
    const engine::Vec2 screen = engine::Window::Size();
    // With 1280 by 720 the limit is about 1.78. A 2400 by 1080 screen at rate 0.04 gives (2400 -
    // 102.4) / 1080, about 2.13, and goes on; 1920 by 1080 is at the limit already, so a positive
    // rate changes nothing there.
    if ((screen.x - 2 * StandardWidth * offsetRate) / screen.y < StandardWidth / StandardHeight) return;
    const engine::RectTransform* canvas = engine::RectOf(Owner()->Root());
    if (canvas) rect->SetSizeDelta({-2 * offsetRate * canvas->SizeDelta().x, 0});
}

void UIUtilSafeAreaAdapter::ForceReset() {
    if (engine::RectTransform* rect = TakeRect()) rect->SetOffsets({1, 1}, {0, 0});
}

bool UIUtilSafeAreaAdapter::CheckNeedToForceSetScale(float offsetX) const {
    const engine::Vec2 screen = engine::Window::Size();
    // Strictly less: 1920 by 1080 with offset 0 is false, with offset 60 it is 1800 / 1080, about
    // 1.67, and true.
    return (screen.x - 2 * offsetX) / screen.y < StandardWidth / StandardHeight;
}

void UIUtilSafeAreaAdapter::ForceSetScale(float offsetX) {
    engine::RectTransform* rect = TakeRect();
    if (!rect) return;
    // A width of 1920 and an offset of 240 give 1440 / 1920 = 0.75; the shift below is then 720 *
    // 0.25 / 2 = 90, half of the height lost.
    const float width = engine::Window::Size().x, scale = (width - 2 * offsetX) / width;
    rect->SetLocalScale({scale, scale, 1});
    const engine::Vec2& place = rect->AnchoredPosition();
    rect->SetAnchoredPosition({place.x, place.y + std::trunc(StandardHeight * (1 - scale) * 0.5f)});
}
