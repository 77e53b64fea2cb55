#pragma once
// When events are due. The time manager belongs to a centre; a cancelled entry is passed over when its turn
// comes, so cancelling costs nothing.

#include <chrono>
#include <functional>
#include <map>
#include <vector>

#include "core/singleton.h"
#include "messages/events/event.h"

class TimeEventManager {
  public:
    virtual ~TimeEventManager() = default;
    virtual float GetNowTime() const = 0;  // in seconds

    void OnWaitEvent(const EventPtr& waitEvent, float timeSecond);
    void StartUpdate(const EventPtr& needUpdateEvent);
    void RemoveWaitEvent(tEvent& removeEvt) { removeEvt.StopWaitTime(); }
    void RemoveUpdateEvent(tEvent& removeEvt) { removeEvt.StopUpdate(); }
    void RemoveEvent(tEvent& removeEvt);
    using CheckRemoveFunction = std::function<bool(tEvent&)>;
    void RemoveEvent(const CheckRemoveFunction& checkNeedRemove);  // all for which it answers true
    void RemoveAll();

    // What is due, in the order of time and then of registration; then the updates. What they register waits
    // for the next frame. One that fails is logged and holds up nobody.
    void Update(float onceTime);

  private:
    struct Entry {
        EventPtr event;
        uint16_t flag;
        bool isRunning = false;
    };
    void RunDue();
    void RunUpdates(float onceTime);

    std::multimap<float, Entry> mWaitEventList;  // by the time when they are due
    std::vector<std::pair<float, Entry>> mWillWaitEventList;
    std::vector<Entry> mUpdateList;
    std::vector<Entry> mWillUpdateList;
    int updating_ = 0;  // updates that run; one of them may ask for another
};

class GameTimeManager : public TimeEventManager {
  public:
    static constexpr std::chrono::sys_seconds BasicTime{};  // the begin of 1970
    static std::chrono::sys_seconds CheckServerTime(uint64_t seconds) {
        return BasicTime + std::chrono::seconds(seconds);
    }
    float GetNowTime() const override;
};

// For programs without frames.
class WebTimeEventManager : public TimeEventManager {
  public:
    float GetNowTime() const override;
};

class TM_WaitToRunAction : public BaseEvent {
  public:
    bool _DoEvent() override { return true; }
    void _OnTimeOver() override;
    void InitData() override;
    std::function<void()> mPreferedAction;
};

class TM_WaitUpdateAction : public BaseEvent {
  public:
    bool _DoEvent() override;
    bool Update(float secondTime) override;
    void InitData() override;
    float mSpaceTime = 1;
    std::function<bool()> mAction;

  private:
    float mNowTime = 0;
    int mRunCount = 1;
};

// Makes the global event centre, with the game's clock, and runs it once a frame. For the components below
// and in c_log.h, either of which may do it.
void StartEventCenter();
void ProcessEventCenter();

namespace TarnGame {

// Makes the global event centre and runs it.
class EventManager : public VoskSingleton<EventManager> {
    TARN_TYPE(EventManager, VoskSingleton, "TarnGame.EventManager")
  public:
    void Created() override;
    void Update() override;
    void Destroyed() override;
};

}  // namespace TarnGame
