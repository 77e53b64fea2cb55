#pragma once

#include <cstdint>
#include <optional>
#include <span>

namespace engine {

// How long a sound lasts, in seconds, from the frame around its samples. None when it isn't Ogg Vorbis or WAV or
// is cut off; with `everyByte`, which takes its time, also when it is altered where the format can tell.
std::optional<float> SoundLength(std::span<const uint8_t> bytes, bool everyByte = false);

}  // namespace engine
