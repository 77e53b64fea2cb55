#pragma once
// Pictures in memory: RGBA, first row at the bottom. Any thread.

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace engine {

struct Picture {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;
};

Picture DecodePicture(std::span<const uint8_t> bytes);  // PNG, JPEG, TGA; without pixels when it is none
std::vector<uint8_t> EncodePng(const Picture& picture);
std::vector<uint8_t> EncodeJpeg(const Picture& picture, int quality = 90);

}  // namespace engine
