#pragma once
// A listener that a template stores with its event. In content it reads
//     "onClick": [ { "target": "../cell:MenuCell", "method": "Choose" } ]
// and the class of the target names in its Describe what may be called so: MayBeStored<MenuCell, &MenuCell::Choose>().
// A method with an int gets the number that the event brings, such as that of the chosen item, one with an int and a bool
// also what goes with it. "number": 2 beside the method says another one, as four buttons for one method need it.

#include <limits>

#include "engine/scene/component.h"

namespace engine {

struct StoredListener {
    static void Describe(TypeBuilder<StoredListener>& type);
    static constexpr int ofEvent = std::numeric_limits<int>::min();
    Ref<Component> target;
    std::string method;
    int number = ofEvent;
};

// Like an event, it goes on whatever one of them does.
void CallStored(const std::vector<StoredListener>& listeners, int number = 0, bool flag = false);

namespace detail {
void AddStoredCall(std::string_view typeName, std::string_view method,
                   void (*call)(Component& target, int number, bool flag));
}

template <class T, auto... methods>
void MayBeStored() {
    (detail::AddStoredCall(T::typeName, MemberName<methods>(),
                           [](Component& target, [[maybe_unused]] int number, [[maybe_unused]] bool flag) {
                               if constexpr (std::is_invocable_v<decltype(methods), T&, int, bool>) {
                                   (static_cast<T&>(target).*methods)(number, flag);
                               } else if constexpr (std::is_invocable_v<decltype(methods), T&, int>) {
                                   (static_cast<T&>(target).*methods)(number);
                               } else {
                                   (static_cast<T&>(target).*methods)();
                               }
                           }),
     ...);
}

}  // namespace engine
