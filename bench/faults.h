#pragma once
// Ends a benchmark with the first error that is logged while it runs, such as that of a script: what follows would measure
// something else.

#include <benchmark/benchmark.h>
#include <string>

#include "engine/base/console.h"

class Faults {
  public:
    Faults() {
        constexpr auto nothing = static_cast<engine::LogKind>(UINT8_MAX);
        engine::console::SetPrinted(nothing);  // the benchmark's own line tells it
        subscription_ = engine::console::Subscribe([this](const engine::LogMessage& message) {
            if (message.kind >= engine::LogKind::Error && first_.empty()) first_ = message.text;
        });
    }
    ~Faults() {
        engine::console::Unsubscribe(subscription_);
        engine::console::SetPrinted(engine::LogKind::Log);
    }
    Faults(const Faults&) = delete;

    // Once in each turn; then the loop is to be left.
    bool End(benchmark::State& state) const {
        if (!first_.empty()) state.SkipWithError(first_.c_str());
        return !first_.empty();
    }

  private:
    int subscription_;
    std::string first_;
};
