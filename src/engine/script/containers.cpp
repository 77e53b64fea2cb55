/*
 * Carries out what scripts do to C++ lists and maps: reading, setting, adding, removing and
 * looping. A call finds its container at stack index 1, where ListAt or MapAt resolves it into a
 * plain pointer and the adapter that knows its C++ type; the work then goes through that adapter.
 * ListBase and MapBase hold the shared methods, built on first use, while EntryMember serves
 * indexing for both kinds. In the other direction, ReadList and ReadTable walk a script's value
 * and hand stack positions to callbacks that convert what stands there.
 */
#include "engine/script/handles.h"

namespace engine::script {

void ThrowFixedSize() {
    throw ScriptError("the list can't be changed");
}

void ThrowReadOnly() {
    throw ScriptError("it can't be changed");
}

namespace {

// The list that a running function was called on.
struct ListAt {
    explicit ListAt(lua_State* L, bool toChange = false) {
        const Box* box = FindBox(L, 1);
        // A list that is gone resolves to null and is refused like a value of another kind. The
        // read-only test must come after that, since it needs a box that was found.
        content = box && box->binding->list ? Resolve(L, *box) : nullptr;
        if (!content) ThrowWrongKind(L, 1, "list");
        if (toChange && box->readOnly) ThrowReadOnly();
        adapter = box->binding->list;
    }
    size_t Count() const { return adapter->Count(content); }
    // The number at `argument` as an index below `end`.
    size_t Index(lua_State* L, int argument, size_t end) const {
        const double index = Convert<double>::Get(L, argument);
        // The test is negated so that NaN, which fails both comparisons, is refused too. A
        // fraction is cut off: 1.7 means 1. In a list of 3, RemoveAt passes 3 as the end and
        // refuses index 3, while Insert passes 4 and takes 3 as the place after the last entry.
        if (!(index >= 0 && index < static_cast<double>(end))) {
            throw WrongKind(
                "index " + Value::At(L, argument).Text() + " in a list of " + std::to_string(Count()),
                argument);
        }
        return static_cast<size_t>(index);
    }
    const ListAdapter* adapter;
    void* content;
};

struct MapAt {
    explicit MapAt(lua_State* L, bool toChange = false) {
        const Box* box = FindBox(L, 1);
        content = box && box->binding->map ? Resolve(L, *box) : nullptr;
        if (!content) ThrowWrongKind(L, 1, "map");
        if (toChange && box->readOnly) ThrowReadOnly();
        adapter = box->binding->map;
    }
    const MapAdapter* adapter;
    void* content;
};

using Invoke = int (*)(lua_State*, const BoundFunction&);

// Takes a plain function pointer, so the lambdas given to it must capture nothing.
const BoundFunction* Native(Invoke invoke) {
    auto* function = new BoundFunction;
    function->invoke = invoke;
    return function;
}

// Entries by key: list[i] and map[key] -------------------------------------------------------------------

int GetMapEntry(lua_State* L, const BoundFunction&) {
    const MapAt map(L);
    map.adapter->Push(L, map.content, 2);
    return 1;
}

int GetEntry(lua_State* L, const BoundFunction& self) {
    if (FindBox(L, 1)->binding->map) return GetMapEntry(L, self);
    const ListAt list(L);
    const double index = Convert<double>::Get(L, 2);
    // Reading outside the list gives nil, unlike setting, where Index throws.
    if (index >= 0 && index < static_cast<double>(list.Count())) {
        list.adapter->Push(L, 1, list.content, static_cast<size_t>(index));
    } else {
        lua_pushnil(L);
    }
    return 1;
}

int SetEntry(lua_State* L, const BoundFunction&) {
    if (FindBox(L, 1)->binding->map) {
        const MapAt map(L, true);
        map.adapter->Set(L, map.content, 2, 3);
    } else {
        const ListAt list(L, true);
        // Assignment can't lengthen a list: with 3 entries, list[3] = v is refused.
        list.adapter->Set(L, list.content, list.Index(L, 2, list.Count()), 3);
    }
    return 0;
}

// For loops over a list: the next index and its entry.
int NextEntry(lua_State* L, const BoundFunction&) {
    const ListAt list(L);
    // The loop passes the previous index, and Each starts it at -1, so the first step gives 0. The
    // count is read again at each step, so a list that shrinks meanwhile ends the loop early.
    const double next = Convert<double>::Get(L, 2) + 1;
    if (!(next >= 0 && next < static_cast<double>(list.Count()))) return 0;
    lua_pushnumber(L, next);
    list.adapter->Push(L, 1, list.content, static_cast<size_t>(next));
    return 2;
}

// For loops over a map: what PushAll gave is the loop's state, the key its variable.
int NextPair(lua_State* L) {
    // The second upvalue is the number of slots already read: at 0 the step gives slots 1 and 2
    // and stores 2, the following one gives 3 and 4. Past the last pair the key is nil, which ends
    // the loop.
    const int at = static_cast<int>(lua_tointeger(L, lua_upvalueindex(2)));
    lua_pushinteger(L, at + 2);
    lua_replace(L, lua_upvalueindex(2));
    lua_rawgeti(L, lua_upvalueindex(1), at + 1);
    lua_rawgeti(L, lua_upvalueindex(1), at + 2);
    return 2;
}

void MakeListMembers(ClassBinding& binding) {
    binding.name = "list";
    binding.Add("Count", false).get = Native([](lua_State* L, const BoundFunction&) {
        lua_pushnumber(L, static_cast<lua_Number>(ListAt(L).Count()));
        return 1;
    });
    binding.Add("Add", false).call = Native([](lua_State* L, const BoundFunction&) {
        const ListAt list(L, true);
        list.adapter->Insert(L, list.content, list.Count(), 2);
        return 0;
    });
    binding.Add("Insert", false).call = Native([](lua_State* L, const BoundFunction&) {
        const ListAt list(L, true);
        list.adapter->Insert(L, list.content, list.Index(L, 2, list.Count() + 1), 3);
        return 0;
    });
    binding.Add("RemoveAt", false).call = Native([](lua_State* L, const BoundFunction&) {
        const ListAt list(L, true);
        list.adapter->Remove(list.content, list.Index(L, 2, list.Count()));
        return 0;
    });
    binding.Add("Clear", false).call = Native([](lua_State* L, const BoundFunction&) {
        const ListAt list(L, true);
        // Going from the end, no entry has to move up into a gap. A list of fixed size throws at
        // the first removal, unless it is empty.
        for (size_t count = list.Count(); count > 0; --count) list.adapter->Remove(list.content, count - 1);
        return 0;
    });
    // Static, so that the lambda below can use it without a capture and it outlives the call that
    // pushes it.
    static Member next{.name = "list:Each"};
    next.call = Native(NextEntry);
    binding.Add("Each", false).call = Native([](lua_State* L, const BoundFunction&) {
        // Only checks the argument, so that a wrong one fails here and not in the first step. With
        // round brackets this would declare a variable named L.
        ListAt{L};
        PushFunction(L, CoreOf(L), next);
        lua_pushvalue(L, 1);
        lua_pushnumber(L, -1);
        return 3;
    });
}

void MakeMapMembers(ClassBinding& binding) {
    binding.name = "map";
    binding.Add("Count", false).get = Native([](lua_State* L, const BoundFunction&) {
        const MapAt map(L);
        lua_pushnumber(L, static_cast<lua_Number>(map.adapter->Count(map.content)));
        return 1;
    });
    binding.Add("Get", false).call = Native(GetMapEntry);
    binding.Add("Clear", false).call = Native([](lua_State* L, const BoundFunction&) {
        const MapAt map(L, true);
        map.adapter->Clear(map.content);
        return 0;
    });
    binding.Add("Each", false).call = Native([](lua_State* L, const BoundFunction&) {
        const MapAt map(L);
        map.adapter->PushAll(L, map.content);
        lua_pushinteger(L, 0);
        // The closure takes the table and the 0 off the stack as upvalues 1 and 2. The loop runs
        // over this snapshot, so its body may change the map without disturbing the walk.
        lua_pushcclosure(L, NextPair, 2);
        return 1;
    });
}

// Empty tags: their type information gives each shared base a binding of its own.
struct ListKind {};
struct MapKind {};

}  // namespace

const ClassBinding& ListBase() {
    static ClassBinding& binding = BindingOf(TypeOf<ListKind>());
    // The comma expression fills the binding while the static is initialised, so it happens once
    // however often the function is called. The reference above must be set first.
    static const bool made = (MakeListMembers(binding), true);
    (void)made;
    return binding;
}

const ClassBinding& MapBase() {
    static ClassBinding& binding = BindingOf(TypeOf<MapKind>());
    static const bool made = (MakeMapMembers(binding), true);
    (void)made;
    return binding;
}

const Member& EntryMember() {
    static const Member member = [] {
        Member made{.name = "entry"};
        made.get = Native(GetEntry);
        made.set = Native(SetEntry);
        return made;
    }();
    return member;
}

// Lists and maps from scripts ----------------------------------------------------------------------------

namespace {

// Names the entry that the script must mend.
template <class F>
void ReadEntry(int list, const std::string& name, F&& read) {
    // The caught error's index points at a temporary slot, so the new error carries the list's
    // position instead. Nested lists add a prefix at each level, as in "entry 2: entry 0: number
    // expected, got string". Other exceptions pass unchanged.
    try {
        read();
    } catch (const WrongKind& error) {
        throw WrongKind("entry " + name + ": " + std::string(error.Message()), list);
    }
}

}  // namespace

void ReadList(lua_State* L, int index, const std::function<void(size_t)>& begin,
              const std::function<void(int)>& entry) {
    // Pushing entries would shift what a negative index means, so it becomes absolute: -1 with 5
    // values on the stack is 5.
    if (index < 0) index = lua_gettop(L) + index + 1;
    const Box* box = FindBox(L, index);
    if (box && box->binding->list) {
        void* content = Resolve(L, *box);
        if (!content) ThrowWrongKind(L, index, "list");
        const size_t count = box->binding->list->Count(content);
        begin(count);
        for (size_t i = 0; i < count; ++i) {
            box->binding->list->Push(L, index, content, i);
            // Entries of a C++ list are named from 0 and those of a table from 1, as scripts count
            // them. The callback must leave the stack balanced, or the pop takes the wrong value.
            ReadEntry(index, std::to_string(i), [&] { entry(lua_gettop(L)); });
            lua_pop(L, 1);
        }
        return;
    }
    if (lua_type(L, index) != LUA_TTABLE) ThrowWrongKind(L, index, "list");
    const size_t count = lua_objlen(L, index);
    begin(count);
    for (size_t i = 1; i <= count; ++i) {
        lua_rawgeti(L, index, static_cast<int>(i));
        ReadEntry(index, std::to_string(i), [&] { entry(lua_gettop(L)); });
        lua_pop(L, 1);
    }
}

Fit ListFits(lua_State* L, int index) {
    const Box* box = FindBox(L, index);
    // Only the container counts here, not its entries; a wrong entry shows up later, when the list
    // is read.
    if (box) return box->binding->list ? Fit::Exact : Fit::No;
    return lua_type(L, index) == LUA_TTABLE ? Fit::Loose : Fit::No;
}

void ReadTable(lua_State* L, int index, const std::function<void(int, int)>& entry) {
    if (index < 0) index = lua_gettop(L) + index + 1;
    if (lua_type(L, index) != LUA_TTABLE) ThrowWrongKind(L, index, "table");
    for (lua_pushnil(L); lua_next(L, index); lua_pop(L, 1)) {
        const int value = lua_gettop(L);
        lua_pushvalue(L, value - 1);  // a number read as a text would change the key that the walk needs
        ReadEntry(index, KeyText(L, value - 1), [&] { entry(value + 1, value); });
        // Drops the key's copy and whatever the callback left. The loop's own pop then takes the
        // value, and the key remains for lua_next.
        lua_settop(L, value);
    }
}

}  // namespace engine::script
