/*
 * Puts together the folders and addresses under which the launcher finds its files, and wraps the
 * engine's digest, file and script services. Paths are built anew on each call from the
 * application's state, so nothing is remembered here. Where the engine answers a failed read with
 * an empty optional, these wrappers throw instead.
 */
#include "launcher/util.h"

#include <stdexcept>

#include "core/app_const.h"
#include "engine/application.h"
#include "engine/base/console.h"
#include "engine/base/crypto.h"
#include "engine/base/file.h"
#include "engine/base/format.h"
#include "engine/base/text.h"
#include "script/game_lua_manager.h"
#include "script/lua_manager.h"

using engine::Application;
using engine::Format;

namespace Velder {

std::string Util::DataPath() {
    return Format("{0}/{1}/", Application::PersistentDataPath(), engine::ToLower(AppConst::AppName));
}

std::string Util::UpdPath() {
    return Application::PersistentDataPath() + "/upd/";
}

std::string Util::AppContentPath() {
    // On an Android device the packaged files lie inside the archive, so this is a jar address and
    // not a path that the system's file functions could open.
    if (Application::GetPlatform() == engine::Platform::Android && Application::IsMobile()) {
        return Format("jar:file://{0}!/assets/", Application::PackagePath());
    }
    return Application::ContentPath() + "/";
}

std::string Util::GetRelativePath() {
    return "file://" + (Application::IsMobile() ? "/" + DataPath() : Application::ContentPath() + "/");
}

std::string Util::md5(std::string_view text) {
    return engine::Md5Hex(text);
}

std::string Util::md5file(const std::string& path) {
    const std::optional<std::string> digest = engine::Md5HexOfFile(path);
    if (!digest) throw std::runtime_error("md5file() fail, error:" + Format("{0} can't be read", path));
    return *digest;
}

std::string Util::GetFileText(const std::string& path) {
    std::optional<std::string> text = engine::ReadFile(path);
    if (!text) throw std::runtime_error(Format("{0} can't be read", path));
    return std::move(*text);
}

std::optional<engine::script::Arguments> Util::CallMethod(std::string_view module, std::string_view function,
                                                          const engine::script::Arguments& args) {
    // The error is logged on each call, also on one that succeeds; the call itself is still made.
    // Module "A" and function "B" run "A.B".
    engine::LogError("Velder Util Callmethod is out of date");
    GameLuaManager* scripts = Base::LuaManager();
    if (!scripts) return std::nullopt;
    return scripts->CallFunction(Format("{0}.{1}", module, function), args);
}

void Util::ClearMemory() {
    // Either script manager may be absent, so each is looked for before its collection starts.
    if (TarnGame::LuaManager::IsInstanceExist()) TarnGame::LuaManager::Instance()->LuaGC();
    if (GameLuaManager* scripts = Base::LuaManager()) scripts->LuaGC();
}

}  // namespace Velder
