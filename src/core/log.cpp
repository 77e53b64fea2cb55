#include "core/log.h"

#include <mutex>

#include "engine/application.h"
#include "engine/base/worker.h"
#include "launcher/launcher_update.h"
#include "script/lua_manager.h"

namespace {

struct Sink {
    std::mutex lock;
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

// Never creates the script host: an error may be logged before it is there, or while the application ends.
std::string LogMgr::ScriptTrace() {
    if (!engine::IsMainThread() || !TarnGame::LuaManager::IsInstanceExist()) return {};
    try {
        const auto results = TarnGame::LuaManager::CallMethod("debug", "traceback");
        const std::string trace = !results.empty() && results[0].IsText() ? results[0].Text() : std::string();
        return trace == "stack traceback:" ? std::string() : trace;  // no script runs: only a title
    } catch (const engine::script::ScriptError&) {
        return {};  // the scripts have put something of their own in its place
    }
}

void LogMgr::WriteError(std::string text) {
    const auto* launcher =
        engine::IsMainThread() ? TarnGame::Launcher::LauncherUpdate::GetInstance() : nullptr;
    if (launcher && !launcher->isInitGame) {
        if (const std::string trace = ScriptTrace(); !trace.empty()) text.append("\n").append(trace);
    }
    Write(engine::LogKind::Error, text);
}

void LOG::Write(LOG_LEVEL level, std::string_view info) {
    if (!CommonParam::LogToFile) return;
    Sink& sink = TheSink();
    std::unique_lock lock(sink.lock);
    const auto write = sink.write;
    lock.unlock();
    if (write) {
        (*write)(std::string(PrefixOf(level)).append(info));
    } else if (level >= WARN && engine::Application::IsDebugBuild()) {
        engine::console::Write(level == WARN ? engine::LogKind::Warning : engine::LogKind::Error, info);
    }
}

void LOG::SetSink(std::function<void(const std::string&)> sink) {
    std::lock_guard lock(TheSink().lock);
    TheSink().write =
        sink ? std::make_shared<const std::function<void(const std::string&)>>(std::move(sink)) : nullptr;
}
