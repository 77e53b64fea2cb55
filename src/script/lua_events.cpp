/*
 * Passes the steps of an event's life to the functions of a script table. A factory takes the
 * functions out of the table and picks the kind of event by those it finds. The events hold no
 * functions themselves but ask their factory at each step, so the events of one factory share one
 * table and its state. Errors of the scripts are caught here, except in LuaEvent::_DoEvent.
 */
#include "script/lua_events.h"

#include "core/log.h"

using engine::script::Function;
using engine::script::Table;

namespace {

// Catches what derives from std::exception. The caller then goes on as if the work had ended, so
// results need a default beforehand.
template <class Work>
void Guard(Work work) {
    try {
        work();
    } catch (const std::exception& error) {
        LOG::logError(engine::Format("Lua Error >{0}", error.what()));
    }
}

}  // namespace

// --- Events

template <class Base>
std::shared_ptr<LuaEventFactory> ScriptEvent<Base>::Factory() const {
    // Null when the event has no factory or one of another kind; the callers test for both at
    // once.
    return std::dynamic_pointer_cast<LuaEventFactory>(this->GetEventFactory());
}

// True means that the function exists, not that it succeeded: one that throws still counts as
// called. The script receives (table, with, event), or (table, event) when `with` is null.
template <class Base>
bool ScriptEvent<Base>::Call(Function LuaEventFactory::*function, const EventPtr& with) {
    const auto factory = Factory();
    if (!factory || !((*factory).*function)) return false;
    Guard([&] {
        const EventPtr self = this->shared_from_this();
        if (with) {
            ((*factory).*function).Call(factory->mLuaEvent, with, self);
        } else {
            ((*factory).*function).Call(factory->mLuaEvent, self);
        }
    });
    return true;
}

template <class Base>
bool ScriptEvent<Base>::_OnEvent(tEvent& other) {
    const auto factory = Factory();
    if (!factory || !factory->mOnEventFun) return true;
    Guard([&] {
        factory->mOnEventFun.Call(factory->mLuaEvent, this->shared_from_this(), other.shared_from_this());
    });
    // The script's own answer isn't read.
    return true;
}

template <class Base>
bool ScriptEvent<Base>::_OnFinish() {
    Call(&LuaEventFactory::mOnFinishFun);
    return true;
}

template <class Base>
void ScriptEvent<Base>::_OnTimeOver() {
    Call(&LuaEventFactory::mOverTimeFun);
}

template <class Base>
bool ScriptEvent<Base>::Update(float secondTime) {
    const auto factory = Factory();
    if (!factory || !factory->mUpdateFun) {
        LOG::logWarn("LUA event no exist Update function");
        return false;
    }
    // Stays false when Update throws or returns nothing, so a script must answer true to go on.
    bool goesOn = false;
    Guard([&] {
        const std::optional<bool> answer = factory->mUpdateFun.template Call<std::optional<bool>>(
            factory->mLuaEvent, this->shared_from_this(), secondTime);
        goesOn = answer.value_or(false);
    });
    return goesOn;
}

// The members are defined in this file and not in the header, so another Base needs its line here
// or it won't link.
template class ScriptEvent<CEvent>;
template class ScriptEvent<tClientEvent>;
template class ScriptEvent<tNetEvent>;

// An error goes to DoEvent, which reports it and answers false.
bool LuaEvent::_DoEvent() {
    const auto factory = Factory();
    if (factory && factory->mDoFun) factory->mDoFun.Call(factory->mLuaEvent, shared_from_this());
    return true;
}

bool LuaResponseEvent::_DoEvent() {
    // A script with its own _DoEvent must call Response itself, even if that function fails; only
    // without one is the answer given at once.
    if (!Call(&LuaEventFactory::mDoFun)) Response();
    return true;
}

void LuaResponseEvent::Response() {
    if (!Call(&LuaEventFactory::mResponseFun, GetRespEvent())) {
        LOG::logError("LUA event no exist Response function");
    }
    // Also reached after a missing or failing Response, so that the event still ends.
    Finish();
}

bool LuaServerEvent::_DoEvent() {
    constexpr float patience = 10;  // unless the script wants another
    // Set before the script's function runs; afterwards it would overwrite the time that the
    // script has chosen.
    WaitTime(patience);
    Call(&LuaEventFactory::mDoFun);
    return true;
}

void LuaServerEvent::_OnResp(tEvent& respEvent) {
    Call(&LuaEventFactory::mOnRespFun, respEvent.shared_from_this());
}

// --- Factories

LuaEventFactory::LuaEventFactory(const Table& luaEvent) {
    // A null table gets as far as TakeFunctions, which reports it. A table without "new" ends here
    // with all functions empty.
    const Function make = luaEvent ? luaEvent.Get<Function>("new") : Function();
    if (luaEvent && !make) {
        LOG::logError("Register lua event fail, lua event not have new");
        return;
    }
    const engine::script::Value made =
        make ? make.Call<engine::script::Value>(luaEvent) : engine::script::Value();
    TakeFunctions(made.As<Table>());
}

void LuaEventFactory::TakeFunctions(const Table& from) {
    if (!from) {
        LOG::logError("Register lua event fail, lua event is null");
        return;
    }
    mLuaEvent = from;
    mDoFun = from.Get<Function>("_DoEvent");
    mOnRespFun = from.Get<Function>("_OnResp");
    mOverTimeFun = from.Get<Function>("_OnTimeOver");
    mResponseFun = from.Get<Function>("Response");
    mOnFinishFun = from.Get<Function>("_OnFinish");
    mUpdateFun = from.Get<Function>("Update");
    mOnEventFun = from.Get<Function>("_OnEvent");
}

EventPtr LuaEventFactory::NewEvent() {
    // The order decides: a table with both _OnResp and Response gives a server event.
    if (mOnRespFun) return std::make_shared<LuaServerEvent>();
    if (mResponseFun) return std::make_shared<LuaResponseEvent>();
    return std::make_shared<LuaEvent>();
}

EventPtr LuaWindowEventFactory::NewEvent() {
    // Made at the first start and again after Destroy; otherwise the same event is handed out.
    if (!mEvent) mEvent = LuaEventFactory::NewEvent();
    mEvent->SetFinished(false);  // or its next start would neither update nor send
    return mEvent;
}

LuaButtonEventFactory::LuaButtonEventFactory(const Table& luaWin, const Function& luaFun) {
    mLuaEvent = luaWin;
    if (luaWin) {
        // The other functions stay empty, so NewEvent makes a plain LuaEvent, whose Update warns
        // and returns false.
        mDoFun = luaFun;
    } else {
        LOG::logError("LuaButtonEventFactory luaWin is null");
    }
}
