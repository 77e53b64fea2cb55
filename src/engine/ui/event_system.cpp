/*
 * Turns mouse, fingers and keys into events for the components of the UI. Process first drops a
 * selection that has gone inactive, then takes each pointer through raycast, hover, press, drag
 * and release, and last sends keys to the selected object. What a pointer has pressed, drags and
 * holds stays in its slot of pointers_ from one update to the next. Delivery goes through Execute,
 * which also keeps a second finger away from a handler that another one holds.
 */
#include "engine/ui/event_system.h"

#include <algorithm>

#include "engine/base/time.h"
#include "engine/gfx/camera.h"
#include "engine/platform/input.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas.h"
#include "engine/ui/graphic.h"
#include "engine/ui/mask.h"
#include "engine/ui/screen_points.h"
#include "engine/ui/ui_system.h"

namespace engine {

namespace {

constexpr int mousePointer = -1;
constexpr float doubleClickSeconds = 0.3f;

// What only the finger that holds a handler may do with it.
bool IsForOneFinger(UiEventKind kind) {
    switch (kind) {
        case UiEventKind::PointerDown:
        case UiEventKind::PointerUp:
        case UiEventKind::PointerClick:
        case UiEventKind::InitializePotentialDrag:
        case UiEventKind::BeginDrag:
        case UiEventKind::Drag:
        case UiEventKind::EndDrag:
            return true;
        // Hovering, scrolling, dropping and the events of selection and keys get through no matter
        // which finger holds the handler.
        default:
            return false;
    }
}

Ref<EventSystem>& TheCurrent() {
    static Ref<EventSystem> current;
    return current;
}

// Masks cut off what is drawn as part of the canvas that they stand in, so not beyond a canvas with an order
// of its own.
bool IsCutOff(const Graphic& graphic, const Canvas& canvas, const Vec2& position, const Camera* camera) {
    for (const SceneObject* at = graphic.Owner(); at && at != canvas.Owner();) {
        // Steps up before looking, so a mask on the graphic's own object doesn't count, while one
        // on the canvas's object does.
        at = at->Parent();
        const auto* clip = at->GetComponent<RectMask>();
        const auto* mask = at->GetComponent<Mask>();
        if ((clip && clip->IsEnabled()) || (mask && mask->IsEnabled())) {
            if (!ContainsScreenPoint(*RectOf(at), position, camera)) return true;
        }
    }
    return false;
}

bool IsHit(const Graphic& graphic, const Canvas& canvas, const Vec2& position, const Camera* camera) {
    // The flag and the rectangle come first, so that the walk up through the masks is made only
    // for graphics under the point.
    return graphic.raycastTarget && ContainsScreenPoint(*graphic.Rectangle(), position, camera) &&
           GroupStateOf(graphic.Owner()).blocksRaycasts && !IsCutOff(graphic, canvas, position, camera) &&
           graphic.IsHitAt(position, camera);
}

// Calls take(hit) for everything under the point, front first, until it returns false.
template <class F>
void FindHits(const Vec2& position, F&& take) {
    const std::vector<Canvas*>& canvases = UiSystem::Get().Canvases();
    for (size_t c = canvases.size(); c-- > 0;) {
        Canvas* canvas = canvases[c];
        const auto* raycaster = canvas->GetComponent<GraphicRaycaster>();
        if (!raycaster || !raycaster->IsEnabled()) continue;
        const std::vector<Canvas::Target>& targets = canvas->Targets();
        if (targets.empty()) continue;
        Camera* camera = canvas->WorldCamera();
        const Ray ray = ScreenPointToRay(position, camera);
        const Matrix toCanvas = canvas->GetTransform()->WorldToLocal();
        // With w 1 the origin is moved along with the canvas; with w 0 the direction is only
        // turned and scaled.
        const Vec3 from(toCanvas * Vec4(ray.origin, 1)), way(toCanvas * Vec4(ray.direction, 0));
        // How far x and y go for each unit of z, so that one ray serves targets at different
        // depths. From (0, 0, -10) along (1, 0, 5) the slope is (0.2, 0), and a target at depth 0
        // is met at (2, 0).
        const Vec2 slope = Vec2(way) / way.z;
        for (size_t t = targets.size(); t-- > 0;) {
            const Canvas::Target& target = targets[t];
            const Vec2 at = Vec2(from) + slope * (target.depth - from.z);
            const Rect& bounds = target.bounds;
            // A quick test against the bounds in canvas space, edges included, before the full one
            // in IsHit.
            if (at.x < bounds.x || at.y < bounds.y || at.x > bounds.Right() || at.y > bounds.Top()) continue;
            if (IsHit(*target.graphic, *canvas, position, camera) &&
                !take(UiHit{target.graphic->Owner(), canvas, camera}))
                return;
        }
    }
}

}  // namespace

EventTrigger::EventTrigger() : UiEventHandler({}) {
    // Relies on Cancel being the last kind; one added after it would not be taken. As each of
    // these kinds counts as handled, even without an entry for it, HandlerFor stops at this object
    // and parents don't get the event.
    for (int kind = 0; kind <= static_cast<int>(UiEventKind::Cancel); ++kind)
        AlsoHandle({static_cast<UiEventKind>(kind)});
}

void EventTrigger::HandleEvent(UiEventKind kind, UiEvent& event) {
    const std::vector<Entry> now = entries;  // a handler may change the list
    for (const Entry& entry : now) {
        if (entry.kind == kind) entry.call(event);
    }
}

void EventSystem::Describe(TypeBuilder<EventSystem>& type) {
    type.Fields<&EventSystem::dragThreshold>();
}

EventSystem* EventSystem::Current() {
    return TheCurrent().Get();
}

void EventSystem::UpdateCurrent() {
    if (EventSystem* current = Current()) current->Process();
}

void EventSystem::Enabled() {
    TheCurrent() = this;
}

void EventSystem::Disabled() {
    // Another system may have been enabled since and become the current one; that one stays.
    if (TheCurrent() == this) TheCurrent() = nullptr;
}

// --- Delivery

bool EventSystem::Execute(SceneObject* object, UiEventKind kind, UiEvent& event) {
    if (!object || !object->IsActiveInHierarchy()) return false;
    bool handled = false;
    // Size and component are read anew in each round, since a handler may add or remove
    // components.
    for (size_t i = 0; i < object->Components().size(); ++i) {
        if (Execute(*object->Components()[i], kind, event)) handled = true;
    }
    return handled;
}

bool EventSystem::Execute(Component& component, UiEventKind kind, UiEvent& event) {
    auto* handler = component.IsActiveAndEnabled() ? As<UiEventHandler>(&component) : nullptr;
    if (!handler || !handler->Handles(kind)) return false;
    EventSystem* current = Current();
    // Pressing and dragging claim the handler for this pointer; the other one-finger kinds only
    // check that no other pointer has it. Without a current system nothing is held and the event
    // goes straight through.
    if (current && IsForOneFinger(kind) && !handler->TakesSeveralFingers()) {
        if (current->IsHeldByAnother(component, event.pointer)) return false;
        if (kind == UiEventKind::PointerDown || kind == UiEventKind::BeginDrag || kind == UiEventKind::Drag)
            current->Hold(component, event.pointer);
    }
    component.CallGuarded([&] { handler->HandleEvent(kind, event); });
    return true;
}

// Finds the nearest object, starting with the given one, that would take the event, without
// sending it. Disabled handlers are passed over.
SceneObject* EventSystem::HandlerFor(SceneObject* object, UiEventKind kind) {
    for (SceneObject* at = object; at; at = at->Parent()) {
        for (Component* component : at->Components()) {
            auto* handler =
                component->IsActiveAndEnabled() ? dynamic_cast<UiEventHandler*>(component) : nullptr;
            if (handler && handler->Handles(kind)) return at;
        }
    }
    return nullptr;
}

// Only the nearest handler is tried. If it refuses because another finger holds it, the result is
// null and its parents aren't asked.
SceneObject* EventSystem::ExecuteUpwards(SceneObject* object, UiEventKind kind, UiEvent& event) {
    SceneObject* handler = HandlerFor(object, kind);
    return handler && Execute(handler, kind, event) ? handler : nullptr;
}

void EventSystem::SetSelected(SceneObject* object) {
    // A handler of Deselect or Select that selects something itself is ignored, which keeps the
    // two events from nesting.
    if (selecting_ || selected_ == object) return;
    selecting_ = true;
    UiEvent event;
    Execute(selected_.Get(), UiEventKind::Deselect, event);
    // Changed between the two events: Deselect still finds the old selection in place, Select the
    // new one. Null selects nothing, as Execute ignores it.
    selected_ = object;
    Execute(object, UiEventKind::Select, event);
    selecting_ = false;
}

// --- Who holds what

void EventSystem::Hold(Component& component, int number) {
    for (Pointer& pointer : pointers_) {
        // Only a pointer that is down can hold something, since Release is what empties the list
        // again.
        if (!pointer.isDown || pointer.event.pointer != number) continue;
        if (std::find(pointer.held.begin(), pointer.held.end(), &component) == pointer.held.end())
            pointer.held.emplace_back(&component);
    }
}

bool EventSystem::IsHeldByAnother(const Component& component, int number) const {
    return std::any_of(pointers_.begin(), pointers_.end(), [&](const Pointer& pointer) {
        return pointer.event.pointer != number &&
               std::find(pointer.held.begin(), pointer.held.end(), &component) != pointer.held.end();
    });
}

// One free handler on the object is enough, even if another finger holds a second one there.
bool EventSystem::IsFreeFor(int number, const SceneObject& object, UiEventKind kind) const {
    return std::any_of(object.Components().begin(), object.Components().end(), [&](Component* component) {
        auto* handler = component->IsActiveAndEnabled() ? As<UiEventHandler>(component) : nullptr;
        return handler && handler->Handles(kind) &&
               (handler->TakesSeveralFingers() || !IsHeldByAnother(*component, number));
    });
}

// True for a touch that began beside the UI, or exactly on the excepted object, and has been the
// only finger since. Once a second finger joins, it stays false until the next press. An unknown
// pointer gives false too.
bool EventSystem::IsMeantForWorld(const Touch& touch, const SceneObject* exception) const {
    const Pointer* pointer = FindPointer(touch.isMouse ? mousePointer : touch.finger);
    if (!pointer || !pointer->wasAlone) return false;
    return pointer->isBesideUi || (exception && pointer->event.pressHit.object == exception);
}

// --- Finding what is under a pointer

void EventSystem::RaycastAll(const Vec2& position, std::vector<UiHit>& hits) const {
    hits.clear();
    FindHits(position, [&](const UiHit& hit) {
        hits.push_back(hit);
        return true;
    });
}

UiHit EventSystem::Raycast(const Vec2& position) const {
    UiHit first;
    FindHits(position, [&](const UiHit& hit) {
        first = hit;
        return false;
    });
    return first;
}

bool EventSystem::IsPointerOverUi(int pointer) const {
    const Pointer* known = FindPointer(pointer);
    return known && known->hovered;
}

// --- Pointers

EventSystem::Pointer& EventSystem::PointerOf(int number) {
    // Starts with the last slot and moves to the first unused one if that is taken: with slots 0
    // and 3 of four in use, it picks 1. When none is unused, the last slot is emptied and given to
    // the new pointer.
    Pointer* free = &pointers_.back();
    for (Pointer& known : pointers_) {
        if (known.inUse && known.event.pointer == number) return known;
        if (!known.inUse && free->inUse) free = &known;
    }
    *free = {};
    free->inUse = true;
    free->event.pointer = number;
    return *free;
}

const EventSystem::Pointer* EventSystem::FindPointer(int number) const {
    for (const Pointer& known : pointers_) {
        if (known.inUse && known.event.pointer == number) return &known;
    }
    return nullptr;
}

void EventSystem::Process() {
    // The inactive object gets no Deselect, as Execute skips it; it just stops receiving keys.
    if (selected_ && !selected_->IsActiveInHierarchy()) SetSelected(nullptr);
    // Before the keys, so that an object selected by a press gets the keys of the same update.
    ReadPointers();
    ProcessKeys();
}

void EventSystem::ReadPointers() {
    const Input& input = Input::Get();
    for (Pointer& pointer : pointers_) {
        // Freed only now, one update after the finger left, so that IsMeantForWorld could still
        // answer for its release.
        if (pointer.isLifted) pointer = {};
    }
    bool anyTouch = false;
    int down = 0;
    for (const Touch& touch : input.Touches()) {
        // The mouse is read separately below and must not be processed twice.
        if (touch.isMouse) continue;
        anyTouch = true;
        const bool cancelled = touch.phase == TouchPhase::Cancelled;
        const bool released = cancelled || touch.phase == TouchPhase::Ended;
        if (!released) ++down;
        ProcessPointer({touch.finger, touch.position, touch.isNew, released, cancelled, true});
    }
    for (Pointer& pointer : pointers_) {
        // After the loop, because Press sets wasAlone: two fingers that land in the same update
        // must both lose it.
        if (down > 1) pointer.wasAlone = false;
    }
    if (!anyTouch && !input.IsMouseFinger()) {
        ProcessPointer({mousePointer, input.MousePosition(), input.IsMousePressed(0),
                        input.IsMouseReleased(0), false, false});
    } else if (Pointer& mouse = PointerOf(mousePointer); mouse.isDown) {
        Release(mouse, true);  // a finger has taken over from it
    }
}

void EventSystem::ProcessPointer(const Sample& sample) {
    Pointer& pointer = PointerOf(sample.id);
    UiEvent& event = pointer.event;
    // A new finger has no earlier position, so its first delta must be zero.
    if (sample.pressed && sample.isTouch) event.position = sample.position;
    event.delta = sample.position - event.position;
    event.position = sample.position;
    // Looked up even when the pointer rests, since the UI may have moved beneath it.
    event.hit = Raycast(sample.position);
    Hover(pointer, event.hit.object.Get());
    if (sample.pressed) Press(pointer);
    if (!sample.pressed && event.delta != Vec2(0)) DragOn(event);
    // Press and release can come in one sample; in this order they still make a click.
    if (sample.released) Release(pointer, sample.cancelled);
    if (!sample.isTouch && Input::Get().MouseWheel() != Vec2(0)) {
        event.scroll = Input::Get().MouseWheel();
        ExecuteUpwards(event.hit.object.Get(), UiEventKind::Scroll, event);
    }
    if (!sample.released || !sample.isTouch) return;
    Hover(pointer, nullptr);  // a finger that has left hovers nowhere
    pointer.isLifted = true;
}

// Enter and exit run on every object of the chain that changes: leaving a child for its parent keeps the
// parent entered.
void EventSystem::Hover(Pointer& pointer, SceneObject* object) {
    SceneObject* before = pointer.hovered.Get();
    if (before == object) return;
    pointer.hovered = object;
    const Ref<SceneObject> now = object;
    // Goes up from the old object until a parent that also contains the new one. Moving from B to
    // C, both children of A, B gets the exit and C the enter, while A gets neither.
    for (SceneObject* at = before; at && (!now || !now->IsBelow(at)); at = at->Parent()) {
        Execute(at, UiEventKind::PointerExit, pointer.event);
    }
    for (SceneObject* at = now.Get(); at && (!before || !before->IsBelow(at)); at = at->Parent()) {
        Execute(at, UiEventKind::PointerEnter, pointer.event);
    }
}

void EventSystem::Press(Pointer& pointer) {
    UiEvent& event = pointer.event;
    SceneObject* object = event.hit.object.Get();
    pointer.isDown = pointer.wasAlone = true;
    pointer.isBesideUi = !object;
    event.mayClick = true;
    event.isDragging = false;
    // Set before InitializePotentialDrag goes out, so that its handler can turn it off and have
    // the drag begin with the first movement.
    event.useDragThreshold = true;
    event.pressPosition = event.position;
    event.pressHit = event.hit;
    const SceneObject* nearest = HandlerFor(object, UiEventKind::PointerDown);
    // Another finger holds the nearest handler, so this press takes nothing: no click, no drag,
    // and the selection stays.
    if (nearest && !IsFreeFor(event.pointer, *nearest, UiEventKind::PointerDown)) {
        event.pressed = event.dragged = nullptr;
        return;
    }
    // A press inside the selected object keeps the selection; one anywhere else ends it.
    if (selected_ && HandlerFor(object, UiEventKind::Select) != selected_.Get()) SetSelected(nullptr);
    SceneObject* taker = ExecuteUpwards(object, UiEventKind::PointerDown, event);
    // Nobody took the press, so whoever would take a click counts as pressed and gets PointerUp
    // and PointerClick later. The hit is read again because a handler has run since.
    if (!taker) taker = HandlerFor(event.hit.object.Get(), UiEventKind::PointerClick);
    // Counts on if the same object is pressed again within 0.3 seconds of the last press: a second
    // press after 0.2 seconds gives 2, one after 0.4 gives 1. This needs event.pressed from the
    // last time, which Release leaves in place.
    event.clickCount = taker && event.pressed == taker && Time::Real() - event.clickTime < doubleClickSeconds
                           ? event.clickCount + 1
                           : 1;
    event.clickTime = Time::Real();
    event.pressed = taker;
    event.dragged = HandlerFor(event.hit.object.Get(), UiEventKind::Drag);
    Execute(event.dragged.Get(), UiEventKind::InitializePotentialDrag, event);
}

void EventSystem::DragOn(UiEvent& event) {
    if (!event.dragged) return;
    const Vec2 way = event.position - event.pressPosition;
    const auto threshold = static_cast<float>(dragThreshold);
    if (!event.isDragging) {
        // Compares squares, which saves the root: with a threshold of 10, a way of (6, 7) gives 85
        // < 100 and waits, while (8, 7) gives 113 and starts the drag.
        if (event.useDragThreshold && glm::dot(way, way) < threshold * threshold) return;
        // Another finger may have it. Then this one drags nothing, but hasn't meant a click either.
        event.isDragging = IsFreeFor(event.pointer, *event.dragged, UiEventKind::Drag);
        if (!event.isDragging) event.dragged = nullptr;
        Execute(event.dragged.Get(), UiEventKind::BeginDrag, event);
    }
    // A drag taken by another object than the pressed one, such as a list around a button, ends
    // the press without a click. If both are the same object, a click remains possible.
    if (event.pressed != event.dragged) {
        Execute(event.pressed.Get(), UiEventKind::PointerUp, event);
        event.mayClick = false;
        event.pressed = nullptr;
    }
    Execute(event.dragged.Get(), UiEventKind::Drag, event);
}

void EventSystem::Release(Pointer& pointer, bool cancelled) {
    UiEvent& event = pointer.event;
    Execute(event.pressed.Get(), UiEventKind::PointerUp, event);
    SceneObject* under = event.hit.object.Get();
    // Clicks only if the pointer is still over what it pressed; sliding off to something else
    // gives none. A cancelled pointer neither clicks nor drops, but PointerUp and EndDrag still go
    // out, so no handler is left in the middle.
    if (!cancelled && event.mayClick && event.pressed &&
        HandlerFor(under, UiEventKind::PointerClick) == event.pressed.Get()) {
        Execute(event.pressed.Get(), UiEventKind::PointerClick, event);
    } else if (!cancelled && event.isDragging) {
        // Sent before EndDrag and before dragged is cleared, so that the receiver can still see
        // what is being dropped.
        ExecuteUpwards(under, UiEventKind::Drop, event);
    }
    if (event.isDragging) Execute(event.dragged.Get(), UiEventKind::EndDrag, event);
    event.mayClick = event.isDragging = false;
    event.dragged = nullptr;
    pointer.isDown = false;
    // Last, so that other fingers can claim these handlers only after they have had their closing
    // events.
    pointer.held.clear();
}

// --- Keys

void EventSystem::ProcessKeys() {
    if (!selected_) return;
    UiEvent event;
    Execute(selected_.Get(), UiEventKind::UpdateSelected, event);
    // The selected object can keep the keys for itself, as a field for text would, and then they
    // neither move, submit nor cancel.
    if (event.tookKeys) return;
    const Input& input = Input::Get();
    constexpr struct {
        Key key;
        Vec2 direction;
    } arrows[] = {{Key::Left, {-1, 0}}, {Key::Right, {1, 0}}, {Key::Up, {0, 1}}, {Key::Down, {0, -1}}};
    for (const auto& arrow : arrows) {
        if (!input.IsKeyPressed(arrow.key)) continue;
        event.move = arrow.direction;
        // The selection is read anew for each key, since a handler may change it: Enter in the
        // same update goes to the object that a move has just selected.
        Execute(selected_.Get(), UiEventKind::Move, event);
    }
    if (input.IsKeyPressed(Key::Enter)) Execute(selected_.Get(), UiEventKind::Submit, event);
    if (input.IsKeyPressed(Key::Escape)) Execute(selected_.Get(), UiEventKind::Cancel, event);
}

}  // namespace engine
