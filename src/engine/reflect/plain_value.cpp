/*
 * Moves numbers, texts and float groups in and out of untyped memory by switching on a ValueType.
 * Whole numbers, real numbers without a fraction and enumeration names all end in StoreWhole,
 * which picks the C++ type by `number` and leaves the range check to Store. Float groups are
 * handled as plain arrays whose length comes from PartCount. Each setter checks before it writes,
 * so a refused value leaves the memory as it was. The caller must pass memory that really holds
 * the described type.
 */
#include "engine/reflect/plain_value.h"

#include <cmath>
#include <limits>

#include "engine/reflect/type_info.h"

namespace engine {

namespace {

// std::in_range compares by value across signedness, so -1 doesn't slip into a uint8_t as 255, and
// 300 is refused instead of becoming 44.
template <class T, class Number>
bool Store(void* value, Number number) {
    if (!std::in_range<T>(number)) return false;
    *static_cast<T*>(value) = static_cast<T>(number);
    return true;
}

template <class Number>
bool StoreWhole(const ValueType& type, void* value, Number number) {
    // `number` and not `kind` decides here, so that an enumeration is stored in the width of its
    // underlying integer.
    switch (type.number) {
        case ValueKind::Bool:
            if (number != 0 && number != 1) return false;
            *static_cast<bool*>(value) = number != 0;
            return true;
        case ValueKind::Int8:
            return Store<int8_t>(value, number);
        case ValueKind::UInt8:
            return Store<uint8_t>(value, number);
        case ValueKind::Int16:
            return Store<int16_t>(value, number);
        case ValueKind::UInt16:
            return Store<uint16_t>(value, number);
        case ValueKind::Int32:
            return Store<int32_t>(value, number);
        case ValueKind::UInt32:
            return Store<uint32_t>(value, number);
        case ValueKind::Int64:
            return Store<int64_t>(value, number);
        case ValueKind::UInt64:
            return Store<uint64_t>(value, number);
        // Floating targets take any whole number, rounded where the digits don't suffice: 16777217
        // becomes 16777216 in a float.
        case ValueKind::Float:
            *static_cast<float*>(value) = static_cast<float>(number);
            return true;
        case ValueKind::Double:
            *static_cast<double*>(value) = static_cast<double>(number);
            return true;
        default:
            return false;
    }
}

// Zero marks a kind that isn't made of floats; SetParts refuses it and PartsOf gives an empty
// span.
size_t PartCount(ValueKind kind) {
    switch (kind) {
        case ValueKind::Vec2:
            return 2;
        case ValueKind::Vec3:
            return 3;
        case ValueKind::Vec4:
        case ValueKind::Quat:
        case ValueKind::Color:
            return 4;
        default:
            return 0;
    }
}

// SetParts and PartsOf treat these as four floats in a row, which padding or an extra member would
// break.
static_assert(sizeof(Quat) == 4 * sizeof(float) && sizeof(Color) == 4 * sizeof(float));

}  // namespace

bool SetWhole(const ValueType& type, void* value, int64_t number) {
    return StoreWhole(type, value, number);
}

bool SetWhole(const ValueType& type, void* value, uint64_t number) {
    return StoreWhole(type, value, number);
}

bool SetReal(const ValueType& type, void* value, double number) {
    if (type.kind == ValueKind::Double) {
        *static_cast<double*>(value) = number;
        return true;
    }
    if (type.kind == ValueKind::Float) {
        // A finite number beyond the float range is refused, since converting it is undefined;
        // infinities and NaN pass through.
        if (std::isfinite(number) && std::fabs(number) > std::numeric_limits<float>::max()) return false;
        *static_cast<float*>(value) = static_cast<float>(number);
        return true;
    }
    // "3.0" for a whole number is fine, "3.5" is not.
    if (number != std::floor(number) || std::fabs(number) >= 9.2e18) return false;
    // NaN and infinity have been turned away by now, and 9.2e18 lies just below 2^63, so the cast
    // is defined. The target's own range is still checked: 3.0 is stored as 3, but -1.0 fails for
    // an unsigned field.
    return SetWhole(type, value, static_cast<int64_t>(number));
}

bool SetText(const ValueType& type, void* value, std::string_view text) {
    if (type.kind == ValueKind::Text) {
        if (!type.setText) return false;
        type.setText(value, text);
        return true;
    }
    if (type.kind == ValueKind::Enum) {
        // An unknown name, or a type without an enumeration, gives null and so false.
        const EnumInfo::Member* member = type.enumeration ? type.enumeration()->Find(text) : nullptr;
        return member && SetWhole(type, value, member->value);
    }
    if (type.kind == ValueKind::Color) {
        const std::optional<Color> color = ParseColor(text);
        if (color) *static_cast<Color*>(value) = *color;
        return color.has_value();
    }
    return false;
}

bool SetParts(const ValueType& type, void* value, std::span<const float> parts) {
    const size_t count = PartCount(type.kind);
    if (type.kind == ValueKind::Quat && parts.size() == 3) {
        *static_cast<Quat*>(value) = FromEuler({parts[0], parts[1], parts[2]});
        return true;
    }
    if (type.kind == ValueKind::Color && parts.size() == 3) {
        *static_cast<Color*>(value) = {parts[0], parts[1], parts[2], 1};
        return true;
    }
    // Without the test for zero, an empty span would match a kind that has no parts and count as
    // success.
    if (count == 0 || parts.size() != count) return false;
    std::copy(parts.begin(), parts.end(), static_cast<float*>(value));
    return true;
}

// Goes by the stored width, so an enumeration over uint64_t counts too.
bool IsUnsigned64(const ValueType& type) {
    return type.number == ValueKind::UInt64;
}

int64_t WholeOf(const ValueType& type, const void* value) {
    switch (type.number) {
        case ValueKind::Bool:
            return *static_cast<const bool*>(value);
        case ValueKind::Int8:
            return *static_cast<const int8_t*>(value);
        case ValueKind::UInt8:
            return *static_cast<const uint8_t*>(value);
        case ValueKind::Int16:
            return *static_cast<const int16_t*>(value);
        case ValueKind::UInt16:
            return *static_cast<const uint16_t*>(value);
        case ValueKind::Int32:
            return *static_cast<const int32_t*>(value);
        case ValueKind::UInt32:
            return *static_cast<const uint32_t*>(value);
        case ValueKind::Int64:
        // Values from 2^63 up come out negative with the same bits, 2^64 - 1 as -1; ask
        // IsUnsigned64 and cast back to uint64_t.
        case ValueKind::UInt64:
            return *static_cast<const int64_t*>(value);
        default:
            return 0;
    }
}

// The span points into the value itself, so it shows later changes and must not outlive it.
std::span<const float> PartsOf(const ValueType& type, const void* value) {
    return {static_cast<const float*>(value), PartCount(type.kind)};
}

}  // namespace engine
