/*
 * Supplies the framework's settings. Loaded builds one shared object from the built-in text,
 * merges the program's own document over it when there is one, and keeps the result for later
 * calls. GetConfig and GetSections only read.
 */
#include "core/engine_configs.h"

#include <stdexcept>

#include "engine/application.h"
#include "engine/base/format.h"

namespace Corvel {

const std::string_view EngineConfigs::DefaultEngineConfigs = R"([Corvel]
ProductRelPath = Product
AssetBundleBuildRelPath = Product/Bundles
StreamingBundlesFolderName = Bundles
AssetBundleExt = .bytes
IsLoadAssetBundle = 1
; For editors: assets come from their files instead of from bundles
IsEditorLoadAsset = 1

[Corvel.Setting]
SettingSourcePath = Product/SettingSource
SettingCompiledPath = Product/Setting
SettingResourcesPath = Setting
SettingCodeIgnorePattern = (I18N/.*)|(StringsTable.*)

[Corvel.UI]
UIModuleBridge = TarnGame.VuiBridge
)";

const EngineConfigs& EngineConfigs::Loaded(bool forceReload) {
    static std::optional<EngineConfigs> configs;
    // A forced reload starts again from the defaults, so a key that has left the document falls
    // back to its built-in value.
    if (!configs || forceReload) {
        configs.emplace(DefaultEngineConfigs);
        if (const auto own = engine::Application::TextResource("AppConfigs")) configs->Merge(*own);
    }
    return *configs;
}

std::optional<std::string> EngineConfigs::GetConfig(std::string_view section, std::string_view key,
                                                    bool throwError) const {
    if (const std::string* value = ini_.Find(section, key)) return *value;
    if (!throwError) return std::nullopt;
    // A section that exists but lacks the key gets the message with both names; an absent section
    // gets the one without the key.
    throw std::runtime_error(ini_.Sections().Contains(section)
                                 ? engine::Format("Not found section:`{0}`, key:`{1}` config", section, key)
                                 : engine::Format("Not found section from ini config: {0}", section));
}

std::vector<std::string> EngineConfigs::GetSections() const {
    std::vector<std::string> names;
    for (const auto& [name, section] : ini_.Sections()) names.push_back(name);
    return names;
}

}  // namespace Corvel
