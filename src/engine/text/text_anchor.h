#pragma once
// Where a text, or what a layout group places, stands in its rectangle.

#include "engine/reflect/enum.h"
#include "engine/reflect/value_type.h"

namespace engine {

TARN_ENUM(TextAnchor, uint8_t, UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight,
          LowerLeft, LowerCenter, LowerRight)
// 0, 0.5 or 1, from the left (axis 0) or from the top (axis 1).
float AlignmentOf(TextAnchor anchor, int axis);

}  // namespace engine
