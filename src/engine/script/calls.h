#pragma once
// Calls into the scripts and access to their tables: the parts of Function, Table and Value that depend on
// the types passed. Include handles.h.

#include "engine/script/containers.h"

namespace engine::script {

// A call that is being prepared or has ended; what it left on the stack goes with it.
class ScriptCall {
  public:
    explicit ScriptCall(const Reference& function);  // none when there is nothing to call
    ScriptCall(const ScriptCall&) = delete;
    ScriptCall& operator=(const ScriptCall&) = delete;
    ~ScriptCall();

    explicit operator bool() const { return core_ != nullptr; }
    lua_State* Stack() const { return stack_; }
    void Reserve(size_t places);
    // With the arguments on the stack. The results stand from First() on.
    void Run(int results);
    // The same function again, without results, its `count` arguments above a copy of it. False once the
    // state is gone.
    bool BeginAgain() {
        if (!core_ || !core_->main) return false;
        lua_pushvalue(stack_, First());
        return true;
    }
    void RunAgain(int count) {
        const int status = lua_pcall(stack_, count, 0, base_ + 1);
        core_->running = stack_;
        if (status != 0) Fail();
    }
    int First() const { return base_ + 2; }
    int ResultCount() const;
    template <class R>
    R Result(int index) const {
        try {
            return Convert<R>::Get(stack_, index);
        } catch (const WrongKind& error) {
            FailResult(error);
        }
    }

  private:
    [[noreturn]] void Fail();
    [[noreturn]] void FailResult(const WrongKind& error) const;

    Core* core_ = nullptr;
    lua_State* stack_ = nullptr;
    int base_ = 0;
};

namespace detail {

template <class T>
void PushArgument(lua_State* L, const T& value) {
    if constexpr (std::is_array_v<T>) {
        Convert<const char*>::Push(L, value);
    } else if constexpr (std::is_polymorphic_v<T> || !std::is_copy_constructible_v<T>) {
        PushReference(L, const_cast<T*>(&value));
    } else {
        Convert<T>::Push(L, value);
    }
}

template <class R>
struct Results {
    static constexpr int count = 1;
    static R Get(const ScriptCall& call) { return call.Result<R>(call.First()); }
};
template <>
struct Results<void> {
    static constexpr int count = 0;
    static void Get(const ScriptCall&) {}
};
template <class... R>
struct Results<std::tuple<R...>> {
    static constexpr int count = sizeof...(R);
    static std::tuple<R...> Get(const ScriptCall& call) { return Get(call, std::index_sequence_for<R...>()); }
    template <size_t... i>
    static std::tuple<R...> Get(const ScriptCall& call, std::index_sequence<i...>) {
        return std::tuple<R...>{call.Result<R>(call.First() + static_cast<int>(i))...};
    }
};

// A table's field on top of the stack, for as long as this lives. None when the table is released.
class TableField {
  public:
    TableField(const Table& table, std::string_view key);
    TableField(const Table& table, int index);
    TableField(const TableField&) = delete;
    TableField& operator=(const TableField&) = delete;
    ~TableField();
    lua_State* stack = nullptr;

  private:
    int top_ = 0;
};
// Takes off the stack what comes onto it meanwhile.
struct StackKeeper {
    lua_State* stack;
    int top;
    ~StackKeeper() { lua_settop(stack, top); }
};
// Pushes the table; false when it is released. After the value has been pushed too, EndSet stores it.
lua_State* BeginSet(const Table& table);
void EndSet(lua_State* L, std::string_view key);
void EndSet(lua_State* L, int index);

// What is on top of the stack; `otherwise` when that is of another kind, as a list may be by its entries. The
// caller clears the stack.
template <class T>
T ReadTop(lua_State* L, T otherwise) {
    const int index = lua_gettop(L);
    if (Convert<T>::Fits(L, index) == Fit::No) return otherwise;
    try {
        return Convert<T>::Get(L, index);
    } catch (const WrongKind&) {
        return otherwise;
    }
}

template <class T>
T ReadField(const TableField& field, T otherwise) {
    if (!field.stack || lua_isnil(field.stack, -1)) return otherwise;
    return ReadTop<T>(field.stack, std::move(otherwise));
}

}  // namespace detail

// A function called many times in a row with the same last argument, at hardly more than the interpreter's
// own cost. For a loop within one C++ function.
class CallSeries {
  public:
    template <class Last>
    CallSeries(const Function& function, const Last& last) : call_(function) {
        if (call_) detail::PushArgument(call_.Stack(), last);
    }
    explicit operator bool() const { return static_cast<bool>(call_); }
    template <class First>
    void operator()(const First& first) {
        if (!call_.BeginAgain()) return;
        detail::PushArgument(call_.Stack(), first);
        lua_pushvalue(call_.Stack(), call_.First() + 1);
        call_.RunAgain(2);
    }

  private:
    ScriptCall call_;
};

template <class R, class... Args>
R Function::Call(const Args&... args) const {
    ScriptCall call(*this);
    if (!call) return R();
    if constexpr (sizeof...(Args) > 6) call.Reserve(sizeof...(Args));
    (detail::PushArgument(call.Stack(), args), ...);
    call.Run(detail::Results<R>::count);
    return detail::Results<R>::Get(call);
}

template <class T>
T Table::Get(std::string_view key, T otherwise) const {
    return detail::ReadField<T>(detail::TableField(*this, key), std::move(otherwise));
}
template <class T>
T Table::Get(int index, T otherwise) const {
    return detail::ReadField<T>(detail::TableField(*this, index), std::move(otherwise));
}
template <class T>
void Table::Set(std::string_view key, const T& value) const {
    if (lua_State* L = detail::BeginSet(*this)) {
        const detail::StackKeeper keeper{L, lua_gettop(L) - 1};
        detail::PushArgument(L, value);
        detail::EndSet(L, key);
    }
}
template <class T>
void Table::Set(int index, const T& value) const {
    if (lua_State* L = detail::BeginSet(*this)) {
        const detail::StackKeeper keeper{L, lua_gettop(L) - 1};
        detail::PushArgument(L, value);
        detail::EndSet(L, index);
    }
}

template <class T>
struct Value::PackedOf final : Value::Packed {
    explicit PackedOf(const T& v) : value(v) {}
    void Push(lua_State* L) const override { Convert<T>::Push(L, value); }
    T value;
};

template <class T>
requires(!std::is_same_v<std::decay_t<T>, Value>) Value::Value(const T& value) {
    using D = std::decay_t<T>;
    if constexpr (std::is_same_v<D, bool>) {
        held_ = value;
    } else if constexpr (std::is_same_v<D, std::nullptr_t>) {
    } else if constexpr (std::is_floating_point_v<D> || std::is_enum_v<D>) {
        held_ = static_cast<double>(value);
    } else if constexpr (std::is_integral_v<D>) {
        held_ = static_cast<std::conditional_t<std::is_signed_v<D>, int64_t, uint64_t>>(value);
    } else if constexpr (std::is_convertible_v<const T&, std::string_view>) {
        held_ = std::string(std::string_view(value));
    } else if constexpr (std::is_base_of_v<Reference, D>) {
        if (value) held_ = static_cast<const Reference&>(value);
    } else if constexpr (std::is_pointer_v<D> && isEngineObject<std::remove_pointer_t<D>>) {
        using Plain = std::remove_const_t<std::remove_pointer_t<D>>;
        held_ = std::make_shared<PackedOf<Ref<Plain>>>(const_cast<Plain*>(value));
    } else {
        held_ = std::make_shared<PackedOf<D>>(value);
    }
}

template <class T>
T Value::As(T otherwise) const {
    if constexpr (std::is_same_v<T, Value>) {
        return *this;
    } else if constexpr (std::is_same_v<T, bool>) {
        const bool* flag = std::get_if<bool>(&held_);
        return flag ? *flag : otherwise;
    } else if constexpr (std::is_enum_v<T>) {
        return static_cast<T>(As(static_cast<std::underlying_type_t<T>>(otherwise)));
    } else if constexpr (std::is_arithmetic_v<T>) {
        return std::visit(
            [&](const auto& held) -> T {
                using Held = std::decay_t<decltype(held)>;
                if constexpr (!std::is_arithmetic_v<Held> || std::is_same_v<Held, bool>) {
                    return otherwise;
                } else if constexpr (std::is_floating_point_v<T> ||
                                     (sizeof(T) == 8 && std::is_integral_v<Held>)) {
                    return static_cast<T>(held);
                } else {
                    return Convert<T>::Whole(static_cast<double>(held)).value_or(otherwise);
                }
            },
            held_);
    } else if constexpr (std::is_same_v<T, std::string>) {
        return IsText() ? Text() : otherwise;
    } else {
        if (auto* packed = std::get_if<std::shared_ptr<const Packed>>(&held_)) {
            auto* same = dynamic_cast<const PackedOf<T>*>(packed->get());
            return same ? same->value : otherwise;
        }
        auto* reference = std::get_if<Reference>(&held_);
        Core* core = reference ? reference->GetCore() : nullptr;
        if (!core) return otherwise;
        lua_State* L = core->running;
        const detail::StackKeeper keeper{L, lua_gettop(L)};
        reference->Push(L);
        return detail::ReadTop<T>(L, std::move(otherwise));
    }
}

}  // namespace engine::script
