#pragma once
// The host of the scripts when the facade's own start-up runs. It has an interpreter of its own, which begins
// with "Main.lua" and its function Main. The facade knows it as "LuaManager".

#include "facade/base.h"
#include "script/script_host.h"

namespace Velder {

class LuaManager : public Manager, public ScriptHost {
    TARN_TYPE(LuaManager, Manager, "Velder.LuaManager")
  public:
    void InitStart();  // with the framework's own scripts alone, out of the writable data folder
    void CallVoidFunction(std::string_view function, const Arguments& args = {});
    void Close();

    void Destroyed() override;

  protected:
    void StartMain();                       // throws when there is no Main
    void RunAnew(std::string_view script);  // an update may have brought another one
};

}  // namespace Velder

class GameLuaManager : public Velder::LuaManager {
    TARN_TYPE(GameLuaManager, Velder::LuaManager, "GameLuaManager")
  public:
    // After the start the game's own scripts begin. The live host's scripts hear of it as Game.OnEntry and
    // Game.OnReEntry.
    void InitGameStart();
    void DoEntryPoint();
    void ReInitGameStart();  // the same after an update of the resources
    void DoReEntryPoint();
    // From the writable data folder, as "luabundles.txt" there lists them. Throws when that is missing.
    void InitLuaBundleWithListFile();
    std::string FindFilePath(std::string_view path) const;  // of a script in a search folder, or empty

    void Created() override;
    void Update() override;
};
