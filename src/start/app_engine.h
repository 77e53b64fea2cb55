#pragma once
// Initialises the modules of start-up one after the other, and answers from the framework's configuration.

#include <string>
#include <string_view>
#include <vector>

#include "core/engine_configs.h"
#include "core/i_module_initable.h"
#include "engine/scene/component.h"

namespace Corvel {

// What an application may do before and after its modules are initialised.
class IAppEntry {
  public:
    virtual ~IAppEntry() = default;
    virtual engine::Routine OnBeforeInit() = 0;
    virtual engine::Routine OnGameStart() = 0;
};

class AppEngine : public engine::Component {
    TARN_TYPE(AppEngine, engine::Component, "Corvel.AppEngine")
  public:
    using Modules = std::vector<engine::Ref<IModuleInitable>>;

    // Begins with the next frame. The entry must outlive the runner.
    static AppEngine* New(engine::SceneObject* gameObjectToAttach, Modules modules);
    static AppEngine* New(engine::SceneObject* gameObjectToAttach, IAppEntry* entry, Modules modules);

    static inline engine::Ref<AppEngine> EngineInstance;
    bool IsInited = false;
    float InitProgress = 0;  // the share of the modules that are done

    static inline bool IsDebugBuild = false;
    static inline bool ResourceDebugger = false;  // asset loaders mark what they load, for developers
    static inline bool IsRootUser = false;        // the folder of the installed program can be written to

    static const EngineConfigs& PreloadConfigs(bool forceReload = false);
    // None, with an error in the log if wished, when there is no such key.
    static std::optional<std::string> GetConfig(std::string_view section, std::string_view key,
                                                bool showLog = true);
    static std::optional<std::string> GetConfig(CorvelDefaultConfigs cfg);

    void Created() override;
    void Started() override;

  private:
    engine::Routine Initialise();
    engine::Routine InitialiseModules();

    Modules GameModules;
    IAppEntry* AppEntry = nullptr;
    bool _isNewByStatic = false;
};

}  // namespace Corvel
