#pragma once
// Sizes tips and panels to what is in them. Children that stand side by side count as one row, as high as the highest
// of them. Sizes are units of the canvas.

#include <span>

#include "engine/ui/rect_transform.h"

struct UITipsUtil {
    using Rect = engine::RectTransform;

    // The sum over the rows (axis 1) or columns (axis 0); what lies within the tolerance is in one of them.
    static float SumOfLines(std::span<Rect* const> rects, int axis, float tolerance);

    static void FitChildrenHeight(Rect& parent, float offset, float maxHeight);  // 0: no maximum
    // The whole tree below it, the innermost first; the maximum is a share of the UI root's height.
    static void FitChildrenHeightAll(Rect& parent, float offset, float maxHeightRatio);
    static void FitterChildWidth(Rect& parent, float offset);

    static void CalculateTextHeight(Rect& target);
    static void FitterTextWidth(Rect& target);
    static void SetHeightWithTarget(Rect& src, const Rect& target, float offset, float maxHeightRatio);
};
