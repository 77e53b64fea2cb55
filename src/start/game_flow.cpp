/*
 * Collects the components of its scene object that implement IGameFlow and passes each notice to
 * those that still exist.
 */
#include "start/game_flow.h"

#include "engine/scene/scene_object.h"

void GameFlow::InitManagers() {
    // Cleared first, so that a second call doesn't list a manager twice.
    managers.clear();
    for (engine::Component* component : Owner()->Components()) {
        if (auto* manager = dynamic_cast<IGameFlow*>(component)) managers.emplace_back(manager);
    }
}

void GameFlow::Tell(void (IGameFlow::*notice)()) {
    for (const engine::Ref<IGameFlow>& manager : managers) {
        if (manager) engine::CallGuarded("A notice of the game flow", [&] { (manager.Get()->*notice)(); });
    }
}
