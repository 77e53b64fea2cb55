#pragma once

namespace ATTRIBUTE_DEF {

// Where the description of the attributes' message would stand; the client has none.
struct AttributeDef {
    static constexpr const void* Descriptor = nullptr;
};

}  // namespace ATTRIBUTE_DEF
