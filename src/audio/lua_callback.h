#pragma once

#include "engine/base/guard.h"
#include "engine/script/handles.h"

// A script's function and the table that it gets before its other arguments. Without a function it does nothing.
struct LuaCallback {
    engine::script::Table luaTable;
    engine::script::Function luaFunction;

    template <class... Args>
    void operator()(const Args&... args) const {
        if (!luaFunction) return;
        engine::CallGuarded("A script's callback", [&] { luaFunction.Call(luaTable, args...); });
    }
};
