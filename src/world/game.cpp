/*
 * Looks each answer up afresh and stores nothing, testing the managers for null first, so callers
 * must expect null from the two pointer queries.
 */
#include "world/game.h"

#include "camera/input/input_manager.h"
#include "core/upper_rooms.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/actor.h"
#include "tools/show_game_controller.h"

namespace game {

MainRole* PlayerRole() {
    const EntityManager* manager = EntityManager::Instance();
    return manager ? manager->MainRole() : nullptr;
}

Actor* Controlled() {
    const InputManager* input = InputManager::Instance();
    return input ? input->ControllingActor() : nullptr;
}

bool IsPlaying() {
    return upper_rooms::isGamePlaying;
}

// The controller's mere existence decides; its state isn't asked.
bool IsShowcase() {
    return ShowGameController::Instance() != nullptr;
}

}  // namespace game
