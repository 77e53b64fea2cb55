/*
 * Runs a function of the scripts' Game.Fight under a guard, so that the results stay empty when
 * the call throws.
 */
#include "script/call_fight.h"

#include "engine/base/guard.h"

namespace game {

TarnGame::LuaManager::Arguments CallFightWith(std::string_view function,
                                              std::span<const engine::script::Value> args) {
    TarnGame::LuaManager::Arguments results;
    engine::CallGuarded(
        function, [&] { results = TarnGame::LuaManager::CallMethodWith("Game.Fight", function, args); });
    return results;
}

}  // namespace game
