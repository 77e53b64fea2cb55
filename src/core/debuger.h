#pragma once
// Assertions that never throw: a failed one is an error in the log.

#include <string_view>

#include "engine/base/console.h"

namespace Corvel {

struct Debuger {
    // Numbers hold when they aren't 0, objects when they are there.
    template <class T>
    static void Assert(const T& result) {
        if (!result) engine::LogError("Assert Failed! ");
    }
    template <class T, class... Args>
    static void Assert(const T& result, std::string_view msg, const Args&... args) {
        if (!result) engine::LogError("Assert Failed! {0}", engine::Format(msg, args...));
    }
};

}  // namespace Corvel
