#pragma once
// Actions that fade a picture over the whole screen from one colour to another.

#include "engine/director/sequence_item.h"

namespace engine {
class Image;
}

namespace TarnGame {

class ScreenFade : public engine::GlobalAction {
    TARN_TYPE(ScreenFade, engine::GlobalAction, "TarnGame.ScreenFade")
  public:
    static void Describe(engine::TypeBuilder<ScreenFade>& type);
    engine::Color From, To;

    void FadeToColor(const engine::Color& from, const engine::Color& to, float transition);
    void Trigger() override;
    void UpdateTime(float time, float deltaTime) override;
    void End() override { Leave(); }
    void SetTime(float time, float deltaTime) override;
    void ReverseTrigger() override;
    void ReverseEnd() override;
    void Stop() override;

  protected:
    // What becomes of the picture outside of the action.
    enum class Outside : uint8_t { Off, StaysTo, Untouched };

    ScreenFade(bool toBlack, Outside outside);
    virtual engine::Image* Picture() const = 0;

  private:
    void Show(const engine::Color& color);
    void Leave();

    Outside outside_;
};

// Lays its picture on an object of a window, and switches it on and off.
class UiRootFade : public ScreenFade {
    TARN_TYPE(UiRootFade, ScreenFade, "TarnGame.UiRootFade")
  public:
    static void Describe(engine::TypeBuilder<UiRootFade>& type);
    engine::Ref<engine::SceneObject> uiRoot;
    void Created() override;

  protected:
    explicit UiRootFade(bool toBlack) : ScreenFade(toBlack, Outside::Off) {}
    engine::Image* Picture() const override;
};

class ScreenFadeToBlack : public UiRootFade {
    TARN_TYPE(ScreenFadeToBlack, UiRootFade, "TarnGame.ScreenFadeToBlack")
  public:
    ScreenFadeToBlack() : UiRootFade(true) {}
};

class ScreenFadeToClear : public UiRootFade {
    TARN_TYPE(ScreenFadeToClear, UiRootFade, "TarnGame.ScreenFadeToClear")
  public:
    ScreenFadeToClear() : UiRootFade(false) {}
};

// Colours the black screen of a cutscene, which shows only while somebody else has switched it on.
class BlackScreenFade : public ScreenFade {
    TARN_TYPE(BlackScreenFade, ScreenFade, "TarnGame.BlackScreenFade")
  public:
    static void Describe(engine::TypeBuilder<BlackScreenFade>& type);
    engine::Ref<engine::SceneObject> target;
    engine::Ref<engine::Image> image;  // that of the target, once it is there
    void Created() override;

  protected:
    using ScreenFade::ScreenFade;
    engine::Image* Picture() const override { return image.Get(); }
};

class CutsceneBlackScreenToBlack : public BlackScreenFade {
    TARN_TYPE(CutsceneBlackScreenToBlack, BlackScreenFade, "TarnGame.CutsceneBlackScreenToBlack")
  public:
    CutsceneBlackScreenToBlack() : BlackScreenFade(true, Outside::StaysTo) {}
};

class CutsceneBlackScreenToClear : public BlackScreenFade {
    TARN_TYPE(CutsceneBlackScreenToClear, BlackScreenFade, "TarnGame.CutsceneBlackScreenToClear")
  public:
    CutsceneBlackScreenToClear() : BlackScreenFade(false, Outside::Untouched) {}
};

}  // namespace TarnGame
