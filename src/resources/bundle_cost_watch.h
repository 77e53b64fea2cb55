#pragma once
// What loading costs, for the bundle watcher's panel: the bundle centre notes how long it opens bundles, reads assets and
// waits for those it calls back, and reports averages and peaks. Whatever takes 10 ms or more is told once by name. While
// nobody listens, nothing is worked out. Main thread only.

#include <deque>

#include "engine/base/callback.h"
#include "engine/base/ordered_map.h"
#include "resources/bundle_watch_records.h"

class BundleCostWatch {
  public:
    using CostQueue = std::deque<CostArgs>;
    virtual ~BundleCostWatch() = default;

    static inline engine::Event<BundleCostWatch&, const BundlerWatcherArgs&> bundlerWatcherEvent;
    // Without a listener a peak isn't noted, so that one who comes later hears of the next.
    static inline engine::Event<BundleCostWatch&, const CostArgs&> bundlePeekCostWarningEvent;

    // In milliseconds. `counter`: how many were called back.
    void AddToLoadBundleCostQueue(const std::string& bundleName, double cost);
    void AddToLoadAssetCostQueue(const std::string& assetName, double cost);
    void AddToOnLoadCostQueue(const std::string& assetName, double cost, int counter);

    static double ToFivePlaces(float cost);  // as costs are shown
    // Of the queue, to five decimal places. Without records the average is no number.
    static double GetQueueCostAverage(const CostQueue& queue);
    double GetQueueCostPeek(const CostQueue& queue);   // which also becomes a warning where it is one
    std::string GetQueueCost(const CostQueue& queue);  // both

    void AddCostArgsToBuffer(const CostArgs& cost);
    void DispatchPeekCostWaringEvent();  // tells the warnings since the last call
    void DispatchBundlerWatcherEvent(int loadingTaskCount, const std::string& bundleName);

    const CostQueue& LoadBundleCosts() const { return loadBundleCostQueue; }
    const CostQueue& LoadAssetCosts() const { return loadAssetCostQueue; }
    const CostQueue& OnLoadCosts() const { return onLoadCostQueue; }

  protected:
    virtual int CountDirectDependencies(const std::string& bundleName) const = 0;

  private:
    static constexpr size_t costQueueSize = 30;
    static constexpr float peekCost = 10;  // milliseconds
    static void AddTo(CostQueue& queue, BundleWatchType type, const std::string& name, double cost,
                      int counter);

    CostQueue loadBundleCostQueue, loadAssetCostQueue, onLoadCostQueue;  // the last ones
    engine::HashMap<std::string, CostArgs> peekCostWarnings;             // by name, since start
    CostQueue peekCostWarningsBuffer;                                    // not yet told
};
