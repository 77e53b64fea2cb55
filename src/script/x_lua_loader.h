#pragma once
// Finds the scripts in the bundles that hold them. A script's short name ("Fight") is looked for below the
// script folders in an index made on the first read; anything else, such as a script of a bundle that came
// later, takes a search over all bundles and one line in the log.

#include <string>
#include <string_view>
#include <vector>

#include "engine/script/file_loader.h"

class XLuaLoader : public engine::script::FileLoader {
  public:
    XLuaLoader();

    void AddBundleFromCenter(
        std::string_view bundleName);             // by its file name, wherever the catalogues say it lies
    void AddBundle(std::string_view bundleName);  // from the writable data folder
    void
    ClearSearchBundles();  // also forgets the search folders; what was loaded from the bundles goes with them

    std::optional<std::string> ReadFile(std::string_view name) override;

    // What a bundle is called here, from its file's name.
    static std::string KeyOf(std::string_view bundleName);

  protected:
    std::optional<std::string> SearchBundles(std::string fullName);  // which may be a script's name only

  private:
    // The scripts below one folder, by their names relative to it.
    struct LocalSearchPathConfig {
        struct Script {
            std::string fullName;
            std::shared_ptr<engine::AssetBundle> bundle;
        };
        std::string prefix;
        engine::HashMap<std::string, Script> files;
    };
    void BuildIndex();
    std::optional<std::string> ReadFromBundles(std::string_view name);

    std::vector<LocalSearchPathConfig> localSearchPath;  // empty until the first read
};

// The same without an index.
class GameLuaLoader : public XLuaLoader {
  public:
    std::optional<std::string> ReadFile(std::string_view name) override;
};
