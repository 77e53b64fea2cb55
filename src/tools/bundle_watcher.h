#pragma once
// The developers' panel that shows what loading costs most. While its switch is on, the peaks that the bundle centre tells
// of come into a list, the dearest first. Whoever wants to know how much still waits to be loaded listens to
// LoadingTaskEvent, as a DebugMessage does.

#include <vector>

#include "engine/ui/table_view.h"
#include "engine/ui/text.h"
#include "engine/ui/toggle.h"
#include "resources/bundle_cost_watch.h"

// A row of it.
class PeekCostWarningCell : public engine::TableViewCell {
    TARN_TYPE(PeekCostWarningCell, engine::TableViewCell, "PeekCostWarningCell")
  public:
    static void Describe(engine::TypeBuilder<PeekCostWarningCell>& type);
    void SetPeekCostWarning(const CostArgs& args);

    engine::Ref<engine::Text> txtWarning, txtType, txtName, txtCost;
};

class BundleWatcher : public engine::Component, public engine::ITableViewDataSource {
    TARN_TYPE(BundleWatcher, engine::Component, "BundleWatcher")
  public:
    static void Describe(engine::TypeBuilder<BundleWatcher>& type);
    static BundleWatcher* Inst() { return inst.Get(); }  // the latest, or none
    static inline engine::Event<int> LoadingTaskEvent;   // how many bundles still wait

    // Of the panel's template. The first four are left to it.
    engine::Ref<engine::Text> loadingTask, bundleName, depandenceCount, cost;
    engine::Ref<engine::Toggle> check;  // the switch
    engine::Ref<engine::TableView> tvPeekCostWarning;
    engine::Ref<PeekCostWarningCell> tcPeekCostWarning;  // the pattern of the rows

    // For a button: a copy of the panel below the object "Panel", shown by one click and hidden by the next.
    void OnBtnBundleWatcherClick();
    static bool IsExist(engine::SceneObject*& panel);  // whether a copy is shown, and which
    void Open();
    static void Close(engine::SceneObject& panel);

    void OnToggleClick(engine::Toggle* toggle, bool value);
    void SetParam(const BundlerWatcherArgs&) {}  // the labels are left to the template
    bool IsEnable() const { return isEnable; }
    const std::vector<CostArgs>& PeekCostWarnings() const { return peekCostWarnings; }

    int GetNumberOfRowsForTableView(engine::TableView&) override {
        return static_cast<int>(peekCostWarnings.size());
    }
    float GetHeightForRowInTableView(engine::TableView&, int row) override;
    engine::TableViewCell* GetCellForRowInTableView(engine::TableView& table, int row) override;

    void Created() override;
    void Destroyed() override { RemoveListener(); }

  private:
    void AddToggleClick();
    void AddListener();
    void RemoveListener();
    void HandlebundlerWatcherEvent(BundleCostWatch&, const BundlerWatcherArgs& args);
    void HandlebundlePeekCostWarningEvent(BundleCostWatch&, const CostArgs& args);
    void AddToPeekCostWarnings(const CostArgs& args);

    int numVisibleCellInstantiate = 0;       // rows made so far
    std::vector<CostArgs> peekCostWarnings;  // the dearest first
    engine::Ref<engine::SceneObject> obj;    // the copy
    bool isEnable = false;
    static inline engine::Ref<BundleWatcher> inst;
};

// A label that says how many bundles still wait. Its other fields are left to the template.
class DebugMessage : public engine::Component {
    TARN_TYPE(DebugMessage, engine::Component, "DebugMessage")
  public:
    static void Describe(engine::TypeBuilder<DebugMessage>& type);

    float f_UpdateInterval = 0.5f;
    float f_LastInterval = 0;  // real seconds from the application's start to its own
    float f_Fps = 0;
    std::string lastFPSStr;
    engine::Ref<engine::Text> lagLableGate, lagLableGame, fpsLable, versionLable, loadingTaskCount;

    void HandleLoadingTaskEvent(int count);

    void Enabled() override;
    void Started() override;
    void Disabled() override;
};
