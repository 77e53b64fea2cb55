/*
 * Ties a row of map buttons to two functions of the script. Started gives each button a listener,
 * and a tap ends in HandleClickBtn, which calls one function for the current level and the other
 * for a different map. Both functions and their table come from RegistLuaCallback, so until then a
 * tap has nothing of the script's to call.
 */
#include "hud/maps/area_map_button_list_control.h"

#include "engine/script/binder.h"
#include "engine/ui/selectable.h"
#include "world/level_manager.h"

void AreaMapButton::Describe(engine::TypeBuilder<AreaMapButton>& type) {
    type.Fields<&AreaMapButton::areaMapId, &AreaMapButton::btn>();
}

void AreaMapButtonListControl::Describe(engine::TypeBuilder<AreaMapButtonListControl>& type) {
    type.Fields<&AreaMapButtonListControl::areaMapButtons>();
}

void AreaMapButtonListControl::RegistLuaCallback(engine::script::Table luaTable,
                                                 engine::script::Function toWindow,
                                                 engine::script::Function toScene) {
    luaTableCtrl = std::move(luaTable);
    goToAreaMapWindow = std::move(toWindow);
    goToAreaMapScene = std::move(toScene);
}

void AreaMapButtonListControl::Started() {
    for (const auto& button : areaMapButtons) {
        if (!button || !button->btn) continue;
        // The id is copied when the listener is added, so a later change of areaMapId doesn't
        // reach the button.
        button->btn->onClick.Add({this, [this, id = button->areaMapId] { HandleClickBtn(id); }});
    }
}

void AreaMapButtonListControl::HandleClickBtn(int areaMapId) const {
    if (areaMapId == LevelManager::Instance()->CurrentLevelId()) {
        goToAreaMapWindow.Call(luaTableCtrl);
    } else {
        goToAreaMapScene.Call(luaTableCtrl, areaMapId);
    }
}

void BindAreaMapButtonListControl(engine::script::Binder& binder) {
    using T = AreaMapButtonListControl;
    binder.Class<T>().Methods<&T::RegistLuaCallback>().TakesNil();
}
