/*
 * Puts a small content pack together in memory, starts the managers on top of it one after another
 * and offers tests the window manager and the window module. The table of windows, their templates
 * and their scripts are all made from one list of names, so a window needs just one more row
 * there. A test makes a request, runs frames with Step, and compares Log() and InSight() with what
 * it expects. Log empties what it returns, so a check sees what has happened since the last one.
 * World, loader and mode flags outlive a fixture, which is why the destructor resets them.
 */
#pragma once
// A game of nothing but windows. Each has a script that writes down which of its functions are called, in the global
// text `log`, and then runs what stands under "Window.Function" in the global table `hooks`.

#include "../packed_content.h"
#include "audio/wwise_manager.h"
#include "camera/camera_manager.h"
#include "core/upper_rooms.h"
#include "data/static_data_manager.h"
#include "engine/base/time.h"
#include "engine/scene/world.h"
#include "launcher/sdk_manager.h"
#include "resources/vosk_bundle_center.h"
#include "script/lua_manager.h"
#include "start/game_state_manager.h"
#include "ui/ui_manager.h"
#include "ui/window/ui_module.h"

class WindowStage : public testing::Test {
  protected:
    explicit WindowStage(const std::vector<PackedContent::Source>& more = {}) : content(Sources(more)) {
        // Set before the first manager exists, so that all of them start in this mode.
        upper_rooms::isGameMode = true;
        engine::SceneObject* object = engine::SceneObject::Create("managers");
        object->SurviveSceneChanges();
        object->AddComponent<GameStateManager>();
        object->AddComponent<SDKManager>();
        object->AddComponent<CameraManager>();
        object->AddComponent<TarnGame::WwiseManager>();
        // Start returns once its manager is ready, and the next one is added after that. The order
        // matters: the tables are loaded before the window manager starts, and scripts come last.
        Start(object->AddComponent<VoskBundleCenter>());
        Start(object->AddComponent<StaticDataManager>());
        windows = object->AddComponent<UIManager>();
        Start(windows);
        Start(object->AddComponent<TarnGame::LuaManager>());
        module = Corvel::UI::UIModule::Instance();
    }
    ~WindowStage() override {
        // The managers and windows go first, while the content they were loaded from is still
        // there. The loader and the flags are static and would otherwise carry over into the next
        // test.
        engine::World::Get().Clear();
        Corvel::AbstractResourceLoader::Reset();
        upper_rooms::isGameMode = TarnGame::LuaManager::initOk = false;
    }

    template <class T>
    static void Start(T* manager) {
        // Init is a routine that goes on over several frames, so frames are run until it reports
        // full progress. A manager that doesn't get there is named in the failure.
        manager->StartRoutine(manager->Init());
        EXPECT_TRUE(FramesUntil([=] { return manager->InitProgress() >= 1; })) << manager->Type().name;
    }
    static void Step(int frames = 1) {
        // A frame lasts a thirtieth of a second, so Step(3) lets 0.1 seconds pass.
        for (int i = 0; i < frames; ++i) engine::RunFrame(1.0 / 30);
    }
    static void Run(const std::string& script) { TarnGame::LuaManager::Instance()->DoString(script); }
    static std::string Log() {
        auto* state = TarnGame::LuaManager::Instance()->GetState();
        std::string log = state->Globals().Get<std::string>("log");
        // Emptied after reading. A bare call of Log() therefore serves to drop what isn't of
        // interest.
        state->RunText("log = ''", "test");
        return log;
    }
    // Active, and not put away towards the viewer.
    bool IsInSight(const std::string& name) const {
        const Corvel::UI::UIController* window = module->GetUIBase(name);
        // A name that the module has no window for counts as out of sight, and so does a z of
        // exactly -1000.
        return window && window->Owner()->IsActive() && window->GetTransform()->LocalPosition().z > -1000;
    }
    std::string InSight() const {
        std::string names;
        // A space follows each name, the last one too, so a single window gives "AWindow " and
        // none gives "". The order is that of the module's own collection.
        for (const auto& [name, state] : module->UIWindows) names += IsInSight(name) ? name + " " : "";
        return names;
    }

    // Neither is owned here. Both are set at the end of the constructor and hold until the
    // destructor clears the world.
    UIManager* windows;
    Corvel::UI::UIModule* module;

  private:
    static std::vector<PackedContent::Source> Sources(const std::vector<PackedContent::Source>& more) {
        const std::string config = "Assets/GameRoot/Config/", ui = "Assets/GameRoot/UI/", lua = "Assets/Lua/";
        // In main.lua, sub(3) cuts "On" off, so OnOpen with 1 and "x" is logged as
        // "AWindow.Open1,x ". The entry is written before the hook runs, so a hook that fails
        // doesn't lose it. `hooks` is looked up anew at each event, so a test may replace it at
        // any time.
        std::vector<PackedContent::Source> sources{
            {config + "StaticData/Prefab/StaticDataCenter.prefab.json",
             R"({"VoskStaticDataCenter": {"tables": "Assets/GameRoot/Config/StaticData/Tables.tables",
                                          "envVar": "."}, "EnvVar": {}})"},
            {config + "Global/GameUICanvas.prefab.json",
             R"({"size": [1280, 720], "layer": 5, "Canvas": {"mode": "Camera", "worldCamera": "UICamera"},
                 "GraphicRaycaster": {}, "children": [{"name": "UICamera", "Camera": {"orthographic": true}}]})"},
            {config + "Global/GameUICanvasPrefab.prefab.json",
             R"({"size": [1280, 720], "Canvas": {"mode": "Camera"}})"},
            {lua + "Refactoring/Core/main.lua",
             R"(log, hooks = "", {}
                local functions = {"OnInit", "OnOpen", "OnClose", "OnEnable", "OnDisable", "OnUninit"}
                function Window(name)
                    local window = {}
                    for _, event in ipairs(functions) do
                        window[event] = function(self, ...)
                            local args = event == "OnOpen" and table.concat({...}, ",") or ""
                            log = log .. name .. "." .. event:sub(3) .. args .. " "
                            local hook = hooks[name .. "." .. event:sub(3)]
                            if hook then hook(self, ...) end
                        end
                    end
                    return window
                end)"}};
        std::string table = "Id,prefabPath,persistLevel,playerCameraEnable\n";
        // The second column decides what becomes of a window after it is closed, and the tests
        // choose their windows by it: CWindow is unloaded at once, AWindow stays loaded and
        // DelayWindow goes after a while.
        const std::pair<const char*, const char*> rows[] = {{"AWindow", "AlwaysExist"},
                                                            {"BWindow", "AlwaysExist"},
                                                            {"CWindow", "Never"},
                                                            {"DelayWindow", "DelayDestroy"},
                                                            {"MainWindowX", "AlwaysExist"},
                                                            {"ResurgenceWindow", "AlwaysExist"},
                                                            {"Tip", "Never"},
                                                            {"Hint", "Never"},
                                                            {"Loaded", "PreloadAlways"}};
        for (const auto& [name, level] : rows) {
            table += std::string(name) + "," + ui + name + ".prefab," + level + ",1\n";
            // The outlet gives scripts btnOk as a Button and panel as the object itself, both from
            // the same "ok". The cancel button is left out of it, so a script has to ask the
            // controller for it.
            sources.push_back(
                {ui + name + ".prefab.json",
                 R"({"size": [640, 480], "Image": {}, "children": [{"name": "ok", "size": [100, 50],
                                   "Image": {}, "Button": {}}, {"name": "cancel", "size": [100, 50], "Image": {},
                                   "Button": {}}], "UILuaOutlet": {"OutletInfos": [
                                   {"Name": "btnOk", "ComponentType": "Button", "Object": "ok"},
                                   {"Name": "panel", "Object": "ok"}]}})"});
            sources.push_back({lua + "Refactoring/UI/" + UIFolder(name) + "/" + name + "Ctrl.lua",
                               "return Window '" + std::string(name) + "'"});
        }
        // A window that has a row but whose path leads to nothing: it is known and yet can't be
        // loaded. It has no script either.
        table += "Broken," + ui + "AWindow.prefab:missing,AlwaysExist,1\n";
        sources.push_back({config + "StaticData/Tables/uiTable.csv", table});
        sources.push_back({config + "StaticData/Tables/canvasRoot.csv", "Id,distance\nTop,300\n"});
        sources.insert(sources.end(), more.begin(), more.end());
        return sources;
    }
    static std::string UIFolder(std::string_view name) {
        // The folder is the name up to its second capital, the search beginning at index 1:
        // "AWindow" gives "A" and "MainWindowX" gives "Main". "Tip" has no other capital, so npos
        // keeps it whole.
        return std::string(name.substr(0, name.find_first_of("ABCDEFGHIJKLMNOPQRSTUVWXYZ", 1)));
    }

    // Made before the constructor's body starts the managers and destroyed after the destructor's
    // body has cleared the world, so it is there for as long as something may load from it.
    const PackedContent content;
};
