#pragma once
// Brings a list of add-on files, bundles with their catalogue, from the update server into the update folder while
// the game runs, for scripts. They give it the lines of the list and call RequestDownloadFiles. A lost connection
// is tried again every second; the scripts hear only of what no further try would mend.

#include <memory>
#include <string>
#include <vector>

#include "engine/scene/component.h"
#include "engine/script/handles.h"
#include "launcher/async_http_download.h"
#include "launcher/launcher_records.h"

class BundleFileGroup;

namespace TarnGame {

namespace Launcher {
class DownloadPass;
class LauncherUpdate;
}  // namespace Launcher

class AddonHttpDownload : public engine::Component, public DownloadStates {
    TARN_TYPE(AddonHttpDownload, engine::Component, "TarnGame.AddonHttpDownload")
  public:
    static void Describe(engine::TypeBuilder<AddonHttpDownload>& type);
    AddonHttpDownload();
    ~AddonHttpDownload() override;

    void Init() {}
    void SetFiles(std::vector<std::string> lines) { files = std::move(lines); }  // as in "files.txt"
    void RequestDownloadFiles();                                                 // what of them is missing
    void AddDownloadFile(const std::string& url, int size, const std::string& md5);
    void StartDownload();    // of what has been added
    bool StartUnCompress();  // everything arrives unpacked; false before it has

    // Nothing reads these; scripts set them on every kind of download.
    bool m_auto = true;
    std::string m_downUrl, m_downFileName, m_md5, m_downDir;
    int32_t m_downFileSize = 0;

    AsyncData m_asyncData;
    // Gets the JSON text of AsyncHttpDownload, and how much of all files is there, from 0 to 1.
    engine::script::Function m_luaCallback;
    std::string m_updDataPath;

    void Created() override;
    void Enabled() override;
    void Update() override;
    void Disabled() override;
    void Destroyed() override;

  private:
    std::string FolderPath() const;
    engine::Routine FindMissing();
    void StartPass(float waitSeconds);
    void TakeProgress();
    void Fail(int errorCode);
    void Report(std::string_view state);

    engine::Ref<Launcher::LauncherUpdate> launch;
    std::vector<std::string> files;
    std::vector<Launcher::DownFileData> m_vfilelist;
    std::unique_ptr<Launcher::DownloadPass> pass_;
    engine::RoutineHandle search_;
    bool isSearching_ = false;
    bool isDownLoadUpdate = false;
    int64_t allSize = 0;      // bytes
    float totalProgress = 0;  // never goes back
};

}  // namespace TarnGame
