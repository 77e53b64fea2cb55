#pragma once
// A listener that a template stores with its event. In content it reads
//     "onClick": [ { "target": "../cell:MenuCell", "method": "Choose" } ]
// and the class of the target names in its Describe what may be called so: MayBeStored<MenuCell, &MenuCell::Choose>().

#include "engine/scene/component.h"

namespace engine {

struct StoredListener {
    static void Describe(TypeBuilder<StoredListener>& type);
    Ref<Component> target;
    std::string method;
};

// Like an event, it goes on whatever one of them does.
void CallStored(const std::vector<StoredListener>& listeners);

namespace detail {
void AddStoredCall(std::string_view typeName, std::string_view method, void (*call)(Component& target));
}

template <class T, auto... methods>
void MayBeStored() {
    (detail::AddStoredCall(T::typeName, MemberName<methods>(),
                           [](Component& target) { (static_cast<T&>(target).*methods)(); }),
     ...);
}

}  // namespace engine
