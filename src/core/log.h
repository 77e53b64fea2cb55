#pragma once
// LOG is the log of the message framework (records, tables, events). Its lines go to the global event centre,
// which keeps them in its log file; without a centre, or while CommonParam::LogToFile is off, nothing is
// written.

#include <functional>
#include <string>
#include <string_view>

#include "engine/base/format.h"

enum LOG_LEVEL { GENERAL = 0, WARN = 1, ERROR = 2, HIGH = 3 };

struct CommonParam {
    static inline bool LogToFile = true;
};

class LOG {
  public:
    static void log(std::string_view info) { Write(GENERAL, info); }
    static void logWarn(std::string_view info) { Write(WARN, info); }
    static void logError(std::string_view info) { Write(ERROR, info); }
    template <class... Args>
    static void LogFormat(std::string_view info, const Args&... params) {
        log(engine::Format(info, params...));
    }

    static void Write(LOG_LEVEL level, std::string_view info);  // adds the level's prefix

    // The global event centre's log. It may be called on any thread; none ends it.
    static void SetSink(std::function<void(const std::string&)> sink);
};
