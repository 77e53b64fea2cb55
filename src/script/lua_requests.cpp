#include "script/lua_requests.h"

#include "core/log.h"
#include "messages/byte_buffer.h"
#include "messages/events/event_center.h"
#include "net/socket_client.h"
#include "script/lua_manager.h"

using engine::script::Function;

namespace {

constexpr std::string_view msFindMsgProtoLuaType = "PB_FindMsgProtoType";
constexpr std::string_view msProtoEncodeMsg = "protobuf.encode";
constexpr std::string_view msProtoDecodeMsg = "protobuf.decode";
constexpr std::string_view msDefaultRequestName = "CS_Request_";

// The scripts' function of that name; an error tells who misses it.
Function Find(std::string_view name) {
    auto* host = TarnGame::LuaManager::IsInstanceExist() ? TarnGame::LuaManager::Instance() : nullptr;
    Function function = host ? host->CacheFunction(name) : Function();
    if (!function) LOG::logError(engine::Format("Proto find lua function no find {0}", name));
    return function;
}

template <class Call>
void Guard(std::string_view failure, Call call) {
    try {
        call();
    } catch (const std::exception& error) {
        LOG::logError(engine::Format("{0}{1}", failure, error.what()));
    }
}

std::shared_ptr<LuaRequestEvent> NewRequest(const std::string& name,
                                            const std::function<FactoryPtr()>& makeFactory) {
    const auto center = EventCenter::Self;
    if (!center) return nullptr;
    FactoryPtr factory = center->GetEventFactory(StaticDefine::StringID(name));
    if (!factory) {
        factory = makeFactory();
        center->RegisterEvent(name, factory);
    }
    const EventPtr evt = factory->NewEvent();
    if (!evt) return nullptr;  // a script's own factory stands under that name
    evt->SetEventFactory(factory);
    return std::dynamic_pointer_cast<LuaRequestEvent>(evt);
}

// Distinct for each table, which its factory holds from then on. The text of a table is the scripts' to
// choose.
std::string NameOf(int requestMsgID, const engine::script::Value& callBackLua) {
    const auto table = reinterpret_cast<uintptr_t>(callBackLua.Identity());
    return engine::Format("{0}{1}_{2}", msDefaultRequestName, requestMsgID,
                          table ? std::to_string(table) : callBackLua.Text());
}

}  // namespace

// --- Kinds of requests

LuaRequestFactory::LuaRequestFactory(int requestMsgID, int respMsgID, Value callBackLua, Value respFun,
                                     Value overTimeFun, float waitTime)
    : mCalBackLua(std::move(callBackLua)),
      mReqestProtoType(FindMsgProtoType(requestMsgID, false)),
      mRespProtoType(FindMsgProtoType(respMsgID, true)),
      mResponseFun(std::move(respFun)),
      mOverTimeFun(std::move(overTimeFun)),
      mOverTimeSecond(waitTime),
      mRequestMsgID(requestMsgID),
      mRespMsgID(respMsgID) {}

EventPtr LuaRequestFactory::Start(int requestMsgID, int respMsgID, const Value& callBackLua,
                                  const Value& respFun, const Value& overTimeFun, float waitTime) {
    return NewRequest(NameOf(requestMsgID, callBackLua), [&] {
        return std::make_shared<LuaRequestFactory>(requestMsgID, respMsgID, callBackLua, respFun, overTimeFun,
                                                   waitTime);
    });
}

void LuaRequestFactory::StartRequest(int requestMsgID, int respMsgID, const Value& callBackLua,
                                     const Value& respFun, const Value& overTimeFun, float waitTime,
                                     const Value& requestMsg) {
    const auto request = std::dynamic_pointer_cast<LuaRequestEvent>(
        Start(requestMsgID, respMsgID, callBackLua, respFun, overTimeFun, waitTime));
    if (request) request->Request(requestMsg);
}

void LuaRequestFactory::StartRequestByNullMsg(int requestMsgID, int respMsgID, const Value& callBackLua,
                                              const Value& respFun, const Value& overTimeFun,
                                              float waitTime) {
    const auto request = NewRequest(engine::Format("{0}{1}", msDefaultRequestName, requestMsgID), [&] {
        return std::make_shared<LuaRequestFactory>(requestMsgID, respMsgID, callBackLua, respFun, overTimeFun,
                                                   waitTime);
    });
    if (request) request->Request({});
}

std::string LuaRequestFactory::FindMsgProtoType(int msgID, bool bRev) {
    try {
        const Function find = Find(msFindMsgProtoLuaType);
        return find ? find.Call<std::string>(msgID, bRev) : std::string();
    } catch (const std::exception& error) {
        LOG::logError(engine::Format("Find msg {0} error {1}", msgID, error.what()));
        return {};
    }
}

EventPtr LuaRequestFactory::NewEvent() {
    return std::make_shared<LuaRequestEvent>();
}

std::string LuaRequestFactory::EncodeMsg(const Value& msg) const {
    std::string bytes;
    Guard("Run lua proto encode fail >", [&] {
        if (const Function encode = Find(msProtoEncodeMsg)) {
            bytes = encode.Call<std::string>(mReqestProtoType, msg);
        }
    });
    return bytes;
}

engine::script::Value LuaRequestFactory::Decode(Velder::ByteBuffer& buf) const {
    Value message;
    Guard("Run lua proto decode fail >", [&] {
        if (const Function decode = Find(msProtoDecodeMsg)) {
            message = decode.Call<Value>(mRespProtoType, buf.ReadRawBuffer());
        }
    });
    return message;
}

void LuaRequestFactory::RunRespLua(const Value& msgLua, const LuaRequestEvent& requestEvt) const {
    const Function respond = mResponseFun.As<Function>();
    if (!respond) return;
    Guard("Run lua response fail >", [&] { respond.Call(mCalBackLua, msgLua, requestEvt.mRequestMsgData); });
}

void LuaRequestFactory::OnRequsetOverTime(const LuaRequestEvent& requestEvt) const {
    const Function tell = mOverTimeFun.As<Function>();
    if (!tell) return;
    Guard("Run lua request over time fail >", [&] { tell.Call(mCalBackLua, requestEvt.mRequestMsgData); });
}

// --- One request

std::shared_ptr<LuaRequestFactory> LuaRequestEvent::Factory() const {
    return std::dynamic_pointer_cast<LuaRequestFactory>(GetEventFactory());
}

bool LuaRequestEvent::Request(const engine::script::Value& requestData) {
    constexpr size_t mostBytes = UINT16_MAX - 6;
    mRequestMsgData = requestData;
    const auto factory = Factory();
    if (!factory) return false;
    WaitTime(factory->mOverTimeSecond);
    try {
        DoEvent();
    } catch (const std::exception&) {  // told already: there is no id left
        return false;
    }
    const std::string payload = requestData.IsNil() ? std::string() : factory->EncodeMsg(requestData);
    auto* client = TarnGame::SocketClient::Self;
    if (payload.size() > mostBytes || !client) {
        LOG::logError(
            engine::Format("Request {0} of {1} bytes can't be sent", factory->mRequestMsgID, payload.size()));
        return false;
    }
    const auto buffer = Velder::ByteBuffer::GetOrNew();
    buffer->WriteRequestMsg(static_cast<uint16_t>(factory->mRequestMsgID), payload, mID);
    client->SendRawMessage(buffer);
    return false;
}

void LuaRequestEvent::OnResponseMsg(Velder::ByteBuffer& msgData) {
    StopWaitTime();
    if (const auto factory = Factory()) factory->RunRespLua(factory->Decode(msgData), *this);
}

void LuaRequestEvent::_OnTimeOver() {
    if (const auto factory = Factory()) factory->OnRequsetOverTime(*this);
}

void LuaRequestEvent::AlloctRespID() {
    constexpr uint64_t greatest = UINT16_MAX;
    ReleaseRespID();
    if (!msFreeIDList.empty()) {
        mID = msFreeIDList.back();
        msFreeIDList.pop_back();
    } else if (mLastID < greatest) {
        mID = ++mLastID;
    } else if (!lateIDs_.empty()) {
        mID = lateIDs_.front();
        lateIDs_.pop_front();
    } else {
        LOG::logError("Alloct event id out 65535");
    }
}

void LuaRequestEvent::ReleaseRespID() {
    if (mID != 0) lateIDs_.push_back(std::exchange(mID, 0));
}

void LuaRequestEvent::Answered() {
    if (mID != 0) msFreeIDList.push_back(std::exchange(mID, 0));
}
