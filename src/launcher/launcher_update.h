#pragma once
// The first component of the program. It reads the configuration, asks which version is out, fetches and
// installs what has changed, and hands over to GameStart on its own scene object; from then on it shows how
// far start-up is, until the log-in scene is there. It lives as long as the program. Content without a
// "config.json" is played as it is.
//
// What has been fetched is checked before it gets its name in the update folder, and the configuration, which
// carries the version, comes last: whatever ends an update, the next start goes on with it.

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/callback.h"
#include "engine/scene/component.h"
#include "launcher/download_pass.h"
#include "launcher/download_states.h"
#include "launcher/file_list.h"
#include "launcher/launcher_records.h"
#include "launcher/update_folder.h"

namespace engine {
class Canvas;
class Image;
class Text;
}  // namespace engine

namespace TarnGame {
class SliderShow;
}

namespace TarnGame::Launcher {

class MiniPackageProgress;

class LauncherUpdate : public engine::Component, public DownloadStates {
    TARN_TYPE(LauncherUpdate, engine::Component, "TarnGame.Launcher.LauncherUpdate")
  public:
    static void Describe(engine::TypeBuilder<LauncherUpdate>& type);

    LauncherUpdate();
    ~LauncherUpdate() override;
    static LauncherUpdate* GetInstance() { return m_instance.Get(); }
    static bool IsMainThread();  // any thread

    // From the device's own side
    void SDKInitOk(const std::string& typ);  // "debug", empty, or the publisher's configuration
    void PermissionResult(const std::string& msg);
    void onRequestPermissionsResult(const std::string& per);
    void JavaLog(const std::string&) {}

    void CheckUpdate();  // begins again at the check for a new version

    // Packages that lack some bundles. The rest is fetched while the game runs.
    bool AddonIsComplete() const { return assetSyncState == 0; }
    void PackageLevelDown();  // notes that bundles are missing
    void PackageLevelUp();    // that none is
    void UpdateAssetSyncState();
    bool isNeedAddonPrompt() const;  // the player should agree to download over a mobile network
    bool IsMiniState() const { return m_updConfig && m_updConfig->miniState != 0; }
    // Fetches an add-on bundle ahead of the others. One of the two is called, with a text for the log.
    using AddonAnswer = engine::Callback<void(const std::string&)>;
    void AddUpdateAddonResource(std::string_view bundleName, AddonAnswer successCall, AddonAnswer failCall);

    // A download pass fetches the files of the list and installs them together.
    void AddDownloadFile(const std::string& url, int size, const std::string& md5);
    void StartDownload(int wait);  // in milliseconds from now
    void StartUnCompress();
    void DeleteFile(const std::string& fileName);

    // Set in the launcher's scene
    engine::Ref<engine::SceneObject> progressBar;  // its child "ProgressImg" is the bar
    engine::Ref<engine::Text> infoText, versionText;
    engine::Ref<engine::Image> normalPanelImage;
    engine::Ref<SliderShow> miniPackLoadingMovie;        // the scripts' business
    std::vector<std::string> permission, permissionDes;  // what to ask the player for, and in which words
    int32_t debug_gid = -100, debug_pid = -1;
    int32_t depth = 1000;  // of the launcher's camera

    GameConfig m_packageConfig;             // what came with the program
    std::optional<GameConfig> m_updConfig;  // what holds in the update folder
    std::string m_updDataPath;              // that folder, with a "/" at the end
    std::shared_ptr<BundleFileGroup> m_packageFilesList, m_updFilesList;
    SdkConfig sdkConfig;
    WhiteListConfig whiteList;
    PackFileData packFileData;
    std::string serverVersion;          // what the server offers to this player
    static inline std::string loginIp;  // the device's public address
    static inline int32_t mainThreadId = 0;

    engine::Ref<engine::Canvas> canvas;
    float progress = 0;       // of start-up, up to 1
    float loginProgress = 0;  // of the log-in scene; from whoever loads it, as the next
    bool loginSceneOk = false;
    float addonProgress = 0;
    bool isInitGame = false;                   // from the hand-over until the log-in
    bool IsArraign = false;                    // the scripts' note that this package is under review
    bool isWhite = true;                       // the player gets the next version before the others
    bool isVersionUpdate = false;              // an update of the same major and minor version has begun
    bool onSdkInit = false;                    // the device's side hasn't answered yet
    int32_t assetSyncState = 0;                // 1 while add-on bundles are missing
    int32_t check_permission = 0;              // 0: no answer yet, 1: granted
    std::string wait_permission;               // what the player is being asked for
    std::string abUrl;                         // where that version's files are
    int64_t downAllSize = 0, downNowSize = 0;  // of the add-ons, in bytes
    float progressUpdateAddon = 0;             // of the file that is being fetched, in percent
    int32_t sizeUpdateAddon = 0;

    static std::optional<std::string> ReadPackagedFile(std::string_view name);

    void Created() override;
    void Started() override;
    void Update() override;
    void Destroyed() override;

  private:
    // The steps on the way to the game, each of which goes on to the next
    void LauncherUpdateStart();
    engine::Routine ReadSDKConfig(std::string typ);
    engine::Routine AskForPermissions();
    engine::Routine LoadPackageConfig();
    engine::Routine ConfigInit();
    engine::Routine CheckVersions();
    engine::Routine RequestVersionCheck();
    engine::Routine GameStart();

    void Go(engine::Routine step);  // in place of the one that runs
    engine::Routine Ask(std::string title, std::string text, std::string button);
    // Until `take` has accepted an answer. It throws when it can't.
    engine::Routine Fetch(std::function<std::string()> address, std::string failure,
                          std::function<void(std::string_view)> take);
    void TakeWhiteList(std::string_view text);
    void SetServerVersion(const std::string& version);
    void NoteDamage(const std::string& path) { folder_.NoteDamage(path); }

    // launcher_download.cpp
    engine::Routine FindChanges();
    engine::Routine DownloadFiles();
    engine::Routine FetchFileList();
    void ReadLocalFilesList();
    engine::Routine AskToDownloadAgain();
    void EndDownload();
    void UpdateDownload();

    // launcher_screen.cpp
    void PrepareScreen();
    void ShowInfo(std::string_view text);
    void SetBar(float share);
    void ShowDownload();
    void ShowStartUp();
    void ShowLogin();

    static inline engine::Ref<LauncherUpdate> m_instance;

    engine::RoutineHandle step_, addons_;
    UpdateFolder folder_;
    bool moveConfig = false;  // the folder was made in this run
    bool hasStartedGame_ = false;
    std::unique_ptr<MiniPackageProgress> m_miniPackageProgress;

    std::vector<ListedFile> fileList_;      // the newest that was fetched
    bool hasCompared_ = false;              // a list with what is there, in this run
    std::string installedVersion_;          // what the last pass was for
    std::vector<DownFileData> m_vfilelist;  // for the next pass
    std::unique_ptr<DownloadPass> pass_;
    std::shared_ptr<AsyncData> m_asyncData;  // the pass's
    bool isDownLoadUpdate = false;
    int hotupdateFailCount = 0;

    engine::Ref<engine::SceneObject> ProgressImg, ProgressRoot;
    float bar_ = 1;           // as the scene has it
    int showUpdateCount = 0;  // the shown percentage never goes back
    bool isLoginShown_ = false;
};

}  // namespace TarnGame::Launcher
