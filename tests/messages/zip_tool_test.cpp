/*
 * Checks ZipTool on zlib data from two sides: restoring a packet to an exact expected size, and a
 * round trip through the buffers that ZipTool lends out as spans. The calls of the round trip
 * build on each other, so their order matters: ReadyZipBuffer, Compress, PeekResultBuffer, then
 * UnCompress.
 */
#include "messages/zip_tool.h"

#include <gtest/gtest.h>
#include <random>

#include "../hex.h"

namespace {

TEST(ZipTool, RestoresOnlyWhatHasTheExpectedSize) {
    // A stored block: packet bytes as a server sends them, after 4 bytes that hold their size.
    const std::vector<uint8_t> packet = FromHex(
        "15 00 00 00 78 01 01 15 00 EA FF F4 AA 40 91 00 00 01 01 00 00 00 01 02 00 49 44 01 07 00 00 00 34 "
        "44 "
        "03 0A");
    // 32 of the 36 bytes: 2 of zlib header, 5 of block header, 21 of data and 4 of checksum.
    const int size = static_cast<int>(packet.size()) - 4;
    std::vector<uint8_t> result(64);
    EXPECT_TRUE(ZipTool::RestoreZipData(packet, 4, size, result, 21));
    result.resize(21);
    EXPECT_EQ(ToHex(result), "F4 AA 40 91 00 00 01 01 00 00 00 01 02 00 49 44 01 07 00 00 00");

    EXPECT_FALSE(ZipTool::RestoreZipData(packet, 4, size, result, 22)) << "the buffer is too small";
    // Now there is room for 22 bytes, so the failure can only come from the stream, which holds
    // 21.
    result.resize(64);
    EXPECT_FALSE(ZipTool::RestoreZipData(packet, 4, size, result, 22)) << "fewer bytes came out";
    EXPECT_FALSE(ZipTool::RestoreZipData(packet, 4, 15, result, 21)) << "the input is cut";
    EXPECT_FALSE(ZipTool::RestoreZipData(packet, 4, size + 1, result, 21)) << "the range isn't there";
    EXPECT_FALSE(ZipTool::RestoreZipData(packet, 0, size, result, 21)) << "no zlib stream";
}

TEST(ZipTool, CompressesWhatFitsWhole) {
    std::span<uint8_t> buffer, zipped;
    ASSERT_TRUE(ZipTool::ReadyZipBuffer(buffer, 300000));
    EXPECT_EQ(buffer.size(), 393216u);
    std::fill(buffer.begin(), buffer.end(), 7);
    const int size = ZipTool::Compress(300000);
    ASSERT_GT(size, 0);
    ZipTool::PeekResultBuffer(zipped);
    // UnCompress gets a size but no data, so the zipped bytes must first lie in the working
    // buffer. The second call reads them from there again.
    std::copy_n(zipped.begin(), size, buffer.begin());
    EXPECT_EQ(ZipTool::UnCompress(size, 300000), 300000);
    EXPECT_EQ(ZipTool::UnCompress(size, 100), 100);
    EXPECT_FALSE(ZipTool::ReadyZipBuffer(buffer, ZipTool::MAX_BUFFER_SIZE + 1));

    // Random bytes don't shrink, so their zlib form is longer than the largest buffer.
    std::vector<uint8_t> noise(ZipTool::MAX_BUFFER_SIZE);
    std::mt19937 random(1);
    for (uint8_t& byte : noise) byte = static_cast<uint8_t>(random());
    EXPECT_EQ(ZipTool::ZipData(noise, 0, ZipTool::MAX_BUFFER_SIZE, zipped), 0) << "must not be cut";
}

}  // namespace
