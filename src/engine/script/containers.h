/*
 * Ties C++ container, event and callback types to the script bindings at compile time. For each
 * type, BuiltIn::Bind fills a class binding; lists and maps get a static adapter there, plus the
 * base with the methods they share. The adapters receive untyped pointers and cast them back, so a
 * binding and its content must belong together. Convert carries whole containers across: Push
 * moves a value into a box that the script owns, and Get builds a new one from a box or a plain
 * table. Entries go through the Convert of their own type, so containers can nest.
 */
#pragma once
// Lists, maps, events and callbacks as the scripts see them:
//     list[i] from 0, list.Count, list:Add(v), :Insert(i, v), :RemoveAt(i), :Clear(), :Each()
//     map[key], map.Count, :Get(key), :Clear(), :Each(); nil takes an entry out
//     event:Add(f), event:Remove(f)
// A field stays part of its object, a result is a copy of the script's own. Where C++ asks for a list or map,
// a plain script table does as well. Include handles.h.

#include <map>
#include <unordered_map>

#include "engine/script/bound_function.h"

namespace engine::script {

// Lists --------------------------------------------------------------------------------------------------

const ClassBinding& ListBase();  // what all lists and all maps can do
const ClassBinding& MapBase();
[[noreturn]] void ThrowFixedSize();
[[noreturn]] void ThrowReadOnly();

template <class T>
constexpr bool isList = false;
// Byte vectors are left out because they pass as texts through a Convert of their own; matching
// both would be ambiguous.
template <class T>
constexpr bool isList<std::vector<T>> = !std::is_same_v<T, uint8_t>;
template <class T, size_t n>
constexpr bool isList<std::array<T, n>> = true;
template <class T>
constexpr bool isList<PoolList<T>> = true;

// Holds no state, so one object serves all lists of its type. It doesn't check indexes: callers
// must pass one below the count, or up to the count for Insert.
template <class List>
class ListAdapterOf final : public ListAdapter {
    using T = typename List::value_type;
    // A list with pop_back is taken to have insert and erase as well. A std::array has none of
    // them, so Insert and Remove throw for it.
    static constexpr bool canGrow = requires(List list) { list.pop_back(); };
    static constexpr bool isPooled = std::is_same_v<List, PoolList<T>>;
    static List& Of(void* list) { return *static_cast<List*>(list); }

  public:
    size_t Count(const void* list) const override { return static_cast<const List*>(list)->size(); }
    void* Place(void* list, size_t index) const override {
        // A std::vector<bool> packs its entries into bits, so a single one has no address to give.
        if constexpr (std::is_same_v<T, bool>) {
            return nullptr;
        } else {
            return const_cast<std::remove_const_t<T>*>(&Of(list)[index]);
        }
    }
    void Push(lua_State* L, int owner, void* list, size_t index) const override {
        // Asks only whether the name isPart exists. Entries without it, such as numbers and texts,
        // are pushed as values. Others are pushed by address when pooled, with the flag that
        // PushReference sets for const objects, or else by their owner's stack position and their
        // index.
        if constexpr (!requires { Convert<T>::isPart; }) {
            Convert<T>::Push(L, Of(list)[index]);
        } else if constexpr (isPooled) {
            PushPointer(L, Place(list, index), ClassOf<T>(), true);
        } else {
            PushEntry(L, owner, index, ClassOf<T>());
        }
    }
    void Set(lua_State* L, void* list, size_t index, int value) const override {
        if constexpr (isPooled) {
            ThrowFixedSize();
        } else {
            // The right side is evaluated first, so a value of the wrong kind throws before the
            // entry is touched.
            Of(list)[index] = Convert<T>::Get(L, value);
        }
    }
    void Insert(lua_State* L, void* list, size_t index, int value) const override {
        if constexpr (canGrow) {
            // Get returns a value of its own, so list:Add(list[0]) has its copy before the list
            // moves entries to make room. An index equal to the size appends.
            Of(list).insert(Of(list).begin() + static_cast<std::ptrdiff_t>(index), Convert<T>::Get(L, value));
        } else {
            ThrowFixedSize();
        }
    }
    void Remove(void* list, size_t index) const override {
        if constexpr (canGrow) {
            Of(list).erase(Of(list).begin() + static_cast<std::ptrdiff_t>(index));
        } else {
            ThrowFixedSize();
        }
    }
};

template <class List>
requires isList<List>
struct BuiltIn<List> {
    static void Bind(ClassBinding& binding) {
        // The binding keeps this address, so the adapter must outlive it; being static, there is
        // one for each list type.
        static const ListAdapterOf<List> adapter;
        binding.name = "list";
        binding.base = &ListBase();
        binding.list = &adapter;
    }
};

// Calls back with the number of entries, then with each one on top of the stack; takes it off again.
void ReadList(lua_State* L, int index, const std::function<void(size_t count)>& begin,
              const std::function<void(int at)>& entry);
Fit ListFits(lua_State* L, int index);

template <class List>
requires isList<List>
struct Convert<List> {
    using T = typename List::value_type;
    static constexpr bool isPart = true;

    static void Push(lua_State* L, List value) {
        // The box has raw room until the next line constructs the list in it. The destructor is
        // handed over along with the room, so nothing that can fail should come between the two
        // steps.
        void* place = PushOwned(L, sizeof(List), ClassOf<List>(),
                                [](Box& box) { static_cast<List*>(OwnPlace(box))->~List(); });
        new (place) List(std::move(value));
    }
    static List Get(lua_State* L, int index) {
        // The braces give the entries of a fixed list their default values, so a short table
        // leaves the rest at that: {7, 8} read into a std::array<int, 4> gives 7, 8, 0, 0.
        List list{};
        size_t at = 0;
        ReadList(
            L, index,
            [&](size_t count) {
                if constexpr (requires { list.reserve(count); }) list.reserve(count);
            },
            [&](int entry) {
                if constexpr (requires { list.push_back(Convert<T>::Get(L, entry)); }) {
                    list.push_back(Convert<T>::Get(L, entry));
                } else if constexpr (requires { list[0] = Convert<T>::Get(L, entry); }) {
                    // With a std::array of 4, the fifth table entry finds `at` at 4 and throws.
                    // ReadList's wrapping turns that into "entry 5: the list is too long".
                    if (at == list.size()) throw WrongKind("the list is too long", index);
                    list[at++] = Convert<T>::Get(L, entry);
                }
            });
        return list;
    }
    // The entry type plays no part, so overloads that differ only in it fit equally well.
    static Fit Fits(lua_State* L, int index) { return ListFits(L, index); }
    static std::string Name() { return "list of " + Convert<T>::Name(); }
};

// A view of somebody's list: the script gets a copy.
template <class T>
requires(!std::is_same_v<T, const uint8_t>) struct Convert<std::span<T>> {
    // There is no Get, so a span can be given to scripts but not taken from them. A span of
    // non-const bytes becomes a byte vector here and so arrives as a text.
    static void Push(lua_State* L, std::span<T> list) {
        using List = std::vector<std::remove_const_t<T>>;
        Convert<List>::Push(L, List(list.begin(), list.end()));
    }
};

// Maps ---------------------------------------------------------------------------------------------------

template <class T>
constexpr bool isMap = false;
template <class K, class V>
constexpr bool isMap<std::map<K, V>> = true;
template <class K, class V, class H, class E>
constexpr bool isMap<std::unordered_map<K, V, H, E>> = true;
template <class K, class V>
constexpr bool isMap<OrderedMap<K, V>> = true;

namespace detail {

// Gives the standard maps and OrderedMap the same three operations, so that the adapter is written
// once. Find returns null for a missing key and, unlike operator[], adds nothing.
template <class Map>
struct EntryOf {
    using Key = typename Map::key_type;
    using Entry = typename Map::mapped_type;
    static size_t Count(const Map& map) { return map.size(); }
    static Entry* Find(Map& map, const Key& key) {
        auto found = map.find(key);
        return found == map.end() ? nullptr : &found->second;
    }
    static void Remove(Map& map, const Key& key) { map.erase(key); }
};
template <class K, class V>
struct EntryOf<OrderedMap<K, V>> {
    using Key = K;
    using Entry = V;
    using Map = OrderedMap<K, V>;
    static size_t Count(const Map& map) { return map.Size(); }
    static Entry* Find(Map& map, const Key& key) { return map.Find(key); }
    static void Remove(Map& map, const Key& key) { map.Remove(key); }
};

}  // namespace detail

// An entry that is a record or a list comes as a copy, since a map may move its entries.
template <class Map>
class MapAdapterOf final : public MapAdapter {
    using Access = detail::EntryOf<Map>;
    using Key = typename Access::Key;
    using Entry = typename Access::Entry;
    static Map& Of(void* map) { return *static_cast<Map*>(map); }

  public:
    size_t Count(const void* map) const override { return Access::Count(*static_cast<const Map*>(map)); }
    void Push(lua_State* L, void* map, int key) const override {
        const Entry* entry = Access::Find(Of(map), Convert<Key>::Get(L, key));
        entry ? Convert<Entry>::Push(L, *entry) : lua_pushnil(L);
    }
    void Set(lua_State* L, void* map, int key, int value) const override {
        // Taking out a key that a standard map doesn't have does nothing.
        if (lua_isnil(L, value)) {
            Access::Remove(Of(map), Convert<Key>::Get(L, key));
        } else {
            // The value is converted before the key is looked up, so an error in either leaves the
            // map without a half-made entry.
            Of(map)[Convert<Key>::Get(L, key)] = Convert<Entry>::Get(L, value);
        }
    }
    void Clear(void* map) const override { Of(map) = Map(); }
    void PushAll(lua_State* L, void* map) const override {
        // Keys and entries alternate in one flat table, the layout that NextPair steps through: a
        // map of a to 1 and b to 2 becomes a, 1, b, 2. Hence twice the count as the size.
        lua_createtable(L, static_cast<int>(2 * Count(map)), 0);
        int at = 0;
        for (const auto& [key, entry] : Of(map)) {
            Convert<Key>::Push(L, key);
            lua_rawseti(L, -2, ++at);
            Convert<Entry>::Push(L, entry);
            lua_rawseti(L, -2, ++at);
        }
    }
};

template <class Map>
requires isMap<Map>
struct BuiltIn<Map> {
    static void Bind(ClassBinding& binding) {
        static const MapAdapterOf<Map> adapter;
        binding.name = "map";
        binding.base = &MapBase();
        binding.map = &adapter;
    }
};

// Calls back with each key and value of a script table on the stack.
void ReadTable(lua_State* L, int index, const std::function<void(int key, int value)>& entry);

template <class Map>
requires isMap<Map>
struct Convert<Map> {
    using Access = detail::EntryOf<Map>;
    static constexpr bool isPart = true;

    static void Push(lua_State* L, Map value) {
        void* place = PushOwned(L, sizeof(Map), ClassOf<Map>(),
                                [](Box& box) { static_cast<Map*>(OwnPlace(box))->~Map(); });
        new (place) Map(std::move(value));
    }
    static Map Get(lua_State* L, int index) {
        // A box gives a copy of its C++ map, while a plain table is converted entry by entry.
        if (FindBox(L, index)) return GetReference<Map>(L, index);
        Map map;
        ReadTable(L, index, [&](int key, int value) {
            // Different script keys may become the same C++ key. For a map with text keys, 1 and
            // "1" both give "1", and the one visited last wins.
            map[Convert<typename Access::Key>::Get(L, key)] = Convert<typename Access::Entry>::Get(L, value);
        });
        return map;
    }
    static Fit Fits(lua_State* L, int index) {
        // A plain table is Exact here but only Loose for a list. Its keys and values aren't looked
        // at until Get.
        return lua_istable(L, index) ? Fit::Exact : FitsReference<Map>(L, index);
    }
    static std::string Name() { return "table"; }
};

// Events and callbacks -----------------------------------------------------------------------------------

template <class... Args>
struct BuiltIn<Event<Args...>> {
    using E = Event<Args...>;
    using Listener = typename E::Listener;
    static void Bind(ClassBinding& binding) {
        binding.name = "event";
        binding.Add("Add", false).call = detail::MakeMethod<E>([](E& event, Listener listener) {
            using Script = ScriptTarget<void, Args...>;
            // Only a script's function gets the new target; a C++ listener or an empty one goes on
            // as it is.
            if (auto* script = dynamic_cast<const Script*>(listener.GetTarget())) {
                // Makes a new target because the old one is reached through a const pointer and
                // may be shared by other callbacks. With isListener set, Invoke logs a script
                // error instead of throwing it into the event.
                const auto target = std::make_shared<Script>(script->function);
                target->isListener = true;
                listener = Listener(target);
            }
            event.Add(std::move(listener));
        });
        binding.Add("Remove", false).call =
            detail::MakeMethod<E>([](E& event, Listener listener) { event.Remove(listener); });
    }
};

template <class R, class... Args>
struct BuiltIn<Callback<R(Args...)>> {
    static void Bind(ClassBinding& binding) {
        binding.name = "function";
        // Lets a boxed C++ callback be called: the box is the first argument, and the script's
        // arguments follow.
        binding.Add(callName, false).call = detail::MakeMethod<Callback<R(Args...)>>(
            [](const Callback<R(Args...)>& callback, Args... args) -> R {
                return callback(std::forward<Args>(args)...);
            });
    }
};

// A script function comes back as itself, a C++ one as something that can be called.
template <class R, class... Args>
void Convert<Callback<R(Args...)>>::Push(lua_State* L, const C& callback) {
    if (!callback) {
        lua_pushnil(L);
    } else if (auto* script = dynamic_cast<const ScriptTarget<R, Args...>*>(callback.GetTarget())) {
        // Pushing the function itself, not a wrapper, keeps its identity: a script that gets its
        // callback back can compare it with the original.
        script->function.Push(L);
    } else {
        // The box holds a copy of the callback and destroys it with itself. Convert::Get accepts
        // such a box again.
        void* place =
            PushOwned(L, sizeof(C), ClassOf<C>(), [](Box& box) { static_cast<C*>(OwnPlace(box))->~C(); });
        new (place) C(callback);
    }
}

}  // namespace engine::script
