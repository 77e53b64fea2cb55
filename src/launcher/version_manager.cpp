/*
 * Loads the list of server zones over the web, remembers the zone that the player enters and
 * compares its version with that of the installed resources. The list arrives in a routine, which
 * puts it into `zonelist` and then tells the scripts. EnterZone copies a zone from there into
 * `selectedZone`, while ReadCurrentVersion fills `currentVersion` from the data folder;
 * NeedUpdateResource answers false until both are known. The scripts' text files and downloads
 * pass through without touching this state.
 */
#include "launcher/version_manager.h"

#include <algorithm>

#include "core/game_const.h"
#include "engine/application.h"
#include "engine/base/file.h"
#include "engine/base/settings.h"
#include "engine/reflect/json.h"
#include "engine/web/http.h"
#include "facade/facade.h"
#include "launcher/util.h"
#include "script/lua_manager.h"
#include "script/ui_util_list_data_source.h"

namespace Vosk::Model {

void GameZone::Describe(engine::TypeBuilder<GameZone>& type) {
    type.Name("Vosk.Model.GameZone")
        .Fields<&GameZone::id, &GameZone::name, &GameZone::tag, &GameZone::version>();
}

void VoskGameZoneCfg::Describe(engine::TypeBuilder<VoskGameZoneCfg>& type) {
    using T = VoskGameZoneCfg;
    type.Name("Vosk.Model.VoskGameZoneCfg").Fields<&T::fileSerfix, &T::resourceServerSite, &T::zones>();
}

std::string VoskGameZoneCfg::SerializeToString() const {
    return engine::ToJson(*this);
}

VoskGameZoneCfg VoskGameZoneCfg::SerializeFromString(const std::string& text) {
    VoskGameZoneCfg list;
    std::string error;
    if (!engine::FromJson(text, list, error)) throw std::runtime_error("The zone list is faulty: " + error);
    return list;
}

}  // namespace Vosk::Model

namespace Vosk::Manager {

namespace {

std::string VersionPath() {
    return Velder::Util::DataPath() + std::string(GameConst::versionFileName);
}

// "a.lua" and "/a.lua" give the same path. It lies directly in the persistent folder, whereas the
// version file lies in the application's own folder below that.
std::string ConfigPath(const std::string& fileName) {
    const bool hasSlash = fileName.starts_with('/');
    return engine::Application::PersistentDataPath() + (hasSlash ? "" : "/") + fileName;
}

}  // namespace

std::string VersionManager::GetFileUrl() {
    return engine::Format("http://{0}:8050/Vireo.txt", engine::Settings::Text("zoneListHost", "127.0.0.1"));
}

void VersionManager::StartLoadList() {
    StartRoutine(LoadList());
}

engine::Routine VersionManager::LoadList() {
    const engine::WebRequest request =
        co_await engine::WebRequest::Get(GetFileUrl(), engine::WebRequest::shortText);
    Model::VoskGameZoneCfg list;
    std::string error = request.Error();
    // The text is parsed only if the request brought no error. It goes into a local list first, so
    // a failure leaves an earlier `zonelist` as it was.
    if (error.empty() && engine::FromJson(request.Text(), list, error)) {
        zonelist = std::move(list);
    } else {
        engine::LogError("The zone list can't be read: {0}", error);
    }
    // This call comes after a failure too, so the scripts may then find no zones or those of an
    // earlier load.
    TarnGame::LuaManager::CallMethod("ScriptsInterface", "LuaFuncOnZoneLoad");
}

void VersionManager::provideZones(const engine::script::Table& table,
                                  const engine::script::Function& func) const {
    UIUtilListDataSource::GetListData(zonelist.value_or(Model::VoskGameZoneCfg()), table, func);
}

bool VersionManager::EnterZone(const std::string& zoneName) {
    if (!zonelist) return false;
    const auto zone =
        std::find_if(zonelist->zones.begin(), zonelist->zones.end(),
                     [&](const Model::GameZone& candidate) { return candidate.name == zoneName; });
    // An unknown name keeps the earlier choice and sends no command. Of several zones with the
    // same name the first is taken.
    if (zone == zonelist->zones.end()) return false;
    // A copy, so the choice survives a later load that replaces the list. It is set before the
    // command goes out, so that receivers already see the new zone.
    selectedZone = *zone;
    AppFacade::Instance()->SendMessageCommand("GameZoneSelected");
    return true;
}

void VersionManager::ReadCurrentVersion() {
    VoskBuildInfo version;
    std::string error;
    if (!engine::FromJson(Velder::Util::GetFileText(VersionPath()), version, error)) {
        throw std::runtime_error(engine::Format("{0}: {1}", VersionPath(), error));
    }
    // Reached only after a complete read; an exception above leaves the former version in place.
    currentVersion = version;
}

void VersionManager::WriteCurrentVersion() {
    if (currentVersion) engine::ReplaceFile(VersionPath(), engine::ToJson(*currentVersion));
}

std::string VersionManager::VersionInfo() const {
    return currentVersion ? currentVersion->BuildVersion() : "";
}

bool VersionManager::NeedUpdateResource() const {
    // A minor version that differs in either direction counts. With 1.2 installed, a zone of 1.3
    // gives true, while 1.2 and 2.3 give false.
    return selectedZone && currentVersion &&
           selectedZone->version.majorVersion == currentVersion->majorVersion &&
           selectedZone->version.minorVersion != currentVersion->minorVersion;
}

std::string VersionManager::ReadConfig(const std::string& fileName) const {
    return engine::ReadFile(ConfigPath(fileName)).value_or("");
}

void VersionManager::WriteConfig(const std::string& fileName, const std::string& config) {
    engine::ReplaceFile(ConfigPath(fileName), config);
}

void VersionManager::DownloadTextWithUrl(const std::string& url, const engine::script::Table& table,
                                         const engine::script::Function& callback) {
    StartRoutine(DownLoad(url, table, callback));
}

engine::Routine VersionManager::DownLoad(std::string url, engine::script::Table table,
                                         engine::script::Function callback) {
    // The routine goes on after DownloadTextWithUrl has returned, which is why it takes its
    // parameters by value and not by reference.
    const engine::WebRequest request = co_await engine::WebRequest::Get(url);
    if (table && callback) callback.Call(table, std::string(request.Text()), request.Error());
}

}  // namespace Vosk::Manager
