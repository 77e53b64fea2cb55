/*
 * Turns requests for assets into opened bundles and hands the assets over. A request finds the
 * asset's bundle, queues its dependencies ahead of it, and links the asset to each bundle in both
 * directions. Asynchronous requests wait in the priority queue for LoadingRoutine, which Init
 * starts once the director is set up; immediate ones go to loadingTaskImm and are worked off
 * within the call. Releasing an asset removes its links, and a bundle left without holders is
 * marked unused, to be unloaded when the priority queue is empty unless a new query claims it
 * first.
 */
#include "resources/vosk_bundle_center.h"

#include <algorithm>

#include "core/game_const.h"
#include "core/log.h"
#include "engine/application.h"
#include "engine/asset/asset_bundle.h"
#include "engine/base/clock.h"
#include "engine/base/frame_budget.h"
#include "engine/base/time.h"

namespace {

// Queries and releases both pass this as forceMD5, so that a release arrives at the same bundle
// name as the query did.
bool IsAndroid() {
    return engine::Application::GetPlatform() == engine::Platform::Android;
}

constexpr double frameBudget = 0.025;  // seconds of a frame that may have passed before loading pauses

// The time counts from the start of the frame, not of the loading, so a frame that is already 25
// ms old gets one more load and then a pause.
bool IsOverBudget() {
    return engine::SecondsInFrame() >= frameBudget;
}

constexpr double milliseconds = 1000;

}  // namespace

// --- Waiting loads

bool voskLoadingPriorityTask::TaskQueue::DequeueTask(std::string& output) {
    output.clear();
    if (loadingTask.empty()) return false;
    output = std::move(loadingTask.front());
    loadingTask.pop_front();
    return true;
}

bool voskLoadingPriorityTask::DequeueTask(std::string& output) {
    // The search starts again from the highest priority for each load, so a new urgent one
    // overtakes whatever waits below it. Emptied queues stay in the list and are passed over.
    for (TaskQueue& queue : tasks) {
        if (queue.DequeueTask(output)) return true;
    }
    output.clear();
    return false;
}

int voskLoadingPriorityTask::TaskCount() const {
    int count = 0;
    for (const TaskQueue& queue : tasks) count += queue.TaskCount();
    return count;
}

voskLoadingPriorityTask::TaskQueue& voskLoadingPriorityTask::QueryQuque(int priority) {
    TaskQueue* known = FindQueue(priority);
    return known ? *known : AddQueue(priority);
}

voskLoadingPriorityTask::TaskQueue* voskLoadingPriorityTask::FindQueue(int priority) {
    for (TaskQueue& queue : tasks) {
        if (queue.Priority() == priority) return &queue;
    }
    return nullptr;
}

voskLoadingPriorityTask::TaskQueue& voskLoadingPriorityTask::AddQueue(int priority) {
    // The new queue goes before the first one of lower priority: with queues 5 and 1, priority 3
    // lands between them, and priority 0 goes to the end. DequeueTask relies on this order.
    // Inserting into a deque invalidates references to its other queues, so the returned reference
    // is for use at once, as AddTask does.
    const auto lower = std::find_if(tasks.begin(), tasks.end(),
                                    [=](const auto& queue) { return queue.Priority() < priority; });
    return *tasks.emplace(lower, priority);
}

// --- Set-up

void VoskBundleCenter::Created() {
    onBundleStep.Add(this, &VoskBundleCenter::DispatchBundlerWatcherEvent);
    onAssetDelivered.Add(this, &VoskBundleCenter::AddToOnLoadCostQueue);
}

engine::Routine VoskBundleCenter::Init() {
    // Cleared before the director's routines start, because their callbacks are what sets them
    // again.
    initFinished = initCheckFinished = false;
    engine::Log("VoskBundleCenter _Init");
    progress = 0;
    const auto succeeded = [this](const std::string&) {
        engine::LogWarning("initResources 成功");
        progress = 1;
        initFinished = true;
        engine::LogWarning("director.initResources 成功");
    };
    const auto failed = [](const std::string&) {
        engine::LogError("initResources 失敗");
        LogMgr::ErrorParam(LogMgr::Resource, "director.initResources 本地初始化失败");
        engine::LogError("director.initResources 本地初始化失败");
    };
    StartRoutine(director.initResources(InitResourceCallback(succeeded), InitResourceCallback(failed)));
    // Without the list of add-ons every bundle counts as installed, so its absence doesn't hold up the start.
    const auto checked = [this](const std::string& error) {
        if (!error.empty())
            LogMgr::ErrorParam(LogMgr::Resource, "{0}: {1}", GameConst::bundleFileGroupName, error);
        initCheckFinished = true;
    };
    // The same callback serves for success and failure, and an empty text is how it tells that
    // nothing went wrong.
    StartRoutine(director.initCheckBundleGroup(InitResourceCallback(checked), InitResourceCallback(checked)));
    co_await engine::NextFrame();
    while (!initFinished || !initCheckFinished) co_await engine::NextFrame();
    // Loading begins only after both halves of the set-up, so asynchronous requests made earlier
    // stay in the queue until then.
    StartRoutine(LoadingRoutine());
}

// --- Names

std::string VoskBundleCenter::BundleNameOf(bool forceMD5, std::string_view path) {
    bool isShader = false;
    return MappingAssetToBundle(forceMD5, path, isShader);
}

std::string VoskBundleCenter::MakeBundleWithMD5(std::string_view bundleName) {
    return director.IsFileAvailable(bundleName) ? director.MakeFileNameWithMD5(bundleName) : std::string();
}

std::string VoskBundleCenter::MappingAssetToBundleWithMD5(bool forceMD5, std::string_view assetName) {
    return MakeBundleWithMD5(BundleNameOf(forceMD5, assetName));
}

std::string VoskBundleCenter::ForceMappingAssetToBundleWithMD5(bool forceMD5, std::string_view assetName) {
    return director.MakeFileNameWithMD5(BundleNameOf(forceMD5, assetName));
}

bool VoskBundleCenter::IsFileAvailable(bool forceMD5, std::string_view path) {
    return director.IsFileAvailable(BundleNameOf(forceMD5, path));
}

// The second test keeps the answer true for a recorded add-on even when its file is available.
bool VoskBundleCenter::IsAddonPackage(std::string_view bundleName) {
    return !director.IsFileAvailable(bundleName) || director.IsDownAddonPackages(bundleName);
}

bool VoskBundleCenter::IsAddonPackage(bool forceMD5, std::string_view path) {
    return IsAddonPackage(BundleNameOf(forceMD5, path));
}

void VoskBundleCenter::AddInAddonPackage(bool forceMD5, std::string_view path) {
    director.AddDownAddonPackages(BundleNameOf(forceMD5, path));
}

// --- Queries

std::string VoskBundleCenter::QueryBundleForAsset(std::string_view assetName, bool async, int priority) {
    const std::string bundle = MappingAssetToBundleWithMD5(IsAndroid(), assetName);
    LogMgr::LogParam(LogMgr::Resource, "QueryBundleForAsset asset={0} , bundle={1}", assetName, bundle);
    NameSet visited;
    QueryBundle(bundle, assetName, visited, async, priority);
    // The asset is registered with its own bundle only, since dependencies have to be open but
    // aren't read for it. If bundle B depends on C, both are queued and linked to the asset, yet
    // just B gets it to read. Registering after queueing is in time, as the loading routine shares
    // this thread and can't run in between.
    RegToLoadMap(bundle, assetName);
    return bundle;
}

// What a bundle depends on comes before it in the queue.
void VoskBundleCenter::QueryBundle(const std::string& bundleName, std::string_view assetName, NameSet& inTask,
                                   bool async, int priority) {
    // Marked before going deeper, so that a circle of dependencies ends and a shared one is queued
    // once. If A needs B and C, and both need D, the order is D, B, C, A.
    inTask.insert(bundleName);
    for (const std::string& dependency :
         director.GetDirectDependencies(bundleName).value_or(std::vector<std::string>())) {
        if (!inTask.contains(dependency)) QueryBundle(dependency, assetName, inTask, async, priority);
    }
    // An existing record is kept, and with it the bundle it may already have open.
    bundleMap.try_emplace(bundleName, bundleName);
    LinkAssetToBundle(assetName, bundleName);
    ActivateBundle(bundleName, async, priority);
}

// A bundle that is already open is queued again too; LoadBundle then finds it open and leaves it
// as it is.
void VoskBundleCenter::ActivateBundle(const std::string& bundleName, bool async, int priority) {
    LogMgr::LogParam(LogMgr::Resource, "ActivateBundle {0}", bundleName);
    if (async) {
        sortedLoadingTask.AddTask(bundleName, priority);
    } else {
        loadingTaskImm.push_back(bundleName);
    }
    // The bundle may have lost its last holder a moment ago; without this the next unloading would
    // close it under its new one.
    RemoveFromUnused(bundleName);
}

void VoskBundleCenter::RegToLoadMap(const std::string& bundleName, std::string_view assetName) {
    // The names form a set, so an asset asked for twice before its bundle is read is delivered
    // once.
    bundleToLoadMap[bundleName].emplace(assetName);
}

void VoskBundleCenter::UnRegToLoadMap(std::string_view bundleName, std::string_view assetName) {
    const auto waiting = bundleToLoadMap.find(bundleName);
    if (waiting == bundleToLoadMap.end()) return;
    if (const auto asset = waiting->second.find(assetName); asset != waiting->second.end())
        waiting->second.erase(asset);
}

void VoskBundleCenter::LinkAssetToBundle(std::string_view assetName, const std::string& bundleName) {
    // Both maps have to change together: UnlinkAssetFromBundles walks this one and logs an error
    // when the other lacks the asset.
    assetToBundleMap[std::string(assetName)].insert(bundleName);
    bundleToAssetMap[bundleName].emplace(assetName);
}

void VoskBundleCenter::QueryImmediateAsset(std::string_view assetName) {
    const std::string own = QueryBundleForAsset(assetName, false, 0);
    while (!loadingTaskImm.empty()) {
        const std::string next = std::move(loadingTaskImm.front());
        // Taken out before loading and before the callback, so that a callback with an immediate
        // request of its own finds the queue in order.
        loadingTaskImm.pop_front();
        const Bundle* bundle = LoadBundle(next);
        // Dependencies were queued first, so by the time the asset's own bundle comes up they have
        // been through LoadBundle.
        if (next != own) continue;
        // Withdrawn here, or the loading routine would read the asset once more if the same bundle
        // also waits there.
        UnRegToLoadMap(own, assetName);
        const std::shared_ptr<engine::Asset> asset = LoadAssetFromBundle(assetName, bundle);
        engine::CallGuarded(assetName, [&] { LoadAssetImmediateSuccess(std::string(assetName), asset); });
    }
}

// Also works while the bundle is still queued: it is then opened without reading this asset, and
// unloaded later if nothing else holds it.
void VoskBundleCenter::ReleaseAsset(std::string_view assetName) {
    UnRegToLoadMap(MappingAssetToBundleWithMD5(IsAndroid(), assetName), assetName);
    UnlinkAssetFromBundles(assetName);
}

void VoskBundleCenter::UnlinkAssetFromBundles(std::string_view assetName) {
    const auto held = assetToBundleMap.find(assetName);
    if (held == assetToBundleMap.end()) return;
    for (const std::string& bundleName : held->second) {
        NameSet& holders = bundleToAssetMap[bundleName];
        const auto holder = holders.find(assetName);
        if (holder == holders.end()) {
            LogMgr::ErrorParam(LogMgr::Resource, "Bundle {0} not contain {1}", bundleName, assetName);
        } else {
            holders.erase(holder);
        }
        // Only marked here. A bundle that two assets hold gets this far with the release of the
        // second.
        if (holders.empty()) AddToUnused(bundleName);
    }
    // Emptied after the loop that walks it. A second release of the same asset then finds no links
    // to undo.
    held->second.clear();
}

// --- Loading

Bundle* VoskBundleCenter::LoadBundle(const std::string& bundleName) {
    LogMgr::LogParam(LogMgr::Resource, "loading task begin:{0}", bundleName);
    const auto known = bundleMap.find(bundleName);
    if (known == bundleMap.end()) {
        LogMgr::ErrorParam(LogMgr::Resource, "no bundle found for {0}", bundleName);
        return nullptr;
    }
    Bundle& record = known->second;
    const bool usesFiles = GameConst::LoadFromFile(bundleName);
    if (record.AB()) {
        LogMgr::LogParam(LogMgr::Resource, "bundle already loaded:{0}", bundleName);
    } else if (!usesFiles) {
        record.AssignAB(director.GetInstantBundle(record.name));
        // Shaders are read at once, so that their first use doesn't stall.
        if (record.AB() && director.IsShaderBundle(record.name)) record.AB()->LoadAll();
    }
    // A record can be returned without an open bundle when its kind is loaded from files, so
    // callers still have to check AB().
    if (usesFiles || record.AB()) return &record;
    LogMgr::ErrorParam(LogMgr::Resource, "bundle not exist:{0} and full name: {1}", bundleName, record.name);
    // The waiting assets are only listed, not removed: the loading routine goes on to deliver an
    // empty pointer for each, which is how those who asked hear of the failure.
    if (const auto waiting = bundleToLoadMap.find(bundleName); waiting != bundleToLoadMap.end()) {
        for (const std::string& asset : waiting->second) {
            LogMgr::ErrorParam(LogMgr::Resource, "bundle {0} queried by {1}", bundleName, asset);
        }
    }
    return nullptr;
}

bool VoskBundleCenter::IsSceneAsset(std::string_view assetName) {
    return assetName.ends_with(GameConst::sceneFileExt);
}

std::shared_ptr<engine::Asset> VoskBundleCenter::LoadAssetFromBundle(std::string_view assetName,
                                                                     const Bundle* bundle) const {
    // Scenes are opened by the level loader, from the open bundle.
    if (IsSceneAsset(assetName) || !bundle || !bundle->AB()) return nullptr;
    return bundle->AB()->Load(assetName);
}

bool VoskBundleCenter::IsSceneOpen(std::string_view assetName) const {
    const auto held = assetToBundleMap.find(assetName);
    if (held == assetToBundleMap.end()) return false;
    // The links include dependencies, which don't have the scene themselves, hence the question to
    // each open bundle. After a release the links are gone and the answer is false.
    return std::any_of(held->second.begin(), held->second.end(), [&](const std::string& bundleName) {
        const auto known = bundleMap.find(bundleName);
        return known != bundleMap.end() && known->second.AB() && known->second.AB()->Contains(assetName);
    });
}

void VoskBundleCenter::UnloadUnusedBundles() {
    // Only the bundle is unloaded. Its record stays in bundleMap, where a later query finds it, so
    // TotalBundleNumber doesn't fall.
    for (const std::string& bundleName : unusedBundleSet) {
        if (const auto known = bundleMap.find(bundleName); known != bundleMap.end()) {
            known->second.UnloadBundle();
        } else {
            LogMgr::ErrorParam(LogMgr::Resource, "bundle not found when recycling {0}", bundleName);
        }
    }
    unusedBundleSet.clear();
}

engine::Routine VoskBundleCenter::LoadingRoutine() {
    co_await engine::NextFrame();
    for (;;) {
        std::string bundleName;
        if (!sortedLoadingTask.DequeueTask(bundleName)) {
            // Unloading waits until nothing is left to load. It empties the set, so the round
            // after it takes the first branch and gives up the frame; without that wait an idle
            // loop would never return control.
            if (unusedBundleSet.empty()) {
                co_await engine::NextFrame();
            } else {
                UnloadUnusedBundles();
            }
            continue;
        }
        const engine::Stopwatch opening;
        LoadBundle(bundleName);
        AddToLoadBundleCostQueue(bundleName, opening.Seconds() * milliseconds);
        if (IsOverBudget()) co_await engine::NextFrame();
        // No entry means that the bundle was opened just as a dependency, so there is a step to
        // report but nothing to read.
        if (!bundleToLoadMap.contains(bundleName)) {
            onBundleStep(RemainingTaskCount(), bundleName);
            continue;
        }
        // Assets asked for meanwhile form a new entry, which the next round finds.
        for (auto waiting = bundleToLoadMap.extract(bundleName); waiting;
             waiting = bundleToLoadMap.extract(bundleName)) {
            // The entry has been taken out of the map, so callbacks and other code running during
            // a pause can add or withdraw requests without disturbing this loop.
            for (const std::string& asset : waiting.mapped()) {
                const auto record = bundleMap.find(bundleName);
                const engine::Stopwatch reading;
                const std::shared_ptr<engine::Asset> loaded =
                    LoadAssetFromBundle(asset, record != bundleMap.end() ? &record->second : nullptr);
                AddToLoadAssetCostQueue(asset, reading.Seconds() * milliseconds);
                // Checked after reading and again after the callback, as either can use up the
                // frame. The asset stays alive across this pause through its shared pointer.
                if (IsOverBudget()) co_await engine::NextFrame();
                // The bundle has already left the queue, so the count doesn't include it, even
                // while more of its assets follow.
                onBundleStep(RemainingTaskCount(), bundleName);
                engine::CallGuarded(asset, [&] { LoadAssetSuccess(asset, loaded); });
                if (IsOverBudget()) co_await engine::NextFrame();
            }
            LogMgr::LogParam(LogMgr::Resource, "bundle to load finish:{0}", bundleName);
        }
    }
}

int VoskBundleCenter::CountDirectDependencies(const std::string& bundleName) const {
    const auto dependencies = director.GetDirectDependencies(bundleName);
    return dependencies ? static_cast<int>(dependencies->size()) : 0;
}

// Closed bundles keep their records, so this can be lower than TotalBundleNumber: ten records with
// three open give 3.
int VoskBundleCenter::ActiveBundleNumber() const {
    return static_cast<int>(std::count_if(bundleMap.begin(), bundleMap.end(),
                                          [](const auto& entry) { return entry.second.AB() != nullptr; }));
}
