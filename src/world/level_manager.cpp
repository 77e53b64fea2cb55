#include "world/level_manager.h"

#include <cmath>
#include <filesystem>

#include "camera/camera_manager.h"
#include "camera/player_camera_control.h"
#include "core/app_const.h"
#include "core/game_const.h"
#include "core/log.h"
#include "data/schema/maps.h"
#include "data/schema/windows.h"
#include "data/static_data_manager.h"
#include "engine/asset/asset_bundle.h"
#include "engine/base/guard.h"
#include "engine/base/text.h"
#include "engine/base/time.h"
#include "engine/navigation/navigation.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "engine/ui/rect_transform.h"
#include "engine/web/http.h"
#include "entity/components/server_cache_com.h"
#include "entity/model/actor.h"
#include "entity/proxies/actor_proxy.h"
#include "launcher/launcher_update.h"
#include "launcher/util.h"
#include "start/game_state_manager.h"
#include "tools/collecting_data.h"
#include "ui/ui_manager.h"
#include "world/game.h"
#include "world/loading.h"
#include "world/streaming/map_loader.h"

namespace {

// How far the file of the scene is after each phase, in percent.
constexpr float unloaded = 25, halfLoaded = 50, nearlyLoaded = 80;
// And the bar, of which that file has a share. The rest is the screen's.
constexpr float fileShare = 0.5f, sceneOpened = 45;
constexpr int mostTries = 3;  // of a scene that is on the device

void Tell(void (GameStateManager::*notice)()) {
    engine::CallGuarded("A game state", [&] { (GameStateManager::Instance()->*notice)(); });
}

bool HasGround() {
    constexpr float anywhere = 10000;
    return engine::Navigation::NearestPoint(engine::Vec3(0), anywhere).has_value();
}

std::string SceneName(const std::string& sceneFilePath) {
    return std::filesystem::path(sceneFilePath).stem().string();
}

std::string ScenePath(const VoskStaticDataMapEle& scene) {
    return engine::Format("{0}{1}{2}", scene.path, scene.isGame ? "export" : "", GameConst::sceneFileExt);
}

bool IsLoginScene(std::string_view sceneFilePath) {
    return sceneFilePath.starts_with(LevelManager::loginScenePath) &&
           sceneFilePath.substr(LevelManager::loginScenePath.size()) == GameConst::sceneFileExt;
}

// In real time, since scripts may have stopped the game's clock.
engine::Routine PauseBeforeRetry() {
    const double end = engine::Time::RealExact() + 1;
    co_await engine::WaitUntil([&] { return engine::Time::RealExact() >= end; });
}

// Some bundles may still have to come over the network.
bool IsContentComplete() {
    const auto* launcher = TarnGame::Launcher::LauncherUpdate::GetInstance();
    return !launcher || launcher->AddonIsComplete();
}

}  // namespace

// --- The panel

engine::Routine LevelManager::Init() {
    if (std::exchange(isInitiated_, true)) co_return;  // the scripts may ask again
    co_await engine::WaitUntil([] { return StaticDataManager::Instance()->InitProgress() >= 1; });
    const auto* row = game::Row(&VoskStaticDataCenter::uiTable, "Loading");
    if (!row) {
        LogMgr::ErrorParam(LogMgr::UI, "Loading Panel Data not found:{0}", "Loading");
        isPanelKnown_ = true;
        co_return;
    }
    uiLoader = Corvel::AssetFileLoader::Load(row->prefabPath);
    co_await engine::WaitUntil([this] { return !uiLoader || uiLoader->IsCompleted(); });
    const auto source = uiLoader ? uiLoader->Asset<engine::Template>() : nullptr;
    const engine::RectTransform* canvas = UIManager::Instance()->CanvasRoot();
    if (source && canvas) {
        engine::SceneObject* panel = source->Instantiate(canvas->Owner());
        panel->SetActive(false);
        loadingRoot = panel->GetComponent<Loading>();
        if (!loadingRoot) LogMgr::ErrorParam(LogMgr::UI, "{0} is no loading panel", row->prefabPath);
    }
    isPanelKnown_ = true;
}

void LevelManager::Destroyed() {
    if (const auto loader = std::exchange(uiLoader, nullptr)) loader->Release();
    VoskSingleton::Destroyed();
}

void LevelManager::ShowProgress(float percent) {
    Loading::SetSlider(loadingRoot.Get(), percent);
}

// --- Requests

void LevelManager::LoadLevelScene(int levelId, bool async) {
    if (levelId == requestLoadSceneId) {
        LogMgr::LogAlertFormat("error: load level {0} more than one time", levelId);
        return;
    }
    requestLoadSceneId = levelId;
    LoadLevelSceneImp(levelId, async);
    teleportGoFunc(levelId);
}

LevelManager::SceneCompareResult LevelManager::CompareToLoadSceneId(int toLoadId) const {
    if (!currentScene) return SceneCompareResult::Different;
    if (toLoadId == currentScene->Id) return SceneCompareResult::Same;
    const auto* row = game::Row(&VoskStaticDataCenter::mapTable, toLoadId);
    if (!row) return SceneCompareResult::Different;
    const int main = row->BelongTo, currentMain = currentScene->BelongTo;
    const bool isPlane = main != 0 && (main == currentScene->Id || main == currentMain);
    const bool isMainOfPlane = currentMain != 0 && currentMain == toLoadId;
    return isPlane || isMainOfPlane ? SceneCompareResult::Plane : SceneCompareResult::Different;
}

void LevelManager::LoadLevelSceneImp(int levelId, bool async) {
    if (CollectingData* recorder = CollectingData::Instance()) recorder->SetLevelId(levelId);
    currentLevelId = levelId;
    switch (CompareToLoadSceneId(levelId)) {
        case SceneCompareResult::Same:
            // The state that is left goes only when a level has loaded.
            if (GameStateManager::Instance()->IsTransition() && !IsLevelLoading()) break;
            requestLoadSceneId = 0;
            ReplayCache();
            game::CallFight("OnLevelJumpPosition");
            return Tell(&GameStateManager::OnLevelLoadingFinish);
        case SceneCompareResult::Plane:
            return SwitchPlane(levelId);
        default:
            break;
    }
    const uint32_t request = ++request_;
    sceneRoutine_.Stop();
    loadingLevelId = 0;
    if (async) {
        Tell(&GameStateManager::OnLevelFinish);
        // The scripts that heard of it may have asked for another level.
        if (request != request_) return;
        UnloadCurrentLevel();
        loadingLevelId = levelId;
        StartRoutine(sceneRoutine_, LoadBehindPanel(levelId));
        return;
    }
    // A panel that is up for an older request follows this one.
    LeaveCurrentLevel();
    Tell(&GameStateManager::OnLevelFinish);
    if (request != request_) return;
    if (FindScene(levelId)) {
        StartRoutine(sceneRoutine_, LoadAtOnce(ScenePath(*currentScene)));
    } else if (!Loading::isLoading) {
        Tell(&GameStateManager::OnLevelLoadingFinish);  // no panel does it, and the player is nowhere
    }
}

// Costs no frame, unless the scene was being loaded already or has to be fetched.
engine::Routine LevelManager::LoadAtOnce(std::string sceneFilePath) {
    levelAssetLoader = Corvel::AssetFileLoader::Load(sceneFilePath, {}, Corvel::LoaderMode::Sync);
    co_await engine::WaitUntil([this] { return !levelAssetLoader || levelAssetLoader->IsCompleted(); });
    stage = LoadStage::LOADSCENE;
    FreeMemory();
    OpenScene(sceneFilePath);
    co_await FinishLoading();
}

// The panel shows first; its own routine then follows the load.
engine::Routine LevelManager::LoadBehindPanel(int levelId) {
    co_await engine::WaitUntil([this] { return isPanelKnown_; });
    currentLevelId = levelId;  // a plane may have been asked for meanwhile
    panelRoutine_.Stop();
    Loading::StartLoading(loadingRoot.Get());
    loadingLevelId = 0;
    const bool isKnown = FindScene(levelId);
    StartRoutine(panelRoutine_, Loading::LoadSceneByLevelManager(loadingRoot.Get()));
    if (!isKnown) co_return;
    co_await LoadingScene(ScenePath(*currentScene));
}

bool LevelManager::FindScene(int levelId) {
    stage = LoadStage::NONE;
    currentScene = game::Row(&VoskStaticDataCenter::mapTable, levelId);
    if (!currentScene) {
        LogMgr::ErrorParam(LogMgr::Map, "Level not found:{0}", levelId);
        return false;
    }
    stage = LoadStage::LOADASSET;
    return true;
}

void LevelManager::ReplayCache() {
    if (Actor* actor = game::Controlled()) actor->CacheCom()->ApplyCache(actor);
    CameraManager::Instance()->FollowPlayer();
}

void LevelManager::SwitchPlane(int levelId) {
    requestLoadSceneId = 0;
    PrepareSpawnData();
    PrepareQuestPoints();
    const auto* row = game::Row(&VoskStaticDataCenter::mapTable, levelId);
    currentScene = row;
    const uint32_t request = request_;
    if (mapLoader) {
        mapLoader->SwitchPlane(*row, *this);
        // A level that was entered by one of its planes has no ways out yet.
        if (mapLoader && !mapLoader->Owner()->Find("TeleportParent")) PrepareTeleportData();
        // Scripts that heard of areas being left may have left the whole level.
        if (request != request_) return;
    } else {
        // The map that still loads takes it over when it is there.
        LogMgr::ErrorParam(LogMgr::Map, "No maploader for levelId {0} on switch plane", levelId);
    }
    // Whoever has come across the edge on his own feet runs on; the server's word of his place is a little older.
    Actor* actor = game::Controlled();
    if (actor && actor->Proxy() && actor->IsActiveMoving())
        actor->CacheCom()->ForgetStopNear(actor->Proxy()->GetTransform()->Position(), 5);
    // Not at the end of the picture's wave, which would put him back.
    ReplayCache();
    CameraManager* cameras = CameraManager::Instance();
    const PlayerCameraControl* camera = cameras->PlayerCamera();
    if (camera && camera->IsEnableCamera()) cameras->ShowWaterDropScene({});
    if (IsInPlane()) {
        CreatePlaneEffect(mapLoader ? mapLoader->GetActivePlaneBounds() : FindPlaneBounds(levelId));
    } else {
        OnDeletePlaneEffect();
    }
    game::CallFight("OnLevelSwitchPlane");
}

// --- Leaving a level

void LevelManager::UnloadCurrentLevel() {
    // One that hasn't been handed over yet goes, too.
    auto* map = mapLoader ? mapLoader.Get() : dynamic_cast<MapLoader*>(currentMapLoader.Get());
    if (map) map->UnloadMap();
    mapLoader = nullptr;
    currentMapLoader = nullptr;
    lightConfigProvider = nullptr;
    if (const auto loader = std::exchange(levelAssetLoader, nullptr)) loader->Release();
    selectedTeleportRoute.reset();
    currentScene = nullptr;
    questPoints_.clear();
    instLoadCareMap.clear();
    OnDeletePlaneEffect();
}

void LevelManager::LeaveCurrentLevel() {
    UnloadCurrentLevel();
    engine::World::Get().ChangeScene("empty");
    FreeMemory();
}

void LevelManager::FreeMemory() {
    Corvel::AbstractResourceLoader::ForceGcCollect();
    Velder::Util::ClearMemory();
}

// --- A new scene

void LevelManager::OpenScene(const std::string& sceneFilePath) {
    const std::string name = SceneName(sceneFilePath);
    const auto scene = engine::AssetBundle::FindScene(name);
    if (!scene) {
        LogMgr::ErrorParam(LogMgr::Map, "The scene {0} can't be opened", sceneFilePath);
        currentScene = nullptr;  // so that the scripts lead the player elsewhere, as from an unknown level
    }
    engine::World::Get().ChangeScene(name, scene.get());
}

engine::Routine LevelManager::LoadingScene(std::string sceneFilePath) {
    const bool isLogin = IsLoginScene(sceneFilePath);
    if (isLogin) co_await FetchLoginTexts();
    engine::World::Get().ChangeScene("empty");
    FreeMemory();
    float shown = 1;
    ShowProgress(shown * fileShare);
    co_await engine::EndOfFrame{};
    // The launcher lets the rest of the data load after the log-in scene, which may have been left before it showed.
    if (!isLogin) {
        Loading::EndStart(loadingRoot.Get());
        co_await engine::WaitUntil([] { return StaticDataManager::Instance()->AllDataOk(); });
    }
    co_await LoadSceneAsset(sceneFilePath, shown);
    stage = LoadStage::LOADSCENE;
    ShowProgress(++shown * fileShare);
    co_await engine::EndOfFrame{};
    OpenScene(sceneFilePath);
    ShowProgress(sceneOpened);
    co_await engine::EndOfFrame{};
    co_await FinishLoading();
}

// What may come over the network is asked for again each second. What no catalogue names will never come, and what
// is damaged stays so: the level then starts empty, so that the player can go elsewhere.
engine::Routine LevelManager::LoadSceneAsset(const std::string& sceneFilePath, float& shown) {
    for (int tries = 1;; ++tries) {
        levelAssetLoader = Corvel::AssetFileLoader::Load(sceneFilePath);
        while (!levelAssetLoader->IsCompleted()) {
            const float target = unloaded + std::floor(levelAssetLoader->Progress() * 50);
            if (shown <= halfLoaded) {
                shown += shown < target ? 1 : 0.25f;
            } else {
                shown = std::min(shown + 0.1f, nearlyLoaded);
            }
            ShowProgress(shown * fileShare);
            co_await engine::EndOfFrame{};
        }
        if (!levelAssetLoader->IsError()) co_return;
        engine::LogError("加载场景错误：{0} {1}", levelAssetLoader->IsError(), SceneName(sceneFilePath));
        std::exchange(levelAssetLoader, nullptr)->Release(true);
        if (!Corvel::AssetFileLoader::IsKnown(sceneFilePath)) co_return;
        if (tries >= mostTries && IsContentComplete()) co_return;
        shown = std::min(shown, unloaded);
        co_await PauseBeforeRetry();
    }
}

engine::Routine LevelManager::FinishLoading() {
    if (!currentMapLoader) co_await engine::NextFrame{};
    if (!currentMapLoader) {
        LogMgr::ErrorParam(LogMgr::Map, "The scene of level {0} has no map loader", currentLevelId);
    }
    if (currentScene && currentScene->isGame && !HasGround()) {
        LogMgr::ErrorParam(LogMgr::Map, "Level {0} has no ground for \"Humanoid\": nobody can walk",
                           currentLevelId);
    }
    stage = LoadStage::LOADMAP;
    requestLoadSceneId = 0;
    Tell(&GameStateManager::OnLevelLoaded);
}

void LevelManager::Update() {
    if (stage == LoadStage::STARTMAP) {
        stage = LoadStage::NONE;
        Tell(&GameStateManager::OnLevelStart);
        ClearPreload();
    } else if (stage == LoadStage::LOADMAP) {
        const float progress = currentMapLoader ? std::min(currentMapLoader->LoadingProgress(), 1.0f) : 1;
        ShowProgress(std::lerp(sceneOpened, Loading::mapComplete, progress));
        if (progress < 1) return;
        currentMapLoader = nullptr;
        stage = LoadStage::STARTMAP;
    }
}

bool LevelManager::IsLevelLoading() const {
    return Loading::isLoading || stage == LoadStage::LOADASSET || stage == LoadStage::LOADSCENE ||
           stage == LoadStage::LOADMAP;
}

// --- From the map of the new scene

void LevelManager::SetCurrentMapLoader(IMapLoader* loader) {
    currentMapLoader = loader;
    if (loader) currentLoadingWaitingForFinished = loader->WaitForLoadingFinish();
}

void LevelManager::AssignMapLoader(MapLoader* loader) {
    mapLoader = loader;
    if (!loader) return;
    if (currentScene) loader->SwitchPlane(*currentScene, *this);
    // Flags call scripts, which may set others.
    for (const auto& [index, value] : engine::OrderedMap(roleVariableLookupTable)) {
        loader->roleFlagDirector.OnFlag(index, value);
    }
    if (mapLoader != loader) return;
    PrepareSpawnData();
    PrepareTeleportData();
    PrepareQuestPoints();
    // The player has changed to this plane before there was a map.
    if (mapLoader && acceptLoadState) CreatePlaneEffect(mapLoader->GetActivePlaneBounds());
}

// --- What the log-in shows: the list of servers and the notice

engine::Routine LevelManager::FetchLoginTexts() {
    serverList.reset();
    serverNotice.reset();
    const auto* launcher = TarnGame::Launcher::LauncherUpdate::GetInstance();
    if (launcher && !launcher->m_updConfig) serverList = serverNotice = "";  // nobody serves this client
    engine::RoutineHandle list, notice;
    if (!serverList) StartRoutine(list, FetchText("setserver", "", serverList));
    if (!serverNotice)
        StartRoutine(notice, FetchText("notice", "网络异常 获取服务器公告失败 ", serverNotice));
    co_await engine::WaitUntil([this] { return serverList && serverNotice; });
    game::CallFight("SetServerData", *serverList, *serverNotice);
}

engine::Routine LevelManager::FetchText(std::string command, std::string warning,
                                        std::optional<std::string>& text) {
    const uint32_t request = request_;
    while (request == request_) {
        const std::string address = Velder::AppConst::getWebUrl(command);
        const std::string shown = engine::Format("{0}?cmd={1}", engine::WithoutQuery(address), command);
        engine::Log("{0}", shown);
        const engine::WebRequest answer = engine::WebRequest::Get(address, engine::WebRequest::shortText);
        co_await engine::WaitUntil([&] { return answer.Done(); });
        if (request != request_) co_return;
        if (answer.Error().empty()) {
            text = engine::Trim(answer.Text());
            if (warning.empty()) engine::Log("{0}", *text);
            co_return;
        }
        if (!warning.empty()) engine::LogWarning("{0}{1}", warning, shown);
        co_await PauseBeforeRetry();
    }
}
