#pragma once
// A controller whose work is done by the script "Refactoring/Controller/{state}/{controller}Ctrl". The script returns a
// table of functions: "OnInit" it must have, "OnEnter" it should, "OnExit" and whatever the client calls by name it may.

#include "core/game_controller.h"
#include "engine/script/handles.h"

class LuaGameController : public GameController {
  public:
    using GameController::GameController;
    using Arguments = engine::script::Arguments;

    void OnInit() override;
    void OnEnter() override;
    void OnExit() override;

    // table:name(...) with all its results; nothing when the table has no such function.
    Arguments CallLuaMethod(std::string_view name, const Arguments& args = {});
    void CallLuaPattern4Int(std::string_view name, int32_t a, int32_t b, int32_t c, int32_t d);
    void CallLuaPatternBIIU(std::string_view name, bool stop, int32_t x, int32_t y, uint32_t angle);

  private:
    std::string LuaPath() const;
    bool CheckInitScript();

    engine::script::Table _luaTable;
    bool isLoaded = false;  // or has failed to; it isn't tried again
};
