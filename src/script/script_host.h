#pragma once
// What the hosts of the game's scripts have in common: an interpreter and the ways to call into it. A
// script's error reaches the caller as engine::script::ScriptError. Main thread only.

#include <optional>
#include <span>
#include <string_view>

#include "engine/reflect/object.h"
#include "engine/script/looper.h"
#include "script/lua_loader.h"

namespace Velder {
class ByteBuffer;
}

class ScriptHost {
  public:
    using Arguments = engine::script::Arguments;

    // The global function of that path ("Game.Fight.OnDie") with all its results. When there is none, one
    // line goes to the log and nothing is returned.
    Arguments CallFunction(std::string_view function, const Arguments& args = {});
    static Arguments CallFound(const engine::script::Function& function,
                               std::span<const engine::script::Value> args);
    bool CallBoolFunction(std::string_view function, const Arguments& args = {});
    engine::script::Function CacheFunction(std::string_view function);  // for whoever calls it often

    void DoFile(std::string_view fileName);
    template <class R>
    R DoFile(std::string_view fileName) {
        return lua ? lua->RunFile<R>(fileName) : R();
    }
    void LuaGC();
    std::string ReadRawFile(std::string_view path);  // empty when there is no such file
    std::shared_ptr<Velder::ByteBuffer> ReadRawFileToByteBuffer(std::string_view path);
    bool Inited() const { return gameInited; }  // the scripts hear of each frame

  protected:
    void RegisterBundles();  // those that the catalogues name, in place of the ones before
    void StartLooper(engine::SceneObject& owner);
    void CallUpdate(float seconds);
    void CloseScripts();

    std::unique_ptr<Velder::LuaLoader> loader;
    std::optional<engine::script::State> lua;
    bool gameInited = false;
    engine::script::Function luaUpdateFuncInCache;  // "Game.OnUpdate", once the scripts define it

  private:
    engine::Ref<engine::script::Looper> loop;
    bool isUpdateMissed = false;
};
