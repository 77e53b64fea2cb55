#include "engine/script/binder.h"
#include "messages/byte_buffer.h"
#include "messages/events/event_center.h"
#include "messages/events/event_factory.h"
#include "messages/events/tcp_client_net.h"
#include "messages/net.h"
#include "messages/records/bind_data.h"
#include "messages/records/nice_table.h"
#include "script/lua_events.h"
#include "script/lua_requests.h"

using engine::script::Binder;
using engine::script::Function;
using engine::script::Overload;
using engine::script::Table;
using engine::script::Value;

namespace {

// Parameters are given by name or by position.
Data GetParameter(const tEvent& evt, const Data& key) {
    const auto* name = key.Get<std::string>();
    return name ? evt.get(std::string_view(*name)) : evt.get(key.Int());
}

void SetParameter(tEvent& evt, const Data& key, const Data& value) {
    const auto* name = key.Get<std::string>();
    name ? evt.set(std::string_view(*name), value) : evt.set(key.Int(), value);
}

std::shared_ptr<EventCenter> CenterOf(EventCenter* center) {
    return center ? center->shared_from_this() : nullptr;
}

template <class T>
const std::shared_ptr<T>& Needed(const std::shared_ptr<T>& object, const char* kind) {
    if (!object) throw std::invalid_argument(engine::Format("{0} is needed", kind));
    return object;
}

void BindParameters(Binder& binder) {
    binder.Class<tEvent>("tEvent")
        .Method("getData", &tEvent::getData)
        .Method("getData", &tEvent::getBuffer)
        .Method("setData", &tEvent::setData)
        .Method("get", &GetParameter)
        .Method("getObject", &GetParameter)
        .Method("Item", &GetParameter)
        .Method("set", &SetParameter)
        .Method("SetItem", &SetParameter)
        .Method("getInt", [](const tEvent& evt, std::string_view key) { return evt.get(key).Int(); })
        .Method("getFloat", [](const tEvent& evt, std::string_view key) { return evt.get(key).Float(); })
        .Method("getString", [](const tEvent& evt, std::string_view key) { return evt.get(key).ToString(); })
        .Method("getBool", [](const tEvent& evt, std::string_view key) { return evt.get(key).Bool(); })
        .Method("getTable", &tEvent::getTable)
        .Method("getNice", &tEvent::getNice)
        .Method("serialize", &tEvent::serialize)
        .Method("restore", &tEvent::restore)
        .Method("InitData", &tEvent::InitData)
        .Method("_dump", &tEvent::_dump);
}

void BindEvent(Binder& binder) {
    binder.Class<tEvent>("tEvent")
        .Base<DataObject>()
        .Method("Begin", &tEvent::Begin)
        .Method("DoEvent", &tEvent::DoEvent)
        .Method("OnEvent", &tEvent::OnEvent)
        .Method("Finish", &tEvent::Finish)
        .Method("GetFinished", &tEvent::GetFinished)
        .Method("SetFinished", &tEvent::SetFinished)
        .Method("WaitTime", &tEvent::WaitTime)
        .Method("StopWaitTime", &tEvent::StopWaitTime)
        .Method("StartUpdate", &tEvent::StartUpdate)
        .Method("StopUpdate", &tEvent::StopUpdate)
        .Method("Send", &tEvent::Send, 0)
        .Method("Start", &tEvent::Start)
        .Method("Wait", &tEvent::Wait)
        .Method("CancelWait", &tEvent::CancelWait)
        .Method("Cast", &tEvent::Cast)
        .Method("GetEventName", &tEvent::GetEventName)
        .Method("GetEventInfo", &tEvent::GetEventInfo)
        .Method("GetEventFactory", &tEvent::GetEventFactory)
        .Method("SetEventFactory", &tEvent::SetEventFactory)
        .Method("GetEventCenter", [](const tEvent& evt) { return CenterOf(evt.GetEventCenter()); })
        .Method("StartEvent", [](tEvent&, std::string_view name) { return EventCenter::Start(name); })
        .Method("DoOverTime", &tEvent::DoOverTime)
        .Method("Response", &tEvent::Response)
        .Method("SetResponseCallEvent", &tEvent::SetResponseCallEvent)
        .Method("CallBack", &tEvent::CallBack)
        .Method("Free", &tEvent::Free)
        .Method("Dump", &tEvent::Dump)
        .Method("needLowUpdate", &tEvent::needLowUpdate)
        .Method("Log", &tEvent::Log)
        .Field("mWaitTimeFlag", &tEvent::mWaitTimeFlag)
        .Field("mUpdateFlag", &tEvent::mUpdateFlag)
        .Field("mbFree", &tEvent::mbFree);
    BindParameters(binder);
    binder.Class<CEvent>("CEvent")
        .Base<tEvent>()
        .Factory([] { return std::make_shared<CEvent>(); })
        .Property("mData", &CEvent::getData, &CEvent::setData)
        .Method("Update", &CEvent::Update)
        .Method("_DoEvent", &CEvent::_DoEvent)
        .Method("_OnEvent", &CEvent::_OnEvent)
        .Method("_OnBegin", &CEvent::_OnBegin)
        .Method("_OnFinish", &CEvent::_OnFinish)
        .Method("_OnTimeOver", &CEvent::_OnTimeOver)
        .Method("_NodifyEventFinish", &CEvent::_NodifyEventFinish)
        .Method("OnSendFail",
                [](CEvent& evt, int result) { evt.OnSendFail(static_cast<SEND_RESULT>(result)); })
        .Method("_SaveDataType", &CEvent::_SaveDataType)
        .Method("_RestoreDataType", &CEvent::_RestoreDataType);
    binder.Class<DefaultNetEvent>("DefaultNetEvent")
        .Base<CEvent>()
        .Field("mSendData", &DefaultNetEvent::mSendData);
}

// The object's function of that name, which gets the object and the parameter.
std::function<Value()> CallOf(const Table& object, std::string_view name, const Value& param) {
    const auto function = object.Get<Function>(name);
    if (!function) return nullptr;
    return [=] { return function.Call<Value>(object, param); };
}

void BindLaterCalls(Binder& binder) {
    binder.Class<EventCenter>("EventCenter")
        .StaticMethod("WaitAction",
                      [](const Function& action, float seconds) {
                          return EventCenter::WaitAction([action] { action.Call(); }, seconds);
                      })
        .StaticMethod("WaitAction",
                      [](const Table& object, std::string_view name, const Value& param, float seconds) {
                          const auto call = CallOf(object, name, param);
                          return call ? EventCenter::WaitAction([call] { call(); }, seconds) : nullptr;
                      })
        .StaticMethod("WaitUpdate",
                      [](const Function& action, float seconds) {
                          return EventCenter::WaitUpdate([action] { return action.Call<bool>(); }, seconds);
                      })
        .StaticMethod(
            "WaitUpdate",
            [](const Table& object, std::string_view name, const Value& param, float seconds) -> EventPtr {
                const auto call = CallOf(object, name, param);
                if (call) return EventCenter::WaitUpdate([call] { return call().As<bool>(); }, seconds);
                LOG::logError(engine::Format("Not find fun >{0}", name));
                return nullptr;
            });
}

void BindCenter(Binder& binder) {
    BindLaterCalls(binder);
    binder.Class<tLog>("tLog").Method("Log", &tLog::Log);
    binder.Class<BaseNetTool>("tNetTool")
        .Method("IsOk", &BaseNetTool::IsOk)
        .Method("Close", &BaseNetTool::Close)
        .Method("ReConnect", &BaseNetTool::ReConnect)
        .Method("GetIP", &BaseNetTool::GetIP)
        .Method("GetPort", &BaseNetTool::GetPort);
    binder.Class<EventCenter>("EventCenter")
        .StaticProperty("Self", [] { return EventCenter::Self; })
        .StaticMethod("Start", &EventCenter::Start)
        .StaticMethod("StaticRegister",
                      [](std::string_view name, const FactoryPtr& factory) {
                          EventCenter::StaticRegister(name, Needed(factory, "a factory"));
                      })
        .StaticMethod(
            "Log", [](int level, std::string_view text) { LOG::Write(static_cast<LOG_LEVEL>(level), text); })
        .StaticMethod("CastMsg", [](tEvent& msg) { msg.Cast(); })
        .StaticMethod("LogError", &LOG::logError)
        .StaticField("mWaitEventList", &EventCenter::mWaitEventList)
        .StaticField("mWaitEventMapList", &EventCenter::mWaitEventMapList)
        .Field("mFactoryMap", &EventCenter::mFactoryMap)
        .Property("mNetTool", &EventCenter::NetTool)
        .Method("StartEvent", Overload<std::string_view, bool>(&EventCenter::StartEvent), true)
        .Method("StartEvent", Overload<int32_t, bool>(&EventCenter::StartEvent))
        .Method("StartDefaultEvent", &EventCenter::StartDefaultEvent)
        .Method("RegisterEvent",
                [](EventCenter& center, std::string_view name, const FactoryPtr& factory) {
                    center.RegisterEvent(name, Needed(factory, "a factory"));
                })
        .Method("RemoveRegisterEvent", Overload<std::string_view>(&EventCenter::RemoveRegisterEvent))
        .Method("RemoveRegisterEvent", Overload<int32_t>(&EventCenter::RemoveRegisterEvent))
        .Method("GetEventFactory", &EventCenter::GetEventFactory)
        .Method("GetResponseEventFactory",
                [](const EventCenter& center) { return FactoryPtr(center.GetResponseEventFactory()); })
        .Method("SendEvent", &EventCenter::SendEvent)
        .Method("OnSendEvent", &EventCenter::OnSendEvent)
        .Method("OnReceiveEvent", &EventCenter::OnReceiveEvent)
        .Method("SetNetTool", &EventCenter::SetNetTool)
        .Method("SetLog", &EventCenter::SetLog)
        .Method("GetLog", &EventCenter::GetLog)
        // All factories of the given one's class.
        .Method("ClearFactory",
                [](EventCenter& center, const tEventFactory& like) { center.ClearFactory(typeid(like)); })
        .Method("SerializeMsg", &EventCenter::SerializeMsg)
        .Method("SerializeEvent", &EventCenter::SerializeEvent)
        .Method("RestoreMsg", &EventCenter::RestoreMsg)
        .Method("RestoreEvent", &EventCenter::RestoreEvent)
        .Method("UpdateNetMsgIndex", &EventCenter::UpdateNetMsgIndex)
        .Method("Process", &EventCenter::Process)
        .Method("OnEventWaitTime",
                [](EventCenter& center, const EventPtr& evt, float seconds) {
                    center.OnEventWaitTime(Needed(evt, "an event"), seconds);
                })
        .Method("StartUpdate",
                [](EventCenter& center, const EventPtr& evt) { center.StartUpdate(Needed(evt, "an event")); })
        .Method("StopWaitTimeEvent", [](EventCenter&, tEvent& evt) { evt.StopWaitTime(); })
        .Method("StopUpdateEvent", [](EventCenter&, tEvent& evt) { evt.StopUpdate(); })
        .Method("InitClearAllEvent", &EventCenter::RemoveAllEvent)
        .Method("AlloctEventID", &EventCenter::AlloctEventID)
        .Method("Log", &EventCenter::Log)
        .Method("SetNetID", [](EventCenter& center, int32_t netID) { center.mNetID = netID; })
        .Method("SetNetOk", &EventCenter::SetNetOk)
        .Method("RemoveAllEvent", &EventCenter::RemoveAllEvent)
        .Method("InitNet", &EventCenter::InitNet)
        .Method("InitReadyNet", &EventCenter::InitReadyNet)
        .Field("mNetID", &EventCenter::mNetID);
}

void BindNet(Binder& binder) {
    binder.Class<Net>("Net")
        .StaticMethod("Init", &Net::Init)
        .StaticMethod("Register", &Net::Register)
        .StaticMethod("StartEvent", &Net::StartEvent)
        .StaticMethod("Start", &Net::Start)
        .StaticMethod("StartConnect", &Net::StartConnect)
        .StaticMethod("Stop", &Net::Stop)
        .StaticMethod("StartWaitEffect", &Net::StartWaitEffect)
        .StaticMethod("StopWaitEffect", &Net::StopWaitEffect)
        .StaticMethod("ParseIp", [](uint64_t ipAddr) {
            std::string ip;
            int port = 0;
            const bool isUsable = Net::ParseIp(ipAddr, ip, port);
            return std::tuple(isUsable, ip, port);
        });
    binder.Class<COMMON_DEF::CommonDef>("COMMON_DEF.CommonDef")
        .StaticField("Descriptor", &COMMON_DEF::CommonDef::Descriptor);
}

void BindRequests(Binder& binder) {
    binder.Class<tServerEvent>("tServerEvent")
        .Base<DefaultNetEvent>()
        .Method("GetEventID", &tServerEvent::GetEventID)
        .Method("AlloctRespID", &tServerEvent::AlloctRespID)
        .Method("ReleaseRespID", &tServerEvent::ReleaseRespID)
        .Method("RemoveFromWaitList", &tServerEvent::RemoveFromWaitList)
        .Method("_Send", &tServerEvent::_Send)
        .Method("_OnResp", &tServerEvent::_OnResp)
        .Field("mID", &tServerEvent::mID);
    binder.Class<tNetEvent>("tNetEvent")
        .Base<tServerEvent>()
        .Setter("mOnResponseCallBack", [](tNetEvent& request, const Function& callBack) {
            request.mOnResponseCallBack = nullptr;
            if (!callBack) return;
            request.mOnResponseCallBack = [callBack](tEvent& answer, tNetEvent& asked) {
                callBack.Call(answer.shared_from_this(), asked.shared_from_this());
            };
        });
    binder.Class<tClientEvent>("tClientEvent")
        .Base<DefaultNetEvent>()
        .Method("GetRespEvent", [](tClientEvent& evt) { return EventPtr(evt.GetRespEvent()); })
        .Method("_SendResponse", &tClientEvent::_SendResponse)
        .Method("SetRespData", &tClientEvent::SetRespData)
        .Field("mID", &tClientEvent::mID);
}

void BindLuaRequests(Binder& binder) {
    constexpr float patience = 10;
    using T = LuaRequestFactory;
    binder.Class<LuaRequestEvent>("LuaRequestEvent")
        .Base<tServerEvent>()
        .Factory([] { return std::make_shared<LuaRequestEvent>(); })
        .Method("Request", &LuaRequestEvent::Request)
        .Method("OnResponseMsg", &LuaRequestEvent::OnResponseMsg)
        .Method("_OnTimeOver", &LuaRequestEvent::_OnTimeOver)
        .Field("mRequestMsgData", &LuaRequestEvent::mRequestMsgData);
    binder.Class<T>("LuaRequestFactory")
        .Base<tEventFactory>()
        .Factory(
            [](int requestMsgID, int respMsgID, const Value& callBackLua, const Value& respFun,
               const Value& overTimeFun, float waitTime) {
                return std::make_shared<T>(requestMsgID, respMsgID, callBackLua, respFun, overTimeFun,
                                           waitTime);
            },
            patience)
        .StaticMethod("Start", &T::Start, patience)
        .StaticMethod("StartRequest", &T::StartRequest)
        .StaticMethod("StartRequestByNullMsg", &T::StartRequestByNullMsg)
        .StaticMethod("FindMsgProtoType", &T::FindMsgProtoType)
        .Method("EncodeMsg", &T::EncodeMsg)
        .Method("Decode", &T::Decode)
        .Method("RunRespLua", &T::RunRespLua)
        .Method("OnRequsetOverTime", &T::OnRequsetOverTime)
        .Field("mCalBackLua", &T::mCalBackLua)
        .Field("mReqestProtoType", &T::mReqestProtoType)
        .Field("mRespProtoType", &T::mRespProtoType)
        .Field("mResponseFun", &T::mResponseFun)
        .Field("mOverTimeFun", &T::mOverTimeFun)
        .Field("mOverTimeSecond", &T::mOverTimeSecond)
        .Field("mRequestMsgID", &T::mRequestMsgID)
        .Field("mRespMsgID", &T::mRespMsgID);
}

template <class T, class Base>
engine::script::ClassBuilder<T> BindLuaEvent(Binder& binder, std::string_view name) {
    return binder.Class<T>(name)
        .template Base<Base>()
        .Factory([] { return std::make_shared<T>(); })
        .Method("_DoEvent", &T::_DoEvent)
        .Method("_OnEvent", [](T& evt, tEvent& other) { return evt._OnEvent(other); })
        .Method("_OnFinish", [](T& evt) { return evt._OnFinish(); })
        .Method("_OnTimeOver", [](T& evt) { evt._OnTimeOver(); })
        .Method("Update", [](T& evt, float secondTime) { return evt.Update(secondTime); });
}

void BindLuaEvents(Binder& binder) {
    BindLuaEvent<LuaEvent, CEvent>(binder, "LuaEvent");
    BindLuaEvent<LuaResponseEvent, tClientEvent>(binder, "LuaResponseEvent");
    BindLuaEvent<LuaServerEvent, tNetEvent>(binder, "LuaServerEvent");
}

void BindFactories(Binder& binder) {
    binder.Class<tEventFactory>("tEventFactory")
        .Base<DataObject>()
        .Method("GetEventName", &tEventFactory::GetEventName)
        .Method("GetNameIndex", &tEventFactory::GetNameIndex)
        .Method("GetEventCenter",
                [](const tEventFactory& factory) { return CenterOf(factory.GetEventCenter()); })
        .Method("GetNextLogic", &tEventFactory::GetNextLogic)
        .Method("GetTargetFlag", &tEventFactory::GetTargetFlag)
        .Method("NeedEncrypt", &tEventFactory::NeedEncrypt)
        .Method("NeedLog", &tEventFactory::NeedLog)
        .Method("SetEventName", &tEventFactory::SetEventName)
        .Method("Init", &tEventFactory::Init)
        .Method("Destroy", &tEventFactory::Destroy)
        .Method("SetEventCenter", &tEventFactory::SetEventCenter)
        .Method("NewEvent", &tEventFactory::NewEvent)
        .Method("FreeEvent", &tEventFactory::FreeEvent)
        .Property("mNameIndex", &tEventFactory::GetNameIndex)
        .Field("mID", &tEventFactory::mID)
        .Field("mTargetFlag", &tEventFactory::mTargetFlag)
        .Field("mbEncrypt", &tEventFactory::mbEncrypt);
    binder.Class<ResponsionFactory>("ResponsionFactory")
        .Base<tEventFactory>()
        .Method("_OnEvent", &ResponsionFactory::_OnEvent)
        .Method("_OnWaitEvent", &ResponsionFactory::_OnWaitEvent)
        .Method("_RemoveWaitEvent", &ResponsionFactory::_RemoveWaitEvent);
    using T = LuaEventFactory;
    binder.Class<T>("LuaEventFactory")
        .Base<tEventFactory>()
        .Factory([](const Table& luaEvent) { return std::make_shared<T>(luaEvent); })
        .Field("mLuaEvent", &T::mLuaEvent)
        .Field("mDoFun", &T::mDoFun)
        .Field("mOnRespFun", &T::mOnRespFun)
        .Field("mOverTimeFun", &T::mOverTimeFun)
        .Field("mResponseFun", &T::mResponseFun)
        .Field("mOnFinishFun", &T::mOnFinishFun)
        .Field("mUpdateFun", &T::mUpdateFun)
        .Field("mOnEventFun", &T::mOnEventFun);
    binder.Class<LuaWindowEventFactory>("LuaWindowEventFactory")
        .Base<LuaEventFactory>()
        .Factory([](const Table& win) { return std::make_shared<LuaWindowEventFactory>(win); });
    binder.Class<LuaButtonEventFactory>("LuaButtonEventFactory")
        .Base<LuaWindowEventFactory>()
        .Factory([](const Table& luaWin, const Function& luaFun) {
            return std::make_shared<LuaButtonEventFactory>(luaWin, luaFun);
        });
}

}  // namespace

void BindEvents(Binder& binder) {
    BindEvent(binder);
    BindCenter(binder);
    BindNet(binder);
    BindRequests(binder);
    BindFactories(binder);
    BindLuaRequests(binder);
    BindLuaEvents(binder);
}
