/*
 * Translates SDL events into InputEvents and hands them to Input as they come. Keys go through
 * KeyOf and buttons through ButtonOf; positions become pixels from the lower left, whether SDL
 * gives them in points or as fractions of the screen. Sensor readings take a shorter way: they are
 * turned to how the screen is held and set directly as the gyroscope's rate.
 */
#include "engine/platform/sdl_input.h"

#include <SDL2/SDL.h>

#include "engine/platform/input.h"

namespace engine {

namespace {

// Within a row both enums must run in the same order, as only the first key is stored:
// SDL_SCANCODE_C lies 2 past A and becomes Key::C. SDL has 0 after 9 while Key has it before 1, so
// 0 needs rows of its own.
constexpr struct {
    SDL_Scancode first, last;
    Key key;  // of the first; the others follow in the same order
} keyRanges[] = {
    {SDL_SCANCODE_A, SDL_SCANCODE_Z, Key::A},
    {SDL_SCANCODE_1, SDL_SCANCODE_9, Key::Digit1},
    {SDL_SCANCODE_0, SDL_SCANCODE_0, Key::Digit0},
    {SDL_SCANCODE_KP_1, SDL_SCANCODE_KP_9, Key::Keypad1},
    {SDL_SCANCODE_KP_0, SDL_SCANCODE_KP_0, Key::Keypad0},
    {SDL_SCANCODE_KP_ENTER, SDL_SCANCODE_KP_ENTER, Key::KeypadEnter},
    {SDL_SCANCODE_F1, SDL_SCANCODE_F12, Key::F1},
    {SDL_SCANCODE_LEFT, SDL_SCANCODE_LEFT, Key::Left},
    {SDL_SCANCODE_RIGHT, SDL_SCANCODE_RIGHT, Key::Right},
    {SDL_SCANCODE_UP, SDL_SCANCODE_UP, Key::Up},
    {SDL_SCANCODE_DOWN, SDL_SCANCODE_DOWN, Key::Down},
    {SDL_SCANCODE_HOME, SDL_SCANCODE_HOME, Key::Home},
    {SDL_SCANCODE_END, SDL_SCANCODE_END, Key::End},
    {SDL_SCANCODE_PAGEUP, SDL_SCANCODE_PAGEUP, Key::PageUp},
    {SDL_SCANCODE_PAGEDOWN, SDL_SCANCODE_PAGEDOWN, Key::PageDown},
    {SDL_SCANCODE_RETURN, SDL_SCANCODE_RETURN, Key::Enter},
    {SDL_SCANCODE_ESCAPE, SDL_SCANCODE_ESCAPE, Key::Escape},
    {SDL_SCANCODE_AC_BACK, SDL_SCANCODE_AC_BACK, Key::Escape},  // the phone's back button
    {SDL_SCANCODE_BACKSPACE, SDL_SCANCODE_BACKSPACE, Key::Backspace},
    {SDL_SCANCODE_DELETE, SDL_SCANCODE_DELETE, Key::Delete},
    {SDL_SCANCODE_TAB, SDL_SCANCODE_TAB, Key::Tab},
    {SDL_SCANCODE_SPACE, SDL_SCANCODE_SPACE, Key::Space},
    {SDL_SCANCODE_LSHIFT, SDL_SCANCODE_LSHIFT, Key::Shift},
    {SDL_SCANCODE_RSHIFT, SDL_SCANCODE_RSHIFT, Key::Shift},
    {SDL_SCANCODE_LCTRL, SDL_SCANCODE_LCTRL, Key::Control},
    {SDL_SCANCODE_RCTRL, SDL_SCANCODE_RCTRL, Key::Control},
    {SDL_SCANCODE_LALT, SDL_SCANCODE_LALT, Key::Alt},
    {SDL_SCANCODE_RALT, SDL_SCANCODE_RALT, Key::Alt},
};

Key Offset(Key key, int places) {
    return static_cast<Key>(static_cast<int>(key) + places);
}

// Letters count by what the keyboard writes, so that Ctrl+A is where the player looks for it; everything
// else, and the letters of other alphabets, by where the key is.
Key KeyOf(const SDL_Keysym& pressed) {
    // On a French keyboard the key that writes "a" lies where an American one has Q, and it
    // becomes Key::A all the same.
    if (pressed.sym >= SDLK_a && pressed.sym <= SDLK_z) return Offset(Key::A, pressed.sym - SDLK_a);
    for (const auto& range : keyRanges) {
        if (pressed.scancode >= range.first && pressed.scancode <= range.last) {
            return Offset(range.key, pressed.scancode - range.first);
        }
    }
    return Key::None;
}

// SDL counts left, middle and right as 1, 2 and 3, while Input has the secondary button at 1 and
// the middle one at 2, so these two change places. Button 4 becomes 3.
int64_t ButtonOf(uint8_t button) {
    switch (button) {
        case SDL_BUTTON_LEFT:
            return 0;
        case SDL_BUTTON_RIGHT:
            return 1;
        case SDL_BUTTON_MIDDLE:
            return 2;
        default:
            return button - 1;
    }
}

}  // namespace

void TakeInput(const SDL_Event& event, const Vec2& screen, float density) {
    using Kind = InputEvent::Kind;
    Input& input = Input::Get();
    // SDL counts points from the top.
    const auto place = [&](int x, int y) {
        // On 1080 rows at density 1, y 0 becomes 1079 and y 1079 becomes 0; the 1 is taken off
        // because rows count from 0.
        return Vec2(static_cast<float>(x) * density, screen.y - 1 - static_cast<float>(y) * density);
    };
    const auto touch = [&](Kind kind) {
        const SDL_TouchFingerEvent& finger = event.tfinger;
        // Finger positions run from 0 to 1 from the top, so 0.25 on a screen 1000 pixels high
        // becomes 750. Without its sign bit the id can't equal the -1 that Input uses for the
        // mouse.
        input.Take({.kind = kind,
                    .number = finger.fingerId & INT64_MAX,
                    .position = {finger.x * screen.x, (1 - finger.y) * screen.y}});
    };
    switch (event.type) {
        case SDL_KEYDOWN:
            input.Take(
                {.kind = Kind::KeyDown, .key = KeyOf(event.key.keysym), .isRepeat = event.key.repeat != 0});
            break;
        case SDL_KEYUP:
            input.Take({.kind = Kind::KeyUp, .key = KeyOf(event.key.keysym)});
            break;
        case SDL_MOUSEMOTION:
            input.Take({.kind = Kind::MouseMoved, .position = place(event.motion.x, event.motion.y)});
            break;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            input.Take({.kind = event.type == SDL_MOUSEBUTTONDOWN ? Kind::MouseDown : Kind::MouseUp,
                        .number = ButtonOf(event.button.button),
                        .position = place(event.button.x, event.button.y)});
            break;
        case SDL_MOUSEWHEEL:
            input.Take({.kind = Kind::Wheel, .position = {event.wheel.preciseX, event.wheel.preciseY}});
            break;
        case SDL_FINGERDOWN:
            touch(Kind::TouchBegan);
            break;
        case SDL_FINGERMOTION:
            touch(Kind::TouchMoved);
            break;
        case SDL_FINGERUP:
            touch(Kind::TouchEnded);
            break;
        case SDL_TEXTINPUT:
            input.Take({.kind = Kind::Text, .text = event.text.text});
            break;
        case SDL_TEXTEDITING:
            input.Take({.kind = Kind::Composition, .text = event.edit.text});
            break;
        case SDL_TEXTEDITING_EXT:  // longer than the event itself can hold
            input.Take({.kind = Kind::Composition, .text = event.editExt.text});
            // SDL leaves it to the receiver to free this text. The event given to Take holds its
            // own copy, so the text can go now, but the same SDL event must not come here twice.
            SDL_free(event.editExt.text);
            break;
        case SDL_SENSORUPDATE:
            input.SetGyroscopeRate(
                TurnToScreen({event.sensor.data[0], event.sensor.data[1], event.sensor.data[2]},
                             SDL_GetDisplayOrientation(0)));
            break;
        default:
            break;
    }
}

Vec3 TurnToScreen(const Vec3& rate, int orientation) {
    switch (orientation) {
        // The device's x axis points up the screen and its y axis to the left, so a rate of (1, 0,
        // 0) becomes (0, 1, 0).
        case SDL_ORIENTATION_LANDSCAPE:  // the device's right side is up
            return {-rate.y, rate.x, rate.z};
        case SDL_ORIENTATION_LANDSCAPE_FLIPPED:
            return {rate.y, -rate.x, rate.z};
        case SDL_ORIENTATION_PORTRAIT_FLIPPED:
            return {-rate.x, -rate.y, rate.z};
        // In portrait the device's axes are the screen's own; an unknown orientation is treated
        // alike.
        default:
            return rate;
    }
}

}  // namespace engine
