/*
 * Ties functions to the events of one object in two ways. VuiEventListener overrides HandleEvent
 * and picks one of its own callbacks by kind. EventTriggerCom leaves the dispatch to an
 * EventTrigger on the same object and adds entries to it. InitLStateAndModule must come before
 * RegisterEvent, as it empties those entries and sets the table that the functions are called
 * with.
 */
#include "ui/input/event_listeners.h"

#include "engine/base/console.h"
#include "engine/script/binder.h"
#include "ui/ui_manager.h"

using engine::UiEventKind;

VuiEventListener* VuiEventListener::Get(engine::SceneObject* object) {
    if (!object) return nullptr;
    // Found again on later calls, so all who ask for the same object share one listener and its
    // callbacks.
    auto* listener = object->GetComponent<VuiEventListener>();
    return listener ? listener : object->AddComponent<VuiEventListener>();
}

void VuiEventListener::HandleEvent(UiEventKind kind, engine::UiEvent& event) {
    const auto listener = [&]() -> const Listener* {
        switch (kind) {
            case UiEventKind::PointerClick:
                return &onClick;
            case UiEventKind::PointerDown:
                return &onDown;
            case UiEventKind::PointerEnter:
                return &onEnter;
            case UiEventKind::PointerExit:
                return &onExit;
            case UiEventKind::PointerUp:
                return &onUp;
            case UiEventKind::Select:
                return &onSelect;
            case UiEventKind::UpdateSelected:
                return &onUpdateSelect;
            default:
                return nullptr;
        }
    }();
    // The base comes first, then the callback; a kind without a callback here goes to the base
    // only.
    Super::HandleEvent(kind, event);
    if (listener) (*listener)(Owner());
}

engine::EventTrigger& EventTriggerCom::TakeTrigger() {
    if (!trigger) trigger = GetComponent<engine::EventTrigger>();
    if (!trigger) trigger = Owner()->AddComponent<engine::EventTrigger>();
    return *trigger;
}

void EventTriggerCom::InitLStateAndModule(engine::script::Table table) {
    // All entries go, also those that others put on the same trigger.
    TakeTrigger().entries.clear();
    luaS = std::move(table);
}

void EventTriggerCom::RegisterEvent(int32_t id, const engine::script::Function& func) {
    // Called only to check the id, which the cast below relies on.
    if (!SwitchRegisterEvent(id)) return engine::LogError("{0}: there is no event {1}", DisplayText(), id);
    const auto tell = [this, func](Event&) {
        // Asked at each event, so the functions rest while touches are off and work again
        // afterwards without a new registration.
        if (func && luaS && UIManager::Instance()->IsUIRootCanvasActiveTouch()) func.Call(luaS);
    };
    // Adds and doesn't replace: two functions registered for one id both get an entry.
    TakeTrigger().entries.push_back({static_cast<UiEventKind>(id), Handler(this, tell)});
}

EventTriggerCom::Handler EventTriggerCom::SwitchRegisterEvent(int32_t id) {
    using T = EventTriggerCom;
    // The index is the id, so the order must stay that of UiEventKind: 4 gives OnPointerClick.
    // With 17 handlers, 16 is the last id and 17 gives an empty Handler.
    constexpr void (T::*handlers[])(Event&) = {&T::OnPointEnter,
                                               &T::OnPointerExit,
                                               &T::OnPointerDown,
                                               &T::OnPointerUp,
                                               &T::OnPointerClick,
                                               &T::OnDrag,
                                               &T::OnDrop,
                                               &T::OnScroll,
                                               &T::OnUpdateSelected,
                                               &T::OnSelect,
                                               &T::OnDeselect,
                                               &T::OnMove,
                                               &T::OnInitializePotentialDrag,
                                               &T::OnBeginDrag,
                                               &T::OnEndDrag,
                                               &T::OnSubmit,
                                               &T::OnCancel};
    if (id < 0 || id >= static_cast<int32_t>(std::size(handlers))) return {};
    return Handler(this, handlers[id]);
}

void BindEventListeners(engine::script::Binder& binder) {
    using T = EventTriggerCom;
    binder.Class<T>()
        .Methods<&T::InitLStateAndModule, &T::RegisterEvent, &T::SwitchRegisterEvent>()
        .TakesNil();
}
