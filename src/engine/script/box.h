#pragma once
// The userdata behind every C++ object, record, list and event that a script holds. Whatever a script hands
// back is checked here before use: another module's userdata, a destroyed object and an entry that its list
// has lost are told apart from a living one. For the script layer's own files.

#include <cstdint>
#include <lua.hpp>
#include <string_view>

#include "engine/script/class_binding.h"
#include "engine/script/core.h"

namespace engine::script {

// An engine object, or one use of an object that serves again and again. What belongs to it is gone with it.
struct Owner {
    engine::detail::ObjectHandle object;
    const uint32_t* generation = nullptr;  // counts the uses
    uint32_t use = 0;

    Owner() = default;
    Owner(engine::detail::ObjectHandle handle) : object(handle) {}
    explicit Owner(const uint32_t& uses) : generation(&uses), use(uses) {}
    bool IsGone() const {
        return (object.generation != 0 && !object.IsAlive()) || (generation && *generation != use);
    }
    friend bool operator==(const Owner&, const Owner&) = default;
};

struct Box {
    uintptr_t mark;               // its own address in disguise, which no foreign userdata holds
    const ClassBinding* binding;  // what it shows
    void* pointer;                // none: a part that has to be looked up, or a box that has ended
    Owner owner;                  // what it is or belongs to
    void (*end)(Box& box);        // ends what it holds itself
    int anchor = 0;               // in the registry: the box whose part it is, where that must be kept
    bool readOnly = false;
    bool isEntry = false;  // of its anchor's list, at `step`; otherwise `step` bytes into its anchor
    size_t step = 0;
};

constexpr uintptr_t boxDisguise = 0x5bd1e995a7c3f16b;

// Null when the value is anything else than a box.
inline Box* FindBox(lua_State* L, int index) {
    Box* box = static_cast<Box*>(lua_touserdata(L, index));
    if (!box || lua_objlen(L, index) < sizeof(Box)) return nullptr;  // a bare pointer has no length
    return box->mark == (reinterpret_cast<uintptr_t>(box) ^ boxDisguise) ? box : nullptr;
}

void* FindPart(lua_State* L, const Box& box);

// Where its content is now; null once that is gone.
inline void* Resolve(lua_State* L, const Box& box) {
    if (box.owner.IsGone()) return nullptr;
    return box.pointer ? box.pointer : FindPart(L, box);
}

// The content as an object of another bound class, a base or an interface. Null when it isn't one.
void* CastTo(const Box& box, void* content, const ClassBinding& wanted, void* (*fromObject)(Object*));

void PushObject(lua_State* L, Object* object);  // an engine object, shown as what it really is; null is nil
// Something that lives as long as the application, or as its owner.
void PushPointer(lua_State* L, void* pointer, const ClassBinding& binding, bool readOnly,
                 const Owner& owner = {});
// What a pointer to a polymorphic class really refers to, as far as it is bound. `toObject` tells whether an
// engine object implements it.
struct ShownAs {
    const ClassBinding* binding;
    void* pointer;
    Object* object;  // none for anything but an engine object
};
ShownAs FindShownAs(void* pointer, const std::type_info& dynamicType, const ClassBinding& binding,
                    Object* (*toObject)(void* pointer));
// A record, list or event inside of the box at index `owner`.
void PushPart(lua_State* L, int owner, void* place, const ClassBinding& binding, bool readOnly = false);
void PushEntry(lua_State* L, int list, size_t index, const ClassBinding& binding);
// Room for `size` bytes that the box holds itself; `end` will end them.
void* PushOwned(lua_State* L, size_t size, const ClassBinding& binding, void (*end)(Box& box));

int EndBox(lua_State* L);  // when the interpreter frees it

void PushMetatable(lua_State* L, const ClassBinding& binding, bool endsItself);
// Gives the table on top of the stack the class-wide members.
void MakeClass(lua_State* L, const ClassBinding& binding);
void PushClass(lua_State* L, const ClassBinding& binding);  // nil for a class that the scripts don't see
void PushFunction(lua_State* L, Core& core, const Member& member);
const Member& EntryMember();  // how lists and maps answer to keys
int HandleError(lua_State* L);

inline void* OwnPlace(Box& box) {
    return &box + 1;
}

}  // namespace engine::script
