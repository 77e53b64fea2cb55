/*
 * Registers the engine's own types first, then the client's.
 */
#include "core/client_types.h"

#include "engine/engine_types.h"
#include "engine/reflect/type_info.h"

void RegisterClientTypes() {
    engine::RegisterEngineTypes();
    engine::RegisterTypes(ClientClasses());
}
