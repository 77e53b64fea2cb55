#include "script/bindings.h"

#include "core/bind_core.h"
#include "data/bind_data.h"
#include "engine/bind_engine.h"
#include "engine/script/state.h"
#include "launcher/bind_launcher.h"
#include "net/bind_events.h"
#include "net/bind_network.h"
#include "net/bind_records.h"
#include "resources/bind_resources.h"

void BindAll(engine::script::State& state) {
    for (const engine::script::BindFunction bind :
         {engine::BindEngine, BindCore, BindData, BindLauncher, BindEvents, BindNetwork, BindRecords,
          BindResources, BindScripts}) {
        state.Bind(bind);
    }
}
