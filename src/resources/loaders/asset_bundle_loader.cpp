/*
 * Opens a bundle file on behalf of a loader. Load picks or makes the loader, Init starts the
 * LoadBundle routine, and that routine fetches a missing file, opens the dependencies one by one,
 * opens the bundle itself and warms up its shaders before it finishes the loader. Each step that
 * can wait is a routine on the main thread, and in Sync mode the blocking calls are used instead.
 * The dependency loaders are held in depLoaders_ and go back in DoDispose.
 */
#include "resources/loaders/asset_bundle_loader.h"

#include "core/game_const.h"
#include "core/log.h"
#include "engine/gfx/shader_variants.h"
#include "launcher/launcher_update.h"
#include "resources/bundle_names.h"
#include "resources/loaders/resource_module.h"
#include "resources/vosk_bundle_center.h"

namespace Corvel {

using TarnGame::Launcher::LauncherUpdate;

engine::Event<const std::string&> AssetBundleLoader::NewAssetBundleLoaderEvent;

namespace {

// The name that the catalogue has for a bundle's file. A file that no catalogue knows tells it itself.
std::string BundleNameOfFile(const std::string& file) {
    const BundleDirector& director = VoskBundleCenter::Instance()->Director();
    // The updated group is asked before the local one, so its entry wins when both know the file.
    for (const BundleFileGroup* group : {director.UpdatedBundleGroup(), director.LocalBundleGroup()}) {
        if (!group || !group->fullNameInfo) continue;
        if (const auto known = group->fullNameInfo->find(file); known != group->fullNameInfo->end())
            return known->second;
    }
    return BundleNames::SplitFileName(file).name;
}

}  // namespace

engine::RoutineOf<std::string> FetchAddon(std::shared_ptr<AbstractResourceLoader> loader, std::string file,
                                          bool keepsTrying) {
    loader->SetWaitingForAddon(true);
    std::string error;
    for (bool isOver = false; !isOver;) {
        // Looked up again in each round, since frames pass between one request and the next.
        LauncherUpdate* launcher = LauncherUpdate::GetInstance();
        if (!launcher) {
            error = "no launcher";
            break;
        }
        const auto answer = std::make_shared<std::optional<std::string>>();  // outlives this routine
        // An empty text stands for success. A failure that comes without a message is therefore
        // stored as "?", or else it would pass for a success.
        launcher->AddUpdateAddonResource(
            file, [=](const std::string&) { answer->emplace(); },
            [=](const std::string& message) { *answer = message.empty() ? "?" : message; });
        co_await engine::WaitUntil([&] { return answer->has_value(); });
        error = **answer;
        // With keepsTrying, "404 Not Found" starts another round, while "timeout" or the empty
        // text of a success ends the loop. Without it the first answer is final.
        isOver = !keepsTrying || error.find("404") == std::string::npos;
        if (isOver) break;
        engine::LogError("分包资源下载网络异常 {0}", error);
        co_await engine::NextFrame();
    }
    // Every way out of the loop leads here, the missing launcher too, so the loader doesn't stay
    // marked as waiting.
    loader->SetWaitingForAddon(false);
    co_return error;
}

std::shared_ptr<AssetBundleLoader> AssetBundleLoader::Load(std::string_view url, bool loadDep,
                                                           CAssetBundleLoaderDelegate callback,
                                                           LoaderMode loaderMode) {
    LoaderDelgate passOn;
    if (callback) {
        passOn = [callback](bool isOk, const LoadedObject& result) {
            callback(isOk, std::dynamic_pointer_cast<engine::AssetBundle>(result));
        };
    }
    const LoaderArgs args{.mode = loaderMode, .withDependencies = loadDep};
    // The callback isn't passed along here, because this loader may be replaced below. It is added
    // once, to the loader that is returned. One that waits for an add-on isn't replaced, so even a
    // Sync load can come back incomplete.
    Self loader = AutoNew<AssetBundleLoader>(url, {}, false, args);
    if (loader && loaderMode == LoaderMode::Sync && !loader->IsCompleted() && !loader->IsWaitingForAddon()) {
        // It is being opened in the background. A Sync load can't wait for that and opens it once more.
        loader->Release();
        loader = AutoNew<AssetBundleLoader>(url, {}, true, args);
    }
    if (loader) loader->AddCallback(passOn);
    return loader;
}

void AssetBundleLoader::Init(const std::string& url, const LoaderArgs& args) {
    AbstractResourceLoader::Init(url, args);
    NewAssetBundleLoaderEvent(url);
    ZResourceModule::LogRequest("AssetBundle", url);
    // The routine gets a shared pointer to the loader, which keeps it alive across the waits.
    ZResourceModule::Instance()->StartRoutine(
        LoadBundle(std::static_pointer_cast<AssetBundleLoader>(shared_from_this()), url, args));
}

// False when it can't be had.
static engine::RoutineOf<bool> FetchIfMissing(std::shared_ptr<AbstractResourceLoader> loader,
                                              std::string file) {
    VoskBundleCenter* center = VoskBundleCenter::Instance();
    const std::string name = BundleNameOfFile(file);
    if (center->IsFileAvailable(name)) co_return true;
    // One attempt only: a 404 counts as a failure here, unlike in AssetFileLoader::FindBundle.
    const std::string error = co_await FetchAddon(loader, file, false);
    if (!error.empty()) {
        engine::LogError("AAA分包资源下载失败 {0}", error);
        engine::LogError("AAA Loading --- null :{0}", name);
        co_return false;
    }
    center->AddInAddonPackage(file);
    engine::Log("AAA 资源下载成功 :{0}", name);
    co_return true;
}

engine::Routine AssetBundleLoader::LoadBundle(Self self, std::string file, LoaderArgs args) {
    const bool isHere = co_await FetchIfMissing(self, file);
    if (!isHere) {
        self->OnFinish(nullptr);
        co_return;
    }
    BundleDirector& director = VoskBundleCenter::Instance()->Director();
    const auto dependencies = args.withDependencies ? director.GetAllDependencies(file) : std::nullopt;
    for (const std::string& dependency : dependencies.value_or(std::vector<std::string>())) {
        // A bundle that is listed among its own dependencies would wait for itself.
        if (dependency == file) continue;
        LogMgr::WarningParam(LogMgr::Editor, "loading dep {0}", dependency);
        // The list already comes from GetAllDependencies, so each one is loaded without looking
        // for further dependencies. It is stored before the wait, which lets DoDispose release it
        // even while it is still loading.
        const Self loader = Load(dependency, false, {}, args.mode);
        self->depLoaders_.push_back(loader);
        co_await loader;
        LogMgr::WarningParam(LogMgr::Editor, "finish loading dep {0}", dependency);
    }
    // A loader that was disposed during the waits gets an empty path: it opens nothing and
    // finishes with null, but without the error message.
    const std::string path = self->IsReadyDisposed() ? "" : director.GetAssetBundleFullPath(file);
    if (path.empty()) {
        if (!self->IsReadyDisposed()) {
            LogMgr::ErrorParam(LogMgr::Resource, "Error loading {0} - bundle path is empty.", file);
        }
        self->OnFinish(nullptr);
        co_return;
    }
    std::shared_ptr<engine::AssetBundle> bundle;
    if (args.mode == LoaderMode::Async) {
        const engine::AssetRequestPtr request = co_await engine::AssetBundle::OpenAsync(path);
        bundle = request->Result<engine::AssetBundle>();
    } else {
        bundle = engine::AssetBundle::Open(path);
    }
    if (!bundle) LogMgr::ErrorParam(LogMgr::Resource, "Error loading {0}", file);
    if (bundle && !self->shaderViriantWarmupDone_ && director.IsShaderBundle(file)) {
        const auto host = ZResourceModule::Instance();
        // Both routines are started before either is waited for, so in Async mode they advance
        // side by side. The bundle is handed out only after both have ended.
        const engine::RoutineHandle first =
            host->StartRoutine(WarmUpShaders(bundle, std::string(GameConst::shaderVariantPath), args.mode));
        const engine::RoutineHandle second =
            host->StartRoutine(WarmUpShaders(bundle, std::string(GameConst::manualVariantPath), args.mode));
        co_await first;
        co_await second;
        self->shaderViriantWarmupDone_ = true;
        if (args.mode == LoaderMode::Async) co_await engine::NextFrame();
    }
    // A bundle that failed to open comes here as well, and finishes the loader with null.
    self->SetProgress(1);
    self->OnFinish(bundle);
}

// The collections are numbered: "X_0.shadervariants", "X_1.shadervariants" and so on, up to the first one
// missing. A Sync load can't wait a frame for them.
engine::Routine AssetBundleLoader::WarmUpShaders(std::shared_ptr<engine::AssetBundle> bundle,
                                                 std::string path, LoaderMode mode) {
    // Cut at the first dot: "X.shadervariants" gives "X", and the first name asked for is
    // "X_0.shadervariants". A dot in a folder's name would cut the path too early.
    const std::string stem = path.substr(0, path.find('.'));
    for (int i = 0;; ++i) {
        const std::string name = engine::Format("{0}_{1}{2}", stem, i, GameConst::ShaderVariantFileExt);
        // A gap ends the search: with the numbers 0, 1 and 3 the last one isn't reached.
        if (!bundle->Contains(name)) co_return;
        std::shared_ptr<engine::ShaderVariants> collection;
        if (mode == LoaderMode::Async) {
            const engine::AssetRequestPtr request = co_await bundle->LoadAsync(name);
            collection = request->Result<engine::ShaderVariants>();
        } else {
            collection = bundle->Load<engine::ShaderVariants>(name);
        }
        // A collection that is listed but can't be loaded is passed over, and the next number is
        // still tried.
        if (!collection) continue;
        for (const engine::ShaderVariants::Variant& variant : collection->variants) {
            variant.WarmUp();
            // One variant per frame, so 120 variants are spread over 120 frames instead of
            // stalling one.
            if (mode == LoaderMode::Async) co_await engine::NextFrame();
        }
    }
}

void AssetBundleLoader::DoDispose() {
    // After a failed load there is no bundle to close, but the dependencies that were opened for
    // it must still be released.
    if (const std::shared_ptr<engine::AssetBundle> bundle = Bundle()) bundle->Unload(false);
    for (const Self& loader : depLoaders_) loader->Release();
    depLoaders_.clear();
}

}  // namespace Corvel
