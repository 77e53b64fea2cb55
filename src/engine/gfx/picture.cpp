#include "engine/gfx/picture.h"

#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STBI_NO_STDIO
#define STBI_ONLY_PNG
#define STBI_ONLY_JPEG
#define STBI_ONLY_TGA
#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_IMAGE_WRITE_STATIC
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#pragma GCC diagnostic ignored "-Wmissing-field-initializers"
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#pragma GCC diagnostic pop

#include <cstring>

namespace engine {

namespace {

void Append(void* out, void* data, int size) {
    auto* bytes = static_cast<const uint8_t*>(data);
    static_cast<std::vector<uint8_t>*>(out)->insert(static_cast<std::vector<uint8_t>*>(out)->end(), bytes,
                                                    bytes + size);
}

// Files begin with the top row.
std::vector<uint8_t> Flipped(const uint8_t* pixels, int width, int height) {
    const size_t row = static_cast<size_t>(width) * 4;
    std::vector<uint8_t> flipped(row * static_cast<size_t>(height));
    for (size_t y = 0; y < static_cast<size_t>(height); ++y) {
        std::memcpy(&flipped[(static_cast<size_t>(height) - 1 - y) * row], pixels + y * row, row);
    }
    return flipped;
}

}  // namespace

bool ReadPictureSize(std::span<const uint8_t> bytes, int& width, int& height) {
    int channels = 0;
    if (bytes.size() > INT32_MAX) return false;
    if (!stbi_info_from_memory(bytes.data(), static_cast<int>(bytes.size()), &width, &height, &channels))
        return false;
    return width > 0 && height > 0 && width <= largestPictureSide && height <= largestPictureSide;
}

Picture DecodePicture(std::span<const uint8_t> bytes) {
    Picture picture;
    int channels = 0;
    if (!ReadPictureSize(bytes, picture.width, picture.height)) return {};
    uint8_t* pixels = stbi_load_from_memory(bytes.data(), static_cast<int>(bytes.size()), &picture.width,
                                            &picture.height, &channels, 4);
    if (!pixels) return {};
    picture.pixels = Flipped(pixels, picture.width, picture.height);
    stbi_image_free(pixels);
    return picture;
}

std::vector<uint8_t> EncodePng(const Picture& picture) {
    std::vector<uint8_t> bytes;
    const std::vector<uint8_t> rows = Flipped(picture.pixels.data(), picture.width, picture.height);
    stbi_write_png_to_func(Append, &bytes, picture.width, picture.height, 4, rows.data(), picture.width * 4);
    return bytes;
}

std::vector<uint8_t> EncodeJpeg(const Picture& picture, int quality) {
    std::vector<uint8_t> bytes;
    const std::vector<uint8_t> rows = Flipped(picture.pixels.data(), picture.width, picture.height);
    stbi_write_jpg_to_func(Append, &bytes, picture.width, picture.height, 4, rows.data(), quality);
    return bytes;
}

}  // namespace engine
