#pragma once
// The controller of every window without a class of its own: the script "Refactoring/UI/{folder}/{window}Ctrl" does its
// work. The script returns a table of functions. "new", where it has one, makes the window's own table; then come
// "OnInit", "OnOpen" with the arguments of whoever opens the window, "OnClose", "OnEnable" and "OnDisable" while it is
// open, "OnUpdate", "OnUninit".

#include "ui/scripts/ui_lua_outlet.h"
#include "ui/window/ui_controller_plus.h"

class LuaUIController : public UIControllerPlus {
    TARN_TYPE(LuaUIController, UIControllerPlus, "LuaUIController")
  public:
    static void Describe(engine::TypeBuilder<LuaUIController>& type);

    Arguments LastOnOpenArgs;
    std::string UILuaPath() const;
    CachedComponents cachedComponets;  // for windows without a UILuaOutlet

    void OnInit() override;
    void OnOpen(const Arguments& args) override;
    void OnClose() override;
    void OnActivated() override;
    void OnDeactivated() override;
    void OnUninit() override;
    engine::Routine OnUpdate(float interval) override;
    void Destroyed() override;

  private:
    static constexpr size_t mostOnOpenArgs = 8;
    bool CheckInitScript(bool tryAgain = false);

    engine::script::Table _luaTable;
    bool hasOpened = false;
    bool hasFailed = false;  // a script that can't be loaded is tried again when the window opens
};
