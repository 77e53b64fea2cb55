#pragma once
// Listeners that code and scripts put on any object of a window.

#include "engine/script/handles.h"
#include "engine/ui/event_system.h"

// One C++ function for each kind of event; it gets the listener's object.
class VuiEventListener : public engine::EventTrigger {
    TARN_TYPE(VuiEventListener, engine::EventTrigger, "VuiEventListener")
  public:
    using Listener = engine::Callback<void(engine::SceneObject*)>;
    Listener onClick, onDown, onEnter, onExit, onUp, onSelect, onUpdateSelect;

    static VuiEventListener* Get(engine::SceneObject* object);  // added when there is none
    void HandleEvent(engine::UiEventKind kind, engine::UiEvent& event) override;
};

// Functions of one script table for any kinds of events. They rest while the windows can't be touched.
class EventTriggerCom : public engine::Component {
    TARN_TYPE(EventTriggerCom, engine::Component, "EventTriggerCom")
  public:
    using Event = engine::UiEvent;
    using Handler = engine::Callback<void(Event&)>;

    void InitLStateAndModule(engine::script::Table table);  // forgets what was registered before
    void RegisterEvent(int32_t id, const engine::script::Function& func);  // ids are those of UiEventKind
    // The component's own handler for that kind, which does nothing; none for other ids.
    Handler SwitchRegisterEvent(int32_t id);

    void OnPointEnter(Event&) {}
    void OnPointerExit(Event&) {}
    void OnPointerDown(Event&) {}
    void OnPointerUp(Event&) {}
    void OnPointerClick(Event&) {}
    void OnDrag(Event&) {}
    void OnDrop(Event&) {}
    void OnScroll(Event&) {}
    void OnUpdateSelected(Event&) {}
    void OnSelect(Event&) {}
    void OnDeselect(Event&) {}
    void OnMove(Event&) {}
    void OnInitializePotentialDrag(Event&) {}
    void OnBeginDrag(Event&) {}
    void OnEndDrag(Event&) {}
    void OnSubmit(Event&) {}
    void OnCancel(Event&) {}
    void OnUIGoPointEnter(Event&) {}

  private:
    engine::EventTrigger& TakeTrigger();

    engine::Ref<engine::EventTrigger> trigger;
    engine::script::Table luaS;
};
