#pragma once
// An enumeration whose members have their names at run time, too: stored data, tables and scripts use them.
// One line declares it and tells everybody:
//     TARN_ENUM(SpellKind, uint8_t, Fire, Ice = 4, Storm)               // beside a class
//     TARN_CLASS_ENUM(Mode, uint8_t, Overlay, Camera, World)            // inside of one, where it is public
// Both declare an `enum class`. TARN_OPEN_ENUM and TARN_CLASS_OPEN_ENUM declare a plain `enum`, for the few
// whose members count as numbers. Scripts see it under its C++ name with dots: Canvas.Mode.World. No comma
// may stand behind the last member.

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/reflect/member_name.h"

namespace engine {

// What describes an enumeration. It is found by argument-dependent look-up: DescribeEnum(SpellKind).
struct EnumInfo {
    struct Member {
        std::string_view name;
        int64_t value;
    };
    std::string_view name;  // as the scripts see it
    std::vector<Member> members;

    const Member* Find(std::string_view memberName) const;
    std::string_view NameOf(int64_t value) const;  // empty when there is none
};

namespace detail {

// Stands for one member while the list of them is read as a list of variables. It counts as the compiler
// does.
class EnumValue {
  public:
    EnumValue() : EnumValue(next) {}
    template <class T>
    EnumValue(T value) : value_(static_cast<int64_t>(value)) {
        values->push_back(value_);
        next = value_ + 1;
    }
    EnumValue(const EnumValue& other) : EnumValue(other.value_) {}
    operator int64_t() const { return value_; }

    static thread_local std::vector<int64_t>* values;
    static thread_local int64_t next;

  private:
    int64_t value_;
};

EnumInfo MakeEnum(std::string_view name, std::string_view members, void (*list)());

}  // namespace detail

}  // namespace engine

#define TARN_ENUM_AS(kind, linkage, Name, Number, ...)                                                    \
    kind Name : Number{__VA_ARGS__};                                                                      \
    linkage const ::engine::EnumInfo& DescribeEnum(Name) {                                                \
        static const ::engine::EnumInfo info =                                                            \
            ::engine::detail::MakeEnum(::engine::TypeName<Name>(), #__VA_ARGS__,                          \
                                       [] { [[maybe_unused]] ::engine::detail::EnumValue __VA_ARGS__; }); \
        return info;                                                                                      \
    }
#define TARN_ENUM(Name, Number, ...) TARN_ENUM_AS(enum class, inline, Name, Number, __VA_ARGS__)
#define TARN_OPEN_ENUM(Name, Number, ...) TARN_ENUM_AS(enum, inline, Name, Number, __VA_ARGS__)
#define TARN_CLASS_ENUM(Name, Number, ...) TARN_ENUM_AS(enum class, friend, Name, Number, __VA_ARGS__)
#define TARN_CLASS_OPEN_ENUM(Name, Number, ...) TARN_ENUM_AS(enum, friend, Name, Number, __VA_ARGS__)
