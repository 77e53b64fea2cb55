/*
 * Adds six script-backed controllers when the state is initialised: five under "Global" and,
 * between them, one under "GamePlay".
 */
#include "start/states/global_state.h"

#include "script/lua_game_controller.h"

void GlobalState::OnInit() {
    for (const char* name : {"PlayerInfo", "GameProto", "RoleNet"})
        AddController<LuaGameController>("Global", name);
    AddController<LuaGameController>("GamePlay", "GameHeartBeat");  // its script lies in that state's folder
    for (const char* name : {"SDKProto", "LoginProto"}) AddController<LuaGameController>("Global", name);
}
