/*
 * Sends requests and brings each answer to the request that waits for it. A tServerEvent takes an
 * id, enters itself in the ResponsionFactory's list, is sent and then waits for a limited time. An
 * answer with the same id takes it off the list, either as a ResponsionEvent that is run or as
 * plain bytes through the receiver at the end. In the other direction a tClientEvent sends its
 * answer when it finishes, under the id it came with. Two further events note the connection's ID
 * in the global centre.
 */
#include "messages/events/request_events.h"

#include "core/common_param.h"
#include "core/log.h"
#include "messages/answer_receiver.h"
#include "messages/events/event_center.h"
#include "messages/net.h"

// --- Requests

void tServerEvent::AlloctRespID() {
    ReleaseRespID();
    // The number comes from the global centre, while the wait list is that of the event's own
    // centre.
    if (const auto center = EventCenter::Self) mID = center->AlloctEventID();
}

void tServerEvent::LeaveWaitList() {
    const EventCenter* center = GetEventCenter();
    if (center) center->GetResponseEventFactory()->_RemoveWaitEvent(mID);
}

void tServerEvent::RemoveFromWaitList() {
    // The list is searched by mID, so the entry has to go before the id is released.
    LeaveWaitList();
    ReleaseRespID();
}

bool tServerEvent::DoEvent() {
    const bool result = DefaultNetEvent::DoEvent();
    // The base run may already have finished the event; then nothing is sent or awaited.
    if (GetFinished()) return result;
    // A second run must not leave the request listed under its previous id.
    RemoveFromWaitList();
    AlloctRespID();
    if (const EventCenter* center = GetEventCenter()) {
        center->GetResponseEventFactory()->_OnWaitEvent(shared_from_this());
    }
    // Sent only once it is listed, so that an answer arriving during the sending finds its
    // request.
    _Send();
    // This call starts the time limit; the class's own WaitTime merely stores the seconds.
    DefaultNetEvent::WaitTime(mWaitSecondTime);
    return result;
}

// Also when it has been marked as finished before.
void tServerEvent::Finish() {
    RemoveFromWaitList();
    DefaultNetEvent::Finish();
}

bool tServerEvent::WaitTime(float waitSecond) {
    mWaitSecondTime = waitSecond;
    return true;
}

bool tServerEvent::_OnEvent(tEvent& answer) {
    StopWaitTime();
    LeaveWaitList();
    Answered();
    _OnResp(answer);
    // The id is held until _OnResp is through, for the sake of handlers that read it.
    ReleaseRespID();
    if (_NeedFinishWhenResponsed()) Finish();
    return true;
}

void tServerEvent::DoOverTime() {
    // An answer that comes after this finds no entry, and Take drops it with a warning.
    RemoveFromWaitList();
    DefaultNetEvent::DoOverTime();
}

bool tServerEvent::serialize(DataBuffer& resultData) {
    // The id stands before the body here, in ResponsionEvent and in tClientEvent, and each restore
    // reads it first.
    resultData.write(mID);
    return DefaultNetEvent::serialize(resultData);
}

bool tServerEvent::restore(DataBuffer& scrData) {
    return scrData.read(mID) && DefaultNetEvent::restore(scrData);
}

bool tNetEvent::DoEvent() {
    constexpr float patience = 30, patienceOnDesktop = 200;
    // Has to come before tServerEvent::DoEvent, which starts the timer with the stored value.
    // Seconds that a caller stored earlier are replaced by 200 on a desktop and 30 elsewhere.
    WaitTime(CommonParam::RunOnWindow ? patienceOnDesktop : patience);
    Net::StartWaitEffect();
    return tServerEvent::DoEvent();
}

bool tNetEvent::_OnEvent(tEvent& answer) {
    Net::StopWaitEffect();
    return tServerEvent::_OnEvent(answer);
}

void tNetEvent::Finish() {
    // Asked before the base call ends the event, so that a repeated Finish leaves the wait effect
    // alone.
    if (!GetFinished()) Net::StopWaitEffect();
    tServerEvent::Finish();
}

void tNetEvent::_OnResp(tEvent& respEvent) {
    // Either, both or neither may be set. The callback runs first and is given the request as
    // well.
    if (mOnResponseCallBack) mOnResponseCallBack(respEvent, *this);
    if (mOnResponseRunEvent) mOnResponseRunEvent->OnEvent(respEvent);
}

// --- Answers

bool ResponsionEvent::_DoEvent() {
    // The factory that made the answer also holds the waiting requests, so running an answer is
    // what delivers it.
    if (const auto factory = std::dynamic_pointer_cast<ResponsionFactory>(GetEventFactory())) {
        factory->_OnEvent(*this);
    }
    return true;
}

bool ResponsionEvent::serialize(DataBuffer& resultData) {
    resultData.write(mID);
    return CEvent::serialize(resultData);
}

bool ResponsionEvent::restore(DataBuffer& scrData) {
    return scrData.read(mID) && CEvent::restore(scrData);
}

std::shared_ptr<ResponsionEvent> tClientEvent::GetRespEvent() {
    // Made on first use and kept. Without a global centre it stays null, and the next call tries
    // again.
    if (!mResponseEvent) {
        mResponseEvent =
            std::dynamic_pointer_cast<ResponsionEvent>(EventCenter::Start(ResponsionEvent::RESP_EVENT_NAME));
    }
    return mResponseEvent;
}

bool tClientEvent::_SendResponse() {
    const auto answer = GetRespEvent();
    if (!answer) return false;
    SetRespData(*answer);
    // By this id the asking side finds who waits. Set last, it can't be changed by SetRespData.
    answer->mID = mID;
    return answer->Send();
}

void tClientEvent::Finish() {
    // Finishing sends the answer, so this check prevents a second one. A failed send is only
    // logged and the event finishes all the same.
    if (GetFinished()) return;
    if (!_SendResponse()) LOG::logWarn("Response event send fail");
    DefaultNetEvent::Finish();
}

void tClientEvent::InitData() {
    DefaultNetEvent::InitData();
    // The kept answer is reset too, or a reused event could send values left from its previous
    // answer.
    if (mResponseEvent) mResponseEvent->InitData();
}

bool tClientEvent::serialize(DataBuffer& resultData) {
    resultData.write(mID);
    return DefaultNetEvent::serialize(resultData);
}

bool tClientEvent::restore(DataBuffer& scrData) {
    return scrData.read(mID) && DefaultNetEvent::restore(scrData);
}

bool SC_Check_C::_DoEvent() {
    int32_t id = 0;
    if (get("ID", id)) {
        if (EventCenter::Self) EventCenter::Self->mNetID = id;
        Log("Info: connect succed, then wait server check");
    } else {
        Log("Error: not set net [ID] at  server check net event ");
    }
    return tClientEvent::_DoEvent();
}

void SC_Check_C::SetRespData(tEvent& answer) {
    answer.set("checkID", StaticDefine::StringID(GetEventName()));
}

bool SC_NodifyClientConnectOk::_DoEvent() {
    Log("OK >>> Server Respone Connect Ok Notify.");
    if (const auto center = EventCenter::Self) {
        center->SetNetOk(true);
        int32_t id = 0;
        if (get("ID", id)) center->mNetID = id;
    }
    Log("Finish OK > Connect succeed.");
    Log(std::string(67, '*'));
    return true;
}

// --- Those who wait

void ResponsionFactory::_OnWaitEvent(const EventPtr& evt) {
    const auto request = std::dynamic_pointer_cast<tServerEvent>(evt);
    std::string mistake;
    // try_emplace leaves an existing entry alone: the same request may be entered twice, but
    // another one under its id is refused. The list shares ownership, so a listed request stays
    // alive.
    if (!request) {
        mistake = "Wait event is not SeverEvent >";
    } else if (request->mID == 0) {
        mistake = "Server event not set event ID >";
    } else if (mWaitEventList.try_emplace(request->mID, request).first->second != request) {
        mistake = "Always exist wait server event >";
    }
    if (!mistake.empty()) Refuse(mistake + evt->GetEventName());
}

// Does not return: the mistake is logged and then thrown.
void ResponsionFactory::Refuse(const std::string& mistake) {
    LOG::logError(mistake);
    throw std::runtime_error(mistake);
}

// The entry goes even if the request has finished, so a second answer with that id finds nothing.
// The log is passed in because one caller warns through the answer and the other only on demand.
std::shared_ptr<tServerEvent> ResponsionFactory::Take(uint64_t eventID,
                                                      const std::function<void(const char*)>& log) {
    const auto entry = mWaitEventList.find(eventID);
    if (entry == mWaitEventList.end()) {
        log("Warn: not find wait server event");
        return nullptr;
    }
    const std::shared_ptr<tServerEvent> request = entry->second;
    mWaitEventList.erase(entry);
    if (!request->GetFinished()) return request;
    request->Log("Warn : Always finished when get responsion");
    return nullptr;
}

void ResponsionFactory::_OnEvent(tEvent& answer) {
    const auto* responsion = dynamic_cast<const ResponsionEvent*>(&answer);
    if (!responsion) {
        LOG::logError("Not is resposion event > " + answer.GetEventName());
        return;
    }
    const auto request = Take(responsion->mID, [&](const char* text) { answer.Log(text); });
    if (!request) return;
    // They differ when a request took a new id while it was still listed under the old one.
    if (request->mID != responsion->mID) {
        Refuse("Wait event id not is same in wait list >" + request->GetEventName());
    }
    request->_OnEvent(answer);
}

// The caller gets the request and has to hand it the answer itself, as ReceiveAnswers does.
std::shared_ptr<tServerEvent> ResponsionFactory::FindWaitRespEvent(uint64_t eventID, bool bWarn) {
    const auto request = Take(eventID, [bWarn](const char* text) {
        if (bWarn) LOG::log(text);
    });
    if (!request) return nullptr;
    // Compared before Answered runs, so that nothing it does to the request can sway the check.
    const bool isSame = request->mID == eventID;
    request->Answered();
    if (!isSame) {
        Refuse(engine::Format("{0} Wait event id not is same in wait list >{1}", eventID,
                              request->GetEventName()));
    }
    return request;
}

void ReceiveAnswers() {
    struct Receiver final : TarnGame::IAnswerReceiver {
        void OnAnswer(uint16_t serial, Velder::ByteBuffer& answer) override {
            // Looked up for each answer, so that a replaced global centre is used at once.
            const auto center = EventCenter::Self;
            const auto request =
                center ? center->GetResponseEventFactory()->FindWaitRespEvent(serial) : nullptr;
            if (request) request->OnResponseMsg(answer);
        }
    };
    // Static, because the pointer stored in current must stay valid after this function returns.
    static Receiver receiver;
    TarnGame::IAnswerReceiver::current = &receiver;
}
