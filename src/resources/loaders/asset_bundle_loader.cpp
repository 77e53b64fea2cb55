#include "resources/loaders/asset_bundle_loader.h"

#include "core/game_const.h"
#include "core/log.h"
#include "engine/gfx/shader_variants.h"
#include "launcher/launcher_update.h"
#include "resources/loaders/resource_module.h"
#include "resources/vosk_bundle_center.h"

namespace Corvel {

using TarnGame::Launcher::LauncherUpdate;

engine::Event<const std::string&> AssetBundleLoader::NewAssetBundleLoaderEvent;

namespace {

// The name that the catalogue has for a bundle's file. A file that no catalogue knows tells it itself.
std::string BundleNameOfFile(const std::string& file) {
    const BundleDirector& director = VoskBundleCenter::Instance()->Director();
    for (const BundleFileGroup* group : {director.UpdatedBundleGroup(), director.LocalBundleGroup()}) {
        if (!group || !group->fullNameInfo) continue;
        if (const auto known = group->fullNameInfo->find(file); known != group->fullNameInfo->end())
            return known->second;
    }
    return file.substr(0, file.rfind('_'));
}

}  // namespace

engine::Routine FetchAddon(std::string file, bool keepsTrying, std::shared_ptr<std::string> error) {
    struct State {
        bool isRequested = false, isOver = false;
    };
    const auto state = std::make_shared<State>();
    while (!state->isOver) {
        LauncherUpdate* launcher = LauncherUpdate::GetInstance();
        if (!state->isRequested && launcher) {
            state->isRequested = true;
            launcher->AddUpdateAddonResource(
                file,
                [=](const std::string&) {
                    error->clear();
                    state->isOver = true;
                },
                [=](const std::string& message) {
                    const bool isMissing = message.find("404") != std::string::npos;
                    if (keepsTrying && isMissing) {
                        engine::LogError("分包资源下载网络异常 {0}", message);
                        state->isRequested = false;
                        return;
                    }
                    *error = message.empty() ? "?" : message;
                    state->isOver = true;
                });
        }
        if (!launcher) {
            *error = "no launcher";
            break;
        }
        if (!state->isOver) co_await engine::NextFrame();
    }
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
    return AutoNew<AssetBundleLoader>(url, passOn, false, {.mode = loaderMode, .withDependencies = loadDep});
}

void AssetBundleLoader::Init(const std::string& url, const LoaderArgs& args) {
    AbstractResourceLoader::Init(url, args);
    NewAssetBundleLoaderEvent(url);
    ZResourceModule::LogRequest("AssetBundle", url);
    ZResourceModule::Instance()->StartRoutine(
        LoadBundle(std::static_pointer_cast<AssetBundleLoader>(shared_from_this()), url, args));
}

engine::Routine AssetBundleLoader::LoadBundle(Self self, std::string file, LoaderArgs args) {
    VoskBundleCenter* center = VoskBundleCenter::Instance();
    const std::string name = BundleNameOfFile(file);
    if (!center->IsFileAvailable(name)) {
        const auto error = std::make_shared<std::string>();
        co_await FetchAddon(file, false, error);
        if (!error->empty()) {
            engine::LogError("AAA分包资源下载失败 {0}", *error);
            engine::LogError("AAA Loading --- null :{0}", name);
            self->OnFinish(nullptr);
            co_return;
        }
        center->AddInAddonPackage(file);
        engine::Log("AAA 资源下载成功 :{0}", name);
    }
    if (args.withDependencies) {
        const auto dependencies =
            center->Director().GetAllDependencies(file).value_or(std::vector<std::string>());
        for (const std::string& dependency : dependencies) {
            if (dependency == file) continue;
            LogMgr::WarningParam(LogMgr::Editor, "loading dep {0}", dependency);
            const Self loader = Load(dependency, false, {}, args.mode);
            self->depLoaders_.push_back(loader);
            while (!loader->IsCompleted()) co_await engine::NextFrame();
            LogMgr::WarningParam(LogMgr::Editor, "finish loading dep {0}", dependency);
        }
    }
    const std::string path =
        self->IsReadyDisposed() ? std::string() : center->Director().GetAssetBundleFullPath(file);
    if (path.empty()) {
        if (!self->IsReadyDisposed()) {
            LogMgr::ErrorParam(LogMgr::Resource, "Error loading {0} - bundle path is empty.", file);
        }
        self->OnFinish(nullptr);
        co_return;
    }
    std::shared_ptr<engine::AssetBundle> bundle;
    if (args.mode == LoaderMode::Async) {
        const engine::AssetRequestPtr request = engine::AssetBundle::OpenAsync(path);
        co_await engine::WaitUntil([&] { return request->isDone; });
        bundle = request->Result<engine::AssetBundle>();
    } else {
        bundle = engine::AssetBundle::Open(path);
    }
    if (!bundle) LogMgr::ErrorParam(LogMgr::Resource, "Error loading {0}", file);
    if (bundle && !self->shaderViriantWarmupDone_ && center->Director().IsShaderBundle(file)) {
        const auto host = ZResourceModule::Instance();
        const engine::RoutineHandle first =
            host->StartRoutine(WarmUpShaders(bundle, std::string(GameConst::shaderVariantPath), args.mode));
        const engine::RoutineHandle second =
            host->StartRoutine(WarmUpShaders(bundle, std::string(GameConst::manualVariantPath), args.mode));
        co_await first;
        co_await second;
        self->shaderViriantWarmupDone_ = true;
        if (args.mode == LoaderMode::Async) co_await engine::NextFrame();
    }
    self->SetProgress(1);
    self->OnFinish(bundle);
}

// The collections are numbered: "X_0.shadervariants", "X_1.shadervariants" and so on, up to the first one
// missing. A Sync load can't wait a frame for them.
engine::Routine AssetBundleLoader::WarmUpShaders(std::shared_ptr<engine::AssetBundle> bundle,
                                                 std::string path, LoaderMode mode) {
    const std::string stem = path.substr(0, path.find('.'));
    for (int i = 0;; ++i) {
        const std::string name = engine::Format("{0}_{1}{2}", stem, i, GameConst::ShaderVariantFileExt);
        if (!bundle->Contains(name)) co_return;
        if (mode == LoaderMode::Sync) {
            if (const auto collection = bundle->Load<engine::ShaderVariants>(name)) collection->WarmUp();
            continue;
        }
        const engine::AssetRequestPtr request = bundle->LoadAsync(name);
        co_await engine::WaitUntil([&] { return request->isDone; });
        if (const auto collection = request->Result<engine::ShaderVariants>()) collection->WarmUp();
        co_await engine::NextFrame();
    }
}

void AssetBundleLoader::DoDispose() {
    if (const std::shared_ptr<engine::AssetBundle> bundle = Bundle()) bundle->Unload(false);
    for (const Self& loader : depLoaders_) loader->Release();
    depLoaders_.clear();
}

}  // namespace Corvel
