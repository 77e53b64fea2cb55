// A window of 300 elements: frames, buttons, icons and texts of two fonts' worth of characters. What it costs
// while nothing changes, when one text changes, and to open, also again; a list of 10,000 rows that scrolls; a chat in
// which one line changes; count-downs; and a finger on the screen among many windows.

#include <benchmark/benchmark.h>

#include "../tests/engine/sample_font.h"
#include "engine/frame.h"
#include "engine/gfx/texture.h"
#include "engine/platform/input.h"
#include "engine/platform/window.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas.h"
#include "engine/ui/event_system.h"
#include "engine/ui/image.h"
#include "engine/ui/layout.h"
#include "engine/ui/table_view.h"
#include "engine/ui/text.h"
#include "engine/ui/ui_system.h"
#include "ui/widgets/time_count_down_tool.h"
#include "ui/window/ui_bridge.h"
#include "ui/window/ui_controller_plus.h"
#include "ui/window/ui_module.h"

namespace {

using namespace engine;

// The rectangle's x and y become the anchored position, its width and height the size.
SceneObject* Element(SceneObject* parent, const Rect& place) {
    SceneObject* object = SceneObject::Create("element", parent);
    auto* rect = object->AddComponent<RectTransform>();
    rect->SetAnchoredPosition({place.x, place.y});
    rect->SetSizeDelta({place.width, place.height});
    return object;
}

// Returns the text itself rather than its object, for callers that change it later.
Text* Label(SceneObject* parent, const Rect& place, std::string_view text) {
    auto* label = Element(parent, place)->AddComponent<Text>();
    label->SetText(text);
    return label;
}

// Ten by ten cells of a frame, an icon and a text.
const Template& Window300() {
    // The first call also opens the headless window and sets the default font, which is why
    // benchmarks with windows of their own call this too. The template lives until the process
    // ends, and each benchmark works on copies of it.
    static const Template* window = [] {
        Window::Open({.width = 1920, .height = 1080, .isHeadless = true, .draws = false});
        Text::SetDefaultFont(LoadSampleFont());
        const auto frame = Sprite::Create(Texture::Create(64, 64)),
                   icon = Sprite::Create(Texture::Create(64, 64));
        // On a picture of 64 by 64 this leaves a middle of 32 by 32 to stretch, while the corners
        // keep their size.
        frame->border = {16, 16, 16, 16};
        auto tree = SceneObject::CreateDetached("window");
        tree->AddComponent<Canvas>();
        for (int i = 0; i < 100; ++i) {
            // Whole numbers divide first, so i / 10 is the row: i = 37 is column 7 of row 3 and
            // lies at 450, -150. Cells of 170 by 90 in steps of 180 by 100 leave gaps of 10.
            const Vec2 place(i % 10 * 180 - 810, i / 10 * 100 - 450);
            SceneObject* cell = Element(tree.get(), {place.x, place.y, 170, 90});
            auto* image = cell->AddComponent<Image>();
            image->SetSprite(frame);
            image->SetKind(Image::Kind::Sliced);
            Element(cell, {-50, 0, 64, 64})->AddComponent<Image>()->SetSprite(icon);
            Label(cell, {30, 0, 100, 60}, "生命药水 " + std::to_string(i));
        }
        return new Template(std::move(tree));
    }();
    return *window;
}

void WindowWithoutChange(benchmark::State& state) {
    SceneObject* window = Window300().Instantiate();
    // The first updates build the new window; they run ahead so that the loop meets one that has
    // settled.
    for (int i = 0; i < 3; ++i) UiSystem::Get().Update();
    for (auto _ : state) UiSystem::Get().Update();
    // Reports the number of batches in the canvas beside the time.
    state.counters["draw calls"] =
        static_cast<double>(window->GetComponent<Canvas>()->GetContent().batches.size());
    window->DestroyNow();
}
BENCHMARK(WindowWithoutChange);

void WindowWithOneNewText(benchmark::State& state) {
    SceneObject* window = Window300().Instantiate();
    UiSystem::Get().Update();
    auto* text = window->GetComponentInChildren<Text>();
    int number = 0;
    for (auto _ : state) {
        // The number differs from the one before in each round, so the text really changes, and
        // the remainder keeps it to three digits at most.
        text->SetText("生命药水 " + std::to_string(++number % 1000));
        UiSystem::Get().Update();
    }
    window->DestroyNow();
}
BENCHMARK(WindowWithOneNewText);

void OpenWindow(benchmark::State& state) {
    // Builds the template ahead of the loop, or the first round would be charged for it.
    Window300();
    for (auto _ : state) {
        SceneObject* window = Window300().Instantiate();
        UiSystem::Get().Update();
        // Taking the window down is left out of the time, but has to happen each round or the open
        // windows would add up.
        state.PauseTiming();
        window->DestroyNow();
        World::Get().DestroyMarked();
        state.ResumeTiming();
    }
}
BENCHMARK(OpenWindow);

// One that was open before, up to the picture's data.
void OpenWindowAgain(benchmark::State& state) {
    SceneObject* canvas = SceneObject::Create("canvas");
    canvas->AddComponent<Canvas>();
    auto* controller = Window300().Instantiate(canvas)->AddComponent<UIControllerPlus>();
    controller->OnInit();
    Corvel::UI::UIModule windows(std::make_unique<UIBridge>());
    // The window is entered as one that has finished loading, so that opening it needs no load.
    // The key "Bench" has to match the name given to CloseWindow and OpenWindow below.
    const auto window = std::make_shared<Corvel::UI::UILoadState>("Bench", "Bench");
    window->IsLoading = false;
    window->IsStaticUI = true;
    window->UIWindow = controller;
    windows.UIWindows.Set("Bench", window);
    for (auto _ : state) {
        // Closing and the update after it only prepare the round; the time covers opening and one
        // update.
        state.PauseTiming();
        windows.CloseWindow(true, "Bench");
        UiSystem::Get().Update();
        state.ResumeTiming();
        windows.OpenWindow(true, "Bench");
        UiSystem::Get().Update();
    }
    canvas->DestroyNow();
}
BENCHMARK(OpenWindowAgain);

class Rows : public Component, public ITableViewDataSource {
    TARN_TYPE(Rows, Component, "Bench.Rows")
  public:
    int GetNumberOfRowsForTableView(TableView&) override { return count; }
    float GetHeightForRowInTableView(TableView&, int) override { return 60; }
    TableViewCell* GetCellForRowInTableView(TableView& table, int row) override {
        // A cell that has scrolled out may come back here, and a new one is built only if there is
        // none.
        TableViewCell* cell = table.GetReusableCell("TableViewCell");
        if (!cell) {
            SceneObject* object = Element(nullptr, {0, 0, 600, 60});
            Label(object, {0, 0, 500, 50}, "");
            cell = object->AddComponent<TableViewCell>();
        }
        // A reused cell still shows its former row, so the text is set for old and new cells
        // alike.
        cell->Owner()->GetComponentInChildren<Text>()->SetText("第 " + std::to_string(row) + " 行");
        return cell;
    }
    int count = 0;
};

// The argument is the number of rows, which shouldn't matter.
void ScrollList(benchmark::State& state) {
    Window300();
    SceneObject* window = SceneObject::Create("window");
    window->AddComponent<Canvas>();
    SceneObject* view = Element(window, {0, 0, 600, 900});
    auto* scroll = view->AddComponent<ScrollRect>();
    scroll->content = RectOf(Element(view, {0, 0, 600, 900}));
    auto* rows = view->AddComponent<Rows>();
    rows->count = static_cast<int>(state.range(0));
    auto* table = view->AddComponent<TableView>();
    table->SetDataSource(rows);
    // No whole frames run in this benchmark, so the table's own step is called by hand, here and
    // in each round.
    table->LateUpdate();
    float y = 0;
    for (auto _ : state) {
        table->SetScrollY(y);
        table->LateUpdate();
        UiSystem::Get().Update();
        // Steps of 17 bring in a new row of 60 about every fourth round. After 2992 the next step
        // would pass 3000, so it starts again at the top; both arguments thus scroll over the same
        // first rows.
        y = y + 17 > 50 * 60 ? 0 : y + 17;
    }
    window->DestroyNow();
}
BENCHMARK(ScrollList)->Arg(100)->Arg(10000);

// A hundred lines below each other, as high as their texts, in a window of their own.
void OneChatLineOf100(benchmark::State& state) {
    Window300();
    SceneObject* window = SceneObject::Create("window");
    window->AddComponent<Canvas>();
    SceneObject* lines = Element(window, {0, 0, 600, 900});
    // Lines keep the height of their texts instead of sharing out what is left over, and the
    // fitter below makes the column as high as they need.
    lines->AddComponent<VerticalLayoutGroup>()->forceExpandHeight = false;
    lines->AddComponent<ContentSizeFitter>()->fitHeight = true;
    // All lines get the same place, since the layout group is what puts them below each other.
    for (int i = 0; i < 100; ++i)
        Label(lines, {0, 0, 600, 30},
              "[世界] <color=#ffcc00>玩家名字</color>: 有人一起去打副本吗? 第 " + std::to_string(i) + " 次");
    for (int i = 0; i < 3; ++i) UiSystem::Get().Update();
    // A line from the middle has others above and below it, which the layout has to consider when
    // its text changes.
    auto* text = lines->Children()[50]->GetComponent<Text>();
    int number = 0;
    for (auto _ : state) {
        text->SetText("[世界] 玩家名字: " + std::to_string(++number % 1000));
        UiSystem::Get().Update();
    }
    window->DestroyNow();
}
BENCHMARK(OneChatLineOf100);

// A frame between two seconds. The argument is the number of count-downs in sight, which shouldn't matter.
void CountDowns(benchmark::State& state) {
    Window300();
    SceneObject* window = SceneObject::Create("window");
    window->AddComponent<Canvas>();
    // With the argument 0 nothing is made, which gives the cost of the bare frame to compare with.
    for (int64_t i = 0; i < state.range(0); ++i) {
        Text* text = Label(window, {0, 0, 200, 40}, "");
        auto* countDown = text->Owner()->AddComponent<TimeCountDownTool>();
        countDown->text = text;
        countDown->timeFormat = TimeCountDownTool::TimeFormat::MS;
        countDown->BeginCountDown(3600);
    }
    // A million such frames add up to a thousandth of a second, so the shown time practically
    // never moves on during the run.
    constexpr double hardly = 1e-9;
    for (int i = 0; i < 3; ++i) RunFrame(hardly);
    for (auto _ : state) RunFrame(hardly);
    World::Get().Clear();
}
BENCHMARK(CountDowns)->Arg(0)->Arg(1000);

// One window is open, fourteen are put away; a finger moves over the open one.
void FingerOnTheScreen(benchmark::State& state) {
    for (int i = 0; i < 15; ++i) {
        SceneObject* window = Window300().Instantiate();
        window->AddComponent<GraphicRaycaster>();
        if (i == 0) continue;
        // The cells are moved far away along z while their window stays where it is, so its
        // raycaster is still there to be asked.
        for (SceneObject* cell : window->Children())
            cell->GetTransform()->SetLocalPosition(cell->GetTransform()->LocalPosition() - Vec3(0, 0, 10000));
    }
    SceneObject::Create("events")->AddComponent<EventSystem>();
    UiSystem::Get().Update();
    // The button goes down once and is never released, so all moves in the loop are those of a
    // finger that is held down.
    Input::Get().Inject({.kind = InputEvent::Kind::MouseDown, .position = {500, 500}});
    float x = 0;
    for (auto _ : state) {
        state.PauseTiming();
        // The finger goes right by one each round, from 500 to 801, and then jumps back.
        x = x > 300 ? 0 : x + 1;
        Input::Get().Inject({.kind = InputEvent::Kind::MouseMoved, .position = {500 + x, 500}});
        Input::Get().BeginFrame();
        state.ResumeTiming();
        // Only this is timed; feeding in the move and beginning the input's frame happen while the
        // clock is paused.
        EventSystem::UpdateCurrent();
    }
    World::Get().Clear();
}
BENCHMARK(FingerOnTheScreen);

}  // namespace
