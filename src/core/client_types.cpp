#include "core/client_types.h"

#include "data/data_types.h"
#include "engine/engine_types.h"

void RegisterClientTypes() {
    engine::RegisterEngineTypes();
    RegisterDataTypes();
}
