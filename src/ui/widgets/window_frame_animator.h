#pragma once
// How parts of a window come in. Several windows may have a frame of the same name; WindowFrameAnimator slides and fades
// it in unless another one of that name shows already or has gone a moment ago, so that the player sees one frame that
// stays. UIRotationHelper turns a part about its z axis. Both stand at their end once disabled.

#include <map>

#include "engine/scene/component.h"
#include "engine/ui/rect_transform.h"

namespace engine {
class CanvasGroup;
}

TARN_ENUM(WindowFrameAnimationMode, uint8_t, MoveIn, FadeIn, MoveFadeIn, Rotation)

// Values that several of them share, a data asset.
class WindowFrameAnimation : public engine::Asset {
    TARN_TYPE(WindowFrameAnimation, engine::Asset, "WindowFrameAnimation")
  public:
    static void Describe(engine::TypeBuilder<WindowFrameAnimation>& type);

    WindowFrameAnimationMode mode = WindowFrameAnimationMode::MoveIn;
    std::string name;  // for UIRotationHelper::PlayAnim
    engine::Vec2 moveOffset{0, 0};
    engine::Curve animationCurve;
    float duration = 1;  // seconds
    float angleOffset = 0;
};

class WindowFrameAnimator : public engine::Component {
    TARN_TYPE(WindowFrameAnimator, engine::Component, "WindowFrameAnimator")
  public:
    using NeededTransform = engine::RectTransform;
    static void Describe(engine::TypeBuilder<WindowFrameAnimator>& type);

    static inline std::map<std::string, int32_t> showingFrames;  // how many there are of a name
    static inline std::map<std::string, float> hidingFrames;     // when the last one went

    std::string frameName;  // empty: a frame that never animates
    engine::Vec2 finalAnchoredPosition{0, 0};
    WindowFrameAnimationMode mode = WindowFrameAnimationMode::MoveIn;
    engine::Vec2 moveOffset{0, 0};  // where it begins, from its final place
    engine::Curve animationCurve;
    float duration = 1;
    std::shared_ptr<WindowFrameAnimation> animationTemplate;  // its values take the place of those above
    bool playOnEnable = false;
    float delayTime = 0;

    void Preview();
    void SetDelayTime(float seconds) { delayTime = seconds; }
    void ResetPosition();

    void Created() override;
    void Enabled() override;
    void Update() override;
    void Disabled() override;

  private:
    bool Moves() const;
    bool Fades() const;
    void PlaceAtStart();
    void SetAlpha(float alpha);

    engine::Ref<engine::CanvasGroup> canvasGroup;
    engine::Ref<engine::RectTransform> rectTransform;
    float elapsedTime = -1;  // below 0: idle
};

class UIRotationHelper : public engine::Component {
    TARN_TYPE(UIRotationHelper, engine::Component, "UIRotationHelper")
  public:
    static void Describe(engine::TypeBuilder<UIRotationHelper>& type);

    engine::Curve rotationCurve;
    float angleOffset = 0;
    float duration = 0;
    std::vector<std::shared_ptr<WindowFrameAnimation>> animationList;
    float delayTime = 0;
    bool playOnEnable = false;

    void Preview();  // nothing while it turns
    void PlayAnim(const std::string& name);

    void Enabled() override;
    void Update() override;
    void Disabled() override;

  private:
    void Apply(float share);

    engine::Vec3 rotate{0, 0, 0}, originalAngle{0, 0, 0};
    float elapsedTime = -1;
};
