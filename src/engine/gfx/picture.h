#pragma once
// Pictures in memory: RGBA, first row at the bottom. Any thread.

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace engine {

inline constexpr int largestPictureSide = 8192;

struct Picture {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;
};

// Of a PNG or JPEG file; false when it is none or absurdly large.
bool ReadPictureSize(std::span<const uint8_t> bytes, int& width, int& height);
Picture DecodePicture(std::span<const uint8_t> bytes);  // without size and pixels when it is damaged
// Gives transparent pixels the colour of what is beside them, since smooth scaling mixes them into its edge.
void SpreadColors(Picture& picture);

std::vector<uint8_t> EncodePng(const Picture& picture);
std::vector<uint8_t> EncodeJpeg(const Picture& picture, int quality = 90);

}  // namespace engine
