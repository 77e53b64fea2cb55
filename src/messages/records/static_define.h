#pragma once
// What the message framework and its peers must agree on: the encoding of texts, the names of the value
// types, and the 32-bit hash under which events, factories and text keys are known on the wire.

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <typeinfo>

#include "engine/base/text_encoding.h"
#include "messages/records/data.h"

class StaticDefine {
  public:
    static inline bool debug = false;  // more diagnostics of the key-value arrays

    // Texts in the framework's code page, UTF-8 at start. A change concerns every text written afterwards and
    // the hash of every name that is not plain ASCII. An unknown number throws std::runtime_error.
    static inline engine::TextEncoding mUseCodePage;
    static void SetCodePage(int codepage);
    static std::string GetBytes(std::string_view strVal);
    static bool GetBytes(std::string_view strVal, std::span<uint8_t> destData, int destPos);
    static std::string GetString(std::span<const uint8_t> scrData, int indexPos, int length);
    static std::string GetString(std::span<const uint8_t> bytes);
    // As GetBytes, without a copy where the text stands in the right form already. `space` keeps the bytes.
    static std::string_view Encode(std::string_view text, std::string& space);

    static std::string MakeMD5(std::string_view scrString);  // 32 lower-case hexadecimal digits
    static std::string MakeMD5(std::span<const uint8_t> scrData, int size);

    // The C++ type of a kind's values, null for a kind without; names are empty for a kind without.
    static const std::type_info* ToObjectType(FIELD_TYPE eType);
    static std::string_view ToStringType(FIELD_TYPE eType);
    static FIELD_TYPE ToType(std::string_view strType);
    static FIELD_TYPE GetType(const Data& obj) { return obj.Type(); }

    static int32_t StringID(std::string_view strVal);
    static int32_t StringID(std::span<const uint8_t> strUTF8Data);  // 0 for none and for more than 1040 bytes

    // 32-bit arithmetic with a carry, as a processor does it.
    static void Add(uint32_t& a, uint32_t b, bool& carry);
    static void Adc(uint32_t& a, uint32_t b, bool& carry);
    static void Mul(uint32_t& low, uint32_t& high,
                    bool& overflow);  // high: the other factor, then the high word
    static void Mov(uint32_t& a, uint32_t b) { a = b; }
    static void Xor(uint32_t& a, uint32_t b) { a ^= b; }
    static void Rol(uint32_t& a, bool& carry);
};
