#pragma once
// Tells a script what is chosen in the menu on its object: func(table, index).

#include "engine/script/handles.h"
#include "ui/widgets/menus.h"

class MenuScripts : public engine::Component {
    TARN_TYPE(MenuScripts, engine::Component, "MenuScripts")
  public:
    void RegisterValueChange(const engine::script::Table& table, const engine::script::Function& func);
    void OnSubItemClick(int index);
    void Started() override { TakeMenu(); }

  private:
    void TakeMenu() {
        if (!dp) dp = GetComponent<UIMenuView>();
    }
    engine::Ref<UIMenuView> dp;
};
