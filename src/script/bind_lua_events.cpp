// The events and requests that scripts make up themselves.

#include "engine/script/binder.h"
#include "messages/byte_buffer.h"
#include "script/lua_events.h"
#include "script/lua_requests.h"

using engine::script::Binder;
using engine::script::Function;
using engine::script::Table;
using engine::script::Value;

namespace {

void BindLuaRequests(Binder& binder) {
    // Default for the last argument of both the factory and Start, so that a script that leaves it
    // out gets the same waiting time either way.
    constexpr float patience = 10;
    using T = LuaRequestFactory;
    binder.Class<LuaRequestEvent>("LuaRequestEvent")
        .Base<tServerEvent>()
        .Factory([] { return std::make_shared<LuaRequestEvent>(); })
        .Methods<&LuaRequestEvent::Request, &LuaRequestEvent::OnResponseMsg, &LuaRequestEvent::_OnTimeOver>()
        .Fields<&LuaRequestEvent::mRequestMsgData>();
    // The factory passes the script's callbacks on as plain values, so their kind isn't narrowed
    // to functions at this point.
    binder.Class<T>("LuaRequestFactory")
        .Base<tEventFactory>()
        .Factory(
            [](int requestMsgID, int respMsgID, const Value& callBackLua, const Value& respFun,
               const Value& overTimeFun, float waitTime) {
                return std::make_shared<T>(requestMsgID, respMsgID, callBackLua, respFun, overTimeFun,
                                           waitTime);
            },
            patience)
        .Method<&T::Start>(patience)
        .Methods<&T::StartRequest, &T::StartRequestByNullMsg, &T::FindMsgProtoType, &T::EncodeMsg, &T::Decode,
                 &T::RunRespLua, &T::OnRequsetOverTime>()
        .Fields<&T::mCalBackLua, &T::mReqestProtoType, &T::mRespProtoType, &T::mResponseFun, &T::mOverTimeFun,
                &T::mOverTimeSecond, &T::mRequestMsgID, &T::mRespMsgID>();
}

// Shared by the event types below, which differ here only in their class and its base. A type
// bound through it needs a default constructor, and members that can be called as written here,
// Update with a float among them.
template <class T, class Base>
engine::script::ClassBuilder<T> BindLuaEvent(Binder& binder, std::string_view name) {
    // The builder's type depends on T, so the compiler has to be told with the word template that
    // Base and Methods are templates.
    return binder.Class<T>(name)
        .template Base<Base>()
        .Factory([] { return std::make_shared<T>(); })
        .template Methods<&T::_DoEvent>()
        .Method("_OnEvent", [](T& evt, tEvent& other) { return evt._OnEvent(other); })
        .Method("_OnFinish", [](T& evt) { return evt._OnFinish(); })
        .Method("_OnTimeOver", [](T& evt) { evt._OnTimeOver(); })
        .Method("Update", [](T& evt, float secondTime) { return evt.Update(secondTime); });
}

void BindLuaEvents(Binder& binder) {
    // The base has to be a real C++ base of the class, and it decides which kind of event a
    // script's object can be passed as.
    BindLuaEvent<LuaEvent, CEvent>(binder, "LuaEvent");
    BindLuaEvent<LuaResponseEvent, tClientEvent>(binder, "LuaResponseEvent");
    BindLuaEvent<LuaServerEvent, tNetEvent>(binder, "LuaServerEvent");
}

void BindLuaFactories(Binder& binder) {
    using T = LuaEventFactory;
    // The fields for the script's functions are bound once, here; the window and button factories
    // below name this class, directly or through each other, as their base.
    binder.Class<T>("LuaEventFactory")
        .Base<tEventFactory>()
        .Factory([](const Table& luaEvent) { return std::make_shared<T>(luaEvent); })
        .Fields<&T::mLuaEvent, &T::mDoFun, &T::mOnRespFun, &T::mOverTimeFun, &T::mResponseFun,
                &T::mOnFinishFun, &T::mUpdateFun, &T::mOnEventFun>();
    binder.Class<LuaWindowEventFactory>("LuaWindowEventFactory")
        .Base<LuaEventFactory>()
        .Factory([](const Table& win) { return std::make_shared<LuaWindowEventFactory>(win); });
    // Built on the window factory, with a function as a second argument beside the window's table.
    binder.Class<LuaButtonEventFactory>("LuaButtonEventFactory")
        .Base<LuaWindowEventFactory>()
        .Factory([](const Table& luaWin, const Function& luaFun) {
            return std::make_shared<LuaButtonEventFactory>(luaWin, luaFun);
        });
}

}  // namespace

// None of the three groups names a class bound by another as its base, so their order among
// themselves isn't tied to inheritance.
void BindScriptEvents(Binder& binder) {
    BindLuaFactories(binder);
    BindLuaRequests(binder);
    BindLuaEvents(binder);
}
