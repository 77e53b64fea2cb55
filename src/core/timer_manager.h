#pragma once
// Calls a list of actions every frame with the frame's time.

#include "core/singleton.h"
#include "engine/base/callback.h"

namespace Manager {

class TimerManager : public VoskSingleton<TimerManager> {
    TARN_TYPE(TimerManager, VoskSingleton, "Manager.TimerManager")
  public:
    using TimeAction = engine::Callback<void(float)>;  // seconds of game time

    // An action registered twice runs twice a frame; taking it out ends the last registration. What changes
    // while the actions run holds from the next frame on.
    void ResignTimeAction(const TimeAction& action) { timeUpdateAction.Add(action); }
    void UnResignTimeAction(const TimeAction& action) { timeUpdateAction.Remove(action); }

    void Update() override;
    void Destroyed() override {}  // the actions stay registered, and nothing is logged

  private:
    engine::Event<float> timeUpdateAction;
};

}  // namespace Manager
