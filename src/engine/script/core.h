#pragma once
// What a script state shares with everything that refers into it. For the script layer's own files.

#include <lua.hpp>
#include <memory>
#include <string>
#include <vector>

#include "engine/script/memory.h"

namespace engine::script {

class ProtobufCodec;

struct Core : std::enable_shared_from_this<Core> {
    std::unique_ptr<Memory> memory = std::make_unique<Memory>();
    lua_State* main = nullptr;     // none once the state is disposed
    lua_State* running = nullptr;  // the coroutine whose code is calling C++; main at other times
    int calls = 0;                 // calls into scripts that haven't returned

    // References that C++ has dropped. They may go at any moment, also while the interpreter collects
    // garbage, so they wait here for the next call.
    std::vector<int> dropped;
    void Sweep(lua_State* L);

    // The trace of the error that is on its way, and that error.
    std::string trace, tracedMessage;

    std::shared_ptr<ProtobufCodec> protobuf;  // made when a script first asks for it

    // A script may dispose of the state that runs it: the interpreter ends when the last call has returned.
    lua_State* toClose = nullptr;
    std::shared_ptr<Core> self;
    void CallEnded();
    void Close(lua_State* L);
};

Core& CoreOf(lua_State* L);

// The registry's first places, the same in every state.
enum RegistryKey {
    keyCore = 1,
    keyErrorHandler,
    keyObjects,     // weak: address -> the userdata that shows the object
    keyParts,       // the same for lists, records and events inside of objects
    keyMetatables,  // from a class's number
    keyClasses,     // weak: class table -> its class
    keyWholeNumber,
    keySplitWholeNumber,
    keyVectors,                  // functions that make the plain values, at VectorKind
    keyAccess = keyVectors + 5,  // makes the functions by which objects find their members
    keyVectorGetter,             // the same for properties that are vectors
    keyVectorSetter,
    keyPartNames,  // x, y, z, w, r, g, b, a
    keyCount = keyPartNames + 8
};

// Leaves the error on the stack as `member`'s, for lua_error. The caller is out of its try block by then, so
// that nothing is skipped.
struct Member;
void PushError(lua_State* L, Core& core, const Member& member, const std::exception& error);

// Replaces the table and the key on top of the stack by the value. Where the table's metatable fails, or
// there is no table, the value is nil.
void GetProtected(lua_State* L);

}  // namespace engine::script
