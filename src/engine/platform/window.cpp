#include "engine/platform/window.h"

#include <SDL2/SDL.h>

#include "engine/base/console.h"
#include "engine/gfx/device.h"
#include "engine/platform/input.h"

namespace engine {

Event<bool> Window::onPaused, Window::onFocus;
Event<> Window::onLowMemory, Window::onResized;

namespace {

SDL_Window* window = nullptr;
SDL_GLContext context = nullptr;
SDL_Sensor* gyroscope = nullptr;
bool wantsToClose = false, isFocused = true, isReady = false;
int width = 1280, height = 720;  // of a window that isn't there

Key KeyOf(SDL_Scancode code) {
    const auto from = [code](SDL_Scancode first, Key key) {
        return static_cast<Key>(static_cast<int>(key) + static_cast<int>(code) - static_cast<int>(first));
    };
    if (code >= SDL_SCANCODE_A && code <= SDL_SCANCODE_Z) return from(SDL_SCANCODE_A, Key::A);
    if (code >= SDL_SCANCODE_1 && code <= SDL_SCANCODE_9) return from(SDL_SCANCODE_1, Key::Digit1);
    if (code >= SDL_SCANCODE_KP_1 && code <= SDL_SCANCODE_KP_9) return from(SDL_SCANCODE_KP_1, Key::Keypad1);
    if (code >= SDL_SCANCODE_F1 && code <= SDL_SCANCODE_F12) return from(SDL_SCANCODE_F1, Key::F1);
    switch (code) {
        case SDL_SCANCODE_0:
            return Key::Digit0;
        case SDL_SCANCODE_KP_0:
            return Key::Keypad0;
        case SDL_SCANCODE_KP_ENTER:
            return Key::KeypadEnter;
        case SDL_SCANCODE_LEFT:
            return Key::Left;
        case SDL_SCANCODE_RIGHT:
            return Key::Right;
        case SDL_SCANCODE_UP:
            return Key::Up;
        case SDL_SCANCODE_DOWN:
            return Key::Down;
        case SDL_SCANCODE_HOME:
            return Key::Home;
        case SDL_SCANCODE_END:
            return Key::End;
        case SDL_SCANCODE_PAGEUP:
            return Key::PageUp;
        case SDL_SCANCODE_PAGEDOWN:
            return Key::PageDown;
        case SDL_SCANCODE_RETURN:
            return Key::Enter;
        case SDL_SCANCODE_ESCAPE:
        case SDL_SCANCODE_AC_BACK:
            return Key::Escape;  // the phone's back button
        case SDL_SCANCODE_BACKSPACE:
            return Key::Backspace;
        case SDL_SCANCODE_DELETE:
            return Key::Delete;
        case SDL_SCANCODE_TAB:
            return Key::Tab;
        case SDL_SCANCODE_SPACE:
            return Key::Space;
        case SDL_SCANCODE_LSHIFT:
        case SDL_SCANCODE_RSHIFT:
            return Key::Shift;
        case SDL_SCANCODE_LCTRL:
        case SDL_SCANCODE_RCTRL:
            return Key::Control;
        case SDL_SCANCODE_LALT:
        case SDL_SCANCODE_RALT:
            return Key::Alt;
        default:
            return Key::None;
    }
}

// SDL counts from the top and in points, we from the bottom and in pixels.
Vec2 FromWindow(float x, float y) {
    int points = width, unused = 0;
    if (window) SDL_GetWindowSize(window, &points, &unused);
    const Vec2 size = Window::Size();
    const float density = points > 0 ? size.x / static_cast<float>(points) : 1;
    return {x * density, size.y - 1 - y * density};
}

int ButtonOf(uint8_t button) {
    return button == SDL_BUTTON_LEFT ? 0 : button == SDL_BUTTON_RIGHT ? 1 : 2;
}

void TakeInput(const SDL_Event& event) {
    using Kind = InputEvent::Kind;
    Input& input = Input::Get();
    const auto touch = [&](Kind kind) {
        const Vec2 size = Window::Size();
        const SDL_TouchFingerEvent& finger = event.tfinger;
        input.Take({.kind = kind,
                    .number = static_cast<int>(finger.fingerId & 0x7fffffff),
                    .position = {finger.x * size.x, (1 - finger.y) * size.y},
                    .radius = finger.pressure});
    };
    switch (event.type) {
        case SDL_KEYDOWN:
            input.Take({.kind = Kind::KeyDown,
                        .key = KeyOf(event.key.keysym.scancode),
                        .isRepeat = event.key.repeat != 0});
            break;
        case SDL_KEYUP:
            input.Take({.kind = Kind::KeyUp, .key = KeyOf(event.key.keysym.scancode)});
            break;
        case SDL_MOUSEMOTION:
            if (event.motion.which == SDL_TOUCH_MOUSEID) return;
            input.Take({.kind = Kind::MouseMoved,
                        .position = FromWindow(static_cast<float>(event.motion.x),
                                               static_cast<float>(event.motion.y))});
            break;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            if (event.button.which == SDL_TOUCH_MOUSEID) return;
            input.Take({.kind = event.type == SDL_MOUSEBUTTONDOWN ? Kind::MouseDown : Kind::MouseUp,
                        .number = ButtonOf(event.button.button),
                        .position = FromWindow(static_cast<float>(event.button.x),
                                               static_cast<float>(event.button.y))});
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
        case SDL_SENSORUPDATE:
            input.SetGyroscopeRate({event.sensor.data[0], event.sensor.data[1], event.sensor.data[2]});
            break;
        default:
            break;
    }
}

void TakeWindowEvent(const SDL_WindowEvent& event) {
    if (event.event == SDL_WINDOWEVENT_FOCUS_LOST || event.event == SDL_WINDOWEVENT_FOCUS_GAINED) {
        isFocused = event.event == SDL_WINDOWEVENT_FOCUS_GAINED;
        if (!isFocused) Input::Get().Take({.kind = InputEvent::Kind::LostFocus});
        Window::onFocus(isFocused);
    } else if (event.event == SDL_WINDOWEVENT_SIZE_CHANGED) {
        Window::onResized();
    }
}

void OpenContext(const WindowOptions& options) {
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
    const uint32_t flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
    window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                              options.width, options.height, flags);
    context = window ? SDL_GL_CreateContext(window) : nullptr;
    if (!context) return;
    SDL_GL_SetSwapInterval(options.waitsForScreen && !options.isHeadless ? 1 : 0);
    Device::Start();
}

}  // namespace

bool Window::Open(const WindowOptions& options) {
    width = options.width;
    height = options.height;
    if (!options.draws) return true;
    if (options.isHeadless) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    isReady = SDL_Init(SDL_INIT_VIDEO) == 0;
    if (isReady) OpenContext(options);
    if (context) return true;
    LogError("No window to draw in: {0}", SDL_GetError());
    Close();
    return false;
}

void Window::Close() {
    StopGyroscope();
    if (context) {
        Device::Stop();
        SDL_GL_DeleteContext(context);
    }
    if (window) SDL_DestroyWindow(window);
    if (isReady) SDL_Quit();
    context = nullptr;
    window = nullptr;
    isReady = wantsToClose = false;
}

void Window::ReadEvents() {
    Input::Get().BeginFrame();
    if (!isReady) return;
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        switch (event.type) {
            case SDL_QUIT:
                wantsToClose = true;
                break;
            case SDL_APP_DIDENTERBACKGROUND:
                onPaused(true);
                break;
            case SDL_APP_WILLENTERFOREGROUND:
                onPaused(false);
                break;
            case SDL_APP_LOWMEMORY:
                onLowMemory();
                break;
            case SDL_WINDOWEVENT:
                TakeWindowEvent(event.window);
                break;
            default:
                TakeInput(event);
                break;
        }
    }
}

void Window::Present() {
    if (context) SDL_GL_SwapWindow(window);
}

bool Window::WantsToClose() {
    return wantsToClose;
}

Vec2 Window::Size() {
    int x = width, y = height;
    if (context) SDL_GL_GetDrawableSize(window, &x, &y);
    return {static_cast<float>(x), static_cast<float>(y)};
}

Rect Window::SafeArea() {
    const Vec2 size = Size();
    return {0, 0, size.x, size.y};
}

void Window::Resize(int newWidth, int newHeight) {
    width = newWidth;
    height = newHeight;
    if (window) SDL_SetWindowSize(window, newWidth, newHeight);
    onResized();
}

bool Window::HasFocus() {
    return isFocused;
}

void Window::KeepScreenOn(bool on) {
    if (!isReady) return;
    if (on) {
        SDL_DisableScreenSaver();
    } else {
        SDL_EnableScreenSaver();
    }
}

namespace {
std::string& OwnClipboard() {  // where the system has none
    static std::string text;
    return text;
}
}  // namespace

std::string Window::Clipboard() {
    char* text = isReady ? SDL_GetClipboardText() : nullptr;
    std::string copy = text && *text ? text : OwnClipboard();
    SDL_free(text);
    return copy;
}

void Window::SetClipboard(std::string_view text) {
    OwnClipboard() = text;
    if (isReady) SDL_SetClipboardText(OwnClipboard().c_str());
}

void Window::StartTextInput(const Rect& field) {
    if (!isReady) return;
    const SDL_Rect place{static_cast<int>(field.x), static_cast<int>(Size().y - field.Top()),
                         static_cast<int>(field.width), static_cast<int>(field.height)};
    SDL_SetTextInputRect(&place);
    SDL_StartTextInput();
}

void Window::StopTextInput() {
    if (isReady) SDL_StopTextInput();
}

bool Window::StartGyroscope() {
    if (gyroscope) return true;
    if (!isReady || SDL_InitSubSystem(SDL_INIT_SENSOR) != 0) return false;
    for (int i = 0; i < SDL_NumSensors() && !gyroscope; ++i) {
        if (SDL_SensorGetDeviceType(i) == SDL_SENSOR_GYRO) gyroscope = SDL_SensorOpen(i);
    }
    return gyroscope != nullptr;
}

void Window::StopGyroscope() {
    if (gyroscope) SDL_SensorClose(gyroscope);
    gyroscope = nullptr;
}

}  // namespace engine
