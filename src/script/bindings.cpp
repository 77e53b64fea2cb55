#include "script/bindings.h"

#include "core/client_types.h"
#include "engine/engine_types.h"
#include "engine/script/binder.h"

void BindAll(engine::script::State& state) {
    state.Bind(engine::script::BindFound<engine::EngineClasses>);
    state.Bind(engine::script::BindFound<ClientClasses>);
}
