/*
 * Turns single events into the state of keys, mouse and touches that holds for one frame.
 * BeginFrame clears what was true of the last frame only, lets the touches age and then passes the
 * injected events to Take, which real events go through as well. FixedStepDone marks the touches
 * that a fixed step could see. Mouse and touches feed each other: the primary button makes a
 * touch, and finger 0 moves the mouse and presses its button.
 */
#include "engine/platform/input.h"

#include "engine/base/time.h"
#include "engine/platform/window.h"

namespace engine {

namespace {

// The SDL side clears the sign bit of its finger ids, so none of them equals -1.
constexpr int64_t mouseSource = -1;

// A beginning waits no longer than this for a fixed step: with the game's time at a stand there is none.
constexpr double longestWait = 0.12;

}  // namespace

Input& Input::Get() {
    static Input input;
    return input;
}

void Input::SetGyroscope(bool on) {
    gyroscopeOn_ = on && Window::StartGyroscope();
    if (!on) Window::StopGyroscope();
    if (!gyroscopeOn_) gyroscopeRate_ = {0, 0, 0};
}

void Input::BeginFrame() {
    pressed_.reset();
    released_.reset();
    mousePressed_ = mouseReleased_ = 0;
    mouseDelta_ = wheel_ = {0, 0};
    typing_.clear();
    size_t kept = 0;
    for (size_t i = 0; i < touchCount_; ++i) {
        Touch touch = touches_[i];
        const Contact contact = contacts_[i];
        // The end has been shown for a frame, and only now does the touch go.
        if (touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Cancelled) continue;
        touch.isNew = false;
        touch.delta = {0, 0};
        const bool isSeen = contact.seenByFixedStep || Time::RealExact() - contact.since > longestWait;
        // A tap that goes down and up within one frame shows Began first. Once a fixed step has
        // seen it, or 0.12 seconds are over, the next frame shows Ended, and the one after that
        // drops it.
        if (touch.phase != TouchPhase::Began || isSeen) {
            touch.phase = contact.isUp ? contact.end : TouchPhase::Stationary;
        }
        touches_[kept] = touch;
        contacts_[kept++] = contact;
    }
    touchCount_ = kept;
    // The list is swapped out first, because Take may put a move back into injected_, and that one
    // belongs to the next frame.
    for (const InputEvent& event : std::exchange(injected_, {})) Take(event);
}

void Input::FixedStepDone() {
    for (size_t i = 0; i < touchCount_; ++i) contacts_[i].seenByFixedStep = true;
}

void Input::Take(const InputEvent& event) {
    using Kind = InputEvent::Kind;
    const auto key = static_cast<size_t>(event.key);
    // Where a touch began must be seen, however far it goes in a long frame: a joystick comes to that place. So it
    // moves with the next frame.
    const auto hasJustBegun = [this](int64_t source) {
        const size_t i = Find(source);
        return i != touchCount_ && touches_[i].isNew;
    };
    switch (event.kind) {
        case Kind::KeyDown:
            typing_.push_back(event);
            typing_.back().withShift = IsKeyDown(Key::Shift);
            typing_.back().withControl = IsKeyDown(Key::Control);
            // A repeat finds the key down already: it is typed again, but not pressed again.
            if (!down_[key]) pressed_[key] = true;
            down_[key] = true;
            break;
        case Kind::KeyUp:
            if (down_[key]) released_[key] = true;
            down_[key] = false;
            break;
        case Kind::MouseMoved:
            if (hasJustBegun(mouseSource)) return injected_.push_back(event);
            isMouseFinger_ = false;
            MoveMouse(event.position);
            Move(mouseSource, event.position, 0);
            break;
        case Kind::MouseDown:
            isMouseFinger_ = false;
            MoveMouse(event.position);
            PressMouse(static_cast<int>(event.number & 7), true);
            if (event.number == 0) Begin(mouseSource, event.position, 0);
            break;
        case Kind::MouseUp:
            MoveMouse(event.position);
            PressMouse(static_cast<int>(event.number & 7), false);
            if (event.number == 0) End(mouseSource, event.position, TouchPhase::Ended);
            break;
        case Kind::Wheel:
            wheel_ += event.position;
            break;
        case Kind::TouchBegan:
            Begin(event.number, event.position, event.radius);
            break;
        case Kind::TouchMoved:
            if (hasJustBegun(event.number)) return injected_.push_back(event);
            Move(event.number, event.position, event.radius);
            break;
        case Kind::TouchEnded:
            End(event.number, event.position, TouchPhase::Ended);
            break;
        case Kind::TouchCancelled:
            End(event.number, event.position, TouchPhase::Cancelled);
            break;
        case Kind::Text:
            typing_.push_back(event);
            break;
        case Kind::Composition:
            composition_ = event.text;
            break;
        case Kind::LostFocus:
            ReleaseAll();
            break;
    }
}

// --- Touches

size_t Input::Find(int64_t source) const {
    // A lifted contact is passed over even while its touch still shows, so the same source can
    // begin a new touch in the meantime.
    size_t i = 0;
    while (i < touchCount_ && (contacts_[i].source != source || contacts_[i].isUp)) ++i;
    return i;
}

int Input::FreeFinger() const {
    const auto isTaken = [this](int finger) {
        for (const Touch& touch : Touches()) {
            if (touch.finger == finger) return true;
        }
        return false;
    };
    // With fingers 0 and 2 taken this gives 1. The search ends, since at most 16 touches can hold
    // a number.
    int finger = 0;
    while (isTaken(finger)) ++finger;
    return finger;
}

void Input::Begin(int64_t source, const Vec2& position, float radius) {
    if (touchCount_ == touches_.size() || Find(source) != touchCount_) return;
    const bool isMouse = source == mouseSource;
    const Touch touch{.finger = FreeFinger(), .position = position, .radius = radius, .isMouse = isMouse};
    contacts_[touchCount_] = {.source = source, .since = Time::RealExact()};
    touches_[touchCount_++] = touch;
    if (isMouse || touch.finger != 0) return;
    // The position is set here without MoveMouse, so the jump to the finger gives no mouse delta.
    isMouseFinger_ = knowsMouse_ = true;
    mousePosition_ = position;
    PressMouse(0, true);
}

void Input::Move(int64_t source, const Vec2& position, float radius) {
    const size_t i = Find(source);
    if (i == touchCount_) return;
    Touch& touch = touches_[i];
    // Adds up over the events of a frame: moves of 3 and then 4 pixels give 7. BeginFrame sets it
    // back to zero.
    touch.delta += position - touch.position;
    touch.position = position;
    touch.radius = radius;
    if (touch.phase != TouchPhase::Began) touch.phase = TouchPhase::Moved;
    if (!touch.isMouse && touch.finger == 0) MoveMouse(position);
}

void Input::End(int64_t source, const Vec2& position, TouchPhase end) {
    const size_t i = Find(source);
    if (i == touchCount_) return;
    Touch& touch = touches_[i];
    std::erase_if(injected_, [source](const InputEvent& event) {  // this is where it has come to
        return source == mouseSource ? event.kind == InputEvent::Kind::MouseMoved
                                     : event.kind == InputEvent::Kind::TouchMoved && event.number == source;
    });
    // Must come before isUp is set, as Move looks the touch up through Find, which passes over
    // lifted contacts.
    Move(source, position, touch.radius);
    contacts_[i].isUp = true;
    contacts_[i].end = end;
    // A touch still in Began keeps that phase, and BeginFrame shows the stored end later.
    if (touch.phase != TouchPhase::Began) touch.phase = end;
    if (!touch.isMouse && touch.finger == 0) PressMouse(0, false);
}

// --- Mouse and focus

void Input::PressMouse(int button, bool down) {
    const auto bit = static_cast<uint8_t>(1 << button);
    if (down) {
        mousePressed_ |= bit;
        mouseDown_ |= bit;
    } else if (mouseDown_ & bit) {
        mouseReleased_ |= bit;
        mouseDown_ &= static_cast<uint8_t>(~bit);
    }
}

void Input::MoveMouse(const Vec2& position) {
    // A first event at (300, 200) sets the position but gives no delta, as there is nothing yet to
    // measure from.
    if (knowsMouse_) mouseDelta_ += position - mousePosition_;
    mousePosition_ = position;
    knowsMouse_ = true;
}

void Input::ReleaseAll() {
    // Added to what was already released in this frame, so that no release is lost.
    released_ |= down_;
    down_.reset();
    mouseReleased_ |= mouseDown_;
    mouseDown_ = 0;
    // Set at once, even for a touch in Began, without the wait for a fixed step that End leaves
    // room for.
    for (size_t i = 0; i < touchCount_; ++i) touches_[i].phase = TouchPhase::Cancelled;
    composition_.clear();
}

}  // namespace engine
