/*
 * Runs a single SDL window with an OpenGL ES 3.0 context: opens it, swaps its buffers, paces the
 * frames and passes on what the system reports. The static methods share file-level handles, and
 * isReady, window and context tell how far opening got, so that calls can fall back or do nothing.
 * Opening goes from the video subsystem to the window, the context and then Device; Close goes the
 * other way. ReadEvents empties SDL's queue once a frame, sends life cycle and window events to
 * the listeners and leaves the rest to TakeInput.
 */
#include "engine/platform/window.h"

#include <SDL2/SDL.h>
#include <chrono>
#include <thread>

#include "engine/application.h"
#include "engine/base/console.h"
#include "engine/gfx/device.h"
#include "engine/platform/input.h"
#include "engine/platform/screen_orientation.h"
#include "engine/platform/sdl_input.h"
#include "engine/scene/world.h"

namespace engine {

Event<bool> Window::onPaused, Window::onFocus;
Event<> Window::onLowMemory, Window::onResized;

namespace {

SDL_Window* window = nullptr;
SDL_GLContext context = nullptr;
SDL_Sensor* gyroscope = nullptr;
bool isReady = false, hasScreen = false;
int width = 1280, height = 720;  // as opened, or of a window that isn't there
std::optional<Rect> safeArea;
// Starts at the clock's epoch, so the first KeepFrameRate doesn't sleep.
std::chrono::steady_clock::time_point nextFrame;

// A picture 2560 pixels wide in a window of 1280 points gives 2. Without a window, or with one of
// no width, it is 1, which avoids a division by zero.
float Density() {  // pixels for each point of the window
    int points = 0, unused = 0;
    if (window) SDL_GetWindowSize(window, &points, &unused);
    return points > 0 ? Window::Size().x / static_cast<float>(points) : 1;
}

void TakeWindowEvent(const SDL_WindowEvent& event) {
    if (event.event == SDL_WINDOWEVENT_FOCUS_LOST || event.event == SDL_WINDOWEVENT_FOCUS_GAINED) {
        const bool isFocused = event.event == SDL_WINDOWEVENT_FOCUS_GAINED;
        if (!isFocused) Input::Get().Take({.kind = InputEvent::Kind::LostFocus});
        Window::onFocus(isFocused);
    } else if (event.event == SDL_WINDOWEVENT_SIZE_CHANGED) {
        // It was measured for the old size. It has to go before the notice, so that listeners who
        // ask for SafeArea get the new picture's.
        safeArea.reset();
        Window::onResized();
    }
}

// Input lets go and the world changes its state before listeners are told, so they find both up to
// date.
void TellPaused(bool paused) {
    if (paused) Input::Get().Take({.kind = InputEvent::Kind::LostFocus});
    World::Get().Pause(paused);
    Window::onPaused(paused);
}

void MakeContext(const WindowOptions& options) {
    // SDL reads these attributes when it creates the window and the context, so they have to be
    // set first.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
    const uint32_t flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
    window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                              options.width, options.height, flags);
    context = window ? SDL_GL_CreateContext(window) : nullptr;
    // A window without a context is given up again, so afterwards either both exist or neither
    // does.
    if (context || !window) return;
    SDL_DestroyWindow(window);
    window = nullptr;
}

void OpenContext(const WindowOptions& options) {
    MakeContext(options);
    if (!context) return;
    // The swap interval belongs to the current context, which SDL_GL_CreateContext has just made
    // current.
    SDL_GL_SetSwapInterval(options.waitsForScreen && !options.isHeadless ? 1 : 0);
    // The driver in use is asked for, since SDL may end up off screen without isHeadless.
    hasScreen = std::string_view(SDL_GetCurrentVideoDriver()) != "offscreen";
    if (!options.isHeadless && !hasScreen) {
        LogWarning("There is no screen to open a window on: the game runs unseen");
    }
    SDL_StopTextInput();  // only fields that are being filled want an input method
    Device::Start();
}

}  // namespace

bool Window::Open(const WindowOptions& options) {
    // Kept before anything can fail or return, because Size answers with these while there is no
    // context.
    width = options.width;
    height = options.height;
    if (!options.draws) return true;
    // Takes back the override that an earlier headless Open may have left, which Close doesn't
    // touch.
    SDL_ResetHint(SDL_HINT_VIDEODRIVER);
    if (options.isHeadless) SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // Input makes one stand in for the other
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
    // Leaves SIGINT and SIGTERM to the process; SDL would turn them into SDL_QUIT.
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    isReady = SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
    if (isReady) OpenContext(options);
    if (context) return true;
    // Logged before Close, whose own SDL calls could replace the error text.
    LogError("No window to draw in: {0}", SDL_GetError());
    Close();
    return false;
}

void Window::Close() {
    StopGyroscope();
    if (context) {
        // Device has to stop while its context still exists.
        Device::Stop();
        SDL_GL_DeleteContext(context);
    }
    if (window) SDL_DestroyWindow(window);
    if (isReady) SDL_QuitSubSystem(SDL_INIT_VIDEO);
    context = nullptr;
    window = nullptr;
    isReady = false;
    safeArea.reset();
}

void Window::Present() {
    if (!context) return;
    SDL_GL_SwapWindow(window);
    if (!hasScreen) Device::AwaitEarlierFrame();
}

void Window::KeepFrameRate() {
    if (Application::targetFrameRate <= 0) return;
    std::this_thread::sleep_until(nextFrame);
    // Counted from when the frame was due, so that short delays don't add up.
    const std::chrono::nanoseconds duration(1'000'000'000 / Application::targetFrameRate);
    // At 50 frames a second the step is 20 ms. A frame due at 100 ms that comes at 105 is still
    // followed by one due at 120; if it comes at 130, the next is due at 130, so a long stall
    // isn't made up for by a burst of frames.
    nextFrame = std::max(nextFrame + duration, std::chrono::steady_clock::now());
}

void Window::ReadEvents() {
    // Comes before the events, so that they count for the new frame, and also runs when there is
    // no video.
    Input::Get().BeginFrame();
    if (!isReady) return;
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        switch (event.type) {
            case SDL_QUIT:
            case SDL_APP_TERMINATING:
                Application::Quit();
                break;
            case SDL_APP_DIDENTERBACKGROUND:
                TellPaused(true);
                break;
            case SDL_APP_WILLENTERFOREGROUND:
                TellPaused(false);
                break;
            case SDL_APP_LOWMEMORY:
                onLowMemory();
                break;
            case SDL_RENDER_DEVICE_RESET:  // a phone took the drawing context away and gave a new one
                Device::Start();
                break;
            case SDL_WINDOWEVENT:
                TakeWindowEvent(event.window);
                break;
            default:
                // Size and density are asked for at each event, so input that follows a resize in
                // the same queue is measured by the new size.
                TakeInput(event, Size(), Density());
                break;
        }
    }
}

Vec2 Window::Size() {
    int x = width, y = height;
    if (context) SDL_GL_GetDrawableSize(window, &x, &y);
    return {static_cast<float>(x), static_cast<float>(y)};
}

void Window::Resize(int newWidth, int newHeight) {
    // No event will come without a window, so this does itself what TakeWindowEvent does after a
    // change of size.
    if (!window) {
        width = newWidth;
        height = newHeight;
        safeArea.reset();
        return onResized();
    }
    // Without a screen the picture can't outgrow the size that it was opened with.
    if (!hasScreen && (newWidth > width || newHeight > height)) return;
    // SDL wants points: 1600 pixels at a density of 2 become 800.
    const float density = Density();
    SDL_SetWindowSize(
        window, static_cast<int>(static_cast<float>(newWidth) / density),
        static_cast<int>(static_cast<float>(newHeight) / density));  // its event gives the notice
}

// Only the flipped positions are taken from SDL; otherwise the shape of the picture decides, and a
// square counts as landscape.
ScreenOrientation GetScreenOrientation() {
    switch (isReady ? SDL_GetDisplayOrientation(0) : SDL_ORIENTATION_UNKNOWN) {
        case SDL_ORIENTATION_LANDSCAPE_FLIPPED:
            return ScreenOrientation::LandscapeFlipped;
        case SDL_ORIENTATION_PORTRAIT_FLIPPED:
            return ScreenOrientation::PortraitFlipped;
        default:  // a desktop's window may have any shape, whatever the screen's
            return Window::Size().x >= Window::Size().y ? ScreenOrientation::Landscape
                                                        : ScreenOrientation::Portrait;
    }
}

Rect Window::SafeArea() {
    const Vec2 size = Size();
    return safeArea.value_or(Rect{0, 0, size.x, size.y});
}

void Window::SetSafeArea(const Rect& pixels) {
    safeArea = pixels;
    // Listeners lay out anew as they would after a change of size.
    onResized();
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
    if (!isReady) return OwnClipboard();
    char* text = SDL_GetClipboardText();
    // SDL's text has to be copied before it is freed; null becomes an empty text.
    std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
}

void Window::SetClipboard(std::string_view text) {
    // The copy also supplies the closing zero that SDL needs and a string_view may lack.
    OwnClipboard() = text;
    if (isReady) SDL_SetClipboardText(OwnClipboard().c_str());
}

void Window::StartTextInput(const Rect& field) {
    if (!isReady) return;
    const float density = Density();
    // SDL counts from the top, the field from the bottom: with a height of 720, a top edge at 700
    // and a density of 2, y is 10 points.
    const SDL_Rect place{static_cast<int>(field.x / density),
                         static_cast<int>((Size().y - field.Top()) / density),
                         static_cast<int>(field.width / density), static_cast<int>(field.height / density)};
    SDL_SetTextInputRect(&place);
    SDL_StartTextInput();
}

void Window::StopTextInput() {
    if (isReady) SDL_StopTextInput();
}

bool Window::StartGyroscope() {
    if (gyroscope) return true;
    if (!isReady || SDL_InitSubSystem(SDL_INIT_SENSOR) != 0) return false;
    // A gyroscope that fails to open leaves the handle null, so the search goes on to the next
    // sensor.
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
