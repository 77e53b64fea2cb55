#pragma once
// For the lists of found classes alone, which instantiate this once for each class.

#include "engine/reflect/type_info.h"

namespace engine::detail {

template <class T>
const TypeInfo& FoundType() {
    static const TypeHolder holder(Build<T>);
    return holder.info;
}

}  // namespace engine::detail
