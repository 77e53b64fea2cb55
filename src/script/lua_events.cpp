#include "script/lua_events.h"

#include "core/log.h"

using engine::script::Function;
using engine::script::Table;

namespace {

template <class Work>
void Guard(Work work) {
    try {
        work();
    } catch (const std::exception& error) {
        LOG::logError(engine::Format("Lua Error >{0}", error.what()));
    }
}

// What every kind of event has in common.
template <class Base>
class ScriptEvent : public Base {
  public:
    bool _OnFinish() override {
        Call(&LuaEventFactory::mOnFinishFun);
        return true;
    }
    void _OnTimeOver() override { Call(&LuaEventFactory::mOverTimeFun); }
    bool Update(float secondTime) override {
        const auto factory = Factory();
        if (!factory || !factory->mUpdateFun) {
            LOG::logWarn("LUA event no exist Update function");
            return false;
        }
        bool goesOn = false;
        Guard([&] {
            goesOn = factory->mUpdateFun.template Call<bool>(factory->mLuaEvent, this->shared_from_this(),
                                                             secondTime);
        });
        return goesOn;
    }

  protected:
    std::shared_ptr<LuaEventFactory> Factory() const {
        return std::dynamic_pointer_cast<LuaEventFactory>(this->GetEventFactory());
    }
    // False when the scripts have no such function.
    template <class... Args>
    bool Call(Function LuaEventFactory::*function, const Args&... args) {
        const auto factory = Factory();
        if (!factory || !((*factory).*function)) return false;
        Guard([&] { ((*factory).*function).Call(factory->mLuaEvent, args..., this->shared_from_this()); });
        return true;
    }
};

class LuaEvent : public ScriptEvent<CEvent> {
  public:
    bool _DoEvent() override {
        Call(&LuaEventFactory::mDoFun);
        return true;
    }
    bool _OnEvent(tEvent& other) override {
        const auto factory = Factory();
        if (!factory || !factory->mOnEventFun) return true;
        Guard([&] {
            factory->mOnEventFun.Call(factory->mLuaEvent, shared_from_this(), other.shared_from_this());
        });
        return true;
    }
};

class LuaResponseEvent : public ScriptEvent<tClientEvent> {
  public:
    bool _DoEvent() override {
        if (!Call(&LuaEventFactory::mDoFun)) Response();
        return true;
    }
    void Response() override {
        if (!Call(&LuaEventFactory::mResponseFun, EventPtr(GetRespEvent()))) {
            LOG::logError("LUA event no exist Response function");
        }
        Finish();
    }
};

class LuaServerEvent : public ScriptEvent<tNetEvent> {
  public:
    bool _DoEvent() override {
        constexpr float patience = 10;  // unless the script wants another
        WaitTime(patience);
        Call(&LuaEventFactory::mDoFun);
        return true;
    }
    void _OnResp(tEvent& respEvent) override {
        Call(&LuaEventFactory::mOnRespFun, respEvent.shared_from_this());
    }
};

}  // namespace

LuaEventFactory::LuaEventFactory(const Table& luaEvent) {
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
    if (mOnRespFun) return std::make_shared<LuaServerEvent>();
    if (mResponseFun) return std::make_shared<LuaResponseEvent>();
    return std::make_shared<LuaEvent>();
}

EventPtr LuaWindowEventFactory::NewEvent() {
    if (!mEvent) mEvent = LuaEventFactory::NewEvent();
    return mEvent;
}

LuaButtonEventFactory::LuaButtonEventFactory(const Table& luaWin, const Function& luaFun) {
    mLuaEvent = luaWin;
    if (luaWin) {
        mDoFun = luaFun;
    } else {
        LOG::logError("LuaButtonEventFactory luaWin is null");
    }
}
