/*
 * Adds the managers group by group, yielding after each, then starts an AppEngine on the same
 * object without waiting for it to finish.
 */
#include "start/game_lua_start.h"

#include "engine/base/console.h"
#include "engine/script/native_modules.h"
#include "script/lua_manager.h"
#include "start/app_engine.h"
#include "start/start_up.h"

void GameLuaStart::Started() {
    // Subscribed before the routine starts, so that messages from adding the managers are kept
    // too.
    subscription_ = engine::console::Subscribe([this](const engine::LogMessage& message) {
        const std::lock_guard lock(lock_);
        strLog.append(message.text).append("\r\n");
    });
    StartRoutine(StartGame());
}

engine::Routine GameLuaStart::StartGame() {
    for (const start_up::ManagerGroup group : start_up::ManagerGroups()) {
        for (const start_up::ManagerStep& manager : group) {
            // A manager passed over here adds no progress either.
            if (manager.onlyInGame) continue;
            start_up::AddManager(*Owner(), manager);
            InitProgress += manager.luaProgress;
        }
        if (group.data() == start_up::ManagerGroups().back().data()) InitProgress += start_up::lastProgress;
        co_await engine::EndOfFrame{};
    }
    Corvel::AppEngine::New(Owner(), start_up::LuaModules());
}

void GameLuaStart::OpenLuaSocket() {
    // Does nothing until this object has a LuaManager with a state, so call it after that.
    auto* host = GetComponent<TarnGame::LuaManager>();
    if (host && host->GetState()) engine::script::AddSocketModules(*host->GetState());
}

void GameLuaStart::Destroyed() {
    // The subscribed function holds this and must not outlive it.
    engine::console::Unsubscribe(subscription_);
}
