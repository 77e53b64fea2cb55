#pragma once
// Plain values (numbers, texts, enumerations, vectors, colours) read and set through their kind, for whatever
// loads fields from a text or a file. A Set answers false, and changes nothing, when the value doesn't suit
// the kind or its range.

#include <span>
#include <string_view>

#include "engine/reflect/value_type.h"

namespace engine {

bool SetWhole(const ValueType& type, void* value, int64_t number);
bool SetWhole(const ValueType& type, void* value, uint64_t number);
bool SetReal(const ValueType& type, void* value, double number);
// A text, the name of an enumeration's member, or a colour as ParseColor takes it.
bool SetText(const ValueType& type, void* value, std::string_view text);
// The parts of a vector or colour, whose alpha may be left out. Three numbers for a rotation are Euler
// angles.
bool SetParts(const ValueType& type, void* value, std::span<const float> parts);

bool IsUnsigned64(const ValueType& type);  // its values need uint64_t
int64_t WholeOf(const ValueType& type, const void* value);
// The numbers that make up a vector, a rotation (x, y, z, w) or a colour; empty for any other kind.
std::span<const float> PartsOf(const ValueType& type, const void* value);

}  // namespace engine
