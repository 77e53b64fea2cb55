/*
 * Reports two gestures to scripts: a wide horizontal swipe and a long press. CanvasTouchCtrl keeps
 * the positions of press and release and judges them in TouchEndAndJudge when the finger goes up
 * or leaves. LongPressTriggerEvent has OnPointerDown start a count that Update carries on until
 * triggerTime is reached or the press ends. InitLua and RegisterLuaEvent supply the table and
 * function to call.
 */
#include "ui/input/touch_reports.h"

#include <cmath>

#include "engine/base/time.h"
#include "engine/platform/window.h"

// --- Swipes

void CanvasTouchCtrl::Describe(engine::TypeBuilder<CanvasTouchCtrl>& type) {
    type.Fields<&CanvasTouchCtrl::enableUse>();
}

void CanvasTouchCtrl::InitLua(engine::script::Table lua, engine::script::Function func) {
    luactrl = std::move(lua);
    luafunc = std::move(func);
}

void CanvasTouchCtrl::OnPointerDown(Event& event) {
    if (enableUse) inputDownPos = engine::Vec3(event.position, 0);
}

void CanvasTouchCtrl::OnPointerUp(Event& event) {
    if (!enableUse) return;
    inputUpPos = engine::Vec3(event.position, 0);
    TouchEndAndJudge();
}

// A finger that is lifted leaves what it was on, too; that is no second swipe.
void CanvasTouchCtrl::OnPointerExit(Event& event) {
    // Leaving for something outside ends the gesture like a release, with the way measured up to
    // the point of the exit.
    if (!event.hit.object || !event.hit.object->IsBelow(Owner())) OnPointerUp(event);
}

void CanvasTouchCtrl::TouchEndAndJudge() {
    constexpr float shareOfScreen = 0.25f;
    const float way = std::abs(inputDownPos.x - inputUpPos.x);
    inputDownPos = inputUpPos = engine::Vec3(0);
    // On a screen 1920 wide the limit is 480: from x = 1000 to 520 is just enough, to 530 is not.
    // Height plays no part.
    if (way < shareOfScreen * engine::Window::Size().x) return;
    // Switched off before the script runs. Nothing in this class switches it on again, so later
    // presses are ignored.
    enableUse = false;
    if (luafunc && luactrl) luafunc.Call(luactrl);
}

// --- Long presses

void LongPressTriggerEvent::Describe(engine::TypeBuilder<LongPressTriggerEvent>& type) {
    type.Fields<&LongPressTriggerEvent::triggerTime>();
}

void LongPressTriggerEvent::RegisterLuaEvent(engine::script::Table _table, engine::script::Function _func) {
    table = std::move(_table);
    func = std::move(_func);
}

void LongPressTriggerEvent::OnPointerDown(Event&) {
    // Another finger coming down doesn't start the count again.
    if (isPressing) return;
    isPressing = true;
    pressTime = 0;
    hasTriggered = false;
}

void LongPressTriggerEvent::OnPointerUp(Event&) {
    isPressing = false;
    pressTime = 0;
}

void LongPressTriggerEvent::Update() {
    if (!isPressing) return;
    pressTime += engine::Time::UiDelta();
    // Checked once a frame, so the report can be up to a frame late: with a triggerTime of 1 and
    // frames of 0.4 seconds it comes at 1.2.
    if (pressTime >= triggerTime && !hasTriggered) Trigger();
}

void LongPressTriggerEvent::Trigger() {
    // Set before the call, so a script that fails isn't called again in the next frame of the same
    // press.
    hasTriggered = true;
    if (func && table) func.Call(table);
}

void BindTouchReports(engine::script::Binder& binder) {
    using Swipe = CanvasTouchCtrl;
    auto swipe = binder.Class<Swipe>();
    swipe.Methods<&Swipe::InitLua, &Swipe::TouchEndAndJudge>()
        .Fields<&Swipe::luactrl, &Swipe::luafunc>()
        .TakesNil();
    Swipe::Bind(swipe);
    using Press = LongPressTriggerEvent;
    auto press = binder.Class<Press>();
    press.Methods<&Press::RegisterLuaEvent>().TakesNil();
    Press::Bind(press);
}
