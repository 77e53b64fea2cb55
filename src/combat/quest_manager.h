/*
 * Declares a singleton with game flow callbacks, adding nothing beyond its TARN_TYPE.
 */
#pragma once
// The player's quests.

#include "core/i_game_flow.h"
#include "core/singleton.h"

class QuestManager : public VoskSingleton<QuestManager>, public IGameFlow {
    TARN_TYPE(QuestManager, VoskSingleton, "QuestManager")
};
