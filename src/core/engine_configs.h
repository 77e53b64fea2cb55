#pragma once
// The framework's settings: an INI document over built-in defaults.

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/ini.h"

namespace Corvel {

// The keys of the section "Corvel".
enum class CorvelDefaultConfigs {
    AssetBundleExt,
    ProductRelPath,
    AssetBundleBuildRelPath,
    StreamingBundlesFolderName
};

class EngineConfigs {
  public:
    static const std::string_view DefaultEngineConfigs;

    // With the program's own document, which is read when it is first asked for.
    static const EngineConfigs& Loaded(bool forceReload = false);

    explicit EngineConfigs(std::string_view iniText) : ini_(iniText) {}
    void Merge(std::string_view iniText) { ini_.Merge(engine::Ini(iniText)); }

    // None when there is no such key; with `throwError` a std::runtime_error instead.
    std::optional<std::string> GetConfig(std::string_view section, std::string_view key,
                                         bool throwError) const;
    std::vector<std::string> GetSections() const;
    std::string ToIniString() const { return ini_.ToText(); }

  private:
    engine::Ini ini_;
};

}  // namespace Corvel
