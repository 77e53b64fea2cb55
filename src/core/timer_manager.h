#pragma once
// The game's timers: actions called in every frame with its time, and repeating timers of the scripts.

#include <memory>
#include <vector>

#include "core/singleton.h"
#include "engine/base/callback.h"
#include "engine/script/handles.h"

namespace Manager {

class TimerManager : public VoskSingleton<TimerManager> {
    TARN_TYPE(TimerManager, VoskSingleton, "Manager.TimerManager")
  public:
    using TimeAction = engine::Callback<void(float)>;  // seconds of game time

    // An action registered twice runs twice a frame; taking it out ends the last registration. What changes
    // while the actions run holds from the next frame on.
    void ResignTimeAction(const TimeAction& action) { timeUpdateAction.Add(action); }
    void UnResignTimeAction(const TimeAction& action) { timeUpdateAction.Remove(action); }

    // Calls a script's function with its table once in `_cycle` seconds, at most once a frame.
    class LocalLuaCallbackSlot {
      public:
        LocalLuaCallbackSlot(float cycle, engine::script::Table table, engine::script::Function func)
            : _cycle(cycle), _table(std::move(table)), _func(std::move(func)) {}
        void Release();  // never calls again

      private:
        friend class TimerManager;
        void Update(float seconds);

        float _cycle;
        engine::script::Table _table;
        engine::script::Function _func;
        float time = 0;  // since the last call
    };
    using SlotPtr = std::shared_ptr<LocalLuaCallbackSlot>;
    SlotPtr QueryLuaTimer(float cycle, engine::script::Table table, engine::script::Function func);
    bool ReleaseLuaTimer(const SlotPtr& slot);  // false when it has been released already

    void Update() override;
    void Destroyed() override;  // leaves the singleton's own clean-up out

  private:
    struct Timer {
        SlotPtr slot;
        TimeAction update;
    };

    engine::Event<float> timeUpdateAction;
    std::vector<Timer> slots;
};

}  // namespace Manager
