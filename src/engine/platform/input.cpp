#include "engine/platform/input.h"

#include <algorithm>

#include "engine/platform/window.h"

namespace engine {

namespace {

constexpr int mouseFinger = -1;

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
    typed_.reset();
    mousePressed_ = mouseReleased_ = 0;
    mouseDelta_ = wheel_ = {0, 0};
    text_.clear();
    size_t kept = 0;
    for (size_t i = 0; i < touchCount_; ++i) {
        Touch touch = touches_[i];
        if (touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Cancelled) continue;
        touch.isNew = false;
        touch.delta = {0, 0};
        if (touch.phase != TouchPhase::Began || touch.seenByFixedStep) touch.phase = TouchPhase::Stationary;
        touches_[kept++] = touch;
    }
    touchCount_ = kept;
    for (const InputEvent& event : injected_) Take(event);
    injected_.clear();
}

void Input::FixedStepDone() {
    for (size_t i = 0; i < touchCount_; ++i) touches_[i].seenByFixedStep = true;
}

void Input::Take(const InputEvent& event) {
    const auto key = static_cast<size_t>(event.key);
    const auto button = static_cast<uint8_t>(1 << (event.number & 7));
    switch (event.kind) {
        case InputEvent::Kind::KeyDown:
            typed_[key] = true;
            if (!down_[key]) pressed_[key] = true;
            down_[key] = true;
            break;
        case InputEvent::Kind::KeyUp:
            if (down_[key]) released_[key] = true;
            down_[key] = false;
            break;
        case InputEvent::Kind::MouseMoved:
            mouseDelta_ += event.position - mousePosition_;
            mousePosition_ = event.position;
            if (IsMouseDown(0) && !hasTouchScreen_)
                MoveTouch(mouseFinger, event.position, 0, TouchPhase::Moved, true);
            break;
        case InputEvent::Kind::MouseDown:
            mousePosition_ = event.position;
            mouseDown_ |= button;
            mousePressed_ |= button;
            if (event.number == 0 && !hasTouchScreen_)
                MoveTouch(mouseFinger, event.position, 0, TouchPhase::Began, true);
            break;
        case InputEvent::Kind::MouseUp:
            mousePosition_ = event.position;
            if (mouseDown_ & button) mouseReleased_ |= button;
            mouseDown_ &= static_cast<uint8_t>(~button);
            if (event.number == 0 && !hasTouchScreen_)
                MoveTouch(mouseFinger, event.position, 0, TouchPhase::Ended, true);
            break;
        case InputEvent::Kind::Wheel:
            wheel_ += event.position;
            break;
        case InputEvent::Kind::TouchBegan:
            hasTouchScreen_ = true;
            MoveTouch(event.number, event.position, event.radius, TouchPhase::Began, false);
            break;
        case InputEvent::Kind::TouchMoved:
            MoveTouch(event.number, event.position, event.radius, TouchPhase::Moved, false);
            break;
        case InputEvent::Kind::TouchEnded:
            MoveTouch(event.number, event.position, event.radius, TouchPhase::Ended, false);
            break;
        case InputEvent::Kind::TouchCancelled:
            MoveTouch(event.number, event.position, event.radius, TouchPhase::Cancelled, false);
            break;
        case InputEvent::Kind::Text:
            text_ += event.text;
            break;
        case InputEvent::Kind::Composition:
            composition_ = event.text;
            break;
        case InputEvent::Kind::LostFocus:
            ReleaseAll();
            break;
    }
}

void Input::MoveTouch(int finger, const Vec2& position, float radius, TouchPhase phase, bool isMouse) {
    Touch* touch = std::find_if(touches_.data(), touches_.data() + touchCount_,
                                [finger](const Touch& known) { return known.finger == finger; });
    const bool isKnown = touch != touches_.data() + touchCount_;
    if (phase == TouchPhase::Began) {
        if (!isKnown && touchCount_ == touches_.size()) return;
        if (!isKnown) ++touchCount_;
        *touch = {.finger = finger, .position = position, .radius = radius, .isMouse = isMouse};
        return;
    }
    if (!isKnown) return;
    touch->delta += position - touch->position;
    touch->position = position;
    touch->radius = radius;
    // A touch that begins and moves within a frame is still one that begins; a quick tap begins and ends in
    // one.
    if (phase != TouchPhase::Moved || touch->phase != TouchPhase::Began) touch->phase = phase;
}

void Input::ReleaseAll() {
    released_ |= down_;
    down_.reset();
    mouseReleased_ |= mouseDown_;
    mouseDown_ = 0;
    for (size_t i = 0; i < touchCount_; ++i) touches_[i].phase = TouchPhase::Cancelled;
    composition_.clear();
}

}  // namespace engine
