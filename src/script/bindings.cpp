#include "script/bindings.h"

#include "engine/engine_types.h"
#include "engine/script/binder.h"
#include "start/client_types.h"

void BindAll(engine::script::State& state) {
    state.Bind(engine::script::BindFound<engine::EngineClasses>);
    state.Bind(engine::script::BindFound<ClientClasses>);
}
