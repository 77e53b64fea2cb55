#pragma once
// Moves a text in the world along the curves of its template, after each Reset: up, aside, larger and smaller, and
// fading with its colour tags.

#include <string>
#include <string_view>

#include "engine/base/maths.h"
#include "engine/scene/component.h"

class HudText;

class UITweener : public engine::Component {
    TARN_TYPE(UITweener, engine::Component, "UITweener")
  public:
    static void Describe(engine::TypeBuilder<UITweener>& type);
    engine::Curve scaleCurve, YCurve, XCurve;  // over its time from 0 to 1
    float duration = 0;                        // seconds
    bool isRight = false;                      // else it drifts to the other side

    virtual void Reset();
    void Started() override;  // turns to the player's camera
    void Update() override;

  protected:
    // False once its time is over.
    bool Advance(float& share);
    void Move(float x, float y, float scale, engine::Vec3 extra = engine::Vec3(0));

  private:
    float timer = 0;
    engine::Vec3 originalPosition{0};
};

class UITranslation : public UITweener {
    TARN_TYPE(UITranslation, UITweener, "UITranslation")
  public:
    static void Describe(engine::TypeBuilder<UITranslation>& type);
    bool isFly2 = false;  // takes the second curves
    engine::Curve scaleCurve2, YCurve2, XCurve2;
    engine::Curve FontColorCurve;  // its alpha
    float randValueX = 0.5f, randValueY = 0.5f, randValueZ = 0.5f;

    static std::string ColorToHex(float alpha);  // two digits
    // Every opening colour tag ends in another alpha: "<color=#FF0000FF>" in "<color=#FF000080>".
    static std::string GetColorIndexGroup(std::string_view source, std::string_view hex);

    void Created() override;
    void Reset() override;
    void Update() override;

  private:
    engine::Ref<HudText> text;
    engine::Color colorFont;
    engine::Vec3 rand{0};
};
