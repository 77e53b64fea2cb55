#pragma once
// How values pass between C++ and the scripts, one Convert<T> for each kind of type:
//     Push   leaves a C++ value on the interpreter's stack
//     Get    reads one, or throws WrongKind
//     Fits   tells how well a script value suits T, to choose among overloads
//     Name   what a message calls it
// A function, table or object that a script leaves out or gives as nil is a mistake, which the call refuses
// by name; where "none" has a meaning, the parameter is a std::optional or has a default value, or the binding
// says TakesNil. A property takes nil. Numbers, texts, vectors, colours and enumerations go by value, described and bound classes as
// objects. A raw pointer to anything but an engine object must be good as long as the application runs
// (pooled objects, table rows, managers), and a reference that a method returns as long as its object: give
// out a copy of what stands in a list that may grow. Include handles.h.

#include <cmath>
#include <concepts>
#include <functional>
#include <limits>
#include <lua.hpp>
#include <optional>
#include <tuple>

#include "engine/base/callback.h"
#include "engine/base/maths.h"
#include "engine/reflect/pool_types.h"
#include "engine/script/box.h"

namespace engine::script {

// A script value of another kind than C++ expects.
class WrongKind : public ScriptError {
  public:
    WrongKind(lua_State* L, int at, std::string_view expected);
    WrongKind(const std::string& message, int at) : ScriptError(message), index(at) {}
    int index;  // where it stands on the stack
};
[[noreturn]] void ThrowWrongKind(lua_State* L, int index, std::string_view expected);
[[noreturn]] void ThrowOutOfRange(lua_State* L, int index);

enum class VectorKind : uint8_t { Vector2, Vector3, Vector4, Quaternion, Color };

const char* VectorName(VectorKind kind);

template <class T>
constexpr int vectorKind = -1;
template <>
inline constexpr int vectorKind<Vec2> = static_cast<int>(VectorKind::Vector2);
template <>
inline constexpr int vectorKind<Vec3> = static_cast<int>(VectorKind::Vector3);
template <>
inline constexpr int vectorKind<Vec4> = static_cast<int>(VectorKind::Vector4);
template <>
inline constexpr int vectorKind<Quat> = static_cast<int>(VectorKind::Quaternion);
template <>
inline constexpr int vectorKind<Color> = static_cast<int>(VectorKind::Color);

// What stands at `from` in place of the number for one part of the vector that the script gave at `vector`.
float GetOddPart(lua_State* L, int from, VectorKind kind, int part, int vector);
inline float GetPart(lua_State* L, int from, VectorKind kind, int part, int vector) {
    if (lua_type(L, from) != LUA_TNUMBER) return GetOddPart(L, from, kind, part, vector);
    return static_cast<float>(lua_tonumber(L, from));
}
// A vector as numbers of their own; those of a new value begin at index 2.
template <class T>
constexpr int partCount = static_cast<int>(sizeof(T) / sizeof(float));
template <class T>
int PushParts(lua_State* L, const T& value) {
    const float* parts = reinterpret_cast<const float*>(&value);
    for (int i = 0; i < partCount<T>; ++i) lua_pushnumber(L, static_cast<lua_Number>(parts[i]));
    return partCount<T>;
}
template <class T>
T GetParts(lua_State* L) {
    T value;
    float* parts = reinterpret_cast<float*>(&value);
    for (int i = 0; i < partCount<T>; ++i) parts[i] = GetPart(L, 2 + i, VectorKind{vectorKind<T>}, i, 2);
    return value;
}

void PushWholeNumber(lua_State* L, int64_t value);  // a plain number where that is exact
void PushWholeNumber(lua_State* L, uint64_t value);
// A 64-bit integer in two's complement; `isUnsigned` when it is above the signed range. False for other
// values.
bool GetWholeNumber(lua_State* L, int index, uint64_t& bits, bool& isUnsigned);
void PushVector(lua_State* L, VectorKind kind, const float* parts);
void GetVector(lua_State* L, int index, VectorKind kind, float* parts);
Fit VectorFits(lua_State* L, int index, VectorKind kind);
std::string KindName(lua_State* L, int index);  // what a message calls the value that is there
std::string KeyText(lua_State* L, int index);   // the same for a table's key; runs no script, as tostring may

// Plain values ------------------------------------------------------------------------------------------

template <>
struct Convert<bool> {
    static void Push(lua_State* L, bool value) { lua_pushboolean(L, value); }
    static bool Get(lua_State* L, int index) {
        if (lua_type(L, index) != LUA_TBOOLEAN) ThrowWrongKind(L, index, Name());
        return lua_toboolean(L, index) != 0;
    }
    static Fit Fits(lua_State* L, int index) {
        return lua_type(L, index) == LUA_TBOOLEAN ? Fit::Exact : Fit::No;
    }
    static std::string Name() { return "boolean"; }
};

template <class T>
concept Number = std::is_arithmetic_v<T> && !std::is_same_v<T, bool>;

constexpr int wholeNumberType = 10;  // the interpreter's type of 64-bit integers

template <Number T>
struct Convert<T> {
    static constexpr bool isLong = std::is_integral_v<T> && sizeof(T) == 8;

    static void Push(lua_State* L, T value) {
        if constexpr (isLong) {
            PushWholeNumber(L,
                            static_cast<std::conditional_t<std::is_signed_v<T>, int64_t, uint64_t>>(value));
        } else {
            lua_pushnumber(L, static_cast<lua_Number>(value));
        }
    }

    static T Get(lua_State* L, int index) {
        if (lua_type(L, index) != LUA_TNUMBER) return GetLong(L, index);
        const lua_Number number = lua_tonumber(L, index);
        if constexpr (std::is_floating_point_v<T>) {
            return static_cast<T>(number);
        } else {
            const std::optional<T> whole = Whole(number);
            if (!whole) ThrowOutOfRange(L, index);
            return *whole;
        }
    }

    // Without its fraction; none when it is out of range.
    static std::optional<T> Whole(lua_Number number) {
        // The bit operations of the scripts give signed numbers, so an unsigned one may arrive negative.
        constexpr lua_Number least =
            std::is_same_v<T, uint32_t> ? lua_Number(INT32_MIN) : lua_Number(std::numeric_limits<T>::min());
        constexpr lua_Number beyond =
            isLong ? (std::is_signed_v<T> ? 0x1p63 : 0x1p64) : lua_Number(std::numeric_limits<T>::max()) + 1;
        if (!(number > least - 1 || number == least) || !(number < beyond)) return std::nullopt;
        if constexpr (std::is_same_v<T, uint32_t>) return static_cast<T>(static_cast<int64_t>(number));
        return static_cast<T>(number);
    }

    static Fit Fits(lua_State* L, int index) {
        const int type = lua_type(L, index);
        if (type == LUA_TNUMBER) return Fit::Exact;
        return type == wholeNumberType ? (isLong ? Fit::Exact : Fit::Loose) : Fit::No;
    }
    static std::string Name() { return "number"; }

  private:
    static T GetLong(lua_State* L, int index) {
        uint64_t bits;
        bool isUnsigned;
        if (!GetWholeNumber(L, index, bits, isUnsigned)) ThrowWrongKind(L, index, Name());
        if constexpr (std::is_floating_point_v<T>) {
            return isUnsigned ? static_cast<T>(bits) : static_cast<T>(static_cast<int64_t>(bits));
        } else if constexpr (isLong) {
            return static_cast<T>(bits);
        } else {
            ThrowOutOfRange(L, index);
        }
    }
};

template <class T>
requires std::is_enum_v<T>
struct Convert<T> {
    using Under = std::underlying_type_t<T>;
    static void Push(lua_State* L, T value) { lua_pushnumber(L, static_cast<lua_Number>(value)); }
    static T Get(lua_State* L, int index) {
        if constexpr (std::is_same_v<Under, bool>) {
            return static_cast<T>(Convert<int>::Get(L, index) != 0);
        } else {
            return static_cast<T>(Convert<Under>::Get(L, index));
        }
    }
    static Fit Fits(lua_State* L, int index) {
        return lua_type(L, index) == LUA_TNUMBER ? Fit::Exact : Fit::No;
    }
    static std::string Name() {
        if constexpr (requires { DescribeEnum(T{}); }) return std::string(DescribeEnum(T{}).name);
        return "number";
    }
};

std::string_view GetText(lua_State* L, int index);  // good as long as the value stays on the stack

template <class T>
requires std::is_same_v<T, std::string> || std::is_same_v<T, std::string_view> ||
    std::is_same_v<T, const char*> || std::is_same_v<T, PoolText>
struct Convert<T> {
    static void Push(lua_State* L, std::string_view value) { lua_pushlstring(L, value.data(), value.size()); }
    static void Push(lua_State* L, const char* value) { lua_pushstring(L, value); }  // null is nil
    static T Get(lua_State* L, int index) {
        if constexpr (std::is_same_v<T, const char*>) {
            return GetText(L, index).data();
        } else {
            return T(GetText(L, index));
        }
    }
    static Fit Fits(lua_State* L, int index) {
        const int type = lua_type(L, index);
        return type == LUA_TSTRING ? Fit::Exact : type == LUA_TNUMBER ? Fit::Loose : Fit::No;
    }
    static std::string Name() { return "string"; }
};

// Bytes are texts to the scripts.
template <class T>
requires std::is_same_v<T, std::vector<uint8_t>> || std::is_same_v<T, std::span<const uint8_t>>
struct Convert<T> {
    static void Push(lua_State* L, std::span<const uint8_t> bytes) {
        lua_pushlstring(L, reinterpret_cast<const char*>(bytes.data()), bytes.size());
    }
    static T Get(lua_State* L, int index) {
        const std::string_view text = GetText(L, index);
        const auto* first = reinterpret_cast<const uint8_t*>(text.data());
        return T(first, first + text.size());
    }
    static Fit Fits(lua_State* L, int index) { return Convert<std::string>::Fits(L, index); }
    static std::string Name() { return "string"; }
};

template <class T, VectorKind kind>
struct ConvertVector {
    static void Push(lua_State* L, const T& value) {
        PushVector(L, kind, reinterpret_cast<const float*>(&value));
    }
    static T Get(lua_State* L, int index) {
        T value;
        GetVector(L, index, kind, reinterpret_cast<float*>(&value));
        return value;
    }
    static Fit Fits(lua_State* L, int index) { return VectorFits(L, index, kind); }
    static std::string Name() { return VectorName(kind); }
};
template <>
struct Convert<Vec2> : ConvertVector<Vec2, VectorKind::Vector2> {};
template <>
struct Convert<Vec3> : ConvertVector<Vec3, VectorKind::Vector3> {};
template <>
struct Convert<Vec4> : ConvertVector<Vec4, VectorKind::Vector4> {};
template <>
struct Convert<Quat> : ConvertVector<Quat, VectorKind::Quaternion> {};
template <>
struct Convert<Color> : ConvertVector<Color, VectorKind::Color> {};

template <class T>
struct Convert<std::optional<T>> {
    static void Push(lua_State* L, const std::optional<T>& value) {
        value ? Convert<T>::Push(L, *value) : lua_pushnil(L);
    }
    static std::optional<T> Get(lua_State* L, int index) {
        if (lua_isnoneornil(L, index)) return std::nullopt;
        return Convert<T>::Get(L, index);
    }
    static Fit Fits(lua_State* L, int index) {
        return lua_isnoneornil(L, index) ? Fit::Exact : Convert<T>::Fits(L, index);
    }
    static std::string Name() { return Convert<T>::Name() + " or nil"; }
    static constexpr bool mayBeLeftOut = true;
};

// Script values ------------------------------------------------------------------------------------------

// Nothing counts as an empty handle.
template <class T, int luaType>
struct ConvertHandle {
    static void Push(lua_State* L, const T& value) { value.Push(L); }
    static T Get(lua_State* L, int index) {
        if (lua_isnoneornil(L, index)) return T();
        if (lua_type(L, index) != luaType) ThrowWrongKind(L, index, Name());
        return T(L, index);
    }
    static Fit Fits(lua_State* L, int index) {
        return lua_type(L, index) == luaType ? Fit::Exact : lua_isnoneornil(L, index) ? Fit::Loose : Fit::No;
    }
    static std::string Name() { return luaType == LUA_TFUNCTION ? "function" : "table"; }
    static constexpr bool isNeeded = true;
};
template <>
struct Convert<Function> : ConvertHandle<Function, LUA_TFUNCTION> {
    static constexpr bool isFunction = true;
};
template <>
struct Convert<Table> : ConvertHandle<Table, LUA_TTABLE> {};

template <>
struct Convert<Value> {
    static void Push(lua_State* L, const Value& value) { value.Push(L); }
    static Value Get(lua_State* L, int index) { return Value::At(L, index); }
    static Fit Fits(lua_State* L, int index) {
        return lua_type(L, index) == LUA_TNONE ? Fit::No : Fit::Loose;
    }
    static std::string Name() { return "any value"; }
};

template <>
struct Convert<Arguments> {
    static void Push(lua_State* L, const Arguments& values);  // as a table, or nil
    static Arguments Get(lua_State* L, int index);
    static Fit Fits(lua_State* L, int index) { return Fit::Loose; }
    static std::string Name() { return "..."; }
    static constexpr bool mayBeLeftOut = true;
};

// Objects ------------------------------------------------------------------------------------------------

template <class T>
constexpr bool isEngineObject = [] {
    static_assert(
        requires { sizeof(T); }, "include the header of the class that passes here");
    return std::is_base_of_v<Object, T>;
}();

// The object's own class, as a message calls it.
template <class T>
std::string ClassName() {
    const ClassBinding& binding = ClassOf<T>();
    return binding.name.empty() ? "object" : binding.name;
}

// Null for nil and for what has been destroyed.
template <class T>
T* GetPointer(lua_State* L, int index) {
    const Box* box = FindBox(L, index);
    if (!box) {
        if (lua_type(L, index) == LUA_TNIL) return nullptr;
        ThrowWrongKind(L, index, ClassName<T>());
    }
    void* content = Resolve(L, *box);
    if (!content) return nullptr;
    static const ClassBinding& wanted = ClassOf<T>();
    if (box->binding == &wanted) return static_cast<T*>(content);
    void* (*fromObject)(Object*) = nullptr;
    if constexpr (!isEngineObject<T> && std::is_polymorphic_v<T>) {
        fromObject = [](Object* object) -> void* { return dynamic_cast<T*>(object); };
    }
    content = CastTo(*box, content, wanted, fromObject);
    if (!content) ThrowWrongKind(L, index, ClassName<T>());
    return static_cast<T*>(content);
}

template <class T>
T& GetReference(lua_State* L, int index) {
    T* object = GetPointer<T>(L, index);
    if (!object) ThrowWrongKind(L, index, ClassName<T>());
    return *object;
}

// An object from a pool counts its uses, and is gone for those who knew it in an earlier one.
template <class T>
Owner UseOf(const T& object) {
    if constexpr (requires {
                      { object.Generation() } -> std::same_as<const uint32_t&>;
                  }) {
        return Owner(object.Generation());
    } else {
        return {};
    }
}

template <class T>
void PushReference(lua_State* L, T* object) {
    using Plain = std::remove_const_t<T>;
    Plain* plain = const_cast<Plain*>(object);
    if constexpr (isEngineObject<Plain>) {
        PushObject(L, plain);
    } else if (!object) {
        lua_pushnil(L);
    } else if constexpr (std::is_polymorphic_v<Plain>) {
        const ShownAs shown = FindShownAs(plain, typeid(*plain), ClassOf<Plain>(), [](void* pointer) {
            return dynamic_cast<Object*>(static_cast<Plain*>(pointer));
        });
        if (shown.object) {
            PushObject(L, shown.object);
        } else {
            PushPointer(L, shown.pointer, *shown.binding, std::is_const_v<T>, UseOf(*plain));
        }
    } else {
        PushPointer(L, plain, ClassOf<Plain>(), std::is_const_v<T>);
    }
}

// How well the box there shows an object of that class.
Fit ObjectFits(lua_State* L, int index, const ClassBinding& wanted, void* (*fromObject)(Object*));

template <class T>
Fit FitsReference(lua_State* L, int index) {
    void* (*fromObject)(Object*) = nullptr;
    if constexpr (!isEngineObject<T> && std::is_polymorphic_v<T>) {
        fromObject = [](Object* object) -> void* { return dynamic_cast<T*>(object); };
    }
    return ObjectFits(L, index, ClassOf<T>(), fromObject);
}

// Everything else: a class, by value. The script gets a copy of its own.
template <class T>
struct Convert {
    static constexpr bool isClass = true;
    static constexpr bool isPart = true;  // a reference to one inside of an object stays a reference

    static void Push(lua_State* L, T value) {
        static_assert(alignof(T) <= alignof(Box));
        void* place =
            PushOwned(L, sizeof(T), ClassOf<T>(), [](Box& box) { static_cast<T*>(OwnPlace(box))->~T(); });
        new (place) T(std::move(value));
    }
    static T Get(lua_State* L, int index) { return GetReference<T>(L, index); }
    static Fit Fits(lua_State* L, int index) {
        return lua_isnil(L, index) ? Fit::No : FitsReference<T>(L, index);
    }
    static std::string Name() { return ClassName<T>(); }
};

template <class T>
requires std::is_class_v<T>
struct Convert<T*> {
    static void Push(lua_State* L, T* object) { PushReference(L, object); }
    static T* Get(lua_State* L, int index) { return GetPointer<std::remove_const_t<T>>(L, index); }
    static Fit Fits(lua_State* L, int index) { return FitsReference<std::remove_const_t<T>>(L, index); }
    static std::string Name() { return ClassName<std::remove_const_t<T>>(); }
    static constexpr bool isNeeded = true;
};

template <class T>
struct Convert<Ref<T>> : Convert<T*> {
    static void Push(lua_State* L, const Ref<T>& object) { PushReference(L, object.Get()); }
};

// A class by its table or its name.
template <>
struct Convert<const TypeInfo*> {
    static void Push(lua_State* L, const TypeInfo* type);
    static const TypeInfo* Get(lua_State* L, int index);
    static Fit Fits(lua_State* L, int index);
    static std::string Name() { return "class"; }
};

// Gives the box's own share in the object, for the caller to fill when it is empty: the object lives as long
// as the script holds it.
std::shared_ptr<void>& PushShared(lua_State* L, Object* object);
std::shared_ptr<void>& PushShared(lua_State* L, void* pointer, const ClassBinding& binding);
std::shared_ptr<void> GetShared(lua_State* L, int index);  // of the box that is there

template <class T>
struct Convert<std::shared_ptr<T>> : Convert<T*> {
    using Plain = std::remove_const_t<T>;
    static void Push(lua_State* L, const std::shared_ptr<T>& value) {
        if (!value) {
            lua_pushnil(L);
            return;
        }
        std::shared_ptr<void>& share = PushPlain(L, const_cast<Plain*>(value.get()));
        if (!share) share = std::const_pointer_cast<Plain>(value);
    }
    static std::shared_ptr<T> Get(lua_State* L, int index) {
        Plain* object = GetPointer<Plain>(L, index);
        return object ? std::shared_ptr<T>(GetShared(L, index), object) : nullptr;
    }

  private:
    static std::shared_ptr<void>& PushPlain(lua_State* L, Plain* object) {
        if constexpr (isEngineObject<Plain>) {
            return PushShared(L, object);
        } else if constexpr (std::is_polymorphic_v<Plain>) {
            const ShownAs shown = FindShownAs(object, typeid(*object), ClassOf<Plain>(), nullptr);
            return PushShared(L, shown.pointer, *shown.binding);
        } else {
            return PushShared(L, object, ClassOf<Plain>());
        }
    }
};

// Functions ----------------------------------------------------------------------------------------------

void LogUncaught(const ScriptError& error);

// The target of a callback that a script supplied. Two of them are equal when their functions are.
template <class R, class... Args>
class ScriptTarget final : public Callback<R(Args...)>::Target {
  public:
    using Target = typename Callback<R(Args...)>::Target;

    explicit ScriptTarget(Function f) : function(std::move(f)) {}
    R Invoke(Args... args) override {
        if (!isListener) return function.template Call<R>(args...);
        try {
            return function.template Call<R>(args...);
        } catch (const ScriptError& error) {
            LogUncaught(error);
            return R();
        }
    }
    bool IsAlive() const override { return static_cast<bool>(function); }
    bool Equals(const Target& other) const override {
        auto* same = dynamic_cast<const ScriptTarget*>(&other);
        return same && same->function == function;
    }

    const Function function;
    bool isListener = false;  // of an event: its error is logged, and the event goes on
};

template <class R, class... Args>
struct Convert<Callback<R(Args...)>> {
    using C = Callback<R(Args...)>;
    static void Push(lua_State* L, const C& callback);  // containers.h
    static C Get(lua_State* L, int index) {
        if (lua_isnoneornil(L, index)) return C();
        if (lua_type(L, index) == LUA_TFUNCTION) {
            return C(std::make_shared<ScriptTarget<R, Args...>>(Function(L, index)));
        }
        if (!FindBox(L, index)) ThrowWrongKind(L, index, Name());
        return GetReference<C>(L, index);
    }
    static Fit Fits(lua_State* L, int index) { return Convert<Function>::Fits(L, index); }
    static std::string Name() { return "function"; }
    static constexpr bool isNeeded = true, isFunction = true;
};

template <class R, class... Args>
struct Convert<std::function<R(Args...)>> {
    using F = std::function<R(Args...)>;
    static void Push(lua_State* L, const F& function) {
        using C = Callback<R(Args...)>;
        Convert<C>::Push(L, function ? C(function) : C());
    }
    static F Get(lua_State* L, int index) {
        Callback<R(Args...)> callback = Convert<Callback<R(Args...)>>::Get(L, index);
        if (!callback) return F();
        return [callback](Args... args) { return callback(std::forward<Args>(args)...); };
    }
    static Fit Fits(lua_State* L, int index) { return Convert<Function>::Fits(L, index); }
    static std::string Name() { return "function"; }
    static constexpr bool isNeeded = true, isFunction = true;
};

}  // namespace engine::script
