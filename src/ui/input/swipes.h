#pragma once
// Swipes to the left and right: each drag gives one as soon as it is long enough.

#include "engine/script/handles.h"
#include "engine/tween/tween.h"
#include "engine/ui/layout.h"
#include "engine/ui/scroll_rect.h"
#include "ui/input/pointer_methods.h"

class SwipeListener : public engine::Component, public PointerMethods<SwipeListener> {
    TARN_TYPE(SwipeListener, engine::Component, "SwipeListener")
  public:
    using Event = engine::UiEvent;
    static void Describe(engine::TypeBuilder<SwipeListener>& type);
    float dragDist = 0.5f;  // pixels, more than that is a swipe
    virtual void TriggerEvent() = 0;

    void OnBeginDrag(Event& event);
    void OnDrag(Event& event);
    void OnEndDrag(Event& event);

  protected:
    bool isRight = false;  // the last one went towards the left, to what lies on the right

  private:
    engine::Vec2 beginPos{0, 0};
    bool dragFlg = false;
};

// Tells a script: func(table, isRight).
class CustomDragSupport : public SwipeListener {
    TARN_TYPE(CustomDragSupport, SwipeListener, "CustomDragSupport")
  public:
    void RegisterLuaEvent(engine::script::Table table, engine::script::Function func);
    void TriggerEvent() override;

  private:
    engine::script::Table eventTable;
    engine::script::Function eventFunc;
};

// Turns the pages of a horizontal list.
class CustomDragEvent : public SwipeListener {
    TARN_TYPE(CustomDragEvent, SwipeListener, "CustomDragEvent")
  public:
    static void Describe(engine::TypeBuilder<CustomDragEvent>& type);
    engine::Ref<engine::ScrollRect> scrollRect;
    engine::Ref<engine::RectTransform> cell;               // as large as each of them
    int cellCountToRoll = 5;                               // cells of a page
    float duration = 1;                                    // seconds
    engine::Ref<engine::RectTransform> rightPos, leftPos;  // mark where a page ends and begins
    void TriggerEvent() override;
    void Created() override;

  private:
    engine::Ref<engine::HorizontalLayoutGroup> layoutGroup;
    engine::Tween moving_;  // to the next page
};
