/*
 * Splits one value into layers of equal size and shows the top one as a bar that slides left as it
 * empties. InitMultiLayerBar has to come first: it sets the layer size, and while that is 0
 * ShowLayer does nothing. After that ChangeCurrentNum feeds new values in, and ShowLayer works out
 * the layer, places the upper bar at once and lets the transitional one slide after it.
 */
#include "hud/parts/multi_layer_progress_bar.h"

#include "core/log.h"
#include "engine/base/format.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/transform.h"
#include "engine/ui/image.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/text.h"

using engine::Vec3;

void MultiLayerProgressBar::Describe(engine::TypeBuilder<MultiLayerProgressBar>& type) {
    using B = MultiLayerProgressBar;
    type.Fields<&B::underBar, &B::transitionalBar, &B::upperBar, &B::underImg, &B::transitionalImg,
                &B::upperImg, &B::upperTf, &B::transitionalTf, &B::barCount, &B::sprites, &B::colors,
                &B::transitionalSpeed>();
}

void MultiLayerProgressBar::Created() {
    const auto* rect =
        upperImg ? dynamic_cast<const engine::RectTransform*>(upperImg->GetTransform()) : nullptr;
    if (rect) EmptyHp = {-rect->SizeDelta().x, 0, 0};
}

// Four sprites are the least because ShowColors reaches for sprites[3].
bool MultiLayerProgressBar::IsWhole() const {
    return sprites.size() >= 4 && underBar && underImg && upperImg && upperTf && transitionalTf && barCount;
}

void MultiLayerProgressBar::InitMultiLayerBar(int curValue, int unitValue, int totalValue) {
    if (unitValue <= 0 || !IsWhole()) {
        unitBarNum = 0;
        return LogMgr::LogErrorFormat(
            "{0}: a layered bar needs layers above 0 ({1}), four colours ({2}) and all its parts",
            Owner()->Path(), unitValue, sprites.size());
    }
    currentNum = curValue;
    unitBarNum = unitValue;
    maxNum = std::max(totalValue / unitValue, 1);
    // No layer has this index, so ShowLayer writes the count and the colours anew.
    curBarIndex = -1;
    ShowLayer(false);
}

void MultiLayerProgressBar::ChangeCurrentNum(int value) {
    if (value == currentNum) return;
    currentNum = value;
    ShowLayer(true);
}

void MultiLayerProgressBar::ShowColors(int layer) {
    // maxNum is rounded down: 1000 in layers of 300 gives 3, while the value stands on layer 4.
    // The clamp keeps that -1 from becoming a huge size_t.
    const size_t lost = static_cast<size_t>(std::max(maxNum - layer, 0)), count = sprites.size();
    underBar->Owner()->SetActive(layer > 1);
    if (layer > 1 && lost == 0) {
        upperImg->SetSprite(sprites[3]);
        underImg->SetSprite(sprites[0]);
        return;
    }
    upperImg->SetSprite(sprites[lost % count]);
    if (layer > 1) underImg->SetSprite(sprites[(lost + 1) % count]);
}

void MultiLayerProgressBar::ShowLayer(bool transition) {
    if (unitBarNum == 0 || !IsWhole()) return;
    if (currentNum <= 0) {
        curBarIndex = -1;  // whatever comes next is a new layer
        underBar->Owner()->SetActive(false);
        upperTf->SetLocalPosition(EmptyHp);
        underImg->SetSprite(sprites.back());
        barCount->SetText("X 0");
        return;
    }
    // Rounds up, so a layer begun counts: 1000 in layers of 300 is 3 full ones and a rest of 100,
    // layer 4.
    const int rest = currentNum % unitBarNum, layer = currentNum / unitBarNum + (rest ? 1 : 0);
    const bool isNewLayer = layer != curBarIndex;
    if (isNewLayer) {
        curBarIndex = layer;
        barCount->SetText(engine::Format("X {0}", layer));
        ShowColors(layer);
    }
    // With a bar 400 wide EmptyHp.x is -400, and a rest of 100 out of 300 puts the bar at -400 *
    // (1 - 1/3), about -267.
    const Vec3 place = EmptyHp * (1 - static_cast<float>(rest) / static_cast<float>(unitBarNum));
    upperTf->SetLocalPosition(rest == 0 && layer == maxNum ? Vec3(0) : place);
    // A slide still running would go on writing to the same transform.
    tweener.Kill();
    if (!transition) return transitionalTf->SetLocalPosition(place);
    // On a new layer the slide starts from the full bar, not from where it stopped on the layer
    // before.
    if (isNewLayer) transitionalTf->SetLocalPosition(Vec3(0));
    const Vec3 from = transitionalTf->LocalPosition();
    tweener =
        engine::Tween::Values(transitionalTf.Get(), from, Vec3(place.x, from.y, from.z), transitionalSpeed,
                              [bar = transitionalTf](const Vec3& at) { bar->SetLocalPosition(at); })
            .SetEase(engine::Ease::Linear);
}
