#include "core/client_types.h"

#include "core/start_up.h"
#include "data/data_types.h"
#include "engine/engine_types.h"

void RegisterClientTypes() {
    engine::RegisterEngineTypes();
    RegisterDataTypes();
    start_up::RegisterManagerTypes();
}
