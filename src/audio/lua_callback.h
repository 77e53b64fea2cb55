#pragma once

#include "engine/base/guard.h"
#include "engine/script/handles.h"

// A script's function and the table that it gets before its other arguments. It takes both: without one of them
// nothing is called.
struct LuaCallback {
    engine::script::Table luaTable;
    engine::script::Function luaFunction;

    template <class... Args>
    void operator()(const Args&... args) const {
        if (!luaTable || !luaFunction) return;
        engine::CallGuarded("A script's callback", [&] { luaFunction.Call(luaTable, args...); });
    }
};
