#include "start/yellow_log.h"

#include <cerrno>
#include <cstdio>
#include <cstring>

#include "core/log.h"
#include "engine/application.h"
#include "engine/base/clock.h"
#include "engine/base/folder.h"
#include "engine/base/text.h"
#include "engine/scene/scene_object.h"
#include "script/lua_manager.h"

namespace {

thread_local bool isHandling = false;

bool Append(const std::string& path, const std::string& entry) {
    std::FILE* file = std::fopen(path.c_str(), "ab");
    if (!file) return false;
    const bool isWritten = std::fwrite(entry.data(), 1, entry.size(), file) == entry.size();
    return std::fclose(file) == 0 && isWritten;
}

// Who logged the message that is being handled, one function a line.
std::string Callers() {
    std::string stack = engine::console::StackTrace(1);
    const size_t console = stack.find("engine::console::Write(");
    if (console != std::string::npos) stack.erase(0, stack.find('\n', console) + 1);
    return stack;
}

// The game's nearest functions among them: " < LauncherUpdate::Go < LauncherUpdate::SDKInitOk".
std::string NearestCallers() {
    constexpr int most = 2;
    std::string text;
    int found = 0;
    const std::string stack = Callers();
    for (std::string_view line : engine::Split(stack, '\n')) {
        if (line.starts_with('/')) continue;  // it has no name
        line = line.substr(0, line.find('('));
        line = line.substr(line.rfind(' ') + 1);  // behind the type of its result
        const size_t scope = line.rfind("::");
        if (scope == line.npos || line.starts_with("engine::") || line.starts_with("std::")) continue;
        const size_t outer = line.rfind("::", scope - 1);
        text.append(" < ").append(outer == line.npos ? line : line.substr(outer + 2));
        if (++found == most) break;
    }
    return text;
}

}  // namespace

void YellowLog::Created() {
    const std::string dir = engine::Application::PersistentDataPath() + "/Log";
    // Two runs may share a name, since its hours are those of a 12-hour clock. The later one goes on behind.
    path = dir + "/" + engine::LocalDateText("yyyy-MM-dd-hh-mm-ss") + ".txt";
    subscription_ =
        engine::console::Subscribe([this](const engine::LogMessage& message) { HandleMessage(message); });
    // The console spares a subscriber what it logs itself, such as an error of the scripts that were asked
    // for their trace. That comes in here and asks nobody.
    nestedSubscription_ = engine::console::Subscribe([this](const engine::LogMessage& message) {
        if (isHandling) Enqueue(message);
    });
    engine::console::OnUnhandledException([this](std::string_view text) { HandleException(text); });
    engine::MakeFolder(dir);
    writeThread = engine::Thread("log", [this](const std::stop_token& stop) { Write(stop); });
    engine::Log("*>>>>>>>>>>>>>>>>>>>>>>>>{0}", path);
}

void YellowLog::Destroyed() {
    engine::console::OnUnhandledException({});
    engine::console::Unsubscribe(subscription_);
    engine::console::Unsubscribe(nestedSubscription_);
    writeThread.Stop();
}

void YellowLog::HandleMessage(const engine::LogMessage& message) {
    if (!engine::IsMainThread()) {
        Enqueue(message);
        return;
    }
    luaOk = luaOk || GetComponent<TarnGame::LuaManager>();
    isHandling = true;
    Enqueue(message, luaOk ? LogMgr::ScriptTrace() : std::string());
    isHandling = false;
}

void YellowLog::HandleException(std::string_view text) {
    Enqueue({engine::LogKind::Exception, text, engine::console::StackTrace()});
    engine::LogError(text);
    // The process ends right after this.
    std::unique_lock lock(lock_);
    changed_.wait_for(lock, std::chrono::seconds(2),
                      [this] { return hasFailed_ || (mWriteTxt.empty() && !isWriting_); });
}

void YellowLog::Enqueue(const engine::LogMessage& message, std::string_view scriptTrace) {
    std::string entry = engine::Format("{0}[{1}]{2}", engine::LocalDateText("yyyy-MM-dd HH:mm:ss"),
                                       engine::console::KindName(message.kind), message.text);
    // LogMgr's errors carry the trace already.
    if (!scriptTrace.empty() && !message.text.ends_with(scriptTrace)) entry.append("\n").append(scriptTrace);
    const bool isFailure = message.kind != engine::LogKind::Log && message.kind != engine::LogKind::Warning;
    if (!message.stack.empty() || isFailure) {
        entry.append("\n").append(message.stack.empty() ? Callers() : message.stack);
    } else {
        entry.append(NearestCallers()).append("\n");
    }
    const std::lock_guard lock(lock_);
    if (hasFailed_) return;
    mWriteTxt.push_back(std::move(entry));
    changed_.notify_all();
}

// Ends when it is asked to stop and everything is written, or at the first failure.
void YellowLog::Write(const std::stop_token& stop) {
    std::unique_lock lock(lock_);
    while (changed_.wait(lock, stop, [this] { return !mWriteTxt.empty(); })) {
        const std::string entry = std::move(mWriteTxt.front());
        mWriteTxt.pop_front();
        isWriting_ = true;
        lock.unlock();
        const bool isWritten = Append(path, entry);
        const int error = errno;
        lock.lock();
        isWriting_ = false;
        hasFailed_ = !isWritten;
        changed_.notify_all();
        if (isWritten) continue;
        mWriteTxt.clear();
        lock.unlock();
        engine::LogError("The log file {0} can't be written: {1}", path, std::strerror(error));
        return;
    }
}
