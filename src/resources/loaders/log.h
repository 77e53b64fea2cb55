#pragma once
// The loaders' own small logger: a message shows when its level is at or above the logger's.

#include "engine/base/console.h"

namespace Corvel {

enum class LogLevel { All = 0, Trace = 1, Debug = 2, Info = 3, Warning = 4, Error = 5 };

class Log {
  public:
    static inline LogLevel level = LogLevel::Error;

    template <class... Args>
    static void Trace(std::string_view format, const Args&... args) {
        if (level <= LogLevel::Trace) engine::Log(format, args...);
    }
    template <class... Args>
    static void Info(std::string_view format, const Args&... args) {
        if (level <= LogLevel::Info) engine::Log(format, args...);
    }
    template <class... Args>
    static void Warning(std::string_view format, const Args&... args) {
        if (level <= LogLevel::Warning) engine::LogWarning(format, args...);
    }
    template <class... Args>
    static void Error(std::string_view format, const Args&... args) {
        if (level <= LogLevel::Error) engine::LogError(format, args...);
    }
};

}  // namespace Corvel
