#pragma once
// What the player does, as it stands in this frame: keys, mouse, touches, typed text, gyroscope. Screen
// positions are pixels from the lower left. Code that steers the client (tests, scripted players) injects
// events, which take the same way as real ones and count from the next frame on. Nothing is allocated while
// nothing is typed.

#include <array>
#include <bitset>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/maths.h"

namespace engine {

enum class Key : uint8_t {
    None,
    A,
    B,
    C,
    D,
    E,
    F,
    G,
    H,
    I,
    J,
    K,
    L,
    M,
    N,
    O,
    P,
    Q,
    R,
    S,
    T,
    U,
    V,
    W,
    X,
    Y,
    Z,
    Digit0,
    Digit1,
    Digit2,
    Digit3,
    Digit4,
    Digit5,
    Digit6,
    Digit7,
    Digit8,
    Digit9,
    Keypad0,
    Keypad1,
    Keypad2,
    Keypad3,
    Keypad4,
    Keypad5,
    Keypad6,
    Keypad7,
    Keypad8,
    Keypad9,
    KeypadEnter,
    F1,
    F2,
    F3,
    F4,
    F5,
    F6,
    F7,
    F8,
    F9,
    F10,
    F11,
    F12,
    Left,
    Right,
    Up,
    Down,
    Home,
    End,
    PageUp,
    PageDown,
    Enter,
    Escape,
    Backspace,
    Delete,
    Tab,
    Space,
    Shift,
    Control,
    Alt,
    Count
};

enum class TouchPhase : uint8_t { Began, Moved, Stationary, Ended, Cancelled };

struct Touch {
    int finger = 0;  // the lowest number that no other finger on the screen has
    Vec2 position{0, 0};
    Vec2 delta{0, 0};
    float radius = 0;  // 0 where the device doesn't tell
    // "Began" lasts until a fixed step has seen it, so it may show in several frames; `isNew` in the first
    // one only. A finger that is gone sooner ends afterwards.
    TouchPhase phase = TouchPhase::Began;
    bool isNew = true;
    bool isMouse = false;  // the mouse stands in where there is no touch screen
};

struct InputEvent {
    enum class Kind : uint8_t {
        KeyDown,
        KeyUp,
        MouseMoved,
        MouseDown,
        MouseUp,
        Wheel,
        TouchBegan,
        TouchMoved,
        TouchEnded,
        TouchCancelled,
        Text,
        Composition,
        LostFocus
    };
    Kind kind;
    Key key = Key::None;
    bool isRepeat = false;
    bool withShift = false, withControl = false;  // of what was typed: whether they were down then
    int64_t number = 0;                           // mouse button, or what the device calls the finger
    Vec2 position{0, 0};
    float radius = 0;
    std::string text;
};

class Input {
  public:
    static Input& Get();

    bool IsKeyDown(Key key) const { return down_[static_cast<size_t>(key)]; }
    bool IsKeyPressed(Key key) const { return pressed_[static_cast<size_t>(key)]; }    // in this frame
    bool IsKeyReleased(Key key) const { return released_[static_cast<size_t>(key)]; }  // in this frame

    // Buttons: 0 primary, 1 secondary, 2 middle. On a touch screen the first finger stands in for the primary
    // one.
    bool IsMouseDown(int button) const { return mouseDown_ >> button & 1; }
    bool IsMousePressed(int button) const { return mousePressed_ >> button & 1; }
    bool IsMouseReleased(int button) const { return mouseReleased_ >> button & 1; }
    const Vec2& MousePosition() const { return mousePosition_; }
    const Vec2& MouseDelta() const { return mouseDelta_; }
    const Vec2& MouseWheel() const { return wheel_; }
    bool IsMouseFinger() const { return isMouseFinger_; }  // it hovers over nothing once it is up

    std::span<const Touch> Touches() const { return {touches_.data(), touchCount_}; }

    // What was typed in this frame, in its order: texts, and keys that were pressed or repeated (KeyDown).
    std::span<const InputEvent> Typing() const { return typing_; }
    const std::string& Composition() const {
        return composition_;
    }  // what the input method hasn't settled yet

    void SetGyroscope(bool on);
    // Radians a second about the screen's axes: right, up, towards the player.
    const Vec3& GyroscopeRate() const { return gyroscopeRate_; }

    void Inject(InputEvent event) { injected_.push_back(std::move(event)); }

    // Called by the frame: forgets what held for the last frame and takes injected events; the window adds
    // real ones.
    void BeginFrame();
    void Take(const InputEvent& event);
    void FixedStepDone();
    void SetGyroscopeRate(const Vec3& rate) { gyroscopeRate_ = rate; }

  private:
    struct Contact {  // what is known of a touch besides what it shows
        int64_t source;
        double since;
        bool seenByFixedStep = false;
        bool isUp = false;
        TouchPhase end = TouchPhase::Ended;
    };

    void Begin(int64_t source, const Vec2& position, float radius);
    void Move(int64_t source, const Vec2& position, float radius);
    void End(int64_t source, const Vec2& position, TouchPhase end);
    size_t Find(int64_t source) const;  // touchCount_ when there is none
    int FreeFinger() const;
    void PressMouse(int button, bool down);
    void MoveMouse(const Vec2& position);
    void ReleaseAll();

    static constexpr size_t keys = static_cast<size_t>(Key::Count);
    std::bitset<keys> down_, pressed_, released_;
    uint8_t mouseDown_ = 0, mousePressed_ = 0, mouseReleased_ = 0;
    Vec2 mousePosition_{0, 0}, mouseDelta_{0, 0}, wheel_{0, 0};
    std::array<Touch, 16> touches_;
    std::array<Contact, 16> contacts_;
    size_t touchCount_ = 0;
    std::string composition_;
    std::vector<InputEvent> typing_, injected_;
    Vec3 gyroscopeRate_{0, 0, 0};
    bool gyroscopeOn_ = false;
    bool isMouseFinger_ = false;
    bool knowsMouse_ = false;  // until then its first move is none
};

}  // namespace engine
