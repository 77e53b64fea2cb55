#pragma once
// The host of the game's scripts: it owns their interpreter, reads them out of the bundles, runs the entry
// script "Refactoring/Core/main" at start-up, calls "Game.OnUpdate" each frame, and is the way by which
// everybody calls them:
//     TarnGame::LuaManager::CallMethod("Game.Fight", "OnDie", {uid});
// A script's error reaches the caller as engine::script::ScriptError. Main thread only.

#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "core/i_module_initable.h"
#include "core/singleton.h"
#include "engine/script/looper.h"
#include "script/x_lua_loader.h"

namespace Velder {
class ByteBuffer;
}

namespace TarnGame {

class LuaManager : public VoskSingleton<LuaManager>, public IModuleInitable {
    TARN_TYPE(LuaManager, VoskSingleton, "TarnGame.LuaManager")
  public:
    using Arguments = engine::script::Arguments;

    engine::Routine Init() override;
    double InitProgress() const override { return progress; }
    void InitStart();
    bool Inited() const { return gameInited; }
    static inline bool initOk = false;  // the scripts are up; stays true when the host has gone

    // The scripts' global function module.function with all its results. Before the scripts are up, and when
    // there is no such function, nothing is called and nothing returned.
    static Arguments CallMethod(std::string_view module, std::string_view function,
                                const Arguments& args = {});
    static bool CallBoolMethod(std::string_view module, std::string_view function,
                               const Arguments& args = {});

    // The same by the function's whole path and at any time.
    Arguments CallFunction(std::string_view function, const Arguments& args = {});
    bool CallBoolFunction(std::string_view function, const Arguments& args = {});
    engine::script::Function CacheFunction(std::string_view function);  // for whoever calls it often

    void DoFile(std::string_view fileName);
    template <class R>
    R DoFile(std::string_view fileName) {
        return lua ? lua->RunFile<R>(fileName) : R();
    }
    void DoString(std::string_view text);
    void ClearFileCache(std::string_view fileName);
    void LuaGC();
    std::string ReadRawFile(std::string_view path);  // empty when there is no such file
    std::shared_ptr<Velder::ByteBuffer> ReadRawFileToByteBuffer(std::string_view path);
    engine::script::State* GetState() { return lua ? &*lua : nullptr; }
    void Close();

    void Created() override;
    void Update() override;
    void Destroyed() override;

  private:
    std::optional<XLuaLoader> loader;
    std::optional<engine::script::State> lua;
    engine::Ref<engine::script::Looper> loop;
    bool gameInited = false;
    double progress = 0;
    engine::script::Function luaUpdateFuncInCache;  // "Game.OnUpdate", once the scripts define it
    bool isUpdateMissed = false;
};

}  // namespace TarnGame
