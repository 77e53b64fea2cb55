/*
 * Wraps a C++ function, method or function object in a BoundFunction that Lua can run. MakeMethod
 * and MakeFunction take the parameter types from Signature, and Make builds a FunctionOf, which
 * works out at compile time what the script gives and receives. At a call, Run reads the
 * parameters into Arguments, passes them on, then pushes the function's own result and after it
 * those that C++ has filled. Stack places, argument kinds and result names all follow from
 * Argument::isResult and must stay in step.
 */
#pragma once
// Turns C++ functions into what the scripts can call. Binder's and the containers' tool; include handles.h.
//
// Parameters: a class comes as the object that the script gives, also where C++ takes it by reference or
// value. A non-const reference to a number, text, vector or list is a result in C++ clothes: the script
// doesn't give it, it receives it after the function's own result.

#include <functional>
#include <tuple>
#include <type_traits>

#include "engine/script/convert.h"

namespace engine::script {

namespace detail {

// Only the presence of the name in Convert counts, not its value: a converter with isClass = false
// would still be a class. The flags in Argument work the same way.
template <class T>
constexpr bool isClass = requires {
    Convert<T>::isClass;
};
// One argument of a running call, of a parameter declared as P.
template <class P>
class Argument {
  public:
    using T = std::remove_cvref_t<P>;
    // int& is a result, const int& and int are not. A class by non-const reference isn't one
    // either, because there C++ works on the script's own object.
    static constexpr bool isResult =
        std::is_lvalue_reference_v<P> && !std::is_const_v<std::remove_reference_t<P>> && !isClass<T>;
    static constexpr bool canBeLeftOut = requires { Convert<T>::mayBeLeftOut; };
    static constexpr bool isFunction = requires { Convert<T>::isFunction; };
    static constexpr bool isNeeded = requires { Convert<T>::isNeeded; };
    static constexpr ArgumentKind kind{Convert<T>::Fits, Convert<T>::Name, isNeeded};

    Argument() = default;
    // With takesNil the empty value goes on to the C++ function, which must then cope with it.
    Argument(lua_State* L, int index, bool takesNil) : value_(Read(L, index)) {
        if constexpr (isNeeded) {
            if (!value_ && !takesNil) ThrowWrongKind(L, index, Convert<T>::Name());
        }
    }
    // Nil given outright takes the default as well as an argument left out. The need for an object
    // isn't checked here, so a default may be null.
    template <class D>
    Argument(lua_State* L, int index, bool, const D& otherwise)
        : value_(IsMissing(L, index) ? Value(otherwise) : Read(L, index)) {}

    P Pass() {
        if constexpr (isClass<T>) {
            return static_cast<P>(*value_);
        } else if constexpr (std::is_lvalue_reference_v<P>) {
            // The reference points into this Argument, which must therefore outlive the call; what
            // C++ writes there is what PushResult sends back.
            return static_cast<P>(value_);
        } else {
            // Moves the value out, so Pass may run only once for each Argument.
            return static_cast<P>(std::move(value_));
        }
    }
    int PushResult(lua_State* L) {
        Convert<T>::Push(L, std::move(value_));
        return 1;
    }

  private:
    using Value = std::conditional_t<isClass<T>, T*, T>;
    // Nil may be the first of open arguments.
    static bool IsMissing(lua_State* L, int index) {
        // For open arguments at index 1, f(nil, 5) has a top of 2, so the nil counts as given and
        // the default stays unused.
        const bool isFollowed = std::is_same_v<T, Arguments> && lua_gettop(L) > index;
        return lua_isnoneornil(L, index) && !isFollowed;
    }
    static Value Read(lua_State* L, int index) {
        if constexpr (isClass<T>) {
            return &GetReference<T>(L, index);
        } else {
            return Convert<T>::Get(L, index);
        }
    }
    Value value_{};
};

// A reference can't be null, so a missing class is refused here even where the function takes nil.
// No constructor accepts a default value: giving one for such a parameter doesn't compile.
template <>
class Argument<const TypeInfo&> {
  public:
    static constexpr bool isResult = false, canBeLeftOut = false, isFunction = false;
    static constexpr ArgumentKind kind{Convert<const TypeInfo*>::Fits, Convert<const TypeInfo*>::Name, true};
    Argument(lua_State* L, int index, bool) : type_(Convert<const TypeInfo*>::Get(L, index)) {
        if (!type_) ThrowWrongKind(L, index, "class");
    }
    const TypeInfo& Pass() { return *type_; }

  private:
    const TypeInfo* type_;
};

// Leaves the result of a call on the stack. With an owner, which stands at index 1, a reference to something
// inside of it stays a part of it.
template <class R>
int PushResult(lua_State* L, R&& result, bool hasOwner) {
    using T = std::remove_cvref_t<R>;
    constexpr bool isReference = std::is_lvalue_reference_v<R>;
    // Tuples and pairs spread into several Lua results. std::array has a tuple_size as well, but
    // its begin() keeps it a single list.
    if constexpr (
        requires { std::tuple_size<T>::value; } && !requires(T list) { list.begin(); }) {
        return std::apply(
            [&](auto&&... parts) {
                // Parts go out as copies and without an owner, so none of them stays tied to the
                // object at index 1. The sum is the number of values pushed: 2 for a pair of plain
                // values.
                return (0 + ... +
                        PushResult<std::remove_cvref_t<decltype(parts)>>(
                            L, std::remove_cvref_t<decltype(parts)>(parts), false));
            },
            std::forward<R>(result));
    } else if constexpr (isReference && isEngineObject<T>) {
        PushReference(L, &result);
    } else if constexpr (isReference && (std::is_polymorphic_v<T> || !std::is_copy_constructible_v<T>)) {
        // A copy would cut a polymorphic object down to its static type, or can't be made at all,
        // so the script gets a reference.
        PushReference(L, &result);
    } else if constexpr (isReference && !std::is_const_v<std::remove_reference_t<R>> &&
                         requires { Convert<T>::isPart; }) {
        // Without a box at index 1 there is no owner to tie the part to, and the script gets a
        // pointer instead.
        if (hasOwner && FindBox(L, 1)) {
            PushPart(L, 1, &result, ClassOf<T>());
        } else {
            PushPointer(L, &result, ClassOf<T>(), false);
        }
    } else {
        Convert<T>::Push(L, std::forward<R>(result));
    }
    return 1;
}

// What the reference calls a result.
template <class T>
std::string ResultName() {
    using Plain = std::remove_cvref_t<T>;
    // Name is asked first because a type such as std::string has a value_type too and would
    // otherwise read as a list.
    if constexpr (requires { Convert<Plain>::Name(); }) {
        return Convert<Plain>::Name();
    } else if constexpr (requires { typename Plain::value_type; }) {
        return "list of " + ResultName<typename Plain::value_type>();
    } else {
        return "any value";
    }
}

template <class R>
struct ResultNames {
    static constexpr std::array<NameFunction, 1> list{ResultName<R>};
};
template <>
struct ResultNames<void> {
    static constexpr std::array<NameFunction, 0> list{};
};
template <class... R>
struct ResultNames<std::tuple<R...>> {
    static constexpr std::array<NameFunction, sizeof...(R)> list{ResultName<R>...};
};

// Getters and setters of vectors, by their parts.
template <class F, class R, class... P>
struct PartsOfVector {
    // A negative kind means that the function has no form by parts; FunctionOf tests for this
    // before it sets invokeParts.
    static constexpr int kind = -1;
};
// A getter: the object is its sole parameter and the vector its result.
template <class F, class R, class Self>
struct PartsOfVector<F, R, Self> {
    using T = std::remove_cvref_t<R>;
    static constexpr int kind = isClass<std::remove_cvref_t<Self>> ? vectorKind<T> : -1;
    static int Run(lua_State* L, const F& function) {
        const T value = std::invoke(function, GetReference<std::remove_cvref_t<Self>>(L, 1));
        return PushParts(L, value);
    }
};
// A setter must return void to match; one that returns something falls back to the general case
// and its kind of -1.
template <class F, class Self, class V>
struct PartsOfVector<F, void, Self, V> {
    using T = std::remove_cvref_t<V>;
    static constexpr int kind = isClass<std::remove_cvref_t<Self>> ? vectorKind<T> : -1;
    static int Run(lua_State* L, const F& function) {
        const T value = GetParts<T>(L);
        std::invoke(function, GetReference<std::remove_cvref_t<Self>>(L, 1), value);
        return 0;
    }
};

template <class F, bool hasSelf, class Defaults, class R, class... P>
class FunctionOf final : public BoundFunction {
  public:
    FunctionOf(F function, Defaults defaults)
        : function_(std::move(function)), defaults_(std::move(defaults)) {
        // A lambda without captures becomes a plain function pointer, so the object comes back in
        // as self. The cast holds only if invoke is called with the very function that it belongs
        // to.
        invoke = [](lua_State* L, const BoundFunction& self) {
            return static_cast<const FunctionOf&>(self).Run(L, std::index_sequence_for<P...>());
        };
        arguments = kinds;
        needed = RequiredCount(false);
        neededBesideFunctions = RequiredCount(true);
        results = resultNames;
        using Parts = PartsOfVector<F, R, P...>;
        if constexpr (hasSelf && Parts::kind >= 0) {
            vectorKind = Parts::kind;
            invokeParts = [](lua_State* L, const BoundFunction& self) {
                return Parts::Run(L, static_cast<const FunctionOf&>(self).function_);
            };
        }
    }

  private:
    static constexpr size_t defaultCount = std::tuple_size_v<Defaults>;
    // Counts the parameters that the script gives; results are left out.
    static constexpr size_t count = (0 + ... + !Argument<P>::isResult);
    static_assert(defaultCount <= count, "more default values than parameters");

    // Where the I-th parameter stands among those that the script gives.
    template <size_t I>
    static constexpr size_t Place() {
        // For (Actor&, int&, float) the flags are false, true, false, so the float at I = 2 gets
        // place 1 and is read from Lua index 2.
        constexpr bool results[] = {Argument<P>::isResult...};
        size_t place = 0;
        for (size_t i = 0; i < I; ++i) place += !results[i];
        return place;
    }
    static constexpr std::array<ArgumentKind, count> kinds = [] {
        std::array<ArgumentKind, count> list{};
        size_t at = 0;
        (void)at;
        ((Argument<P>::isResult ? void() : void(list[at++] = Argument<P>::kind)), ...);
        // Defaults belong to the last parameters. Nil selects the default there, so it mustn't be
        // refused beforehand.
        for (size_t i = count - defaultCount; i < count; ++i) list[i].refusesNil = false;
        return list;
    }();
    // Its own results, then those that C++ returns through arguments.
    static constexpr auto resultNames = [] {
        // The order has to match the pushes in Run. For bool(Actor&, int&) the size is 1 + 2 - 1 =
        // 2: the bool, then the int.
        constexpr auto own =
            ResultNames<std::conditional_t<std::is_void_v<R>, void, std::remove_cvref_t<R>>>::list;
        std::array<NameFunction, own.size() + sizeof...(P) - count> list{};
        size_t at = 0;
        for (const NameFunction name : own) list[at++] = name;
        ((Argument<P>::isResult ? void(list[at++] = ResultName<P>) : void()), ...);
        return list;
    }();
    // Starts before the defaults and steps back over parameters that can be left out, stopping at
    // the first that can't. With four parameters, one default and only the third optional, it goes
    // from 3 to 2. An optional parameter in front of a needed one still counts, since the script
    // must fill its place.
    static constexpr size_t RequiredCount(bool withoutFunctions) {
        size_t left = count - defaultCount;
        if constexpr (count > 0) {
            std::array<bool, count> optional{};
            size_t at = 0;
            ((Argument<P>::isResult ? void()
                                    : void(optional[at++] = Argument<P>::canBeLeftOut ||
                                                            (withoutFunctions && Argument<P>::isFunction))),
             ...);
            while (left > 0 && optional[left - 1]) --left;
        }
        return left;
    }

    template <size_t I>
    auto Read(lua_State* L) const {
        using A = Argument<std::tuple_element_t<I, std::tuple<P...>>>;
        constexpr size_t place = Place<I>();
        constexpr int index = static_cast<int>(place) + 1;
        if constexpr (A::isResult) {
            // Nothing is read for a result: C++ finds a value-initialised variable, 0 for an int&.
            return A();
        } else if constexpr (place >= count - defaultCount) {
            // With three parameters and one default, place 2 takes defaults_ element 0.
            return A(L, index, takesNil, std::get<place - (count - defaultCount)>(defaults_));
        } else {
            return A(L, index, takesNil);
        }
    }

    template <size_t... I>
    int Run(lua_State* L, std::index_sequence<I...>) const {
        // Braces fix the order of reading from left to right, and all reading ends before the
        // function runs, so a wrong argument stops the call before C++ has done anything. The
        // tuple also keeps the values alive until the results are pushed.
        std::tuple<Argument<P>...> arguments{Read<I>(L)...};
        int results = 0;
        if constexpr (std::is_void_v<R>) {
            std::invoke(function_, std::get<I>(arguments).Pass()...);
        } else {
            // Index 1 holds an owner only for a method, hence hasSelf.
            results = PushResult<R>(L, std::invoke(function_, std::get<I>(arguments).Pass()...), hasSelf);
        }
        ((results += PushIfResult(L, std::get<I>(arguments))), ...);
        return results;
    }
    template <class A>
    static int PushIfResult(lua_State* L, A& argument) {
        if constexpr (A::isResult) {
            return argument.PushResult(L);
        } else {
            return 0;
        }
    }

    // Run is const, so a function object needs a const call operator; a mutable lambda doesn't
    // compile.
    F function_;
    Defaults defaults_;
};

// Self is the class for a method, void for a class-wide function.
template <class Self, class F, class Defaults, class R, class... P>
BoundFunction* Make(F function, Defaults defaults, R (*)(P...)) {
    // The unnamed last parameter is never read. Callers pass a null pointer whose type alone lets
    // the compiler deduce R and P.
    return new FunctionOf<F, !std::is_void_v<Self>, Defaults, R, P...>(std::move(function),
                                                                       std::move(defaults));
}

// Works for lambdas through their single call operator. Generic lambdas and overloaded operators
// have no one address to take and don't compile.
template <class Self, class F>
struct Signature : Signature<Self, decltype(&F::operator())> {};
template <class Self, class R, class... P>
struct Signature<Self, R (*)(P...)> {
    using Type = R (*)(P...);
};
// Since C++17 noexcept is part of a function's type and needs its own match; the resulting Type
// drops it.
template <class Self, class R, class... P>
struct Signature<Self, R (*)(P...) noexcept> {
    using Type = R (*)(P...);
};
// A method of T, or the call operator of a function object.
#define ENGINE_SCRIPT_SIGNATURE(qualifiers)             \
    template <class Self, class R, class C, class... P> \
    struct Signature<Self, R (C::*)(P...) qualifiers> { \
        using AsMethod = R (*)(Self&, P...);            \
        using Type = R (*)(P...);                       \
    };
// AsMethod puts Self& in front, not C&, so a method inherited from a base still takes the bound
// class as its object.
ENGINE_SCRIPT_SIGNATURE()
ENGINE_SCRIPT_SIGNATURE(const)
ENGINE_SCRIPT_SIGNATURE(noexcept)
ENGINE_SCRIPT_SIGNATURE(const noexcept)
#undef ENGINE_SCRIPT_SIGNATURE

// A method, or a function whose first parameter is the object. The result is kept for the process's life.
template <class Self, class F, class... D>
BoundFunction* MakeMethod(F function, D... defaults) {
    using Values = std::tuple<D...>;
    // A member pointer doesn't list its object among its parameters, so AsMethod adds it; a lambda
    // already names it as the first one.
    if constexpr (std::is_member_function_pointer_v<F>) {
        return Make<Self>(function, Values(defaults...), typename Signature<Self, F>::AsMethod());
    } else {
        return Make<Self>(function, Values(defaults...), typename Signature<Self, F>::Type());
    }
}
template <class F, class... D>
BoundFunction* MakeFunction(F function, D... defaults) {
    // The int only fills a place, as Type doesn't use Self. void wouldn't do: AsMethod would then
    // form a reference to void.
    return Make<void>(function, std::tuple<D...>(defaults...), typename Signature<int, F>::Type());
}

// A setter, for which "none" is a value like any other.
inline const BoundFunction* TakingNil(BoundFunction* function) {
    function->TakeNil();
    return function;
}

}  // namespace detail

// Picks one of several C++ functions of a name by its parameters: Overload<int, float>(&Foo::Bar).
template <class... P>
struct OverloadPicker {
    // Given an overloaded name, the compiler can deduce R and C only from the method whose
    // parameters are exactly P. Being constexpr, the picked pointer can serve as a template
    // argument for Methods.
    template <class R, class C>
    constexpr auto operator()(R (C::*method)(P...)) const {
        return method;
    }
    // A const and a non-const method with the same parameters match both operators, which makes
    // the call ambiguous.
    template <class R, class C>
    constexpr auto operator()(R (C::*method)(P...) const) const {
        return method;
    }
    template <class R>
    constexpr auto operator()(R (*function)(P...)) const {
        return function;
    }
};
template <class... P>
inline constexpr OverloadPicker<P...> Overload{};

}  // namespace engine::script
