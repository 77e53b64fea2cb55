#pragma once
// The bundle centre: a start-up module that sets up the bundle catalogues (its Director), names the bundle of
// an asset, and serves the asset centre's requests. For those it works out which bundles an asset needs,
// loads them by priority within a share of each frame, hands over the assets, and unloads bundles that no
// asset holds any more once nothing else is left to load. Most of the client loads through AssetFileLoader
// instead, which uses only the naming and the director. Main thread only.

#include <deque>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "core/i_module_initable.h"
#include "core/singleton.h"
#include "resources/bundle.h"
#include "resources/bundle_cost_watch.h"
#include "resources/bundle_director.h"
#include "resources/bundle_names.h"

// The loads that wait, by priority, and within one in their order.
class voskLoadingPriorityTask {
  public:
    class TaskQueue {
      public:
        explicit TaskQueue(int p) : priority(p) {}
        void AddTask(std::string_view assetPath) { loadingTask.emplace_back(assetPath); }
        bool DequeueTask(std::string& output);
        int TaskCount() const { return static_cast<int>(loadingTask.size()); }
        int Priority() const { return priority; }

      private:
        int priority;
        std::deque<std::string> loadingTask;
    };

    void AddTask(std::string_view assetPath, int priority) { QueryQuque(priority).AddTask(assetPath); }
    bool DequeueTask(std::string& output);  // false, and an empty text, when nothing waits
    int TaskCount() const;

  private:
    TaskQueue& QueryQuque(int priority);
    TaskQueue* FindQueue(int priority);
    TaskQueue& AddQueue(int priority);

    std::deque<TaskQueue> tasks;  // highest priority first
};

class VoskBundleCenter : public VoskSingleton<VoskBundleCenter>,
                         public IModuleInitable,
                         public BundleNames,
                         public BundleCostWatch {
    TARN_TYPE(VoskBundleCenter, VoskSingleton, "VoskBundleCenter")
  public:
    // Whoever asks for assets hears of each that was loaded, or of none in its place when that failed.
    using AssetLoaded = engine::Callback<void(const std::string&, const std::shared_ptr<engine::Asset>&)>;
    AssetLoaded LoadAssetSuccess, LoadAssetImmediateSuccess;
    // After each step of the loading routine: how many bundles still wait, and which one it was.
    engine::Event<int, const std::string&> onBundleStep;
    // From whoever asks for assets: which one it has passed on, how many milliseconds that took, and to how
    // many.
    engine::Event<const std::string&, double, int> onAssetDelivered;

    void Created() override;
    void Update() override { DispatchPeekCostWaringEvent(); }
    engine::Routine Init() override;
    double InitProgress() const override { return progress; }
    BundleDirector& Director() { return director; }

    // From an asset's path to the file of its bundle; empty for an add-on that isn't on the device yet.
    std::string MappingAssetToBundleWithMD5(bool forceMD5, std::string_view assetName);
    std::string MakeBundleWithMD5(std::string_view bundleName);
    std::string ForceMappingAssetToBundleWithMD5(bool forceMD5,
                                                 std::string_view assetName);  // available or not
    bool IsFileAvailable(bool forceMD5, std::string_view path);
    bool IsFileAvailable(std::string_view bundleName) { return director.IsFileAvailable(bundleName); }
    bool IsAddonPackage(bool forceMD5, std::string_view path);
    bool IsAddonPackage(std::string_view bundleName);
    void AddInAddonPackage(bool forceMD5, std::string_view path);
    void AddInAddonPackage(std::string_view bundleName) { director.AddDownAddonPackages(bundleName); }
    static std::string BundleNameOf(bool forceMD5, std::string_view path);

    // The asset centre's side. Queries answer the file name of the asset's bundle.
    std::string QueryBundleForAsset(std::string_view assetName, bool async, int priority);
    void QueryImmediateAsset(std::string_view assetName);
    void ReleaseAsset(std::string_view assetName);
    bool IsSceneOpen(std::string_view assetName) const;  // so that the level loader finds it

    void UpdateResources(std::string_view resourceBaseUrl, std::string_view version,
                         InitResourceCallback successCall, InitResourceCallback failCall) {
        director.UpdateResources(resourceBaseUrl, version, std::move(successCall), std::move(failCall));
    }

    int ActiveBundleNumber() const;
    int TotalBundleNumber() const { return static_cast<int>(bundleMap.size()); }
    int RemainingTaskCount() const { return sortedLoadingTask.TaskCount(); }

  private:
    using NameSet = std::set<std::string, std::less<>>;
    template <class V>
    using ByName = std::map<std::string, V, std::less<>>;

    void QueryBundle(const std::string& bundleName, std::string_view assetName, NameSet& inTask, bool async,
                     int priority);
    void RegToLoadMap(const std::string& bundleName, std::string_view assetName);
    void UnRegToLoadMap(std::string_view bundleName, std::string_view assetName);
    void LinkAssetToBundle(std::string_view assetName, const std::string& bundleName);
    void UnlinkAssetFromBundles(std::string_view assetName);
    void AddToUnused(const std::string& bundleName) { unusedBundleSet.insert(bundleName); }
    void RemoveFromUnused(const std::string& bundleName) { unusedBundleSet.erase(bundleName); }
    void ActivateBundle(const std::string& bundleName, bool async, int priority);
    Bundle* LoadBundle(const std::string& bundleName);
    std::shared_ptr<engine::Asset> LoadAssetFromBundle(std::string_view assetName,
                                                       const Bundle* bundle) const;
    static bool IsSceneAsset(std::string_view assetName);
    void UnloadUnusedBundles();
    int CountDirectDependencies(const std::string& bundleName) const override;
    engine::Routine LoadingRoutine();

    BundleDirector director;
    bool initFinished = false, initCheckFinished = false;
    double progress = 0;
    ByName<NameSet> bundleToLoadMap;   // bundle -> assets to be read once it is open
    ByName<NameSet> assetToBundleMap;  // asset -> bundles it holds
    ByName<NameSet> bundleToAssetMap;  // bundle -> assets that hold it
    ByName<Bundle> bundleMap;
    NameSet unusedBundleSet;
    std::deque<std::string> loadingTaskImm;
    voskLoadingPriorityTask sortedLoadingTask;
};
