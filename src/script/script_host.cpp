#include "script/script_host.h"

#include "core/log.h"
#include "engine/base/format.h"
#include "engine/scene/scene_object.h"
#include "messages/byte_buffer.h"
#include "resources/vosk_bundle_center.h"

ScriptHost::Arguments ScriptHost::CallFunction(std::string_view function, const Arguments& args) {
    return CallFound(CacheFunction(function), args);
}

ScriptHost::Arguments ScriptHost::CallFound(const engine::script::Function& function,
                                            std::span<const engine::script::Value> args) {
    Arguments results;
    if (function) static_cast<std::vector<engine::script::Value>&>(results) = function.CallWith(args);
    return results;
}

bool ScriptHost::CallBoolFunction(std::string_view function, const Arguments& args) {
    const engine::script::Function found = CacheFunction(function);
    if (!found) return false;
    const std::vector<engine::script::Value> results = found.CallWith(args);
    // Only a boolean is an answer to a yes-or-no question.
    if (results.empty() || results[0].As(false) != results[0].As(true)) {
        throw engine::script::ScriptError(engine::Format("{0} answered no boolean", function));
    }
    return results[0].As<bool>();
}

engine::script::Function ScriptHost::CacheFunction(std::string_view function) {
    return lua ? lua->FindFunction(function) : engine::script::Function();
}

void ScriptHost::DoFile(std::string_view fileName) {
    if (lua) lua->RunFile(fileName);
}

void ScriptHost::LuaGC() {
    if (lua) lua->CollectGarbage();
}

std::string ScriptHost::ReadRawFile(std::string_view path) {
    LogMgr::AssertParam(LogMgr::General, loader != nullptr, "gameLoader is null");
    return loader ? loader->ReadFile(path).value_or("") : std::string();
}

std::shared_ptr<Velder::ByteBuffer> ScriptHost::ReadRawFileToByteBuffer(std::string_view path) {
    return std::make_shared<Velder::ByteBuffer>(ReadRawFile(path));
}

void ScriptHost::RegisterBundles() {
    if (!loader->beZip) return;
    loader->ClearSearchBundles();
    for (const std::string& bundle : VoskBundleCenter::Instance()->Director().GetAllLuaBundleNames()) {
        loader->AddBundleFromCenter(bundle);
    }
}

void ScriptHost::StartLooper(engine::SceneObject& owner) {
    if (!loop) loop = owner.AddComponent<engine::script::Looper>();
    loop->SetState(*lua);
}

void ScriptHost::CallUpdate(float seconds) {
    if (!gameInited || !lua) return;
    if (!luaUpdateFuncInCache) {
        // The first miss is logged; after that the scripts are asked quietly, frame after frame.
        luaUpdateFuncInCache =
            isUpdateMissed
                ? lua->Globals().Get<engine::script::Table>("Game").Get<engine::script::Function>("OnUpdate")
                : lua->FindFunction("Game.OnUpdate");
        isUpdateMissed = !luaUpdateFuncInCache;
    }
    if (luaUpdateFuncInCache) luaUpdateFuncInCache.Call(seconds);
}

void ScriptHost::CloseScripts() {
    if (loop) loop->Destroy();
    loop = nullptr;
    luaUpdateFuncInCache = {};
    lua.reset();
    loader.reset();
}
