#pragma once
// Values that live in the scripts, held by C++: Function and Table, and Value for whatever a call takes or
// gives. They are counted: copies refer to the same value, and the last one lets it go (on any thread; the
// interpreter notices on the main one). Release lets it go for all copies. Calling a released function, or
// one whose state is gone, does nothing and gives a default result.
//
//     script::Function onDie = state.FindFunction("Game.Fight.OnDie");
//     onDie.Call(actor, 3);                          // typed arguments
//     bool pays = checkCost.Call<bool>("MP", 20);    // typed result
//     std::vector<Value> all = function.CallWith(arguments);
//
// An error in a script arrives as ScriptError. Main thread only, except for destruction.

#include <atomic>
#include <memory>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

struct lua_State;

namespace engine::script {

struct Core;
template <class T>
struct Convert;  // convert.h

// what() holds both, so that whoever logs it loses nothing.
class ScriptError : public std::runtime_error {
  public:
    explicit ScriptError(const std::string& message, const std::string& trace = {});
    std::string_view Message() const { return std::string_view(what()).substr(0, messageLength_); }
    std::string_view Trace() const;

  private:
    size_t messageLength_;
};

// A script value of any kind, kept alive.
class Reference {
  public:
    Reference() = default;
    Reference(lua_State* L, int index);
    Reference(const Reference& other) : held_(other.held_) { Hold(); }
    Reference(Reference&& other) noexcept : held_(std::exchange(other.held_, nullptr)) {}
    Reference& operator=(Reference other) noexcept {
        std::swap(held_, other.held_);
        return *this;
    }
    ~Reference() {
        if (held_) Drop();
    }

    explicit operator bool() const;
    void Release();  // for all copies
    friend bool operator==(const Reference& a, const Reference& b) { return a.Identity() == b.Identity(); }

    Core* GetCore() const;          // none when there is nothing to use any more
    void Push(lua_State* L) const;  // nil when released
    const void* Identity() const;   // the same for the same function, table or object

  private:
    struct Held;
    friend class ScriptCall;

    void Hold();
    void Drop();

    Held* held_ = nullptr;
};

class Value;

class Function : public Reference {
  public:
    using Reference::Reference;

    // R may be a std::tuple for several results. A result of another kind than R is a ScriptError.
    template <class R = void, class... Args>
    R Call(const Args&... args) const;
    std::vector<Value> CallWith(std::span<const Value> arguments) const;  // every result
};

class Table : public Reference {
  public:
    using Reference::Reference;

    // `otherwise` when nothing of that kind stands under the key. Numbers count from 1.
    template <class T = Value>
    T Get(std::string_view key, T otherwise = T()) const;
    template <class T = Value>
    T Get(int index, T otherwise = T()) const;
    template <class T>
    void Set(std::string_view key, const T& value) const;
    template <class T>
    void Set(int index, const T& value) const;
    // A new empty table under the key, in place of what is there.
    Table AddTable(std::string_view key) const;
    Table AddTable(int index) const;

    int Length() const;
    std::vector<std::pair<Value, Value>> Entries() const;  // in no particular order
};

// One argument or result of any kind.
class Value {
  public:
    Value() = default;
    template <class T>
    requires(!std::is_same_v<std::decay_t<T>, Value>) Value(const T& value);

    static Value At(lua_State* L, int index);
    void Push(lua_State* L) const;

    bool IsNil() const { return std::holds_alternative<std::monostate>(held_); }
    bool IsText() const;       // a number counts, too
    std::string Text() const;  // what the scripts' tostring would give
    // The same for the same table, function or object while somebody holds it; none for plain values.
    const void* Identity() const;
    // What scripts get by value[key] or value.key, of a table or an object; nil when there is no such thing.
    Value Member(std::string_view key) const;
    // The value as a T, or `otherwise` when it is of another kind. Numbers become texts, not the reverse.
    template <class T>
    T As(T otherwise = T()) const;

  private:
    // A C++ value on its way to the scripts.
    struct Packed {
        virtual ~Packed() = default;
        virtual void Push(lua_State* L) const = 0;
    };
    template <class T>
    struct PackedOf;

    std::variant<std::monostate, bool, double, int64_t, uint64_t, std::string, Reference,
                 std::shared_ptr<const Packed>>
        held_;
};

// Open arguments: as the last parameter of a bound function it takes whatever else the script gives.
struct Arguments : std::vector<Value> {
    using std::vector<Value>::vector;
};

}  // namespace engine::script

#include "engine/script/calls.h"  // IWYU pragma: export
