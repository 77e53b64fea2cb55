#include "core/bind_singleton.h"
#include "messages/byte_buffer.h"
#include "script/game_lua_manager.h"
#include "script/lua_helper.h"
#include "script/lua_manager.h"

using engine::script::Binder;
using TarnGame::LuaManager;

void BindScripts(Binder& binder) {
    BindSingleton<LuaManager>(binder)
        .StaticMethod("CallMethod", &LuaManager::CallMethod, LuaManager::Arguments())
        .StaticMethod("CallBoolMethod", &LuaManager::CallBoolMethod, LuaManager::Arguments())
        .Method("CallFunction", &LuaManager::CallFunction, LuaManager::Arguments())
        .Method("CallBoolFunction", &LuaManager::CallBoolFunction, LuaManager::Arguments())
        .Method("CacheFunction", &LuaManager::CacheFunction)
        .Method("DoFile", [](LuaManager& host, const std::string& name) { host.DoFile(name); })
        .Method("DoString", &LuaManager::DoString)
        .Method("ClearFileCache", &LuaManager::ClearFileCache)
        .Method("LuaGC", &LuaManager::LuaGC)
        .Method("ReadRawFile", &LuaManager::ReadRawFile)
        .Method("ReadRawFileToByteBuffer", &LuaManager::ReadRawFileToByteBuffer)
        .Method("Init", [](LuaManager& host) { host.StartRoutine(host.Init()); })
        .Method("InitStart", &LuaManager::InitStart)
        .Method("Close", &LuaManager::Close)
        .Property("InitProgress", &LuaManager::InitProgress)
        .Property("Inited", &LuaManager::Inited)
        .StaticProperty(
            "initOk", [] { return LuaManager::initOk; }, [](bool ok) { LuaManager::initOk = ok; });
    using FrameworkHost = Velder::LuaManager;
    binder.Class<FrameworkHost>()
        .Method("CallFunction", &FrameworkHost::CallFunction, LuaManager::Arguments())
        .Method("CallBoolFunction", &FrameworkHost::CallBoolFunction, LuaManager::Arguments())
        .Method("CallVoidFunction", &FrameworkHost::CallVoidFunction, LuaManager::Arguments())
        .Method("DoFile", [](FrameworkHost& host, const std::string& name) { host.DoFile(name); })
        .Method("LuaGC", &FrameworkHost::LuaGC)
        .Method("InitStart", &FrameworkHost::InitStart)
        .Method("Close", &FrameworkHost::Close)
        .Property("Inited", &FrameworkHost::Inited);
    binder.Class<GameLuaManager>()
        .Method("ReadRawFile", &GameLuaManager::ReadRawFile)
        .Method("ReadFile", &GameLuaManager::ReadRawFile)
        .Method("ReadRawFileToByteBuffer", &GameLuaManager::ReadRawFileToByteBuffer)
        .Method("FindFilePath", &GameLuaManager::FindFilePath)
        .Method("CacheFunction", &GameLuaManager::CacheFunction);
    binder.Class<LuaHelper>("LuaHelper")
        .StaticMethod("GetType", &LuaHelper::GetType)
        .StaticMethod("GetPanelManager", &LuaHelper::GetPanelManager)
        .StaticMethod("GetResManager", &LuaHelper::GetResManager)
        .StaticMethod("GetNetManager", &LuaHelper::GetNetManager)
        .StaticMethod("GetSoundManager", &LuaHelper::GetSoundManager)
        .StaticMethod("OnCallLuaFunc", &LuaHelper::OnCallLuaFunc)
        .StaticMethod("OnJsonCallFunc", &LuaHelper::OnJsonCallFunc)
        .StaticMethod("HttpSK", &LuaHelper::HttpSK);
}
