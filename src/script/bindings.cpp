#include "script/bindings.h"

#include "core/client_types.h"
#include "engine/application.h"
#include "engine/base/file_limits.h"
#include "engine/engine_types.h"
#include "engine/script/binder.h"
#include "engine/script/file_access.h"

void BindAll(engine::script::State& state) {
    state.Bind(engine::script::BindFound<engine::EngineClasses>);
    state.Bind(engine::script::BindFound<ClientClasses>);
    using engine::Application;
    ConfineFiles(state, Application::PersistentDataPath(), Application::ContentPath());
}

void LimitFilesToApp(const std::vector<std::string>& named) {
    using engine::Application;
    std::vector<std::string> writable = named;
    writable.push_back(Application::PersistentDataPath());
    engine::LimitFiles(writable, {Application::ContentPath(), Application::PackagePath()});
}
