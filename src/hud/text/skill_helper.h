#pragma once
// Turns a damage into the text that shows it.

#include <string>

#include "engine/base/maths.h"

struct SkillHelper {
    static inline bool showHUD = true;
    static void SwitchShowHUD() { showHUD = !showHUD; }

    static void CreateHurtNumber(uint32_t uid, int hp_change, int damage_type_int, int round_table_type_int,
                                 uint32_t sponsor_id);
    static std::string ColorToHex(engine::Color color);  // "RRGGBBFF"
};
