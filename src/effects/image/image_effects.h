#pragma once
// Changes to the whole picture, each with a shader of the content. Without one that works the picture stays as
// it is.

#include <array>

#include "engine/base/callback.h"
#include "engine/gfx/image_effect.h"
#include "engine/gfx/material.h"
#include "engine/reflect/enum.h"
#include "engine/scene/routine.h"

TARN_ENUM(FadeMode, int32_t, Normal, Distance)

class PostEffectBase : public engine::ImageEffect {
    TARN_TYPE(PostEffectBase, engine::ImageEffect, "PostEffectBase")
  public:
    std::shared_ptr<engine::Shader> PEShader;  // the kinds store it under names of their own

    // The given material while it fits the shader, else a new one; none without a shader that works.
    static std::shared_ptr<engine::Material> CheckShaderAndCreateMaterial(
        const std::shared_ptr<engine::Shader>& shader, const std::shared_ptr<engine::Material>& material);
    const std::shared_ptr<engine::Material>& OwnMaterial();

    void CheckResources();
    static bool CheckSupport();  // says so when the device has no image effects
    void NotSupported() { SetEnabled(false); }

    void Started() override { CheckResources(); }
    void Draw(const std::shared_ptr<engine::RenderTexture>& source,
              const engine::RenderTexture* destination) override;
    bool ReadsDepth() const override { return PEShader && PEShader->HasProperty("_DepthTexture"); }

  protected:
    PostEffectBase() = default;
    virtual void SetParameters(engine::Material& material) {}
    void SetTimeAndSize(engine::Material& material, float restart);
    static void SetSize(engine::Material& material);
    void DropMaterial() { material_ = nullptr; }

    float TimeX = 1;

  private:
    std::shared_ptr<engine::Material> material_;
};

// Mixes the colours anew, fading in and out.
class ColorFilter : public PostEffectBase {
    TARN_TYPE(ColorFilter, PostEffectBase, "ColorFilter")
  public:
    TARN_CLASS_ENUM(filters, int32_t, Normal, BlueLagoon, BlueMoon, RedWhite, NashVille, VintageYellow,
                    GoldenPink, DarkPink, PopRocket, RedSoftLight, YellowSunSet, Walden, WhiteShine, Fluo,
                    MarsSunRise, Amelie, BlueJeans, NightVision, BlueParadise, Blindness_Deuteranomaly,
                    Blindness_Protanopia, Blindness_Protanomaly, Blindness_Deuteranopia,
                    Blindness_Tritanomaly, Blindness_Achromatopsia, Blindness_Achromatomaly,
                    Blindness_Tritanopia, BlackAndWhite_Blue, BlackAndWhite_Green, BlackAndWhite_Orange,
                    BlackAndWhite_Red, BlackAndWhite_Yellow)
    // Percent: what red, green and blue take from each of them, and what is added.
    using Mix = std::array<float, 12>;

    static void Describe(engine::TypeBuilder<ColorFilter>& type);
    filters filterchoice = filters::Normal;  // ChangeFilters and StartFade take it over
    float _FadeFX = 0;
    float _BlurRadius = 0.1f;
    float MaxFade = 1;

    const Mix& Matrix9() const { return matrix_; }
    int FadeFlag() const { return fadeFlag; }
    void ChangeFilters();
    void SwitchFadeMode(FadeMode mode);
    void SetMaxFade(float value) { MaxFade = value; }
    void StartFade(int flag);  // 1: in; -1: out, and then it is switched off

    void Started() override;

  protected:
    void SetParameters(engine::Material& material) override;

  private:
    engine::Routine DoFade(int flag);

    Mix matrix_{100, 0, 0, 0, 100, 0, 0, 0, 100, 0, 0, 0};
    int fadeFlag = 0;
    engine::RoutineHandle fade_;
};

// Waves around a point.
class PostDistort : public PostEffectBase {
    TARN_TYPE(PostDistort, PostEffectBase, "PostDistort")
  public:
    static void Describe(engine::TypeBuilder<PostDistort>& type);
    float CenterX = 0, CenterY = 0;
    float WaveIntensity = 1;
    int NumberOfWaves = 5;
    float _Radius = 0;

  protected:
    void SetParameters(engine::Material& material) override;
};

// One wave that runs outwards after each time it is switched on, and switches itself off.
class TimedDistortion : public PostDistort {
    TARN_TYPE(TimedDistortion, PostDistort, "TimedDistortion")
  public:
    static void Describe(engine::TypeBuilder<TimedDistortion>& type);
    float duration = 1;  // seconds
    // Called once when it stops, for whatever reason, also when it can't run at all.
    void SetStopCallback(engine::Callback<void()> callback) { stopCallback_ = std::move(callback); }

    void Enabled() override;
    void Update() override;
    void Disabled() override;

  private:
    float elapsed_ = 0, reach_ = 0;
    engine::Callback<void()> stopCallback_;
};

class ShockWaveDistortion : public TimedDistortion {
    TARN_TYPE(ShockWaveDistortion, TimedDistortion, "ShockWaveDistortion")
};

class WaterDropDistortion : public TimedDistortion {
    TARN_TYPE(WaterDropDistortion, TimedDistortion, "WaterDropDistortion")
};

// Cuts out a colour.
class GreenScreenPP : public PostEffectBase {
    TARN_TYPE(GreenScreenPP, PostEffectBase, "GreenScreenPP")
  public:
    static void Describe(engine::TypeBuilder<GreenScreenPP>& type);
};

// Blood at the edges, for a role that is nearly dead.
class BloodScreen : public PostEffectBase {
    TARN_TYPE(BloodScreen, PostEffectBase, "BloodScreen")
  public:
    static void Describe(engine::TypeBuilder<BloodScreen>& type);
    float Frequency = 0, BloodWidth = 0, BloodSmoothness = 0;
    engine::Color BloodColor;
    float RadiusRate = 0;

  protected:
    void SetParameters(engine::Material& material) override;
};

// Bends the picture towards its edges, while souls are seen.
class CameraFilterPack_Distortion : public PostEffectBase {
    TARN_TYPE(CameraFilterPack_Distortion, PostEffectBase, "CameraFilterPack_Distortion")
  public:
    static void Describe(engine::TypeBuilder<CameraFilterPack_Distortion>& type);
    float WaveIntensity = 1;
    float _Radius = 0, _AttenRadius = 0;
    void Started() override;
    void Enabled() override { TimeX = 0; }
    void Disabled() override { DropMaterial(); }

  protected:
    void SetParameters(engine::Material& material) override;
};
