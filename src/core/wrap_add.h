#pragma once

#include <type_traits>

// For counts that scripts may write, too: one past the largest is the smallest, so whatever stands there, raising and
// lowering even out.
template <class Int>
Int WrapAdd(Int count, std::type_identity_t<Int> more) {
    using Bits = std::make_unsigned_t<Int>;
    return static_cast<Int>(static_cast<Bits>(count) + static_cast<Bits>(more));
}
