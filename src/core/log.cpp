#include "core/log.h"

#include <mutex>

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

void LogMgr::WriteError(std::string text) {
    Write(engine::LogKind::Error, text);
}

void LOG::Write(LOG_LEVEL level, std::string_view info) {
    if (!CommonParam::LogToFile) return;
    Sink& sink = TheSink();
    std::unique_lock lock(sink.lock);
    const auto write = sink.write;
    lock.unlock();
    if (write) (*write)(std::string(PrefixOf(level)).append(info));
}

void LOG::SetSink(std::function<void(const std::string&)> sink) {
    std::lock_guard lock(TheSink().lock);
    TheSink().write =
        sink ? std::make_shared<const std::function<void(const std::string&)>>(std::move(sink)) : nullptr;
}
