#pragma once
// A tip as high as its visible children, row by row, up to a maximum. It is placed anew beside its target whenever its
// height changes.

#include "engine/ui/rect_transform.h"

class FitTargetHeight;

// Where a pop-up stands: `rootRect` beside `target`, with `rect` whole on the screen.
struct TipPosConfig {
    static void Describe(engine::TypeBuilder<TipPosConfig>& type);
    engine::Ref<engine::RectTransform> target, rootRect, rect;
    int32_t xOffset = 0, yOffset = 0;
};

// Tells the tip above it when its size changes.
class FitHeightChild : public engine::Component, public engine::RectListener {
    TARN_TYPE(FitHeightChild, engine::Component, "FitHeightChild")
  public:
    static void Describe(engine::TypeBuilder<FitHeightChild>& type);
    engine::Ref<FitTargetHeight> parent;
    void RectChanged() override;
};

class FitTargetHeight : public engine::Component {
    TARN_TYPE(FitTargetHeight, engine::Component, "FitTargetHeight")
  public:
    static void Describe(engine::TypeBuilder<FitTargetHeight>& type);

    std::vector<engine::Ref<FitHeightChild>> targetList;
    float maxHeight = 0;
    engine::Ref<engine::RectTransform> selfRect;
    float offset = 0;
    TipPosConfig posConfig;                  // without a target the tip stays where it is
    engine::Ref<FitHeightChild> OtherChild;  // the tip is never lower than this one

    void SetPosConfig(engine::RectTransform* target, engine::RectTransform* rootRect,
                      engine::RectTransform* rect, int32_t xOffset, int32_t yOffset);
    void RecalculateHeight();

  private:
    float CalculateHeight() const;
};
