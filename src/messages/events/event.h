#pragma once
// The unit of work of the message framework: a named object with parameters that is started at an event
// centre, does its work once, may wait, be updated every frame or travel to the other side, and is finished
// exactly once. Its factory, registered under the name, makes it. Events are shared by whoever refers to
// them. Main thread only.

#include <memory>
#include <string>
#include <string_view>

#include "messages/data_buffer.h"
#include "messages/records/nice_data.h"

class EventCenter;
class NiceTable;
class tEvent;
class tEventFactory;

using EventPtr = std::shared_ptr<tEvent>;
// To a centre as long as it lives, then to none.
using CenterLink = std::shared_ptr<EventCenter* const>;
CenterLink LinkTo(const EventCenter* center);
using FactoryPtr = std::shared_ptr<tEventFactory>;

enum SEND_RESULT { eSendSucceed = 0, eEventSerializeFail = 1, eNetDisconnect = 2, eWriteSendDataFail = 3 };

class tEvent : public DataObject, public std::enable_shared_from_this<tEvent> {
  public:
    FIELD_TYPE FieldType() const override { return FIELD_EVENT; }
    std::string_view TypeName() const override { return "event"; }

    // What a kind of event overrides
    virtual bool _DoEvent() { return false; }  // its work
    virtual bool _OnEvent(tEvent&) { return true; }
    virtual bool _OnBegin() { return true; }
    virtual bool _OnFinish() { return true; }
    virtual void _OnTimeOver() {}
    virtual void _NodifyEventFinish() {}
    virtual void OnSendFail(SEND_RESULT) {}
    virtual bool Update(float) { return false; }  // each frame after StartUpdate, as long as it answers true
    virtual void Response() {}
    virtual void SetResponseCallEvent(EventPtr) {}
    virtual void CallBack(const Data& caller) {}
    virtual void Free() {}
    virtual void Dump() {}
    virtual bool needLowUpdate() const { return false; }

    bool Begin();
    virtual bool DoEvent();  // an error in the work is reported and gives false
    bool OnEvent(tEvent& evt);
    virtual void Finish();
    bool GetFinished() const { return mFinish || mbFree; }
    void SetFinished(bool bFinish) { mFinish = bFinish; }

    // Another wait takes the place of the one before.
    virtual bool WaitTime(float waitTime);
    virtual void DoOverTime() { _OnTimeOver(); }
    void StartUpdate();
    void StopWaitTime();
    void StopUpdate();

    bool Send(int nTarget = 0);
    virtual void Start();  // sends it and lets it go

    // Hears of every event of its own name that is cast.
    void Wait();
    void CancelWait();
    void Cast();

    void SetEventFactory(FactoryPtr fact) { mFactory = std::move(fact); }
    const FactoryPtr& GetEventFactory() const { return mFactory; }
    EventCenter* GetEventCenter() const;  // its factory's, else the global one, which may be missing
    std::string GetEventName() const;
    virtual std::string GetEventInfo() const { return GetEventName(); }
    void Log(std::string_view info) const;
    void _dump() const;  // its parameters into the log

    // The parameters; none for events that never travel.
    virtual std::shared_ptr<tNiceData> getData() const { return nullptr; }
    virtual void setData(std::shared_ptr<tNiceData>) {}
    virtual void InitData();  // for the next use
    const Data& get(std::string_view index) const;
    void set(std::string_view index, Data val);
    const Data& get(int index) const;
    void set(int index, Data val);
    template <class T>
    bool get(std::string_view index, T& value) const {
        const auto data = getData();
        return data && data->get(index, value);
    }
    // A stored object of that kind, else none. A buffer is read from its begin again.
    std::shared_ptr<DataBuffer> getBuffer(std::string_view index) const;
    std::shared_ptr<NiceTable> getTable(std::string_view index) const;
    std::shared_ptr<NiceData> getNice(std::string_view index) const;

    // The body in bytes. The centre writes the head.
    virtual bool serialize(DataBuffer& resultData);
    virtual bool restore(DataBuffer& scrData);
    bool _SaveDataType(DataBuffer& resultData) const;
    virtual NICEDATA_TYPE _RestoreDataType(DataBuffer& scrData);

    // Raised by every registration and cancellation at the time manager: older entries are void then.
    uint16_t mWaitTimeFlag = 0, mUpdateFlag = 0;
    bool mbFree = false;  // lies in its factory's pool

  private:
    FactoryPtr mFactory;
    bool mFinish = false;
};
using BaseEvent = tEvent;

class CEvent : public BaseEvent {
  public:
    std::shared_ptr<tNiceData> getData() const override { return mData; }
    void setData(std::shared_ptr<tNiceData> data) override { mData = std::move(data); }
    NICEDATA_TYPE _RestoreDataType(DataBuffer& scrData) override;

  private:
    std::shared_ptr<tNiceData> mData = std::make_shared<ExNiceData>();
};

// Made for names that nobody has registered.
class DefaultEvent : public CEvent {
  public:
    bool _DoEvent() override { return true; }
};

// Base of what goes to the server and comes from it.
class DefaultNetEvent : public CEvent {
  public:
    bool _DoEvent() override { return true; }
    bool serialize(DataBuffer& resultData) override;
    bool restore(DataBuffer& scrData) override;

    engine::Ref<engine::Object> mSendData;  // its fields become parameters when the event is written
};

class tArrayDataNetEvent : public BaseEvent {
  public:
    std::shared_ptr<tNiceData> getData() const override { return mData; }
    void setData(std::shared_ptr<tNiceData> data) override { mData = std::move(data); }

  private:
    std::shared_ptr<tNiceData> mData = std::make_shared<ArrayNiceData>();
};

// A step of a chain: its end starts the next one, which its factory names.
class LogicNode : public CEvent {
  public:
    void Finish() override;
};
