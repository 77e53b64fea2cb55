/*
 * Asks the static data manager afresh on each call, so callers see the data as soon as it is
 * there.
 */
#include "data/game_data.h"

#include "core/upper_rooms.h"
#include "data/static_data_manager.h"

namespace game {

const VoskStaticDataCenter* Data() {
    if (!upper_rooms::isGameMode) return nullptr;
    const StaticDataManager* manager = StaticDataManager::Instance();
    return manager ? manager->DataCenter() : nullptr;
}

const EnvVar& Env() {
    const VoskStaticDataCenter* data = Data();
    if (const EnvVar* values = data ? data->envVar.Get() : nullptr) return *values;
    // Never deleted, so the reference stays valid even during shutdown.
    static const EnvVar& defaults = *new EnvVar;
    return defaults;
}

}  // namespace game
