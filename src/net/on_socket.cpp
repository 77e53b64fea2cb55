/*
 * Keeps the script function after the first successful lookup; until then each call tries again
 * once LuaManager exists.
 */
#include "net/on_socket.h"

#include "script/lua_manager.h"

namespace TarnGame {

const engine::script::Function& OnSocketFunction() {
    static engine::script::Function found;
    if (!found && LuaManager::IsInstanceExist()) {
        found = LuaManager::Instance()->CacheFunction("Network.OnSocket");
    }
    return found;
}

}  // namespace TarnGame
