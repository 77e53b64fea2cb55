/*
 * Compiles the text in an interpreter of its own, made and closed within the call, so no running
 * script is touched.
 */
#include "engine/script/syntax.h"

#include <lua.hpp>

namespace engine::script {

std::string FindSyntaxError(std::string_view text, std::string_view fileName) {
    lua_State* L = luaL_newstate();
    if (!L) return "there is no memory for the interpreter";
    std::string error;
    // With "=" as its name the message begins ":3:", so the file name fits right before it.
    if (luaL_loadbuffer(L, text.data(), text.size(), "=") != 0) {  // the interpreter would cut a long name
        const char* message = lua_tostring(L, -1);
        error = std::string(fileName) + (message ? message : ": it can't be compiled");
    }
    lua_close(L);
    return error;
}

}  // namespace engine::script
