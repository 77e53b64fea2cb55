/*
 * Carries the news of BundleCostWatch to the screen. While a panel's toggle is on, the panel
 * listens to two events: it hands the number of waiting tasks on through the static
 * LoadingTaskEvent, which enabled DebugMessage labels hear, and it sorts cost warnings into a list
 * that its table view reads back row by row. The panel can also put a copy of its own object on
 * the screen, and finds that copy again by its name.
 */
#include "tools/bundle_watcher.h"

#include <algorithm>

#include "core/log.h"
#include "engine/base/time.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "engine/ui/stored_listener.h"
#include "ui/lists/list_scripts.h"

using engine::SceneObject;

namespace {

constexpr std::string_view panelName = "BundleWatcherPanel", panelParent = "Panel";

void ShowText(const engine::Ref<engine::Text>& label, std::string_view text) {
    if (label) label->SetText(text);
}

}  // namespace

// --- Rows

void PeekCostWarningCell::Describe(engine::TypeBuilder<PeekCostWarningCell>& type) {
    using T = PeekCostWarningCell;
    type.Fields<&T::txtWarning, &T::txtType, &T::txtName, &T::txtCost>();
}

void PeekCostWarningCell::SetPeekCostWarning(const CostArgs& args) {
    ShowText(txtWarning, "PeekCostWarning:");
    ShowText(txtType,
             engine::Format("Type:{0}", DescribeEnum(args.type).NameOf(static_cast<int64_t>(args.type))));
    ShowText(txtName, engine::Format("Name:{0}", args.name));
    // A counter of -1 stands for none, so the row then shows the cost alone, with up to seven
    // significant digits. Any other counter, 0 included, is shown beside a cost cut to five
    // places.
    ShowText(txtCost, args.assetRefCounter == -1
                          ? engine::Format("Cost:{0:G7}", args.cost)
                          : engine::Format("Cost:{0}    AssetRefCount:{1}",
                                           BundleCostWatch::ToFivePlaces(args.cost), args.assetRefCounter));
}

// --- The panel

void BundleWatcher::Describe(engine::TypeBuilder<BundleWatcher>& type) {
    using T = BundleWatcher;
    type.Fields<&T::loadingTask, &T::bundleName, &T::depandenceCount, &T::cost, &T::check,
                &T::tvPeekCostWarning, &T::tcPeekCostWarning>();
    engine::MayBeStored<T, &T::OnBtnBundleWatcherClick>();
}

void BundleWatcher::Created() {
    inst = this;
    AddToggleClick();
}

// Setting up the listener isn't enough for a toggle that is already on, since no change would be
// reported for it. The handler is therefore called once by hand, or the panel would stay deaf
// until somebody switched it off and on.
void BundleWatcher::AddToggleClick() {
    if (!check) return;
    check->onValueChanged.Add(this, [this](bool value) { OnToggleClick(check.Get(), value); });
    if (check->IsOn()) OnToggleClick(check.Get(), true);  // as its template or the copied panel had it
}

// Removing first makes this safe to repeat: two calls in a row with true still leave one
// registration of each handler, so no warning enters the list twice.
void BundleWatcher::OnToggleClick(engine::Toggle*, bool value) {
    RemoveListener();
    if (value) AddListener();
    isEnable = value;
}

void BundleWatcher::AddListener() {
    BundleCostWatch::bundlerWatcherEvent.Add(this, &BundleWatcher::HandlebundlerWatcherEvent);
    BundleCostWatch::bundlePeekCostWarningEvent.Add(this, &BundleWatcher::HandlebundlePeekCostWarningEvent);
}

// Destroyed calls this too, because the events are static and outlive the panel. It also runs when
// nothing has been added yet, as on the first switching on.
void BundleWatcher::RemoveListener() {
    BundleCostWatch::bundlerWatcherEvent.Remove(this, &BundleWatcher::HandlebundlerWatcherEvent);
    BundleCostWatch::bundlePeekCostWarningEvent.Remove(this,
                                                       &BundleWatcher::HandlebundlePeekCostWarningEvent);
}

void BundleWatcher::HandlebundlerWatcherEvent(BundleCostWatch&, const BundlerWatcherArgs& args) {
    LogMgr::Log("LoadingTAsk!!");
    LoadingTaskEvent(args.loadingTaskCount);
}

void BundleWatcher::HandlebundlePeekCostWarningEvent(BundleCostWatch&, const CostArgs& args) {
    AddToPeekCostWarnings(args);
    if (tvPeekCostWarning) tvPeekCostWarning->SetDataSource(this);  // which fills it anew
}

void BundleWatcher::AddToPeekCostWarnings(const CostArgs& args) {
    // Looks for the first entry that is strictly cheaper and inserts before it, so equal costs
    // keep the order in which they came. With 0.9, 0.5 and 0.2 in the list, a new 0.5 lands at
    // index 2, behind the old one. If nothing is cheaper, it goes to the end.
    const auto cheaper =
        std::ranges::find_if(peekCostWarnings, [&](const CostArgs& other) { return other.cost < args.cost; });
    peekCostWarnings.insert(cheaper, args);
}

float BundleWatcher::GetHeightForRowInTableView(engine::TableView&, int) {
    const engine::RectTransform* rect =
        tcPeekCostWarning ? engine::RectOf(tcPeekCostWarning->Owner()) : nullptr;
    return rect ? rect->Size().y : 0;
}

// The row must be below the number that GetNumberOfRowsForTableView gives. A reused cell still
// holds the texts of its former row, so it is filled anew just like a fresh copy.
engine::TableViewCell* BundleWatcher::GetCellForRowInTableView(engine::TableView& table, int row) {
    if (!tcPeekCostWarning) return nullptr;
    auto* cell = engine::As<PeekCostWarningCell>(table.GetReusableCell(tcPeekCostWarning->ReuseIdentifier()));
    if (!cell) {
        cell = CopyCell(*tcPeekCostWarning,
                        engine::Format("VisibleCellInstantiate_{0}", ++numVisibleCellInstantiate));
    }
    cell->SetPeekCostWarning(peekCostWarnings[static_cast<size_t>(row)]);
    return cell;
}

// --- Its copy

bool BundleWatcher::IsExist(SceneObject*& panel) {
    panel = engine::World::Get().FindObject(panelName);
    return panel != nullptr;
}

void BundleWatcher::OnBtnBundleWatcherClick() {
    SceneObject* panel = nullptr;
    if (IsExist(panel)) {
        Close(*panel);
    } else {
        Open();
    }
}

// A copy made earlier is shown again with its list as it was, and only the first call creates one.
void BundleWatcher::Open() {
    if (obj) return obj->SetActive(true);
    SceneObject* parent = engine::World::Get().FindObject(panelParent);
    if (!parent) return engine::LogError("No object \"{0}\" to show the bundle watcher on", panelParent);
    obj = engine::Instantiate(*Owner(), parent);
    // IsExist searches for this name, so without it the next click wouldn't find the copy to hide.
    obj->name = panelName;
}

void BundleWatcher::Close(SceneObject& panel) {
    panel.SetActive(false);
}

// --- The label

void DebugMessage::Describe(engine::TypeBuilder<DebugMessage>& type) {
    using T = DebugMessage;
    type.Fields<&T::f_UpdateInterval, &T::lagLableGate, &T::lagLableGame, &T::fpsLable, &T::versionLable,
                &T::loadingTaskCount>();
    type.Fields<&T::f_LastInterval, &T::f_Fps, &T::lastFPSStr>(engine::fieldRuntime);
}

void DebugMessage::Started() {
    f_LastInterval = engine::Time::Real();
}

// A label listens only while it is enabled. Counts sent in the meantime are missed, and its text
// stays old until the next event.
void DebugMessage::Enabled() {
    BundleWatcher::LoadingTaskEvent.Add(this, &DebugMessage::HandleLoadingTaskEvent);
}

void DebugMessage::Disabled() {
    BundleWatcher::LoadingTaskEvent.Remove(this, &DebugMessage::HandleLoadingTaskEvent);
}

void DebugMessage::HandleLoadingTaskEvent(int count) {
    ShowText(loadingTaskCount, engine::Format("LoadingTask:{0}", count));
}
