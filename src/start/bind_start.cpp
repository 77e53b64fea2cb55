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
#include "cutscene/cut_scene_manager.h"
#include "cutscene/tele_studio_manager.h"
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
using engine::script::Value;

namespace {

template <class List>
std::vector<std::string> Texts(const List& texts) {
    return {std::begin(texts), std::end(texts)};
}

void BindGameConst(Binder& binder) {
    auto type = binder.Class<GameConst>("GameConst");
    type.StaticProperty("IsDebug", [] { return GameConst::IsDebug; });
    type.StaticField("UpdateMode", &GameConst::UpdateMode);
    type.StaticMethod("LoadFromFile", &GameConst::LoadFromFile);
    type.StaticProperty("NeedDebugPoints", &GameConst::NeedDebugPoints);
    type.StaticProperty("zoneFileServer", &GameConst::zoneFileServer);
    type.StaticProperty("uiStartsWith", [] { return Texts(GameConst::uiStartsWith); });
    type.StaticProperty("SupportedTexExtension", [] { return Texts(GameConst::SupportedTexExtension); });
    type.StaticProperty("BigFilePath", [] { return Texts(GameConst::BigFilePath); });
#define CONSTANT(name) type.Constant(#name, GameConst::name)
    CONSTANT(IsEditor);
    CONSTANT(IsAndroid);
    CONSTANT(IsIphone);
    CONSTANT(LightTesting);
    CONSTANT(UseLoginV2);
    CONSTANT(MD5Bundle);
    CONSTANT(ReloadShaderFromBundle);
    CONSTANT(LoadSoundFromAssetBandle);
    CONSTANT(usePriorityBundleQueue);
    CONSTANT(useUWAGOT);
    CONSTANT(UseLatencyLoadAsset);
    CONSTANT(soundFlag);
    CONSTANT(mapLoadFlag);
    CONSTANT(staticDataAssetPath);
    CONSTANT(staticDataAssetPath2);
    CONSTANT(rootUICanvasAssetPath);
    CONSTANT(rootUICanvasPrefabAssetPath);
    CONSTANT(builderAssetPath);
    CONSTANT(shaderVariantPath);
    CONSTANT(manualVariantPath);
    CONSTANT(videoResStreamingFilePath);
    CONSTANT(videoResFilePath);
    CONSTANT(GuideConfigFileDir);
    CONSTANT(SoundBankPath);
    CONSTANT(SoundBankFilePathFormat);
    CONSTANT(artsStartsSith);
    CONSTANT(effectStartsSith);
    CONSTANT(sceneStartsSith);
    CONSTANT(SoundBankInfoFileName);
    CONSTANT(SoundDialogueLanguage);
    CONSTANT(mapLoaderPrefabName);
    CONSTANT(mapLoaderPrefabNameWithSurfix);
    CONSTANT(mainLightPrefabName);
    CONSTANT(mapLoaderNavMeshPrefabName);
    CONSTANT(mapLoaderNavMeshAssetName);
    CONSTANT(ManifestAssetName);
    CONSTANT(MaterialAndShaderBundleName);
    CONSTANT(luaUniBundleName);
    CONSTANT(shaderUniBundleName);
    CONSTANT(boneAssets);
    CONSTANT(attachmentPrefix);
    CONSTANT(animatorAsset);
    CONSTANT(materialFolderName);
    CONSTANT(SkillDirName);
    CONSTANT(secondLightName);
    CONSTANT(mainLightName);
    CONSTANT(GameAppName);
    CONSTANT(companyName);
    CONSTANT(bundleIdentifier);
    CONSTANT(bundleIdentifierDev);
    CONSTANT(buildDefineSymbols);
    CONSTANT(bundleFileGroupName);
    CONSTANT(bundleFileABName);
    CONSTANT(fileListFileName);
    CONSTANT(versionFileName);
    CONSTANT(playerConfigFile);
    CONSTANT(chatSettingsConfigFile);
    CONSTANT(luaBundleListFileName);
    CONSTANT(mapFileExt);
    CONSTANT(bytesFileExt);
    CONSTANT(mapSpawnFileExt);
    CONSTANT(mapNavFileExt);
    CONSTANT(sceneFileExt);
    CONSTANT(mapExpFileExt);
    CONSTANT(mapNodeFileExt);
    CONSTANT(mapNodeLAFileExt);
    CONSTANT(mapNodeLAExportSentinal);
    CONSTANT(embedFileFolderSurfix);
    CONSTANT(materialFileExt);
    CONSTANT(fbxFileExt);
    CONSTANT(ShaderFileExt);
    CONSTANT(ShaderVariantFileExt);
    CONSTANT(SoundBankFileExt);
    CONSTANT(buildNumberIdentifier);
    CONSTANT(svnRevisionIdentifier);
    CONSTANT(P4RevisionIdentifier);
    CONSTANT(appLocNameIdentifier);
    CONSTANT(developmentBuildIdentifier);
    CONSTANT(exportBuildIdentifier);
    CONSTANT(ConfigJsonSurfixIdentifier);
    CONSTANT(trailBuildIdentifier);
    CONSTANT(miniBuildIdentifier);
    CONSTANT(BuildDefineSymbols);
    CONSTANT(bundleIdentifierIdentifier);
    CONSTANT(SpellNodeEnterEvent);
    CONSTANT(SpellNodeLeaveEvent);
    CONSTANT(SpellNodeCustomEvent1);
    CONSTANT(SpellNodeCustomEvent2);
    CONSTANT(SpellNodeCustomEvent3);
    CONSTANT(SpellNodeCustomEvent4);
    CONSTANT(SpellNodeCustomEvent5);
    CONSTANT(SpellNodeEventTypeDoAction);
    CONSTANT(SpellNodeEventTypeDoEffect);
    CONSTANT(SpellNodeEventTypeDoSound);
    CONSTANT(maxDetourAgentCount);
    CONSTANT(unitPerTile);
    CONSTANT(verySmallValue);
    CONSTANT(veryHigh);
    CONSTANT(everyAISyncParamDura);
    CONSTANT(veryBigAcceleration);
    CONSTANT(defaultLookAtDuration);
    CONSTANT(veryBigDistance);
    CONSTANT(navSearchDistance);
    CONSTANT(ExpectedFrameTime);
    CONSTANT(TeamMemberMaxNumber);
    CONSTANT(appearanceMaxAttachment);
    CONSTANT(bodyShapeNumber);
    CONSTANT(jobNumber);
#undef CONSTANT

    using Layers = GameConst::Layers;
    binder.Class<Layers>("GameConst.Layers")
        .StaticMethod("IntLayer", &Layers::IntLayer)
        .StaticMethod("LayerMask", &Layers::LayerMask)
        .StaticMethod("LayersMask",
                      [](const std::vector<Layers::Name>& names) { return Layers::LayersMask(names); })
        .Enum<Layers::Name>("Name", {
                                        {"Default", Layers::Default},
                                        {"TransparentFX", Layers::TransparentFX},
                                        {"IgnoreRaycast", Layers::IgnoreRaycast},
                                        {"Water", Layers::Water},
                                        {"UI", Layers::UI},
                                        {"TeleStudioShengBei", Layers::TeleStudioShengBei},
                                        {"SightRange", Layers::SightRange},
                                        {"BlockRange", Layers::BlockRange},
                                        {"Ground", Layers::Ground},
                                        {"Creature", Layers::Creature},
                                        {"EventArea", Layers::EventArea},
                                        {"Actor", Layers::Actor},
                                        {"Item", Layers::Item},
                                        {"TeleStudioAvatar", Layers::TeleStudioAvatar},
                                        {"TeleStudioTalk", Layers::TeleStudioTalk},
                                        {"Soul", Layers::Soul},
                                        {"TeleStudioSimulateScene", Layers::TeleStudioSimulateScene},
                                        {"SpellVFX", Layers::SpellVFX},
                                        {"Hud", Layers::Hud},
                                        {"CutScene", Layers::CutScene},
                                        {"TeleStudioTeam0", Layers::TeleStudioTeam0},
                                        {"TeleStudioTeam1", Layers::TeleStudioTeam1},
                                        {"TeleStudioTeam2", Layers::TeleStudioTeam2},
                                        {"TeleStudioTeam3", Layers::TeleStudioTeam3},
                                        {"TeleStudioTeam4", Layers::TeleStudioTeam4},
                                        {"TeleStudioTalkCopy", Layers::TeleStudioTalkCopy},
                                        {"Ragdoll", Layers::Ragdoll},
                                        {"MixedLight", Layers::MixedLight},
                                        {"SceneUI", Layers::SceneUI},
                                        {"EditNav", Layers::EditNav},
                                    });
    binder.Enum<GameConst::Tags::Name>("GameConst.Tags.Name", {{"SubMesh", GameConst::Tags::SubMesh}});
    using Skin = GameConst::SkinType;
    binder.Enum<Skin>("GameConst.SkinType", {{"Body", Skin::Body},
                                             {"Face", Skin::Face},
                                             {"Hair", Skin::Hair},
                                             {"Reserve1", Skin::Reserve1},
                                             {"Count", Skin::Count}});
    using Part = GameConst::AppearanceRefPart;
    binder.Enum<Part>("GameConst.AppearanceRefPart", {{"Base", Part::Base},
                                                      {"Body", Part::Body},
                                                      {"Face", Part::Face},
                                                      {"Hair", Part::Hair},
                                                      {"Count", Part::Count}});
}

void BindAppConst(Binder& binder) {
    using Velder::AppConst;
    auto type = binder.Class<AppConst>("Velder.AppConst");
    type.StaticProperty("FrameworkRoot", &AppConst::FrameworkRoot);
    // Keys and values in turn, one by one or as a list.
    type.StaticMethod("getWebUrl", [](std::string_view cmd, const engine::script::Arguments& args) {
        std::vector<std::string> texts;
        if (args.size() == 1) texts = args[0].As<std::vector<std::string>>();
        if (texts.empty()) {
            for (const Value& arg : args) texts.push_back(arg.Text());
        }
        return AppConst::getWebUrl(cmd, texts);
    });
    type.StaticMethod("getDataCheckUrl", &AppConst::getDataCheckUrl);
    type.StaticMethod("getCdkUrl", &AppConst::getCdkUrl);
#define CONSTANT(name) type.Constant(#name, AppConst::name)
#define FIELD(name) type.StaticField(#name, &AppConst::name)
    CONSTANT(DebugMode);
    CONSTANT(ShowDebugMessage);
    CONSTANT(ExampleMode);
    CONSTANT(UpdateMode);
    CONSTANT(LuaByteMode);
    CONSTANT(luaBundleMode);
    CONSTANT(TimerInterval);
    CONSTANT(GameFrameRate);
    CONSTANT(AppName);
    CONSTANT(LuaTempDir);
    CONSTANT(SoundBankDir);
    CONSTANT(SoundTempDir);
    CONSTANT(AppPrefix);
    CONSTANT(ExtName);
    CONSTANT(AssetDir);
    CONSTANT(WebUrl);
    CONSTANT(LuaBundleMode);
    FIELD(webUrl);
    FIELD(dataCheckUrl);
    FIELD(cdkUrl);
    FIELD(loginServerUrl);
    FIELD(pid);
    FIELD(gid);
    FIELD(UserId);
    FIELD(SocketPort);
    FIELD(SocketAddress);
    FIELD(StandardHeight);
    FIELD(StandardWeight);
#undef CONSTANT
#undef FIELD
}

void BindStates(Binder& binder) {
    binder.Class<GameController>("GameController")
        .Property("stateName", [](GameController& c) { return c.stateName; })
        .Property("controllerName", [](GameController& c) { return c.controllerName; });
    binder.Class<GameState>("GameState").Method("GetController", &GameState::GetController);

    using Manager = GameStateManager;
    BindSingleton<Manager>(binder)
        .Method("Init", [](Manager& manager) { manager.StartRoutine(manager.Init()); })
        .Method("GlobalState", &Manager::GlobalState)
        .Method("RunningState", &Manager::RunningState)
        // The arguments come as one list.
        .Method(
            "SwitchTo",
            [](Manager& manager, std::string_view name, const std::vector<Value>& args) {
                GameState::Arguments list;
                list.assign(args.begin(), args.end());
                manager.SwitchTo(name, list);
            },
            std::vector<Value>())
        .Method("SetActorPos", &Manager::SetActorPos)
        .Method("OnLevelFinish", &Manager::OnLevelFinish)
        .Method("OnLevelLoaded", &Manager::OnLevelLoaded)
        .Method("OnLevelStart", &Manager::OnLevelStart)
        .Method("OnLevelLoadingFinish", &Manager::OnLevelLoadingFinish)
        .Field("IsGamePlaying", &Manager::IsGamePlaying)
        .Field("IsGamePlayState", &Manager::IsGamePlayState)
        .Field("IsLoading", &Manager::IsLoading)
        .Field("IsLevelNotifyClear", &Manager::IsLevelNotifyClear)
        .Field("IsLevelLoaded", &Manager::IsLevelLoaded)
        .Field("IsDirty", &Manager::IsDirty)
        .Field("IsLogin", &Manager::IsLogin)
        .Property("IsTransition", &Manager::IsTransition)
        .Property("InitProgress", &Manager::InitProgress)
        .StaticProperty("IsQuiting", &Manager::IsQuiting)
        .StaticField("s_IsGameMode", &Manager::s_IsGameMode)
        .StaticField("s_IsPosteriorDatasInitiated", &Manager::s_IsPosteriorDatasInitiated);
}

void BindHelpers(Binder& binder) {
    auto helper = binder.Class<GameHelper>("GameHelper");
#define GETTER(name) helper.StaticMethod(#name, &GameHelper::name)
    GETTER(GetStaticDataCenter);
    GETTER(GetUIUtilManager);
    GETTER(GetVersionManager);
    GETTER(GetLevelManager);
    GETTER(GetCameraManager);
    GETTER(GetLuaManager);
    GETTER(GetLanguageManager);
    GETTER(GetLightManager);
    GETTER(GetCutSceneManager);
    GETTER(GetItemManager);
    GETTER(GetTeleStudioManager);
    GETTER(GetAppearanceManager);
    GETTER(GetPerformanceManager);
    GETTER(GetNetManager);
    GETTER(GetTimerManager);
    GETTER(GetSDKManager);
    GETTER(GetActionRecordManager);
    GETTER(GetPathManager);
    GETTER(GetWwiseManager);
    GETTER(GetPoolCenter);
    GETTER(GetAssetCenterWrapper);
#undef GETTER
    helper.StaticMethod("GetDropItemRingData", &GameHelper::GetDropItemRingData);
    helper.StaticMethod("GetDropItemDelayDungeonAndQuest", &GameHelper::GetDropItemDelayDungeonAndQuest);
    helper.StaticMethod("InstantiateToParent", &GameHelper::InstantiateToParent);
    helper.StaticMethod("UniformedUID", &GameHelper::UniformedUID);
    helper.StaticMethod("BeginProfileSample", &GameHelper::BeginProfileSample);
    helper.StaticMethod("EndProfileSample", &GameHelper::EndProfileSample);

    binder.Enum<LOAD_MODE>();
    using engine::SceneObject;
    binder.Class<GameCommon>("GameCommon")
        .StaticMethod("FindObject", &GameCommon::FindObject)
        .StaticMethod("SetObjectActive", &GameCommon::SetObjectActive)
        .StaticMethod("GetButtonData", &GameCommon::GetButtonData)
        .StaticMethod("SetButtonData", &GameCommon::SetButtonData)
        .StaticMethod("SetUIText", &GameCommon::SetUIText)
        .StaticMethod("FindComponent",
                      [](SceneObject* parent, std::string_view name, std::string_view type) {
                          return GameCommon::FindComponent(parent, name, type);
                      })
        .StaticMethod("GetComponentTryChild",
                      [](SceneObject* parent, std::string_view type, bool inactive) {
                          return GameCommon::GetComponentTryChild(parent, type, inactive);
                      })
        .StaticMethod("SplitToString",
                      [](std::string_view text, std::string_view separator, std::vector<std::string>& parts) {
                          return GameCommon::SplitToString(text, separator.empty() ? 0 : separator[0], parts);
                      })
        .StaticMethod("LoadData", &GameCommon::LoadData)
        .StaticMethod("LoadTable", &GameCommon::LoadTable)
        .StaticMethod("MakeGamePathFileName", &GameCommon::MakeGamePathFileName)
        .StaticMethod("MakePathFileNameForWWW", &GameCommon::MakePathFileNameForWWW)
        .StaticMethod("MakeMD5", [](std::string_view text) { return GameCommon::MakeMD5(text); })
        .StaticMethod("MakeMD5",
                      [](std::string_view bytes, uint32_t size) {
                          return GameCommon::MakeMD5(engine::AsBytes(bytes), size);
                      })
        .StaticMethod("_MakeMD5String", [](std::string_view digest) {
            return GameCommon::_MakeMD5String(engine::AsBytes(digest));
        });

    binder.Class<GameUtil>("GameUtil")
        .StaticMethod("SafeCombinePath", &GameUtil::SafeCombinePath)
        .StaticMethod("FindChildRecursive", &GameUtil::FindChildRecursive)
        .StaticMethod("FindByObjectPath", &GameUtil::FindByObjectPath)
        .StaticMethod("ClearUISelection", &GameUtil::ClearUISelection)
        .StaticMethod("SetActiveOptimized", &GameUtil::SetActiveOptimized)
        .StaticMethod("EnableComponentOptimized", &GameUtil::EnableComponentOptimized)
        .StaticMethod("NeedDebugLua", &GameUtil::NeedDebugLua)
        .StaticMethod("IsFocusInputField", &GameUtil::IsFocusInputField);
}

void BindPooledAndTimers(Binder& binder) {
    binder.Class<SelfRecyleObject>("SelfRecyleObject")
        .Property("IsDeleted", &SelfRecyleObject::IsDeleted)
        .Method("Reset", &SelfRecyleObject::Reset)
        .Method("OnDelete", &SelfRecyleObject::OnDelete)
        .Method("OnResetImp", &SelfRecyleObject::OnResetImp)
        .Method("OnDeleteImp", &SelfRecyleObject::OnDeleteImp)
        .Method("RecycleMe", &SelfRecyleObject::RecycleMe);

    using Manager::TimerManager;
    binder.Class<TimerManager::LocalLuaCallbackSlot>("Manager.TimerManager.LocalLuaCallbackSlot")
        .Method("Release", &TimerManager::LocalLuaCallbackSlot::Release);
    BindSingleton<TimerManager>(binder)
        .Method("ResignTimeAction", &TimerManager::ResignTimeAction)
        .Method("UnResignTimeAction", &TimerManager::UnResignTimeAction)
        .Method("QueryLuaTimer", &TimerManager::QueryLuaTimer)
        .Method("ReleaseLuaTimer", &TimerManager::ReleaseLuaTimer);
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
