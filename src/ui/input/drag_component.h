#pragma once
// Lets the player drag a part of a window about, whole within a rectangle. A press without a drag is a click.

#include "engine/script/handles.h"
#include "engine/ui/rect_transform.h"
#include "ui/input/pointer_methods.h"

class DragComponent : public engine::Component, public PointerMethods<DragComponent> {
    TARN_TYPE(DragComponent, engine::Component, "DragComponent")
  public:
    using Event = engine::UiEvent;
    using Function = engine::script::Function;
    using NeededTransform = engine::RectTransform;
    static void Describe(engine::TypeBuilder<DragComponent>& type);

    engine::Ref<engine::RectTransform> uiRootRect;        // none: the whole canvas
    engine::Ref<engine::RectTransform> movingTargetRect;  // none: its own object's

    // Called without arguments, in this order. One each; the function before is let go.
    void AddClickEvent(const Function& func) { Replace(luafunc, func); }
    void AddPlusClickEvent(const Function& func) { Replace(plusLuafunc, func); }
    void Release();

    void OnDrag(Event& event);
    void OnBeginDrag(Event&) { moving = handleToMove = true; }
    void OnEndDrag(Event&) { moving = false; }
    void OnPointerExit(Event&) {}
    void OnPointerDown(Event&) { handleToMove = false; }
    void OnPointerUp(Event& event);

    void Started() override;
    void Destroyed() override { Release(); }

  private:
    static void Replace(Function& held, const Function& func);

    float targetWidth = 0, targetHeight = 0;
    bool moving = false;
    bool handleToMove = true;  // false: the press may still be a click
    Function luafunc, plusLuafunc;
};
