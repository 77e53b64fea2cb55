/*
 * Splits an anchor's number, row times three plus column, into alignment shares.
 */
#include "engine/text/text_anchor.h"

namespace engine {

float AlignmentOf(TextAnchor anchor, int axis) {
    const int place = static_cast<int>(anchor);
    return static_cast<float>(axis == 0 ? place % 3 : place / 3) * 0.5f;
}

}  // namespace engine
