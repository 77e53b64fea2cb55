/*
 * Decides which log lines are shown and writes them. LogMgr filters by level or section and adds
 * the script trace to errors; LOG passes text to an exchangeable sink and, in some cases, to the
 * console. Threads share the sink under a lock, while the script trace is taken on the main thread
 * only.
 */
#include "core/log.h"

#include <mutex>

#include "core/common_param.h"
#include "core/game_const.h"
#include "core/upper_rooms.h"
#include "engine/application.h"
#include "engine/base/worker.h"

namespace {

struct Sink {
    std::mutex lock;
    // Shared so that a writer keeps the function alive even when SetSink replaces it during the
    // call.
    std::shared_ptr<const std::function<void(const std::string&)>> write;
};

Sink& TheSink() {
    static Sink sink;
    return sink;
}

std::string_view PrefixOf(LOG_LEVEL level) {
    switch (level) {
        case WARN:
            return "WARN: ";
        case ERROR:
            return "ERROR:";
        case HIGH:
            return "HIGH: ";
        default:
            return {};
    }
}

}  // namespace

bool LogMgr::Shows(int level) {
    return GameConst::IsDebug && !mute && logLevel <= level;
}

bool LogMgr::Shows(Section section) {
    return GameConst::IsDebug && (section & loggingSection) && !mute;
}

// Leaves logLevel as it is, so Shows(int) still holds back lower levels.
void LogMgr::ShowAll() {
    GameConst::IsDebug = true;
    mute = false;
    loggingSection = All;
}

std::string LogMgr::ScriptTrace() {
    return upper_rooms::scriptTrace && engine::IsMainThread() ? upper_rooms::scriptTrace() : std::string();
}

void LogMgr::WriteError(std::string text) {
    if (engine::IsMainThread() && upper_rooms::errorsCarryTrace && upper_rooms::errorsCarryTrace()) {
        if (const std::string trace = ScriptTrace(); !trace.empty()) text.append("\n").append(trace);
    }
    Write(engine::LogKind::Error, text);
}

void LOG::Write(LOG_LEVEL level, std::string_view info) {
    if (!CommonParam::LogToFile) return;
    Sink& sink = TheSink();
    std::unique_lock lock(sink.lock);
    const auto write = sink.write;
    // Released before the call, so a sink may itself log without a deadlock; calls from several
    // threads can overlap in it.
    lock.unlock();
    if (write) (*write)(std::string(PrefixOf(level)).append(info));
    // Errors are also those of the game's scripts, whose writers play the ordinary build.
    if (level == ERROR) {
        engine::console::Write(engine::LogKind::Error, info);
    } else if (!write && level >= WARN && engine::Application::IsDebugBuild()) {
        engine::console::Write(level == WARN ? engine::LogKind::Warning : engine::LogKind::Error, info);
    }
}

void LOG::SetSink(std::function<void(const std::string&)> sink) {
    std::lock_guard lock(TheSink().lock);
    TheSink().write =
        sink ? std::make_shared<const std::function<void(const std::string&)>>(std::move(sink)) : nullptr;
}
