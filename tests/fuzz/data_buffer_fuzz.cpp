/*
 * Calls the read methods of DataBuffer in an order the input chooses. Results are ignored, since a
 * failed read is fine as long as the buffer can take the next question. The targets are reused, so
 * reads also meet values left by earlier ones.
 */
#include "messages/data_buffer.h"

// Reads values from the second half of the input, as the first half asks for them.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    DataBuffer buffer, block;
    buffer._setData({data + size / 2, data + size});
    uint64_t number;
    bool flag;
    double real;
    std::string text;
    std::vector<std::string> texts;
    std::vector<int32_t> numbers;
    for (const uint8_t* question = data; question < data + size / 2; ++question) {
        switch (*question % 8) {
            case 0:
                buffer.read(number);
                break;
            case 1:
                buffer.read(flag);
                break;
            case 2:
                buffer.read(real);
                break;
            case 3:
                buffer.readString(text);
                break;
            case 4:
                buffer.readStringArray(texts);
                break;
            case 5:
                buffer.readIntArray(numbers);
                break;
            case 6:
                buffer.readData(block);
                break;
            case 7:
                // Both numbers come from the question: 7 gives 7 and 3, 255 gives 255 and 127.
                buffer.read(block, *question, *question / 2);
                break;
        }
    }
    return 0;
}
