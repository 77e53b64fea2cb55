#pragma once
// Fetches the bundles that a smaller install package lacks, one at a time, while the game runs: first what
// somebody waits for, then the lists "mustAddon.txt" and "priorityAddon.txt", then the rest. One that can't
// be had makes room for the others and is asked for again after a pause. Over a mobile network it waits until
// the player agrees. For a full package there is only what somebody asks for.

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/ordered_map.h"
#include "engine/scene/routine.h"
#include "resources/bundle_director.h"

namespace TarnGame::Launcher {

class LauncherUpdate;

class MiniPackageProgress {
  public:
    explicit MiniPackageProgress(LauncherUpdate* launcher);
    ~MiniPackageProgress();

    engine::Routine StartDownloadExPack();  // goes on for the rest of the run
    bool Prepare();  // reads what is to be fetched; anew when an update came while the game was running
    // Ahead of the others. `bundleName` is the name of the bundle's file.
    void AddUpdateAddonResource(std::string_view bundleName, InitResourceCallback successCall,
                                InitResourceCallback failCall);
    void PackageLevelUp();  // when nothing is left to fetch

  private:
    struct DownloadAddonInfo;
    using Queue = engine::OrderedMap<std::string, std::shared_ptr<DownloadAddonInfo>>;  // by file name

    bool ReadCatalogue();
    void RenewFirstAddons();
    void PrepareAllAddonInfo();
    void PrepareDownloadQueue(const std::string& fileName, Queue& queue);
    engine::Routine UpdateAddonResource();
    engine::Routine Fetch(std::shared_ptr<DownloadAddonInfo> addon);
    std::shared_ptr<DownloadAddonInfo> GetDownloadFile();
    static std::shared_ptr<DownloadAddonInfo> FindDue(const Queue& queue);
    std::shared_ptr<DownloadAddonInfo> GetMustOrPriorityAddonInfo(Queue& queue);
    void DownloadSuccess(DownloadAddonInfo& addon);
    void DownloadFail(std::shared_ptr<DownloadAddonInfo> addon);
    bool LuaIsAllowDownload();
    void RecordFetched(const std::string& fileName);

    LauncherUpdate* m_launcherUpdate;  // owns it
    Queue m_firstDownloadAddon, m_normalAddons, m_mustAddons, m_priorityAddons;
    std::set<std::string, std::less<>> m_downloadFile;  // names of what was fetched, in this run or before
    bool m_allowDownload = false;                       // once true it stays
    std::optional<bool> loggedAnswer_;                  // of the scripts, whether it may
    std::unique_ptr<BundleFileGroup> m_udpBundleFile;
};

}  // namespace TarnGame::Launcher
