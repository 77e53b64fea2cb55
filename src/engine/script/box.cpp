/*
 * Makes the Lua userdata through which scripts reach C++ content, and finds that content again
 * when it is handed back. Most pushes first look for a known box in a registry table keyed by
 * address. Content with a fixed address is pointed to directly, while list entries and their parts
 * are looked up through an anchored parent by Resolve and FindPart. EndBox releases what a box
 * holds, after which Resolve finds nothing in it.
 */
#include "engine/script/box.h"

#include <new>

#include "engine/script/handles.h"

namespace engine::script {

namespace {

// Leaves the box on the stack, its `pointer` and `owner` still empty for the caller to fill. The
// `room` bytes follow the Box in the same block, where OwnPlace points.
Box* NewBox(lua_State* L, const ClassBinding& binding, size_t room, bool endsItself) {
    Box* box = static_cast<Box*>(lua_newuserdata(L, sizeof(Box) + room));
    new (box) Box{.mark = reinterpret_cast<uintptr_t>(box) ^ boxDisguise, .binding = &binding};
    PushMetatable(L, binding, endsItself);
    lua_setmetatable(L, -2);
    return box;
}

// The box that shows the place already, on the stack; else null and nothing on it.
Box* FindKnown(lua_State* L, RegistryKey cache, void* pointer, const ClassBinding& binding,
               const Owner& owner) {
    lua_rawgeti(L, LUA_REGISTRYINDEX, cache);
    lua_pushlightuserdata(L, pointer);
    lua_rawget(L, -2);
    lua_remove(L, -2);
    Box* box = static_cast<Box*>(lua_touserdata(L, -1));
    // The address alone isn't enough. It may have been used again since, which the owner shows, or
    // a record may share it with its first field, which the binding shows. Without a pointer the
    // box has ended.
    if (box && box->binding == &binding && box->owner == owner && box->pointer) return box;
    lua_pop(L, 1);
    return nullptr;
}

void RememberObject(lua_State* L, RegistryKey cache, void* pointer) {
    lua_rawgeti(L, LUA_REGISTRYINDEX, cache);
    lua_pushlightuserdata(L, pointer);
    lua_pushvalue(L, -3);
    lua_rawset(L, -3);
    lua_pop(L, 1);
}

void PushPlace(lua_State* L, RegistryKey cache, void* pointer, const ClassBinding& binding, bool readOnly,
               const Owner& owner) {
    readOnly = readOnly || binding.IsReadOnly();
    const Box* known = FindKnown(L, cache, pointer, binding, owner);
    // Access is a property of the box, so asking for a place as writable and then as read-only
    // makes two boxes, and the cache keeps the second.
    if (known && known->readOnly == readOnly) return;
    if (known) lua_pop(L, 1);
    Box* box = NewBox(L, binding, 0, false);
    box->pointer = pointer;
    box->owner = owner;
    box->readOnly = readOnly;
    RememberObject(L, cache, pointer);
}

int Anchor(lua_State* L, int index) {
    lua_pushvalue(L, index);
    return luaL_ref(L, LUA_REGISTRYINDEX);
}

using Share = std::shared_ptr<void>;

void EndShare(Box& box) {
    static_cast<Share*>(OwnPlace(box))->~Share();
}

Share* ShareOf(Box& box) {
    return box.end == EndShare ? static_cast<Share*>(OwnPlace(box)) : nullptr;
}

Box* NewSharedBox(lua_State* L, void* pointer, const ClassBinding& binding, const Owner& owner) {
    Box* box = NewBox(L, binding, sizeof(Share), true);
    box->readOnly = binding.IsReadOnly();
    new (OwnPlace(*box)) Share();
    // Set only after the Share is constructed, because EndBox calls `end` on whatever lies there.
    box->end = EndShare;
    box->pointer = pointer;
    box->owner = owner;
    RememberObject(L, keyObjects, pointer);
    return box;
}

}  // namespace

void* FindPart(lua_State* L, const Box& box) {
    if (!box.anchor) return nullptr;
    lua_rawgeti(L, LUA_REGISTRYINDEX, box.anchor);
    const Box& parent = *static_cast<Box*>(lua_touserdata(L, -1));  // stays alive by its anchor
    lua_pop(L, 1);
    void* content = Resolve(L, parent);
    if (!content) return nullptr;
    if (!box.isEntry) return static_cast<char*>(content) + box.step;
    const ListAdapter& list = *parent.binding->list;
    // The list may have shrunk since: `step` 2 gives an entry while the count is 3, and null once
    // it is 2.
    return box.step < list.Count(content) ? list.Place(content, box.step) : nullptr;
}

// `at` moves by baseOffset with each step up, so an interface's cast gets the address of the class
// that lists it. `fromObject` comes last and gets the unmoved content.
void* CastTo(const Box& box, void* content, const ClassBinding& wanted, void* (*fromObject)(Object*)) {
    char* at = static_cast<char*>(content);
    for (const ClassBinding* binding = box.binding; binding; binding = binding->base) {
        if (binding == &wanted) return at;
        for (const ClassBinding::Interface& interface : binding->interfaces) {
            if (interface.binding == &wanted) return interface.cast(at);
        }
        at += binding->baseOffset;
    }
    return fromObject && box.binding->isObject ? fromObject(static_cast<Object*>(content)) : nullptr;
}

Fit ObjectFits(lua_State* L, int index, const ClassBinding& wanted, void* (*fromObject)(Object*)) {
    const Box* box = FindBox(L, index);
    if (!box) return lua_type(L, index) == LUA_TNIL ? Fit::Loose : Fit::No;
    // Decided without Resolve, so Exact doesn't promise that the content still exists.
    if (box->binding == &wanted) return Fit::Exact;
    void* content = Resolve(L, *box);
    return content && CastTo(*box, content, wanted, fromObject) ? Fit::Loose : Fit::No;
}

void PushObject(lua_State* L, Object* object) {
    const engine::detail::ObjectHandle handle = engine::detail::HandleOf(object);
    if (!handle.IsAlive()) {
        lua_pushnil(L);
        return;
    }
    const ClassBinding& binding = BindingOf(object->Type());
    if (FindKnown(L, keyObjects, object, binding, handle)) return;
    // An asset gets room for a Share at once, though an empty one, so that PushShared can use this
    // same box later.
    if (object->Type().IsA(TypeOf<Asset>())) {
        NewSharedBox(L, object, binding, handle);
        return;
    }
    Box* box = NewBox(L, binding, 0, false);
    box->readOnly = binding.IsReadOnly();
    box->pointer = object;
    box->owner = handle;
    RememberObject(L, keyObjects, object);
}

void PushPointer(lua_State* L, void* pointer, const ClassBinding& binding, bool readOnly,
                 const Owner& owner) {
    PushPlace(L, keyObjects, pointer, binding, readOnly, owner);
}

void PushPart(lua_State* L, int owner, void* place, const ClassBinding& binding, bool readOnly) {
    Box& parent = *FindBox(L, owner);
    readOnly = readOnly || parent.readOnly || binding.IsReadOnly();
    // Such a part lasts as long as the parent's owner, so it needs no anchor and can be cached by
    // its address.
    if (parent.pointer && !parent.end && !parent.anchor) {
        PushPlace(L, keyParts, place, binding, readOnly, parent.owner);
        return;
    }
    // Anchored before NewBox pushes anything, since a relative index such as -1 would then mean
    // the new box.
    const int anchor = Anchor(L, owner);
    const char* content = static_cast<char*>(Resolve(L, parent));
    Box* box = NewBox(L, binding, 0, true);
    // Where the parent itself has to be looked up, only the offset counts: a record 24 bytes into
    // an entry gets `step` 24, which FindPart adds to the entry's current place.
    box->pointer = parent.pointer ? place : nullptr;
    box->owner = parent.owner;
    box->anchor = anchor;
    box->step = static_cast<size_t>(static_cast<char*>(place) - content);
    box->readOnly = readOnly;
}

// `pointer` stays null, so the box stands for an index and shows whatever the list has there at
// each use.
void PushEntry(lua_State* L, int list, size_t index, const ClassBinding& binding) {
    const Box& parent = *FindBox(L, list);
    const int anchor = Anchor(L, list);
    Box* box = NewBox(L, binding, 0, true);
    box->owner = parent.owner;
    box->anchor = anchor;
    box->isEntry = true;
    box->step = index;
    box->readOnly = parent.readOnly || binding.IsReadOnly();
}

void* PushOwned(lua_State* L, size_t size, const ClassBinding& binding, void (*end)(Box& box)) {
    Box* box = NewBox(L, binding, size, true);
    box->end = end;
    box->pointer = OwnPlace(*box);
    return box->pointer;
}

int EndBox(lua_State* L) {
    Box* box = FindBox(L, 1);
    if (!box) return 0;
    if (box->anchor) luaL_unref(L, LUA_REGISTRYINDEX, box->anchor);
    box->anchor = 0;
    // Everything is cleared before `end` runs, so a second call finds nothing left to release.
    void (*end)(Box&) = box->end;
    box->end = nullptr;
    box->pointer = nullptr;
    if (end) end(*box);
    return 0;
}

// Shared objects ---------------------------------------------------------------------------------------

std::shared_ptr<void>& PushShared(lua_State* L, Object* object) {
    return PushShared(L, object, BindingOf(object->Type()));
}

std::shared_ptr<void>& PushShared(lua_State* L, void* pointer, const ClassBinding& binding) {
    const engine::detail::ObjectHandle handle = binding.isObject
                                                    ? engine::detail::HandleOf(static_cast<Object*>(pointer))
                                                    : engine::detail::ObjectHandle();
    Box* box = FindKnown(L, keyObjects, pointer, binding, handle);
    // A box made without room for a Share can't grow, so a new one replaces it in the cache.
    if (box && !ShareOf(*box)) {
        lua_pop(L, 1);
        box = nullptr;
    }
    if (!box) box = NewSharedBox(L, pointer, binding, handle);
    return *ShareOf(*box);
}

// Expects a box at `index`. A Share that nobody has filled yet is refused like a missing one.
std::shared_ptr<void> GetShared(lua_State* L, int index) {
    const Share* share = ShareOf(*static_cast<Box*>(lua_touserdata(L, index)));
    if (!share || !*share) throw WrongKind("this object belongs to somebody else and can't be shared", index);
    return *share;
}

}  // namespace engine::script
