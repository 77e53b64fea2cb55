#pragma once
// The host of the game's scripts.

#include "core/i_module_initable.h"
#include "core/singleton.h"
#include "engine/script/handles.h"

namespace TarnGame {

class LuaManager : public VoskSingleton<LuaManager>, public IModuleInitable {
    TARN_TYPE(LuaManager, VoskSingleton, "TarnGame.LuaManager")
  public:
    engine::Routine Init() override {
        progress = 100;
        co_return;
    }
    double InitProgress() const override { return progress; }

    static inline bool initOk = false;  // the scripts are up

    // Calls the scripts' global function module.function and gives all its results. Before the scripts are
    // up, and when there is no such function, nothing is called and nothing returned.
    using Arguments = engine::script::Arguments;
    static Arguments CallMethod(std::string_view module, std::string_view function,
                                const Arguments& args = {}) {
        return {};
    }

  private:
    double progress = 0;
};

}  // namespace TarnGame
