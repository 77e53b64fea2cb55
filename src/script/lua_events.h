#pragma once
// Events that the scripts define as tables of functions: "_DoEvent", "Update", "_OnTimeOver", "_OnFinish",
// "_OnEvent", and for the network "Response" (the server asks, this side answers) or "_OnResp" (this side
// asks). Each is called with the table and the event. What fails in them is logged and goes no further.

#include "engine/script/handles.h"
#include "net/events/request_events.h"

class LuaEventFactory : public BaseFactory {
  public:
    using Function = engine::script::Function;
    using Table = engine::script::Table;

    explicit LuaEventFactory(
        const Table& luaEvent);  // its function "new" makes the table that all events share
    EventPtr NewEvent() override;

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

  protected:
    LuaWindowEventFactory() = default;

  private:
    EventPtr mEvent;
};
class LuaButtonEventFactory : public LuaWindowEventFactory {
  public:
    LuaButtonEventFactory(const Table& luaWin, const Function& luaFun);
};
