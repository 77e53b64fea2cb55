// What the whole game costs in a frame without drawing: the sample game, started as a player starts it, in whose
// levels game_bench.lua plays the server. "CPU" is the mean frame; the counter `longest` is in milliseconds.

#include <cstdlib>
#include <filesystem>
#include <malloc.h>

#include "../tests/allocations.h"
#include "../tests/paths.h"
#include "combat/skills/skill_contexts.h"
#include "compare.h"
#include "core/client_types.h"
#include "cutscene/studio/tele_studio.h"
#include "cutscene/studio/tele_studio_manager.h"
#include "engine/application.h"
#include "engine/asset/resource_folder.h"
#include "engine/audio/mixer.h"
#include "engine/base/console.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"
#include "engine/base/settings.h"
#include "engine/base/worker.h"
#include "engine/frame.h"
#include "engine/gfx/camera.h"
#include "engine/gfx/drawing.h"
#include "engine/gfx/skinned_renderer.h"
#include "engine/particles/particle_system.h"
#include "engine/platform/window.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "engine/ui/text.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/main_role.h"
#include "hud/guide/guide_manager.h"
#include "hud/guide/guide_node.h"
#include "hud/guide/guide_step_x.h"
#include "hud/text/hud_text.h"
#include "launcher/launcher_update.h"
#include "messages/events/time_events.h"
#include "pack/packer.h"
#include "script/lua_manager.h"
#include "ui/ui_manager.h"
#include "world/streaming/map_loader.h"

namespace {

using namespace engine;

// Runs the packed sample game without a picture and times its frames in different situations. The
// first Game::Get packs the content, starts the client and waits for the log-in window; the
// benchmarks then share that one game. Those that need a level go in with Enter, let things
// settle, measure, and go out with Leave, so that the next finds the log-in window again. Call
// reaches the script that plays the server, and Game::RunFrame delivers what it has said before
// the engine's frame. Frames keeps the longest frame, the allocations and the steps' means, while
// other benchmarks subtract idle frames from busy ones.
constexpr int town = 1001, avenue = 1010;
constexpr int townX = 2500, townY = 2475;
// Has to be a multiple of 100, ten rows by the ten columns of a block, or the divisions in
// AvenueScene drop the rest. The ids run from 1 to this number, and Streaming asks the map for the
// same ones.
constexpr int avenueThings = 5000;  // along the avenue
constexpr int framesInASecond = 60;
// The game is told that a sixtieth of a second has passed, however long a frame really took, so
// 6000 frames are 100 seconds of play on a slow machine as on a fast one.
constexpr double frameSeconds = 1.0 / framesInASecond;

// A road of a kilometre with 5,000 things beside it, in blocks of 20 m.
std::string AvenueScene() {
    // 5000 things in 10 rows give 500 columns, and 10 columns to a block give 50 blocks of 100
    // things.
    constexpr int rows = 10, columns = avenueThings / rows, inBlock = 10;
    // Rows 0 to 4 stand at -30 to -6 and rows 5 to 9 at 6 to 30. The second half is moved on by
    // one so that no row falls on 0, where the role runs.
    const auto z = [](int row) { return (row < rows / 2 ? row - rows / 2 : row - rows / 2 + 1) * 6; };
    std::string things, blocks;
    for (int block = 0; block < columns / inBlock; ++block) {
        std::string inside;
        for (int i = 0; i < inBlock * rows; ++i) {
            // Ids count from 1 through all blocks. Block 2 with i = 37 gives id 238 in column 23,
            // which stands at x = 23 * 2 - 500 = -454.
            const int id = block * inBlock * rows + i + 1, column = block * inBlock + i / rows;
            // The house is asked for first, so i = 0, which 7 divides too, is a house. A block
            // gets 4 houses, 14 lanterns and 82 trees.
            const std::string_view kind = i % 25 == 0 ? "House" : i % 7 == 0 ? "Lantern" : "Tree";
            things += Format(R"({0}{"instanceId":{1},"prefabPath":"Assets/GameRoot/Level/Things/{2}.prefab",)"
                             R"("position":[{3},0,{4}]})",
                             id == 1 ? "" : ",", id, kind, column * 2 - 500, z(i % rows));
            // This list starts again with each block, so its comma depends on i, while the things
            // form one list through all blocks and go by the id.
            inside += Format("{0}{1}", i == 0 ? "" : ",", id);
        }
        // Block 0 has its centre at -490 and reaches from -500 to -480, which holds its columns at
        // -500 to -482. In depth, 35 either way takes in the outer rows at 30.
        blocks += Format(R"({0}{"name":"block{1}","insIds":[{2}],)"
                         R"("bounds":{"center":[{3},5,0],"extents":[10,6,35]} })",
                         block == 0 ? "" : ",", block, inside, block * 20 - 490);
    }
    // The things go in with their places, the blocks with nothing but ids, so both have to come
    // from the same numbering.
    return Format(
        R"({"children":[{"name":"map","MapLoader":{"cornerMin":[-500,0,-50],"cornerMax":[500,20,50],"mapNode":"."},)"
        R"("MapNode":{"insNodes":[{0}],"blockNodes":[{1}]},)"
        R"("NavigationSurface":{"mesh":"Assets/GameRoot/Level/Navigation/Avenue.nav"} },)"
        R"({"name":"ground","layer":10,"pos":[0,-0.5,0],"scale":[1000,1,100],"NavigationSource":{},"BoxCollider":{},)"
        R"("MeshRenderer":{"shape":"cube","materials":["Assets/GameRoot/Level/Materials/Grass.mat"]} },)"
        R"({"name":"walkable","layer":31,"pos":[0,-0.5,0],"scale":[1000,1,100],"BoxCollider":{} }]})",
        things, blocks);
}

// The sample game's content with the avenue as one more level, packed in a folder that goes at the end.
class Content {
  public:
    Content() {
        const std::string sources = folder_ + "/sources", root = sources + "/Assets/GameRoot/";
        // The copy makes `sources` itself but not the folder above it, so that one has to be there
        // first.
        std::filesystem::create_directories(folder_);
        std::filesystem::copy(SourcePath("sample/content"), sources,
                              std::filesystem::copy_options::recursive);
        DeletePath(sources + "/config.json");  // there is no update server
        const std::string maps = root + "Config/StaticData/Tables/mapTable.csv";
        // The row is put right behind the old text, so the table has to end with a line break
        // already. 250 and 1250 are also what WalkAlongFiveThousandThings passes to Enter.
        ReplaceFile(
            maps,
            ReadFile(maps).value() +
                Format("{0},大道,estStatic,Assets/GameRoot/Level/Map/Avenue/Avenue,true,250,1250,0|0,1|1,1,"
                       "Visible,BGM_Town\n",
                       avenue));
        ReplaceFile(root + "Level/Map/Avenue/Avenueexport.scene.json", AvenueScene());
        ReplaceFile(
            root + "Level/Navigation/Avenue.nav.json",
            R"({"sources":["Assets/GameRoot/Level/Map/Avenue/Avenueexport.scene"],"starts":[[-490,0,0]],)"
            R"("agents":[{"name":"Humanoid","radius":0.4,"height":1.9,"climb":0.5,"slope":45}]})");
        // A mistake doesn't stop the start. It is printed, because Game lets errors through before
        // it makes the content.
        for (const std::string& mistake : Pack({sources, folder_ + "/content", false, ""}).mistakes)
            LogError(mistake);
        // The game reads the packed copy and keeps its data and settings beside it, so the
        // destructor removes everything with one folder.
        Application::SetFolders(folder_ + "/content", folder_ + "/data");
        SavedSettings::Get().Open(folder_ + "/data/settings.json");
    }
    ~Content() { DeletePath(folder_); }

  private:
    // The process id keeps two runs at the same time apart. The initializer runs before the
    // constructor's body, which needs the path.
    const std::string folder_ =
        (std::filesystem::temp_directory_path() / Format("game_bench.{0}", getpid())).string();
};

// Asks before each frame, so nothing runs if the condition holds already. 3000 frames are 50
// seconds of the game; after that the whole program stops, as no later benchmark could start from
// a known place. These are the engine's bare frames: unlike Game::RunFrame they don't call
// Deliver.
template <class Condition>
void RunUntil(Condition condition) {
    for (int i = 0; i < 3000; ++i) {
        if (condition()) return;
        RunFrame(frameSeconds);
    }
    LogError("The game doesn't get there");
    std::abort();
}

// The game, up to its log-in window.
class Game {
  public:
    // Built at the first call, which the benchmarks make before their loops, so that starting the
    // game is in nobody's time.
    static Game& Get() {
        static Game game;
        return game;
    }

    // What game_bench.lua has under that name.
    template <class R = void, class... Args>
    R Call(const std::string& name, const Args&... args) {
        // A new name gets an empty function here, and only then is the server's table asked. Later
        // calls find it in the map, so a measured frame has no look-up in the script's table.
        script::Function& function = functions_[name];
        if (!function) function = server_.template Get<script::Function>(name);
        return function.template Call<R>(args...);
    }

    // What the server has said meanwhile arrives at its begin.
    void RunFrame() {
        Call("Deliver");
        engine::RunFrame(frameSeconds);
    }

    // Has to start at the log-in window and returns once the script says that the role plays.
    // `players` counts the player's own role too, which is why the radar's benchmark asks for one
    // more than it wants marks.
    void Enter(int level, int x, int y, int players = 1, int wolves = 0) {
        Call("Enter", level, x, y, players, wolves);
        RunUntil([this] { return Call<bool>("IsPlaying"); });
    }
    void Leave() {
        Call("Leave");
        RunUntil([this] { return Call<bool>("IsAtLogin"); });
    }

  private:
    // The order matters. The audio driver is chosen before the mixer opens, and the types are
    // registered before the launcher's template makes objects. The server's script needs a Lua
    // state, hence the wait for initOk, and the last wait already goes through Call, which needs
    // server_.
    Game() {
        console::SetPrinted(LogKind::Error);
        setenv("SDL_AUDIODRIVER", "dummy", 1);
        RegisterClientTypes();
        // Finished before the Game that is being built, so at exit it is destroyed after it, and
        // the folder goes only when nothing of the game is left to use it.
        static const Content content;
        Window::Open({.isHeadless = true, .draws = false});
        Mixer::Open();
        Text::SetDefaultFont(ResourceFolder::Load<Font>("Fonts/Default"));
        ResourceFolder::Load<Template>("Launcher")->InstantiateScene();
        using TarnGame::Launcher::LauncherUpdate;
        LauncherUpdate::GetInstance()->Owner()->AddComponent<TarnGame::EventManager>();
        RunUntil([] { return TarnGame::LuaManager::initOk; });
        const std::string server = ReadFile(SourcePath("bench/game_bench.lua")).value();
        server_ =
            TarnGame::LuaManager::Instance()->GetState()->RunText<script::Table>(server, "@game_bench.lua");
        RunUntil([this] { return Call<bool>("IsAtLogin"); });
    }

    script::Table server_;
    std::unordered_map<std::string, script::Function> functions_;
};

// Counts what the frames of a benchmark take.
class Frames {
  public:
    explicit Frames(benchmark::State& state) : state_(state) {}
    // Runs at the end of the benchmark's function, after Leave. The frames of leaving don't
    // matter, as only those that went through Run are in the sums.
    ~Frames() {
        state_.counters["longest"] = longest_ * 1000;
        state_.counters["allocations"] =
            static_cast<double>(allocations_) / static_cast<double>(state_.iterations());
    }
    void Run() {
        // Only the frame lies between the two readings, so the strings and map entries made below
        // for the record don't count as its allocations.
        const size_t allocations = Allocations();
        const double seconds = CpuSeconds([] { Game::Get().RunFrame(); });
        allocations_ += Allocations() - allocations;
        // Has to come before longest_ is raised, or no frame would be longer than it. So the costs
        // kept are those of the longest frame alone.
        if (seconds > longest_) costs_ = FrameCosts();
        longest_ = std::max(longest_, seconds);
        for (const FrameStep& step : FrameSteps()) sums_[std::string(step.name)] += step.milliseconds;
    }
    // To be called before Leave, because it counts what is in the level at that moment.
    void Show() const {
        state_.counters["bodies"] =
            static_cast<double>(World::Get().FindComponents<SkinnedRenderer>().size());
        state_.counters["names"] = Game::Get().Call<int>("Names");
        std::string text = "longest " + costs_ + "; mean";
        for (const auto& [name, sum] : sums_) {
            const double mean = sum / static_cast<double>(state_.iterations());
            // Steps that take 0.02 ms or less on average are left out, which keeps the line short.
            if (mean > 0.02) text += Format(" {0} {1:f2}", name, mean);
        }
        std::fprintf(stderr, "%s\n", text.c_str());
    }

  private:
    benchmark::State& state_;
    double longest_ = 0;
    size_t allocations_ = 0;
    std::string costs_;
    std::map<std::string, double> sums_;
};

// Levels and windows ------------------------------------------------------------------------------------------

// How many things of the avenue a single frame placed at most. They stay until the level is left.
class Streaming {
  public:
    explicit Streaming(benchmark::State& state) : state_(state) {}
    ~Streaming() { state_.counters["placed at once"] = mostPlaced_; }
    void Look() {
        int count = 0;
        for (int id = 1; id <= avenueThings; ++id) count += map_.FindLoadedInstance(id) != nullptr;
        // count_ starts at all 5000, so the first difference can't be above 0 and what was there
        // before isn't taken for one frame's work. With 300 things at the first look and 340 at
        // the second, the result is 40.
        mostPlaced_ = std::max(mostPlaced_, count - count_);
        count_ = count;
    }

  private:
    benchmark::State& state_;
    // Needs a level with a map, so a Streaming is made after Enter. It outlives Leave, but its
    // destructor no longer touches the map.
    const MapLoader& map_ = *World::Get().FindComponents<MapLoader>().front();
    int count_ = avenueThings;  // until the first look
    int mostPlaced_ = 0;
};

void WalkAlongFiveThousandThings(benchmark::State& state) {
    Game& game = Game::Get();
    game.Enter(avenue, 250, 1250);
    Streaming streaming(state);
    Frames frames(state);
    float x = -490;
    const auto place = [] { return EntityManager::Instance()->FindActorTransform(1)->Position().x; };
    for (auto _ : state) {
        // The next goal is set when 5 metres are left, so that the role needn't stop in between:
        // from -490 it is sent to -460, and once past -465 on to -430.
        if (place() > x - 5) game.Call("RunTo", x += 30, 0);
        frames.Run();
        streaming.Look();
    }
    state.counters["things"] = static_cast<double>(World::Get().FindComponents<MeshRenderer>().size());
    state.counters["metres"] = place() + 490;
    frames.Show();
    game.Leave();
}
BENCHMARK(WalkAlongFiveThousandThings)->Iterations(6000)->Unit(benchmark::kMillisecond);

void EnterAndLeaveALevel(benchmark::State& state) {
    Game& game = Game::Get();
    const auto comeAndGo = [&] {
        game.Enter(town, townX, townY, 10, 10);
        game.Leave();
    };
    // Collects the scripts' garbage first, so that the bytes which malloc reports as in use are
    // those still held.
    const auto memory = [] {
        TarnGame::LuaManager::Instance()->GetState()->CollectGarbage();
        return static_cast<double>(mallinfo2().uordblks);
    };
    // What is loaded once and then kept is there after five visits and doesn't look like growth.
    for (int i = 0; i < 5; ++i) comeAndGo();
    const double before = memory();
    const size_t components = World::Get().ComponentCount();
    for (auto _ : state) comeAndGo();
    // The growth over all 100 visits together, not that of one.
    state.counters["more KB"] = (memory() - before) / 1024;
    state.counters["more components"] =
        static_cast<double>(World::Get().ComponentCount()) - static_cast<double>(components);
}
BENCHMARK(EnterAndLeaveALevel)->Iterations(100)->Unit(benchmark::kMillisecond);

// The player looks at the main window and does nothing: the client asks for no memory, the scripts take `script bytes` a
// frame.
void MainWindowAtRest(benchmark::State& state) {
    constexpr int seconds = 60;  // until what was loaded for the level has gone
    Game& game = Game::Get();
    game.Enter(town, townX, townY);
    for (int i = 0; i < seconds * framesInASecond; ++i) game.RunFrame();
    // Made only after the wait, so that the frames of loading can't become the longest.
    Frames frames(state);
    // The result is dropped: this call only sets the beginning, and the one after the loop is
    // shared out among the frames.
    game.Call("Taken");
    for (auto _ : state) frames.Run();
    state.counters["script bytes"] = game.Call<double>("Taken") / static_cast<double>(state.iterations());
    frames.Show();
    game.Leave();
}
BENCHMARK(MainWindowAtRest)->Iterations(600)->Unit(benchmark::kMillisecond);

// Up to the picture's data; a frame of the same game without it is taken off.
void OpenAWindowAgain(benchmark::State& state) {
    Game::Get();
    UIManager& windows = *UIManager::Instance();
    const auto frame = [] { RunFrame(frameSeconds); };
    // In seconds; the first smaller difference replaces it.
    double best = 1;
    for (auto _ : state) {
        state.PauseTiming();
        // Closing and settling stay out of the benchmark's time. The idle frame is measured just
        // before the opening, so both have the same game around them.
        windows.CloseWindow(true, "BagWindow", 0);
        for (int i = 0; i < 5; ++i) frame();
        const double idle = CpuSeconds(frame);
        state.ResumeTiming();
        const double seconds = CpuSeconds([&] {
            windows.OpenWindow(true, "BagWindow");
            frame();
        });
        // The smallest difference of all turns is kept, since disturbances by the rest of the
        // machine mostly add time.
        best = std::min(best, seconds - idle);
    }
    windows.CloseWindow(true, "BagWindow", 0);
    state.counters["alone"] = best * 1000;
}
BENCHMARK(OpenAWindowAgain)->Iterations(100)->Unit(benchmark::kMillisecond);

// Maps --------------------------------------------------------------------------------------------------------

// The counter `alone` is what a frame costs more than one without the radar, in milliseconds, `allocations` how often the
// radar asks for memory in a frame.
void RadarWithTwoHundredMarks(benchmark::State& state) {
    constexpr int marks = 200, frames = 600;
    Game& game = Game::Get();
    game.Enter(town, townX, townY, marks + 1);
    const auto run = [&] {
        double seconds = 0;
        for (int i = 0; i < frames; ++i) {
            // Sent to -3 at i = 0, to 3 at i = 60 and so on, so that the player keeps moving under
            // the radar. The order itself is not in the seconds.
            if (i % 60 == 0) game.Call("RunTo", i % 120 ? 3 : -3, 0);
            seconds += CpuSeconds([&] { game.RunFrame(); });
        }
        return seconds / frames;
    };
    run();
    state.counters["marks"] = game.Call<int>("Marks");
    std::vector<double> differences;
    double allocations = 0;
    for (auto _ : state) {
        const size_t begin = Allocations();
        const double with = run();
        const size_t middle = Allocations();
        game.Call("ShowRadar", false);
        const size_t next = Allocations();
        differences.push_back(with - run());
        // The RunTo calls are in both counts and cancel out, while hiding the radar falls between
        // `middle` and `next` and is in neither. The counter shows the last turn's value, not a
        // mean.
        allocations =
            (static_cast<double>(middle - begin) - static_cast<double>(Allocations() - next)) / frames;
        game.Call("ShowRadar", true);
        // One run with the radar back before the next turn measures it, so that showing it again
        // isn't in `with`.
        run();
    }
    state.counters["allocations"] = allocations;
    std::sort(differences.begin(), differences.end());
    // The median: of 5 sorted turns the one at index 2, which a single disturbed turn hardly
    // moves.
    state.counters["alone"] = differences[differences.size() / 2] * 1000;
    game.Leave();
}
BENCHMARK(RadarWithTwoHundredMarks)->Iterations(5)->Unit(benchmark::kMillisecond);

// Up to the picture's data; a frame of the same game without it is taken off.
void OpenTheMapWithThreeHundredMarkers(benchmark::State& state) {
    Game& game = Game::Get();
    game.Enter(town, townX, townY);
    const auto frame = [&] { game.RunFrame(); };
    double best = 1;
    for (auto _ : state) {
        UIManager::Instance()->CloseWindow(true, "MapWindow", 0);
        for (int i = 0; i < 5; ++i) frame();
        const double idle = CpuSeconds(frame);
        // The script opens the map and Game's frame delivers what it says, so both are in
        // `seconds`. The benchmark's own time also holds the closing and the idle frames; `alone`
        // doesn't.
        const double seconds = CpuSeconds([&] {
            game.Call("OpenMap");
            frame();
        });
        best = std::min(best, seconds - idle);
    }
    state.counters["alone"] = best * 1000;
    game.Leave();
}
BENCHMARK(OpenTheMapWithThreeHundredMarkers)->Iterations(50)->Unit(benchmark::kMillisecond);

// Characters --------------------------------------------------------------------------------------------------

// All walk, twenty are told anew in each frame, and the player's own role runs to and fro.
void TwoHundredCharacters(benchmark::State& state) {
    constexpr int players = 200, movesInAFrame = 20;
    Game& game = Game::Get();
    game.Enter(town, townX, townY, players);
    EntityManager::Instance()->SetMaxCountOfVisibleRolesValue(players);
    int frame = 0;
    const auto move = [&] {
        ++frame;
        if (frame % 30 == 0) game.Call("RunTo", frame % 60 ? 3 : -3, 0);
        for (int i = 0; i < movesInAFrame; ++i) {
            // Frame 1 reaches roles 21 to 40 and frame 10 roles 1 to 20, so each has its turn once
            // in ten frames. Role 1 is the player's, which RunTo moves.
            const int uid = (frame * movesInAFrame + i) % players + 1;
            // The last argument goes up by one every ten frames, so a role gets a new one each
            // time.
            if (uid != 1) game.Call("Walk", uid, frame * movesInAFrame / players);
        }
    };
    // Five seconds of walking before Frames exists, so the arrival of the roles isn't counted.
    for (int i = 0; i < 300; ++i) {
        move();
        game.RunFrame();
    }
    Frames frames(state);
    for (auto _ : state) {
        // Giving the orders is the server's work and not timed; their arrival in the client is,
        // within Run.
        state.PauseTiming();
        move();
        state.ResumeTiming();
        frames.Run();
    }
    frames.Show();
    game.Leave();
}
BENCHMARK(TwoHundredCharacters)->Iterations(600)->Unit(benchmark::kMillisecond);

// Fifty at once, each seen for a frame. The time is that of all.
void FiftyAppearAndDisappear(benchmark::State& state) {
    constexpr int first = 300, count = 50;
    Game& game = Game::Get();
    game.Enter(town, townX, townY);
    EntityManager::Instance()->SetMaxCountOfVisibleRolesValue(count);
    // Two frames: one in which all fifty come and one in which they go. Their ids, 300 to 349,
    // keep clear of the player's 1.
    const auto cycle = [&] {
        for (int i = 0; i < count; ++i) game.Call("Appear", first + i);
        game.RunFrame();
        for (int i = 0; i < count; ++i) game.Call("Vanish", first + i);
        game.RunFrame();
    };
    for (int i = 0; i < 10; ++i) cycle();
    const size_t components = World::Get().ComponentCount(), memory = mallinfo2().uordblks;
    for (auto _ : state) cycle();
    state.counters["more KB"] =
        (static_cast<double>(mallinfo2().uordblks) - static_cast<double>(memory)) / 1024;
    state.counters["more components"] =
        static_cast<double>(World::Get().ComponentCount()) - static_cast<double>(components);
    game.Leave();
}
BENCHMARK(FiftyAppearAndDisappear)->Iterations(20)->Unit(benchmark::kMillisecond);

void FindATargetAmongFiveHundred(benchmark::State& state) {
    Game& game = Game::Get();
    game.Enter(town, townX, townY, 250, 250);
    EntityManager& entities = *EntityManager::Instance();
    // No frame runs between the searches, so each meets the same scene. DoNotOptimize keeps the
    // compiler from dropping a result that nobody reads.
    for (auto _ : state)
        benchmark::DoNotOptimize(entities.FindTargetActorNearBy(entities.MainRole(), 100, nullptr));
    // 0 would tell that the loop timed a search without a target.
    state.counters["found"] = entities.FindTargetActorNearBy(entities.MainRole(), 100, nullptr) != nullptr;
    game.Leave();
}
BENCHMARK(FindATargetAmongFiveHundred)->Unit(benchmark::kMicrosecond);

// Fights ------------------------------------------------------------------------------------------------------

// Each casts once a second at the player, who sees the numbers of what hits him, and he at a wolf.
void FiftyFight(benchmark::State& state) {
    constexpr int players = 50, player = 1, firstWolf = 0x10000000;
    Game& game = Game::Get();
    game.Enter(town, townX, townY, players, players);
    EntityManager::Instance()->SetMaxCountOfVisibleRolesValue(players);
    int frame = 0;
    double castSeconds = 0;
    int casts = 0;
    const auto fight = [&] {
        ++frame;
        // The step is longer than the row of roles, so a frame has one cast or none: frame 60 is
        // role 1's, frame 49 role 50's, and frames 50 to 59 have none.
        for (int uid = 1 + frame % framesInASecond; uid <= players; uid += framesInASecond) {
            const int target = uid == player ? firstWolf + 1 : player;
            game.Call("Cast", uid, target);
            // The cast is delivered by itself, so that its cost can be told apart. The hit waits
            // for the Deliver of the next frame.
            castSeconds += CpuSeconds([&] { game.Call("Deliver"); });
            ++casts;
            game.Call("Hit", uid, target);
        }
    };
    // All casts that there are, once the last has ended.
    const auto pooled = [&] {
        for (int i = 0; i < 1200; ++i) game.RunFrame();
        return SelfRecycleObjectPool<SkillXContext>::Instance()->ReportSize();
    };
    const auto warmUp = [&] {
        for (int i = 0; i < 1200; ++i) {
            fight();
            game.RunFrame();
        }
    };
    warmUp();
    const int before = pooled();
    // `pooled` has let the fight die down, so it is brought up again before the loop.
    warmUp();
    // Drops the warm-ups' casts. The loop's 1200 frames are 20 rounds of 50, so `cast` is a mean
    // over 1000.
    castSeconds = casts = 0;
    Frames frames(state);
    for (auto _ : state) {
        fight();
        frames.Run();
    }
    frames.Show();
    state.counters["cast"] = castSeconds / casts * 1000;
    // Effects and numbers are counted before `pooled` runs its 1200 quiet frames.
    state.counters["effects"] = static_cast<double>(World::Get().FindComponents<ParticleSystem>().size());
    state.counters["numbers"] = static_cast<double>(World::Get().FindComponents<HudText>().size());
    state.counters["more casts"] = pooled() - before;
    game.Leave();
}
BENCHMARK(FiftyFight)->Iterations(1200)->Unit(benchmark::kMillisecond);

// The counter `alone` is what a frame costs more than one in which the role stands there.
void PlayByItself(benchmark::State& state) {
    Game& game = Game::Get();
    game.Enter(town, townX, townY, 1, 40);
    const auto run = [&](int count) {
        return CpuSeconds([&] {
            for (int i = 0; i < count; ++i) game.RunFrame();
        });
    };
    // Known beforehand through Iterations, so as many frames are measured standing as playing and
    // the two sums can be subtracted.
    const int count = static_cast<int>(state.max_iterations);
    run(100);
    const double standing = run(count);
    game.Call("PlayByItself", true);
    run(100);
    const int before = game.Call<int>("Casts");
    double playing = 0;
    for (auto _ : state) playing += run(1);
    state.counters["alone"] = (playing - standing) / count * 1000;
    state.counters["casts"] = game.Call<int>("Casts") - before;
    // The server's script lives on for the next benchmark, so the switch is put back.
    game.Call("PlayByItself", false);
    game.Leave();
}
BENCHMARK(PlayByItself)->Iterations(600)->Unit(benchmark::kMillisecond);

// Guides ------------------------------------------------------------------------------------------------------

// A frame's share of a guide that waits for a wolf to come near, and of all controls that guides may point at.
void GuideThatWaits(benchmark::State& state) {
    constexpr int fight = 3, framesInAPass = 6;
    Game& game = Game::Get();
    game.Enter(town, townX, townY, 50);
    GuideManager& guides = *GuideManager::Instance();
    // The level has players but no wolves, so the guide goes on waiting.
    guides.StartGuide(fight);
    for (int i = 0; i < 10; ++i) game.RunFrame();
    const std::vector<GuideNode*> nodes = World::Get().FindComponents<GuideNode>();
    int frame = 0;
    for (auto _ : state) {
        guides.Update();
        for (GuideNode* node : nodes) node->Update();
        // The check comes in one pass of six, so a sixth of its cost is in the mean.
        if (++frame % framesInAPass == 0) guides.runningStep->CheckAndReact();
    }
    state.counters["controls"] = static_cast<double>(nodes.size());
    // Had the guide begun, the loop would have timed something else than waiting.
    if (guides.runningStep->CurrentStepState() != StepState::NotStart) state.SkipWithError("it has begun");
    guides.ClearGuides();
    game.Leave();
}
BENCHMARK(GuideThatWaits)->Unit(benchmark::kMicrosecond);

// Portraits ---------------------------------------------------------------------------------------------------

// The colour of the screen in the middle of the role's picture.
std::array<uint8_t, 3> PortraitColor() {
    // Needs the role window open and a window that draws.
    const SceneObject* picture = World::Get().FindObject("RoleWindow")->Find("panel/figure/picture");
    const Vec3 place =
        UIManager::Instance()->UICamera()->WorldToScreenPoint(picture->GetTransform()->Position());
    const Picture screen = ReadScreen();
    // Four bytes a pixel, row after row: in a screen 640 wide the point (100, 50) begins at byte 4
    // * (50 * 640 + 100) = 128400.
    const uint8_t* pixel =
        &screen.pixels[4 * (static_cast<size_t>(place.y) * screen.width + static_cast<size_t>(place.x))];
    return {pixel[0], pixel[1], pixel[2]};
}

// The player's role comes into its window. `frames` from the one in which its model is there until it is seen, at most;
// `hidden` is what the studios draw while no window uses them.
void APortraitIsTaken(benchmark::State& state) {
    Game& game = Game::Get();
    Window::Close();
    Window::Open({.width = 640, .height = 360, .isHeadless = true});  // others needn't draw
    game.Enter(town, townX, townY);
    TeleStudioManager& studios = *TeleStudioManager::Instance();
    const auto drawCalls = [&] {
        for (int i = 0; i < 10; ++i) game.RunFrame();
        return Device::LastFrame().drawCalls;
    };
    UIManager::Instance()->Show("RoleWindow");
    const int shown = drawCalls();
    int most = 0;
    for (auto _ : state) {
        TeleStudio* studio = studios.QueryAvatarStudio("RoleWindow");
        studio->UnloadDressActorAppearance();
        for (int i = 0; i < 3; ++i) game.RunFrame();
        const auto empty = PortraitColor();
        game.RunFrame();
        // The portrait is noticed by a change of colour at this point, so the empty place has to
        // keep its colour from one frame to the next.
        if (PortraitColor() != empty) state.SkipWithError("something else moves there");
        bool isThere = false;
        const SyncRoleData role = TeleStudio::CopyMainRoleData(false, false, false);
        studio->ShowActor(
            &role, [&](SceneObject*, bool) { isThere = true; }, {}, true, "", -1);
        // The callback writes to a local of this turn, so the turn may not go on before it has
        // come.
        RunUntil([&] { return isThere; });
        int frames = 0;
        // 0 if the picture is there in the same frame as the model. It gives up at 100, which the
        // counter then shows.
        for (; PortraitColor() == empty && frames < 100; ++frames) game.RunFrame();
        most = std::max(most, frames);
    }
    UIManager::Instance()->CloseCurrent("RoleWindow");
    // The window is closed for both readings, this one with the studios loaded and the later one
    // without them, so unloading has to stay between the two.
    const int hidden = drawCalls();
    studios.UnloadAllStudio();
    state.counters["frames"] = most;
    state.counters["shown"] = shown;
    state.counters["hidden"] = hidden - drawCalls();
    // Studios and the window without drawing are put back, since the game goes on for others.
    studios.LoadAllStudios();
    game.Leave();
    Window::Close();
    Window::Open({.isHeadless = true, .draws = false});
}
BENCHMARK(APortraitIsTaken)->Iterations(20)->Unit(benchmark::kMillisecond);

}  // namespace
