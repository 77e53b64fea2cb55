#pragma once
// Work that goes on over several frames, written as one function. Parameters go by value, since the caller's
// are gone after the first wait:
//     engine::Routine Door::Open() {
//         co_await engine::WaitSeconds{0.5f};
//         co_await Creak();    // a nested routine; costs no frame if it never waits
//         isOpen = true;
//     }
//     StartRoutine(Open());
// One that finds something out gives it back:
//     engine::RoutineOf<std::string> Door::ReadSign(std::string file) {
//         co_return co_await engine::InBackground(ReadText, file);
//     }
//     const std::string sign = co_await ReadSign("sign.txt");
// A routine runs at once up to its first wait, and ends without a word when it is stopped or when the scene
// object of its component is deactivated or destroyed. One that stops itself runs on to its next wait and
// never resumes. An exception reaches whoever waits for the routine; from the outermost it is logged.

#include <concepts>
#include <coroutine>
#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/base/worker.h"

namespace engine {

class Component;
class RoutineScheduler;

namespace detail {
struct RoutineState;
class RoutineEnd;
}  // namespace detail

// A routine that is running or has ended. Copies refer to the same one; an empty handle counts as ended.
class RoutineHandle {
  public:
    RoutineHandle() = default;
    bool IsRunning() const;
    void Stop();
    friend bool operator==(const RoutineHandle&, const RoutineHandle&) = default;

  private:
    friend class RoutineScheduler;
    friend class detail::RoutineEnd;
    std::shared_ptr<detail::RoutineState> state_;
};

// What a routine waits for, kept in its frame. Asked once a frame, or at the end of the frame, whether it is
// over.
class RoutineWait {
  public:
    virtual ~RoutineWait() = default;
    virtual bool IsOver() = 0;
    virtual bool IsForEndOfFrame() const { return false; }
    virtual bool IsForEndOf(const detail::RoutineState&) const { return false; }
};

namespace detail {

// What the scheduler knows of a routine, whatever that gives back.
struct RoutinePromise {
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void unhandled_exception() { error = std::current_exception(); }

    std::coroutine_handle<> coroutine;
    RoutineState* state = nullptr;
    RoutinePromise* parent = nullptr;
    std::exception_ptr error;
};

template <class T>
struct ResultPromise : RoutinePromise {
    void return_value(T value) { result.emplace(std::move(value)); }
    T Take() { return std::move(*result); }
    std::optional<T> result;
};
template <>
struct ResultPromise<void> : RoutinePromise {
    void return_void() {}
    void Take() {}
};

// Runs the child up to its first wait. False when it is over already.
bool EnterRoutine(RoutinePromise& parent, RoutinePromise& child);

}  // namespace detail

template <class T = void>
class [[nodiscard]] RoutineOf {
  public:
    struct promise_type : detail::ResultPromise<T> {
        RoutineOf get_return_object() {
            const auto coroutine = std::coroutine_handle<promise_type>::from_promise(*this);
            this->coroutine = coroutine;
            return RoutineOf(coroutine);
        }
    };
    using Coroutine = std::coroutine_handle<promise_type>;

    RoutineOf() = default;
    RoutineOf(RoutineOf&& other) noexcept : coroutine_(std::exchange(other.coroutine_, nullptr)) {}
    RoutineOf& operator=(RoutineOf&& other) noexcept {
        std::swap(coroutine_, other.coroutine_);
        return *this;
    }
    ~RoutineOf() {
        if (coroutine_) coroutine_.destroy();
    }

    explicit operator bool() const { return static_cast<bool>(coroutine_); }

    struct NestedAwaiter {
        Coroutine child;
        bool await_ready() const { return !child || child.done(); }
        template <class Promise>
        bool await_suspend(std::coroutine_handle<Promise> parent) {
            return detail::EnterRoutine(parent.promise(), child.promise());
        }
        T await_resume() const {
            if constexpr (std::is_void_v<T>) {
                if (!child) return;
            }
            if (child.promise().error) std::rethrow_exception(child.promise().error);
            return child.promise().Take();
        }
    };
    // Once: the result goes to whoever waits.
    NestedAwaiter operator co_await() const { return {coroutine_}; }

  private:
    friend class RoutineScheduler;
    friend struct detail::RoutineState;
    explicit RoutineOf(Coroutine coroutine) : coroutine_(coroutine) {}
    Coroutine coroutine_;
};

using Routine = RoutineOf<>;

namespace detail {

void SuspendRoutine(RoutineState* state, RoutineWait* wait);

template <class Wait>
struct WaitAwaiter {
    Wait wait;
    bool await_ready() { return false; }
    template <class Promise>
    void await_suspend(std::coroutine_handle<Promise> coroutine) {
        SuspendRoutine(coroutine.promise().state, &wait);
    }
    void await_resume() {}
};

class FrameWait : public RoutineWait {
  public:
    explicit FrameWait(float seconds = 0, bool endOfFrame = false);
    bool IsOver() override;
    bool IsForEndOfFrame() const override { return endOfFrame_; }

  private:
    double due_;
    uint64_t frame_;
    bool endOfFrame_;
};

template <class F>
class ConditionWait final : public RoutineWait {
  public:
    explicit ConditionWait(F condition) : condition_(std::move(condition)) {}
    bool IsOver() override { return condition_(); }

  private:
    F condition_;
};

class RoutineEnd final : public RoutineWait {
  public:
    explicit RoutineEnd(const RoutineHandle& handle);
    bool IsOver() override { return !handle_.IsRunning(); }
    bool IsForEndOf(const RoutineState& routine) const override { return handle_.state_.get() == &routine; }

  private:
    RoutineHandle handle_;
};

struct RoutineEndAwaiter : WaitAwaiter<RoutineEnd> {
    explicit RoutineEndAwaiter(const RoutineHandle& handle) : WaitAwaiter{RoutineEnd(handle)} {}
    bool await_ready() { return wait.IsOver(); }
};

template <class F>
struct ConditionAwaiter : WaitAwaiter<ConditionWait<F>> {
    bool await_ready() { return this->wait.IsOver(); }
};

}  // namespace detail

// The waits. They are plain values: one may be kept and awaited any number of times.
struct NextFrame {
    auto operator co_await() const { return detail::WaitAwaiter<detail::FrameWait>{detail::FrameWait()}; }
};
struct WaitSeconds {  // game time
    float seconds;
    auto operator co_await() const {
        return detail::WaitAwaiter<detail::FrameWait>{detail::FrameWait(seconds)};
    }
};
struct EndOfFrame {
    auto operator co_await() const {
        return detail::WaitAwaiter<detail::FrameWait>{detail::FrameWait(0, true)};
    }
};

// Waits until the condition holds; costs no frame when it already does:
//     co_await engine::WaitUntil([&] { return player->isThere; });
// Capture by reference: the routine's own variables are there as long as it waits. (In a co_await, g++ 12
// ends captured copies twice, and so any unnamed aggregate, which is why they are refused here.)
template <std::predicate F>
struct WaitUntil {
    static_assert(std::is_trivially_copyable_v<F>, "capture by reference");
    explicit WaitUntil(F f) : condition(std::move(f)) {}
    auto operator co_await() const {
        return detail::ConditionAwaiter<F>{{detail::ConditionWait<F>(condition)}};
    }
    F condition;
};

namespace detail {

template <class T>
requires requires(const T& work) {
    { work.Done() } -> std::same_as<bool>;
}
bool IsDone(const T& work) {
    return work.Done();
}
template <class T>
bool IsDone(const std::shared_ptr<T>& work) requires requires {
    work->Done();
}
{ return !work || work->Done(); }

template <class T>
class WorkWait final : public RoutineWait {
  public:
    explicit WorkWait(const T& work) : work_(&work) {}
    bool IsOver() override { return IsDone(*work_); }

  private:
    const T* work_;
};

template <class T>
struct WorkAwaiter : WaitAwaiter<WorkWait<std::remove_cvref_t<T>>> {
    explicit WorkAwaiter(std::remove_reference_t<T>& given)
        : WaitAwaiter<WorkWait<std::remove_cvref_t<T>>>{WorkWait<std::remove_cvref_t<T>>(given)},
          work(&given) {}
    bool await_ready() { return this->wait.IsOver(); }
    T await_resume() { return static_cast<T&&>(*work); }
    std::remove_reference_t<T>* work;
};

template <class T>
struct BackgroundResult {
    std::optional<std::conditional_t<std::is_void_v<T>, bool, T>> value;
    std::exception_ptr error;
    bool isDone = false;  // the main thread's
    bool Done() const { return isDone; }
};

template <class T>
class BackgroundWork {
  public:
    using Result = BackgroundResult<T>;
    explicit BackgroundWork(std::shared_ptr<Result> result) : result_(std::move(result)) {}

    struct Awaiter : WorkAwaiter<Result&> {
        using WorkAwaiter<Result&>::WorkAwaiter;
        T await_resume() {
            if (this->work->error) std::rethrow_exception(this->work->error);
            if constexpr (!std::is_void_v<T>) return std::move(*this->work->value);
        }
    };
    Awaiter operator co_await() const { return Awaiter(*result_); }

  private:
    std::shared_ptr<Result> result_;
};

}  // namespace detail

// Waits for whatever can tell that it is done (a load, a web request, or a shared pointer to one), and gives
// it back:
//     const engine::WebRequest answer = co_await engine::WebRequest::Get(address);
template <class T>
requires requires(const T& work) {
    detail::IsDone(work);
}
auto operator co_await(T&& work) {
    return detail::WorkAwaiter<T>(work);
}

// Has a worker thread do it, and gives the result on the main one:
//     const std::optional<std::string> md5 = co_await engine::InBackground(engine::Md5HexOfFile, path);
// What the work needs follows as arguments, which are copied, so that it may outlast the routine. (Captured
// copies would do, too, but g++ 12 ends those twice in a co_await.) The work touches no engine object.
template <class Work, class... Args>
auto InBackground(Work work, Args... args) {
    static_assert(std::is_empty_v<Work> || std::is_pointer_v<Work>, "give as arguments what it needs");
    static_assert((!std::is_same_v<Args, std::string_view> && ...), "the text may be gone by then");
    using T = std::invoke_result_t<Work&, Args&...>;
    const auto result = std::make_shared<detail::BackgroundResult<T>>();
    const auto run = [=]() mutable {
        try {
            if constexpr (std::is_void_v<T>) {
                std::invoke(work, args...);
            } else {
                result->value.emplace(std::invoke(work, args...));
            }
        } catch (...) {
            result->error = std::current_exception();
        }
    };
    RunInBackground(run, [=] { result->isDone = true; });
    return detail::BackgroundWork<T>(result);
}

// Waits for a routine that runs by itself, perhaps on another component, and goes on in the step that ends
// it.
inline auto operator co_await(const RoutineHandle& handle) {
    return detail::RoutineEndAwaiter(handle);
}

// Owned by the world; resumes what is due.
class RoutineScheduler {
  public:
    void Start(Component* host, RoutineHandle& handle, Routine routine);
    void StopAll(const Component* host);
    void RunFrame() { Run(false); }
    void RunEndOfFrame() { Run(true); }
    void Sweep();  // lets go of what has ended, before objects that its locals refer to are freed
    void Clear();
    size_t Count() const { return running_.size(); }

  private:
    void Run(bool endOfFrame);
    void Resume(const std::shared_ptr<detail::RoutineState>& state);
    void ResumeWaitingFor(const detail::RoutineState& ended);

    std::vector<std::shared_ptr<detail::RoutineState>> running_;
};

}  // namespace engine
