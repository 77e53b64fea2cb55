#include "world/level_manager.h"

#include "core/game_const.h"
#include "data/schema/maps.h"
#include "data/static_data_center.h"
#include "engine/asset/asset_bundle.h"
#include "engine/base/format.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "launcher/launcher_update.h"
#include "resources/loaders/asset_file_loader.h"
#include "start/game_helper.h"
#include "start/game_state_manager.h"

void LevelManager::LoadLevelScene(int levelId, bool) {
    GameStateManager::Instance()->OnLevelFinish();
    StartRoutine(OpenLevel(levelId));
}

engine::Routine LevelManager::OpenLevel(int levelId) {
    co_await engine::NextFrame{};
    co_await OpenScene(levelId);
    GameStateManager::Instance()->OnLevelLoaded();
    GameStateManager::Instance()->OnLevelStart();
    GameStateManager::Instance()->OnLevelLoadingFinish();
    auto* launcher = TarnGame::Launcher::LauncherUpdate::GetInstance();
    if (launcher && engine::World::Get().SceneName() == "Login") {
        launcher->loginProgress = 1;
        launcher->loginSceneOk = true;
    }
}

// A level without a scene changes nothing.
engine::Routine LevelManager::OpenScene(int levelId) {
    const VoskStaticDataCenter* center = GameHelper::GetStaticDataCenter();
    const auto* row = center && center->mapTable ? center->mapTable->findItemWithId(levelId) : nullptr;
    if (!row || row->path.empty()) co_return;
    const std::string path = engine::Format("{0}{1}", row->path, GameConst::sceneFileExt);
    const auto loader = Corvel::AssetFileLoader::Load(path);
    co_await loader;
    const std::string_view name = row->path.View().substr(row->path.View().rfind('/') + 1);
    if (const auto scene = engine::AssetBundle::FindScene(name)) {
        engine::World::Get().ChangeScene(name, scene.get());
    }
    loader->Release();
}
