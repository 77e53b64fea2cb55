/*
 * Runs the client while the player is in a level and keeps scripts, camera, sound and interface in
 * step with the loading of levels. OnEnter does not load a level itself; Refresh does, when the
 * state is switched to again. A change of level within the state then goes through OnLevelFinish,
 * OnLevelUnloaded, OnLevelLoaded and OnLevelStart, without OnExit. The hooks share their progress
 * with the rest of the client through flags in GameStateManager and upper_rooms, so the order of
 * setting flags and calling scripts matters.
 */
#include "start/states/game_play_state.h"

#include <cmath>
#include <limits>

#include "audio/wwise_manager.h"
#include "camera/camera_manager.h"
#include "camera/camera_parts.h"
#include "combat/ai/ai_manager_x.h"
#include "combat/skills/skill_monitor.h"
#include "core/log.h"
#include "core/upper_rooms.h"
#include "cutscene/cut_scene_manager.h"
#include "data/schema/maps.h"
#include "engine/base/guard.h"
#include "engine/base/time.h"
#include "entity/components/command_com.h"
#include "entity/components/server_cache_com.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "hud/maps/radar_map_manager.h"
#include "hud/nodes/hud_node_manager.h"
#include "script/lua_game_controller.h"
#include "start/game_flow.h"
#include "start/game_state_manager.h"
#include "ui/ui_manager.h"
#include "world/game.h"
#include "world/level_manager.h"
#include "world/loading.h"

namespace {

// OnLevelFinish pauses and OnLevelStart resumes with this same reason; the two have to match.
constexpr std::string_view sceneTransition = "scene_transition";  // why the automatic play pauses

// A double holds this value exactly, so a number that passes the check against it can be cast to
// int without overflow: 2147483647 passes, 3000000000 does not.
constexpr double most = std::numeric_limits<int>::max();

constexpr const char* firstControllers[] = {
    "CreatureProto",
    "CreatureOtherProto",
    "QuestProto",
    "MountProto",
    "PetProto",
    "SkillProto",
    "SocietyProto",
    "TradeProto",
    "TeamProto",
    "ChatProto",
    "GuildProto",
    "SoulProto",
    "EquipImproveProto",
    "ProfessionProto",
    "GemCompoundProto",
    "GlobalProto",
    "SpecialActivityProto",
    "DailyActiveProto",
    "StateProto",
    "ArtifactProto",
    "MailProto",
    "SpecialGiftProto",
};
constexpr const char* laterControllers[] = {"DoodadProto",  "FashionProto",   "BosshomeProto",
                                            "TowerProto",   "RankProto",      "TreasureProto",
                                            "CaptureProto", "HangonlineProto"};
constexpr const char* lastControllers[] = {"AchieveProto", "RedDotProto"};

// Wraps each argument as a script value. The call is guarded so that a failing script does not
// keep the rest of the hook from running.
template <class... Args>
void CallProtocols(std::string_view function, const Args&... args) {
    engine::CallGuarded(function, [&] {
        TarnGame::LuaManager::CallMethod("Game.ProtoManager", function, {engine::script::Value(args)...});
    });
}

// The hook is the second argument but is printed first: "on enter" at 12.5 seconds ends in "on
// enter 12.5". The base class gets no class name from this state, so its own Log stays silent and
// the lines are not doubled.
void LogHook(std::string_view hook) {
    LogMgr::LogFormat("Game State:GamePlayState {1} {0}", static_cast<float>(engine::Time::RealNow()), hook);
}

}  // namespace

// An exception from a controller is not caught here. It ends in GameStateManager::Init, which logs
// it and goes on without a GamePlay state.
void GamePlayState::OnInit() {
    const std::string state = "GamePlay";
    for (const char* name : firstControllers) AddController<LuaGameController>(state, name);
    AddController<CameraModeController>(state, "CameraModeController");
    for (const char* name : laterControllers) AddController<LuaGameController>(state, name);
    // The protocols are initialised while the last two controllers are not yet registered, so a
    // lookup of those from this call finds nothing.
    CallProtocols("OnInit");
    for (const char* name : lastControllers) AddController<LuaGameController>(state, name);
}

void GamePlayState::OnEnter(const Arguments& args) {
    GameState::OnEnter(args);
    GameStateManager* states = GameStateManager::Instance();
    // Set before the protocols are told, so that their scripts already find the client in the
    // game-play state.
    states->IsGamePlayState = true;
    CallProtocols("OnEnter");
    LogHook("on enter");
    // The own flag is what OnLevelStart hands to the scripts, the other one is for the rest of the
    // client. Both are cleared together there.
    dirty = states->IsDirty = true;
    states->IsLevelNotifyClear = false;
    TarnGame::WwiseManager::Instance()->UnLoadStaticBank("BGM_Hero");
    GameFlow::Instance()->OnEnterGame();
}

void GamePlayState::Refresh(const Arguments& args) {
    LoadeLevelScene(args);
    SkillMonitor::Instance()->OnSceneRefresh();
}

void GamePlayState::LoadeLevelScene(const Arguments& args) {
    const auto refuse = [] { LogMgr::LogErrorFormat("game play state enter error: args not valid"); };
    if (args.size() != enterData.size()) return refuse();
    // Expects level id, two coordinates and direction. For example 1001, 250.7, 300, 90 asks for
    // level 1001 at 250, 300 with direction 90, as the cast cuts off fractions. A refusal leaves
    // curLevelId and the current level as they are.
    for (size_t i = 0; i < enterData.size(); ++i) {
        // The fallback is NaN because every comparison with it is false. The negated check below
        // therefore refuses it, where a plain "greater than" would let it through.
        enterData[i] = args[i].As<double>(std::numeric_limits<double>::quiet_NaN());
        // Also refuses what is no number.
        if (!(std::abs(enterData[i]) <= most)) return refuse();
    }
    const auto whole = [this](size_t i) { return static_cast<int>(enterData[i]); };
    // The place is only stored here; OnLevelLoaded applies the player's cache when the new level
    // is there.
    if (Actor* actor = game::Controlled()) actor->CacheCom()->CacheStop(whole(1), whole(2), whole(3));
    curLevelId = whole(0);
    LevelManager::Instance()->LoadLevelScene(curLevelId, true);
}

void GamePlayState::OnLevelLoaded() {
    LogHook("on level loaded");
    GameStateManager::Instance()->IsLevelLoaded = true;
    game::CallFight("OnLevelLoaded");
    MainRole* player = game::PlayerRole();
    // Without a proxy the camera has no transform to follow, so the place and the camera are left
    // alone.
    if (!player || !player->Proxy()) return LogMgr::LogErrorFormat("cannot find main role");
    // Has to come before the camera is aimed, or the camera would jump to where the player stood
    // before.
    player->CacheCom()->ApplyCache(player);
    CameraManager* cameras = CameraManager::Instance();
    cameras->ChangeViewMode(CameraManager::ViewMode::Normal);
    cameras->TargetCamera(CameraName::Default, player->Proxy()->GetTransform(), player);
    cameras->MoveCameraInstantly();
    cameras->ActivateDefaultCameraManually();
}

void GamePlayState::OnLevelStart() {
    GameState::OnLevelStart();
    LogHook("on level start");
    AIManagerX::Instance()->InterruptAI(sceneTransition, false);
    GameStateManager* states = GameStateManager::Instance();
    // While the loading still runs the flag stays false, and OnLevelLoadingFinish sets it later.
    states->IsLevelNotifyClear = !Loading::isLoading;
    upper_rooms::isGamePlaying = true;
    // Scripts and protocols get true for the first level after entering and false for each later
    // one, so the flag may be cleared only after both calls.
    game::CallFight("OnLevelStart", dirty);
    CallProtocols("OnLevelStart", dirty);
    dirty = states->IsDirty = false;
    EntityManager::Instance()->ShowAllProxiesIfNot();
    MainRole* player = game::PlayerRole();
    if (!player) return LogMgr::LogErrorFormat("cannot find main role");
    // Dead here but not by the server's account: the role is revived to agree with the server.
    if (player->IsDead() && !player->IsDeadByServer()) player->OnRelive();
}

void GamePlayState::OnLevelFinish() {
    LogHook("on level finish");
    AIManagerX::Instance()->InterruptAI(sceneTransition, true);
    if (Actor* actor = game::Controlled()) actor->CommandCom()->StopAllCommands(actor, true);
    GameStateManager* states = GameStateManager::Instance();
    // Cleared before film, sound and windows are stopped, so whoever is called from there already
    // sees that play has ended. OnLevelStart sets isGamePlaying again.
    upper_rooms::isGamePlaying = states->IsLevelNotifyClear = false;
    Vosk::Manager::CutSceneManager::Instance()->ForceEndMovie();
    TarnGame::WwiseManager::Instance()->PostEvent("Stop_All");
    UIManager::Instance()->HideAll();
    UIManager::Instance()->RemoveAllAttachedEffects();
    // GameFlow hears of the end last, when everything above has been stopped.
    GameState::OnLevelFinish();
}

void GamePlayState::OnLevelUnloaded() {
    LogHook("on level unloaded");
    GameStateManager::Instance()->IsLevelLoaded = false;
    game::CallFight("OnLevelUnloaded");
    UnloadBank();
    GameState::OnLevelUnloaded();
}

void GamePlayState::OnExit() {
    LogHook("on exit");
    game::CallFight("CloseMainUI", true);
    GameState::OnExit();
    CallProtocols("OnExit");
    GameStateManager* states = GameStateManager::Instance();
    // Going on would clear the flag that the new OnEnter has set and tell GameFlow that the game
    // was left.
    if (states->RunningState().get() == this) return;  // the scripts that heard of it have entered it again
    states->IsGamePlayState = false;
    GameFlow::Instance()->OnLeaveGame();
}

void GamePlayState::LateUpdateLogic() {
    CameraManager::Instance()->CustomLateUpdate();
    HudNodeManager::Instance()->CustomLateUpdate();
    RadarMapManager::Instance()->CustomLateUpdate();
}

// --- Music

std::string GamePlayState::GetBGMBankName() {
    // An unknown level and one that names no bank both give an empty name, for which LoadBank
    // loads nothing.
    curMapData = game::Row(&VoskStaticDataCenter::mapTable, curLevelId);
    if (!curMapData || curMapData->dependedBankList.empty()) return "";
    return std::string(curMapData->dependedBankList[0]);
}

void GamePlayState::LoadBank() {
    bgmBank = GetBGMBankName();
    if (!bgmBank.empty()) TarnGame::WwiseManager::Instance()->LoadStaticBank(bgmBank);
}

void GamePlayState::PlayBGM() {
    // Only a bank with "BGM" in its name is played: "BGM_Town" posts the event "Play_BGM_Town".
    // With no bank loaded the name is empty and nothing is posted either.
    if (bgmBank.find("BGM") == std::string::npos) return;
    TarnGame::WwiseManager::Instance()->PostEventCoroutine(bgmBank, "Play_" + bgmBank, nullptr);
}

void GamePlayState::UnloadBank() {
    // Goes by the stored name, not by curLevelId, which already names the next level when the old
    // one is unloaded. The name is emptied first, so a second call does nothing.
    if (const std::string bank = std::exchange(bgmBank, {}); !bank.empty())
        TarnGame::WwiseManager::Instance()->UnLoadStaticBank(bank);
}
