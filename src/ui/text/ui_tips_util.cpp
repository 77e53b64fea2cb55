/*
 * Sets the sizes of panels from their children and of texts from the size they prefer.
 * FittedChildren picks the children that count, SumOfLines groups them by position and adds up the
 * largest of each group, and the fitting methods add an offset and write the parent's size delta.
 * At the end each operation is bound for scripts twice, as a static call and as a call on an
 * instance.
 */
#include "ui/text/ui_tips_util.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/script/binder.h"
#include "engine/ui/text.h"
#include "ui/ui_manager.h"
#include "ui/ui_util_manager.h"

using engine::RectTransform;
using engine::Vec2;

namespace {

// Without those that are hidden, on their way out, or only a background.
std::vector<RectTransform*> FittedChildren(const RectTransform& parent) {
    std::vector<RectTransform*> children;
    for (const engine::SceneObject* child : parent.Owner()->Children()) {
        RectTransform* rect = engine::RectOf(child);
        // A child anchored to all four edges takes its size from the parent, so counting it would
        // make the parent's size depend on itself.
        const bool fills = rect && rect->AnchorMin() == Vec2(0) && rect->AnchorMax() == Vec2(1);
        if (rect && !fills && child->IsActive() && !child->IsGoing()) children.push_back(rect);
    }
    return children;
}

float RootHeight() {
    const RectTransform* root = UIManager::Instance()->CanvasRoot();
    // Without a root there is no limit: infinity times a positive ratio stays infinity, and
    // std::min then picks the other value.
    return root ? root->Size().y : std::numeric_limits<float>::infinity();
}

}  // namespace

float UITipsUtil::SumOfLines(std::span<Rect* const> rects, int axis, float tolerance) {
    // Holds the largest rect of each row so far. With a tolerance of 20, heights of 30 and 50 at y
    // 0 and 10 make one row of 50; a third of 40 at y -60 starts another, and the sum is 90.
    std::vector<const Rect*> lines;
    for (const Rect* rect : rects) {
        if (!rect) continue;
        bool isInLine = false;
        // A reference to the entry, so that a larger rect can take its place. Later rects are then
        // compared with the position of the new one.
        for (const Rect*& line : lines) {
            if (std::fabs(line->LocalPosition()[axis] - rect->LocalPosition()[axis]) > tolerance) continue;
            isInLine = true;
            if (rect->Size()[axis] > line->Size()[axis]) line = rect;
        }
        if (!isInLine) lines.push_back(rect);
    }
    float sum = 0;
    for (const Rect* line : lines) sum += line->Size()[axis];
    return sum;
}

void UITipsUtil::FitChildrenHeight(Rect& parent, float offset, float maxHeight) {
    constexpr float sameRow = 20;
    float height = offset + SumOfLines(FittedChildren(parent), 1, sameRow);
    if (maxHeight > 0) height = std::min(height, maxHeight);
    parent.SetSizeDelta({parent.SizeDelta().x, height});
}

void UITipsUtil::FitChildrenHeightAll(Rect& parent, float offset, float maxHeightRatio) {
    const std::span<engine::SceneObject* const> children = parent.Owner()->Children();
    // Without this stop, a text or picture with no children would shrink to the bare offset.
    if (children.empty()) return;
    // The parent's sum reads the sizes of its children, so theirs must be set first.
    for (const engine::SceneObject* child : children) {
        if (Rect* rect = engine::RectOf(child)) FitChildrenHeightAll(*rect, offset, maxHeightRatio);
    }
    // The share becomes a height here: 0.5 of a root 1080 high allows 540.
    FitChildrenHeight(parent, offset, maxHeightRatio > 0 ? RootHeight() * maxHeightRatio : 0);
}

void UITipsUtil::FitterChildWidth(Rect& parent, float offset) {
    constexpr float sameColumn = 10;
    const float width = offset + SumOfLines(FittedChildren(parent), 0, sameColumn);
    parent.SetSizeDelta({width, parent.SizeDelta().y});
}

// The height of a text that wraps follows from its width, so set the width before.
void UITipsUtil::CalculateTextHeight(Rect& target) {
    if (const auto* text = target.GetComponent<engine::Text>())
        target.SetSizeDelta({target.Size().x, text->PreferredHeight()});
}

void UITipsUtil::FitterTextWidth(Rect& target) {
    if (const auto* text = target.GetComponent<engine::Text>())
        target.SetSizeDelta({text->PreferredWidth(), target.Size().y});
}

void UITipsUtil::SetHeightWithTarget(Rect& src, const Rect& target, float offset, float maxHeightRatio) {
    const float most = maxHeightRatio > 0 ? RootHeight() * maxHeightRatio : 0;
    src.SetSizeDelta({src.SizeDelta().x, std::min(target.Size().y + offset, most)});
}

namespace {

// Scripts reach the operations by the class and by the one that UIUtilManager has.
template <class... Args>
auto OnInstance(void (*call)(Args...)) {
    // The operations are static, so the instance is taken and not used.
    return [call](const UITipsUtil&, Args... args) { call(args...); };
}

template <auto... calls>
void BindBoth(engine::script::ClassBuilder<UITipsUtil> type) {
    (type.template Methods<calls>().Method(engine::MemberName<calls>(), OnInstance(calls)), ...);
}

}  // namespace

void BindTipsUtil(engine::script::Binder& binder) {
    using T = UITipsUtil;
    BindBoth<&T::FitChildrenHeight, &T::FitChildrenHeightAll, &T::FitterChildWidth, &T::CalculateTextHeight,
             &T::FitterTextWidth, &T::SetHeightWithTarget>(binder.Class<T>("UITipsUtil").Constructor<>());
    binder.Class<UIUtilManager>().Fields<&UIUtilManager::uiTipsUtil>();
}
