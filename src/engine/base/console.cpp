/*
 * Takes log messages from any thread, prints them to stderr and hands them to subscribers. Write
 * copies the pointer to the current list under the lock and calls the subscribers without it, so
 * they may log, subscribe or unsubscribe themselves. Subscribe and Unsubscribe put a changed copy
 * in the list's place, which leaves a Write under way undisturbed. The rest names the calls of a
 * stack trace and reports an exception that ends the program.
 */
#include "engine/base/console.h"

#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <cxxabi.h>
#include <dlfcn.h>
#include <exception>
#include <execinfo.h>
#include <mutex>
#include <shared_mutex>
#include <unordered_map>

namespace engine::console {

namespace {

// Held by shared pointers, because a Write with an older list may still use it after Unsubscribe
// has taken it out.
struct Subscription {
    int id;
    Subscriber call;
    std::shared_mutex mutex;  // shared by running calls; Unsubscribe waits for them
    std::atomic<bool> ended = false;
};
using Subscriptions = std::vector<std::shared_ptr<Subscription>>;

struct Console {
    std::mutex mutex;  // guards the list, which is replaced and never changed
    std::shared_ptr<const Subscriptions> subscriptions = std::make_shared<Subscriptions>();
    int lastId = 0;
    std::function<void(std::string_view)> unhandled;
    std::terminate_handler previousTerminate = nullptr;

    std::atomic<LogKind> leastPrinted = LogKind::Log;
    std::atomic<unsigned> withStack =
        1u << static_cast<int>(LogKind::Assert) | 1u << static_cast<int>(LogKind::Exception);

    std::mutex namesMutex;
    std::unordered_map<void*, std::string> names;  // of the calls that were in a stack trace
};

// Never destroyed: other statics log while the program ends.
Console& TheConsole() {
    static Console& console = *new Console;
    return console;
}

// The subscribers that are running on this thread, innermost first.
struct Running {
    const Subscription* subscription;
    const Running* outer;
};
// The chain's links lie on the stack, in Deliver, so it needs no memory of its own and is valid
// only while those calls run.
thread_local const Running* running = nullptr;

bool IsRunning(const Subscription* subscription) {
    for (const Running* r = running; r; r = r->outer) {
        if (r->subscription == subscription) return true;
    }
    return false;
}

// Calls one subscriber, unless it is already running on this thread: a subscriber that logs would
// otherwise call itself without end. The others still get such a message.
void Deliver(Subscription& subscription, const LogMessage& message) {
    if (IsRunning(&subscription)) return;
    const std::shared_lock lock(subscription.mutex);
    // Asked only with the lock held, so that Unsubscribe, which sets the flag before it waits, can
    // rely on no later call getting through.
    if (subscription.ended) return;
    const Running now{&subscription, running};
    running = &now;
    try {
        subscription.call(message);
    } catch (const std::exception& exception) {
        // Straight to stderr, as Write would deliver the failure to subscribers again.
        std::fprintf(stderr, "[Exception] A subscriber of the log failed: %s\n", exception.what());
    }
    running = now.outer;
}

void Print(LogKind kind, std::string_view text) {
    std::string line = "[";
    line.append(KindName(kind)).append("] ").append(text) += '\n';
    // Written in one call, so that lines of several threads don't mix.
    std::fwrite(line.data(), 1, line.size(), stderr);
}

std::string FindName(void* returnAddress) {
    char* address = static_cast<char*>(returnAddress) - 1;  // the call itself may be its function's last word
    Dl_info info{};
    dladdr(address, &info);
    // Without a symbol the place is given as an offset from where the file was loaded, which stays
    // the same wherever it is loaded next time.
    if (!info.dli_sname) {
        const char* file = info.dli_fname ? info.dli_fname : "?";
        return Format("{0}+0x{1:x}", file, address - static_cast<char*>(info.dli_fbase));
    }
    int status = 0;
    // Gives null for names that aren't mangled, such as those of C functions, which are then used
    // as they are. The result comes from malloc, hence the free.
    char* readable = abi::__cxa_demangle(info.dli_sname, nullptr, nullptr, &status);
    std::string name = readable ? readable : info.dli_sname;
    std::free(readable);
    return name;
}

// Finding a name takes long, and the same callers come again and again.
const std::string& NameOf(void* returnAddress) {
    Console& console = TheConsole();
    const std::lock_guard lock(console.namesMutex);
    // The reference outlives the lock: entries are never erased, and an unordered_map doesn't move
    // them when it grows.
    std::string& name = console.names[returnAddress];
    if (name.empty()) name = FindName(returnAddress);
    return name;
}

// Runs in place of the standard terminate handler, passes the exception's text to the handler that
// was set, then goes on to the previous one. Without an exception the text set first remains.
[[noreturn]] void Terminate() {
    std::string text = "The program ended itself";
    try {
        if (std::current_exception()) std::rethrow_exception(std::current_exception());
    } catch (const std::exception& exception) {
        text = exception.what();
    } catch (...) {
        text = "unknown exception";
    }
    Console& console = TheConsole();
    std::function<void(std::string_view)> handler;
    {
        const std::lock_guard lock(console.mutex);
        // Taken out, so it runs once at most even if it ends in here again, and called after the
        // lock is released, so it may log.
        handler.swap(console.unhandled);
    }
    if (handler) handler(text);
    if (console.previousTerminate) console.previousTerminate();
    std::abort();
}

}  // namespace

const char* KindName(LogKind kind) {
    static constexpr const char* names[] = {"Log", "Warning", "Error", "Assert", "Exception"};
    return names[static_cast<int>(kind)];
}

void Write(LogKind kind, std::string_view text) {
    Console& console = TheConsole();
    // The order of the kinds counts here: each one from leastPrinted upwards is printed.
    // Subscribers get the message either way.
    if (kind >= console.leastPrinted) Print(kind, text);
    std::shared_ptr<const Subscriptions> subscriptions;
    {
        const std::lock_guard lock(console.mutex);
        subscriptions = console.subscriptions;
    }
    // Left before the stack trace, which is costly and would have no reader.
    if (subscriptions->empty()) return;
    // One bit per kind. At first bits 3 and 4 are set, 24 in all: Assert gives 24 >> 3 & 1 = 1,
    // Warning 24 >> 1 & 1 = 0.
    const bool withStack = console.withStack >> static_cast<int>(kind) & 1;
    const std::string stack = withStack ? StackTrace(1) : std::string();
    for (const auto& subscription : *subscriptions) Deliver(*subscription, {kind, text, stack});
}

int Subscribe(Subscriber subscriber) {
    Console& console = TheConsole();
    auto subscription = std::make_shared<Subscription>();
    subscription->call = std::move(subscriber);
    const std::lock_guard lock(console.mutex);
    subscription->id = ++console.lastId;
    auto list = std::make_shared<Subscriptions>(*console.subscriptions);
    list->push_back(std::move(subscription));
    console.subscriptions = std::move(list);
    return console.lastId;
}

// On return the subscriber isn't running on another thread and won't be called again, so what it
// uses may be destroyed. When called from within the subscriber itself there is no such wait. An
// unknown id does nothing.
void Unsubscribe(int id) {
    Console& console = TheConsole();
    std::shared_ptr<Subscription> ended;
    {
        const std::lock_guard lock(console.mutex);
        auto list = std::make_shared<Subscriptions>(*console.subscriptions);
        const auto found =
            std::find_if(list->begin(), list->end(), [id](const auto& s) { return s->id == id; });
        if (found == list->end()) return;
        ended = *found;
        list->erase(found);
        console.subscriptions = std::move(list);
    }
    ended->ended = true;
    // Locked and released at once, just to wait for the calls that share it. Within its own call
    // this thread holds it already and would wait for itself.
    if (!IsRunning(ended.get())) const std::unique_lock lock(ended->mutex);
}

void SetStackTrace(LogKind kind, bool on) {
    const unsigned bit = 1u << static_cast<int>(kind);
    on ? TheConsole().withStack |= bit : TheConsole().withStack &= ~bit;
}

std::string StackTrace(int skipped) {
    void* frames[32];
    const int count = backtrace(frames, 32);
    std::string text;
    // Frame 0 is this function, so `skipped` counts the callers above it: with 1, Write is left
    // out too. The 32 frames include those skipped.
    for (int i = skipped + 1; i < count; ++i) text.append(NameOf(frames[i])) += '\n';
    return text;
}

void SetPrinted(LogKind least) {
    TheConsole().leastPrinted = least;
}

void OnUnhandledException(std::function<void(std::string_view)> handler) {
    Console& console = TheConsole();
    const std::lock_guard lock(console.mutex);
    console.unhandled = std::move(handler);
    // Installed only once; a second time Terminate would be stored as its own predecessor and call
    // itself for ever.
    if (std::get_terminate() != Terminate) console.previousTerminate = std::set_terminate(Terminate);
}

}  // namespace engine::console
