/*
 * A change in a child's size runs through RectChanged into RecalculateHeight, which takes the new
 * height from CalculateHeight, writes it to selfRect and then has the pop-up placed by posConfig.
 * SetPosConfig only stores the placement, so it shows from the next recalculation on.
 */
#include "ui/widgets/fit_target_height.h"

#include <algorithm>

#include "core/wrap_add.h"
#include "engine/script/binder.h"
#include "ui/text/ui_tips_util.h"
#include "ui/widgets/ui_helper.h"

using engine::RectTransform;

void FitHeightChild::Describe(engine::TypeBuilder<FitHeightChild>& type) {
    type.Fields<&FitHeightChild::parent>();
}

void FitHeightChild::RectChanged() {
    if (parent) parent->RecalculateHeight();
}

void TipPosConfig::Describe(engine::TypeBuilder<TipPosConfig>& type) {
    using T = TipPosConfig;
    type.Fields<&T::target, &T::rootRect, &T::rect, &T::xOffset, &T::yOffset>();
}

void FitTargetHeight::Describe(engine::TypeBuilder<FitTargetHeight>& type) {
    using T = FitTargetHeight;
    type.Fields<&T::targetList, &T::maxHeight, &T::selfRect, &T::offset, &T::posConfig, &T::OtherChild>();
}

void FitTargetHeight::SetPosConfig(RectTransform* target, RectTransform* rootRect, RectTransform* rect,
                                   int32_t xOffset, int32_t yOffset) {
    // The stored yOffset is one more than the argument: 10 is kept as 11.
    posConfig = {target, rootRect, rect, xOffset, WrapAdd(yOffset, 1)};
}

void FitTargetHeight::RecalculateHeight() {
    // Without selfRect the pop-up isn't placed either.
    if (!selfRect) return;
    selfRect->SetSizeDelta({selfRect->SizeDelta().x, CalculateHeight()});
    if (!posConfig.target || !posConfig.rootRect) return;
    UIHelper::SetPopViewPosition(posConfig.target.Get(), posConfig.rootRect.Get(), posConfig.rect.Get(),
                                 static_cast<float>(posConfig.xOffset),
                                 static_cast<float>(posConfig.yOffset));
}

float FitTargetHeight::CalculateHeight() const {
    // An empty list gives 0 at once, before offset or OtherChild are looked at.
    if (targetList.empty()) return 0;
    constexpr float sameRow = 10;
    std::vector<RectTransform*> shown;
    for (const engine::Ref<FitHeightChild>& child : targetList) {
        if (child && child->Owner()->IsActive()) shown.push_back(engine::RectOf(child->Owner()));
    }
    // The maximum caps the rows and offset together, but OtherChild is compared afterwards and may
    // exceed it. Rows of 300 with offset 20 and maxHeight 280 give 280; a visible OtherChild 350
    // high makes that 350.
    const float height = std::min(UITipsUtil::SumOfLines(shown, 1, sameRow) + offset, maxHeight);
    const bool hasOther = OtherChild && OtherChild->Owner()->IsActiveInHierarchy();
    const RectTransform* other = hasOther ? engine::RectOf(OtherChild->Owner()) : nullptr;
    return other ? std::max(height, other->Size().y) : height;
}

void BindFitTargetHeight(engine::script::Binder& binder) {
    using T = FitTargetHeight;
    binder.Class<T>().Methods<&T::SetPosConfig, &T::RecalculateHeight>().TakesNil();
}
