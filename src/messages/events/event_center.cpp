/*
 * Keeps event factories under the hash of their names, makes events from them and turns events
 * into bytes and back. Events started here pass through NewEvent, which ties each to its factory;
 * Serialize later takes the hash and the number from there. UpdateNetMsgIndex fills a second
 * index, by number, which Restore tries before the hash. The centre also owns the connection and
 * the clock, and Process drives both once a frame. The static helpers work on Self and do nothing
 * or return null without it.
 */
#include "messages/events/event_center.h"

#include "core/log.h"
#include "messages/events/connect_events.h"
#include "messages/events/event_factory.h"
#include "messages/events/request_events.h"
#include "messages/events/tcp_client_net.h"
#include "messages/events/time_events.h"

// The answer factory is kept in a member as well as in the map, so that requests can reach it by
// its own type. RegisterEvent can already be used here, because the in-class initialisers have set
// up the link and the number index before this body runs.
EventCenter::EventCenter() : mResponseFactory(std::make_shared<ResponsionFactory>()) {
    RegisterEvent("NodifyClientConnectOk", std::make_shared<DefineFactory<SC_NodifyClientConnectOk>>());
    RegisterEvent("NET_TryConnectEventOnIp", std::make_shared<DefineFactory<NET_TryConnectEventOnIp>>());
    RegisterEvent("NET_TryConnectEventOnDNS", std::make_shared<DefineFactory<NET_TryConnectEventOnDNS>>());
    RegisterEvent(ResponsionEvent::RESP_EVENT_NAME, mResponseFactory);
    RegisterEvent("TM_WaitToRunAction", std::make_shared<DefineEventPoolFactory<TM_WaitToRunAction>>());
    RegisterEvent("TM_WaitUpdateAction", std::make_shared<DefineEventPoolFactory<TM_WaitUpdateAction>>());
}

// A link is a shared cell with the centre's address in it. Its holders read null once the
// destructor has emptied it, where a plain pointer would dangle.
CenterLink LinkTo(const EventCenter* center) {
    return center ? center->Link() : nullptr;
}

// Events may outlive it, and with them their factories.
EventCenter::~EventCenter() {
    if (mNetTool) mNetTool->SetConnectEvent(nullptr);  // which holds the connection
    // Destroy runs while the link still leads here, so a factory can reach its centre one last
    // time.
    for (const auto& [id, factory] : mFactoryMap) factory->Destroy();
    *mOwnLink = nullptr;
}

void EventCenter::SetLog(std::shared_ptr<tLog> log) {
    mLog = std::move(log);
    if (mLog) {
        // The sink has its own share of the log, which therefore lives as long as the sink does,
        // even after this centre is gone.
        LOG::SetSink([kept = mLog](const std::string& info) { kept->Log(info); });
    } else {
        LOG::SetSink(nullptr);
    }
}

// --- Factories

void EventCenter::RegisterEvent(std::string_view eventName, const FactoryPtr& fact) {
    // The name goes first, as SetEventName computes the hash under which the map files the
    // factory.
    fact->SetEventName(eventName);
    fact->SetEventCenter(this);
    FactoryPtr& place = mFactoryMap[fact->GetNameIndex()];
    // The place may hold an EmptyEventFactory that UpdateNetMsgIndex left with a number. Example:
    // the table gave 300 to a name not registered yet; registering it now takes over the 300,
    // grows an index of 256 slots to 301 and fills slot 300.
    const int32_t number = place ? place->mID : 0;
    if (place) {
        place->Destroy();
        Log(engine::Format("Warn: event alread exist :{0}", eventName));
    }
    place = fact;
    fact->mID = number;
    fact->Init();
    // Without a number there is no slot to fill, and the factory is found by hash alone.
    if (number < 1 || number > UINT16_MAX) return;
    const auto slot = static_cast<size_t>(number);
    if (slot >= mArrayIndex.size()) mArrayIndex.resize(slot + 1);
    mArrayIndex[slot] = fact;
}

void EventCenter::StaticRegister(std::string_view eventName, const FactoryPtr& fact) {
    if (Self) Self->RegisterEvent(eventName, fact);
}

bool EventCenter::RemoveRegisterEvent(std::string_view eventName) {
    return RemoveRegisterEvent(StaticDefine::StringID(eventName));
}

bool EventCenter::RemoveRegisterEvent(int32_t eventID) {
    return mFactoryMap.erase(eventID) > 0;
}

void EventCenter::ClearFactory(const std::type_info& factoryType) {
    // Ids are gathered first, since erasing inside the loop would invalidate its iterator.
    std::vector<int32_t> cleared;
    for (const auto& [id, factory] : mFactoryMap) {
        // typeid needs the object and not the pointer to give the real class. Derived classes do
        // not match.
        const tEventFactory& object = *factory;
        if (typeid(object) == factoryType) cleared.push_back(id);
    }
    for (const int32_t id : cleared) {
        mFactoryMap[id]->Destroy();
        mFactoryMap.erase(id);
    }
}

FactoryPtr EventCenter::GetEventFactory(int32_t eventID) const {
    const auto factory = mFactoryMap.find(eventID);
    return factory == mFactoryMap.end() ? nullptr : factory->second;
}

// --- Starting

EventPtr EventCenter::NewEvent(const FactoryPtr& factory) {
    EventPtr evt = factory->NewEvent();
    // A pool clears the factory when it takes an event back, so it has to be set at each start.
    // Without it Serialize would fail.
    if (evt) evt->SetEventFactory(factory);
    return evt;
}

EventPtr EventCenter::StartEvent(std::string_view eventName, bool bWarn) {
    EventPtr evt = StartEvent(StaticDefine::StringID(eventName), bWarn);
    // The overload below knows only the hash, so the readable name is logged here.
    if (!evt && bWarn) LOG::logError(engine::Format("Warning: no exist [{0}] event factory.", eventName));
    return evt;
}

EventPtr EventCenter::StartEvent(int32_t eventID, bool bWarn) {
    const FactoryPtr factory = GetEventFactory(eventID);
    // An EmptyEventFactory counts as none, as it only keeps a number. StartDefaultEvent thus
    // registers over it and the new factory inherits that number.
    if (factory && !std::dynamic_pointer_cast<EmptyEventFactory>(factory)) {
        EventPtr evt = NewEvent(factory);
        if (!evt) LOG::logWarn("Factory create null event");
        return evt;
    }
    if (bWarn) Log(engine::Format("Warning: no exist [{0}] event factory.", eventID));
    return nullptr;
}

EventPtr EventCenter::StartDefaultEvent(std::string_view eventName) {
    // No warning, since a missing name is expected here.
    if (EventPtr evt = StartEvent(eventName, false)) return evt;
    RegisterEvent(eventName, std::make_shared<DefaultEventFactory>());
    if (EventPtr evt = StartEvent(eventName, false)) return evt;
    throw std::runtime_error(
        engine::Format("Error: already register default event, but can not create event >>{0}", eventName));
}

EventPtr EventCenter::Start(std::string_view eventTypeName) {
    return Self ? Self->StartEvent(eventTypeName) : nullptr;
}

EventPtr EventCenter::StartByNumber(uint16_t number, int32_t nameIndex) {
    // Number 0 means none, and a slot may be empty. Null is no failure yet, because Restore then
    // goes by the hash.
    if (number == 0 || number >= mArrayIndex.size() || !mArrayIndex[number]) return nullptr;
    const FactoryPtr factory = mArrayIndex[number];
    // Both sides must mean the same name by a number. On a mismatch the event is left to the
    // lookup by hash, or its bytes would be read into the wrong class.
    if (factory->GetNameIndex() == nameIndex) return NewEvent(factory);
    LOG::logError(engine::Format("{0}事件索引与事件名Index不一至 >{1}, name index >{2}:{3}",
                                 factory->GetEventName(), number, nameIndex, factory->GetNameIndex()));
    return nullptr;
}

// --- Events in bytes

bool EventCenter::Serialize(tEvent& evt, DataBuffer& destData, bool withNumber) {
    const FactoryPtr& factory = evt.GetEventFactory();
    bool isWritten = factory != nullptr;
    if (factory) {
        // The order is hash, number if wanted, data type, body, and Restore reads it the same way.
        // Bytes written before a failure stay in destData, so after false its content is
        // incomplete.
        destData.write(factory->GetNameIndex());
        if (withNumber) {
            // Events for a particular kind of server carry 0, which makes a Restore at the other
            // end look up the hash.
            destData.write(static_cast<uint16_t>(factory->GetTargetFlag() >= 1 ? 0 : factory->mID));
        }
        try {
            isWritten = evt._SaveDataType(destData) && evt.serialize(destData);
        } catch (const std::exception& error) {  // a value that has no form in bytes
            Log(error.what());
            isWritten = false;
        }
    }
    if (isWritten) return true;
    Log("Error: event serialize fail.");
    evt.OnSendFail(eEventSerializeFail);
    return false;
}

EventPtr EventCenter::Restore(DataBuffer& data, bool withNumber) {
    int32_t nameIndex = 0;
    uint16_t number = 0;
    if (!data.read(nameIndex)) {
        Log("XXX >>> Fail: RestoreEvent event at restore name. may be coding error ");
        return nullptr;
    }
    // In the form without a number it stays 0, and StartByNumber leaves the event to the hash at
    // once.
    if (withNumber && !data.read(number)) return nullptr;
    EventPtr evt = StartByNumber(number, nameIndex);
    if (!evt) evt = StartEvent(nameIndex, true);
    if (!evt) {
        LOG::logError(engine::Format("Restore event fail >{0} index>{1}", number, nameIndex));
        return nullptr;
    }
    if (evt->_RestoreDataType(data) == NULL_NICEDATA) {
        LOG::logError("Read data type fail >" + evt->GetEventName());
        return nullptr;
    }
    if (evt->restore(data)) return evt;
    Log("Fail: restore event " + evt->GetEventName());
    return nullptr;
}

void EventCenter::UpdateNetMsgIndex(DataBuffer& msgIndexData) {
    constexpr size_t roomToGrow = 16;
    // The table is a 16-bit count, then pairs of a 16-bit number and a 32-bit hash. If it ends
    // early, the pairs read so far stay in force.
    msgIndexData.seek(0);
    uint16_t count = 0, number = 0;
    int32_t nameIndex = 0;
    msgIndexData.read(count);
    for (; count > 0 && msgIndexData.read(number) && msgIndexData.read(nameIndex); --count) {
        const FactoryPtr factory = GetEventFactory(nameIndex);
        if (!factory) {
            // A number stands for one name: the one before is forgotten, or names would pile up.
            const auto [known, isNew] = mUnknownNames.try_emplace(number, nameIndex);
            if (!isNew) {
                // The new hash replaces the old one in a single step. A name registered in the
                // meantime has a real factory by now, which must stay, hence the cast.
                const FactoryPtr before = GetEventFactory(std::exchange(known->second, nameIndex));
                if (std::dynamic_pointer_cast<EmptyEventFactory>(before))
                    RemoveRegisterEvent(before->GetNameIndex());
            }
            mFactoryMap[nameIndex] = std::make_shared<EmptyEventFactory>(number, nameIndex);
            continue;
        }
        factory->mID = number;
        if (number == 0) continue;
        // A few slots more than needed save a resize for each number that follows: 300 makes 316
        // slots.
        if (number >= mArrayIndex.size()) mArrayIndex.resize(number + roomToGrow);
        mArrayIndex[number] = factory;
    }
}

// --- The connection

bool EventCenter::SendEvent(tEvent& evt, int target) {
    return mNetTool && mNetTool->Send(evt, target);
}

void EventCenter::SetNetTool(std::shared_ptr<BaseNetTool> netTool) {
    mNetTool = std::move(netTool);
    if (mNetTool) mNetTool->SetEventCenter(this);
}

void EventCenter::SetNetOk(bool bOk) {
    if (mNetTool) mNetTool->SetOk(bOk);
}

bool EventCenter::InitNet(const std::string& strIp, int port, bool bDNS, EventPtr connectSucceedEvent,
                          const std::string& closeEventName, const std::string& connectFailEvent,
                          int tryCount, float overTime) {
    mNetID = -1;
    if (mNetTool) {
        mNetTool->SetConnectEvent(nullptr);  // the two hold each other
        mNetTool->Close(false);
    }
    const auto net = std::make_shared<TcpClientNet>();
    net->mNotifyConnectFinishEvent = std::move(connectSucceedEvent);
    net->mCloseEventName = closeEventName;
    SetNetTool(net);
    if (mConnectControlEvent) mConnectControlEvent->Finish();
    // The DNS variant must derive from the IP one, or the cast gives null and the code below
    // throws.
    const auto attempt = std::dynamic_pointer_cast<NET_TryConnectEventOnIp>(
        StartEvent(bDNS ? "NET_TryConnectEventOnDNS" : "NET_TryConnectEventOnIp"));
    // Stored before DoEvent, so that InitReadyNet finds it there if the connection is made at
    // once. The local pointer keeps the attempt alive should the member be replaced meanwhile.
    mConnectControlEvent = attempt;
    if (!attempt) {
        const std::string text = "XXX Error: start connect event is null. check [NET_TryConnectEventOnIp]";
        Log(text + " *********");
        throw std::runtime_error(text);
    }
    attempt->Prepare(net, strIp, port, tryCount, overTime, connectFailEvent);
    attempt->DoEvent();  // which may connect at once, and what hears of that may begin another
    return true;
}

void EventCenter::InitReadyNet() {
    if (mNetTool) mNetTool->InitReady();
    // The member is emptied before Finish runs, so an attempt that begins during Finish is kept,
    // and a second call has nothing to finish.
    if (const auto attempt = std::exchange(mConnectControlEvent, nullptr)) attempt->Finish();
}

void EventCenter::Process(float seconds) {
    if (const auto net = mNetTool) {  // an event may replace it
        // An exception from the connection ends only its own work for this frame; the timed events
        // below still get their time.
        try {
            net->Process(seconds);
        } catch (const std::exception& error) {
            Log(error.what());
        }
    }
    if (mTimeEventManager) mTimeEventManager->Update(seconds);
}

// --- Time

void EventCenter::InitSetTimeManager(std::unique_ptr<TimeEventManager> timeManager) {
    mTimeEventManager = std::move(timeManager);
    // Takes the new clock's time as the last one seen, so that AlloctEventID compares with this
    // clock and not with its predecessor.
    if (mTimeEventManager) mNowSecond = static_cast<uint32_t>(GetNowTime() * 1000.0f);
}

void EventCenter::OnEventWaitTime(const EventPtr& evt, float waitTime) {
    if (mTimeEventManager) mTimeEventManager->OnWaitEvent(evt, waitTime);
}

void EventCenter::StartUpdate(const EventPtr& evt) {
    if (mTimeEventManager) mTimeEventManager->StartUpdate(evt);
}

void EventCenter::RemoveAllEvent() {
    if (mTimeEventManager) mTimeEventManager->RemoveAll();
}

float EventCenter::GetNowTime() const {
    return mTimeEventManager ? mTimeEventManager->GetNowTime() : 0;
}

// The event comes from a pool. Once freed it may be handed out again for another action, so a
// pointer to it must not be used beyond that.
EventPtr EventCenter::WaitAction(std::function<void()> action, float waitSecond) {
    const auto evt = std::dynamic_pointer_cast<TM_WaitToRunAction>(Start("TM_WaitToRunAction"));
    if (!evt) return nullptr;
    evt->mPreferedAction = std::move(action);
    evt->WaitTime(waitSecond);
    return evt;
}

EventPtr EventCenter::WaitUpdate(std::function<bool()> action, float waitSecond) {
    const auto evt = std::dynamic_pointer_cast<TM_WaitUpdateAction>(Start("TM_WaitUpdateAction"));
    if (!evt) return nullptr;
    // Both fields are filled before DoEvent, which sets the event going.
    evt->mSpaceTime = waitSecond;
    evt->mAction = std::move(action);
    evt->DoEvent();
    return evt;
}

// Milliseconds, with a count against two in the same one and another for a clock that went back.
uint64_t EventCenter::AlloctEventID() {
    // Example: at 5 s the first call gives 5000 + 1 = 5001 and the next in the same millisecond
    // 5002. If the clock is then back at 2 s, the period becomes 1 and the result is 2000 + 3 +
    // 65536 = 67539. The sum is cut to 32 bits, so the upper half of the id is zero.
    const auto now = static_cast<uint32_t>(GetNowTime() * 1000.0f);
    if (now < mNowSecond) ++mTimePeriod;
    mNowSecond = now;
    ++mCode;
    return static_cast<uint32_t>(now + mCode + mTimePeriod * 65536u);
}
