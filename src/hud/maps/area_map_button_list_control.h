#pragma once
// A row of buttons, one for each map. The script hears whether the player wants to see the level that he is in or another
// one.

#include "engine/scene/component.h"
#include "engine/script/handles.h"

namespace engine {
class Button;
}

class AreaMapButton : public engine::Component {
    TARN_TYPE(AreaMapButton, engine::Component, "AreaMapButton")
  public:
    static void Describe(engine::TypeBuilder<AreaMapButton>& type);
    int areaMapId = 0;  // in the map table
    engine::Ref<engine::Button> btn;
};

class AreaMapButtonListControl : public engine::Component {
    TARN_TYPE(AreaMapButtonListControl, engine::Component, "AreaMapButtonListControl")
  public:
    static void Describe(engine::TypeBuilder<AreaMapButtonListControl>& type);
    std::vector<engine::Ref<AreaMapButton>> areaMapButtons;

    // goToAreaMapWindow(luaTable) for this level, goToAreaMapScene(luaTable, areaMapId) for others.
    void RegistLuaCallback(engine::script::Table luaTable, engine::script::Function goToAreaMapWindow,
                           engine::script::Function goToAreaMapScene);
    void Started() override;

  private:
    void HandleClickBtn(int areaMapId) const;

    engine::script::Table luaTableCtrl;
    engine::script::Function goToAreaMapWindow, goToAreaMapScene;
};
