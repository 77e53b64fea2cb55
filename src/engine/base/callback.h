#pragma once
// Callback<R(A...)> holds one C++ or script function. It can be compared, so that the same pair of object and
// method can be taken out of a list again, and it does nothing (and returns a default value) once the object
// it is bound to has been destroyed. Event<A...> is a list of them; raising it calls a snapshot, so a
// listener may add, remove or destroy anything while it runs, and one that fails is logged and holds up
// nobody. Main thread only.

#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/base/guard.h"
#include "engine/base/ref.h"

namespace engine {

template <class Signature>
class Callback;

template <class R, class... Args>
class Callback<R(Args...)> {
  public:
    // What a callback calls. The script layer has a target of its own that holds a script function.
    class Target {
      public:
        virtual ~Target() = default;
        virtual R Invoke(Args... args) = 0;
        virtual bool IsAlive() const { return true; }
        virtual bool Equals(const Target& other) const { return this == &other; }
    };

    Callback() = default;
    Callback(std::nullptr_t) {}
    explicit Callback(std::shared_ptr<Target> target) : target_(std::move(target)) {}

    template <class F>
    requires(!std::is_same_v<std::decay_t<F>, Callback> && std::is_invocable_v<F&, Args...>)
        Callback(F function)
        : target_(std::make_shared<Function<F>>(std::move(function))) {}

    // A method of an engine object (ends with the object) or of an object that lives as long as the
    // application.
    template <class T, class M>
    requires std::is_member_function_pointer_v<M> Callback(T* object, M method)
        : target_(std::make_shared<Method<T, M>>(object, method)) {}

    // A function that does nothing once `owner`, an engine object, is gone.
    template <class T, class F>
    requires(!std::is_member_function_pointer_v<F>) Callback(T* owner, F function)
        : target_(std::make_shared<Owned<F>>(owner, std::move(function))) {}

    explicit operator bool() const { return target_ && target_->IsAlive(); }

    R operator()(Args... args) const {
        if (!*this) return R();
        // The target may drop this callback while it runs.
        const std::shared_ptr<Target> keep = target_;
        return keep->Invoke(std::forward<Args>(args)...);
    }

    const Target* GetTarget() const { return target_.get(); }

    friend bool operator==(const Callback& a, const Callback& b) {
        if (a.target_ == b.target_) return true;
        return a.target_ && b.target_ && a.target_->Equals(*b.target_);
    }

  private:
    template <class F>
    struct Function final : Target {
        explicit Function(F f) : function(std::move(f)) {}
        R Invoke(Args... args) override { return static_cast<R>(function(std::forward<Args>(args)...)); }
        F function;
    };

    template <class F>
    struct Owned final : Target {
        template <class T>
        Owned(T* o, F f) : owner(o), function(std::move(f)) {}
        R Invoke(Args... args) override { return static_cast<R>(function(std::forward<Args>(args)...)); }
        bool IsAlive() const override { return static_cast<bool>(owner); }
        WeakOwner owner;
        F function;
    };

    template <class T, class M>
    struct Method final : Target {
        Method(T* o, M m) : object(o), owner(o), method(m) {}
        R Invoke(Args... args) override {
            return static_cast<R>((object->*method)(std::forward<Args>(args)...));
        }
        bool IsAlive() const override { return static_cast<bool>(owner); }
        bool Equals(const Target& other) const override {
            auto* same = dynamic_cast<const Method*>(&other);
            return same && same->object == object && same->owner == owner && same->method == method;
        }
        T* object;
        WeakOwner owner;
        M method;
    };

    std::shared_ptr<Target> target_;
};

template <class... Args>
class Event {
  public:
    using Listener = Callback<void(Args...)>;

    void Add(Listener listener) { Own().push_back(std::move(listener)); }
    template <class T, class M>
    void Add(T* object, M method) {
        Add(Listener(object, method));
    }

    // Takes out the listener that was added last among equal ones; nothing happens when there is none.
    void Remove(const Listener& listener) {
        if (!listeners_) return;
        std::vector<Listener>& own = Own();
        for (size_t i = own.size(); i-- > 0;) {
            if (own[i] == listener) {
                own.erase(own.begin() + static_cast<std::ptrdiff_t>(i));
                return;
            }
        }
    }
    template <class T, class M>
    void Remove(T* object, M method) {
        Remove(Listener(object, method));
    }

    void Clear() { listeners_.reset(); }
    bool IsEmpty() const { return !listeners_ || listeners_->empty(); }
    size_t Count() const { return listeners_ ? listeners_->size() : 0; }

    void operator()(Args... args) const {
        if (IsEmpty()) return;
        const std::shared_ptr<std::vector<Listener>> snapshot = listeners_;
        for (const Listener& listener : *snapshot) {
            CallGuarded("A listener", [&] { listener(args...); });
        }
    }

  private:
    // The list to change: a fresh copy while the present one is being walked.
    std::vector<Listener>& Own() {
        if (!listeners_) {
            listeners_ = std::make_shared<std::vector<Listener>>();
        } else if (listeners_.use_count() > 1) {
            listeners_ = std::make_shared<std::vector<Listener>>(*listeners_);
        }
        return *listeners_;
    }

    std::shared_ptr<std::vector<Listener>> listeners_;
};

}  // namespace engine
