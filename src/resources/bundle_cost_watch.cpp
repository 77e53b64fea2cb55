/*
 * Keeps the latest loading costs in three queues and turns them into averages, peaks and warnings.
 * Adding a record just stores it; the peak is sought when DispatchBundlerWatcherEvent works out a
 * report, and that search may buffer a warning. DispatchPeekCostWaringEvent then hands the
 * buffered ones to listeners. A record that has left its queue by then no longer counts.
 */
#include "resources/bundle_cost_watch.h"

#include <cmath>

#include "core/log.h"

void BundleCostWatch::AddTo(CostQueue& queue, BundleWatchType type, const std::string& name, double cost,
                            int counter) {
    // Making room first keeps a queue at 30 records: the 31st pushes out the oldest.
    if (queue.size() >= costQueueSize) queue.pop_front();
    queue.emplace_back().Assign(type, name, static_cast<float>(cost), counter);
}

void BundleCostWatch::AddToLoadBundleCostQueue(const std::string& bundleName, double cost) {
    AddTo(loadBundleCostQueue, BundleWatchType::LoadBundle, bundleName, cost, -1);
}

void BundleCostWatch::AddToLoadAssetCostQueue(const std::string& assetName, double cost) {
    AddTo(loadAssetCostQueue, BundleWatchType::LoadAsset, assetName, cost, -1);
}

void BundleCostWatch::AddToOnLoadCostQueue(const std::string& assetName, double cost, int counter) {
    AddTo(onLoadCostQueue, BundleWatchType::Callback, assetName, cost, counter);
}

double BundleCostWatch::ToFivePlaces(float cost) {
    // 12.345678 becomes 1234567.8, is rounded to 1234568 and comes back as 12.34568.
    return std::nearbyint(static_cast<double>(cost) * 1e5) / 1e5;
}

double BundleCostWatch::GetQueueCostAverage(const CostQueue& queue) {
    float sum = 0;
    for (const CostArgs& record : queue) sum += record.cost;
    return ToFivePlaces(sum / static_cast<float>(queue.size()));
}

double BundleCostWatch::GetQueueCostPeek(const CostQueue& queue) {
    const CostArgs none;
    const CostArgs* peek = &none;
    for (const CostArgs& record : queue) {
        // Of equal peaks the oldest stays, since a later one must be greater.
        if (record.cost > peek->cost) peek = &record;
    }
    AddCostArgsToBuffer(*peek);
    return ToFivePlaces(peek->cost);
}

std::string BundleCostWatch::GetQueueCost(const CostQueue& queue) {
    const double average = GetQueueCostAverage(queue), peek = GetQueueCostPeek(queue);
    return engine::Format("{0}    {1}", average, peek);
}

void BundleCostWatch::AddCostArgsToBuffer(const CostArgs& cost) {
    if (cost.cost < peekCost || bundlePeekCostWarningEvent.IsEmpty()) return;
    // The name alone decides: after a warning at 12 ms, a peak of 40 ms under the same name is
    // dropped.
    if (!peekCostWarnings.emplace(cost.name, cost).second) return;
    LogMgr::Log(engine::Format("PeekCostWarningsCount: {0}", peekCostWarnings.size()));
    peekCostWarningsBuffer.push_back(cost);
}

void BundleCostWatch::DispatchPeekCostWaringEvent() {
    if (peekCostWarningsBuffer.empty()) return;  // even an empty queue takes memory
    // The buffer is emptied before the first listener runs, so a warning added by a listener waits
    // for the next call instead of changing the list being walked.
    for (const CostArgs& warning : std::exchange(peekCostWarningsBuffer, {}))
        bundlePeekCostWarningEvent(*this, warning);
}

void BundleCostWatch::DispatchBundlerWatcherEvent(int loadingTaskCount, const std::string& bundleName) {
    // A listener for warnings is enough to go on, because working out the queues' costs is what
    // finds the peaks.
    if (bundlerWatcherEvent.IsEmpty() && bundlePeekCostWarningEvent.IsEmpty()) return;
    BundlerWatcherArgs report;
    report.Assign(loadingTaskCount);
    report.loadBundleCost = GetQueueCost(loadBundleCostQueue);
    report.loadAssetCost = GetQueueCost(loadAssetCostQueue);
    report.onLoadCost = GetQueueCost(onLoadCostQueue);
    report.bundleName = bundleName;
    report.depandenceCount = CountDirectDependencies(bundleName);
    bundlerWatcherEvent(*this, report);
}
