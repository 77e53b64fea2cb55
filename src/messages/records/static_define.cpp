/*
 * Turns texts into the bytes of one shared code page and back, and derives MD5 texts and the
 * 32-bit hash from those bytes. The overloads that take a text go through Encode first, so a
 * change of code page reaches them all, while the overloads for bytes use what they are given. A
 * separate table ties the field types to their names and C++ types. The small arithmetic functions
 * serve the hash, which hands one carry flag from step to step.
 */
#include "messages/records/static_define.h"

#include <bit>

#include "engine/base/bytes.h"
#include "engine/base/crypto.h"
#include "engine/base/format.h"
#include "messages/data_buffer.h"
#include "messages/records/nice_data.h"
#include "messages/records/nice_table.h"

namespace {

struct FieldKind {
    std::string_view name;
    // False for DOUBLE, RECORD and NICEDATA: ToStringType still names them, but ToType gives
    // FIELD_NULL for those names.
    bool foundByName;
    const std::type_info* objectType;
};

// Built at the first call. A type without an entry and a number at or beyond FIELD_TYPE_MAX both
// give an empty name and a null type, so callers need no range check.
const FieldKind& KindOf(FIELD_TYPE type) {
    static const FieldKind none{};
    static const std::array<FieldKind, FIELD_TYPE_MAX> kinds = [] {
        std::array<FieldKind, FIELD_TYPE_MAX> list{};
        list[FIELD_INT] = {"INT", true, &typeid(int32_t)};
        list[FIELD_FLOAT] = {"FLOAT", true, &typeid(float)};
        list[FIELD_DOUBLE] = {"DOUBLE", false, &typeid(double)};
        list[FIELD_STRING] = {"STRING", true, &typeid(std::string)};
        list[FIELD_BOOL] = {"BOOL", true, &typeid(bool)};
        list[FIELD_BYTE] = {"BYTE", true, &typeid(uint8_t)};
        list[FIELD_SHORT] = {"SHORT", true, &typeid(int16_t)};
        list[FIELD_DATA] = {"DATA", true, &typeid(DataBuffer)};
        list[FIELD_TABLE] = {"TABLE", true, &typeid(NiceTable)};
        list[FIELD_RECORD] = {"RECORD", false, nullptr};
        list[FIELD_NICEDATA] = {"NICEDATA", false, &typeid(NiceData)};
        list[FIELD_UINT64] = {"UINT64", true, &typeid(uint64_t)};
        return list;
    }();
    return type < kinds.size() ? kinds[type] : none;
}

constexpr size_t longestHashed = 1040;

}  // namespace

void StaticDefine::SetCodePage(int codepage) {
    const std::optional<engine::TextEncoding> encoding = engine::TextEncoding::OfCodePage(codepage);
    if (!encoding) throw std::runtime_error("not find string use code page.");
    // Comes after the throw, so an unknown number leaves the old encoding in force.
    mUseCodePage = *encoding;
}

// The result points into `text` or into `space`, so both must outlive it.
std::string_view StaticDefine::Encode(std::string_view text, std::string& space) {
    if (mUseCodePage.IsUtf8()) return text;
    space = mUseCodePage.Encode(text);
    return space;
}

std::string StaticDefine::GetBytes(std::string_view strVal) {
    std::string space;
    return std::string(Encode(strVal, space));
}

bool StaticDefine::GetBytes(std::string_view strVal, std::span<uint8_t> destData, int destPos) {
    std::string space;
    const std::string_view bytes = Encode(strVal, space);
    // Nothing is written unless all the bytes fit: 5 bytes at place 4 need a target of at least 9.
    if (destPos < 0 || static_cast<size_t>(destPos) + bytes.size() > destData.size()) return false;
    std::copy(bytes.begin(), bytes.end(), destData.begin() + destPos);
    return true;
}

std::string StaticDefine::GetString(std::span<const uint8_t> bytes) {
    return mUseCodePage.Decode(engine::AsText(bytes));
}

std::string StaticDefine::GetString(std::span<const uint8_t> scrData, int indexPos, int length) {
    const auto from = static_cast<size_t>(indexPos), count = static_cast<size_t>(length);
    // The signs are tested first, since a negative int turns into a huge size_t. A range outside
    // the data gives an empty text, just as a length of 0 does.
    if (indexPos < 0 || length < 0 || from + count > scrData.size()) return {};
    return GetString(scrData.subspan(from, count));
}

std::string StaticDefine::MakeMD5(std::string_view scrString) {
    std::string space;
    return engine::Md5Hex(Encode(scrString, space));
}

// A size beyond the data means all of it, a negative one none.
std::string StaticDefine::MakeMD5(std::span<const uint8_t> scrData, int size) {
    return engine::Md5Hex(scrData.first(std::min(scrData.size(), static_cast<size_t>(std::max(size, 0)))));
}

const std::type_info* StaticDefine::ToObjectType(FIELD_TYPE eType) {
    return KindOf(eType).objectType;
}

std::string_view StaticDefine::ToStringType(FIELD_TYPE eType) {
    return KindOf(eType).name;
}

FIELD_TYPE StaticDefine::ToType(std::string_view strType) {
    for (int type = FIELD_NULL + 1; type < FIELD_TYPE_MAX; ++type) {
        const FieldKind& kind = KindOf(static_cast<FIELD_TYPE>(type));
        if (kind.foundByName && kind.name == strType) return static_cast<FIELD_TYPE>(type);
    }
    return FIELD_NULL;
}

void StaticDefine::Add(uint32_t& a, uint32_t b, bool& carry) {
    carry = false;
    Adc(a, b, carry);
}

void StaticDefine::Adc(uint32_t& a, uint32_t b, bool& carry) {
    // In 64 bits the carry out shows as bit 32: 0xFFFFFFFF + 0 with a carry gives 0 and a carry
    // again.
    const uint64_t sum = uint64_t(a) + b + carry;
    a = static_cast<uint32_t>(sum);
    carry = sum >> 32 != 0;
}

void StaticDefine::Mul(uint32_t& low, uint32_t& high, bool& overflow) {
    const uint64_t product = uint64_t(low) * high;
    low = static_cast<uint32_t>(product);
    high = static_cast<uint32_t>(product >> 32);
    overflow = high != 0;
}

void StaticDefine::Rol(uint32_t& a, bool& carry) {
    carry = a >> 31 != 0;
    a = std::rotl(a, 1);
}

// The limit on length counts encoded bytes: 600 letters of two bytes each are 1200 bytes and give
// 0.
int32_t StaticDefine::StringID(std::string_view strVal) {
    std::string space;
    return StringID(engine::AsBytes(Encode(strVal, space)));
}

int32_t StaticDefine::StringID(std::span<const uint8_t> strUTF8Data) {
    const size_t size = strUTF8Data.size();
    if (size == 0 || size > longestHashed) return 0;

    uint32_t a = 0x7758B42B, b = 0x37A8470E, c = 0xF4FA8928;
    auto mix = [&](uint32_t word) {
        bool carry;
        Rol(c, carry);
        const uint32_t t = 0x267B0B11 ^ c;
        uint32_t x = word ^ a, y = word ^ b;
        uint32_t u1 = ((y + t) & 0x7D7EBBDE) | 0x00804021;
        // Needs x before the Mul below replaces it with a high word.
        uint32_t u2 = ((x + t) & 0xBDEB77DE) | 0x02040801;

        Mul(u1, x, carry);
        // Doubling x loses no bit: both masks of u1 leave bit 31 clear, so the high word of the
        // product stays below 2^31.
        Add(u1, x * 2, carry);
        a = u1 + (carry ? 2 : 0);

        Mul(u2, y, carry);
        if (carry) {
            // The flag is still set here and counts as 1, so a high word other than 0 adds itself,
            // 1 and then the new carry. Add would clear the flag and give other hashes.
            Adc(u2, y, carry);
            u2 += carry;
        }
        b = u2;
    };
    for (size_t at = 0; at < size; at += 4) {
        uint32_t word = 0;
        // A short last word is filled up with zero bytes: five bytes make two words, the second
        // with one byte of the text.
        std::memcpy(&word, strUTF8Data.data() + at, std::min<size_t>(4, size - at));
        mix(word);
    }
    mix(0x9BE74448);
    mix(0x66F42C48);
    return static_cast<int32_t>(a ^ b);
}
