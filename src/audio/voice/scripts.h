/*
 * Gives voice code the environment values, with defaults while no data is there, and guarded calls
 * of script functions in Game.Fight.
 */
#pragma once

#include "data/env_var.h"
#include "data/static_data_center.h"
#include "engine/base/guard.h"
#include "script/lua_manager.h"
#include "start/game_helper.h"

namespace voice {

inline const EnvVar& Env() {
    const VoskStaticDataCenter* center = GameHelper::GetStaticDataCenter();
    if (const EnvVar* values = center ? center->envVar.Get() : nullptr) return *values;
    // Made once and never deleted, so the reference stays valid even while other statics are
    // destroyed at exit.
    static const EnvVar& defaults = *new EnvVar;
    return defaults;
}

// "Game.Fight".`function` of the scripts
template <class... Args>
void CallFight(std::string_view function, const Args&... args) {
    engine::CallGuarded(function, [&] {
        TarnGame::LuaManager::CallMethod("Game.Fight", function, {engine::script::Value(args)...});
    });
}

}  // namespace voice
