/*
 * Moves a rectangle after the pointer and tells a press apart from a drag. OnPointerDown clears
 * handleToMove and OnBeginDrag sets it, so OnPointerUp calls the two click functions only when no
 * drag began in between. OnDrag moves the target only while OnBeginDrag's moving is set.
 */
#include "ui/input/drag_component.h"

#include <algorithm>

#include "core/log.h"
#include "engine/ui/screen_points.h"
#include "ui/ui_manager.h"

void DragComponent::Describe(engine::TypeBuilder<DragComponent>& type) {
    type.Fields<&DragComponent::uiRootRect, &DragComponent::movingTargetRect>();
}

void DragComponent::Started() {
    if (!movingTargetRect) movingTargetRect = engine::RectOf(Owner());
    // Taken once; OnDrag goes on reckoning with this size if the target is resized later.
    targetWidth = movingTargetRect->Size().x;
    targetHeight = movingTargetRect->Size().y;
    if (!uiRootRect) uiRootRect = UIManager::Instance()->CanvasRoot();
}

void DragComponent::Replace(Function& held, const Function& func) {
    Function before = std::exchange(held, func);
    // The same function set again is still held and must not be released.
    if (before != func) before.Release();
}

void DragComponent::Release() {
    Replace(luafunc, {});
    Replace(plusLuafunc, {});
}

void DragComponent::OnPointerUp(Event&) {
    if (handleToMove) return;
    moving = false;
    handleToMove = true;
    // The first function may destroy this component, so plusLuafunc is read only if it is still
    // there.
    const engine::Ref<DragComponent> self(this);
    CallGuarded([first = luafunc] { first.Call(); });
    if (self) plusLuafunc.Call();
}

void DragComponent::OnDrag(Event& event) {
    if (!IsActiveAndEnabled()) return;
    if (!movingTargetRect || !uiRootRect) {
        LogMgr::ErrorParam(LogMgr::UI, "DragComponent has no movingTargetRect or uiRootRect !!!");
        return;
    }
    const engine::Camera* camera = event.PressCamera();
    if (!moving || !engine::ContainsScreenPoint(*uiRootRect, event.position, camera)) return;
    const auto point = engine::ScreenToLocalPoint(*uiRootRect, event.position, camera);
    if (!point) return;
    // The whole target stays inside a root whose middle is the local origin.
    const engine::Vec2 half = uiRootRect->Size() * 0.5f, target(targetWidth, targetHeight);
    // With a root 1000 wide and a target 200 wide, a pivot of 0 gives x from -500 to 300, one of
    // 0.5 from -400 to 400.
    const engine::Vec2 low = target * movingTargetRect->Pivot() - half;
    const engine::Vec2 high = half - (target - target * movingTargetRect->Pivot());
    // When the target is larger than the root, low exceeds high and high wins.
    movingTargetRect->SetLocalPosition(engine::Vec3(std::min(std::max(point->x, low.x), high.x),
                                                    std::min(std::max(point->y, low.y), high.y), 0));
}

void BindDragComponent(engine::script::Binder& binder) {
    using T = DragComponent;
    auto shown = binder.Class<T>();
    shown.Methods<&T::AddClickEvent, &T::AddPlusClickEvent, &T::Release>().TakesNil();
    T::Bind(shown);
}
