#pragma once
// Events that the scripts define as tables of functions: "_DoEvent", "Update", "_OnTimeOver", "_OnFinish",
// "_OnEvent", and for the network "Response" (the server asks, this side answers) or "_OnResp" (this side
// asks). Each is called with the table and the event. What fails in them is logged and goes no further.

#include "engine/script/handles.h"
#include "messages/events/request_events.h"

class LuaEventFactory : public BaseFactory {
  public:
    using Function = engine::script::Function;
    using Table = engine::script::Table;

    explicit LuaEventFactory(
        const Table& luaEvent);  // its function "new" makes the table that all events share
    EventPtr NewEvent() override;
    bool NeedLog() const override { return true; }

    Table mLuaEvent;
    Function mDoFun, mOnRespFun, mOverTimeFun, mResponseFun, mOnFinishFun, mUpdateFun, mOnEventFun;

  protected:
    LuaEventFactory() = default;
    void TakeFunctions(const Table& from);
};

// These make one event and start it again and again.
class LuaWindowEventFactory : public LuaEventFactory {
  public:
    explicit LuaWindowEventFactory(const Table& win) { TakeFunctions(win); }
    EventPtr NewEvent() override;
    void Destroy() override { mEvent = nullptr; }  // the two hold each other

  protected:
    LuaWindowEventFactory() = default;

  private:
    EventPtr mEvent;
};
class LuaButtonEventFactory : public LuaWindowEventFactory {
  public:
    LuaButtonEventFactory(const Table& luaWin, const Function& luaFun);
};

// What the three kinds of events have in common. Their functions are those of the factory.
template <class Base>
class ScriptEvent : public Base {
  public:
    bool _OnEvent(tEvent& other) override;
    bool _OnFinish() override;
    void _OnTimeOver() override;
    bool Update(float secondTime) override;

  protected:
    std::shared_ptr<LuaEventFactory> Factory() const;
    // False when the scripts have no such function.
    bool Call(engine::script::Function LuaEventFactory::*function, const EventPtr& with = nullptr);
};

class LuaEvent : public ScriptEvent<CEvent> {
  public:
    bool _DoEvent() override;
};

// The server asks.
class LuaResponseEvent : public ScriptEvent<tClientEvent> {
  public:
    bool _DoEvent() override;
    void Response() override;
    void SetRespData(tEvent&) override {}  // the script has filled it
};

// The server is asked.
class LuaServerEvent : public ScriptEvent<tNetEvent> {
  public:
    bool _DoEvent() override;
    bool _OnEvent(tEvent& answer) override { return tNetEvent::_OnEvent(answer); }
    void _OnResp(tEvent& respEvent) override;
};
