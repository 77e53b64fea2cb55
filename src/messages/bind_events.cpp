/*
 * Registers the events, their centre, the network class, the scripts' requests and the event
 * factories with the script binder. Each group describes a base class before the classes that name
 * it as their base. Where a C++ signature doesn't suit scripts, a lambda stands between: it turns
 * bare pointers into shared ones, numbers into enumerations and output parameters into several
 * results. Some classes are described in several steps under the same name, which add to one
 * another. Nothing is kept here apart from the script functions that the waiting events and
 * requests capture.
 */
#include "engine/script/binder.h"
#include "messages/byte_buffer.h"
#include "messages/events/event_center.h"
#include "messages/events/event_factory.h"
#include "messages/events/request_events.h"
#include "messages/events/tcp_client_net.h"
#include "messages/net.h"
#include "messages/records/bind_data.h"
#include "messages/records/nice_table.h"

using engine::script::Binder;
using engine::script::Function;
using engine::script::Overload;
using engine::script::Table;
using engine::script::Value;

namespace {

// Parameters are given by name or by position.
Data GetParameter(const tEvent& evt, const Data& key) {
    // Only a text counts as a name. Any other key is turned into a number by Int() and taken as a
    // position.
    const auto* name = key.Get<std::string>();
    return name ? evt.get(std::string_view(*name)) : evt.get(key.Int());
}

void SetParameter(tEvent& evt, const Data& key, const Data& value) {
    const auto* name = key.Get<std::string>();
    // The same choice as in GetParameter, so a value is found again under the key with which it
    // was set.
    name ? evt.set(std::string_view(*name), value) : evt.set(key.Int(), value);
}

std::shared_ptr<EventCenter> CenterOf(EventCenter* center) {
    // The result shares ownership with the centre's present owners, so a script can hold on to it.
    // This requires that a shared pointer already owns the centre, as shared_from_this throws
    // otherwise. Null stays null.
    return center ? center->shared_from_this() : nullptr;
}

void BindParameters(Binder& binder) {
    // Adds to the class that BindEvent has begun. get, getObject and Item are three names for one
    // function, and so are set and SetItem for another. They take a name or a position, while
    // getInt, getFloat, getString and getBool take a name only and convert the value.
    binder.Class<tEvent>("tEvent")
        .Methods<&tEvent::getData>()
        .Method("getData", &tEvent::getBuffer)
        .Methods<&tEvent::setData>()
        .TakesNil()
        .Method("get", &GetParameter)
        .Method("getObject", &GetParameter)
        .Method("Item", &GetParameter)
        .Method("set", &SetParameter)
        .Method("SetItem", &SetParameter)
        .Method("getInt", [](const tEvent& evt, std::string_view key) { return evt.get(key).Int(); })
        .Method("getFloat", [](const tEvent& evt, std::string_view key) { return evt.get(key).Float(); })
        .Method("getString", [](const tEvent& evt, std::string_view key) { return evt.get(key).ToString(); })
        .Method("getBool", [](const tEvent& evt, std::string_view key) { return evt.get(key).Bool(); })
        .Methods<&tEvent::getTable, &tEvent::getNice, &tEvent::serialize, &tEvent::restore, &tEvent::InitData,
                 &tEvent::_dump>();
}

void BindEvent(Binder& binder) {
    // StartEvent ignores the event on which it is called and goes to the static
    // EventCenter::Start; GetEventCenter passes its bare pointer through CenterOf.
    binder.Class<tEvent>("tEvent")
        .Base<DataObject>()
        .Methods<&tEvent::Begin, &tEvent::DoEvent, &tEvent::OnEvent, &tEvent::Finish, &tEvent::GetFinished,
                 &tEvent::SetFinished, &tEvent::WaitTime, &tEvent::StopWaitTime, &tEvent::StartUpdate,
                 &tEvent::StopUpdate>()
        .Method<&tEvent::Send>(0)
        .Methods<&tEvent::Start, &tEvent::Wait, &tEvent::CancelWait, &tEvent::Cast, &tEvent::GetEventName,
                 &tEvent::GetEventInfo, &tEvent::GetEventFactory, &tEvent::SetEventFactory>()
        .Method("GetEventCenter", [](const tEvent& evt) { return CenterOf(evt.GetEventCenter()); })
        .Method("StartEvent", [](tEvent&, std::string_view name) { return EventCenter::Start(name); })
        .Methods<&tEvent::DoOverTime, &tEvent::Response, &tEvent::SetResponseCallEvent, &tEvent::CallBack,
                 &tEvent::Free, &tEvent::Dump, &tEvent::needLowUpdate, &tEvent::Log>()
        .Fields<&tEvent::mWaitTimeFlag, &tEvent::mUpdateFlag, &tEvent::mbFree>();
    // Completes tEvent before CEvent names it as its base.
    BindParameters(binder);
    // Of the event classes bound here, this one alone has a factory with which scripts can make an
    // event. mData reaches the same value as getData and setData.
    binder.Class<CEvent>("CEvent")
        .Base<tEvent>()
        .Factory([] { return std::make_shared<CEvent>(); })
        .Property("mData", &CEvent::getData, &CEvent::setData)
        .Methods<&CEvent::Update, &CEvent::_DoEvent, &CEvent::_OnEvent, &CEvent::_OnBegin, &CEvent::_OnFinish,
                 &CEvent::_OnTimeOver, &CEvent::_NodifyEventFinish>()
        .Method("OnSendFail",
                [](CEvent& evt, int result) { evt.OnSendFail(static_cast<SEND_RESULT>(result)); })
        .Methods<&CEvent::_SaveDataType, &CEvent::_RestoreDataType>();
    binder.Class<DefaultNetEvent>("DefaultNetEvent").Base<CEvent>().Fields<&DefaultNetEvent::mSendData>();
}

// The function of that name, a table's or an object's, which gets the latter and the parameter.
std::function<Value()> CallOf(const Value& object, std::string_view name, const Value& param) {
    // The function is looked up once, when the wait is requested. If the script replaces the
    // member during the wait, the earlier function still runs.
    const auto function = object.Member(name).As<Function>();
    if (!function) {
        LOG::logError(engine::Format("Not find fun >{0}", name));
        // An empty function tells the caller that there is nothing to run. It has to be tested
        // before it is scheduled, because calling it would throw.
        return nullptr;
    }
    // Copies the object, the function and the parameter: the call comes after this function has
    // returned, when the references it was given may no longer be valid.
    return [=] { return function.Call<Value>(object, param); };
}

void BindLaterCalls(Binder& binder) {
    // Both waits come in two forms: with a function, or with an object, the name of its function
    // and one parameter. WaitAction drops what the script returns, while WaitUpdate gets it as a
    // bool.
    binder.Class<EventCenter>("EventCenter")
        .StaticMethod("WaitAction",
                      [](const Function& action, float seconds) {
                          return EventCenter::WaitAction([action] { action.Call(); }, seconds);
                      })
        .StaticMethod("WaitAction",
                      [](const Value& object, std::string_view name, const Value& param, float seconds) {
                          const auto call = CallOf(object, name, param);
                          // If the name isn't found, no event is made and the script gets a null
                          // one; CallOf has logged the reason.
                          return call ? EventCenter::WaitAction([call] { call(); }, seconds) : nullptr;
                      })
        .StaticMethod("WaitUpdate",
                      [](const Function& action, float seconds) {
                          return EventCenter::WaitUpdate([action] { return action.Call<bool>(); }, seconds);
                      })
        .StaticMethod(
            "WaitUpdate",
            [](const Value& object, std::string_view name, const Value& param, float seconds) -> EventPtr {
                const auto call = CallOf(object, name, param);
                // CallOf's function returns a general Value, so the answer is converted here; the
                // form above asks the script function for a bool directly.
                return call ? EventCenter::WaitUpdate([call] { return call().As<bool>(); }, seconds)
                            : nullptr;
            });
}

void BindCenter(Binder& binder) {
    binder.Class<EventCenter>("EventCenter")
        .Methods<&EventCenter::SetNetTool, &EventCenter::SetLog, &EventCenter::InitNet>()
        .TakesNil();
    // Adds the delayed calls to the centre's class, which is taken up once more below for the
    // rest.
    BindLaterCalls(binder);
    binder.Class<tLog>("tLog").Methods<&tLog::Log>();
    // Scripts know this class as "tNetTool", not by its C++ name.
    binder.Class<BaseNetTool>("tNetTool")
        .Methods<&BaseNetTool::IsOk, &BaseNetTool::Close, &BaseNetTool::ReConnect, &BaseNetTool::GetIP,
                 &BaseNetTool::GetPort>();
    // StopWaitTimeEvent and StopUpdateEvent are called on a centre but act only on the given
    // event. InitClearAllEvent and RemoveAllEvent are two names for one function. ClearFactory
    // takes a factory as a sample: typeid on the reference yields its actual class, even when the
    // script holds it as a plain tEventFactory. The overloads for names and for numeric IDs share
    // one script name each, so they are picked out by their parameter types.
    binder.Class<EventCenter>("EventCenter")
        .StaticProperty("Self", [] { return EventCenter::Self; })
        .Methods<&EventCenter::Start, &EventCenter::StaticRegister>()
        .StaticMethod(
            "Log", [](int level, std::string_view text) { LOG::Write(static_cast<LOG_LEVEL>(level), text); })
        .StaticMethod("CastMsg", [](tEvent& msg) { msg.Cast(); })
        .StaticMethod("LogError", &LOG::logError)
        .Fields<&EventCenter::mWaitEventList, &EventCenter::mWaitEventMapList, &EventCenter::mFactoryMap>()
        .Property("mNetTool", &EventCenter::NetTool)
        .Method<Overload<std::string_view, bool>(&EventCenter::StartEvent)>(true)
        .Methods<Overload<int32_t, bool>(&EventCenter::StartEvent), &EventCenter::StartDefaultEvent,
                 &EventCenter::RegisterEvent>()
        .Methods<Overload<std::string_view>(&EventCenter::RemoveRegisterEvent),
                 Overload<int32_t>(&EventCenter::RemoveRegisterEvent), &EventCenter::GetEventFactory>()
        .Method("GetResponseEventFactory",
                [](const EventCenter& center) { return FactoryPtr(center.GetResponseEventFactory()); })
        .Methods<&EventCenter::SendEvent, &EventCenter::OnSendEvent, &EventCenter::OnReceiveEvent,
                 &EventCenter::GetLog>()
        // All factories of the given one's class.
        .Method("ClearFactory",
                [](EventCenter& center, const tEventFactory& like) { center.ClearFactory(typeid(like)); })
        .Methods<&EventCenter::SerializeMsg, &EventCenter::SerializeEvent, &EventCenter::RestoreMsg,
                 &EventCenter::RestoreEvent, &EventCenter::UpdateNetMsgIndex, &EventCenter::Process>()
        .Methods<&EventCenter::OnEventWaitTime, &EventCenter::StartUpdate>()
        .Method("StopWaitTimeEvent", [](EventCenter&, tEvent& evt) { evt.StopWaitTime(); })
        .Method("StopUpdateEvent", [](EventCenter&, tEvent& evt) { evt.StopUpdate(); })
        .Method("InitClearAllEvent", &EventCenter::RemoveAllEvent)
        .Methods<&EventCenter::AlloctEventID, &EventCenter::Log>()
        .Method("SetNetID", [](EventCenter& center, int32_t netID) { center.mNetID = netID; })
        .Methods<&EventCenter::SetNetOk, &EventCenter::RemoveAllEvent, &EventCenter::InitReadyNet>()
        .Fields<&EventCenter::mNetID>();
}

void BindNet(Binder& binder) {
    binder.Class<Net>("Net")
        .Methods<&Net::StartConnect>()
        .TakesNil()
        .Methods<&Net::Init, &Net::Register, &Net::StartEvent, &Net::Start, &Net::Stop, &Net::StartWaitEffect,
                 &Net::StopWaitEffect>()
        .StaticMethod("ParseIp", [](uint64_t ipAddr) {
            std::string ip;
            int port = 0;
            // ParseIp fills two references, which a script can't pass. It gets three results
            // instead, for example `ok, ip, port`. They start as an empty text and 0, so these
            // come back if ParseIp leaves them alone.
            const bool isUsable = Net::ParseIp(ipAddr, ip, port);
            return std::tuple(isUsable, ip, port);
        });
    binder.Class<COMMON_DEF::CommonDef>("COMMON_DEF.CommonDef").Fields<&COMMON_DEF::CommonDef::Descriptor>();
}

void BindRequests(Binder& binder) {
    // Builds on DefaultNetEvent, which BindEvent has described. tNetEvent continues from here,
    // while tClientEvent starts from DefaultNetEvent again and so binds an mID of its own.
    binder.Class<tServerEvent>("tServerEvent")
        .Base<DefaultNetEvent>()
        .Methods<&tServerEvent::GetEventID, &tServerEvent::AlloctRespID, &tServerEvent::ReleaseRespID,
                 &tServerEvent::RemoveFromWaitList, &tServerEvent::_Send, &tServerEvent::_OnResp>()
        .Fields<&tServerEvent::mID>();
    binder.Class<tNetEvent>("tNetEvent")
        .Base<tServerEvent>()
        .Setter("mOnResponseCallBack", [](tNetEvent& request, const Function& callBack) {
            // The old callback goes first, so assigning an empty function removes it and leaves
            // none behind.
            request.mOnResponseCallBack = nullptr;
            if (!callBack) return;
            request.mOnResponseCallBack = [callBack](tEvent& answer, tNetEvent& asked) {
                // The references are turned into shared pointers, so a script may keep the answer
                // or the request beyond the callback. Both must therefore be owned by shared
                // pointers already.
                callBack.Call(answer.shared_from_this(), asked.shared_from_this());
            };
        });
    binder.Class<tClientEvent>("tClientEvent")
        .Base<DefaultNetEvent>()
        .Method("GetRespEvent", [](tClientEvent& evt) { return EventPtr(evt.GetRespEvent()); })
        .Methods<&tClientEvent::_SendResponse, &tClientEvent::SetRespData>()
        .Fields<&tClientEvent::mID>();
}

void BindFactories(Binder& binder) {
    // mNameIndex is bound with its getter alone, whereas mID, mTargetFlag and mbEncrypt are bound
    // as fields. The bare pointer to the centre goes through CenterOf here too.
    binder.Class<tEventFactory>("tEventFactory")
        .Base<DataObject>()
        .Methods<&tEventFactory::GetEventName, &tEventFactory::GetNameIndex>()
        .Method("GetEventCenter",
                [](const tEventFactory& factory) { return CenterOf(factory.GetEventCenter()); })
        .Methods<&tEventFactory::GetNextLogic, &tEventFactory::GetTargetFlag, &tEventFactory::NeedEncrypt,
                 &tEventFactory::NeedLog, &tEventFactory::SetEventName, &tEventFactory::Init,
                 &tEventFactory::Destroy, &tEventFactory::SetEventCenter>()
        .TakesNil()
        .Methods<&tEventFactory::NewEvent, &tEventFactory::FreeEvent>()
        .Property("mNameIndex", &tEventFactory::GetNameIndex)
        .Fields<&tEventFactory::mID, &tEventFactory::mTargetFlag, &tEventFactory::mbEncrypt>();
    binder.Class<ResponsionFactory>("ResponsionFactory")
        .Base<tEventFactory>()
        .Methods<&ResponsionFactory::_OnEvent, &ResponsionFactory::_OnWaitEvent,
                 &ResponsionFactory::_RemoveWaitEvent>();
}

}  // namespace

void BindEvents(Binder& binder) {
    // Comes before BindRequests, whose classes have DefaultNetEvent as their base.
    BindEvent(binder);
    BindCenter(binder);
    BindNet(binder);
    BindRequests(binder);
    BindFactories(binder);
}
