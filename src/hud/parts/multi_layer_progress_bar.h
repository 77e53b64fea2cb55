#pragma once
// Shows a large value, a boss's health, as layers over each other: one runs out after the other, each in its colour,
// and a lighter bar slides after.

#include "engine/base/maths.h"
#include "engine/scene/component.h"
#include "engine/tween/tween.h"

namespace engine {
class Image;
class Sprite;
class Text;
}  // namespace engine

class MultiLayerProgressBar : public engine::Component {
    TARN_TYPE(MultiLayerProgressBar, engine::Component, "MultiLayerProgressBar")
  public:
    static void Describe(engine::TypeBuilder<MultiLayerProgressBar>& type);
    engine::Ref<engine::Image> underBar, transitionalBar, upperBar;
    engine::Ref<engine::Image> underImg, transitionalImg, upperImg;
    engine::Ref<engine::Transform> upperTf, transitionalTf;
    engine::Ref<engine::Text> barCount;
    std::vector<std::shared_ptr<engine::Sprite>> sprites;  // the colours, four at least
    std::vector<engine::Color> colors;                     // for the scripts
    float transitionalSpeed = 0.2f;                        // seconds that the slide takes

    void InitMultiLayerBar(int curValue, int unitValue, int totalValue);
    void ChangeCurrentNum(int value);
    void ShowLayer(bool transition);

    void Created() override;
    void Destroyed() override { tweener.Kill(); }

  private:
    bool IsWhole() const;  // scripts may write the fields, and parts may go
    void ShowColors(int layer);

    int unitBarNum = 0;  // the value of one layer
    int maxNum = 1;      // layers
    int currentNum = 0;
    int curBarIndex = -1;  // of the layer on top, from 1 on
    engine::Vec3 EmptyHp{0};
    engine::Tween tweener;
};
