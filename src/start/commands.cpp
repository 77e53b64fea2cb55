// What the facade does on the game's notices. With the ordinary start-up only "GameZoneSelected" and
// "RemoteResDone" are sent.

#include "appearance/looks/appearance_manager.h"
#include "audio/sound_manager.h"
#include "audio/wwise_manager.h"
#include "camera/camera_manager.h"
#include "core/game_const.h"
#include "core/log.h"
#include "cutscene/cut_scene_manager.h"
#include "cutscene/studio/tele_studio_manager.h"
#include "data/language_manager.h"
#include "data/static_data_manager.h"
#include "effects/lighting/light_manager.h"
#include "effects/performance_manager.h"
#include "engine/application.h"
#include "engine/scene/world.h"
#include "facade/app_view.h"
#include "facade/facade.h"
#include "facade/framework_managers.h"
#include "facade/manager_names.h"
#include "facade/timer_manager.h"
#include "launcher/crash_bugly_manager.h"
#include "launcher/util.h"
#include "launcher/version_manager.h"
#include "messages/byte_buffer.h"
#include "resources/asset_center.h"
#include "resources/asset_center_wrapper.h"
#include "resources/pool_center.h"
#include "resources/resource_manager.h"
#include "resources/vosk_bundle_center.h"
#include "script/game_lua_manager.h"
#include "script/lua_manager.h"

namespace {

// Adds and registers the framework's managers.
class StartUpCommand : public ControllerCommand {
  public:
    void Execute(IMessage& message) override;
};

// The game's managers before them and the scripts' behind.
class VoskStartupCommand : public StartUpCommand {
  public:
    void Execute(IMessage& message) override;
};

// Runs when the local resources are in place: the static data begins, and the version manager
// reads its version.
class LocalResDoneCommand : public ControllerCommand {
  public:
    void Execute(IMessage& message) override;
};

// Runs when the static data is done: the configurations are loaded first, then the scripts are
// entered.
class SDataDoneCommand : public ControllerCommand {
  public:
    void Execute(IMessage& message) override;
};

// Brings the resources to the version of the zone that the player chose.
class ZoneSelCommand : public ControllerCommand {
  public:
    void Execute(IMessage& message) override;
};

// Ends the choice of a zone, whether an update took place or none was needed.
class RemoteResDoneCommand : public ControllerCommand {
  public:
    void Execute(IMessage& message) override;
};

// Hands a message of the game server, a pair of its id and its bytes, to the scripts.
class SocketCommand : public ControllerCommand {
  public:
    void Execute(IMessage& message) override;
};

using GameName = Vosk::ManagerName;
using FrameworkName = Velder::ManagerName;

// Commands run because the facade sent them a message, so its instance is taken as present without
// a check.
AppFacade& TheFacade() {
    return *AppFacade::Instance();
}

// Without a scene object of that name nothing is added, so a scene may leave it out.
void AddStatusView(std::string_view objectName) {
    if (engine::SceneObject* object = engine::World::Get().FindObject(objectName))
        object->AddComponent<AppView>();
}

// Runs once the static data is done and again when the remote resources are, so each load here
// must bear being repeated. The cameras come from the facade and may be missing; the other two
// come from their own Instance().
void LoadConfigurations() {
    if (auto* cameras = TheFacade().GetManager<CameraManager>(GameName::CameraManager))
        cameras->LoadAllCameras();
    TeleStudioManager::Instance()->LoadAllStudios();
    AppearanceManager::Instance()->LoadAllAppearanceConfig();
}

void StartUpCommand::Execute(IMessage&) {
    AddStatusView("GlobalGenerator");
    AppFacade& facade = TheFacade();
    // The receiver of server messages is registered before the network manager is added, so that
    // no message can arrive ahead of it.
    facade.RegisterCommand(NotiConst::DISPATCH_MESSAGE, MakeCommand<SocketCommand>);
    facade.AddManager<Velder::PanelManager>(FrameworkName::Panel);
    facade.AddManager<Velder::SoundManager>(FrameworkName::Sound);
    facade.AddManager<Velder::TimerManager>(FrameworkName::Timer);
    facade.AddManager<Velder::NetworkManager>(FrameworkName::Network);
    facade.AddManager<Velder::ResourceManager>(FrameworkName::Resource);
    facade.AddManager<Velder::ThreadManager>(FrameworkName::Thread);
    facade.AddManager<Velder::ObjectPoolManager>(FrameworkName::ObjectPool);
    facade.AddManager<Velder::GameManager>(FrameworkName::Game);
}

// The order matters: the game's managers are there when the framework's are added, and the
// scripts' manager comes after both. Each one is filed under a name and found again by that name,
// so a key changed here must change in the GetManager calls too.
void VoskStartupCommand::Execute(IMessage& message) {
    AddStatusView("GameManager");
    // Set before the first manager is added, so that none of them starts out with the other mode
    // in the editor.
    if (engine::Application::IsEditor()) GameConst::UpdateMode = false;
    AppFacade& facade = TheFacade();
    facade.AddManager<Vosk::Manager::VersionManager>(GameName::Version);
    facade.AddManager<AssetCenter>(GameName::AssetCenter);
    facade.AddManager<VoskBundleCenter>(GameName::BundleCenter);
    facade.AddManager<StaticDataManager>(GameName::StaticData);
    facade.AddManager<CameraManager>(GameName::CameraManager);
    facade.AddManager<PoolCenter>(GameName::PoolCenter);
    facade.AddManager<Vosk::Manager::CrashBuglyManager>(GameName::CrashManager);
    facade.AddManager<TarnGame::WwiseManager>(GameName::WwiseManager);
    facade.AddManager<AssetCenterWrapper>(GameName::AssetCenterWrapper);
    facade.AddManager<LightManager>(GameName::LightManager);
    facade.AddManager<PerformanceManager>(GameName::PerformanceManager);
    facade.AddManager<TeleStudioManager>(GameName::TeleStudioManager);
    facade.AddManager<AppearanceManager>(GameName::AppearanceManager);
    // Named with its class, since a plain Execute would call this override again without end.
    StartUpCommand::Execute(message);
    // GameLuaManager goes under the framework's name for Lua, and the handlers below ask for it by
    // that name.
    facade.AddManager<GameLuaManager>(FrameworkName::Lua);
    facade.AddManager<LanguageManager>(GameName::LanguageManager);
    facade.AddManager<Vosk::Manager::CutSceneManager>(GameName::CutSceneManager);
}

// The two steps are independent: a missing manager skips its own step and doesn't hold up the
// other.
void LocalResDoneCommand::Execute(IMessage&) {
    AppFacade& facade = TheFacade();
    if (auto* data = facade.GetManager<StaticDataManager>(GameName::StaticData)) data->InitGameStart();
    if (auto* versions = facade.GetManager<Vosk::Manager::VersionManager>(GameName::Version)) {
        versions->ReadCurrentVersion();
    }
}

// The entry point comes last, because the scripts may use the cameras, studios and appearances
// loaded before it. Without a script manager only the configurations are loaded.
void SDataDoneCommand::Execute(IMessage&) {
    LoadConfigurations();
    if (auto* scripts = TheFacade().GetManager<GameLuaManager>(FrameworkName::Lua)) {
        scripts->InitGameStart();
        scripts->DoEntryPoint();
    }
}

// There are three ways through. Without a version manager a line is logged and no message is sent;
// when no update is needed, REMOTE_RES_DONE_MESSAGE goes out at once; otherwise the callback sends
// it after the update.
void ZoneSelCommand::Execute(IMessage&) {
    auto* versions = TheFacade().GetManager<Vosk::Manager::VersionManager>(GameName::Version);
    if (!versions) {
        LogMgr::LogFormat("The chosen zone's resources are the launcher's business: nothing to update");
        return;
    }
    if (!versions->NeedUpdateResource()) {
        TheFacade().SendMessageCommand(GameNoticeDef::REMOTE_RES_DONE_MESSAGE);
        return;
    }
    // Captures nothing and asks the facade anew, since the update may end long after this method
    // has returned and a manager may be gone by then.
    const auto updated = [](const std::string&) {
        AppFacade& facade = TheFacade();
        if (auto* present = facade.GetManager<Vosk::Manager::VersionManager>(GameName::Version)) {
            // Written only after the update, so that one broken off midway isn't recorded as
            // finished.
            present->WriteCurrentVersion();
        }
        if (auto* scripts = facade.GetManager<GameLuaManager>(FrameworkName::Lua)) {
            scripts->ReInitGameStart();
            scripts->DoReEntryPoint();
        }
        // Sent last, so that RemoteResDoneCommand calls into scripts that have already been
        // entered again.
        facade.SendMessageCommand(GameNoticeDef::REMOTE_RES_DONE_MESSAGE);
    };
    VoskBundleCenter::Instance()->UpdateResources(versions->UpdateResourceBaseUrl().value_or(""),
                                                  versions->CurrentVersionName(), updated,
                                                  [](const std::string&) {});
}

// The configurations are loaded again because an update may have replaced them. The function's
// name, spelling included, has to match the one in the scripts.
void RemoteResDoneCommand::Execute(IMessage&) {
    LoadConfigurations();
    TarnGame::LuaManager::CallMethod("Game", "OnResourseDone");
}

void SocketCommand::Execute(IMessage& message) {
    using Received = std::pair<int32_t, std::shared_ptr<Velder::ByteBuffer>>;
    // The pointer form of any_cast yields null instead of throwing, so a body of another type is
    // passed over in silence. The type must match exactly: a pair with a uint32_t id would not be
    // taken.
    if (const auto* received = std::any_cast<Received>(&message.Body())) {
        Velder::Util::CallMethod("Network", "OnSocket", {received->first, received->second});
    }
}

}  // namespace

// Registers the start-up alone; the handler for server messages follows when StartUpCommand runs.
void AppFacade::InitFramework() {
    Facade::InitFramework();
    RegisterCommand(NotiConst::START_UP, MakeCommand<StartUpCommand>);
}

void GameFacade::InitFramework() {
    AppFacade::InitFramework();
    // START_UP is registered a second time, after the base's, and this counts on the later command
    // taking the earlier one's place. VoskStartupCommand runs StartUpCommand's steps itself, so if
    // both ran, the framework's managers would be added twice.
    RegisterCommand(NotiConst::START_UP, MakeCommand<VoskStartupCommand>);
    RegisterCommand(GameNoticeDef::LOCAL_RES_DONE_MESSAGE, MakeCommand<LocalResDoneCommand>);
    RegisterCommand(GameNoticeDef::STATIC_DATA_DONE_MESSAGE, MakeCommand<SDataDoneCommand>);
    RegisterCommand(GameNoticeDef::GAMEZONE_SELECTED_MESSAGE, MakeCommand<ZoneSelCommand>);
    RegisterCommand(GameNoticeDef::REMOTE_RES_DONE_MESSAGE, MakeCommand<RemoteResDoneCommand>);
}
