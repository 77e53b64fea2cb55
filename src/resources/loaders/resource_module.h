#pragma once
// Hosts the loaders: their routines run on it, it starts queued ones, three of a kind at a time, and has idle
// ones collected. It is made on first use and stays.

#include <array>
#include <deque>
#include <memory>
#include <vector>

#include "resources/loaders/resource_loader.h"
#include "resources/loaders/z_behaviour.h"

namespace Corvel {

enum class LoadingLogLevel { None = 0, ShowTime = 1, ShowDetail = 2 };

class ZResourceModule : public ZBehaviour {
    TARN_TYPE(ZResourceModule, ZBehaviour, "Corvel.ZResourceModule")
  public:
    static constexpr size_t listCount = 3;
    static constexpr size_t MAX_RUNNING_NUM = 3;
    static inline LoadingLogLevel LogLevel = LoadingLogLevel::None;

    static ZResourceModule* Instance();

    void PushToWaiting(const std::shared_ptr<AbstractResourceLoader>& loader);
    void UpdateQueue();
    int DebugQueueSize = 0, DebugListSize = 0;  // waiting and running after the last update

    static void LogLoadTime(std::string_view type, std::string_view path,
                            double beginTime);  // Time::RealNow()
    static void LogRequest(std::string_view type, std::string_view url);

    void Created() override;
    void Update() override;

  private:
    std::array<std::deque<std::shared_ptr<AbstractResourceLoader>>, listCount> waitingQueue_;
    std::array<std::vector<std::shared_ptr<AbstractResourceLoader>>, listCount> runningList_;
};

}  // namespace Corvel
