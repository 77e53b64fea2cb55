#pragma once
// The packed form of templates, scenes and data assets, written by ObjectPacker and read by ObjectReader.
// After the signature come, each with its count: texts; shapes (the class and the fields that are stored; all
// objects and records that store the same fields share one); objects (shape and owner); then the fields'
// values, object after object. Numbers are written in as few bytes as they need.

#include <bit>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>
#include <vector>

namespace engine {

inline constexpr std::string_view packedObjectsSignature = "TarnObj1";

// How a field's value is stored. The upper four bits count the lists around it.
enum class Encoding : uint8_t {
    Signed,
    Unsigned,
    Float,
    Double,
    Text,    // number of the text
    Parts2,  // floats of a vector, a rotation or a colour
    Parts3,
    Parts4,
    Record,     // number of the shape, then the values
    Reference,  // 0 for none, else 1 + the object's number
    Asset,      // 0 for none, 1 + 2 * number of the path's text, or 2 + 2 * the number of an object in here
};
inline constexpr int listShift = 4;
inline constexpr uint8_t encodingMask = (1 << listShift) - 1;

class PackWriter {
  public:
    std::vector<uint8_t> bytes;

    void Count(uint64_t number) {
        for (; number >= 0x80; number >>= 7) bytes.push_back(static_cast<uint8_t>(number) | 0x80);
        bytes.push_back(static_cast<uint8_t>(number));
    }
    void Signed(int64_t number) {
        Count(static_cast<uint64_t>(number) << 1 ^ static_cast<uint64_t>(number >> 63));
    }
    void Raw(const void* data, size_t size) {
        const auto* first = static_cast<const uint8_t*>(data);
        bytes.insert(bytes.end(), first, first + size);
    }
};

// After the first read beyond the end, everything reads as 0 and Failed says so.
class PackReader {
  public:
    explicit PackReader(std::span<const uint8_t> bytes) : at_(bytes.data()), end_(at_ + bytes.size()) {}

    uint64_t Count() {
        uint64_t number = 0;
        for (int shift = 0; shift < 64 && at_ < end_; shift += 7) {
            const uint8_t byte = *at_++;
            number |= static_cast<uint64_t>(byte & 0x7f) << shift;
            if (byte < 0x80) return number;
        }
        failed_ = true;
        return 0;
    }
    // A count of things that take at least a byte each.
    size_t CountLeft() {
        const uint64_t count = Count();
        if (count <= Left()) return count;
        failed_ = true;
        return 0;
    }
    int64_t Signed() {
        const uint64_t number = Count();
        return static_cast<int64_t>(number >> 1 ^ -(number & 1));
    }
    const uint8_t* Raw(size_t size) {
        if (size > Left()) {
            failed_ = true;
            return nullptr;
        }
        at_ += size;
        return at_ - size;
    }
    std::string_view Text(size_t size) {
        const uint8_t* text = Raw(size);
        return text ? std::string_view(reinterpret_cast<const char*>(text), size) : std::string_view();
    }

    size_t Left() const { return static_cast<size_t>(end_ - at_); }
    bool Failed() const { return failed_; }

  private:
    const uint8_t* at_;
    const uint8_t* end_;
    bool failed_ = false;
};

// Objects own each other through shared pointers, so a ring of them would never end. Answers the objects in
// such rings and what hangs below them.
std::vector<size_t> FindRings(size_t count, const std::vector<std::pair<size_t, size_t>>& holderAndHeld);

}  // namespace engine
