#pragma once

#include <cstdint>
#include <optional>
#include <span>

namespace engine {

// How long a sound lasts, in seconds, from the frame around its samples. None when it isn't Ogg Vorbis or
// WAV, is cut off, or is altered where the format can tell.
std::optional<float> SoundLength(std::span<const uint8_t> bytes);

}  // namespace engine
