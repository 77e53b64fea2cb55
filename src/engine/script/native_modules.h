#pragma once
// The modules in native code that scripts may require: "pb" and "protobuf_c" (protobuf_module.cpp), "lpeg",
// "socket.core", "cjson" and "cjson.safe". "lpeg" and "bit" are always there,
// the others open when they are first required.

struct lua_State;

namespace engine::script {

void AddNativeModules(lua_State* L);

// "socket.core" and "mime.core", both halves of LuaSocket.
class State;
void AddSocketModules(State& state);

}  // namespace engine::script
