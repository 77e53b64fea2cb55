#pragma once
// The log console: every message of the engine, the game and the scripts passes through here, goes to
// standard error and to the subscribers. May be called on any thread; subscribers run on the thread that
// logged.

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "engine/base/format.h"

namespace engine {

enum class LogKind : uint8_t { Log, Warning, Error, Assert, Exception };

struct LogMessage {
    LogKind kind;
    std::string_view text;
    std::string_view stack;  // empty unless stack traces are on for this kind
};

namespace console {

using Subscriber = std::function<void(const LogMessage&)>;

void Write(LogKind kind, std::string_view text);
const char* KindName(LogKind kind);

// Returns a number with which Unsubscribe ends it. A subscriber may log: that message skips the subscriber
// itself.
int Subscribe(Subscriber subscriber);
// When it returns, no call of the subscriber runs any more on another thread, and none will begin. A
// subscriber may end itself.
void Unsubscribe(int subscription);

// Off for plain messages, warnings and errors at start, on for failed assertions and exceptions.
void SetStackTrace(LogKind kind, bool on);
// The functions that are running on this thread, innermost first, one a line.
std::string StackTrace(int skipped = 0);

// Messages below this kind of severity don't reach standard error (subscribers still get them).
void SetPrinted(LogKind least);

// Called with the text of an exception that nobody caught, on the thread that threw it, before the process
// ends. There is one handler; an empty one takes it away.
void OnUnhandledException(std::function<void(std::string_view)> handler);

}  // namespace console

template <class... Args>
void Log(std::string_view format, const Args&... args) {
    console::Write(LogKind::Log, sizeof...(Args) ? Format(format, args...) : std::string(format));
}
template <class... Args>
void LogWarning(std::string_view format, const Args&... args) {
    console::Write(LogKind::Warning, sizeof...(Args) ? Format(format, args...) : std::string(format));
}
template <class... Args>
void LogError(std::string_view format, const Args&... args) {
    console::Write(LogKind::Error, sizeof...(Args) ? Format(format, args...) : std::string(format));
}

}  // namespace engine
