/*
 * Keeps a background's size in step with its content, either by adding the content's change in
 * each update or by setting the size outright when a caller asks.
 */
#include "ui/text/resize_bg.h"

#include "engine/script/binder.h"

using engine::Vec2;

void ResizeBg::Describe(engine::TypeBuilder<ResizeBg>& type) {
    using T = ResizeBg;
    type.Fields<&T::bg, &T::layout, &T::manual, &T::lastLayoutSize, &T::overSizeHeight, &T::overSizeWidth,
                &T::defaultLayoutHeight, &T::defaultLayoutWidth>();
}

Vec2 ResizeBg::LastLayoutSize() {
    if (lastLayoutSize == Vec2(0)) lastLayoutSize = LayoutSize();
    return lastLayoutSize;
}

void ResizeBg::Update() {
    if (manual || !bg || !layout) return;
    const Vec2 now = LayoutSize(), before = LastLayoutSize();
    if (now == before) return;
    // Only the difference is added, which keeps the margin: content growing from 100x20 to 100x50
    // takes a background of 120x40 to 120x70.
    bg->SetSizeDelta(bg->Size() + now - before);
    lastLayoutSize = now;
}

void ResizeBg::SetText(const std::string& str) {
    auto* text = layout ? layout->GetComponent<engine::Text>() : nullptr;
    if (!text) return;
    text->SetText(str);
    if (bg) bg->SetSizeDelta({LayoutSize().x + overSizeWidth, text->PreferredHeight() + overSizeHeight});
}

void ResizeBg::ManualResize(float height) {
    // The width follows the content, the height is the caller's: with a default of 100, 20 more
    // for the background and a content now 150 wide, 120 + 150 - 100 gives 170.
    if (bg) bg->SetSizeDelta({DefaultWidth() + LayoutSize().x - defaultLayoutWidth, height});
}

void BindResizeBg(engine::script::Binder& binder) {
    using T = ResizeBg;
    binder.Class<T>()
        .Methods<&T::SetText, &T::ManualResize>()
        .Property("LayoutSize", &T::LayoutSize)
        .Property("LastLayoutSize", &T::LastLayoutSize, &T::SetLastLayoutSize)
        .Property("DefaultHeight", &T::DefaultHeight)
        .Property("DefaultWidth", &T::DefaultWidth);
}
