/*
 * Opens the script hosts and their helpers to the scripts themselves, so that script code can call
 * functions, run files and read raw files through them. Members are bound directly where their
 * signature suits a script, and through small lambdas where a result is to be dropped or a routine
 * has to be started.
 */
#include "core/bind_singleton.h"
#include "messages/byte_buffer.h"
#include "script/game_lua_manager.h"
#include "script/lua_helper.h"
#include "script/lua_manager.h"
#include "script/ui_util_list_data_source.h"

using engine::script::Binder;
using TarnGame::LuaManager;

void BindScripts(Binder& binder) {
    // The call methods get empty Arguments as a default, so a script can leave them out. Init is a
    // routine and would do nothing for a script by itself; its lambda starts it on the host and
    // returns without waiting, and InitProgress and Inited show how far it is.
    BindSingleton<LuaManager>(binder)
        .Method<&LuaManager::CallMethod>(LuaManager::Arguments())
        .Method<&LuaManager::CallBoolMethod>(LuaManager::Arguments())
        .Method<&LuaManager::CallFunction>(LuaManager::Arguments())
        .Method<&LuaManager::CallBoolFunction>(LuaManager::Arguments())
        .Methods<&LuaManager::CacheFunction>()
        .Method("DoFile", [](LuaManager& host, const std::string& name) { host.DoFile(name); })
        .Methods<&LuaManager::DoString, &LuaManager::ClearFileCache, &LuaManager::LuaGC,
                 &LuaManager::ReadRawFile, &LuaManager::ReadRawFileToByteBuffer>()
        .Method("Init", [](LuaManager& host) { host.StartRoutine(host.Init()); })
        .Methods<&LuaManager::InitStart, &LuaManager::Close>()
        .Properties<&LuaManager::InitProgress, &LuaManager::Inited>()
        .StaticProperty(
            "initOk", [] { return LuaManager::initOk; }, [](bool ok) { LuaManager::initOk = ok; });
    using FrameworkHost = Velder::LuaManager;
    // A different class that is also called LuaManager, in another namespace; the alias keeps the
    // two apart here.
    binder.Class<FrameworkHost>()
        .Method<&FrameworkHost::CallFunction>(LuaManager::Arguments())
        .Method<&FrameworkHost::CallBoolFunction>(LuaManager::Arguments())
        .Method<&FrameworkHost::CallVoidFunction>(LuaManager::Arguments())
        .Method("DoFile", [](FrameworkHost& host, const std::string& name) { host.DoFile(name); })
        .Methods<&FrameworkHost::LuaGC, &FrameworkHost::InitStart, &FrameworkHost::Close>()
        .Properties<&FrameworkHost::Inited>();
    // ReadRawFile is bound under two names, and both lead to the same function.
    binder.Class<GameLuaManager>()
        .Methods<&GameLuaManager::ReadRawFile>()
        .Method("ReadFile", &GameLuaManager::ReadRawFile)
        .Methods<&GameLuaManager::ReadRawFileToByteBuffer, &GameLuaManager::FindFilePath,
                 &GameLuaManager::CacheFunction>();
    binder.Class<LuaHelper>("LuaHelper")
        .Methods<&LuaHelper::GetType, &LuaHelper::GetPanelManager, &LuaHelper::GetResManager,
                 &LuaHelper::GetNetManager, &LuaHelper::GetSoundManager, &LuaHelper::OnCallLuaFunc,
                 &LuaHelper::OnJsonCallFunc, &LuaHelper::HttpSK>();
    binder.Class<UIUtilListDataSource>("UIUtilListDataSource")
        .Methods<&UIUtilListDataSource::GetListDataType>()
        .TakesNil();
}
