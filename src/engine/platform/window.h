#pragma once
// The program's window and its place on the device. Without a screen the same window is drawn off screen, by
// the same code. One for the process; main thread only. Before Open, and with drawing switched off, every
// call is harmless.

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/base/callback.h"
#include "engine/base/maths.h"

namespace engine {

struct WindowOptions {
    std::string title = "Tarn";
    int width = 1280, height = 720;
    bool isHeadless = false;
    bool draws = true;           // false: no drawing context at all
    bool waitsForScreen = true;  // shows a frame only when the screen begins a new picture
};

class Window {
  public:
    static bool Open(const WindowOptions& options);  // false, with a log line, when there can be none
    static void Close();

    // The frame calls these. Present shows the last frame's picture, which can be read back until then.
    static void Present();
    static void KeepFrameRate();  // rests for what is left of the last frame's time
    static void ReadEvents();     // input and life cycle

    static Vec2 Size();                           // pixels to draw on
    static void Resize(int width, int height);    // in pixels, too
    static Rect SafeArea();                       // what notches and rounded corners leave free
    static void SetSafeArea(const Rect& pixels);  // by whoever knows the device; holds until the size changes
    static void KeepScreenOn(bool on);

    static std::string Clipboard();
    static void SetClipboard(std::string_view text);
    // The on-screen keyboard or input method, for a field at that place of the screen.
    static void StartTextInput(const Rect& field);
    static void StopTextInput();

    static bool StartGyroscope();  // false when the device has none
    static void StopGyroscope();

    // Notices of the device
    static Event<bool> onPaused;  // true when the player leaves the game, false when back
    static Event<bool> onFocus;
    static Event<> onLowMemory;
    static Event<> onResized;
};

}  // namespace engine
