#pragma once
// What the code of the playing game asks everywhere: tuning and tables, the scripts, and who the player is. Each
// answers while the game starts and ends, too.

#include <array>
#include <span>
#include <string_view>

#include "data/env_var.h"
#include "data/static_data_center.h"
#include "script/lua_manager.h"

class Actor;
class MainRole;

namespace game {

const EnvVar& Env();                 // the tuning record, its defaults before the data has loaded
const VoskStaticDataCenter* Data();  // null before the data has loaded
MainRole* PlayerRole();              // null when there is none
Actor* Controlled();                 // the actor that the player steers, or null
bool IsPlaying();                    // a level is being played
bool IsShowcase();                   // the developers' showcase runs, without a server

// A row of one of the centre's tables, null without the data, the table or the row:
//     Row(&VoskStaticDataCenter::npcTable, id)
template <class Table, class Key>
auto Row(Table StaticDataFields::*table, const Key& key) -> decltype((Data()->*table)->findItemWithId(key)) {
    const VoskStaticDataCenter* data = Data();
    if (!data || !(data->*table)) return nullptr;
    return (data->*table)->findItemWithId(key);
}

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
