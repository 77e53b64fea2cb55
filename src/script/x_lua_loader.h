#pragma once
// Finds the scripts in the bundles that hold them. A script's short name ("Fight") is looked for below the
// script folders in an index made on the first read; anything else, such as a script of a bundle that came
// later, takes a search over all bundles and one line in the log.

#include "script/lua_loader.h"

class XLuaLoader : public Velder::LuaLoader {
  public:
    XLuaLoader();
    void ClearSearchBundles() override;
    std::optional<std::string> ReadFile(std::string_view name) override;

  private:
    // The scripts below one folder, by their names relative to it.
    struct LocalSearchPathConfig {
        engine::HashMap<std::string, std::string> fileToFullTable;
        engine::HashMap<std::string, std::shared_ptr<engine::AssetBundle>> fileToBundleTable;
        std::string prefix;
    };
    void BuildIndex();
    std::optional<std::string> ReadFromBundles(std::string_view name);

    std::vector<LocalSearchPathConfig> localSearchPath;  // empty until the first read
};
