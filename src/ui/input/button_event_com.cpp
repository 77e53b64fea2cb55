/*
 * Turns pointer events and two timers into five script callbacks. A press notes its time, Update
 * makes a long press of it or tells a waiting single click, and OnPointerClick decides between
 * single and double. With shouldPassEvent, PassEvent sends on presses outside of the polygon and
 * clicks on either side of it.
 */
#include "ui/input/button_event_com.h"

#include <algorithm>

#include "core/upper_rooms.h"
#include "engine/base/time.h"
#include "engine/ui/polygon_shape.h"
#include "ui/ui_manager.h"

using engine::UiEventKind;

void ButtonEventCom::Describe(engine::TypeBuilder<ButtonEventCom>& type) {
    type.Fields<&ButtonEventCom::shouldPassEvent>();
}

void ButtonEventCom::Started() {
    polygonCollider = GetComponent<engine::PolygonShape>();
}

ButtonEventCom::Function* ButtonEventCom::Slot(int idx) {
    Function* const slots[] = {&onPointerDown, &onPointerUp, &onClick, &onLongPress, &onDoubleClick};
    return idx >= 0 && idx < static_cast<int>(std::size(slots)) ? slots[idx] : nullptr;
}

void ButtonEventCom::RegisterEvent(int idx, const Function& func) {
    if (Function* slot = Slot(idx)) *slot = func;
    // Listed once even if it fills several slots, so Destroyed releases it once. A function that
    // is replaced in its slot stays listed.
    if (func && std::find(luaFuncList.begin(), luaFuncList.end(), func) == luaFuncList.end())
        luaFuncList.push_back(func);
}

void ButtonEventCom::RemoveEvent(int idx, const Function& func) {
    if (Function* slot = Slot(idx)) *slot = {};
    std::erase(luaFuncList, func);
}

void ButtonEventCom::Disabled() {
    // Neither a press nor a waiting click may ripen in Update after the object comes back.
    isDown = isCliskced = false;
    if (!upper_rooms::isQuitting) presses_.ReleaseAll();
}

void ButtonEventCom::Destroyed() {
    for (Function& func : std::exchange(luaFuncList, {})) func.Release();
}

bool ButtonEventCom::IsInside(const Event& event) const {
    const engine::Camera* camera = polygonCollider ? UIManager::Instance()->UICamera() : nullptr;
    return !camera || polygonCollider->ContainsScreenPoint(event.position, camera);
}

void ButtonEventCom::OnPointerDown(Event& event) {
    isDown = true;
    isLongPress = false;
    lastDownTime = engine::Time::UiNow();
    // Without shouldPassEvent each press is the button's own, even outside of the shape.
    // OnPointerUp tells only the release of an own press.
    isOwnPress_ = !shouldPassEvent || IsInside(event);
    if (isOwnPress_) {
        Tell(onPointerDown);
    } else {
        PassEvent(event, UiEventKind::PointerDown);
    }
}

// The long press counts until the click that follows.
void ButtonEventCom::OnPointerUp(Event& event) {
    isDown = false;
    presses_.Release(event);
    if (std::exchange(isOwnPress_, false)) Tell(onPointerUp);
}

void ButtonEventCom::OnPointerClick(Event& event) {
    const bool endsLongPress = std::exchange(isLongPress, false) && onLongPress;
    isDown = false;
    if (!IsInside(event)) {
        if (!shouldPassEvent) return;
        isCliskced = false;
        PassEvent(event, UiEventKind::PointerClick);
        return;
    }
    // A copy, so the call keeps its function if the script changes the slots meanwhile. It stays
    // empty after a drag or a long press.
    Function told;
    if (!event.isDragging && !endsLongPress) {
        if (!onDoubleClick) {
            told = onClick;
            // Drops a click left waiting from when there was an onDoubleClick, else Update would
            // tell onClick once more.
            if (onClick) isCliskced = false;
        } else if (std::exchange(isCliskced, !isCliskced)) {
            told = onDoubleClick;
        } else {
            // The first of two is only noted, say at 5.0. A second at 5.15 takes the branch above;
            // without one, Update tells onClick once 5.2 has passed.
            lastClickdTime = engine::Time::UiNow();
        }
    }
    CallGuarded([&] { Tell(told); });
    if (shouldPassEvent) PassEvent(event, UiEventKind::PointerClick);
}

void ButtonEventCom::Update() {
    const double now = engine::Time::UiNow();
    if (isDown && now - lastDownTime > longPressSeconds && onLongPress) {
        // Ends the timing, so one press gives one long press. isLongPress then keeps the click
        // that follows from being told.
        isDown = false;
        isLongPress = true;
        CallGuarded([&] { Tell(onLongPress); });
    }
    if (isCliskced && now - lastClickdTime > doubleClickSeconds) {
        isCliskced = false;
        Tell(onClick);
    }
}

void ButtonEventCom::PassEvent(Event& event, UiEventKind kind) {
    const auto objects = ObjectsUnder(event);
    const auto own = std::find(objects.begin(), objects.end(), engine::Ref<engine::SceneObject>(Owner()));
    const auto next = own == objects.end() ? objects.begin() : own + 1;
    if (next == objects.end() || !*next) return;
    if (kind == UiEventKind::PointerDown) {
        // Goes through presses_, as OnPointerUp doesn't search for the object again.
        presses_.PassTo(**next, event);
    } else {
        engine::EventSystem::Execute(next->Get(), kind, event);
    }
}

void BindButtonEventCom(engine::script::Binder& binder) {
    using T = ButtonEventCom;
    auto shown = binder.Class<T>();
    shown.Methods<&T::InitTable, &T::RegisterEvent, &T::RemoveEvent>().TakesNil();
    T::Bind(shown);
}
