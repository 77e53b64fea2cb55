#include "appearance/looks/appearance_manager.h"
#include "audio/wwise_manager.h"
#include "camera/camera_manager.h"
#include "combat/items/item_manager.h"
#include "core/app_const.h"
#include "core/bind_singleton.h"
#include "core/game_const.h"
#include "core/game_util.h"
#include "core/pool.h"
#include "core/timer_manager.h"
#include "core/upper_rooms.h"
#include "cutscene/cut_scene_manager.h"
#include "cutscene/studio/tele_studio_manager.h"
#include "data/env_var.h"
#include "data/language_manager.h"
#include "data/static_data_center.h"
#include "effects/lighting/light_manager.h"
#include "effects/performance_manager.h"
#include "engine/base/bytes.h"
#include "launcher/action_record_manager.h"
#include "launcher/sdk_manager.h"
#include "launcher/version_manager.h"
#include "messages/data_buffer.h"
#include "messages/game_common.h"
#include "messages/records/bind_data.h"
#include "messages/records/nice_data.h"
#include "messages/records/nice_table.h"
#include "net/network_manager.h"
#include "resources/asset_center_wrapper.h"
#include "resources/pool_center.h"
#include "script/lua_manager.h"
#include "start/game_helper.h"
#include "start/game_state_manager.h"
#include "ui/ui_util_manager.h"
#include "world/level_manager.h"
#include "world/path_manager.h"

using engine::script::Binder;
using engine::script::Function;
using engine::script::Table;
using engine::script::Value;

namespace {

template <class List>
std::vector<std::string> Texts(const List& texts) {
    return {std::begin(texts), std::end(texts)};
}

void BindGameConst(Binder& binder) {
    auto type = binder.Class<GameConst>("GameConst");
    type.StaticProperty("IsDebug", [] { return GameConst::IsDebug; });
    type.Fields<&GameConst::UpdateMode>();
    type.Methods<&GameConst::LoadFromFile>();
    type.Properties<&GameConst::NeedDebugPoints, &GameConst::zoneFileServer>();
    type.StaticProperty("uiStartsWith", [] { return Texts(GameConst::uiStartsWith); });
    type.StaticProperty("SupportedTexExtension", [] { return Texts(GameConst::SupportedTexExtension); });
    type.StaticProperty("BigFilePath", [] { return Texts(GameConst::BigFilePath); });

    using Layers = GameConst::Layers;
    binder.Class<Layers>("GameConst.Layers")
        .Methods<&Layers::IntLayer, &Layers::LayerMask>()
        .StaticMethod("LayersMask",
                      [](const std::vector<Layers::Name>& names) { return Layers::LayersMask(names); });
}

void BindAppConst(Binder& binder) {
    using Velder::AppConst;
    auto type = binder.Class<AppConst>("Velder.AppConst");
    type.Properties<&AppConst::FrameworkRoot>();
    // Keys and values stand one by one or in a list.
    type.StaticMethod("getWebUrl", [](std::string_view cmd, const engine::script::Arguments& args) {
        std::vector<std::string> texts;
        if (args.size() == 1 && !args[0].IsText()) return AppConst::getWebUrl(cmd, args[0].As(texts));
        for (const Value& arg : args) texts.push_back(arg.Text());
        return AppConst::getWebUrl(cmd, texts);
    });
    type.Methods<&AppConst::getDataCheckUrl, &AppConst::getCdkUrl>();
    type.Fields<&AppConst::webUrl, &AppConst::dataCheckUrl, &AppConst::cdkUrl, &AppConst::loginServerUrl,
                &AppConst::pid, &AppConst::gid, &AppConst::UserId, &AppConst::SocketPort,
                &AppConst::SocketAddress, &AppConst::StandardHeight, &AppConst::StandardWeight>();
}

void BindStates(Binder& binder) {
    binder.Class<GameController>("GameController")
        .Property("stateName", [](GameController& c) { return c.stateName; })
        .Property("controllerName", [](GameController& c) { return c.controllerName; });
    binder.Class<GameState>("GameState").Methods<&GameState::GetController>();

    using Manager = GameStateManager;
    BindSingleton<Manager>(binder)
        .Method("Init", [](Manager& manager) { manager.StartRoutine(manager.Init()); })
        .Methods<&Manager::GlobalState, &Manager::RunningState>()
        // The arguments come as one list.
        .Method(
            "SwitchTo",
            [](Manager& manager, std::string_view name, const std::vector<Value>& args) {
                GameState::Arguments list;
                list.assign(args.begin(), args.end());
                manager.SwitchTo(name, list);
            },
            std::vector<Value>())
        .Methods<&Manager::SetActorPos, &Manager::OnLevelFinish, &Manager::OnLevelLoaded,
                 &Manager::OnLevelStart, &Manager::OnLevelLoadingFinish>()
        .Fields<&Manager::IsGamePlayState, &Manager::IsLevelNotifyClear, &Manager::IsLevelLoaded,
                &Manager::IsDirty, &Manager::IsLogin, &Manager::s_IsPosteriorDatasInitiated>()
        .Properties<&Manager::IsTransition, &Manager::InitProgress>()
        .StaticProperty("IsQuiting", [] { return upper_rooms::isQuitting; })
        .Property(
            "IsGamePlaying", [](Manager&) { return upper_rooms::isGamePlaying; },
            [](Manager&, bool isPlaying) { upper_rooms::isGamePlaying = isPlaying; })
        .Property(
            "IsLoading", [](Manager&) { return upper_rooms::isLoading; },
            [](Manager&, bool isLoading) { upper_rooms::isLoading = isLoading; })
        .StaticField("s_IsGameMode", &upper_rooms::isGameMode);
}

void BindHelpers(Binder& binder) {
    auto helper = binder.Class<GameHelper>("GameHelper");
    helper.Methods<
        &GameHelper::GetStaticDataCenter, &GameHelper::GetUIUtilManager, &GameHelper::GetVersionManager,
        &GameHelper::GetLevelManager, &GameHelper::GetCameraManager, &GameHelper::GetLuaManager,
        &GameHelper::GetLanguageManager, &GameHelper::GetLightManager, &GameHelper::GetCutSceneManager,
        &GameHelper::GetItemManager, &GameHelper::GetTeleStudioManager, &GameHelper::GetAppearanceManager,
        &GameHelper::GetPerformanceManager, &GameHelper::GetNetManager, &GameHelper::GetTimerManager,
        &GameHelper::GetSDKManager, &GameHelper::GetActionRecordManager, &GameHelper::GetPathManager,
        &GameHelper::GetWwiseManager, &GameHelper::GetPoolCenter, &GameHelper::GetAssetCenterWrapper>();
    helper
        .Methods<&GameHelper::GetDropItemRingData, &GameHelper::GetDropItemDelayDungeonAndQuest,
                 &GameHelper::InstantiateToParent, &GameHelper::UniformedUID, &GameHelper::BeginProfileSample,
                 &GameHelper::EndProfileSample>()
        .TakesNil();

    using engine::SceneObject;
    binder.Class<GameCommon>("GameCommon")
        .Methods<&GameCommon::FindObject, &GameCommon::SetObjectActive, &GameCommon::GetButtonData,
                 &GameCommon::SetButtonData, &GameCommon::SetUIText>()
        .StaticMethod("FindComponent",
                      [](SceneObject* parent, std::string_view name, std::string_view type) {
                          return GameCommon::FindComponent(parent, name, type);
                      })
        .StaticMethod("GetComponentTryChild",
                      [](SceneObject* parent, std::string_view type, bool inactive) {
                          return GameCommon::GetComponentTryChild(parent, type, inactive);
                      })
        .TakesNil()
        .StaticMethod("SplitToString",
                      [](std::string_view text, std::string_view separator, std::vector<std::string>& parts) {
                          return GameCommon::SplitToString(text, separator.empty() ? 0 : separator[0], parts);
                      })
        .Methods<&GameCommon::LoadData, &GameCommon::LoadTable, &GameCommon::MakeGamePathFileName,
                 &GameCommon::MakePathFileNameForWWW>()
        .StaticMethod("MakeMD5", [](std::string_view text) { return GameCommon::MakeMD5(text); })
        .StaticMethod("MakeMD5",
                      [](std::string_view bytes, uint32_t size) {
                          return GameCommon::MakeMD5(engine::AsBytes(bytes), size);
                      })
        .StaticMethod("_MakeMD5String", [](std::string_view digest) {
            return GameCommon::_MakeMD5String(engine::AsBytes(digest));
        });

    binder.Class<GameUtil>("GameUtil")
        .Methods<&GameUtil::SafeCombinePath, &GameUtil::ClearUISelection, &GameUtil::NeedDebugLua,
                 &GameUtil::IsFocusInputField>()
        .Methods<&GameUtil::FindChildRecursive, &GameUtil::FindByObjectPath, &GameUtil::SetActiveOptimized,
                 &GameUtil::EnableComponentOptimized>()
        .TakesNil();
}

void BindPooledAndTimers(Binder& binder) {
    binder.Class<SelfRecyleObject>("SelfRecyleObject")
        .Properties<&SelfRecyleObject::IsDeleted>()
        .Methods<&SelfRecyleObject::Reset, &SelfRecyleObject::OnDelete, &SelfRecyleObject::OnResetImp,
                 &SelfRecyleObject::OnDeleteImp, &SelfRecyleObject::RecycleMe>();

    using Manager::TimerManager;
    binder.Class<TimerManager::LocalLuaCallbackSlot>("Manager.TimerManager.LocalLuaCallbackSlot")
        .Methods<&TimerManager::LocalLuaCallbackSlot::Release>();
    BindSingleton<TimerManager>(binder)
        .Methods<&TimerManager::ResignTimeAction, &TimerManager::UnResignTimeAction,
                 &TimerManager::ReleaseLuaTimer>()
        .Method("QueryLuaTimer", [](TimerManager& timers, float cycle, const std::optional<Table>& owner,
                                    const Function& call) {
            return timers.QueryLuaTimer(cycle, owner.value_or(Table()), call);
        });
}

}  // namespace

void BindCore(Binder& binder) {
    BindGameConst(binder);
    BindAppConst(binder);
    BindStates(binder);
    BindHelpers(binder);
    binder.Class<EnvVar>();
    BindPooledAndTimers(binder);
}
