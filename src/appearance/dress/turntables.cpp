#include "appearance/dress/turntables.h"

#include "core/game_const.h"
#include "engine/base/time.h"
#include "engine/platform/input.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/screen_points.h"

void Seat::Reset() {
    GetTransform()->SetLocalRotation(engine::noRotation);
}

void Seat::Turn(engine::Vec2 position) {
    if (lastPosition) GetTransform()->Rotate({0, lastPosition->x - position.x, 0});  // a degree a pixel
    lastPosition = position;
}

void Seat::Update() {
    if (!EnableSeat) return;
    if (const auto touches = engine::Input::Get().Touches(); !touches.empty()) {
        const engine::Touch& touch = touches.front();
        if (touch.phase == engine::TouchPhase::Began) lastPosition = touch.position;
        if (touch.phase == engine::TouchPhase::Moved || touch.phase == engine::TouchPhase::Cancelled)
            Turn(touch.position);
    } else if (engine::Input::Get().IsMouseDown(1)) {
        Turn(engine::Input::Get().MousePosition());
    } else {
        lastPosition.reset();
    }
}

void SeatMgr::Describe(engine::TypeBuilder<SeatMgr>& type) {
    type.Fields<&SeatMgr::seat>();
}

void SeatMgr::AddScript() {
    if (!seat) return;
    Seat* turntable = seat->Owner()->GetComponent<Seat>();
    if (!turntable) turntable = seat->Owner()->AddComponent<Seat>();
    turntable->EnableSeat = true;
    turntable->Reset();
}

void SeatMgr::Started() {
    StartRoutine(Watch());
}

engine::Routine SeatMgr::Watch() {
    for (;;) {
        co_await engine::WaitSeconds{0.2f};
        if (seat) continue;
        for (engine::SceneObject* child : Owner()->Children()) {
            if (child->Layer() != GameConst::Layers::Actor) continue;
            seat = child->GetTransform();
            AddScript();
        }
    }
}

SeatRotationListern::SeatRotationListern()
    : UiEventHandler(
          {engine::UiEventKind::BeginDrag, engine::UiEventKind::Drag, engine::UiEventKind::EndDrag}) {}

void SeatRotationListern::Describe(engine::TypeBuilder<SeatRotationListern>& type) {
    type.Fields<&SeatRotationListern::targetTransform, &SeatRotationListern::dir>();
}

void SeatRotationListern::HandleEvent(engine::UiEventKind kind, engine::UiEvent& event) {
    if (kind == engine::UiEventKind::BeginDrag) OnBeginDrag(event);
    if (kind == engine::UiEventKind::Drag) OnDrag(event);
    if (kind == engine::UiEventKind::EndDrag) OnEndDrag(event);
}

engine::RectTransform* SeatRotationListern::Rect() const {
    return dynamic_cast<engine::RectTransform*>(GetTransform());
}

engine::Vec2 SeatRotationListern::LocalPoint(const engine::UiEvent& event) const {
    if (!Rect()) return lastPos;
    const auto point = engine::ScreenToLocalPoint(*Rect(), event.position, event.PressCamera());
    return point ? *point : lastPos;
}

void SeatRotationListern::OnBeginDrag(engine::UiEvent& eventData) {
    dragging = true;
    lastDragTime = engine::Time::RealNow();
    lastPos = LocalPoint(eventData);
}

void SeatRotationListern::OnDrag(engine::UiEvent& eventData) {
    lastDragTime = engine::Time::RealNow();
    const engine::Vec2 curPos = LocalPoint(eventData);
    const float width = Rect() ? Rect()->LocalRect().width : 0;
    if (targetTransform && width > 0) {
        targetTransform->Rotate(dir *
                                ((curPos.x - lastPos.x) * 360 / width));  // the whole width is a full turn
    }
    lastPos = curPos;
}

void SeatRotationListern::OnEndDrag(engine::UiEvent&) {
    dragging = false;
}

bool SeatRotationListern::IsDragging() const {
    return dragging && engine::Time::RealNow() - lastDragTime < 0.3;
}

void SeatRotationListern::ResetPosi(engine::Vec3 scale) {
    if (targetTransform) targetTransform->SetLocalScale(scale);
}
