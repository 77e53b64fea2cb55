/*
 * Holds the start-up order as constant tables and acts on them on request. ManagerGroups,
 * DemoManagers and ShowcaseManagers hand out views of tables that live as long as the program, and
 * AddManager carries out one entry. GameModules, LuaModules and DemoModules turn a table of
 * functions into references to the live singletons, so they belong after the adding. A manager
 * that is to be initialised as a module therefore has to stand in both kinds of table, in the
 * right place of each.
 */
#include "start/start_up.h"

#include "appearance/dress/dress_actor_manager.h"
#include "appearance/looks/appearance_manager.h"
#include "audio/voice_manager.h"
#include "audio/wwise_manager.h"
#include "camera/camera_manager.h"
#include "camera/input/input_manager.h"
#include "combat/ai/ai_manager_x.h"
#include "combat/ai/behavior_manager.h"
#include "combat/items/item_manager.h"
#include "combat/quests/quest_manager.h"
#include "combat/quests/team_manager.h"
#include "combat/skills/skill_manager.h"
#include "combat/skills/skill_monitor.h"
#include "core/call_count_manager.h"
#include "core/timer_manager.h"
#include "cutscene/cut_scene_manager.h"
#include "cutscene/studio/tele_studio_manager.h"
#include "data/field_table_wrapper_center.h"
#include "data/language_manager.h"
#include "data/static_data_manager.h"
#include "effects/effect_manager.h"
#include "effects/lighting/light_manager.h"
#include "effects/performance_manager.h"
#include "entity/manager/doodad_manager.h"
#include "entity/manager/entity_manager.h"
#include "hud/guide/guide_manager.h"
#include "hud/maps/radar_map_manager.h"
#include "hud/nodes/hud_node_manager.h"
#include "launcher/action_record_manager.h"
#include "launcher/crash_bugly_manager.h"
#include "launcher/sdk_manager.h"
#include "launcher/uni_web_manager.h"
#include "launcher/version_manager.h"
#include "net/network_manager.h"
#include "resources/pool_asset_manager.h"
#include "resources/vosk_bundle_center.h"
#include "script/lua_manager.h"
#include "start/game_state_manager.h"
#include "tools/collecting_data.h"
#include "ui/ui_manager.h"
#include "ui/ui_util_manager.h"
#include "world/level_manager.h"
#include "world/path_manager.h"

namespace start_up {

namespace {

// The usual gain of one manager. The nine groups add up to 48 such steps for GameStart, about
// 0.96, and to 47 for GameLuaStart, about 0.94, lastProgress not included. Adding or removing a
// manager shifts these sums.
constexpr float step = 0.02f;

// The lambda captures nothing and so becomes a plain function pointer, which keeps the tables
// constant data. No singleton is touched until AddManager calls it.
template <class T>
constexpr ManagerStep Add(float progress = step, float luaProgress = step) {
    return {&engine::TypeOf<T>, [] { T::Instance(); }, progress, luaProgress};
}
// AddManager sees the null pointer and adds the component without fetching the singleton.
template <class T>
constexpr ManagerStep AddOnly(float progress = step, float luaProgress = step) {
    return {&engine::TypeOf<T>, nullptr, progress, luaProgress};
}
// Gains 0.02 in GameStart and nothing in GameLuaStart, which leaves such a manager out and so must
// not count it.
template <class T>
constexpr ManagerStep AddInGame() {
    return {&engine::TypeOf<T>, [] { T::Instance(); }, step, 0, true};
}

constexpr ManagerStep group1[] = {
    Add<GameStateManager>(),
    Add<EntityManager>(),
};
constexpr ManagerStep group2[] = {
    AddOnly<CollectingData>(0, 0),        Add<PoolAssetManager>(), Add<VoskBundleCenter>(),
    Add<Vosk::Manager::VersionManager>(), Add<UIUtilManager>(),
};
constexpr ManagerStep group3[] = {
    Add<StaticDataManager>(),      Add<CameraManager>(),
    Add<EffectManager>(),          Add<Vosk::Manager::CrashBuglyManager>(),
    Add<TarnGame::WwiseManager>(),
};
constexpr ManagerStep group4[] = {
    Add<DoodadManager>(), Add<TarnGame::VoiceManager>(), Add<SkillManager>(),
    Add<SkillMonitor>(),  Add<LightManager>(),
};
constexpr ManagerStep group5[] = {
    Add<TeleStudioManager>(), Add<AppearanceManager>(),
    Add<LanguageManager>(),   Add<Vosk::Manager::CutSceneManager>(),
    Add<AIManagerX>(),
};
// Seven of these eight move GameStart on, by 0.14 in all, as GuideManager gains it nothing. For
// GameLuaStart GuideManager does count and the two in-game managers do not, which makes six steps,
// 0.12.
constexpr ManagerStep group6[] = {
    Add<ItemManager>(),
    Add<TarnGame::NetworkManager>(),
    Add<UIManager>(),
    Add<GuideManager>(0),
    AddInGame<UniWebManager>(),
    Add<QuestManager>(),
    AddInGame<ActionRecordManager>(),
    Add<DressActorManager>(),
};
constexpr ManagerStep group7[] = {
    Add<TeamManager>(),     Add<Manager::TimerManager>(), Add<SDKManager>(),
    Add<RadarMapManager>(), Add<CallCountManager>(),      AddOnly<BehaviorManager>(),
};
constexpr ManagerStep group8[] = {
    Add<PathManager>(2 * step, 2 * step),
    AddOnly<FieldTableWrapperCenter>(),
    Add<PerformanceManager>(),
    Add<HudNodeManager>(),
    Add<LevelManager>(),
};
// LuaManager alone weighs seven steps, 0.14, so these two bring 0.16 where the two of group1 bring
// 0.04.
constexpr ManagerStep group9[] = {
    Add<InputManager>(),
    Add<TarnGame::LuaManager>(7 * step, 7 * step),
};
// Each element is a span over one of the arrays above. A new group has to be listed here, or no
// caller gets to see it.
constexpr ManagerGroup groups[] = {group1, group2, group3, group4, group5, group6, group7, group8, group9};

// None of these is fetched on adding. DemoModules asks for five of the eight; UIManager,
// LevelManager and WwiseManager are not in its list.
constexpr ManagerStep demo[] = {
    AddOnly<UIManager>(),        AddOnly<TarnGame::LuaManager>(),   AddOnly<TarnGame::NetworkManager>(),
    AddOnly<GameStateManager>(), AddOnly<LevelManager>(),           AddOnly<StaticDataManager>(),
    AddOnly<CameraManager>(),    AddOnly<TarnGame::WwiseManager>(),
};

// Has neither LuaManager nor NetworkManager. FieldTableWrapperCenter is fetched here, unlike in
// group8.
constexpr ManagerStep showcase[] = {
    Add<GameStateManager>(),
    Add<EntityManager>(),
    Add<PoolAssetManager>(),
    Add<StaticDataManager>(),
    Add<EffectManager>(),
    Add<TarnGame::WwiseManager>(),
    Add<InputManager>(),
    Add<SkillManager>(),
    Add<SkillMonitor>(),
    Add<CameraManager>(),
    Add<LevelManager>(),
    Add<LightManager>(),
    Add<TeleStudioManager>(),
    Add<CallCountManager>(),
    // What those ask for
    Add<VoskBundleCenter>(),
    Add<UIManager>(),
    Add<PerformanceManager>(),
    Add<HudNodeManager>(),
    Add<FieldTableWrapperCenter>(),
};

using Module = IModuleInitable* (*)();

// Gives every manager the same function type whatever its class, so that one array can hold them
// all. T has to derive from IModuleInitable, or the conversion does not compile.
template <class T>
IModuleInitable* Instance() {
    return T::Instance();
}

// The modules are initialised in this order. GameStateManager has to come after LuaManager,
// because its Init makes the GamePlay state, whose OnInit already calls scripts.
constexpr Module gameModules[] = {
    Instance<Vosk::Manager::CrashBuglyManager>,
    Instance<VoskBundleCenter>,
    Instance<StaticDataManager>,
    Instance<TarnGame::NetworkManager>,
    Instance<AppearanceManager>,
    Instance<CameraManager>,
    Instance<PerformanceManager>,
    Instance<TeleStudioManager>,
    Instance<UIManager>,
    Instance<GuideManager>,
    Instance<UniWebManager>,
    Instance<TarnGame::LuaManager>,
    Instance<SDKManager>,
    Instance<GameStateManager>,
    Instance<TarnGame::WwiseManager>,
    Instance<Vosk::Manager::CutSceneManager>,
    Instance<DoodadManager>,
    Instance<DressActorManager>,
    Instance<TarnGame::VoiceManager>,
    Instance<PoolAssetManager>,
    Instance<EntityManager>,
    Instance<HudNodeManager>,
    Instance<SkillManager>,
    Instance<LevelManager>,
};
// Differs from gameModules in three points: UniWebManager is missing, as GameLuaStart does not add
// it; NetworkManager comes before StaticDataManager; and LevelManager comes right before
// GameStateManager instead of last.
constexpr Module luaModules[] = {
    Instance<Vosk::Manager::CrashBuglyManager>,
    Instance<VoskBundleCenter>,
    Instance<TarnGame::NetworkManager>,
    Instance<StaticDataManager>,
    Instance<AppearanceManager>,
    Instance<CameraManager>,
    Instance<PerformanceManager>,
    Instance<TeleStudioManager>,
    Instance<UIManager>,
    Instance<GuideManager>,
    Instance<TarnGame::LuaManager>,
    Instance<SDKManager>,
    Instance<LevelManager>,
    Instance<GameStateManager>,
    Instance<TarnGame::WwiseManager>,
    Instance<Vosk::Manager::CutSceneManager>,
    Instance<DoodadManager>,
    Instance<DressActorManager>,
    Instance<TarnGame::VoiceManager>,
    Instance<PoolAssetManager>,
    Instance<EntityManager>,
    Instance<HudNodeManager>,
    Instance<SkillManager>,
};
// LuaManager stands before GameStateManager for the same reason as in gameModules.
constexpr Module demoModules[] = {
    Instance<StaticDataManager>,    Instance<CameraManager>,    Instance<TarnGame::NetworkManager>,
    Instance<TarnGame::LuaManager>, Instance<GameStateManager>,
};

// Asks for the singletons when it is called, not when the tables are built, so the managers have
// to be on their object by then. The list keeps the order of the table.
ModuleList Collect(std::span<const Module> modules) {
    ModuleList list;
    for (const Module module : modules) list.emplace_back(module());
    return list;
}

}  // namespace

std::span<const ManagerGroup> ManagerGroups() {
    return groups;
}

ManagerGroup DemoManagers() {
    return demo;
}

ManagerGroup ShowcaseManagers() {
    return showcase;
}

// Adds first and fetches second, since the fetch is to find the component just added. Neither the
// progress nor onlyInGame is looked at here: the caller has to count the one and skip by the
// other.
void AddManager(engine::SceneObject& object, const ManagerStep& step) {
    object.AddComponent(step.type());
    if (step.fetchInstance) step.fetchInstance();
}

ModuleList GameModules() {
    return Collect(gameModules);
}

ModuleList LuaModules() {
    return Collect(luaModules);
}

ModuleList DemoModules() {
    return Collect(demoModules);
}

}  // namespace start_up
