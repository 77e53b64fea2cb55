/*
 * Runs a script as a scene component: the script file returns a table, and the component's life
 * events call functions of that table by name. Create sets the path and then calls Created itself,
 * which loads the table through Init and Reload before "Awake" runs. CallLuaFunction is the way
 * into the table for all of them, so a missing entry is skipped and a wrong one throws, whichever
 * event asked.
 */
#include "ui/scripts/lua_behaviour.h"

#include "core/debuger.h"
#include "engine/scene/scene_object.h"
#include "engine/script/binder.h"
#include "script/lua_manager.h"

using engine::script::Function;
using engine::script::Table;
using engine::script::Value;

namespace Thessel {

void LuaBehaviour::Describe(engine::TypeBuilder<LuaBehaviour>& type) {
    type.Fields<&LuaBehaviour::LuaPath>();
}

LuaBehaviour* LuaBehaviour::Create(engine::SceneObject& object, const std::string& path) {
    for (engine::Component* component : object.Components()) {
        auto* known = engine::As<LuaBehaviour>(component);
        if (known && known->LuaPath == path) return known;
    }
    auto* made = object.AddComponent<LuaBehaviour>();
    made->LuaPath = path;
    try {
        made->Created();  // it came to life without a script
    } catch (...) {
        // Once a table is there, a throwing "Awake" leaves the component in place, and a later
        // Create with the same path returns it.
        if (!made->_cacheTable) made->DestroyNow();  // nobody shall take it for one that works
        throw;
    }
    return made;
}

void LuaBehaviour::Created() {
    // isAwake keeps a second call from loading the script anew and running "Awake" twice.
    if (LuaPath.empty() || isAwake) return;
    isAwake = true;
    Init();
    CallLuaFunction("Awake", {_cacheTable, this});
}

void LuaBehaviour::Reload() {
    // Only the table is replaced: "Awake" doesn't run again, and nothing is carried over from the
    // old table.
    _cacheTable = TarnGame::LuaManager::Instance()->DoFile<Value>(LuaPath).As<Table>();
    Corvel::Debuger::Assert(_cacheTable, "{0} Script Must Return Lua Table with functions!", LuaPath);
}

void LuaBehaviour::Destroyed() {
    if (isAwake) CallLuaFunction("OnDestroy", {_cacheTable, this});
}

LuaBehaviour::Arguments LuaBehaviour::CallLuaFunction(std::string_view name, const Arguments& args) {
    if (!_cacheTable) throw std::runtime_error(engine::Format("{0}: cannot get table!", LuaPath));
    const auto entry = _cacheTable.Get<Value>(name);
    if (entry.IsNil()) return {};
    const auto function = entry.As<Function>();
    if (!function) throw std::runtime_error(engine::Format("{0}: {1} must be function!", LuaPath, name));
    const std::vector<Value> results = function.CallWith(args);
    return Arguments(results.begin(), results.end());
}

}  // namespace Thessel

void BindLuaBehaviour(engine::script::Binder& binder) {
    using T = Thessel::LuaBehaviour;
    binder.Class<T>().Methods<&T::Create, &T::Reload, &T::CallLuaFunction>();
    binder.Class<engine::SceneObject>().Method(
        "AddLuaComponent",
        [](engine::SceneObject& object, const std::string& path) { return T::Create(object, path); });
}
