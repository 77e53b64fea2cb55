#pragma once
// Tell a window's script of one gesture each. Both call func(table) only when they have both.

#include "engine/script/handles.h"
#include "ui/input/pointer_methods.h"

// A swipe to either side over a quarter of the screen. The first one ends its work.
class CanvasTouchCtrl : public engine::Component, public PointerMethods<CanvasTouchCtrl> {
    TARN_TYPE(CanvasTouchCtrl, engine::Component, "CanvasTouchCtrl")
  public:
    using Event = engine::UiEvent;
    static void Describe(engine::TypeBuilder<CanvasTouchCtrl>& type);
    engine::script::Table luactrl;
    engine::script::Function luafunc;
    void InitLua(engine::script::Table lua, engine::script::Function func);
    void TouchEndAndJudge();

    void OnDrag(Event&) {}  // no drag reaches what lies behind
    void OnBeginDrag(Event&) {}
    void OnEndDrag(Event&) {}
    void OnPointerUp(Event& event);
    void OnPointerExit(Event& event);
    void OnPointerDown(Event& event);

  private:
    bool enableUse = true;
    engine::Vec3 inputDownPos{0, 0, 0}, inputUpPos{0, 0, 0};
};

// A press that lasts, reported once; the finger may wander off meanwhile.
class LongPressTriggerEvent : public engine::Component, public PointerMethods<LongPressTriggerEvent> {
    TARN_TYPE(LongPressTriggerEvent, engine::Component, "LongPressTriggerEvent")
  public:
    using Event = engine::UiEvent;
    static void Describe(engine::TypeBuilder<LongPressTriggerEvent>& type);
    float triggerTime = 1;  // seconds
    void RegisterLuaEvent(engine::script::Table _table, engine::script::Function _func);
    void Trigger();

    void OnPointerDown(Event& event);
    void OnPointerUp(Event& event);
    void Update() override;
    void Disabled() override { isPressing = false; }  // it won't hear of the release

  private:
    bool isPressing = false, hasTriggered = false;
    float pressTime = 0;
    engine::script::Table table;
    engine::script::Function func;
};
