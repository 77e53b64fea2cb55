#include "start/states/global_state.h"

#include "core/log.h"
#include "script/lua_game_controller.h"

void GlobalState::OnInit() {
    for (const char* name : {"PlayerInfo", "GameProto", "RoleNet"})
        AddController<LuaGameController>("Global", name);
    AddController<LuaGameController>("GamePlay", "GameHeartBeat");  // its script lies in that state's folder
    for (const char* name : {"SDKProto", "LoginProto"}) AddController<LuaGameController>("Global", name);
}

void GlobalState::OnEnter(const Arguments& args) {
    GameState::OnEnter(args);
    LogMgr::Log("Game State:GlobalState on enter");
}

void GlobalState::OnLevelLoaded() {
    GameState::OnLevelLoaded();
    LogMgr::Log("Game State:GlobalState on level loaded");
}

void GlobalState::OnLevelStart() {
    GameState::OnLevelStart();
    LogMgr::Log("Game State:GlobalState on level start");
}

void GlobalState::OnLevelFinish() {
    GameState::OnLevelFinish();
    LogMgr::Log("Game State:GlobalState on level finish");
}

void GlobalState::OnLevelUnloaded() {
    GameState::OnLevelUnloaded();
    LogMgr::Log("Game State:GlobalState on level unloaded");
}

void GlobalState::OnExit() {
    GameState::OnExit();
    LogMgr::Log("Game State:GlobalState on exit");
}
