#include "engine/gfx/picture.h"

// A picture file: whatever has a size either gives so many pixels or none at all.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    int width = 0, height = 0;
    const bool hasSize = engine::ReadPictureSize({data, size}, width, height);
    if (!hasSize || width * height > 1 << 20) return 0;  // large ones only take longer
    const engine::Picture picture = engine::DecodePicture({data, size});
    const size_t pixels = static_cast<size_t>(width) * static_cast<size_t>(height);
    if (!picture.pixels.empty() && picture.pixels.size() != pixels * 4) __builtin_trap();
    return 0;
}
