// Lists whose cells a script fills, scrolled on by one row or column: the move, the script's call, which writes one text,
// and everything up to the picture's data. The argument is the number of rows, which shouldn't matter.

#include <benchmark/benchmark.h>

#include "../tests/engine/sample_font.h"
#include "engine/platform/window.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas.h"
#include "engine/ui/text.h"
#include "engine/ui/ui_system.h"
#include "script/lua_manager.h"
#include "ui/lists/cs_super_tree_view_controller.h"
#include "ui/lists/cs_table_view_controller.h"
#include "ui/lists/cs_table_view_h_controller.h"
#include "ui/lists/list_view.h"
#include "ui/lists/sx_table_view_controller.h"

namespace {

using namespace engine;
using script::Function;
using script::Table;

constexpr float rowSize = 60;

SceneObject* Element(SceneObject* parent, const Vec2& size) {
    SceneObject* object = SceneObject::Create("element", parent);
    object->AddComponent<RectTransform>()->SetSizeDelta(size);
    return object;
}

// A view of fifteen rows or columns, the scripts, and a cell with a text.
struct ListStage {
    explicit ListStage(bool isHorizontal = false) {
        Window::Open({.width = 1920, .height = 1080, .isHeadless = true, .draws = false});
        Text::SetDefaultFont(LoadSampleFont());
        manager = SceneObject::Create("scripts");
        manager->AddComponent<TarnGame::LuaManager>();
        TarnGame::LuaManager::initOk = true;
        scripts().RunText(R"(
            function Fill(text, row) text.text = "第 " .. row .. " 行" end
            local function Update(controller, cell, row) Fill(cell.sceneObject:GetComponentInChildren(Text), row) end
            LuaTableViewCtrl, LuaTableViewHCtrl = {UpdateCell = Update}, {UpdateCell = Update}
            controller = {UpdateCell = Update})",
                          "bench");
        canvas = SceneObject::Create("canvas");
        canvas->AddComponent<Canvas>();
        view = Element(canvas, isHorizontal ? Vec2(15 * rowSize, 600) : Vec2(600, 15 * rowSize));
        scroll = view->AddComponent<ScrollRect>();
        scroll->horizontal = isHorizontal;
        scroll->vertical = !isHorizontal;
        scroll->content = RectOf(Element(view, {600, 600}));
        cell = Element(canvas, isHorizontal ? Vec2(rowSize, 600) : Vec2(600, rowSize));
        Element(cell, {500, 50})->AddComponent<Text>();
        cell->SetActive(false);
    }
    ~ListStage() {
        World::Get().Clear();
        TarnGame::LuaManager::initOk = false;
    }
    static script::State& scripts() { return *TarnGame::LuaManager::Instance()->GetState(); }
    static Table Controller() { return scripts().Globals().Get<Table>("controller"); }

    template <class F>
    void Scroll(benchmark::State& state, F update) {
        const int axis = scroll->vertical ? 1 : 0;
        const auto frame = [&] {
            scroll->LateUpdate();
            update();
            UiSystem::Get().Update();
        };
        for (int i = 0; i < 3; ++i) frame();
        float place = 0;
        for (auto _ : state) {
            place = place > 60 * rowSize ? 0 : place + rowSize;
            scroll->SetContentOffset(axis, place);
            frame();
        }
    }

    SceneObject *manager, *canvas, *view, *cell;
    ScrollRect* scroll;
};

template <class Controller, class Cell>
void ScrollTable(benchmark::State& state, void (*setUp)(Controller&)) {
    ListStage stage;
    auto* prefab = stage.cell->AddComponent<Cell>();
    prefab->identifier = "row";
    auto* table = stage.view->AddComponent<TableView>();
    auto* controller = stage.view->AddComponent<Controller>();
    controller->m_tableView = table;
    controller->m_cellPrefab = prefab;
    controller->m_numRows = static_cast<int>(state.range(0));
    setUp(*controller);
    controller->ReloadData();
    stage.Scroll(state, [&] { table->LateUpdate(); });
}

void ScrollSXTable(benchmark::State& state) {
    ScrollTable<SXTableViewController, SXTableViewCell>(
        state, [](SXTableViewController& table) { table.InitLuaScript(ListStage::Controller()); });
}
BENCHMARK(ScrollSXTable)->Arg(100)->Arg(10000);

void ScrollCSTable(benchmark::State& state) {
    ScrollTable<CSTableViewController, CSTableViewCell>(
        state, [](CSTableViewController& table) { table.SetLuaController(ListStage::Controller()); });
}
BENCHMARK(ScrollCSTable)->Arg(100)->Arg(10000);

void ScrollColumns(benchmark::State& state) {
    ListStage stage(true);
    stage.scroll->content->Owner()->AddComponent<HorizontalLayoutGroup>()->forceExpandWidth = false;
    auto* table = stage.view->AddComponent<TableViewH>();
    auto* controller = stage.view->AddComponent<CSTableViewHController>();
    controller->tableView = table;
    controller->cellPrefab = stage.cell->AddComponent<CSTableViewHCellController>();
    controller->numCols = static_cast<int>(state.range(0));
    controller->SetLuaController(ListStage::Controller());
    controller->ReloadData();
    stage.Scroll(state, [&] { table->LateUpdate(); });
}
BENCHMARK(ScrollColumns)->Arg(100)->Arg(10000);

void ScrollTree(benchmark::State& state) {
    ListStage stage;
    stage.cell->name = "TreeViewCell";
    stage.cell->AddComponent<CSSuperTreeViewCell>();
    auto* list = stage.view->AddComponent<LoopListView>();
    list->templates = {{stage.cell}};
    auto* tree = stage.view->AddComponent<CSSuperTreeViewController>();
    tree->loopListView = list;
    for (int i = 0; i < state.range(0); ++i) tree->GetCountMgr().Add(3, false);
    ListStage::scripts().RunText(R"(
        function Prepare(controller, cell)
            local text = cell.sceneObject:GetComponentInChildren(Text)
            cell:InitLuaScript({}, function(own, index) Fill(text, index) end)
        end)",
                                 "bench");
    tree->SetLuaCallback(ListStage::Controller(), ListStage::scripts().FindFunction("Prepare"));
    tree->Init();
    stage.Scroll(state, [&] { list->LateUpdate(); });
}
BENCHMARK(ScrollTree)->Arg(100)->Arg(10000);

void ScrollGrid(benchmark::State& state) {
    ListStage stage;
    auto* list = stage.view->AddComponent<ListView>();
    ListStage::scripts().RunText(
        "texts = {}; function FillItem(own, place, entry) Fill(texts[place], entry) end", "bench");
    list->SetGridLayout(0, 0, 600, rowSize, 1, ListStage::Controller(),
                        ListStage::scripts().FindFunction("FillItem"));
    const Table texts = ListStage::scripts().Globals().Get<Table>("texts");
    ListView::Items items;
    for (int i = 0; i < list->GetMaxCount(); ++i) {
        SceneObject* item = Element(stage.canvas, {600, rowSize});
        texts.Set(i, Element(item, {500, 50})->AddComponent<Text>());
        items.push_back(PoolCenter::CreateEmptyRef());
        items.back()->OnInstantiated(item->GetTransform());
    }
    list->InitView(static_cast<int>(state.range(0)), items);
    stage.Scroll(state, [] {});
}
BENCHMARK(ScrollGrid)->Arg(100)->Arg(10000);

}  // namespace
