#pragma once
// The one way to call what belongs to somebody else: listeners, hooks, load callbacks, timer actions, message
// handlers. What leaves such a call is logged and holds up nobody. Whoever calls has settled its own state
// before, since the call may come back to it, and asks nothing of its success.

#include <string_view>
#include <type_traits>
#include <utility>

namespace engine {

// Logs the exception that is being handled, after a word on whose it is. Only within a catch block.
void LogException(std::string_view whose);

// `whose` is a text, or a function that makes one, which then only runs after a failure. False if it failed.
template <class Whose, class Call>
bool CallGuarded(const Whose& whose, Call&& call) {
    try {
        std::forward<Call>(call)();
        return true;
    } catch (...) {
        if constexpr (std::is_invocable_v<const Whose&>) {
            LogException(whose());
        } else {
            LogException(whose);
        }
        return false;
    }
}

}  // namespace engine
