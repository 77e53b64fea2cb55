/*
 * A singleton module with nothing to prepare: Init finishes without waiting, and InitProgress
 * reports 1 from the start.
 */
#pragma once
// Shows what the server tells of spells.

#include "core/i_game_flow.h"
#include "core/i_module_initable.h"
#include "core/singleton.h"

class SkillManager : public VoskSingleton<SkillManager>, public IModuleInitable, public IGameFlow {
    TARN_TYPE(SkillManager, VoskSingleton, "SkillManager")
  public:
    engine::Routine Init() override { co_return; }
    double InitProgress() const override { return 1; }
};
