#pragma once
// Requests and their answers. A request takes an id, waits for the answer with that id and is finished by it,
// or runs out of time. The server's own requests are answered at once. The list of those who wait serves both
// protocols: answers of the event protocol arrive as events, those of the game server as bytes.

#include <functional>

#include "engine/base/ordered_map.h"
#include "messages/events/event_factory.h"

namespace Velder {
class ByteBuffer;
}

class tServerEvent : public DefaultNetEvent {
  public:
    virtual void _OnResp(tEvent& respEvent) {}
    virtual void OnResponseMsg(Velder::ByteBuffer& msgData) {}  // the game server's answer
    virtual void _Send() { Send(); }
    virtual void ReleaseRespID() {}  // given up: the answer may still come
    virtual void Answered() { ReleaseRespID(); }
    virtual void AlloctRespID();
    virtual bool _NeedFinishWhenResponsed() const { return true; }

    uint64_t GetEventID() const { return mID; }
    void RemoveFromWaitList();

    void Start() override { DoEvent(); }
    bool DoEvent() override;
    void Finish() override;
    bool WaitTime(float waitSecond) override;  // for the answer, counted from DoEvent on
    bool _OnEvent(tEvent& answer) override;
    void _NodifyEventFinish() override { RemoveFromWaitList(); }
    void DoOverTime() override;
    bool serialize(DataBuffer& resultData) override;
    bool restore(DataBuffer& scrData) override;

    uint64_t mID = 0;

  private:
    void LeaveWaitList();

    float mWaitSecondTime = 10;
};

// A request of the game: it waits longer, shows that it does, and its user can be told of the answer.
class tNetEvent : public tServerEvent {
  public:
    using OnResponse = std::function<void(tEvent& answer, tNetEvent& request)>;
    OnResponse mOnResponseCallBack;

    bool DoEvent() override;
    void Finish() override;
    bool _OnEvent(tEvent& answer) override;
    void _OnResp(tEvent& respEvent) override;
    void SetResponseCallEvent(EventPtr evt) override { mOnResponseRunEvent = std::move(evt); }

  private:
    EventPtr mOnResponseRunEvent;
};

class tGSEvent : public tNetEvent {
  public:
    tGSEvent() { set("GS", true); }
};

class BaseNetEvent : public tNetEvent {};

class ResponsionEvent : public CEvent {
  public:
    static constexpr std::string_view RESP_EVENT_NAME = "ResponsionC2S";
    bool _DoEvent() override;
    bool serialize(DataBuffer& resultData) override;
    bool restore(DataBuffer& scrData) override;
    uint64_t mID = 0;  // of the request that it answers
};

// A request of the server.
class tClientEvent : public DefaultNetEvent {
  public:
    virtual void SetRespData(tEvent& answer) {}
    std::shared_ptr<ResponsionEvent> GetRespEvent();
    bool _SendResponse();

    bool _DoEvent() override {
        Finish();
        return true;
    }
    void Finish() override;
    void InitData() override;
    bool serialize(DataBuffer& resultData) override;
    bool restore(DataBuffer& scrData) override;
    uint64_t mID = 0;

  private:
    std::shared_ptr<ResponsionEvent> mResponseEvent;
};

// The server checks the connection.
class SC_Check_C : public tClientEvent {
  public:
    bool _DoEvent() override;
    void SetRespData(tEvent& answer) override;
};
using SC_Check_C_Factory = DefineFactory<SC_Check_C>;

class SC_NodifyClientConnectOk : public CEvent {
  public:
    bool _DoEvent() override;
};

class ResponsionFactory : public BaseFactory {
  public:
    EventPtr NewEvent() override { return std::make_shared<ResponsionEvent>(); }

    void _OnWaitEvent(const EventPtr& evt);  // throws for one that can't wait
    void _RemoveWaitEvent(uint64_t evtID) { mWaitEventList.erase(evtID); }
    void _OnEvent(tEvent& answer);
    // Takes the request out for whoever delivers the answer himself; null when none waits.
    std::shared_ptr<tServerEvent> FindWaitRespEvent(uint64_t eventID, bool bWarn = true);

  private:
    std::shared_ptr<tServerEvent> Take(uint64_t eventID, const std::function<void(const char*)>& log);
    [[noreturn]] static void Refuse(const std::string& mistake);

    engine::HashMap<uint64_t, std::shared_ptr<tServerEvent>> mWaitEventList;
};

// Has the game server's answers brought to the requests that wait at the global centre.
void ReceiveAnswers();
