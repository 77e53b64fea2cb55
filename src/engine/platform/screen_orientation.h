#pragma once

namespace engine {

// How the device is held. "Flipped" is the other way round, with the notch on the other side.
enum class ScreenOrientation { Landscape, LandscapeFlipped, Portrait, PortraitFlipped };

ScreenOrientation GetScreenOrientation();  // main thread

}  // namespace engine
