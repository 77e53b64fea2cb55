#pragma once
// How a field's value is copied, read, written and shown, without knowing its C++ type: every type
// description refers to one ValueType per field. ValueTypeOf<T>() gives it for numbers, texts, enumerations,
// vectors, records, lists (std::vector, std::array), handles of engine objects (Ref<T>) and shared assets
// (std::shared_ptr<T>). Whatever loads, copies, writes or binds fields walks these kinds.

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/base/maths.h"
#include "engine/base/ref.h"
#include "engine/reflect/enum.h"

namespace engine {

class TypeInfo;

enum class ValueKind : uint8_t {
    Bool,
    Int8,
    UInt8,
    Int16,
    UInt16,
    Int32,
    UInt32,
    Int64,
    UInt64,
    Float,
    Double,
    Text,
    Enum,
    Vec2,
    Vec3,
    Vec4,
    Quat,
    Color,
    Record,  // a described struct by value
    List,
    Object,  // Ref<T>: an engine object, inside the same tree or not
    Asset,   // std::shared_ptr<T>: shared content
    Link,    // const T*: a described struct that lives elsewhere, such as the row of a table
};

struct ValueType {
    ValueKind kind;
    uint32_t size;
    void (*assign)(void* to, const void* from);
    ValueKind number = kind;  // how an enumeration is stored

    // Text
    std::string_view (*getText)(const void* text) = nullptr;
    void (*setText)(void* text, std::string_view value) = nullptr;  // none where the text can't be changed

    // List
    const ValueType* (*element)() = nullptr;
    size_t (*count)(const void* list) = nullptr;
    void* (*at)(void* list, size_t index) = nullptr;
    // False: a fixed-size list can't take that many. None for a list that can't be changed (PoolList).
    bool (*resize)(void* list, size_t count) = nullptr;
    size_t most = SIZE_MAX;  // how many a fixed-size list has

    // Record and Link; Object and Asset: the class that it must be, none for an interface
    const TypeInfo* (*type)() = nullptr;

    // Enum; none when the enumeration has no member names
    const EnumInfo* (*enumeration)() = nullptr;

    // Object and Asset. Setting an object of another class answers false and changes nothing.
    engine::Object* (*getObject)(const void* value) = nullptr;
    bool (*setObject)(void* value, engine::Object* object) = nullptr;
    std::shared_ptr<engine::Object> (*getAsset)(const void* value) = nullptr;
    bool (*setAsset)(void* value, const std::shared_ptr<engine::Object>& asset) = nullptr;
};

template <class T>
const TypeInfo& TypeOf();  // type_info.h

namespace detail {

template <class T>
void Assign(void* to, const void* from) {
    *static_cast<T*>(to) = *static_cast<const T*>(from);
}

template <class T>
constexpr ValueKind NumberKind() {
    constexpr ValueKind whole[2][4] = {
        {ValueKind::UInt8, ValueKind::UInt16, ValueKind::UInt32, ValueKind::UInt64},
        {ValueKind::Int8, ValueKind::Int16, ValueKind::Int32, ValueKind::Int64}};
    if constexpr (std::is_same_v<T, bool>)
        return ValueKind::Bool;
    else if constexpr (std::is_same_v<T, float>)
        return ValueKind::Float;
    else if constexpr (std::is_same_v<T, double>)
        return ValueKind::Double;
    else
        return whole[std::is_signed_v<T>][sizeof(T) == 1 ? 0 : sizeof(T) == 2 ? 1 : sizeof(T) == 4 ? 2 : 3];
}

// None for an interface, which has no description.
template <class T>
const TypeInfo* TypeIfDescribed();

template <class T>
constexpr ValueType SimpleValue(ValueKind kind) {
    return {.kind = kind, .size = sizeof(T), .assign = Assign<T>};
}

template <class T>
struct ValueTraits {
    static ValueType Make() {
        if constexpr (std::is_enum_v<T>) {
            ValueType type = SimpleValue<T>(ValueKind::Enum);
            type.number = NumberKind<std::underlying_type_t<T>>();
            if constexpr (requires { DescribeEnum(T{}); })
                type.enumeration = [] { return &DescribeEnum(T{}); };
            return type;
        } else if constexpr (std::is_arithmetic_v<T>) {
            return SimpleValue<T>(NumberKind<T>());
        } else {
            ValueType type = SimpleValue<T>(ValueKind::Record);
            type.type = [] { return &TypeOf<T>(); };
            return type;
        }
    }
};
template <class T>
struct ValueTraits<const T*> {
    static ValueType Make() {
        ValueType type = SimpleValue<const T*>(ValueKind::Link);
        type.type = [] { return &TypeOf<T>(); };
        return type;
    }
};
template <>
struct ValueTraits<std::string> {
    static ValueType Make() {
        ValueType type = SimpleValue<std::string>(ValueKind::Text);
        type.getText = [](const void* text) {
            return std::string_view(*static_cast<const std::string*>(text));
        };
        type.setText = [](void* text, std::string_view value) { *static_cast<std::string*>(text) = value; };
        return type;
    }
};
template <>
struct ValueTraits<Vec2> {
    static ValueType Make() { return SimpleValue<Vec2>(ValueKind::Vec2); }
};
template <>
struct ValueTraits<Vec3> {
    static ValueType Make() { return SimpleValue<Vec3>(ValueKind::Vec3); }
};
template <>
struct ValueTraits<Vec4> {
    static ValueType Make() { return SimpleValue<Vec4>(ValueKind::Vec4); }
};
template <>
struct ValueTraits<Quat> {
    static ValueType Make() { return SimpleValue<Quat>(ValueKind::Quat); }
};
template <>
struct ValueTraits<Rect> {
    static ValueType Make() { return SimpleValue<Rect>(ValueKind::Vec4); }  // x, y, width, height
};
template <>
struct ValueTraits<Color> {
    static ValueType Make() { return SimpleValue<Color>(ValueKind::Color); }
};

}  // namespace detail

template <class T>
const ValueType& ValueTypeOf() {
    static const ValueType type = detail::ValueTraits<T>::Make();
    return type;
}

namespace detail {

template <class List>
ValueType MakeList() {
    using T = typename List::value_type;
    static_assert(!std::is_same_v<List, std::vector<bool>>, "use std::vector<uint8_t>: bits have no address");
    ValueType type = SimpleValue<List>(ValueKind::List);
    type.element = [] { return &ValueTypeOf<T>(); };
    type.count = [](const void* list) { return static_cast<const List*>(list)->size(); };
    type.at = [](void* list, size_t index) -> void* { return &(*static_cast<List*>(list))[index]; };
    type.resize = [](void* list, size_t count) {
        if constexpr (requires(List & l) { l.resize(count); }) {
            static_cast<List*>(list)->resize(count);
            return true;
        } else {
            return count <= static_cast<List*>(list)->size();
        }
    };
    if constexpr (requires { std::tuple_size<List>::value; }) type.most = std::tuple_size<List>::value;
    return type;
}
template <class T>
struct ValueTraits<std::vector<T>> {
    static ValueType Make() { return MakeList<std::vector<T>>(); }
};
template <class T, size_t n>
struct ValueTraits<std::array<T, n>> {
    static ValueType Make() { return MakeList<std::array<T, n>>(); }
};

// A curve is the list of its keys.
template <>
struct ValueTraits<Curve> {
    static ValueType Make() {
        static_assert(sizeof(Curve) == sizeof(std::vector<CurveKey>));
        ValueType type = MakeList<std::vector<CurveKey>>();
        type.assign = Assign<Curve>;
        return type;
    }
};

template <class T>
struct ValueTraits<Ref<T>> {
    static ValueType Make() {
        ValueType type = SimpleValue<Ref<T>>(ValueKind::Object);
        type.type = [] { return TypeIfDescribed<T>(); };
        type.getObject = [](const void* value) { return static_cast<const Ref<T>*>(value)->GetObject(); };
        type.setObject = [](void* value, Object* object) {
            T* target = dynamic_cast<T*>(object);
            if (object && !target) return false;
            *static_cast<Ref<T>*>(value) = target;
            return true;
        };
        return type;
    }
};

template <class T>
struct ValueTraits<std::shared_ptr<T>> {
    static ValueType Make() {
        ValueType type = SimpleValue<std::shared_ptr<T>>(ValueKind::Asset);
        type.type = [] { return TypeIfDescribed<T>(); };
        type.getObject = [](const void* value) -> Object* {
            return static_cast<const std::shared_ptr<T>*>(value)->get();
        };
        type.getAsset = [](const void* value) -> std::shared_ptr<Object> {
            return *static_cast<const std::shared_ptr<T>*>(value);
        };
        type.setAsset = [](void* value, const std::shared_ptr<Object>& asset) {
            std::shared_ptr<T> target = std::dynamic_pointer_cast<T>(asset);
            if (asset && !target) return false;
            *static_cast<std::shared_ptr<T>*>(value) = std::move(target);
            return true;
        };
        return type;
    }
};

}  // namespace detail

}  // namespace engine
