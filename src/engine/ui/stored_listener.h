#pragma once
// A listener that a template stores with its event. In content it reads
//     "onClick": [ { "target": "../cell:MenuCell", "method": "Choose" } ]
// and the class of the target names in its Describe what may be called so: MayBeStored<MenuCell, &MenuCell::Choose>().
// A method with an int gets the number that the event brings, such as that of the chosen item.

#include "engine/scene/component.h"

namespace engine {

struct StoredListener {
    static void Describe(TypeBuilder<StoredListener>& type);
    Ref<Component> target;
    std::string method;
};

// Like an event, it goes on whatever one of them does.
void CallStored(const std::vector<StoredListener>& listeners, int number = 0);

namespace detail {
void AddStoredCall(std::string_view typeName, std::string_view method,
                   void (*call)(Component& target, int number));
}

template <class T, auto... methods>
void MayBeStored() {
    (detail::AddStoredCall(T::typeName, MemberName<methods>(),
                           [](Component& target, [[maybe_unused]] int number) {
                               if constexpr (std::is_invocable_v<decltype(methods), T&, int>) {
                                   (static_cast<T&>(target).*methods)(number);
                               } else {
                                   (static_cast<T&>(target).*methods)();
                               }
                           }),
     ...);
}

}  // namespace engine
