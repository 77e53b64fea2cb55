/*
 * Fills a script state with the classes that the binder has found, and draws file limits at two
 * levels: one for that state, one for the client as a whole.
 */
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
    // A copy, as folders are appended to it. The content and package paths go into a list of their
    // own.
    std::vector<std::string> writable = named;
    const std::string& data = Application::PersistentDataPath();
    // The large ones may be links to another disk.
    for (const char* folder : {"", "/upd", "/Log"}) writable.push_back(data + folder);
    engine::LimitFiles(writable, {Application::ContentPath(), Application::PackagePath()});
}
