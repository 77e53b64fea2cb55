#pragma once
// The parameters by which controllers of actors hear what their actor does.

#include "engine/animation/animator.h"

inline const int speedParameter = engine::AnimatorHash("Speed");
inline const int dieParameter = engine::AnimatorHash("Die");
inline const int fightingParameter = engine::AnimatorHash("Fighting");
