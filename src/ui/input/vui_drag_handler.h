#pragma once
// Drags of an object as events, for widgets that are put together by code:
//     VuiDragHandler::Get(card)->onDrag.Add(this, &Turntable::Turn);

#include "ui/input/pointer_methods.h"

class VuiDragHandler : public engine::Component, public PointerMethods<VuiDragHandler> {
    TARN_TYPE(VuiDragHandler, engine::Component, "VuiDragHandler")
  public:
    using Event = engine::UiEvent;
    using PointerEvetCallBackFunc = engine::Callback<void(engine::SceneObject*, Event&)>;
    engine::Event<engine::SceneObject*, Event&> onBeginDrag, onDrag, onEndDrag, onDrop;

    static VuiDragHandler* Get(engine::SceneObject* go);  // added when there is none
    static VuiDragHandler* Get(engine::Transform* tran) { return Get(tran ? tran->Owner() : nullptr); }

    void OnBeginDrag(Event& event) { onBeginDrag(Owner(), event); }
    void OnDrag(Event& event) { onDrag(Owner(), event); }
    void OnEndDrag(Event& event) { onEndDrag(Owner(), event); }
    void OnDrop(Event& event) { onDrop(Owner(), event); }
};
