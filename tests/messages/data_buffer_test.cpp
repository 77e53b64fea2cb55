/*
 * Pins down the byte layout of DataBuffer, how it grows, and what a failed read leaves in the
 * buffer and in its target. The helpers turn hex into a buffer and the written part of a buffer
 * back into hex. Reading and writing share one position, so a test that reads what it wrote has to
 * seek back first.
 */
#include "messages/data_buffer.h"

#include <gtest/gtest.h>

#include "../hex.h"

namespace {

// A buffer has spare room behind its contents, so the position, not the size, tells where the
// written bytes end.
std::string BytesIn(const DataBuffer& buffer) {
    return ToHex(buffer.getData().first(static_cast<size_t>(buffer.tell())));
}

DataBuffer HexBuffer(std::string_view hex) {
    DataBuffer buffer;
    buffer._setData(FromHex(hex));
    return buffer;
}

// A failed read is reported and gives T{} or whatever the read left, so the checks after it still
// run.
template <class T>
T Next(DataBuffer& buffer) {
    T value{};
    EXPECT_TRUE(buffer.read(value));
    return value;
}

TEST(DataBuffer, WritesAndReadsEveryValue) {
    DataBuffer buffer;
    buffer.write(uint8_t(200));
    buffer.write(true);
    buffer.write(int16_t(-2));
    buffer.write(uint16_t(0x1234));
    buffer.write(int32_t(1));
    buffer.write(uint32_t(0xFFFFFFFF));
    buffer.write(uint64_t(1));
    buffer.write(1.0f);
    buffer.write(1.0);
    buffer.writeString("abc");
    buffer.writeString("");
    buffer.writeIntArray(std::vector<int32_t>{1, 2});
    buffer.writeStringArray(std::vector<std::string>{"x"});
    // Floating-point numbers stand low byte first here, unlike in ByteBuffer: 1.0f is 00 00 80 3F.
    // A string has a 2-byte length and an array a 4-byte count.
    EXPECT_EQ(BytesIn(buffer),
              "C8 01 FE FF 34 12 01 00 00 00 FF FF FF FF 01 00 00 00 00 00 00 00 00 00 80 3F "
              "00 00 00 00 00 00 F0 3F 03 00 61 62 63 00 00 02 00 00 00 01 00 00 00 02 00 00 00 "
              "01 00 00 00 01 00 78");

    // Cuts off the spare room, or end() would not be true after the last value.
    buffer._resize(buffer.tell());
    buffer.seek(0);
    EXPECT_EQ(Next<uint8_t>(buffer), 200);
    EXPECT_EQ(Next<bool>(buffer), true);
    EXPECT_EQ(Next<int16_t>(buffer), -2);
    EXPECT_EQ(Next<uint16_t>(buffer), 0x1234);
    EXPECT_EQ(Next<int32_t>(buffer), 1);
    EXPECT_EQ(Next<uint32_t>(buffer), 0xFFFFFFFF);
    EXPECT_EQ(Next<uint64_t>(buffer), 1u);
    EXPECT_EQ(Next<float>(buffer), 1.0f);
    EXPECT_EQ(Next<double>(buffer), 1.0);
    EXPECT_EQ(Next<std::string>(buffer), "abc");
    EXPECT_EQ(Next<std::string>(buffer), "");
    std::vector<int32_t> numbers;
    std::vector<std::string> texts;
    EXPECT_TRUE(buffer.readIntArray(numbers) && buffer.readStringArray(texts) && buffer.end());
    EXPECT_EQ(numbers, (std::vector<int32_t>{1, 2}));
    EXPECT_EQ(texts, std::vector<std::string>{"x"});
}

TEST(DataBuffer, GrowsByDoubling) {
    DataBuffer buffer;
    EXPECT_EQ(buffer.size(), 8);
    // The ninth byte finds the 8 full, and twice 8 is 16.
    for (int i = 0; i < 9; ++i) buffer.write(uint8_t(i));
    EXPECT_EQ(buffer.size(), 16);
    EXPECT_EQ(buffer.tell(), 9);
    // The size itself is a valid position, one past the last byte; a refused seek leaves the
    // position where it was.
    EXPECT_TRUE(buffer.seek(16));
    EXPECT_FALSE(buffer.seek(17));
    EXPECT_EQ(buffer.tell(), 16);
    // A negative size falls back to 64, while 200 << 20, which is 200 MiB, gives an empty buffer.
    EXPECT_EQ(DataBuffer(-5).size(), 64);
    EXPECT_EQ(DataBuffer(200 << 20).size(), 0);
}

TEST(DataBuffer, AShortReadGivesNothingAndStays) {
    DataBuffer buffer = HexBuffer("07 01 02 03");
    bool flag;
    // 07 reads as true, not just 01. Three bytes are left, too few for the int32, so its target
    // becomes 0 and the position stays at 1.
    EXPECT_TRUE(buffer.read(flag) && flag);
    int32_t whole = 5;
    EXPECT_FALSE(buffer.read(whole));
    EXPECT_EQ(whole, 0);
    EXPECT_EQ(buffer.tell(), 1);
    EXPECT_FALSE(buffer.readBytes(4));

    buffer = HexBuffer("05 00 61 62");
    std::string text = "old";
    // The length 5 is used up before the text proves too short, so the position ends behind it, at
    // 2.
    EXPECT_FALSE(buffer.readString(text));
    EXPECT_EQ(text, "");
    EXPECT_EQ(buffer.tell(), 2);
}

TEST(DataBuffer, AByteBlockKeepsItsCount) {
    DataBuffer source(64), out, target;
    source.write(uint8_t(7));
    out.writeData(source, source.tell());
    EXPECT_EQ(BytesIn(out), "01 00 00 00 07");
    // A count of 0 stands for the whole source: 4 bytes of count and 64 of data follow the first
    // block's 5.
    out.writeData(source, 0);
    EXPECT_EQ(out.tell(), 5 + 4 + 64);

    struct Case {
        std::string_view bytes;
        int result, targetSize;
    };
    // The third count is -1 and comes back as it is; the fourth is 2147483647 with one byte behind
    // it and gives 0. The target keeps its first 8 bytes of room unless the block needs more, as
    // the one of 10 does.
    for (const Case& c :
         {Case{"01 00 00 00 07", 1, 8}, Case{"00 00 00 00 07", 0, 8}, Case{"FF FF FF FF", -1, 8},
          Case{"FF FF FF 7F 07", 0, 8}, Case{"0A 00 00 00 01 02 03 04 05 06 07 08 09 0A", 10, 10}}) {
        DataBuffer in = HexBuffer(c.bytes);
        DataBuffer to;
        EXPECT_EQ(in.readData(to), c.result) << c.bytes;
        EXPECT_EQ(to.size(), c.targetSize) << c.bytes;
    }
}

TEST(DataBuffer, AnArrayThatCannotBeTrueIsNotMade) {
    std::vector<int32_t> numbers;
    EXPECT_TRUE(HexBuffer("00 00 00 00").readIntArray(numbers));
    EXPECT_FALSE(HexBuffer("FF FF FF FF").readIntArray(numbers));
    EXPECT_FALSE(HexBuffer("FF FF FF 7F 01 00 00 00").readIntArray(numbers));
    // The counts -1 and 2147483647 have to be refused before memory is taken for them, and the
    // capacity shows that none was.
    EXPECT_EQ(numbers.capacity(), 0u);
    // A count that could be true leaves the elements that were there.
    EXPECT_FALSE(HexBuffer("02 00 00 00 07 00 00 00").readIntArray(numbers));
    // Two elements were announced but 4 bytes followed, so the second stays 0.
    EXPECT_EQ(numbers, (std::vector<int32_t>{7, 0}));

    // A text that doesn't fit must not leave its array one element short.
    DataBuffer out;
    // 65536 is one more than a 2-byte length can say. The position has to return to 0, although
    // the count and the first text would have fitted.
    EXPECT_FALSE(out.writeStringArray(std::vector<std::string>{"a", std::string(65536, 'x')}));
    EXPECT_EQ(out.tell(), 0);
}

}  // namespace
