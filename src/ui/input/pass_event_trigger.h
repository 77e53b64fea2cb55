#pragma once
// Lets a transparent layer watch touches without keeping them: its script hears of each, and whatever lies below gets it,
// too. Only the front layer hands on.

#include "engine/script/handles.h"
#include "ui/input/objects_under.h"
#include "ui/input/pointer_methods.h"

class PassEventTrigger : public engine::Component, public PointerMethods<PassEventTrigger> {
    TARN_TYPE(PassEventTrigger, engine::Component, "PassEventTrigger")
  public:
    using Event = engine::UiEvent;
    using Function = engine::script::Function;
    static void Describe(engine::TypeBuilder<PassEventTrigger>& type);

    std::vector<engine::Ref<engine::SceneObject>> blockGameObject;  // get nothing
    bool isPass = true;
    bool enablePassButton = false;  // clicks the buttons below instead, once for each event
    bool CanEventTrigger(const engine::SceneObject* obj) const;

    // Each function gets the table, and is called only when there is one.
    void SetLuaCtrl(engine::script::Table table) { luaCtrl = std::move(table); }
    void SetLuaBeginDragHandler(Function func) { beginDragHandler = std::move(func); }
    void SetLuaDragHandler(Function func) { dragHandler = std::move(func); }
    void SetLuaEndDragHandler(Function func) { endDragHandler = std::move(func); }
    void SetLuaPointerClickHandler(Function func) { pointerClickHandler = std::move(func); }
    void SetLuaPointerDownHandler(Function func) { pointerDownHandler = std::move(func); }
    void SetLuaPointerUpHandler(Function func) { pointerUpHandler = std::move(func); }

    void OnPointerClick(Event& event);
    void OnPointerDown(Event& event);
    void OnPointerUp(Event& event);
    void OnDrag(Event& event);
    void OnBeginDrag(Event& event);
    void OnEndDrag(Event& event);
    void OnPointerEnter(Event&) {}
    void OnPointerExit(Event&) {}
    bool TakesSeveralFingers() const override { return true; }  // each may mean another part below

    void Disabled() override;

  private:
    void Relay(const Function& handler, engine::UiEventKind kind, Event& event);

    engine::script::Table luaCtrl;
    Function beginDragHandler, dragHandler, endDragHandler, pointerClickHandler, pointerDownHandler,
        pointerUpHandler;
    PassedPresses presses_;
};
