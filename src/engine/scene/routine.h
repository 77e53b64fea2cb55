#pragma once
// Work that goes on over several frames, written as one function:
//     engine::Routine Door::Open() {          // parameters by value: the caller's go at the first wait
//         co_await engine::WaitSeconds{0.5f};
//         co_await Creak();                   // a nested routine; costs no frame if it never waits
//         isOpen = true;
//     }
//     StartRoutine(Open());
// It runs at once up to its first wait, and ends without a word when it is stopped or when the scene object
// of its component is deactivated or destroyed. One that stops itself runs on to its next wait and never
// resumes.

#include <concepts>
#include <coroutine>
#include <cstdint>
#include <exception>
#include <memory>
#include <utility>
#include <vector>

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

class [[nodiscard]] Routine {
  public:
    struct promise_type {
        Routine get_return_object() {
            return Routine(std::coroutine_handle<promise_type>::from_promise(*this));
        }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { error = std::current_exception(); }

        detail::RoutineState* state = nullptr;
        std::coroutine_handle<promise_type> parent;
        std::exception_ptr error;
    };
    using Coroutine = std::coroutine_handle<promise_type>;

    Routine() = default;
    Routine(Routine&& other) noexcept : coroutine_(std::exchange(other.coroutine_, nullptr)) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(coroutine_, other.coroutine_);
        return *this;
    }
    ~Routine() {
        if (coroutine_) coroutine_.destroy();
    }

    explicit operator bool() const { return static_cast<bool>(coroutine_); }

    struct NestedAwaiter {
        Coroutine child;
        bool await_ready() const { return !child || child.done(); }
        bool await_suspend(Coroutine parent);
        void await_resume() const {
            if (child && child.promise().error) std::rethrow_exception(child.promise().error);
        }
    };
    NestedAwaiter operator co_await() const { return {coroutine_}; }

  private:
    friend class RoutineScheduler;
    friend struct detail::RoutineState;
    explicit Routine(Coroutine coroutine) : coroutine_(coroutine) {}
    Coroutine coroutine_;
};

namespace detail {

void SuspendRoutine(RoutineState* state, RoutineWait* wait);

template <class Wait>
struct WaitAwaiter {
    Wait wait;
    bool await_ready() { return false; }
    void await_suspend(Routine::Coroutine coroutine) { SuspendRoutine(coroutine.promise().state, &wait); }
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

// Waits until the condition holds; costs no frame when it already does. Serves loads, web requests and the
// like:
//     co_await engine::WaitUntil([&] { return request->isDone; });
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
