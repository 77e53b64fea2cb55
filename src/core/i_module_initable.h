#pragma once
// A module of start-up. The modules are initialised one after the other: the next begins when this one's
// routine has ended and its progress has reached 1. There is no time-out.

#include "engine/scene/routine.h"

class IModuleInitable {
  public:
    virtual ~IModuleInitable() = default;
    virtual engine::Routine Init() = 0;
    virtual double InitProgress() const = 0;  // complete at 1 or more
};

// One that has nothing to wait for.
class ReadyModule : public IModuleInitable {
  public:
    explicit ReadyModule(double complete = 1) : complete_(complete) {}
    engine::Routine Init() override {
        progress_ = complete_;
        co_return;
    }
    double InitProgress() const override { return progress_; }

  private:
    double complete_, progress_ = 0;
};
