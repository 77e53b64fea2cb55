/*
 * Encodes small pictures as PNG and JPEG and decodes them again, first whole, then cut short at
 * each possible length.
 */
#include "engine/gfx/picture.h"

#include <gtest/gtest.h>

namespace {

using namespace engine;

TEST(PictureTest, ComesBackTheRightWayUpAndInItsColours) {
    Picture picture{32, 16, {}};
    for (int y = 0; y < 16; ++y) {
        for (int x = 0; x < 32; ++x) {
            // Red changes halfway down and blue halfway across, so a flipped picture or swapped
            // channels would show.
            const uint8_t red = y < 8 ? 250 : 10, blue = x < 16 ? 200 : 20;
            picture.pixels.insert(picture.pixels.end(), {red, 30, blue, 255});
        }
    }
    EXPECT_TRUE(DecodePicture(EncodePng(picture)).pixels == picture.pixels);
    // JPEG is lossy, so its values may be off by up to 8, while PNG has to match exactly.
    const Picture photo = DecodePicture(EncodeJpeg(picture));
    ASSERT_EQ(photo.pixels.size(), picture.pixels.size());
    for (size_t i = 0; i < photo.pixels.size(); ++i) ASSERT_NEAR(photo.pixels[i], picture.pixels[i], 8) << i;
}

TEST(PictureTest, CutOffFilesGiveNoneOrAWholePicture) {
    const Picture picture{32, 16, std::vector<uint8_t>(32 * 16 * 4, 100)};
    for (const std::vector<uint8_t>& file : {EncodePng(picture), EncodeJpeg(picture)}) {
        // Runs from an empty file to one that lacks only its last byte.
        for (size_t size = 0; size < file.size(); ++size) {
            const size_t pixels = DecodePicture(std::span(file).first(size)).pixels.size();
            EXPECT_TRUE(pixels == 0 || pixels == picture.pixels.size());
        }
    }
}

}  // namespace
