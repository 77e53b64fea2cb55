#pragma once
// Loaders that know the bundles with scripts, in which a script is a text named after its file, with ".bytes"
// appended. A bundle that can't be had is left out.

#include "engine/script/file_loader.h"

namespace Velder {

// The framework's own: it reads from the search folders all the same.
class LuaLoader : public engine::script::FileLoader {
  public:
    LuaLoader();

    void AddBundleFromCenter(std::string_view bundleName);  // wherever the catalogues say it lies
    void AddBundle(std::string_view bundleName);            // from the writable data folder
    // Also forgets the search folders. What was loaded from the bundles goes with them.
    virtual void ClearSearchBundles();

  protected:
    // From the first bundle that has it, however short the name is.
    std::optional<std::string> SearchBundles(std::string_view name) const;
    static std::string WithExtension(std::string_view name);  // ".lua" when it has none
    static std::optional<std::string> TextOf(engine::AssetBundle& bundle, std::string_view fullName);

  private:
    void AddOpened(std::string_view bundleName, std::shared_ptr<engine::AssetBundle> bundle);
};

}  // namespace Velder

// Searches all bundles for each script, without an index as XLuaLoader has it.
class GameLuaLoader : public Velder::LuaLoader {
  public:
    std::optional<std::string> ReadFile(std::string_view name) override;
};
