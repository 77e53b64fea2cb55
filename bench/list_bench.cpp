// Lists whose cells a script fills, scrolled on by one row or column: the move, the script's call, which writes one text,
// and everything up to the picture's data; and filled anew. The argument is the number of rows, which shouldn't matter.

#include <benchmark/benchmark.h>

#include "../tests/engine/sample_font.h"
#include "engine/platform/window.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas.h"
#include "engine/ui/text.h"
#include "engine/ui/ui_system.h"
#include "faults.h"
#include "script/lua_manager.h"
#include "ui/lists/cs_loop_list_view_controller.h"
#include "ui/lists/cs_super_tree_view_controller.h"
#include "ui/lists/cs_table_view_controller.h"
#include "ui/lists/cs_table_view_h_controller.h"
#include "ui/lists/list_view.h"
#include "ui/lists/scroll_view_endless.h"
#include "ui/lists/sx_table_view_controller.h"
#include "ui/lists/tree_view_controller.h"

namespace {

using namespace engine;
using script::Function;
using script::Table;

// Times lists of several kinds while a script fills their cells. ListStage builds what they share:
// a window that draws nothing, the scripts, a scroll view and a model cell. A benchmark puts one
// list with its controller on that view, gives it the script's functions and starts it; then
// Scroll or Reload runs the measured loop. These loops call the scroll view, the list and UiSystem
// directly instead of running whole frames. An error logged on the way ends the benchmark.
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
        // The flag is static and would outlast this stage, so the destructor takes it back.
        TarnGame::LuaManager::initOk = true;
        // `controller` writes the entry if it is given one and otherwise the row. `wheel` gets the
        // item itself, not a cell with a sceneObject. GetHeightForCell answers 60, which has to
        // agree with rowSize.
        scripts().RunText(R"(
            function Fill(text, row) text.text = "第 " .. row .. " 行" end
            local function Update(controller, cell, row) Fill(cell.sceneObject:GetComponentInChildren(Text), row) end
            local module = {UpdateCell = Update, GetHeightForCell = function() return 60 end}
            LuaTableViewCtrl, LuaTableViewHCtrl, LuaTreeViewCtrl = module, module, module
            controller = {UpdateCell = function(self, cell, row, entry) Update(self, cell, entry or row) end}
            wheel = {UpdateCell = function(self, item, row) Fill(item:GetComponentInChildren(Text), row) end})",
                          "bench");
        canvas = SceneObject::Create("canvas");
        canvas->AddComponent<Canvas>();
        // 15 * 60 = 900 units, so the number of cells in sight doesn't depend on how many rows
        // there are.
        view = Element(canvas, isHorizontal ? Vec2(15 * rowSize, 600) : Vec2(600, 15 * rowSize));
        scroll = view->AddComponent<ScrollRect>();
        scroll->horizontal = isHorizontal;
        scroll->vertical = !isHorizontal;
        scroll->content = RectOf(Element(view, {600, 600}));
        cell = MakeCell(isHorizontal ? Vec2(rowSize, 600) : Vec2(600, rowSize));
    }
    // The next benchmark builds its own stage in the same World, so all objects have to go.
    ~ListStage() {
        World::Get().Clear();
        TarnGame::LuaManager::initOk = false;
    }
    SceneObject* MakeCell(const Vec2& size) const {
        SceneObject* made = Element(canvas, size);
        Element(made, {500, 50})->AddComponent<Text>();
        // It is only the model for a list's cells, so it stays switched off and takes no part in
        // the frames.
        made->SetActive(false);
        return made;
    }
    static script::State& scripts() { return *TarnGame::LuaManager::Instance()->GetState(); }
    static Table Controller(const char* name = "controller") { return scripts().Globals().Get<Table>(name); }

    template <class F>
    void Scroll(benchmark::State& state, F update) {
        const int axis = scroll->vertical ? 1 : 0;
        // The list fits its cells after the scroll view has had its turn, and UiSystem comes last,
        // so that a move gets through to the end within the same turn.
        const auto frame = [&] {
            scroll->LateUpdate();
            update();
            UiSystem::Get().Update();
        };
        // The first filling of the view is done before the loop and not measured.
        for (int i = 0; i < 3; ++i) frame();
        float place = 0;
        for (auto _ : state) {
            // Goes on by 60 up to 3660 and then back to 0, a round of 62 turns. 100 rows are 6000
            // units long and the view 900, so even the short list isn't scrolled to its end and
            // does the same work as the long one. The jump back changes all cells in sight at
            // once.
            place = place > 60 * rowSize ? 0 : place + rowSize;
            scroll->SetContentOffset(axis, place);
            frame();
            // SkipWithError doesn't leave the loop by itself, so the break has to.
            if (faults.End(state)) break;
        }
    }

    // What the script does when the goods have changed.
    template <class F, class G>
    void Reload(benchmark::State& state, F reload, G update) const {
        // Nothing is scrolled, so the scroll view's LateUpdate isn't part of the turn.
        for (auto _ : state) {
            reload();
            update();
            UiSystem::Get().Update();
            if (faults.End(state)) break;
        }
    }

    // Made before the constructor's body runs, so an error during the set-up is kept too and ends
    // the loop in its first turn.
    const Faults faults;
    SceneObject *manager, *canvas, *view, *cell;
    ScrollRect* scroll;
};

enum class Work { Scroll, Reload };

// Puts a table on the stage and connects table, controller and cell. The stage lives until the
// loop is over, and its destructor then clears the World with all that these pointers refer to.
template <class Controller, class Cell>
void UseTable(benchmark::State& state, void (*setUp)(Controller&), Work work = Work::Scroll) {
    ListStage stage;
    auto* prefab = stage.cell->AddComponent<Cell>();
    prefab->identifier = "row";
    auto* table = stage.view->AddComponent<TableView>();
    auto* controller = stage.view->AddComponent<Controller>();
    controller->m_tableView = table;
    controller->m_cellPrefab = prefab;
    controller->m_numRows = static_cast<int>(state.range(0));
    // Comes after the prefab is set, which a set-up may change, and before the first ReloadData,
    // so that the script is there when rows are filled.
    setUp(*controller);
    controller->ReloadData();
    const auto update = [&] { table->LateUpdate(); };
    if (work == Work::Scroll) return stage.Scroll(state, update);
    stage.Reload(
        state, [&] { controller->ReloadData(); }, update);
}

void GiveTable(SXTableViewController& table) {
    table.InitLuaScript(ListStage::Controller());
}
void ScrollSXTable(benchmark::State& state) {
    UseTable<SXTableViewController, SXTableViewCell>(state, GiveTable);
}
BENCHMARK(ScrollSXTable)->Arg(100)->Arg(10000);

void ReloadSXTable(benchmark::State& state) {
    UseTable<SXTableViewController, SXTableViewCell>(state, GiveTable, Work::Reload);
}
BENCHMARK(ReloadSXTable)->Arg(100)->Arg(10000);

void ScrollCSTable(benchmark::State& state) {
    UseTable<CSTableViewController, CSTableViewCell>(
        state, [](CSTableViewController& table) { table.SetLuaController(ListStage::Controller()); });
}
BENCHMARK(ScrollCSTable)->Arg(100)->Arg(10000);

// The script says how high each row is.
void ReloadCSTable(benchmark::State& state) {
    // May capture nothing, since UseTable takes a plain function pointer.
    const auto setUp = [](CSTableViewController& table) {
        table.SetLuaController(ListStage::Controller());
        table.m_cellPrefab->flexibleHeight = true;
    };
    UseTable<CSTableViewController, CSTableViewCell>(state, setUp, Work::Reload);
}
BENCHMARK(ReloadCSTable)->Arg(100)->Arg(10000);

// All nodes are in sight.
void UseTreeView(benchmark::State& state, Work work) {
    ListStage stage;
    auto* node = stage.cell->AddComponent<TreeViewCell>();
    node->identifier = "node";
    auto* table = stage.view->AddComponent<TableView>();
    auto* tree = stage.view->AddComponent<TreeViewController>();
    tree->m_tableView = table;
    tree->m_cellPrefabs = {node};
    tree->SetLuaController(ListStage::Controller());
    const Table nodes = ListStage::scripts().NewTable();
    for (int i = 1; i <= state.range(0); ++i) {
        const Table entry = nodes.AddTable(i);
        // Keys count from 1 but parents from 0. Entry 1 has no parent, written as -1, and 2 to 10
        // have parent 0, which is entry 1; entry 11 is the next without one, and 12 to 20 have
        // parent 10. So 100 nodes are 10 groups of a head and nine children.
        entry.Set("parentIndex", i % 10 == 1 ? -1 : (i - 1) / 10 * 10);
        entry.Set("identifier", std::string("node"));
    }
    tree->SetData(nodes);
    const auto update = [&] { table->LateUpdate(); };
    if (work == Work::Scroll) return stage.Scroll(state, update);
    // Each turn selects the first node, the head of a group of nine.
    stage.Reload(
        state, [&] { tree->OnCellSelected(0); }, update);
}
void ScrollTreeView(benchmark::State& state) {
    UseTreeView(state, Work::Scroll);
}
BENCHMARK(ScrollTreeView)->Arg(100)->Arg(10000);

void UnfoldTreeView(benchmark::State& state) {
    UseTreeView(state, Work::Reload);
}
BENCHMARK(UnfoldTreeView)->Arg(100)->Arg(10000);

void UseColumns(benchmark::State& state, Work work) {
    ListStage stage(true);
    // Columns are to keep their own width and not be stretched to fill the content.
    stage.scroll->content->Owner()->AddComponent<HorizontalLayoutGroup>()->forceExpandWidth = false;
    auto* table = stage.view->AddComponent<TableViewH>();
    auto* controller = stage.view->AddComponent<CSTableViewHController>();
    controller->tableView = table;
    controller->cellPrefab = stage.cell->AddComponent<CSTableViewHCellController>();
    controller->numCols = static_cast<int>(state.range(0));
    controller->SetLuaController(ListStage::Controller());
    controller->ReloadData();
    const auto update = [&] { table->LateUpdate(); };
    if (work == Work::Scroll) return stage.Scroll(state, update);
    stage.Reload(
        state, [&] { controller->ReloadData(); }, update);
}
void ScrollColumns(benchmark::State& state) {
    UseColumns(state, Work::Scroll);
}
BENCHMARK(ScrollColumns)->Arg(100)->Arg(10000);

void ReloadColumns(benchmark::State& state) {
    UseColumns(state, Work::Reload);
}
BENCHMARK(ReloadColumns)->Arg(100)->Arg(10000);

void ScrollWheel(benchmark::State& state) {
    ListStage stage;
    stage.cell->name = "entry";
    auto* list = stage.view->AddComponent<LoopListView>();
    list->templates = {{stage.cell}};
    auto* wheel = stage.view->AddComponent<CSLoopListViewController>();
    wheel->m_ListView = list;
    wheel->listCell = stage.cell->AddComponent<CSLoopListViewCell>();
    // Takes the table `wheel`, whose UpdateCell expects an item. Script, number of rows and cell
    // are all set before InitListView.
    wheel->SetLuaController(ListStage::Controller("wheel"));
    wheel->SetMaxLoopCount(static_cast<int>(state.range(0)));
    wheel->InitListView();
    stage.Scroll(state, [&] { list->LateUpdate(); });
}
BENCHMARK(ScrollWheel)->Arg(100)->Arg(10000);

void UseTree(benchmark::State& state, Work work) {
    ListStage stage;
    // This list has two kinds of cell, so it needs a second model beside the stage's own. Both are
    // named and given their component before they become templates.
    SceneObject* child = stage.MakeCell({600, rowSize});
    stage.cell->name = "TreeViewCell";
    child->name = "TreeViewChildCell";
    for (SceneObject* cell : {stage.cell, child}) cell->AddComponent<CSSuperTreeViewCell>();
    auto* list = stage.view->AddComponent<LoopListView>();
    list->templates = {{stage.cell}, {child}};
    auto* tree = stage.view->AddComponent<CSSuperTreeViewController>();
    tree->loopListView = list;
    for (int i = 0; i < state.range(0); ++i) tree->GetCountMgr().Add(3, false);
    // Looks for the text once for each cell that it prepares and keeps it in the inner function,
    // so that filling the cell later is only the writing.
    ListStage::scripts().RunText(R"(
        function Prepare(controller, cell)
            local text = cell.sceneObject:GetComponentInChildren(Text)
            cell:InitLuaScript({}, function(own, index) Fill(text, index) end)
        end)",
                                 "bench");
    // `Prepare` has to be defined by the chunk above before it can be found here, and the callback
    // set before Init.
    tree->SetLuaCallback(ListStage::Controller(), ListStage::scripts().FindFunction("Prepare"));
    tree->Init();
    const auto update = [&] { list->LateUpdate(); };
    if (work == Work::Scroll) return stage.Scroll(state, update);
    stage.Reload(
        state, [&] { tree->ExpandTreeCell(3); }, update);
}
void ScrollTree(benchmark::State& state) {
    UseTree(state, Work::Scroll);
}
BENCHMARK(ScrollTree)->Arg(100)->Arg(10000);

void UnfoldTree(benchmark::State& state) {
    UseTree(state, Work::Reload);
}
BENCHMARK(UnfoldTree)->Arg(100)->Arg(10000);

// Items for a grid, each with a text that the script finds in `texts`.
ListView::Items MakeItems(const ListStage& stage, int count) {
    // The table is filled after it has become the global, and the script sees the same one. Its
    // keys begin at 0, like the places in the returned items.
    const Table texts = ListStage::scripts().NewTable();
    ListStage::scripts().Globals().Set("texts", texts);
    ListView::Items items;
    for (int i = 0; i < count; ++i) {
        SceneObject* item = Element(stage.canvas, {600, rowSize});
        texts.Set(i, Element(item, {500, 50})->AddComponent<Text>());
        items.push_back(PoolCenter::CreateEmptyRef());
        items.back()->OnInstantiated(item->GetTransform());
    }
    return items;
}

void ScrollGrid(benchmark::State& state) {
    ListStage stage;
    auto* list = stage.view->AddComponent<ListView>();
    ListStage::scripts().RunText("function FillItem(own, place, entry) Fill(texts[place], entry) end",
                                 "bench");
    list->SetGridLayout(0, 0, 600, rowSize, 1, ListStage::Controller(),
                        ListStage::scripts().FindFunction("FillItem"));
    // The count is asked only after the layout is set. As many items are made as the list can use
    // at a time, not one for each row.
    list->InitView(static_cast<int>(state.range(0)), MakeItems(stage, list->GetMaxCount()));
    // There is no LateUpdate to call for this list: it has to follow the scroll view within what
    // Scroll itself calls.
    stage.Scroll(state, [] {});
}
BENCHMARK(ScrollGrid)->Arg(100)->Arg(10000);

void ScrollEndless(benchmark::State& state) {
    ListStage stage;
    SceneObject* content = stage.scroll->content->Owner();
    // Switched off while the component is added, so that the size of an item is set before the
    // list wakes up and works out maxCount.
    content->SetActive(false);
    auto* list = content->AddComponent<ScrollViewEndless>();
    list->itemWidth = 600;
    list->itemHeight = rowSize;
    content->SetActive(true);  // now it knows how many items it needs
    ListStage::scripts().RunText(
        "function FillItem(item, entry) Fill(item.sceneObject:GetComponentInChildren(Text), entry) end",
        "bench");
    list->refreshItem = ListStage::scripts().FindFunction("FillItem");
    // The script's function is set before Init, and the items are again maxCount many, whatever
    // the number of rows.
    list->Init(static_cast<int>(state.range(0)), MakeItems(stage, list->maxCount));
    stage.Scroll(state, [] {});
}
BENCHMARK(ScrollEndless)->Arg(100)->Arg(10000);

}  // namespace
