// Runs the examples of the guide to the parts of windows: each template is a window, and the script behind it prints what
// stands behind its arrows.

#include <nlohmann/json.hpp>

#include "../engine/sample_font.h"
#include "../guide_examples.h"
#include "audio/voice_manager.h"
#include "camera/input/input_manager.h"
#include "combat/quests/team_manager.h"
#include "data/language_manager.h"
#include "engine/asset/asset_loader.h"
#include "engine/asset/object_compiler.h"
#include "engine/base/bytes.h"
#include "engine/base/console.h"
#include "engine/gfx/picture.h"
#include "engine/scene/template.h"
#include "engine/script/binder.h"
#include "engine/ui/text.h"
#include "entity/manager/entity_manager.h"
#include "hud/maps/radar_map_manager.h"
#include "pointer_stage.h"
#include "resources/loaders/asset_file_loader.h"
#include "resources/pool_asset_manager.h"
#include "ui/scripts/ui_lua_outlet.h"
#include "world/level_manager.h"

namespace {

using namespace engine;
using Json = nlohmann::ordered_json;

// What the examples refer to.
std::vector<PackedContent::Source> Assets() {
    // All of this is made in memory: the tables are CSV text under a header row, the pictures are
    // single pixels encoded as PNG on the spot. An example that names another asset needs a source
    // for it here.
    const std::string tables = "Assets/GameRoot/Config/StaticData/Tables/";
    return {
        {tables + "locazationTable.csv", "Id,cn\nWelcome,欢迎来到石桥镇\nattack,Attack\n"},
        {tables + "locationClientTable.csv",
         "Id,cn\nAttrTemplate,{0} → {1}\nLoadText_2,狼只咬先动手的人。\n"},
        {tables + "mapTable.csv",
         "Id,minUVPos,maxUVPos,mapImage,ClinetMapType\n1,-100|-50,100|62.5,Assets/UI/Valley.png,2\n"},
        {"Assets/UI/Valley.png", std::string(AsText(EncodePng({1, 1, {90, 160, 80, 255}})))},
        {"Assets/UI/Red.png", std::string(AsText(EncodePng({1, 1, {220, 60, 40, 255}})))},
        {"Assets/UI/Gold.png", std::string(AsText(EncodePng({1, 1, {230, 190, 60, 255}})))},
        {"Assets/UI/Green.png", std::string(AsText(EncodePng({1, 1, {60, 200, 80, 255}})))},
        {"Assets/UI/Blue.png", std::string(AsText(EncodePng({1, 1, {60, 90, 220, 255}})))},
        {"Assets/UI/Card.prefab.json", R"({"size": [100, 40], "Text": {}})"},
        {"Assets/Lua/Refactoring/UI/Portal/PortalCardCtrl.lua",
         "return {OnInit = function(self, controller) print(controller.UIName .. ' for 3 players') end}"}};
}

// Hears a second of something.
class Microphone : public VoiceMessageService {
  public:
    void SetListener(VoiceMessageListener* listener) override { listener_ = listener; }
    int Init(const std::string&, const std::string&, int) override { return 0; }
    int StartAudioSpeech(uint64_t&, bool) override { return 0; }
    int StopAudioSpeech() override {
        // Stopping merely leaves a note. The listener is told in the next Update, so the caller
        // has long returned from the stop when the result arrives.
        isDone_ = true;
        return 0;
    }
    int CancelAudioMessage() override { return 0; }
    void Update() override {
        // The flag is cleared before the listener is called, so one stop gives one message, and a
        // listener that stops again from within the call is answered in the next Update. A
        // listener must have been set by then.
        if (std::exchange(isDone_, false)) listener_->OnStopAudioSpeechStatus(0, 1, "1.wav", 1, "");
    }

  private:
    VoiceMessageListener* listener_ = nullptr;
    bool isDone_ = false;
};

// The constructor adds the managers that the examples need to the stage. Try then does the work
// for the tests: it compiles a template, runs a script against its parts and returns what was
// printed and logged. The tests differ in how they change the template or the script before
// handing it over.
class WidgetGuide : public PointerStage {
  protected:
    WidgetGuide() : PointerStage(Assets()) {
        Text::SetDefaultFont(LoadSampleFont());
        // Tap, Hold and Drag must be known before the first example runs, as its script calls them
        // like any global function.
        Scripts().Bind(&BindFinger);
        Run("Game = {Fight = {CheckAudioPermission = function() end}}");
        SceneObject* managers = SceneObject::Create("more managers");
        managers->AddComponent<EntityManager>();
        managers->AddComponent<LanguageManager>();
        managers->AddComponent<PoolAssetManager>();
        managers->AddComponent<LevelManager>();
        managers->AddComponent<InputManager>();
        managers->AddComponent<RadarMapManager>();
        managers->AddComponent<TeamManager>();
        managers->AddComponent<TarnGame::VoiceManager>();
        // The microphone is put in place before the voice manager's Init, so that it is there from
        // the manager's first use of the service.
        VoiceServices::messages = std::make_unique<Microphone>();
        TarnGame::VoiceManager::im.Init();
    }
    // The font and the voice service are global and outlive the fixture, so they are put back
    // here. This runs before the destructors of the base class.
    ~WidgetGuide() override {
        Text::SetDefaultFont(nullptr);
        VoiceServices::messages = std::make_unique<VoiceMessageService>();
    }

    static script::State& Scripts() { return *TarnGame::LuaManager::Instance()->GetState(); }

    // Presses a part in its middle, moves on by that much, and lets go after so many seconds.
    static void Finger(const Component& part, const Vec2& way, float seconds) {
        // Scripts may ask for any time, and one test writes 1000000 in place of each number.
        // Hold(part, 1000000) thus waits for 5 seconds and Hold(part, -1) for none.
        constexpr float most = 5;
        // Pressing and waiting run frames, and a callback in one of them may call Tap again. The
        // flag is shared by all calls, so the nested one returns at once instead of pressing a
        // finger that is already down.
        static bool isDown = false;
        if (isDown) return;  // within a frame there is no other
        isDown = true;
        // Corners 0 and 2 lie opposite each other, so half their sum is the middle. It is turned
        // from world space into that of the canvas, in which the positions of the finger and `way`
        // are given.
        const std::array<Vec3, 4> corners = RectOf(part.Owner())->WorldCorners();
        const Transform* canvas = UIManager::Instance()->CanvasRoot();
        const Vec2 middle(canvas->PointToLocal((corners[0] + corners[2]) / 2.0f));
        Press(middle);
        // The way is covered in quarters: {40, 0} passes 10, 20, 30 and 40. A tap or a hold makes
        // no move at all, so it can't be taken for a drag.
        for (int i = 1; i <= 4 && way != Vec2(0); ++i) MoveTo(middle + way * (0.25f * static_cast<float>(i)));
        Wait(std::clamp(seconds, 0.0f, most));
        Release(middle + way);
        Wait(0.3f);  // so that the next one is no double tap
        isDown = false;
    }
    static void BindFinger(script::Binder& binder) {
        // Tap and Hold differ in time alone. Drag lets go right after its last move, x and y being
        // the distance from the middle of the part.
        binder.Function("Tap", [](const Component& part) { Finger(part, {0, 0}, 0); });
        binder.Function("Hold", [](const Component& part, float time) { Finger(part, {0, 0}, time); });
        binder.Function("Drag", [](const Component& part, float x, float y) { Finger(part, {x, y}, 0); });
    }

    // Finds what a template refers to by way of the game's own file loader. That one works over
    // several frames, while the caller wants the asset at once, so frames are run until it is
    // done. The loaders are kept as long as the fixture.
    struct Loaded : AssetSource {
        std::shared_ptr<Asset> LoadAsset(std::string_view path) override {
            const auto& loader = loaders.emplace_back(Corvel::AssetFileLoader::Load(path));
            EXPECT_TRUE(FramesUntil([&] { return loader->IsCompleted(); })) << path;
            return loader->Asset<Asset>();
        }
        std::vector<std::shared_ptr<Corvel::AssetFileLoader>> loaders;
    };

    // None for a source that the packer would refuse.
    SceneObject* MakeWindow(const std::string& source) {
        // The errors replace those of the window before, so `mistakes` speaks of the latest
        // template and is empty if it was accepted. Tests read it after Try.
        const CompiledObjects compiled = CompileObjects(source, "Assets/Window.prefab", true);
        mistakes = compiled.errors;
        if (!mistakes.empty()) return nullptr;
        const auto loaded =
            LoadPacked("Template", {"Assets/Window.prefab", compiled.bytes, nullptr}, others_);
        // The cast holds because the asset was loaded as a "Template" just above. The window
        // becomes a child of the canvas root.
        return std::static_pointer_cast<Template>(loaded)->Instantiate(windows->CanvasRoot()->Owner());
    }

    // Every object goes by its name, as its last component.
    static void NameParts(const SceneObject& object, std::vector<UILuaOutlet::OutletInfo>& parts) {
        // The reference is good only until the recursion below, which may move the vector's
        // elements, so the part is filled in first. A parent comes before its children, and an
        // object must have at least one component.
        UILuaOutlet::OutletInfo& part = parts.emplace_back();
        part.Name = object.name;
        part.Object = object.Components().back();
        for (const SceneObject* child : object.Children()) NameParts(*child, parts);
    }

    static script::Table TableOf(SceneObject& window) {
        std::vector<UILuaOutlet::OutletInfo> parts;
        // The parts are collected before the outlet is added. Otherwise the window's last
        // component would be the outlet, and `self` would give that under the window's name.
        NameParts(window, parts);
        auto* outlet = window.AddComponent<UILuaOutlet>();
        outlet->OutletInfos = std::move(parts);
        const script::Table self = Scripts().NewTable();
        UILuaOutlet::AttachToLuaTable(self, outlet, nullptr);
        return self;
    }

    // What the script prints and what is logged, its own mistakes too. That there are no sounds here doesn't count.
    std::string Try(const std::string& source, const std::string& script, float seconds) {
        std::string printed;
        // The subscriber writes into a local string, so it has to be unsubscribed before this
        // method returns. Until then it also hears what the closing of the window brings about.
        const int subscription = console::Subscribe([&](const LogMessage& message) {
            if (!message.text.starts_with("WwiseManager->EventName:"))
                printed += std::string(message.text) + "\n";
        });
        // A Ref turns empty when its object is destroyed. The script may do that to its own
        // window, hence the second check before DestroyNow.
        const Ref<SceneObject> window = MakeWindow(source);
        if (window) {
            Scripts().Globals().Set("self", TableOf(*window));
            Scripts().Globals().Set("window", window.Get());
            // The new components get two frames to start before the script touches them.
            Step(2);
            try {
                // The leading "=" makes Lua use the rest as the name of the chunk as it stands, so
                // messages begin with "guide:" and the line.
                Scripts().RunText(script, "=guide");
            } catch (const script::ScriptError& error) {
                printed += error.what();
            }
            // Timers, animations and other late callbacks get this long to print something before
            // the window goes.
            Wait(seconds);
            if (window) window->DestroyNow();
            Step();
        }
        console::Unsubscribe(subscription);
        return printed;
    }

    const std::string guide = ReadFile(SourcePath("docs/widgets.md")).value();
    // The template and the script at the same index belong together. Both lists are taken from
    // `guide`, which must therefore be declared before them.
    const std::vector<std::string> templates = Examples(guide, "json"), scripts = Examples(guide, "lua");
    std::vector<std::string> mistakes;

    // Paths of everything that can be left out of a template.
    static void ListParts(const Json& value, const Json::json_pointer& path,
                          std::vector<Json::json_pointer>& parts) {
        // For an array, items() gives the index as text, which is turned back into a number for
        // the path. A part precedes what it contains: {"a": [5]} gives /a and then /a/0. The root
        // itself isn't listed.
        for (const auto& [key, child] : value.items()) {
            const auto at = value.is_array() ? path / static_cast<size_t>(std::stoul(key)) : path / key;
            parts.push_back(at);
            if (child.is_structured()) ListParts(child, at, parts);
        }
    }

  private:
    Loaded others_;
};

TEST_F(WidgetGuide, PartsOfWindowsDoWhatTheySay) {
    // A template without its script would shift all later pairs, and the loop indexes both lists
    // with one number, so the test stops here.
    ASSERT_EQ(templates.size(), scripts.size());
    for (size_t i = 0; i < scripts.size(); ++i) {
        // What should be printed is read from the text of the script itself, so the guide and the
        // test can't drift apart.
        EXPECT_EQ(Try(templates[i], scripts[i], 3), Expected(scripts[i])) << scripts[i];
        EXPECT_EQ(mistakes, std::vector<std::string>()) << templates[i];
    }
}

// Wherever a function of the examples prints something.
TEST_F(WidgetGuide, ACallbackMayFailCloseTheWindowOrBeginAnew) {
    // This setting is global, so the tests that change it set it back at their end.
    console::SetPrinted(LogKind::Exception);
    const size_t* example = nullptr;
    int again = 0;
    // The bound function captures nothing, so it can reach this only because it is static. As it
    // holds references to locals of this test, it is emptied at the end.
    static std::function<void()> beginAnew;
    beginAnew = [&] {
        // An example that begins itself anew from its own callback would go on for ever. The count
        // lets the first two calls through and stops the third, and it starts at 0 for each
        // example.
        if (++again < 3) Scripts().RunText(scripts[*example], "=again");
    };
    Scripts().Bind([](script::Binder& binder) { binder.Function("BeginAnew", [] { beginAnew(); }); });
    const char* const mischief[] = {"error 'on purpose'",
                                    "if not IsNull(window) then window:DestroyNow() end", "BeginAnew()"};
    for (const char* what : mischief) {
        // The first line of a traceback is its heading, the second is print itself and the third
        // is its caller. A print at the top of a script does nothing, while one from within a
        // function, such as a callback, does the mischief.
        Scripts().RunText(
            "function print() local callers = {} "
            "for line in debug.traceback():gmatch '[^\\n]+' do callers[#callers + 1] = line end "
            "if not callers[3]:find 'main chunk' then " +
                std::string(what) + " end end",
            "=mischief");
        for (size_t i = 0; i < scripts.size(); ++i) {
            example = &i;
            again = 0;
            // The result doesn't matter here. The test is passed if the game survives and still
            // has its canvas.
            Try(templates[i], scripts[i], 1);
        }
    }
    console::SetPrinted(LogKind::Log);
    beginAnew = {};
    EXPECT_TRUE(windows->CanvasRoot()) << "the game goes on";
}

TEST_F(WidgetGuide, APartThatLacksAnotherSaysSoOnce) {
    const struct {
        const char *source, *script, *said;
    } cases[] = {
        {R"({"name": "tabs", "TabGroup": {"Tabs": ["team"]}, "children": [{"name": "team"}]})", "",
         "tabs(TabGroup) has a tab without a Toggle: team\n"},
        {R"({"name": "days", "CSTableViewHController": {}})", "self.days:ReloadData()",
         "days(CSTableViewHController) has no table to fill\n"},
        {R"({"name": "tree", "size": [100, 400], "ScrollRect": {"content": "all"},
             "LoopListView": {"templates": [{"item": "TreeViewCell"}]}, "CSSuperTreeViewController": {"loopListView": "."},
             "children": [{"name": "all"}, {"name": "TreeViewCell", "size": [100, 50]}]})",
         "self.tree:GetCountMgr():Add(0, false) self.tree:GetCountMgr():Add(0, false) self.tree:Init()",
         "tree(CSSuperTreeViewController): the template \"TreeViewCell\" has no CSSuperTreeViewCell\n"},
        {R"({"name": "piece", "size": [100, 100], "Image": {}, "PuzzleSegment": {}})", "Tap(self.piece)",
         "piece(PuzzleSegment) belongs to no puzzle\n"}};
    // The texts are compared whole over half a second of frames, so a complaint repeated in each
    // frame would fail too.
    for (const auto& [source, script, said] : cases) EXPECT_EQ(Try(source, script, 0.5f), said);
}

TEST_F(WidgetGuide, ATemplateMayLackAnyPart) {
    console::SetPrinted(LogKind::Exception);
    int tried = 0;
    for (size_t i = 0; i < scripts.size(); ++i) {
        // The last argument lets the parser skip comments, which the templates of the guide may
        // contain.
        const Json whole = Json::parse(templates[i], nullptr, true, true);
        std::vector<Json::json_pointer> parts;
        ListParts(whole, Json::json_pointer(), parts);
        for (const Json::json_pointer& part : parts) {
            // Each round starts from a fresh copy, so exactly one part is missing at a time, along
            // with whatever it contains.
            Json rest = whole;
            Json& parent = rest[part.parent_pointer()];
            // An array loses an element by its index and the later ones move up; an object loses a
            // key. For a part at the top the parent is the whole template.
            if (parent.is_array()) {
                parent.erase(static_cast<size_t>(std::stoul(part.back())));
            } else {
                parent.erase(part.back());
            }
            SCOPED_TRACE(part.to_string() + " of " + templates[i]);
            Try(rest.dump(), scripts[i], 0.5f);
            // Templates that the compiler refuses never become a window, so they aren't counted.
            // The limit below makes sure that enough of them really ran.
            tried += mistakes.empty();
        }
    }
    console::SetPrinted(LogKind::Log);
    EXPECT_GT(tried, 500);
}

// Fields of a component that its template gives, and the objects.
TEST_F(WidgetGuide, WhatAPartNeedsMayGoLater) {
    console::SetPrinted(LogKind::Exception);
    // The example runs, loses something and runs again on the same window. The pcall keeps a
    // failed removal, say of a field that scripts can't set, from stopping the second run.
    const auto takeAway = [&](size_t example, const std::string& what) {
        SCOPED_TRACE(what);
        Try(templates[example],
            scripts[example] + "\npcall(function() " + what + " end)\n" + scripts[example], 0.5f);
    };
    for (size_t i = 0; i < scripts.size(); ++i) {
        const Json whole = Json::parse(templates[i], nullptr, true, true);
        std::vector<Json::json_pointer> parts;
        ListParts(whole, Json::json_pointer(), parts);
        for (const Json::json_pointer& part : parts) {
            const Json& value = whole[part];
            const Json::json_pointer component = part.parent_pointer();
            if (part.back() == "name") {
                takeAway(i, "self." + value.get<std::string>() + ".sceneObject:DestroyNow()");
            } else if (!component.empty() && std::isupper(component.back()[0]) &&
                       (value.is_string() || value.is_array())) {
                const Json& object = whole[component.parent_pointer()];
                // An object without a name becomes self.none, which fails inside the pcall and
                // changes nothing.
                const std::string field = "self." + object.value("name", "none") +
                                          ".sceneObject:GetComponent(" + component.back() + ")." +
                                          part.back();
                takeAway(i, field + " = nil");
                // A list may be missing or merely empty, and code that checks for one can still
                // stumble over the other.
                if (value.is_array()) takeAway(i, field + " = {}");
            }
        }
    }
    console::SetPrinted(LogKind::Log);
}

TEST_F(WidgetGuide, AScriptMayGiveAnyNumber) {
    console::SetPrinted(LogKind::Exception);
    const std::string digits = "0123456789";
    for (size_t i = 0; i < scripts.size(); ++i) {
        const std::string& script = scripts[i];
        size_t end = 0;
        for (size_t at = script.find_first_of(digits); at != std::string::npos;
             at = script.find_first_of(digits, end)) {
            // A number is a run of digits: in "Hold(a, 12)" it goes from 8 up to 10, and the
            // search resumes there. At the end of the script nothing follows, and min turns npos
            // into the size. In 0.25 both halves are replaced in turn, and a script that no longer
            // parses just reports its error.
            end = std::min(script.find_first_not_of(digits, at), script.size());
            for (const char* other : {"0", "-1", "1000000"}) {
                const std::string changed = script.substr(0, at) + other + script.substr(end);
                SCOPED_TRACE(changed);
                Try(templates[i], changed, 0.5f);
            }
        }
    }
    console::SetPrinted(LogKind::Log);
}

}  // namespace
