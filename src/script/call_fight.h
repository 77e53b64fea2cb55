#pragma once
// Calls of the scripts' "Game.Fight", which does the game's own part of what happens in the client.

#include <array>
#include <span>
#include <string_view>

#include "script/lua_manager.h"

namespace game {

// "Game.Fight".`function` of the scripts. An error is logged and gives no results.
template <class... Args>
TarnGame::LuaManager::Arguments CallFight(std::string_view function, const Args&... args);
TarnGame::LuaManager::Arguments CallFightWith(std::string_view function,
                                              std::span<const engine::script::Value> args);

template <class... Args>
TarnGame::LuaManager::Arguments CallFight(std::string_view function, const Args&... args) {
    const std::array<engine::script::Value, sizeof...(Args)> list = {engine::script::Value(args)...};
    return CallFightWith(function, list);
}

}  // namespace game
