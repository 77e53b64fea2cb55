#include "script/lua_manager.h"

#include "core/log.h"
#include "engine/base/text.h"
#include "engine/base/time.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/world.h"
#include "net/byte_buffer.h"
#include "resources/vosk_bundle_center.h"
#include "script/bindings.h"
#include "script/util.h"

namespace TarnGame {

namespace {

constexpr std::string_view entryScript = "Refactoring/Core/main";

// Never makes one: a host without scripts could answer nothing.
LuaManager* LiveHost() {
    if (!LuaManager::initOk) return nullptr;
    return LuaManager::IsInstanceExist() ? LuaManager::Instance()
                                         : engine::World::Get().FindComponent<LuaManager>();
}

}  // namespace

// --- Life

void LuaManager::Created() {
    LogMgr::LogErrorRuvo("LuaManager : Awake Start");
    LogMgr::LogErrorRuvo("LuaManager : XLuaLoader Start");
    loader.emplace();
    LogMgr::LogErrorRuvo("LuaManager : XLuaLoader End");
    LogMgr::LogErrorRuvo("LuaManager : OpenLibs Start");
    lua.emplace();
    LogMgr::LogErrorRuvo("LuaManager : OpenLibs End");
    LogMgr::LogErrorRuvo("LuaManager : Bind Start");
    BindAll(*lua);
    LogMgr::LogErrorRuvo("LuaManager : Bind End");
    // The state turns functions into callbacks and runs the routines by itself, so these steps are empty.
    LogMgr::LogErrorRuvo("LuaManager : DelegateFactory.Init Start");
    LogMgr::LogErrorRuvo("LuaManager : DelegateFactory.Init End");
    LogMgr::LogErrorRuvo("LuaManager : Register Start");
    LogMgr::LogErrorRuvo("LuaManager : Register End");
    LogMgr::LogErrorRuvo("LuaManager : Awake End");
}

engine::Routine LuaManager::Init() {
    InitStart();
    DoFile(entryScript);
    progress = 100;
    initOk = true;
    co_await engine::NextFrame();
}

void LuaManager::InitStart() {
    loader->AddSearchFolder(Util::DataPath());
    if (loader->beZip) {
        loader->ClearSearchBundles();
        for (const std::string& bundle : VoskBundleCenter::Instance()->Director().GetAllLuaBundleNames()) {
            loader->AddBundleFromCenter(bundle);
        }
    }
    loop = Owner()->AddComponent<engine::script::Looper>();
    loop->SetState(*lua);
    gameInited = true;
}

void LuaManager::Update() {
    if (!gameInited || !lua) return;
    if (!luaUpdateFuncInCache) {
        // The first miss is logged; after that the scripts are asked quietly, frame after frame.
        luaUpdateFuncInCache =
            isUpdateMissed
                ? lua->Globals().Get<engine::script::Table>("Game").Get<engine::script::Function>("OnUpdate")
                : lua->FindFunction("Game.OnUpdate");
        isUpdateMissed = !luaUpdateFuncInCache;
    }
    if (luaUpdateFuncInCache) luaUpdateFuncInCache.Call(engine::Time::Delta());
}

void LuaManager::Destroyed() {
    Super::Destroyed();
    Close();
}

void LuaManager::Close() {
    if (loop) loop->Destroy();
    loop = nullptr;
    luaUpdateFuncInCache = {};
    lua.reset();
    loader.reset();
}

// --- Calls

LuaManager::Arguments LuaManager::CallMethod(std::string_view module, std::string_view function,
                                             const Arguments& args) {
    LuaManager* host = LiveHost();
    if (!host) return {};
    return host->CallFunction(engine::Format("{0}.{1}", module, function), args);
}

bool LuaManager::CallBoolMethod(std::string_view module, std::string_view function, const Arguments& args) {
    LuaManager* host = LiveHost();
    return host && host->CallBoolFunction(engine::Format("{0}.{1}", module, function), args);
}

LuaManager::Arguments LuaManager::CallFunction(std::string_view function, const Arguments& args) {
    const engine::script::Function found = CacheFunction(function);
    Arguments results;
    if (found) static_cast<std::vector<engine::script::Value>&>(results) = found.CallWith(args);
    return results;
}

bool LuaManager::CallBoolFunction(std::string_view function, const Arguments& args) {
    const engine::script::Function found = CacheFunction(function);
    if (!found) return false;
    const std::vector<engine::script::Value> results = found.CallWith(args);
    // Only a boolean is an answer to a yes-or-no question.
    if (results.empty() || results[0].As(false) != results[0].As(true)) {
        throw engine::script::ScriptError(engine::Format("{0} answered no boolean", function));
    }
    return results[0].As<bool>();
}

engine::script::Function LuaManager::CacheFunction(std::string_view function) {
    return lua ? lua->FindFunction(function) : engine::script::Function();
}

// --- Scripts as files

void LuaManager::DoFile(std::string_view fileName) {
    if (lua) lua->RunFile(fileName);
}

void LuaManager::DoString(std::string_view text) {
    if (lua) lua->RunText(text, "LuaState.cs");
}

void LuaManager::ClearFileCache(std::string_view fileName) {
    std::string name(fileName);
    std::ranges::replace(name, '.', '/');
    if (lua) lua->ForgetFile(name);
}

void LuaManager::LuaGC() {
    if (lua) lua->CollectGarbage();
}

std::string LuaManager::ReadRawFile(std::string_view path) {
    LogMgr::AssertParam(LogMgr::General, loader.has_value(), "gameLoader is null");
    return loader ? loader->ReadFile(path).value_or("") : std::string();
}

std::shared_ptr<Velder::ByteBuffer> LuaManager::ReadRawFileToByteBuffer(std::string_view path) {
    return std::make_shared<Velder::ByteBuffer>(ReadRawFile(path));
}

}  // namespace TarnGame
