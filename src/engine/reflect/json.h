#pragma once
// Records as JSON text, through their descriptions. Written compactly: keys in the order of declaration,
// floats shortest, 64-bit integers exact, enumerations as numbers, vectors and colours as arrays; run-time
// fields are left out. Reading ignores unknown keys and keeps the value of a key that is missing or null; it
// also takes the names of an enumeration's members, colours as texts, and a record as the array of its
// fields' values. A shared asset is written as its path; neither it nor a handle is read.

#include <string>
#include <string_view>

#include "engine/reflect/type_info.h"

namespace engine {

std::string ToJson(const ValueType& type, const void* value);
std::string ToJson(const Object& object);

// False, with what is wrong and where ("infoArray[2].fileSize: ..."), when the text isn't JSON, a value
// doesn't suit its field, or the nesting is absurd. What stands before the fault has been filled in then.
bool FromJson(std::string_view text, const ValueType& type, void* value, std::string& error);
bool FromJson(std::string_view text, Object& object, std::string& error);

template <class T>
requires(!std::is_base_of_v<Object, T>) std::string ToJson(const T& record) {
    return ToJson(ValueTypeOf<T>(), &record);
}

// The record changes only when the whole text is sound.
template <class T>
requires(!std::is_base_of_v<Object, T>) bool FromJson(std::string_view text, T& record, std::string& error) {
    T read = record;
    if (!FromJson(text, ValueTypeOf<T>(), &read, error)) return false;
    record = std::move(read);
    return true;
}

}  // namespace engine
