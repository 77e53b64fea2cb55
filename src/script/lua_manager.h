#pragma once
// The host of the game's scripts: it owns their interpreter, reads them out of the bundles, runs the entry
// script "Refactoring/Core/main" at start-up, calls "Game.OnUpdate" each frame, and is the way by which
// everybody calls them:
//     TarnGame::LuaManager::CallMethod("Game.Fight", "OnDie", {uid});
// A script's error reaches the caller as engine::script::ScriptError. Main thread only.

#include <span>
#include <string>
#include <string_view>

#include "core/i_module_initable.h"
#include "core/singleton.h"
#include "script/script_host.h"

namespace TarnGame {

class LuaManager : public VoskSingleton<LuaManager>, public ScriptHost, public IModuleInitable {
    TARN_TYPE(LuaManager, VoskSingleton, "TarnGame.LuaManager")
  public:
    engine::Routine Init() override;
    double InitProgress() const override { return progress; }
    void InitStart();
    static inline bool initOk = false;  // the scripts are up; stays true when the host has gone

    // The scripts' global function module.function with all its results. Before the scripts are up, and when
    // there is no such function, nothing is called and nothing returned.
    static Arguments CallMethod(std::string_view module, std::string_view function,
                                const Arguments& args = {});
    static Arguments CallMethodWith(std::string_view module, std::string_view function,
                                    std::span<const engine::script::Value> args);
    static bool CallBoolMethod(std::string_view module, std::string_view function,
                               const Arguments& args = {});

    void DoString(std::string_view text);
    void ClearFileCache(std::string_view fileName);
    engine::script::State* GetState() { return lua ? &*lua : nullptr; }
    void Close();

    void Created() override;
    void Update() override;
    void Destroyed() override;

  private:
    double progress = 0;
};

}  // namespace TarnGame
