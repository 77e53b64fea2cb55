#pragma once
// For whatever lists the classes of headers: it instantiates this once for each. If the linker misses a FoundType<X>, no
// list covers the header of X: move it into a room or the class into the .cpp, or include this file where X is used.

#include "engine/reflect/type_info.h"

namespace engine::detail {

template <class T>
const TypeInfo& FoundType() {
    static const TypeHolder holder(Build<T>);
    return holder.info;
}

}  // namespace engine::detail
