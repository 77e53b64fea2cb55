#include "net/bind_events.h"

#include "engine/script/binder.h"
#include "net/events/event_center.h"
#include "net/events/event_factory.h"
#include "net/net.h"
#include "net/records/bind_data.h"
#include "script/lua_events.h"
#include "script/lua_requests.h"

using engine::script::Binder;
using engine::script::Function;
using engine::script::Value;

namespace {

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
        .Method("Log", &tEvent::Log)
        .Method("getData", &tEvent::getData)
        .Method("setData", &tEvent::setData)
        .Method("get", [](const tEvent& evt, std::string_view key) { return Data(evt.get(key)); })
        .Method("set", [](tEvent& evt, std::string_view key, const Data& value) { evt.set(key, value); })
        .Method("InitData", &tEvent::InitData);
    binder.Class<CEvent>("CEvent").Base<tEvent>().Factory([] { return std::make_shared<CEvent>(); });
}

void BindCenter(Binder& binder) {
    binder.Class<EventCenter>("EventCenter")
        .StaticProperty("Self", [] { return EventCenter::Self; })
        .StaticMethod("Start", &EventCenter::Start)
        .StaticMethod("StaticRegister", &EventCenter::StaticRegister)
        .StaticMethod("WaitAction",
                      [](const Function& action, float seconds) {
                          return EventCenter::WaitAction([action] { action.Call(); }, seconds);
                      })
        .StaticMethod("WaitUpdate",
                      [](const Function& action, float seconds) {
                          return EventCenter::WaitUpdate([action] { return action.Call<bool>(); }, seconds);
                      })
        .Method("StartDefaultEvent", &EventCenter::StartDefaultEvent)
        .Method("RemoveRegisterEvent", &EventCenter::RemoveRegisterEvent)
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
    constexpr float patience = 10;
    using T = LuaRequestFactory;
    binder.Class<LuaRequestEvent>("LuaRequestEvent")
        .Base<CEvent>()
        .Method("Request", &LuaRequestEvent::Request)
        .Field("mRequestMsgData", &LuaRequestEvent::mRequestMsgData);
    binder.Class<T>("LuaRequestFactory")
        .StaticMethod("Start", &T::Start, patience)
        .StaticMethod("StartRequest", &T::StartRequest)
        .StaticMethod("StartRequestByNullMsg", &T::StartRequestByNullMsg)
        .StaticMethod("FindMsgProtoType", &T::FindMsgProtoType);
}

void BindFactories(Binder& binder) {
    using engine::script::Table;
    binder.Class<tEventFactory>("tEventFactory")
        .Base<DataObject>()
        .Method("GetEventName", &tEventFactory::GetEventName)
        .Method("GetNameIndex", &tEventFactory::GetNameIndex)
        .Method("FreeEvent", &tEventFactory::FreeEvent);
    binder.Class<LuaEventFactory>("LuaEventFactory").Base<tEventFactory>().Factory([](const Table& luaEvent) {
        return std::make_shared<LuaEventFactory>(luaEvent);
    });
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
}
