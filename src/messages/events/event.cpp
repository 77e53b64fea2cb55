/*
 * Carries an event through its life: begin, guarded work, waiting, sending and a finish whose
 * hooks run once per use. Timing and sending are handed to the centre and pooling to the factory,
 * while the event itself keeps flags and, in most kinds, a record of parameters. Events also hear
 * each other by name through the static list that Wait, CancelWait and Cast share. The kinds at
 * the end differ in the record they prepare before restoring and in what they add when written or
 * finished.
 */
#include "messages/events/event.h"

#include "core/log.h"
#include "engine/reflect/object.h"
#include "messages/events/event_center.h"
#include "messages/events/event_factory.h"
#include "messages/events/time_events.h"
#include "messages/records/nice_table.h"

bool tEvent::Begin() {
    Log("begin");
    return _OnBegin();
}

// Nothing thrown by the work leaves here, whether a std::exception or not, so the caller goes on;
// to it an error looks like a plain false.
bool tEvent::DoEvent() {
    try {
        return _DoEvent();
    } catch (const std::exception& error) {
        LOG::logError(engine::Format("{0} >Error: do event fail >>> {1}", GetEventInfo(), error.what()));
    } catch (...) {
        LOG::logError(GetEventInfo() + " >Event do Exception");
    }
    return false;
}

bool tEvent::OnEvent(tEvent& evt) {
    Log(evt.GetEventInfo() + " come on ");
    const bool result = _OnEvent(evt);
    Log(" on event finish");
    return result;
}

void tEvent::Finish() {
    if (GetFinished()) return;
    // Set before the hooks, so that a Finish called from them returns at once. GetFinished is also
    // true for an event in its pool, which therefore can't be finished there.
    mFinish = true;
    if (EventCenter::Self && EventCenter::Self->mTimeEventManager) {
        EventCenter::Self->mTimeEventManager->RemoveEvent(*this);
    }
    _NodifyEventFinish();
    _OnFinish();
}

bool tEvent::WaitTime(float waitTime) {
    // The event has to be owned by a shared_ptr before this, as shared_from_this throws otherwise.
    if (EventCenter* center = GetEventCenter()) center->OnEventWaitTime(shared_from_this(), waitTime);
    return true;
}

void tEvent::StartUpdate() {
    if (EventCenter* center = GetEventCenter()) center->StartUpdate(shared_from_this());
}

void tEvent::StopWaitTime() {
    // An entry made while the flag was 5 no longer matches at 6, so it needn't be looked up and
    // removed.
    ++mWaitTimeFlag;
}

void tEvent::StopUpdate() {
    ++mUpdateFlag;
}

bool tEvent::Send(int nTarget) {
    EventCenter* center = GetEventCenter();
    const bool isSent = center && center->SendEvent(*this, nTarget);
    if (!isSent) Log("send fail X.");
    return isSent;
}

void tEvent::Start() {
    Send();
    // Given back whether or not the sending worked, so a caller must not go on using the event
    // after Start.
    if (const FactoryPtr factory = mFactory) factory->FreeEvent(shared_from_this());
}

void tEvent::Wait() {
    // The list keeps the event alive as long as it stands there. Waiting twice lists it twice, and
    // a Cast then reaches it twice; CancelWait takes away one entry.
    EventCenter::mWaitEventMapList[GetEventName()].push_back(shared_from_this());
}

void tEvent::CancelWait() {
    const auto list = EventCenter::mWaitEventMapList.find(GetEventName());
    if (list == EventCenter::mWaitEventMapList.end()) return;
    const auto place = std::find(list->second.begin(), list->second.end(), shared_from_this());
    if (place != list->second.end()) list->second.erase(place);
}

void tEvent::Cast() {
    const auto list = EventCenter::mWaitEventMapList.find(GetEventName());
    if (list == EventCenter::mWaitEventMapList.end()) return;
    // The copy also fixes who is called: one that cancels during the round is still reached, one
    // that joins hears only the next cast.
    const std::vector<EventPtr> waiting = list->second;  // they may come and go meanwhile
    for (const EventPtr& evt : waiting) {
        if (evt) evt->OnEvent(*this);  // scripts may write the list, and put nothing there
    }
}

EventCenter* tEvent::GetEventCenter() const {
    // A factory without a centre gives none; the global one isn't tried then.
    return mFactory ? mFactory->GetEventCenter() : EventCenter::Self.get();
}

std::string tEvent::GetEventName() const {
    return mFactory ? mFactory->GetEventName() : std::string();
}

void tEvent::Log(std::string_view info) const {
    LOG::log(engine::Format("[{0}] {1}", GetEventInfo(), info));
}

void tEvent::_dump() const {
    if (const auto data = getData()) data->dump(GetEventInfo());
}

void tEvent::InitData() {
    // mbFree stays as it is, so an event lying in the pool still counts as finished.
    SetFinished(false);
    if (const auto data = getData()) data->clear();
}

const Data& tEvent::get(std::string_view index) const {
    const auto data = getData();
    return data ? data->get(index) : Data::Null();  // the event keeps the record
}

void tEvent::set(std::string_view index, Data val) {
    if (const auto data = getData()) data->set(index, std::move(val));
}

const Data& tEvent::get(int index) const {
    const auto data = getData();
    return data ? data->get(index) : Data::Null();
}

void tEvent::set(int index, Data val) {
    if (const auto data = getData()) data->set(index, std::move(val));
}

std::shared_ptr<DataBuffer> tEvent::getBuffer(std::string_view index) const {
    const auto buffer = get(index).As<DataBuffer>();
    // The position belongs to the shared buffer, so a second call rewinds it for an earlier reader
    // too.
    if (buffer) buffer->seek(0);
    return buffer;
}

std::shared_ptr<NiceTable> tEvent::getTable(std::string_view index) const {
    return get(index).As<NiceTable>();
}

std::shared_ptr<NiceData> tEvent::getNice(std::string_view index) const {
    return get(index).As<NiceData>();
}

bool tEvent::serialize(DataBuffer& resultData) {
    const auto data = getData();
    // The 1 is the version that restore reads ahead of the record. It is written even if there is
    // no record and the result is false, so the caller has to drop what the buffer holds then, as
    // BaseNetTool::Send does.
    resultData.write<int32_t>(1);
    return data && data->serialize(resultData);
}

bool tEvent::restore(DataBuffer& scrData) {
    const auto data = getData();
    int32_t version = 0;
    // The order matters: the version must be consumed before the record is read.
    return data && scrData.read(version) && data->restore(scrData);
}

bool tEvent::_SaveDataType(DataBuffer& resultData) const {
    const auto data = getData();
    resultData.write<uint8_t>(data ? data->getType() : NULL_NICEDATA);
    return true;
}

NICEDATA_TYPE tEvent::_RestoreDataType(DataBuffer& scrData) {
    uint8_t type = 0;
    if (!scrData.read(type)) LOG::logError("Read restore nice data type fail >" + GetEventName());
    return static_cast<NICEDATA_TYPE>(type);
}

NICEDATA_TYPE CEvent::_RestoreDataType(DataBuffer& scrData) {
    const NICEDATA_TYPE type = BaseEvent::_RestoreDataType(scrData);
    // Has to run before restore, which fills whatever record is there. The array type needs an
    // ArrayNiceData; other types, unknown ones included, go with an ExNiceData. A record of the
    // right type is kept, and the type that came is returned, not the one chosen.
    const NICEDATA_TYPE needed = type == ARRAY_NICEDATA ? ARRAY_NICEDATA : NICEDATA;
    if (!mData || mData->getType() != needed) {
        if (needed == ARRAY_NICEDATA) {
            mData = std::make_shared<ArrayNiceData>();
        } else {
            mData = std::make_shared<ExNiceData>();
        }
    }
    return type;
}

bool DefaultNetEvent::serialize(DataBuffer& resultData) {
    const engine::Object* source = mSendData.Get();
    // The object is read only now, so changes made to it after it was assigned still travel.
    if (source && getData()) getData()->FullData(source->Type(), source);
    return CEvent::serialize(resultData);
}

bool DefaultNetEvent::restore(DataBuffer& scrData) {
    int32_t version = 0;
    scrData.read(version);
    const auto data = getData();
    return data && data->restore(scrData);
}

void LogicNode::Finish() {
    CEvent::Finish();
    // An empty name ends the chain. The next step's work runs inside this call, before Finish
    // returns to its caller.
    const std::string next = GetEventFactory() ? GetEventFactory()->GetNextLogic() : std::string();
    if (next.empty()) return;
    if (const EventPtr evt = EventCenter::Start(next)) evt->DoEvent();
}
