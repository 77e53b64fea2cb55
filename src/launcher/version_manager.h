#pragma once
// The server zones, the one that the player chose, and the version of the installed resources. It also keeps
// small text files of the scripts in the player's data folder.

#include <optional>
#include <string>
#include <vector>

#include "core/singleton.h"
#include "engine/script/handles.h"
#include "launcher/build_info.h"

namespace Vosk::Model {

struct GameZone {
    static constexpr std::string_view defaultZoneName = "DefaultZoneName";
    static constexpr std::string_view defaultZoneTag = "DefaultZoneTag";
    int32_t id = 0;
    std::string name{defaultZoneName};
    std::string tag{defaultZoneTag};
    VoskBuildInfo version;  // of the zone's resources
    static void Describe(engine::TypeBuilder<GameZone>& type);
};

struct VoskGameZoneCfg {
    std::string fileSerfix;
    std::string resourceServerSite;  // where updates of resources come from
    std::vector<GameZone> zones;

    const std::vector<GameZone>& ProvideData() const { return zones; }
    std::string SerializeToString() const;
    static VoskGameZoneCfg SerializeFromString(const std::string& text);  // throws for a faulty text
    static void Describe(engine::TypeBuilder<VoskGameZoneCfg>& type);
};

// Holds a list of zones that comes with a scene.
class VoskZoneList : public engine::Component {
    TARN_TYPE(VoskZoneList, engine::Component, "Vosk.Model.VoskZoneList")
  public:
    static void Describe(engine::TypeBuilder<VoskZoneList>& type) { type.Fields<&VoskZoneList::cfg>(); }
    VoskGameZoneCfg cfg;
};

}  // namespace Vosk::Model

namespace Vosk::Manager {

class VersionManager : public VoskSingleton<VersionManager> {
    TARN_TYPE(VersionManager, VoskSingleton, "Vosk.Manager.VersionManager")
  public:
    static std::string GetFileUrl();  // of the zone list, from the setting "zoneListHost"
    void StartLoadList();             // ends with the scripts' ScriptsInterface.LuaFuncOnZoneLoad
    // func(table, zones, count); without a list there are none.
    void provideZones(const engine::script::Table& table, const engine::script::Function& func) const;
    bool EnterZone(const std::string& zoneName);
    const Model::GameZone* SelectedZone() const { return selectedZone ? &*selectedZone : nullptr; }

    void ReadCurrentVersion();  // throws when there is none
    void WriteCurrentVersion();
    std::string VersionInfo() const;  // "1.2"; empty while it isn't known
    // Whether the chosen zone has newer resources for this program. Another major version needs another
    // program.
    bool NeedUpdateResource() const;
    std::optional<std::string> UpdateResourceBaseUrl() const {  // none without a zone list
        return zonelist ? std::optional(zonelist->resourceServerSite) : std::nullopt;
    }
    std::string CurrentVersionName() const {
        return selectedZone ? selectedZone->version.BuildVersion() : "";
    }

    // Texts below the player's data folder. A missing one reads as empty.
    std::string ReadPlayerConfig() const { return ReadConfig("playconfig.lua"); }
    void WritePlayerConfig(const std::string& config) { WriteConfig("playconfig.lua", config); }
    std::string ReadConfig(const std::string& fileName) const;
    void WriteConfig(const std::string& fileName, const std::string& config);

    // Calls function(table, text, error).
    void DownloadTextWithUrl(const std::string& url, const engine::script::Table& table,
                             const engine::script::Function& callback);

  private:
    engine::Routine LoadList();
    engine::Routine DownLoad(std::string url, engine::script::Table table, engine::script::Function callback);

    std::optional<Model::VoskGameZoneCfg> zonelist;
    std::optional<Model::GameZone> selectedZone;
    std::optional<VoskBuildInfo> currentVersion;
};

}  // namespace Vosk::Manager
