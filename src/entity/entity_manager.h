#pragma once
// Knows every character, creature and thing of the game world by its unique id; the scripts tell it who
// appears, moves and goes.

#include "core/i_game_flow.h"
#include "core/i_module_initable.h"
#include "core/singleton.h"

class EntityManager : public VoskSingleton<EntityManager>, public ReadyModule, public IGameFlow {
    TARN_TYPE(EntityManager, VoskSingleton, "EntityManager")
};
