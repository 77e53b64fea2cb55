#pragma once
// The hub of the message framework: it knows the factories of all events, starts events by name, writes and
// reads their heads, and runs the connection and the clock once a frame. Self is the global one, for
// everybody who names no other; it may be missing. Main thread only.

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "messages/events/event.h"

class NET_TryConnectEventOnIp;
class ResponsionFactory;
class TimeEventManager;
class BaseNetTool;

// Where the framework's log goes.
class tLog {
  public:
    virtual ~tLog() = default;
    virtual void Log(const std::string& info) = 0;
};

class EventCenter : public std::enable_shared_from_this<EventCenter> {
  public:
    static inline std::shared_ptr<EventCenter> Self;
    static inline std::map<std::string, std::vector<EventPtr>> mWaitEventMapList;  // tEvent::Wait
    static inline std::vector<EventPtr> mWaitEventList;  // for scripts, which may keep theirs here

    EventCenter();
    virtual ~EventCenter();
    EventCenter(const EventCenter&) = delete;
    const CenterLink& Link() const { return mLink; }

    // A name that is registered again keeps the server's number.
    void RegisterEvent(std::string_view eventName, const FactoryPtr& fact);
    static void StaticRegister(std::string_view eventName, const FactoryPtr& fact);
    // An event that arrives with the server's number still finds its factory afterwards.
    bool RemoveRegisterEvent(std::string_view eventName);
    bool RemoveRegisterEvent(int32_t eventID);
    void ClearFactory(const std::type_info& factoryType);  // all of exactly that class
    FactoryPtr GetEventFactory(int32_t eventID) const;     // by the hash of its name
    std::map<int32_t, FactoryPtr> mFactoryMap;             // by the same
    const std::shared_ptr<ResponsionFactory>& GetResponseEventFactory() const { return mResponseFactory; }

    // Null when there is no such event. It is the caller who runs it.
    EventPtr StartEvent(std::string_view eventName, bool bWarn = true);
    EventPtr StartEvent(int32_t eventID, bool bWarn);
    EventPtr StartDefaultEvent(std::string_view eventName);  // registers a plain one when there is none
    static EventPtr Start(std::string_view eventTypeName);   // at the global centre

    // With and without the server's number for the name.
    bool SerializeMsg(tEvent& evt, DataBuffer& destData) { return Serialize(evt, destData, true); }
    bool SerializeEvent(tEvent& evt, DataBuffer& destData) { return Serialize(evt, destData, false); }
    EventPtr RestoreMsg(DataBuffer& data) { return Restore(data, true); }
    EventPtr RestoreEvent(DataBuffer& data) { return Restore(data, false); }
    void UpdateNetMsgIndex(DataBuffer& msgIndexData);  // the server's table of numbers
    bool SendEvent(tEvent& evt, int target);
    virtual void OnReceiveEvent(tEvent& evt) {}  // before it runs
    virtual void OnSendEvent(tEvent& evt) {}

    // Connects in the background and tries again up to tryCount times, overTime seconds each.
    bool InitNet(const std::string& strIp, int port, bool bDNS, EventPtr connectSucceedEvent,
                 const std::string& closeEventName, const std::string& connectFailEvent, int tryCount,
                 float overTime);
    void InitReadyNet();
    void SetNetTool(std::shared_ptr<BaseNetTool> netTool);
    const std::shared_ptr<BaseNetTool>& NetTool() const { return mNetTool; }
    void SetNetOk(bool bOk);
    int32_t mNetID = -1;  // of the connection, from the server

    void Process(float seconds);  // once a frame

    void InitSetTimeManager(std::unique_ptr<TimeEventManager> timeManager);
    void OnEventWaitTime(const EventPtr& evt, float waitTime);
    void StartUpdate(const EventPtr& evt);
    void RemoveAllEvent();
    float GetNowTime() const;  // of its clock, in seconds
    static EventPtr WaitAction(std::function<void()> action, float waitSecond);
    static EventPtr WaitUpdate(std::function<bool()> action, float waitSecond);  // as long as it answers true
    std::unique_ptr<TimeEventManager> mTimeEventManager;

    uint64_t AlloctEventID();  // for requests

    void SetLog(std::shared_ptr<tLog> log);  // which then gets all that the framework logs
    const std::shared_ptr<tLog>& GetLog() const { return mLog; }
    void Log(const std::string& info) const {
        if (mLog) mLog->Log(info);
    }

  private:
    EventPtr NewEvent(const FactoryPtr& factory);
    EventPtr StartByNumber(uint16_t number, int32_t nameIndex);
    bool Serialize(tEvent& evt, DataBuffer& destData, bool withNumber);
    EventPtr Restore(DataBuffer& data, bool withNumber);

    std::shared_ptr<EventCenter*> mOwnLink = std::make_shared<EventCenter*>(this);
    CenterLink mLink = mOwnLink;
    std::shared_ptr<ResponsionFactory> mResponseFactory;
    std::shared_ptr<BaseNetTool> mNetTool;
    std::shared_ptr<tLog> mLog;
    uint32_t mNowSecond = 0;
    uint16_t mTimePeriod = 0, mCode = 0;
    std::shared_ptr<NET_TryConnectEventOnIp> mConnectControlEvent;
    std::vector<FactoryPtr> mArrayIndex = std::vector<FactoryPtr>(256);  // by the server's number
    std::map<uint16_t, int32_t> mUnknownNames;  // the names that nobody has registered, by the same
};
