/*
 * Makes scene objects from templates on request and takes them back, while a reference count for
 * each template decides how long it stays loaded. Preload takes one reference for the manager and
 * keeps the loader in loaders_; LoadAsset and Load take another for the request, which Unload or
 * UnloadAsset gives back. A count of 1 therefore means that only the manager holds the template.
 * Requests of LoadAsset go through waitingQueue_ and runningList_ during play, otherwise through
 * ServeDirectly; both lead to Serve, which makes the instance, calls back and adds the time to
 * madeFor_. Update sets that back to zero.
 */
#include "resources/pool_asset_manager.h"

#include <algorithm>

#include "core/log.h"
#include "core/upper_rooms.h"
#include "data/game_data.h"
#include "data/static_data_manager.h"
#include "engine/application.h"
#include "engine/base/frame_budget.h"
#include "engine/base/path_text.h"
#include "resources/loaders/log.h"
#include "resources/loaders/resource_module.h"
#include "resources/pool_asset_plus.h"

using Corvel::LoaderMode;
using engine::SceneObject;
using engine::Template;

namespace {

// Seconds that a frame may spend on making instances
constexpr double queuedBudget = 0.003, directBudget = 0.005;
constexpr float cullDelay = 1;

PoolAssetPlus* NearestMarker(const SceneObject* object) {
    return object ? object->GetComponentInParent<PoolAssetPlus>(true) : nullptr;
}

}  // namespace

void PoolAssetConfig::Describe(engine::TypeBuilder<PoolAssetConfig>& type) {
    type.Name("PoolAssetConfig")
        .Fields<&PoolAssetConfig::level, &PoolAssetConfig::preloadAmount, &PoolAssetConfig::cullDespawned,
                &PoolAssetConfig::cullAbove>();
}

// --- Template loaders

std::shared_ptr<PoolAssetLoader> PoolAssetLoader::Load(std::string_view url, Delegate callback,
                                                       LoaderMode loaderMode) {
    Corvel::LoaderDelgate passOn;
    if (callback) {
        // The cast gives null for a result that isn't a template, so a callback can get isOk
        // together with a null source and has to test both.
        passOn = [callback](bool isOk, const Corvel::LoadedObject& result) {
            callback(isOk, std::dynamic_pointer_cast<Template>(result));
        };
    }
    // The counting in this file relies on AutoNew giving the same loader for the same url, with
    // one more reference: the hold of a request is later released through the loader found in
    // loaders_.
    return AutoNew<PoolAssetLoader>(url, passOn, false, {.mode = loaderMode});
}

void PoolAssetLoader::Init(const std::string& path, const Corvel::LoaderArgs& args) {
    AbstractResourceLoader::Init(path, args);
    if (path.empty()) Corvel::Log::Error("StaticAssetLoader 空资源路径!");
    // The lambda holds a shared pointer, so this loader still exists when the file arrives, even
    // if its users have let go by then.
    const auto self = std::static_pointer_cast<PoolAssetLoader>(shared_from_this());
    assetFileLoader_ = Corvel::AssetFileLoader::Load(
        path, [self](bool, const Corvel::LoadedObject& result) { self->OnFinish(result); }, args.mode);
}

void PoolAssetLoader::DoDispose() {
    if (assetFileLoader_) assetFileLoader_->Release(IsBeenReleaseNow());
    assetFileLoader_ = nullptr;
    // A loader can outlive the manager. Pool() is used rather than OpenPool(), so that no new pool
    // comes into being just to delete something from it.
    if (!PoolAssetManager::IsInstanceExist()) return;
    if (engine::SpawnPool* pool = PoolAssetManager::Instance()->Pool()) pool->DeleteSubPool(TheAsset().get());
}

void PoolAssetLoadState::OnLoadedCallback(bool isOk, SceneObject* instance) {
    // Stored before the callback runs, so that the callback can already hand its request to
    // UnloadAsset and have the instance taken back.
    TheAsset = instance;
    if (startLoadAsset) Callback(isOk, instance);
}

// --- The manager

void PoolAssetManager::Created() {
    LogMgr::LogErrorRuvo("PoolAssetManager : Start Start");
    OpenPool();
    spawnedWorld_ = SceneObject::Create("SpawnedWorld", Owner());
    for (const char* name : {"A-Shouji-01", "A-Shouji02", "A-Shouji03", "A-BaoDian"}) {
        RegisterConfig(name, PoolAssetLevel::Level_2_Never, true, 20, 0);
    }
    LogMgr::LogErrorRuvo("PoolAssetManager : Start End");
}

// A script can take it into a level, with which it goes. Then there is a new one.
engine::SpawnPool& PoolAssetManager::OpenPool() {
    if (!pool_) {
        pool_ = engine::SpawnPool::Create("PoolAsset");
        pool_->Group()->SetParent(Owner(), false);
        pool_->Group()->SetActive(false);
    }
    return *pool_;
}

engine::Routine PoolAssetManager::Init() {
    // Templates preloaded before this routine has read their entry keep the settings they had
    // then, as Preload copies the configuration.
    progress_ = 0;
    while (StaticDataManager::Instance()->InitProgress() < 1) co_await engine::NextFrame();
    const VoskStaticDataCenter* center = game::Data();
    const engine::Ref<EnvVar> tuning = center ? center->envVar : nullptr;
    // One entry is read per frame, so ten entries need ten frames. The reference is tested again
    // each round because the data may go in between. Without tuning data the loop is skipped and
    // the module still counts as ready.
    for (size_t i = 0; tuning && i < tuning->poolConfig.size(); ++i) {
        const auto& [path, config] = tuning->poolConfig[i];
        RegisterPathConfig(path, config.level, config.cullDespawned, config.cullAbove, config.preloadAmount);
        co_await engine::NextFrame();
    }
    progress_ = 1;
}

void PoolAssetManager::RegisterConfig(std::string_view filename, PoolAssetLevel level, bool cullDespawned,
                                      int cullAbove, int preloadAmount) {
    // The values follow the field order of PoolAssetConfig, not the parameter order: preloadAmount
    // comes second here but last among the parameters. Mixing up the two amounts would still
    // compile. Registering a name again replaces its earlier settings.
    configs_[std::string(filename)] = {level, preloadAmount, cullDespawned, cullAbove};
}

void PoolAssetManager::RegisterPathConfig(std::string_view path, PoolAssetLevel level, bool cullDespawned,
                                          int cullAbove, int preloadAmount) {
    pathConfigs_[std::string(path)] = {level, preloadAmount, cullDespawned, cullAbove};
}

const PoolAssetConfig* PoolAssetManager::ConfigFor(std::string_view url) const {
    // An entry for the file wins over one for its folder. Only the url's own folder is looked up,
    // not the folders above it.
    if (const auto own = configs_.find(engine::StemOf(url)); own != configs_.end()) return &own->second;
    const auto folder = pathConfigs_.find(engine::FolderOf(url));
    return folder != pathConfigs_.end() ? &folder->second : nullptr;
}

std::shared_ptr<PoolAssetLoader> PoolAssetManager::FindLoader(std::string_view url) const {
    const auto* loader = loaders_.Find(url);
    return loader ? *loader : nullptr;
}

void PoolAssetManager::Preload(std::string_view url, LoaderMode loaderMode) {
    // The manager must hold exactly one reference per template. A second one would keep the count
    // from ever coming down to 1, and TryReleaseLoader would never let the template go.
    if (url.empty() || FindLoader(url)) return;
    const PoolAssetConfig* known = ConfigFor(url);
    // A copy, because the load may end much later and a pointer into the map could be stale after
    // further registrations. A template without an entry gets the defaults: no preloading, culling
    // above 5, release with the scene.
    const PoolAssetConfig config = known ? *known : PoolAssetConfig();
    const std::string path(url);
    const auto loaded = [this, config, path](bool isOk, const std::shared_ptr<Template>& source) {
        // A failed loader stays in loaders_ for now. TryReleaseLoader removes it, whatever its
        // level, once the last request has let go, and a later Preload of the url then starts
        // anew.
        if (!isOk || !source) {
            LogMgr::LogAlertFormat("load asset failed: {0}", path);
            return;
        }
        OpenPool().CreateSubPool(source, {.preloadAmount = config.preloadAmount,
                                          .cullDespawned = config.cullDespawned,
                                          .cullAbove = config.cullAbove,
                                          .cullDelay = cullDelay});
    };
    const auto loader = PoolAssetLoader::Load(url, PoolAssetLoader::Delegate(this, loaded), loaderMode);
    loader->level = config.level;
    loaders_.Set(path, loader);
}

SceneObject* PoolAssetManager::Make(const PoolAssetLoadStatePtr& loadState, const std::string& url,
                                    const std::shared_ptr<Template>& source, bool lazyActive) {
    SceneObject* instance = OpenPool().Spawn(source, lazyActive);
    if (!instance) return nullptr;
    // A reused instance still has its marker from last time, and OnSpawn gives it the new url and
    // request. Instances made by Load have no request, so loadState is null for them.
    auto* marker = instance->GetComponent<PoolAssetPlus>();
    if (!marker) marker = instance->AddComponent<PoolAssetPlus>();
    marker->OnSpawn(url, loadState);
    return instance;
}

// --- Requests

PoolAssetLoadStatePtr PoolAssetManager::LoadAsset(PoolType type, std::string_view url,
                                                  PoolAssetDelegate callback, LoaderMode, bool lazyActive) {
    Preload(url, LoaderMode::Async);
    const auto loadState = std::make_shared<PoolAssetLoadState>();
    loadState->TemplateName = url;
    loadState->Callback = std::move(callback);
    loadState->lazyActive = lazyActive;
    loadState->AssetLoader = PoolAssetLoader::Load(url);
    // Without a loader the request is returned as ended and its callback is never called.
    // UnloadAsset accepts such a request and does nothing.
    if (!loadState->AssetLoader) {
        loadState->IsLoading = false;
    } else if (upper_rooms::isGamePlaying) {
        // Values past the last type share the last queue: Count is 6 and lands in index 5. A
        // negative value becomes huge in the cast and lands there too.
        waitingQueue_[std::min(static_cast<size_t>(type), waitingQueue_.size() - 1)].push_back(loadState);
    } else {
        // The routine runs on another object and so can outlast this manager, which is why
        // ServeDirectly checks self after waiting.
        Corvel::ZResourceModule::Instance()->StartRoutine(ServeDirectly(loadState));
    }
    return loadState;
}

void PoolAssetManager::Update() {
    // Has to come before ServeRunning, or the time spent in the last frame would count against
    // this one.
    madeFor_ = 0;
    ServeRunning();
    // Quality level 2 lets three requests run at once. If four are in the list and two of them
    // wait for an add-on, running is 2 and one more may start.
    const size_t most =
        upper_rooms::isLoading ? MAX_LOADING_NUM : static_cast<size_t>(engine::Application::qualityLevel) + 1;
    // What waits for an add-on may do so for long.
    auto running = static_cast<size_t>(
        std::count_if(runningList_.begin(), runningList_.end(), [](const PoolAssetLoadStatePtr& state) {
            return !state->AssetLoader || !state->AssetLoader->IsWaitingForAddon();
        }));
    DebugQueueSize = 0;
    // The queues are emptied in the order of PoolType, so a later type gets a place only when the
    // earlier queues are empty. Steady requests for an early type can hold the later ones back.
    for (std::vector<PoolAssetLoadStatePtr>& waiting : waitingQueue_) {
        while (running < most && !waiting.empty()) {
            PoolAssetLoadStatePtr newest = std::move(waiting.back());
            waiting.pop_back();
            // Cancelling doesn't search the queues. A cancelled request is dropped here when its
            // turn comes, takes no place, and until then is still counted in DebugQueueSize.
            if (!newest->OpenWhenFinish) continue;
            runningList_.push_back(std::move(newest));
            ++running;
        }
        DebugQueueSize += static_cast<int>(waiting.size());
    }
    DebugListSize = static_cast<int>(runningList_.size());
}

void PoolAssetManager::ServeRunning() {
    // Runs from the back, so that erasing an entry doesn't shift those still to be looked at.
    for (size_t i = runningList_.size(); i-- > 0;) {
        // The copy keeps the request alive after it is erased from the list.
        const PoolAssetLoadStatePtr loadState = runningList_[i];
        // OpenWhenFinish must be tested first, since a request cancelled while loading has no
        // AssetLoader any more.
        if (loadState->OpenWhenFinish && !loadState->AssetLoader->IsCompleted()) continue;
        // Out of the list first: the callback may make and cancel requests.
        runningList_.erase(runningList_.begin() + static_cast<std::ptrdiff_t>(i));
        if (!loadState->OpenWhenFinish) continue;
        Serve(loadState, loadState->AssetLoader->TheAsset());
        // Tested after serving, so at least one finished request is served per frame, however long
        // it takes. With 2 ms each, the second brings the sum to 4 ms, above the limit of 3, and
        // the third waits for the next frame.
        if (madeFor_ >= queuedBudget && !upper_rooms::isLoading) break;
    }
}

engine::Routine PoolAssetManager::ServeDirectly(PoolAssetLoadStatePtr loadState) {
    const engine::Ref<PoolAssetManager> self = this;
    const std::shared_ptr<PoolAssetLoader> loader =
        loadState->AssetLoader;  // the request lets go when it is cancelled
    // Even with a loaded template the callback comes a frame later at the earliest, when the
    // caller already has the request in hand.
    co_await engine::NextFrame();
    co_await loader;
    while (self && madeFor_ >= directBudget && !upper_rooms::isLoading) co_await engine::NextFrame();
    if (self) Serve(loadState, loader->TheAsset());
}

void PoolAssetManager::Serve(const PoolAssetLoadStatePtr& loadState,
                             const std::shared_ptr<Template>& source) {
    const engine::Ref<PoolAssetManager> self = this;  // a callback may destroy it
    const double begin = engine::SecondsInFrame();
    // Cleared before the callback, because UnloadAsset tells from it whether a request is still
    // loading or has ended.
    loadState->IsLoading = false;
    if (loadState->OpenWhenFinish && source) {
        SceneObject* instance = Make(loadState, loadState->TemplateName, source, loadState->lazyActive);
        loadState->OnLoadedCallback(instance != nullptr, instance);
    } else if (loadState->OpenWhenFinish) {
        LogMgr::LogWarningFormat("load pool asset {0} failed, may be file path is not valid",
                                 loadState->TemplateName);
        loadState->OnLoadedCallback(false, nullptr);
    }
    // The callback's own time is included, so slow callbacks also reduce what a frame makes.
    if (self) madeFor_ += engine::SecondsInFrame() - begin;
}

void PoolAssetManager::Load(std::string_view url, PoolAssetDelegate callback, LoaderMode loaderMode,
                            bool lazyActive) {
    Preload(url, LoaderMode::Async);
    const std::shared_ptr<PoolAssetLoader> loader = PoolAssetLoader::Load(url, {}, loaderMode);
    if (!loader) return;
    const auto serve = [this, lazyActive](const std::string& path, const std::shared_ptr<Template>& source,
                                          const PoolAssetDelegate& answer) {
        const engine::Ref<SceneObject> instance = source ? Make(nullptr, path, source, lazyActive) : nullptr;
        if (!source) {
            LogMgr::LogWarningFormat("load pool asset {0} failed", path);
            // Nobody gives back what he didn't get.
            if (const auto loader = FindLoader(path); loader && loader->RefCount() > 1) {
                loader->Release();
                TryReleaseLoader(loader, false);
            }
        }
        // Asked before the call: if the asker goes during its own callback, it has already
        // received the instance. A callback without a target never counts as left.
        const bool isLeft = answer.GetTarget() && !answer;  // whoever asked has gone
        answer(instance != nullptr, instance.Get());
        if (instance && isLeft) Unload(path, instance.Get());
    };
    // Mostly the template is there, and nothing has to be kept until it is.
    if (loader->IsSuccess()) {
        // With a loaded template the callback runs before Load returns, unlike in LoadAsset.
        // Callers can't rely on anything they set up after the call.
        engine::CallGuarded(url, [&] { serve(loader->Url(), loader->TheAsset(), callback); });
        return;
    }
    // The path is copied, as the text behind url may be gone when the template arrives.
    const auto loaded = [serve, callback, path = std::string(url)](bool, const Corvel::LoadedObject& result) {
        serve(path, std::dynamic_pointer_cast<Template>(result), callback);
    };
    loader->AddCallback({this, loaded});
}

// --- Giving back

void PoolAssetManager::Unload(std::string_view url, SceneObject* obj) {
    // With a null obj there is nothing to put into the pool, but the reference below is still
    // given back.
    if (!obj) LogMgr::LogWarningFormat("PoolAssetManager: unload error, obj of {0} is null", url);
    const std::shared_ptr<PoolAssetLoader> loader = FindLoader(url);
    if (!loader) {
        LogMgr::LogErrorFormat("cannot find loader: {0}", url);
        return;
    }
    if (obj) {
        auto* marker = obj->GetComponent<PoolAssetPlus>();
        if (!marker) {
            LogMgr::LogErrorFormat("PoolAssetManager: unload error, obj of {0} don't have PoolAssetPlus",
                                   url);
            return;
        }
        // Leaving here keeps the count right: giving back one instance twice would take away the
        // reference of another one still in use.
        if (!marker->Spawned()) {
            LogMgr::LogErrorFormat("PoolAssetManager: unload error, obj of {0} was given back before", url);
            return;
        }
        marker->OnDespawn();
        // The marker above is found through the object's parent, so this has to happen before the
        // pool takes the object.
        DetachFromParent(obj);
        OpenPool().Despawn(obj);
    }
    // With two instances out the count is 3. The first return leaves 2 and the template stays; the
    // second leaves 1, and TryReleaseLoader decides by level.
    if (loader->RefCount() > 1) {
        loader->Release();
        TryReleaseLoader(loader, false);
    } else {
        LogMgr::LogErrorFormat("unload error: {0}  refcount = {1}", url, loader->RefCount());
    }
}

void PoolAssetManager::UnloadAsset(const PoolAssetLoadStatePtr& loadState) {
    if (!loadState) return;
    if (loadState->IsLoading && !loadState->OpenWhenFinish) {
        LogMgr::LogErrorFormat("unload asset error: {0} was cancelled before", loadState->TemplateName);
        return;
    }
    if (!loadState->AssetLoader) return;
    // The request may still be in a queue, in the running list or in ServeDirectly. These flags
    // make each of them pass over it without an instance or a callback.
    loadState->OpenWhenFinish = loadState->startLoadAsset = false;
    SceneObject* instance = loadState->TheAsset.Get();
    if (instance) {
        const auto* marker = instance->GetComponent<PoolAssetPlus>();
        if (!marker) {
            LogMgr::LogErrorFormat("unload asset error: {0}, loaded asset don't have PoolAssetPlus script",
                                   loadState->TemplateName);
        } else if (marker->HasChildren()) {
            // The instance stays in use and keeps its reference until its children have been
            // detached or given back.
            LogMgr::LogErrorFormat("unload asset error: {0}, loaded asset has child pool asset",
                                   loadState->TemplateName);
        } else {
            Unload(loadState->TemplateName, instance);
        }
        return;
    }
    // Still loading, or its template failed: the request's own hold on the template goes back once. An
    // instance that was given back or destroyed has taken it along.
    if (!loadState->IsLoading && loadState->AssetLoader->TheAsset()) return;
    // Moved out, so that a further call finds no loader and can't release the same reference
    // twice.
    const std::shared_ptr<PoolAssetLoader> loader = std::move(loadState->AssetLoader);
    if (loader->RefCount() > 1) {
        loader->Release();
        TryReleaseLoader(loader, false);
    } else {
        LogMgr::LogErrorFormat("unload asset error: {0}  refcount = {1}", loadState->TemplateName,
                               loader->RefCount());
    }
}

void PoolAssetManager::TryReleaseLoader(const std::shared_ptr<PoolAssetLoader>& loader, bool unloadScene) {
    // A failed template goes at any level. Level_1_Cull_Release goes only at a scene change, so an
    // ordinary return leaves it loaded for the next request. The other two levels keep their
    // template.
    const bool goes = loader->HasFailed() || loader->level == PoolAssetLevel::Level_0_Release ||
                      (loader->level == PoolAssetLevel::Level_1_Cull_Release && unloadScene);
    if (loader->RefCount() != 1 || !goes) return;
    loader->Release();
    loaders_.Remove(loader->Url());
}

void PoolAssetManager::CullPool() {
    std::vector<std::shared_ptr<PoolAssetLoader>> toRelease;
    for (const auto& [url, loader] : loaders_) {
        if (loader->level == PoolAssetLevel::Level_2_Never && !loader->HasFailed()) continue;
        const std::shared_ptr<Template> source = loader->TheAsset();
        // Only idle instances are destroyed. A template with instances still out has a count above
        // 1, so TryReleaseLoader leaves it alone, and at Level_1_Cull_Release it then stays until
        // a later cull.
        if (source && !OpenPool().DestroyIdle(source.get()))
            LogMgr::LogErrorFormat("can't find the sub-pool of {0}", url);
        if (loader->level != PoolAssetLevel::Level_1_Cull || loader->HasFailed()) toRelease.push_back(loader);
    }
    // Done after the loop because TryReleaseLoader removes entries from loaders_, which must not
    // change while it is being walked.
    for (const auto& loader : toRelease) TryReleaseLoader(loader, true);
    Corvel::AbstractResourceLoader::ForceGcCollect();
}

// --- Instances below others

void PoolAssetManager::AttachToParent(SceneObject* poolObj, SceneObject* parentObj, bool worldPositionStays) {
    if (!poolObj) return;
    if (auto* marker = poolObj->GetComponent<PoolAssetPlus>(); marker && parentObj) {
        PoolAssetPlus* above = NearestMarker(parentObj);
        // A plain parent with no marker above it gets one, so that something keeps track of the
        // child. For an effect below a character's hand, the character's own marker is found
        // instead.
        if (!above) above = parentObj->AddComponent<PoolAssetPlus>();
        above->AddChild(marker);
    } else {
        engine::LogWarning(
            "attach to parent warning: poolobj is not a poolassetplus{0} parentObj={1} "
            "worldPositionStays={2}</color>",
            poolObj->name, parentObj ? parentObj->name : "", worldPositionStays);
    }
    // Also done after the warning: the object moves, but no marker knows of it, so it won't go
    // back together with its parent.
    poolObj->SetParent(parentObj, worldPositionStays);
}

void PoolAssetManager::DetachFromParent(SceneObject* poolObj) {
    auto* marker = poolObj->GetComponent<PoolAssetPlus>();
    if (!marker) {
        engine::LogWarning("detach to parent warning: poolobj is not a poolassetplus{0}</color>",
                           poolObj->name);
    } else if (PoolAssetPlus* above = NearestMarker(poolObj->Parent())) {
        above->RemoveChild(marker);
    }
}

void PoolAssetManager::RemoveSpawned(SceneObject* obj) {
    // Uses pool_ directly, so that objects destroyed along with the pool don't open a new one. The
    // template's reference isn't touched here.
    if (pool_) pool_->Forget(obj);
}

void PoolAssetManager::AssigneAssetPlusAfterInit() {
    for (SceneObject* child : OpenPool().Group()->Children()) {
        // Instances made ahead of time haven't passed through Make, which would otherwise add the
        // marker at their first use.
        if (!child->GetComponent<PoolAssetPlus>()) child->AddComponent<PoolAssetPlus>();
    }
}
