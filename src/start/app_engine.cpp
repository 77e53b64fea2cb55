#include "start/app_engine.h"

#include "core/debuger.h"
#include "effects/perf_manager.h"
#include "engine/application.h"
#include "engine/base/console.h"
#include "engine/base/folder.h"
#include "engine/gfx/device.h"
#include "engine/scene/world.h"

namespace Corvel {

namespace {

void LogFolder(std::string_view name, const std::string& path) {
    engine::Log("{0}: {1} ({2})", name, path, engine::IsFolderWritable(path) ? "writable" : "read-only");
}

void LogInformation() {
    using engine::Application;
    const std::string rule(84, '=');
    engine::Log(rule);
    engine::Log("Platform: {0}", Application::PlatformName());
    LogFolder("Program", Application::PackagePath());
    LogFolder("Content", Application::ContentPath());
    LogFolder("Persistent data", Application::PersistentDataPath());
    LogFolder("Temporary files", Application::TemporaryPath());
    engine::Log("Engine: {0}", Application::Version());
    engine::Log("Device: {0}", Application::DeviceModel());
    engine::Log("Device id: {0}", Application::DeviceId());
    engine::Log("Graphics: {0}", engine::Device::Description());
    engine::Log(rule);
}

}  // namespace

AppEngine* AppEngine::New(engine::SceneObject* gameObjectToAttach, Modules modules) {
    return New(gameObjectToAttach, nullptr, std::move(modules));
}

AppEngine* AppEngine::New(engine::SceneObject* gameObjectToAttach, IAppEntry* entry, Modules modules) {
    Debuger::Assert(gameObjectToAttach);
    if (!gameObjectToAttach) return nullptr;
    auto* runner = gameObjectToAttach->AddComponent<AppEngine>();
    runner->_isNewByStatic = true;
    runner->GameModules = std::move(modules);
    runner->AppEntry = entry;
    return runner;
}

void AppEngine::Created() {
    IsDebugBuild = engine::Application::IsDebugBuild();
    if (EngineInstance) engine::LogError("Duplicated Instance Engine!!!");
    EngineInstance = this;
    IsRootUser = engine::IsFolderWritable(engine::Application::PackagePath());
    if (IsDebugBuild) LogInformation();
    PerfManager::Instance();
}

void AppEngine::Started() {
    StartRoutine(Initialise());
    Debuger::Assert(_isNewByStatic);
}

engine::Routine AppEngine::Initialise() {
    InitProgress = 0;
    co_await engine::NextFrame{};
    if (AppEntry) co_await AppEntry->OnBeforeInit();
    co_await InitialiseModules();
    if (AppEntry) co_await AppEntry->OnGameStart();
    IsInited = true;
    InitProgress = 1;
}

engine::Routine AppEngine::InitialiseModules() {
    for (size_t i = 0; i < GameModules.size(); ++i) {
        InitProgress = static_cast<float>(i) / static_cast<float>(GameModules.size());
        const engine::Ref<IModuleInitable>& module = GameModules[i];
        try {
            if (module) co_await module->Init();
        } catch (...) {
            // It may have reported that it is complete, so its progress decides.
            engine::World::Get().ReportException(dynamic_cast<engine::Component*>(module.Get()),
                                                 std::current_exception());
        }
        while (module && module->InitProgress() < 1) co_await engine::NextFrame{};
    }
}

const EngineConfigs& AppEngine::PreloadConfigs(bool forceReload) {
    return EngineConfigs::Loaded(forceReload);
}

std::optional<std::string> AppEngine::GetConfig(std::string_view section, std::string_view key,
                                                bool showLog) {
    std::optional<std::string> value = PreloadConfigs().GetConfig(section, key, false);
    if (!value && showLog) engine::LogError("Cannot get config, section: {0}, key: {1}", section, key);
    return value;
}

std::optional<std::string> AppEngine::GetConfig(CorvelDefaultConfigs cfg) {
    static constexpr std::string_view keys[] = {"AssetBundleExt", "ProductRelPath", "AssetBundleBuildRelPath",
                                                "StreamingBundlesFolderName"};
    return GetConfig("Corvel", keys[static_cast<int>(cfg)], true);
}

}  // namespace Corvel
