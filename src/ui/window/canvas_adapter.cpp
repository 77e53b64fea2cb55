/*
 * Sets the scaler's match at the start, and again in Update once the window's size in whole pixels
 * differs from the last one seen.
 */
#include "ui/window/canvas_adapter.h"

#include "engine/platform/window.h"
#include "engine/script/binder.h"
#include "engine/ui/canvas.h"

void CanvasAdapter::DoAdapt() {
    constexpr float wideScreen = 1.7777778f;
    const engine::Vec2 screen = engine::Window::Size();
    lastWidth = static_cast<int32_t>(screen.x);
    lastHeight = static_cast<int32_t>(screen.y);
    // 1024 by 768 is 1.33 and gives 0; 2400 by 1080 is 2.22 and gives 1.
    if (auto* scaler = GetComponent<engine::CanvasScaler>())
        scaler->SetMatch(screen.x / screen.y < wideScreen ? 0 : 1);
}

void CanvasAdapter::Update() {
    const engine::Vec2 screen = engine::Window::Size();
    if (lastWidth != static_cast<int32_t>(screen.x) || lastHeight != static_cast<int32_t>(screen.y))
        DoAdapt();
}

void BindCanvasAdapter(engine::script::Binder& binder) {
    binder.Class<CanvasAdapter>().Methods<&CanvasAdapter::DoAdapt>();
}
