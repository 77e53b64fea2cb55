/*
 * Brings up the log-in scene in steps. Entering requests level 102, calls the scripts' reset and
 * loads three sound banks; once the level has loaded the asset pool is culled, and its start shows
 * the window and begins the music. Finishing stops the sound and hides the windows before the base
 * class finishes the level.
 */
#include "start/states/login_state.h"

#include "audio/wwise_manager.h"
#include "camera/camera_manager.h"
#include "engine/base/guard.h"
#include "resources/pool_asset_manager.h"
#include "script/lua_manager.h"
#include "ui/ui_manager.h"
#include "world/level_manager.h"

using TarnGame::WwiseManager;

void LoginState::OnEnter(const Arguments& args) {
    GameState::OnEnter(args);
    LevelManager::Instance()->LoadLevelScene(102, true);
    CameraManager::Instance()->ToggleShadowCtrl(false);
    engine::CallGuarded("Game.gFnLoginReset",
                        [] { TarnGame::LuaManager::CallMethod("Game", "gFnLoginReset"); });
    for (const std::string_view bank : {bankBgmReady, std::string_view("BGM_createRole"), bankHeroShow}) {
        WwiseManager::Instance()->LoadStaticBank(bank);
    }
}

// Whatever the game that was left has pooled isn't needed here.
void LoginState::OnLevelLoaded() {
    GameState::OnLevelLoaded();
    PoolAssetManager::Instance()->CullPool();
}

void LoginState::OnLevelStart() {
    GameState::OnLevelStart();
    UIManager::Instance()->Show("LoginWindowV2");
    WwiseManager* sound = WwiseManager::Instance();
    // Has to come before the music's event, since a stop posted afterwards would take the new
    // music with it.
    sound->PostEvent("Stop_All");
    sound->PostEventCoroutine(bankBgmReady, "Play_BGM_Hero", nullptr);
}

void LoginState::OnLevelFinish() {
    WwiseManager::Instance()->PostEvent("Stop_All");
    UIManager::Instance()->HideAllWindows();
    GameState::OnLevelFinish();
}
