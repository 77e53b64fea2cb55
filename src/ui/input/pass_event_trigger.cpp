/*
 * Tells a script of each pointer event and then hands the event to the objects below its own. The
 * six handlers all go through Relay, which calls the script, ends what was passed on earlier and
 * then walks ObjectsUnder from front to back. Begins are noted in presses_, so their ends go to
 * whoever took them and not to what is under the finger by then. Disabled ends whatever is still
 * open.
 */
#include "ui/input/pass_event_trigger.h"

#include <algorithm>

#include "core/upper_rooms.h"
#include "engine/ui/selectable.h"

using engine::UiEventKind;

void PassEventTrigger::Describe(engine::TypeBuilder<PassEventTrigger>& type) {
    type.Fields<&PassEventTrigger::blockGameObject, &PassEventTrigger::isPass,
                &PassEventTrigger::enablePassButton>();
}

// Compares the objects themselves, so a child of a blocked object is not blocked by this.
bool PassEventTrigger::CanEventTrigger(const engine::SceneObject* obj) const {
    return std::none_of(blockGameObject.begin(), blockGameObject.end(),
                        [obj](const auto& blocked) { return blocked.Get() == obj; });
}

void PassEventTrigger::Relay(const Function& handler, UiEventKind kind, Event& event) {
    // What the script does wrong keeps nothing from those below.
    if (handler && luaCtrl) CallGuarded([&] { handler.Call(luaCtrl); });
    const bool begins = kind == UiEventKind::PointerDown || kind == UiEventKind::BeginDrag;
    const bool ends = kind == UiEventKind::PointerUp || kind == UiEventKind::EndDrag;
    // Comes before the checks below: a taker gets its end even if isPass was switched off
    // meanwhile or the finger is over something else.
    if (ends) presses_.Release(event, kind);
    if (!isPass || event.hit.object != Owner()) return;
    for (const engine::Ref<engine::SceneObject>& object : ObjectsUnder(event)) {
        // A handle may be empty by now, because an object further in front got the event first and
        // may have destroyed this one.
        if (!object || object == Owner() || !CanEventTrigger(object.Get())) continue;
        // A begin goes through PassTo to be noted for its end. Clicks and drags need no note and
        // go to what is under the pointer now. Ends do nothing in this loop, since Release has
        // dealt with them.
        if (!enablePassButton && begins) {
            presses_.PassTo(*object, event, kind);
        } else if (!enablePassButton && !ends) {
            engine::EventSystem::Execute(object.Get(), kind, event);
        } else if (auto* button = enablePassButton ? object->GetComponent<engine::Button>() : nullptr) {
            button->Click();  // not one that is greyed out
        }
    }
}

void PassEventTrigger::Disabled() {
    // Takers get their ends when the layer goes away, but not while the program is quitting.
    if (!upper_rooms::isQuitting) presses_.ReleaseAll();
}

void PassEventTrigger::OnPointerClick(Event& event) {
    Relay(pointerClickHandler, UiEventKind::PointerClick, event);
}
void PassEventTrigger::OnPointerDown(Event& event) {
    Relay(pointerDownHandler, UiEventKind::PointerDown, event);
}
void PassEventTrigger::OnPointerUp(Event& event) {
    Relay(pointerUpHandler, UiEventKind::PointerUp, event);
}
void PassEventTrigger::OnDrag(Event& event) {
    Relay(dragHandler, UiEventKind::Drag, event);
}
void PassEventTrigger::OnBeginDrag(Event& event) {
    Relay(beginDragHandler, UiEventKind::BeginDrag, event);
}
void PassEventTrigger::OnEndDrag(Event& event) {
    Relay(endDragHandler, UiEventKind::EndDrag, event);
}

void BindPassEventTrigger(engine::script::Binder& binder) {
    using T = PassEventTrigger;
    auto shown = binder.Class<T>();
    shown
        .Methods<&T::SetLuaCtrl, &T::SetLuaBeginDragHandler, &T::SetLuaDragHandler, &T::SetLuaEndDragHandler,
                 &T::SetLuaPointerClickHandler, &T::SetLuaPointerDownHandler, &T::SetLuaPointerUpHandler,
                 &T::CanEventTrigger>()
        .TakesNil();
    T::Bind(shown);
}
