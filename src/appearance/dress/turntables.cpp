/*
 * Turns a shown model about an axis as the pointer moves sideways. Seat polls mouse and touches
 * each frame and turns its own transform by the difference to the position it kept from before.
 * SeatMgr looks among its children at intervals until one on the Actor layer turns up, and puts an
 * enabled Seat on it. SeatRotationListern works without polling: UI drag events reach it through
 * HandleEvent, a begin storing the point from which the next drag measures its turn of
 * targetTransform.
 */
#include "appearance/dress/turntables.h"

#include "core/game_const.h"
#include "engine/base/time.h"
#include "engine/platform/input.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/screen_points.h"

namespace {

// It has come down on something that hears of it. Pictures and panels let it through.
bool IsForWindow(const engine::Touch& touch) {
    using engine::EventSystem, engine::UiEventKind;
    const EventSystem* events = EventSystem::Current();
    engine::SceneObject* hit = events ? events->Raycast(touch.position).object.Get() : nullptr;
    return std::ranges::any_of(
        std::array{UiEventKind::PointerDown, UiEventKind::PointerClick, UiEventKind::Drag},
        [&](UiEventKind kind) { return EventSystem::HandlerFor(hit, kind) != nullptr; });
}

}  // namespace

void Seat::Reset() {
    GetTransform()->SetLocalRotation(engine::noRotation);
}

void Seat::Turn(engine::Vec2 position) {
    // The first position after a LetGo is only remembered, so the model doesn't jump to the
    // pointer. From x 100 to x 110 the turn is -10 degrees.
    if (lastPosition) GetTransform()->Rotate({0, lastPosition->x - position.x, 0});  // a degree a pixel
    lastPosition = position;
}

void Seat::LetGo() {
    finger_.reset();
    lastPosition.reset();
}

void Seat::Update() {
    if (!EnableSeat) {
        LetGo();
    } else if (engine::Input::Get().Touches().empty()) {
        // lastPosition stays, as the mouse needs it from one frame to the next; FollowMouse drops
        // it when the button is up.
        finger_.reset();
        FollowMouse();
    } else {
        FollowFinger();
    }
}

void Seat::FollowMouse() {
    if (engine::Input::Get().IsMouseDown(1)) {
        Turn(engine::Input::Get().MousePosition());
    } else {
        lastPosition.reset();
    }
}

void Seat::FollowFinger() {
    using engine::TouchPhase;
    for (const engine::Touch& touch : engine::Input::Get().Touches()) {
        // A second finger can't take over while one is held. When the held number returns as a new
        // touch, the old hold goes first, so landing on a control leaves finger_ empty and later
        // moves are skipped.
        if (touch.isNew && (!finger_ || finger_ == touch.finger)) {
            LetGo();
            if (IsForWindow(touch)) continue;
            finger_ = touch.finger;
            lastPosition = touch.position;
        }
        if (finger_ != touch.finger) continue;
        if (touch.phase == TouchPhase::Moved || touch.phase == TouchPhase::Cancelled) Turn(touch.position);
        if (touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Cancelled) LetGo();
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
    constexpr float pause = 0.2f;
    CallLater(pause, [this] { CallEvery(pause, [this] { FindModel(); }); });
}

void SeatMgr::FindModel() {
    if (seat) return;
    for (engine::SceneObject* child : Owner()->Children()) {
        if (child->Layer() != GameConst::Layers::Actor) continue;
        seat = child->GetTransform();
        AddScript();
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
    // Falling back to lastPos makes the difference zero, so a point that can't be worked out turns
    // nothing.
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
    // A width of 0, also used without a rect, would divide by zero. With a width of 400, going 100
    // to the right turns 90 degrees about a dir of (0, 1, 0).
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
    // EndDrag may be long in coming while the pointer rests, so a drag counts only for 0.3 seconds
    // after its last event.
    return dragging && engine::Time::RealNow() - lastDragTime < 0.3;
}

void SeatRotationListern::ResetPosi(engine::Vec3 scale) {
    if (targetTransform) targetTransform->SetLocalScale(scale);
}
