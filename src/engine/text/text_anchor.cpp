#include "engine/text/text_anchor.h"

namespace engine {

const EnumInfo& DescribeEnum(TextAnchor) {
    static const EnumInfo info{"TextAnchor",
                               {{"UpperLeft", 0},
                                {"UpperCenter", 1},
                                {"UpperRight", 2},
                                {"MiddleLeft", 3},
                                {"MiddleCenter", 4},
                                {"MiddleRight", 5},
                                {"LowerLeft", 6},
                                {"LowerCenter", 7},
                                {"LowerRight", 8}}};
    return info;
}

float AlignmentOf(TextAnchor anchor, int axis) {
    const int place = static_cast<int>(anchor);
    return static_cast<float>(axis == 0 ? place % 3 : place / 3) * 0.5f;
}

}  // namespace engine
