#pragma once
// Tells a window's script how its button is used: pressed, released, clicked, held, clicked twice. Each function gets the
// script's table and the button's object. Once there is a function for two clicks, a single one is told only when no
// second one has come in time. A PolygonShape beside it limits where it feels, and `shouldPassEvent` lets the touch
// through to what lies below.

#include <vector>

#include "engine/script/handles.h"
#include "ui/input/objects_under.h"
#include "ui/input/pointer_methods.h"

namespace engine {
class PolygonShape;
}

class ButtonEventCom : public engine::Component, public PointerMethods<ButtonEventCom> {
    TARN_TYPE(ButtonEventCom, engine::Component, "ButtonEventCom")
  public:
    using Event = engine::UiEvent;
    using Function = engine::script::Function;
    static constexpr double longPressSeconds = 0.75, doubleClickSeconds = 0.2;
    static void Describe(engine::TypeBuilder<ButtonEventCom>& type);

    bool shouldPassEvent = false;
    void InitTable(engine::script::Table scripts) { table = std::move(scripts); }
    // 0 press, 1 release, 2 click, 3 long press, 4 double click
    void RegisterEvent(int idx, const Function& func);
    void RemoveEvent(int idx, const Function& func);

    void OnPointerDown(Event& event);
    void OnPointerUp(Event& event);
    void OnPointerClick(Event& event);
    // To what lies right below the button; to the front object when the pointer isn't over it.
    void PassEvent(Event& event, engine::UiEventKind kind);

    void Started() override;
    void Update() override;
    void Disabled() override;
    void Destroyed() override;

  private:
    Function* Slot(int idx);
    bool IsInside(const Event& event) const;
    void Tell(const Function& func) const { func.Call(table, Owner()); }

    Function onPointerDown, onPointerUp, onClick, onLongPress, onDoubleClick;
    engine::script::Table table;
    double lastDownTime = 0, lastClickdTime = 0;
    bool isDown = false, isLongPress = false;
    bool isOwnPress_ = false;  // and not one that went through
    PassedPresses presses_;
    bool isCliskced = false;            // a click waits for a second one
    std::vector<Function> luaFuncList;  // to be let go of at the end
    engine::Ref<engine::PolygonShape> polygonCollider;
};
