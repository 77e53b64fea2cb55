#pragma once
// Requests that the scripts make up: a script names the ids of question and answer and gives the question as
// a table; the answer comes back as a table, or the other function is called when none has come in time.

#include <deque>
#include <vector>

#include "engine/script/handles.h"
#include "messages/events/request_events.h"

class LuaRequestEvent;

// One for each kind of request, registered under a name of its own.
class LuaRequestFactory : public BaseFactory {
  public:
    using Value = engine::script::Value;

    LuaRequestFactory(int requestMsgID, int respMsgID, Value callBackLua, Value respFun, Value overTimeFun,
                      float waitTime);

    static void StartRequest(int requestMsgID, int respMsgID, const Value& callBackLua, const Value& respFun,
                             const Value& overTimeFun, float waitTime, const Value& requestMsg);
    // Without a body. The first call for an id decides who is called for all of them.
    static void StartRequestByNullMsg(int requestMsgID, int respMsgID, const Value& callBackLua,
                                      const Value& respFun, const Value& overTimeFun, float waitTime);
    // Not sent yet: the script calls its Request.
    static EventPtr Start(int requestMsgID, int respMsgID, const Value& callBackLua, const Value& respFun,
                          const Value& overTimeFun, float waitTime);
    static std::string FindMsgProtoType(int msgID, bool bRev);

    EventPtr NewEvent() override;
    std::string EncodeMsg(const Value& msg) const;
    Value Decode(Velder::ByteBuffer& buf) const;
    void RunRespLua(const Value& msgLua, const LuaRequestEvent& requestEvt) const;
    void OnRequsetOverTime(const LuaRequestEvent& requestEvt) const;

    Value mCalBackLua;  // the first argument of both functions
    std::string mReqestProtoType, mRespProtoType;
    Value mResponseFun, mOverTimeFun;
    float mOverTimeSecond;
    int mRequestMsgID, mRespMsgID;
};

class LuaRequestEvent : public tServerEvent {
  public:
    bool Request(const engine::script::Value& requestData);  // always false
    void OnResponseMsg(Velder::ByteBuffer& msgData) override;
    void _OnTimeOver() override;
    void _Send() override {}  // Request does it
    void AlloctRespID() override;
    void ReleaseRespID() override;
    void Answered() override;

    engine::script::Value mRequestMsgData;

  private:
    std::shared_ptr<LuaRequestFactory> Factory() const;

    static inline std::vector<uint64_t> msFreeIDList;  // used again, the last one first
    // Given up: their answers may still come, so these are used again only when there are no others.
    static inline std::deque<uint64_t> lateIDs_;
    static inline uint64_t mLastID = 0;
};
