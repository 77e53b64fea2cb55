#include "script/bindings.h"

#include "data/bind_data.h"
#include "engine/bind_engine.h"
#include "engine/script/state.h"
#include "launcher/bind_launcher.h"
#include "messages/bind_events.h"
#include "messages/bind_records.h"
#include "net/bind_network.h"
#include "resources/bind_resources.h"
#include "start/bind_start.h"

void BindAll(engine::script::State& state) {
    for (const engine::script::BindFunction bind :
         {engine::BindEngine, BindCore, BindData, BindLauncher, BindEvents, BindNetwork, BindRecords,
          BindResources, BindScripts}) {
        state.Bind(bind);
    }
}
