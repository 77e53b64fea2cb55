#include "world/game.h"

#include "camera/input/input_manager.h"
#include "engine/base/guard.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/actor.h"
#include "start/game_helper.h"
#include "start/game_state_manager.h"
#include "tools/show_game_controller.h"

namespace game {

const VoskStaticDataCenter* Data() {
    return GameHelper::GetStaticDataCenter();
}

const EnvVar& Env() {
    const VoskStaticDataCenter* data = Data();
    if (const EnvVar* values = data ? data->envVar.Get() : nullptr) return *values;
    static const EnvVar& defaults = *new EnvVar;
    return defaults;
}

MainRole* PlayerRole() {
    const EntityManager* manager = EntityManager::Instance();
    return manager ? manager->MainRole() : nullptr;
}

Actor* Controlled() {
    const InputManager* input = InputManager::Instance();
    return input ? input->ControllingActor() : nullptr;
}

bool IsPlaying() {
    const GameStateManager* states = GameStateManager::Instance();
    return states && states->IsGamePlaying;
}

bool IsShowcase() {
    return ShowGameController::IsRunning();
}

TarnGame::LuaManager::Arguments CallFightWith(std::string_view function,
                                              std::span<const engine::script::Value> args) {
    TarnGame::LuaManager::Arguments results;
    engine::CallGuarded(
        function, [&] { results = TarnGame::LuaManager::CallMethodWith("Game.Fight", function, args); });
    return results;
}

}  // namespace game
