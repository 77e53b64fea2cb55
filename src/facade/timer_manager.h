#pragma once
// The framework's timers: calls every target once in an interval. Only on the facade, as "TimeManager".

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "facade/base.h"

namespace Velder {

class ITimerBehaviour {
  public:
    virtual ~ITimerBehaviour() = default;
    virtual void TimerUpdate() = 0;
};

struct TimerInfo {
    TimerInfo(std::string name, engine::Object* object) : target(object), className(std::move(name)) {}

    int64_t tick = 0;                    // how often the target was called
    bool stop = false;                   // not called for the time being
    bool isDeleted = false;              // gone after the next run
    engine::Ref<engine::Object> target;  // an ITimerBehaviour
    std::string className;
};

class TimerManager : public Manager {
    TARN_TYPE(TimerManager, Manager, "Velder.TimerManager")
  public:
    using InfoPtr = std::shared_ptr<TimerInfo>;

    float Interval = 0;  // seconds

    void StartTimer(float value);  // the first run at once; each call adds a schedule
    void StopTimer();              // ends them all
    void AddTimerEvent(const InfoPtr& info);
    void RemoveTimerEvent(const InfoPtr& info);
    void StopTimerEvent(const InfoPtr& info);
    void ResumeTimerEvent(const InfoPtr& info);

    void Started() override { StartTimer(1); }

  private:
    void Run();
    bool Holds(const InfoPtr& info) const;

    std::vector<InfoPtr> objects;
};

}  // namespace Velder
