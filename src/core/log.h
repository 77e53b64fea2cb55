#pragma once
// LogMgr is the logger of the game. With its switches as they are at start only errors are written; the
// program's option "--log all" shows the rest. Formats have placeholders such as "{0}"
// (engine/base/format.h). Any thread.
//
// LOG is the log of the message framework (records, tables, events). Its lines go to the global event centre,
// which keeps them in its log file. Without that file a development build shows warnings and errors in the
// log of the program. Nothing is written while CommonParam::LogToFile is off.

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "engine/base/console.h"
#include "engine/base/format.h"

class LogMgr {
  public:
    // What a message is about, and which of them are shown (flags).
    enum Section : int32_t {
        None = 0,
        Resource = 1,
        UI = 2,
        Character = 4,
        Editor = 8,
        Effect = 16,
        Map = 32,
        General = 64,
        Critical = 128,
        InstanceLoader = 256,
        All = 0x7fffffff
    };

    // Set before the game starts, then only read. GameConst::IsDebug must be on, too, for anything but
    // errors.
    static inline Section loggingSection = Critical;
    static inline bool mute = true;
    static inline int logLevel = 1;  // 1 shows all, 2 no plain messages, 3 errors only, 4 hardly those
    static inline bool RuvoDebug = false;
    static void ShowAll();  // with debugging, which the rest of the game may notice

    template <class T>
    static void Log(const T& message) {
        if (Shows(1)) Write(engine::LogKind::Log, engine::Format("{0}", message));
    }
    template <class... Args>
    static void LogFormat(std::string_view format, const Args&... args) {
        if (Shows(1)) Write(engine::LogKind::Log, engine::Format(format, args...));
    }
    template <class T>
    static void LogWarning(const T& message) {
        if (Shows(2)) Write(engine::LogKind::Warning, engine::Format("{0}", message));
    }
    template <class... Args>
    static void LogWarningFormat(std::string_view format, const Args&... args) {
        if (Shows(2)) Write(engine::LogKind::Warning, engine::Format(format, args...));
    }
    template <class T>
    static void LogAlert(const T& message) {
        if (Shows(3)) Write(engine::LogKind::Log, engine::Format("<color=#ff0000ff>{0}</color>", message));
    }
    template <class... Args>
    static void LogAlertFormat(std::string_view format, const Args&... args) {
        if (Shows(3)) LogAlert(engine::Format(format, args...));
    }
    template <class... Args>
    static void LogParam(Section section, std::string_view format, const Args&... args) {
        if (Shows(section)) Write(engine::LogKind::Log, engine::Format(format, args...));
    }
    template <class... Args>
    static void WarningParam(Section section, std::string_view format, const Args&... args) {
        if (Shows(section)) Write(engine::LogKind::Warning, engine::Format(format, args...));
    }
    // A failed condition shows up where plain messages do.
    template <class... Args>
    static void AssertParam(Section section, bool condition, std::string_view format, const Args&... args) {
        if (!condition && Shows(section)) Write(engine::LogKind::Assert, engine::Format(format, args...));
    }

    // Errors carry the scripts' stack trace when it can be had.
    template <class T>
    static void LogError(const T& message) {
        if (logLevel <= 3) WriteError(engine::Format("{0}", message));
    }
    template <class... Args>
    static void LogErrorFormat(std::string_view format, const Args&... args) {
        if (logLevel <= 3) WriteError(engine::Format(format, args...));
    }
    template <class... Args>
    static void ErrorParam(Section, std::string_view format, const Args&... args) {
        WriteError(engine::Format(format, args...));
    }
    static void LogErrorRuvo(std::string_view message) {
        if (RuvoDebug) WriteError(std::string(message));
    }
    template <class... Args>
    static void LogErrorFormatRuvo(std::string_view format, const Args&... args) {
        if (RuvoDebug) WriteError(engine::Format(format, args...));
    }

    // Where the scripts are at the moment; empty when they can't be asked.
    static std::string ScriptTrace();

  private:
    static bool Shows(int level);
    static bool Shows(Section section);
    static void Write(engine::LogKind kind, std::string_view text) { engine::console::Write(kind, text); }
    static void WriteError(std::string text);
};

enum LOG_LEVEL { GENERAL = 0, WARN = 1, ERROR = 2, HIGH = 3 };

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
