/*
 * Drives ByteBuffer with a random series of reads over a random payload. Each byte of the first
 * half picks one kind of read, and the reads share one buffer, so each starts where the last one
 * stopped.
 */
#include <stdexcept>

#include "messages/byte_buffer.h"

// A script reads a payload: the first half says what it asks for, the second half is what came.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::string_view input(reinterpret_cast<const char*>(data), size);
    Velder::ByteBuffer buffer(input.substr(size / 2));
    // A runtime_error is an accepted answer and ends the questions; any other exception escapes
    // and counts as a crash.
    try {
        for (char question : input.substr(0, size / 2)) {
            switch (question % 9) {
                case 0:
                    buffer.ReadByte();
                    break;
                case 1:
                    buffer.ReadShort();
                    break;
                case 2:
                    buffer.ReadInt();
                    break;
                case 3:
                    buffer.ReadLong();
                    break;
                case 4:
                    buffer.ReadFloat();
                    break;
                case 5:
                    buffer.ReadDouble();
                    break;
                case 6:
                    // Copying touches every byte of the result, so a range that leaves the payload
                    // is really read.
                    std::string(buffer.ReadString());
                    break;
                case 7:
                    std::string(buffer.ReadBytes());
                    break;
                case 8:
                    std::string(buffer.ReadRawBuffer());
                    break;
            }
        }
    } catch (const std::runtime_error&) {
    }
    return 0;
}
