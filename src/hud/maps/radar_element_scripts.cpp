/*
 * Connects a radar mark to its Lua script. CheckInitScript starts the script and fills _luaTable,
 * and OnOpen and OnClose then go through Call to the functions of the same name in that table. The
 * derived classes contribute the script's path and the kind that OnOpen passes on.
 */
#include "hud/maps/radar_element_scripts.h"

#include "core/log.h"
#include "engine/script/binder.h"
#include "entity/manager/entity_manager.h"
#include "script/table_functions.h"
#include "ui/scripts/component_script.h"

void RadarElementScript::Describe(engine::TypeBuilder<RadarElementScript>& type) {
    type.Fields<&RadarElementScript::cachedComponets>();
}

bool RadarElementScript::CheckInitScript(bool) {
    // A filled table means that the script runs already, so repeated calls don't start a second
    // one. If a start leaves it empty, the next call tries again.
    if (_luaTable) return true;
    CallGuarded(
        [this] { StartComponentScript(_luaTable, UILuaPath(), Owner()->name, *this, &cachedComponets); });
    return static_cast<bool>(_luaTable);
}

template <class... Args>
void RadarElementScript::Call(std::string_view name, Args... args) const {
    // No script is passed over in silence, whereas a script without the function is logged with
    // its path.
    if (!_luaTable) return;
    const auto function = FindTableFunction(_luaTable, name);
    if (!function) return LogMgr::LogErrorFormat("Must have {0} function - {1}", name, UILuaPath());
    // The table goes first, as self does in Lua: for an Enemy the script gets OnOpen(table, 1).
    CallGuarded([&] { function.Call(_luaTable, args...); });
}

void RadarElementScript::OnOpen() {
    Call("OnOpen", Kind());
}

void RadarElementScript::OnClose() {
    Call("OnClose");
}

void RadarMapElementController::Describe(engine::TypeBuilder<RadarMapElementController>& type) {
    type.Field("elementType", &RadarMapElementController::elementType, engine::fieldStored);
}

void RadarMapElementController::SetTargetUID(uint32_t uid) {
    targetUID = uid;
    Owner()->name = std::to_string(uid);
}

EntityProxy* RadarMapElementController::TargetProxy() const {
    return EntityManager::Instance()->FindProxy(targetUID);
}

void RadarMapStaticElementController::Describe(engine::TypeBuilder<RadarMapStaticElementController>& type) {
    type.Fields<&RadarMapStaticElementController::elementType>();
}

void BindRadarElementScripts(engine::script::Binder& binder) {
    using T = RadarElementScript;
    binder.Class<T>().Methods<&T::CheckInitScript, &T::OnOpen, &T::OnClose>().Properties<&T::UILuaPath>();
    using C = RadarMapElementController;
    binder.Class<C>()
        .Property<&C::ElementType, &C::SetElementType>()
        .Property<&C::TargetUID, &C::SetTargetUID>()
        .Properties<&C::TargetProxy>();
}
