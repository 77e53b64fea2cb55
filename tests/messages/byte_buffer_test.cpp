/*
 * Checks the bytes that a ByteBuffer writes, the values it reads back and the sizes and counts it
 * refuses. Expected bytes are written out as hex, so a change of byte order or of a length field
 * shows at once. The pool behind GetOrNew and PushFree is shared between the tests, so a test that
 * fills it has to empty it again.
 */
#include "messages/byte_buffer.h"

#include <gtest/gtest.h>

#include "../hex.h"

using Velder::ByteBuffer;

namespace {

TEST(ByteBuffer, WritesAndReadsEveryValue) {
    ByteBuffer out;
    out.WriteByte(200);
    out.WriteShort(65535);
    out.WriteInt(1);
    out.WriteLong(-2);
    out.WriteFloat(1.0f);
    out.WriteDouble(1.0);
    out.WriteString("abc");
    out.WriteBytes("xy");
    out.WriteProtoString(0x1234, "z");
    // Whole numbers stand low byte first, but float and double high byte first: 1.0f is 3F 80 00
    // 00. WriteString puts a 2-byte length before its text, WriteBytes a 4-byte one, and
    // WriteProtoString just its 2-byte number.
    EXPECT_EQ(ToHex(out.Written()),
              "C8 FF FF 01 00 00 00 FE FF FF FF FF FF FF FF 3F 80 00 00 3F F0 00 00 00 00 00 00 "
              "03 00 61 62 63 02 00 00 00 78 79 34 12 7A");

    ByteBuffer in(out.ToBytes());
    EXPECT_EQ(in.ReadByte(), 200);
    EXPECT_EQ(in.ReadShort(), 65535);
    EXPECT_EQ(in.ReadInt(), 1);
    EXPECT_EQ(in.ReadLong(), -2);
    EXPECT_EQ(in.ReadFloat(), 1.0f);
    EXPECT_EQ(in.ReadDouble(), 1.0);
    EXPECT_EQ(in.ReadString(), "abc");
    EXPECT_EQ(in.ReadBytes(), "xy");
    // Takes everything that is left, here the number and text of the proto string, so a second raw
    // read is empty and a further ReadByte throws.
    EXPECT_EQ(in.ReadRawBuffer(), "\x34\x12z");
    EXPECT_EQ(in.ReadRawBuffer(), "");
    EXPECT_THROW(in.ReadByte(), std::runtime_error);
}

TEST(ByteBuffer, WritesFrames) {
    ByteBuffer out;
    out.WriteRawProto(1500, "abc");
    out.WriteEmptyProto(1500);
    out.WriteRequestMsg(300, "abc", 70001);
    out.WriteRequestMsg(300, {}, 1);
    // The length counts the head too: abc makes 4 + 3 = 7, and with the 2-byte serial of a request
    // 9. The serial 70001 keeps its low 16 bits, 70001 - 65536 = 4465 = 0x1171, written as 71 11.
    EXPECT_EQ(ToHex(out.Written()),
              "DC 05 07 00 61 62 63 DC 05 04 00 2C 01 09 00 71 11 61 62 63 2C 01 06 00 01 00");

    ByteBuffer full;
    // A 2-byte length ends at 65535. 65532 + 4 and 65530 + 6 are both 65536, one too many, while
    // 65529 + 6 just fits.
    full.WriteRawProto(1, std::string(65532, 'x'));
    full.WriteRequestMsg(1, std::string(65530, 'x'), 1);
    EXPECT_EQ(full.dataSize(), 0) << "a frame that its length can't hold must not be cut";
    full.WriteRequestMsg(1, std::string(65529, 'x'), 1);
    EXPECT_EQ(full.dataSize(), 65535);
}

TEST(ByteBuffer, RefusesCountsBeyondItsBytes) {
    // As 4-byte counts the first three are -1, 2147483647 and 2, each with one byte behind it; the
    // last case has two of the count's own four bytes.
    for (std::string_view bytes : {"FF FF FF FF 61", "FF FF FF 7F 61", "02 00 00 00 61", "05 00"}) {
        const std::vector<uint8_t> data = FromHex(bytes);
        ByteBuffer in(engine::AsText(data));
        EXPECT_THROW(in.ReadBytes(), std::runtime_error) << bytes;
    }
    // Length 3 with two bytes behind it. The view is given its size because the zero byte would
    // end it early.
    ByteBuffer text(
        std::string_view("\x03\x00"
                         "ab",
                         4));
    EXPECT_THROW(text.ReadString(), std::runtime_error);
}

TEST(ByteBuffer, RefusesSizesThatNoMessageHas) {
    constexpr int tooMany = std::numeric_limits<int>::max();
    EXPECT_THROW(ByteBuffer(tooMany, false), std::runtime_error);
    ByteBuffer out;
    EXPECT_THROW(out.InitSize(tooMany), std::runtime_error);
    EXPECT_THROW(out.InitClear(tooMany), std::runtime_error);
    EXPECT_THROW(out.SetLength(tooMany), std::runtime_error);
    // Seek accepts the far position, so it is the write after it that has to throw, and it must
    // leave the size at 0.
    EXPECT_TRUE(out.Seek(tooMany));
    EXPECT_THROW(out.WriteByte(1), std::runtime_error);
    EXPECT_EQ(out.Size(), 0);
}

TEST(ByteBuffer, APooledBufferForgetsItsOldFrame) {
    std::shared_ptr<ByteBuffer> buffer = ByteBuffer::GetOrNew();
    buffer->WriteRawProto(1, std::string(96, 'x'));
    ByteBuffer* const address = buffer.get();
    ByteBuffer::PushFree(buffer);
    ByteBuffer::PushFree(std::move(buffer));                        // once is enough
    ByteBuffer::PushFree(std::make_shared<ByteBuffer>("read me"));  // not fit for a writer

    buffer = ByteBuffer::GetOrNew();
    ASSERT_EQ(buffer.get(), address);
    // If the pool had taken the buffer twice, it would hand out the same address here while the
    // first caller still uses it.
    EXPECT_NE(ByteBuffer::GetOrNew().get(), address);
    buffer->WriteRawProto(1, "123456");
    // The new frame has 4 + 6 bytes, while Length stays at the 100 that the old frame of 4 + 96
    // needed. Whoever sends the buffer must therefore not go by Length.
    EXPECT_EQ(buffer->dataSize(), 10);
    EXPECT_EQ(buffer->Length(), 100);
    EXPECT_EQ(buffer->Written().size(), 10u);

    EXPECT_TRUE(buffer->Seek(2));  // mend the length field, still one frame of 10 bytes
    buffer->WriteShort(10);
    // dataSize follows the position, 2 + 2 = 4, but Written still reaches to the end of the frame.
    EXPECT_EQ(buffer->dataSize(), 4);
    EXPECT_EQ(buffer->Written().size(), 10u);
}

TEST(ByteBuffer, ThePoolTakesOnlySoMany) {
    std::vector<std::shared_ptr<ByteBuffer>> buffers(2002);
    for (auto& buffer : buffers) {
        buffer = std::make_shared<ByteBuffer>();
        buffer->WriteByte(1);
        ByteBuffer::PushFree(buffer);
    }
    // The pool accepts a buffer while it holds at most 2000, so index 2000 is the last to get in.
    // This counts on an empty pool at the start.
    EXPECT_EQ(buffers[2000]->Length(), 1);
    EXPECT_EQ(buffers[2001]->Length(), 0) << "closed";
    // Takes the 2001 buffers out again, or later tests would be given them.
    for (int i = 0; i < 2001; ++i) ByteBuffer::GetOrNew();
}

TEST(ByteBuffer, OneBufferPresentsPayloadAfterPayload) {
    ByteBuffer received(8, true);
    EXPECT_FALSE(received.Seek(0));
    // The payloads shrink from 14 bytes to 5 to 0, so remains of a longer one would show in the
    // next raw read.
    for (std::string_view payload : {"a long payload", "short", ""}) {
        received.InitClear(static_cast<int>(payload.size()));
        std::copy(payload.begin(), payload.end(), received.GetBuffer().begin());
        EXPECT_EQ(received.ReadRawBuffer(), payload);
    }
    received.InitSize(3);
    EXPECT_EQ(received.Size(), 3);
    received.InitClear(-1);  // reported, not obeyed
    EXPECT_EQ(received.Length(), 0);
    received.Close();
    EXPECT_THROW(received.ReadByte(), std::runtime_error);
}

}  // namespace
