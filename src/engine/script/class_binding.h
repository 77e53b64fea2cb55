#pragma once
// What the scripts see of the C++ classes. One description for the process, filled by Binder; every state
// makes its own tables from it when a member is first used. For the script layer's own files.

#include <deque>
#include <span>
#include <string>
#include <typeinfo>
#include <vector>

#include "engine/base/ordered_map.h"
#include "engine/reflect/type_info.h"

struct lua_State;

namespace engine::script {

struct ClassBinding;

// How well a script value suits a parameter.
enum class Fit : uint8_t { No, Loose, Exact };

using NameFunction = std::string (*)();

struct ArgumentKind {
    Fit (*fits)(lua_State* L, int index);
    NameFunction name;
    bool refusesNil;
};

// A C++ function as the scripts call it. `invoke` finds the arguments on the stack, the object first, and
// leaves the results there. It may throw.
struct BoundFunction {
    int (*invoke)(lua_State* L, const BoundFunction& self) = nullptr;
    std::span<const ArgumentKind> arguments;
    size_t needed = 0;  // those after it may be left out
    std::span<const NameFunction> results;
    size_t neededBesideFunctions = 0;  // the same where a function may be left out, too
    bool setsField = false;            // and nothing else: not for objects that scripts can't change
    bool takesNil = false;             // for objects, tables and functions, where it means "none"
    // The same for the getter or setter of a vector or colour, whose parts pass as numbers of their own. None
    // for other functions.
    int (*invokeParts)(lua_State* L, const BoundFunction& self) = nullptr;
    int vectorKind = 0;
    const BoundFunction* next = nullptr;  // another form under the same name

    void TakeNil() {
        takesNil = true;
        needed = neededBesideFunctions;
    }
};

// The member that makes an object callable.
inline constexpr std::string_view callName = "()";

struct Member {
    std::string name;
    const ClassBinding* owner = nullptr;
    bool classWide = false;
    const BoundFunction* call = nullptr;  // a method, else a property
    const BoundFunction* get = nullptr;
    const BoundFunction* set = nullptr;

    std::string DisplayName() const;  // "SceneObject:SetLayer", "Time.Delta"
};

// A function that reads the stack itself.
Member NativeMember(std::string name, int (*invoke)(lua_State* L, const BoundFunction& self));

// Reaches into one kind of list. Whoever calls has checked the index. Where the scripts can't change the
// list, the functions that would throw.
class ListAdapter {
  public:
    virtual ~ListAdapter() = default;
    virtual size_t Count(const void* list) const = 0;
    virtual void* Place(void* list, size_t index) const = 0;
    // `owner` is the list itself on the stack: an entry that is a record stays a part of it.
    virtual void Push(lua_State* L, int owner, void* list, size_t index) const = 0;
    virtual void Set(lua_State* L, void* list, size_t index, int value) const = 0;
    virtual void Insert(lua_State* L, void* list, size_t index, int value) const = 0;
    virtual void Remove(void* list, size_t index) const = 0;
};

class MapAdapter {
  public:
    virtual ~MapAdapter() = default;
    virtual size_t Count(const void* map) const = 0;
    virtual void Push(lua_State* L, void* map, int key) const = 0;            // nil when there is none
    virtual void Set(lua_State* L, void* map, int key, int value) const = 0;  // nil takes the entry out
    virtual void PushAll(lua_State* L, void* map) const = 0;  // a table of keys and values by turns
    virtual void Clear(void* map) const = 0;
};

struct ClassBinding {
    std::string name;  // with dots; empty while nobody has bound or described it
    const TypeInfo* type = nullptr;
    int number = 0;
    bool isObject = false;  // an engine object
    bool isReadOnly = false;

    const ClassBinding* base = nullptr;
    std::ptrdiff_t baseOffset = 0;
    struct Interface {
        const ClassBinding* binding;
        void* (*cast)(void* object);
    };
    std::vector<Interface> interfaces;
    // Classes bound with this one as their base, to find what a pointer really refers to.
    struct Derived {
        const ClassBinding* binding;
        void* (*cast)(void* object);  // null when it isn't one
    };
    std::vector<Derived> derived;

    HashMap<std::string, Member> members, classMembers;
    Member constructor;  // with its class's name
    const ListAdapter* list = nullptr;
    const MapAdapter* map = nullptr;

    bool IsReadOnly() const { return isReadOnly || (base && base->IsReadOnly()); }
    Member& Add(std::string_view memberName, bool classWide);
    void TakeNil();  // all functions that it has so far
    void AddDerived(const Derived& added);
    const Member* Find(std::string_view memberName, bool classWide) const;  // its own or an inherited one

  private:
    const FieldInfo* DescribedField(std::string_view fieldName, bool alsoInherited) const;
};

// The binding of a described type, made when it is first asked for.
ClassBinding& BindingOf(const TypeInfo& type);

// Lists, maps, events and callbacks bind themselves when they are first met: containers.h.
template <class T>
struct BuiltIn {
    static void Bind(ClassBinding&) {}
};

template <class T>
ClassBinding& ClassOf() {
    static ClassBinding& binding = []() -> ClassBinding& {
        ClassBinding& made = BindingOf(TypeOf<T>());
        BuiltIn<T>::Bind(made);
        return made;
    }();
    return binding;
}

}  // namespace engine::script
