/*
 * Streams a level: makes a trigger for each block that lists instances, queues what the blocks ask
 * for, and works through the queues in Update. Instance loaders report back through the OnInstance
 * methods, which keep the sets that LoadingProgress counts. Lightmaps, spawn text and shared
 * preloads run beside this and count towards the same progress. The level manager gets the level
 * once both blocks and spawn text are there. Calls out of this class can lead to UnloadMap, so
 * unloaded_ is looked at again after the handover and before new work is accepted.
 */
#include "world/streaming/map_loader.h"

#include "core/game_const.h"
#include "core/log.h"
#include "core/upper_rooms.h"
#include "engine/asset/asset_loader.h"
#include "engine/base/frame_budget.h"
#include "engine/base/time.h"
#include "engine/gfx/light.h"
#include "engine/gfx/render_settings.h"
#include "engine/gfx/renderer.h"
#include "engine/physics/collider.h"
#include "engine/scene/template.h"
#include "facade/facade.h"
#include "world/events/map_block_event_area.h"
#include "world/game.h"
#include "world/level_manager.h"
#include "world/records/map_info.h"
#include "world/streaming/block_loader.h"

void MapLoader::Describe(engine::TypeBuilder<MapLoader>& type) {
    using M = MapLoader;
    type.Fields<&M::spawnPath>(engine::fieldAssetIfSet);
    type.Fields<&M::mapNode, &M::needLoadLightmap, &M::runTargetsPoint, &M::cornerMin, &M::cornerMax,
                &M::teleportTable, &M::mapFlagDirector, &M::roleFlagDirector, &M::secondLightPrefab,
                &M::portraitLightPrefab, &M::makeupLightPrefab, &M::localEventRoot, &M::LUT, &M::adjustColor,
                &M::skyColor, &M::FogHeight, &M::FogHorizontal, &M::EnablePP, &M::staticNPCIndecies,
                &M::StaticLights, &M::arrivalPoints, &M::departurePoints, &M::allPlanes, &M::testerBound,
                &M::npcPositionFinder, &M::doodadPositionFinder, &M::questPointPositionFinder,
                &M::manualNpcPositionFinder, &M::manualDoodadPositionFinder, &M::planeEntranceFinder,
                &M::aiSweepLine, &M::flaggedAreas>();
}

void MapLoader::Started() {
    AppFacade::Instance()->SendMessageCommand("UpdateMessage", std::string("Map Loader Start"));
    InitPlaces();
    LoadSpawnText();
    StartRoutine(LoadLightmaps());
    MakeBlocks();
    // MakeBlocks may have handed the level over, and what that set off may have unloaded the map;
    // preloads begun now would come after UnloadMap has released everything.
    if (unloaded_) return;
    StartRoutine(PreloadAll());
    CollectLayers();
    LevelManager::Instance()->SetCurrentMapLoader(this);
}

void MapLoader::Destroyed() {
    UnloadMap();
}

// Nothing reads the text yet; a level that names one that isn't there is incomplete and never handed over.
void MapLoader::LoadSpawnText() {
    if (spawnPath.empty()) {
        spawnLoaded = true;
        return;
    }
    ++loadCount;
    spawnAssetLoader = Corvel::AssetFileLoader::Load(
        spawnPath, {this, [this](bool, const Corvel::LoadedObject& result) {
                        ++loadCompleteCount;
                        if (const auto* text = dynamic_cast<const engine::TextAsset*>(result.get())) {
                            spawnContent = text->Text();
                            spawnLoaded = true;
                            HandOverWhenReady();
                        } else {
                            LogMgr::ErrorParam(LogMgr::Map, "text asset error:{0}", spawnPath);
                        }
                    }});
}

void MapLoader::HandOverWhenReady() {
    // Called from both ends, after the blocks and after the text. The earlier call stops here, so
    // the order in which they finish doesn't matter.
    if (!blocksLoaded || !spawnLoaded || unloaded_) return;
    LevelManager* level = LevelManager::Instance();
    level->AssignMapLoader(this);
    if (unloaded_) return;  // the scripts that were asked went elsewhere
    level->AssignLightConfigProvider(this);
    AppFacade::Instance()->SendMessageCommand("SceneLoaded");
}

// --- Blocks

void MapLoader::MakeBlocks() {
    engine::SceneObject* root = Owner();
    activeInsRoot = engine::SceneObject::Create("activeInsRoot");
    activeInsRoot->SetParent(root);
    engine::SceneObject* blockRoot = engine::SceneObject::Create("BlockRoot", root);
    const auto& block = game::Env().standardBlock;
    if (mapNode) {
        // Block loaders and instance loaders keep addresses of these elements, so neither vector
        // may grow or shrink afterwards.
        instanceNodes_ = std::exchange(mapNode->insNodes, {});
        blockNodes_ = std::exchange(mapNode->blockNodes, {});
    }
    if (!block && !blockNodes_.empty()) {
        LogMgr::ErrorParam(LogMgr::Map, "There is no standardBlock: the level stays empty");
    }
    if (block) {
        for (const BlockNode& node : blockNodes_) {
            if (node.insIds.empty()) continue;
            engine::SceneObject* object = block->Instantiate(blockRoot);
            const bool hasBounds = node.bounds.extents != engine::zero3;
            object->name = node.name;
            object->SetLayer(GameConst::Layers::BlockRange);
            // Extents are half the size: (5, 2, 5) gives a scale of (10, 4, 10). Zero extents mean
            // that there are no bounds, and the node's own position and scale are used.
            object->GetTransform()->SetPosition(hasBounds ? node.bounds.center : node.position);
            object->GetTransform()->SetLocalScale(hasBounds ? node.bounds.extents * 2.0f : node.Scale);
            auto* loader = object->GetComponent<BlockLoader>();
            if (!loader) loader = object->AddComponent<BlockLoader>();
            loader->Set(node, *this);
            auto* collider = object->GetComponent<engine::BoxCollider>();
            if (!collider) collider = object->AddComponent<engine::BoxCollider>();
            collider->SetTrigger(true);
            if (auto* renderer = object->GetComponent<engine::Renderer>()) renderer->SetEnabled(false);
            blockLoaders_.emplace_back(loader);
        }
    }
    for (const InstanceNode& node : instanceNodes_) {
        // Of two equal ids emplace keeps the first; the loader made for the second is dropped at
        // once.
        if (instLoaders.emplace(node.instanceId, std::make_unique<InstanceLoader>(node, *this)).second)
            continue;
        LogMgr::ErrorParam(LogMgr::Map, "Two things of the level have the instanceId {0}: {1} is left out",
                           node.instanceId, node.prefabPath);
    }
    blocksLoaded = true;
    HandOverWhenReady();
}

InstanceLoader* MapLoader::LoadInstance(int insId) {
    const auto found = instLoaders.find(insId);
    if (found == instLoaders.end() || unloaded_) return nullptr;
    InstanceLoader* loader = found->second.get();
    const auto leaving = std::find(pendingUnloaders_.rbegin(), pendingUnloaders_.rend(), loader);
    // A reference still waiting to be given back is kept instead. The loader's count hasn't gone
    // down yet, so taking the entry out of the queue is enough.
    if (leaving != pendingUnloaders_.rend()) {
        // The base of a reverse iterator lies one past the element found: for B in A, B, C it is
        // C, so the iterator goes one further first.
        pendingUnloaders_.erase(std::next(leaving).base());
    } else {
        pendingLoaders_.push_back(loader);
        loadingSet.insert(insId);
    }
    return loader;
}

void MapLoader::UnloadInstance(InstanceLoader& loader, bool isForce) {
    if (isForce) return loader.Unload(true);
    const auto waiting = std::find(pendingLoaders_.rbegin(), pendingLoaders_.rend(), &loader);
    // The count rises only in InstanceLoader::Load, so a load still in the queue is given back by
    // dropping its entry. Entries for the same loader are interchangeable, whichever block asked.
    if (waiting != pendingLoaders_.rend()) {
        pendingLoaders_.erase(std::next(waiting).base());
    } else {
        pendingUnloaders_.push_back(&loader);
    }
}

void MapLoader::Update() {
    if (engine::Time::Scale() == 0) CountStep();  // there are no fixed steps then
    StartLoads();
    DoUnloads();
    if (testerBound)
        activePlaneBounds = engine::Bounds::FromCorners(testerBound->GetMin(), testerBound->GetMax());
}

// Placing something runs its hooks, which may ask for more or leave the level.
void MapLoader::StartLoads() {
    for (size_t started = 0; !pendingLoaders_.empty();) {
        // Two limits of 4: with 3 loads unanswered one more may start, while loads that are
        // answered at once leave the working set again and are held back by started. Behind the
        // loading screen neither applies, and the queue is emptied in one call.
        if (!upper_rooms::isLoading && (workingLoaders_.size() >= loadsAtOnce || started >= loadsAtOnce))
            break;
        InstanceLoader* loader = pendingLoaders_.front();
        // Out of the queue and into the working set before Load, which may answer before it
        // returns: the answer takes the loader out of the set, and its hooks may change the queue.
        pendingLoaders_.pop_front();
        workingLoaders_.insert(loader);
        if (loader->Load()) ++started;
    }
}

void MapLoader::DoUnloads() {
    // Counted from now, not from the start of the frame: begun at 0.010 s, it ends at 0.014 s. The
    // time is looked at between unloads, so a slow one can run over.
    const double end = engine::SecondsInFrame() + unloadSeconds;
    while (!pendingUnloaders_.empty() && engine::SecondsInFrame() < end) {
        InstanceLoader* loader = pendingUnloaders_.front();
        pendingUnloaders_.pop_front();
        loader->Unload(false);
    }
}

void MapLoader::OnInstanceLoaded(InstanceLoader& loader, engine::SceneObject* inst) {
    workingLoaders_.erase(&loader);
    // A null instance only frees the slot: it stands for a further reference or a load that was
    // given up.
    if (!inst || unloaded_) return;
    const int id = loader.Id();
    if (loadedSet.emplace(id, inst).second) inst->SetParent(activeInsRoot.Get(), false);
    mapFlagDirector.OnInstanceLoaded(inst, id);
    roleFlagDirector.OnInstanceLoaded(inst, id);
    for (PlaneInfo& plane : allPlanes) {
        plane.mapFlagDirector.OnInstanceLoaded(inst, id);
        plane.roleFlagDirector.OnInstanceLoaded(inst, id);
    }
    LevelManager::Instance()->OnInstanceLoaded(inst, id);
}

// Counts as answered, so that the level starts without it.
void MapLoader::OnInstanceFailed(InstanceLoader& loader) {
    workingLoaders_.erase(&loader);
    // Without its id in loadingSet the failed instance no longer adds to the total in
    // LoadingProgress.
    loadingSet.erase(loader.Id());
}

void MapLoader::OnInstanceUnloaded(InstanceLoader& loader) {
    loadingSet.erase(loader.Id());
    // What wasn't placed wasn't announced either, so the level manager isn't told that it goes.
    if (loadedSet.erase(loader.Id()) == 0) return;
    LevelManager::Instance()->OnInstanceUnloaded(loader.Id());
}

engine::SceneObject* MapLoader::FindLoadedInstance(int instId) const {
    const auto found = loadedSet.find(instId);
    return found == loadedSet.end() ? nullptr : found->second.Get();
}

// The player's sight is switched on when the scene is there, and has to touch the blocks before anything is asked for.
void MapLoader::CountStep() {
    if (fixedSteps_ < 2 && LevelManager::Instance()->Stage() == LevelManager::LoadStage::LOADMAP)
        ++fixedSteps_;
}

float MapLoader::LoadingProgress() const {
    if (fixedSteps_ < 2) return 0;
    // Ids stay in loadingSet after placing, and a queued load counts once more in pendingLoaders_.
    // Example: loadCount 3, 10 ids, 6 queued and 2 preloads make 21; with 2 files, 1 preload and 4
    // instances done, progress is 7 / 21, a third. With the queue empty and everything done it is
    // 15 / 15.
    const size_t total =
        static_cast<size_t>(loadCount) + loadingSet.size() + pendingLoaders_.size() + preloadStateList.size();
    const size_t done = static_cast<size_t>(loadCompleteCount + preloadedCount) + loadedSet.size();
    return total == 0 ? 1 : static_cast<float>(done) / static_cast<float>(total);
}

// --- Baked light: first all colours, then all directions, then all shadows, one texture at a time

engine::Routine MapLoader::LoadLightmap(const std::string& path, std::shared_ptr<engine::Texture>& texture) {
    // Path and texture are references and have to outlive the wait below; LoadLightmaps keeps what
    // they refer to in its own frame.
    if (path.empty()) co_return;
    ++loadCount;
    const auto loader = Corvel::AssetFileLoader::Load(path);
    // UnloadMap releases the loader through this list, even when the routine is stopped in the
    // middle of its wait.
    textureLoaders.push_back(loader);
    co_await engine::WaitUntil([&] { return loader->IsCompleted(); });
    texture = loader->Asset<engine::Texture>();
    ++loadCompleteCount;
}

engine::Routine MapLoader::LoadLightmaps() {
    std::vector<engine::Lightmap> lightmaps;
    if (needLoadLightmap && mapNode) {
        // A copy, because the map node may go while this routine waits.
        const std::vector<LightmapData> stored = mapNode->lightmaps;
        // Sized before the first wait, since LoadLightmap writes through references to the
        // elements.
        lightmaps.resize(stored.size());
        for (size_t i = 0; i < stored.size(); ++i)
            co_await LoadLightmap(stored[i].farPath, lightmaps[i].color);
        for (size_t i = 0; i < stored.size(); ++i)
            co_await LoadLightmap(stored[i].nearPath, lightmaps[i].direction);
        for (size_t i = 0; i < stored.size(); ++i) {
            co_await LoadLightmap(stored[i].shadowMask, lightmaps[i].shadowMask);
        }
    }
    LogMgr::LogParam(LogMgr::Resource, "OnLightmapLoaded");
    const auto name = [](const auto& texture) { return texture ? texture->name : std::string("null"); };
    for (size_t i = 0; i < lightmaps.size(); ++i) {
        LogMgr::LogParam(LogMgr::Map, "lightmap index={0} far={1} near={2},shadow={3}", i,
                         name(lightmaps[i].color), name(lightmaps[i].direction),
                         name(lightmaps[i].shadowMask));
    }
    engine::RenderSettings& settings = engine::RenderSettings::Get();
    // Replaced in one go after the last texture; instances placed earlier may already carry
    // indexes into this list. Without baked light the list becomes empty, and the message below is
    // still sent.
    settings.lightmaps = std::move(lightmaps);
    settings.lightmapMode = engine::LightmapMode::Color;
    AppFacade::Instance()->SendMessageCommand("SceneLightLoaded");
    LogMgr::LogParam(LogMgr::Resource, "OnLightmapLoaded finished, lightmapsMode={0}",
                     DescribeEnum(settings.lightmapMode).NameOf(static_cast<int64_t>(settings.lightmapMode)));
}

// --- What every level needs soon

engine::Routine MapLoader::PreloadAll() {
    ReleaseAllPreload();
    std::vector<std::string> paths;
    for (const std::string& path : game::Env().PublicLevelPreloadAssets) {
        // A path that is listed twice is loaded once, so it counts once in the progress too.
        if (!path.empty() && std::find(paths.begin(), paths.end(), path) == paths.end())
            paths.push_back(path);
    }
    estimatedNPCCount += static_cast<int>(paths.size());
    for (const std::string& path : paths) {
        LogMgr::WarningParam(LogMgr::Character, "preload asset:{0}", path);
        preloadStateList.push_back(PoolAssetManager::Instance()->LoadAsset(
            PoolType::General, path, {this, [this](bool, engine::SceneObject*) { ++preloadedCount; }}));
        // Behind the loading screen nobody minds a long frame, but each one more makes the wait longer.
        if (!upper_rooms::isLoading) co_await engine::EndOfFrame{};
    }
}

void MapLoader::ReleaseAllPreload() {
    for (const PoolAssetLoadStatePtr& state : std::exchange(preloadStateList, {})) {
        if (auto* pool = PoolAssetManager::Instance(); pool && state) pool->UnloadAsset(state);
    }
    // The count goes back together with the list; otherwise old arrivals would count as progress
    // of the next preload.
    preloadedCount = 0;
}

// Nobody counts what has arrived.
bool MapLoader::NPCPreloadingFinished() const {
    return estimatedNPCCount == 0;
}

float MapLoader::NPCPreloadingProgress() const {
    return estimatedNPCCount == 0 ? 1.0f : 0.0f;
}

// --- The end

void MapLoader::UnloadMap() {
    // Set before anything else: calls below may come back here, and LoadInstance returns null from
    // now on.
    if (std::exchange(unloaded_, true)) return;
    // The lightmap routine may be waiting on a loader that is released next, so it is stopped
    // first.
    StopAllRoutines();
    for (const auto& loader : std::exchange(textureLoaders, {})) loader->Release();
    engine::RenderSettings::Get().lightmaps.clear();
    for (PlaneInfo& plane : allPlanes) {
        plane.mapFlagDirector.OnDestroy();
        plane.roleFlagDirector.OnDestroy();
    }
    mapFlagDirector.OnDestroy();
    roleFlagDirector.OnDestroy();
    pendingUnloaders_.clear();
    for (const auto& block : std::exchange(blockLoaders_, {})) {
        if (!block) continue;
        // Placed instances leave through OnInstanceUnloaded, which tells the level manager only of
        // ids in loadedSet. The sets are therefore cleared after this and not before.
        block->ForceUnloadAllInstances();
        block->Owner()->Destroy();
    }
    // What was asked for without a block.
    for (const auto& [id, loader] : instLoaders) {
        if (loader->IsLoaded()) loader->Unload(true);
    }
    Owner()->ForEachComponent<MapBlockEventArea>([](MapBlockEventArea* area) { area->DoDestroy(); }, true);
    pendingLoaders_.clear();
    workingLoaders_.clear();
    loadingSet.clear();
    loadedSet.clear();
    // The instance loaders stay: one of them may be placing what has brought us here.
    if (const auto loader = std::exchange(spawnAssetLoader, nullptr)) loader->Release();
    ReleaseAllPreload();
}
