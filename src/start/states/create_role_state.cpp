/*
 * Lets the player make a role in level 101: entering asks for the level, the window opens once it
 * has loaded, and finishing clears up actors and windows before the scene goes.
 */
#include "start/states/create_role_state.h"

#include "appearance/dress/dress_room_list.h"
#include "camera/camera_manager.h"
#include "engine/scene/world.h"
#include "ui/ui_manager.h"
#include "world/game.h"
#include "world/level_manager.h"

void CreateRoleState::OnEnter(const Arguments& args) {
    GameState::OnEnter(args);
    LevelManager::Instance()->LoadLevelScene(101, true);
    CameraManager::Instance()->ToggleShadowCtrl(false);
}

void CreateRoleState::OnLevelLoaded() {
    UIManager::Instance()->Show("CreateRoleWindow");
    GameState::OnLevelLoaded();
}

// The actors go back to their pools before their scene goes.
void CreateRoleState::OnLevelFinish() {
    const engine::SceneObject* object = engine::World::Get().FindObject("RoomList");
    // Without the object or its DressRoomList there are no actors to give back, and the windows
    // are hidden all the same.
    if (auto* rooms = object ? object->GetComponent<DressRoomList>() : nullptr) rooms->BeforeDestroy();
    UIManager::Instance()->HideAllWindows();
    GameState::OnLevelFinish();
}

void CreateRoleState::OnExit() {
    GameState::OnExit();
    game::CallFight("OnCreateRoleStateExit");
}
