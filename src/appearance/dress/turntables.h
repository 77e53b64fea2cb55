#pragma once
// Let the player turn a model that is shown for looking at: by dragging anywhere (Seat), or over an element of
// a window (SeatRotationListern).

#include "engine/ui/event_system.h"

namespace engine {
class RectTransform;
}

class Seat : public engine::Component {
    TARN_TYPE(Seat, engine::Component, "Seat")
  public:
    bool EnableSeat = false;
    void Reset();  // faces forward again
    void Update() override;
    void Disabled() override { LetGo(); }

  private:
    void FollowFinger();
    void FollowMouse();
    void Turn(engine::Vec2 position);
    void LetGo();

    std::optional<int> finger_;  // that turns it; those that hold a button or a list don't
    std::optional<engine::Vec2> lastPosition;
};

// Gives a Seat to the model that appears among its children.
class SeatMgr : public engine::Component {
    TARN_TYPE(SeatMgr, engine::Component, "SeatMgr")
  public:
    static void Describe(engine::TypeBuilder<SeatMgr>& type);
    engine::Ref<engine::Transform> seat;
    void AddScript();
    void Started() override;

  private:
    void FindModel();
};

class SeatRotationListern : public engine::Component, public engine::UiEventHandler {
    TARN_TYPE(SeatRotationListern, engine::Component, "SeatRotationListern")
  public:
    SeatRotationListern();
    static void Describe(engine::TypeBuilder<SeatRotationListern>& type);
    engine::Ref<engine::Transform> targetTransform;
    engine::Vec3 dir{0, 1,
                     0};  // the axis, as the target sees it; downwards, what is near goes with the finger

    void OnBeginDrag(engine::UiEvent& eventData);
    void OnDrag(engine::UiEvent& eventData);
    void OnEndDrag(engine::UiEvent& eventData);
    void ResetPosi(engine::Vec3 scale);
    static bool IsClockwise(engine::Vec3 cur, engine::Vec3 refer) { return cur.x >= refer.x; }
    bool IsDragging() const;

    void HandleEvent(engine::UiEventKind kind, engine::UiEvent& event) override;

  private:
    engine::RectTransform* Rect() const;
    engine::Vec2 LocalPoint(const engine::UiEvent& event) const;

    engine::Vec2 lastPos{0, 0};
    bool dragging = false;
    double lastDragTime = 0;
};
