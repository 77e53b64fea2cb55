/*
 * Turns a project path into a loaded asset, either from the resource folder or from bundles, as
 * the configuration says. On the bundle way LoadFromBundle completes the path, FindBundle names
 * the file and fetches it if need be, the dependencies and then the bundle are opened, TakeAsset
 * takes the asset out, and FinishWatched reports the costs and finishes the loader. The bundle
 * loaders are kept in bundleLoader_ and depBundleLoaders_ for as long as the asset is in use, and
 * GiveBackBundles releases them.
 */
#include "resources/loaders/asset_file_loader.h"

#include "core/engine_configs.h"
#include "core/game_const.h"
#include "core/log.h"
#include "core/upper_rooms.h"
#include "engine/application.h"
#include "engine/asset/resource_folder.h"
#include "engine/base/clock.h"
#include "engine/base/path_text.h"
#include "engine/base/text.h"
#include "engine/base/time.h"
#include "engine/gfx/renderer.h"
#include "resources/loaders/log.h"
#include "resources/loaders/resource_module.h"
#include "resources/vosk_bundle_center.h"

namespace Corvel {

namespace {

constexpr std::string_view projectFolder = "Assets/", defaultFolder = "Assets/BundleResources/";

// Goes into each catalogue look-up by asset path in these functions, so that IsKnown and
// FindBundle ask for the same form of the name.
bool UsesMd5Names() {
    return engine::Application::IsMobile() && engine::Application::GetPlatform() == engine::Platform::Android;
}

}  // namespace

std::shared_ptr<AssetFileLoader> AssetFileLoader::Load(std::string_view path,
                                                       AssetFileBridgeDelegate callback,
                                                       LoaderMode loaderMode, AssetType type) {
    return AutoNew<AssetFileLoader>(path, std::move(callback), false, {.mode = loaderMode, .type = type});
}

bool AssetFileLoader::IsEditorLoadAsset(std::string_view path) {
    return engine::Application::IsEditor() && GameConst::LoadFromFile(path);
}

void AssetFileLoader::RefreshMaterialsShaders(engine::Renderer& renderer) {
    for (const std::shared_ptr<engine::Material>& material : renderer.SharedMaterials()) {
        // Empty slots and materials without a shader are skipped, since the name is read through
        // both.
        if (material && material->GetShader())
            material->SetShader(engine::Shader::Find(material->GetShader()->name));
    }
}

void AssetFileLoader::Init(const std::string& url, const LoaderArgs& args) {
    AbstractResourceLoader::Init(url, args);
    ZResourceModule::Instance()->StartRoutine(
        LoadAsset(std::static_pointer_cast<AssetFileLoader>(shared_from_this()), url, args));
}

engine::Routine AssetFileLoader::LoadAsset(Self self, std::string path, LoaderArgs args) {
    const std::string mode =
        EngineConfigs::Loaded().GetConfig("Corvel", "IsLoadAssetBundle", false).value_or("");
    // Read anew for each load. "1" means bundles; "0", a missing entry or a text that is no number
    // means the resource folder.
    self->isLoadAssetBundle_ = engine::ParseNumber<int>(mode).value_or(0) != 0;
    if (IsEditorLoadAsset(path)) {
        if (args.mode == LoaderMode::Async) co_await engine::NextFrame();
        Log::Error("Loading {0} from its source works in the editor only", path);
        self->OnFinish(nullptr);
    } else if (self->isLoadAssetBundle_) {
        co_await LoadFromBundle(self, path, args);
    } else {
        // The folder is asked without the file ending, "UI/Icon" for "UI/Icon.png", and it answers
        // at once in either mode.
        const std::shared_ptr<engine::Asset> asset =
            engine::ResourceFolder::Load(engine::WithoutEnding(path));
        if (!asset) Log::Error("Asset is NULL(from Resources Folder): {0}", path);
        self->OnFinish(asset);
    }
}

bool AssetFileLoader::IsKnown(std::string_view path) {
    // The path is looked up as given. Only LoadFromBundle puts the default folder in front of a
    // short one.
    return !VoskBundleCenter::Instance()->ForceMappingAssetToBundleWithMD5(UsesMd5Names(), path).empty();
}

engine::RoutineOf<std::string> AssetFileLoader::FindBundle(Self self, std::string path) {
    const bool forceMD5 = UsesMd5Names();
    VoskBundleCenter* center = VoskBundleCenter::Instance();
    // A name from this look-up is taken as ready to open. The forced look-up below only tells
    // which add-on has to be fetched.
    std::string file = center->MappingAssetToBundleWithMD5(forceMD5, path);
    if (!file.empty()) co_return file;
    // The file is there and yet has no mapping for this asset, so a download wouldn't help and the
    // search ends.
    if (center->IsFileAvailable(forceMD5, path)) {
        engine::LogError("Load --- null :{0}", path);
        co_return "";
    }
    file = center->ForceMappingAssetToBundleWithMD5(forceMD5, path);
    // With keepsTrying, a 404 is asked for again until the launcher gives another answer, so this
    // wait can be long.
    const std::string error = co_await FetchAddon(self, file, true);
    if (error.empty()) {
        center->AddInAddonPackage(forceMD5, path);
        co_return file;
    }
    engine::LogError("分包资源下载失败 {0}", error);
    engine::LogError("Loading --- null :{0}", path);
    co_return "";
}

engine::Routine AssetFileLoader::LoadFromBundle(Self self, std::string path, LoaderArgs args) {
    // "UI/Main.prefab" becomes "Assets/BundleResources/UI/Main.prefab", while a path that starts
    // with "Assets/" stays as it is.
    if (!path.starts_with(projectFolder)) path.insert(0, defaultFolder);
    const std::string file = co_await FindBundle(self, path);
    if (file.empty()) {
        self->OnFinish(nullptr);
        co_return;
    }
    const auto dependencies = VoskBundleCenter::Instance()->Director().GetAllDependencies(file).value_or(
        std::vector<std::string>());
    for (const std::string& dependency : dependencies) {
        if (dependency == file) continue;
        // The dependencies are held by this loader and not by the bundle's own, which is why both
        // are loaded with loadDep false.
        const auto loader = AssetBundleLoader::Load(dependency, false, {}, args.mode);
        self->depBundleLoaders_.push_back(loader);
        co_await loader;
    }
    self->bundleLoader_ = AssetBundleLoader::Load(file, false, {}, args.mode);
    // Disposal ends this wait too, so a loader that nobody wants any more doesn't wait for its
    // bundle to open.
    co_await engine::WaitUntil([&] { return self->bundleLoader_->IsCompleted() || self->IsReadyDisposed(); });
    if (self->IsReadyDisposed()) {
        self->GiveBackBundles();
        self->OnFinish(nullptr);
        co_return;
    }
    if (!self->bundleLoader_->IsSuccess()) {
        Log::Error("[AssetFileLoader]Load BundleLoader Failed(Error) when Finished: {0}", path);
        // Released and cleared at once, so that GiveBackBundles doesn't release it a second time.
        // The dependencies stay held until disposal.
        self->bundleLoader_->Release();
        self->bundleLoader_ = nullptr;
        self->OnFinish(nullptr);
        co_return;
    }
    co_await TakeAsset(self, path, args);
}

engine::Routine AssetFileLoader::TakeAsset(Self self, std::string path, LoaderArgs args) {
    // Needs a bundleLoader_ that has succeeded, which LoadFromBundle has checked before it calls
    // this.
    const std::shared_ptr<engine::AssetBundle> bundle = self->bundleLoader_->Bundle();
    const double begin = engine::Time::RealNow();
    double cost = 0;  // seconds of the main thread
    LoadedObject result;
    // What takes longer than a frame is read by workers first, and then found by what refers to it.
    std::vector<engine::AssetRequestPtr> slow;
    // All requests are started before the first wait, so the workers can read for several bundles
    // at a time. A dependency that didn't open is left out.
    for (const auto& loader : self->depBundleLoaders_) {
        if (args.mode != LoaderMode::Async || !loader->Bundle()) continue;
        if (engine::AssetRequestPtr request = loader->Bundle()->LoadSlowAsync()) slow.push_back(request);
    }
    for (const engine::AssetRequestPtr& request : slow) {
        co_await engine::WaitUntil([&request] { return request->isDone; });
        cost += request->cost;
    }
    if (bundle->HoldsScenes()) {
        self->isSceneAsset_ = true;
        result = bundle;
    } else {
        // Taking assets out over several frames pays only while somebody is playing.
        const bool inBackground = args.mode == LoaderMode::Async && upper_rooms::isGamePlaying;
        const engine::Stopwatch making;
        if (args.type == AssetType::Sprite) {
            const auto all = std::make_shared<AssetList>();
            if (inBackground) {
                const engine::AssetRequestPtr request = co_await bundle->LoadAllAsync();
                all->assets = request->results;
                cost += request->cost;
            } else {
                all->assets = bundle->LoadAll();
            }
            // An empty list leaves the result null, and the asset is then tried by its path below,
            // as for AssetType::One.
            if (!all->assets.empty()) result = all;
        }
        if (!result && inBackground) {
            const engine::AssetRequestPtr request = co_await bundle->LoadAsync(path);
            result = request->Result<engine::Asset>();
            cost += request->cost;
            if (!result) LogMgr::ErrorParam(LogMgr::Resource, "Asset load failed: {0}", path);
        } else if (!result) {
            result = bundle->Load(path);
            if (!result) LogMgr::ErrorParam(LogMgr::Resource, "getAsset is null for {0}", path);
        }
        // In the background the stopwatch would count the frames spent waiting, so there the
        // requests' own costs are summed: 2 ms of work spread over five frames counts as 2 ms.
        if (!inBackground) cost += making.Seconds();
    }
    ZResourceModule::LogLoadTime("AssetFileBridge", path, begin);
    if (!result) Log::Error("Asset is NULL: {0}", path);
    self->FinishWatched(result, path, cost);
}

// With a word to whoever watches what loading costs.
void AssetFileLoader::FinishWatched(const LoadedObject& result, const std::string& path, double cost) {
    constexpr double milliseconds = 1000;
    VoskBundleCenter* center = VoskBundleCenter::Instance();
    center->AddToLoadAssetCostQueue(path, cost * milliseconds);
    // Must come before OnFinish: a callback may dispose this loader, and that clears
    // bundleLoader_.
    center->DispatchBundlerWatcherEvent(ZResourceModule::Instance()->DebugQueueSize, bundleLoader_->Url());
    // Counted before the callbacks run, since they may release the loader.
    const int users = RefCount();
    const engine::Stopwatch telling;
    OnFinish(result);
    // The callbacks may have taken the centre down, so it is asked for again instead of using the
    // pointer from above.
    if (VoskBundleCenter::IsInstanceExist()) {
        VoskBundleCenter::Instance()->AddToOnLoadCostQueue(path, telling.Seconds() * milliseconds, users);
    }
}

bool AssetFileLoader::IsWaitingForAddon() const {
    const auto isWaiting = [](const auto& loader) { return loader->IsWaitingForAddon(); };
    // FindBundle marks this loader itself, but an add-on that is fetched while a bundle is being
    // opened marks only that bundle's loader, so those are asked as well.
    return AbstractResourceLoader::IsWaitingForAddon() || (bundleLoader_ && isWaiting(bundleLoader_)) ||
           std::any_of(depBundleLoaders_.begin(), depBundleLoaders_.end(), isWaiting);
}

// Leaves both fields empty, so a second call, such as DoDispose after a load that was broken off,
// releases nothing twice.
void AssetFileLoader::GiveBackBundles() {
    for (const auto& loader : depBundleLoaders_) loader->Release(IsBeenReleaseNow());
    depBundleLoaders_.clear();
    if (bundleLoader_) bundleLoader_->Release(IsBeenReleaseNow());
    bundleLoader_ = nullptr;
}

void AssetFileLoader::DoDispose() {
    GiveBackBundles();
}

}  // namespace Corvel
