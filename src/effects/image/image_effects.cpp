/*
 * Draws full-screen picture effects by copying a source texture to a destination through a
 * material. PostEffectBase::Draw fetches the material for PEShader, lets the class fill it in
 * through SetParameters and then makes the copy, so the classes differ mainly in the values they
 * set. ColorFilter turns a chosen filter into a colour matrix and can fade over several frames;
 * TimedDistortion widens its radius for a set time and then disables itself.
 */
#include "effects/image/image_effects.h"

#include "core/log.h"
#include "engine/base/time.h"
#include "engine/platform/window.h"

using engine::Material;

std::shared_ptr<Material> PostEffectBase::CheckShaderAndCreateMaterial(
    const std::shared_ptr<engine::Shader>& shader, const std::shared_ptr<Material>& material) {
    if (!shader || !shader->IsSupported()) return nullptr;
    // The material is kept while the shader stays the same. A changed PEShader brings a new one,
    // on which a keyword set by SwitchFadeMode has to be set again; the parameters are refilled at
    // each draw anyway.
    return material && material->GetShader() == shader ? material : std::make_shared<Material>(shader);
}

const std::shared_ptr<Material>& PostEffectBase::OwnMaterial() {
    material_ = CheckShaderAndCreateMaterial(PEShader, material_);
    return material_;
}

void PostEffectBase::CheckResources() {
    if (!CheckSupport()) NotSupported();
}

bool PostEffectBase::CheckSupport() {
    if (!IsSupported())
        LogMgr::LogWarning("This platform does not support image effects or render textures.");
    return IsSupported();
}

void PostEffectBase::Draw(const std::shared_ptr<engine::RenderTexture>& source,
                          const engine::RenderTexture* destination) {
    Material* material = OwnMaterial().get();
    if (material) SetParameters(*material);
    // Also called with a null material when the shader is missing or unsupported, so the picture
    // still gets to the destination.
    engine::CopyPicture(source, destination, material);
}

void PostEffectBase::SetTimeAndSize(Material& material, float restart) {
    TimeX += engine::Time::Delta();
    // Wraps the clock past 100 to `restart`, which is 1 or 0 depending on the class. It advances
    // per draw, so two draws in one frame would count that frame twice.
    if (TimeX > 100) TimeX = restart;
    material.SetFloat("_TimeX", TimeX);
    SetSize(material);
}

void PostEffectBase::SetSize(Material& material) {
    const engine::Vec2 size = engine::Window::Size();
    material.SetVector("_ScreenResolution", {size.x, size.y, 0, 0});
}

// --- Colours

namespace {

// Percentages in the order of the names in SetParameters: three weights each for red, green and
// blue, then one constant for each of them.
constexpr ColorFilter::Mix unchanged{100, 0, 0, 0, 100, 0, 0, 0, 100, 0, 0, 0};

// The same weights in all three rows make the channels equal, hence grey. They add up to 100 in
// the uses below, such as 29.9 + 58.7 + 11.4, so white stays white.
constexpr ColorFilter::Mix Grey(float red, float green, float blue) {
    return {red, green, blue, red, green, blue, red, green, blue, 0, 0, 0};
}

ColorFilter::Mix MixFor(ColorFilter::filters filter) {
    using Filter = ColorFilter::filters;
    switch (filter) {
        case Filter::BlueLagoon:
            return {100, 102, 0, 18, 100, 4, 28, -26, 100, -64, 0, 12};
        case Filter::NightVision:
            return {200, -200, -200, 195, 4, -160, 200, -200, -200, -200, 10, -200};
        case Filter::Blindness_Achromatopsia:
            return Grey(29.9f, 58.7f, 11.4f);
        case Filter::BlackAndWhite_Blue:
            return Grey(0, 0, 100);
        case Filter::BlackAndWhite_Green:
            return Grey(0, 100, 0);
        case Filter::BlackAndWhite_Orange:
            return Grey(50, 50, 0);
        case Filter::BlackAndWhite_Red:
            return Grey(100, 0, 0);
        case Filter::BlackAndWhite_Yellow:
            return Grey(34, 66, 0);
        default:
            return unchanged;
    }
}

}  // namespace

void ColorFilter::Describe(engine::TypeBuilder<ColorFilter>& type) {
    type.Fields<&ColorFilter::PEShader, &ColorFilter::filterchoice, &ColorFilter::_FadeFX,
                &ColorFilter::_BlurRadius, &ColorFilter::MaxFade>();
}

void ColorFilter::Started() {
    PostEffectBase::Started();
    ChangeFilters();
}

void ColorFilter::ChangeFilters() {
    // The matrix isn't derived while drawing: a new filterchoice shows only after this has run.
    matrix_ = MixFor(filterchoice);
}

void ColorFilter::SwitchFadeMode(FadeMode mode) {
    if (const auto& material = OwnMaterial())
        material->SetKeyword("_DISTANCE_FADE_", mode == FadeMode::Distance);
}

// The sign of `flag` is the direction: 1 climbs from 0 to MaxFade, -1 sinks from MaxFade to 0.
void ColorFilter::StartFade(int flag) {
    if (flag > 0) ChangeFilters();
    _FadeFX = flag < 1 ? MaxFade : 0;
    fadeFlag = flag;
    // A fade still running has to stop first, or both would change _FadeFX each frame.
    fade_.Stop();
    StartRoutine(fade_, DoFade(flag));
}

engine::Routine ColorFilter::DoFade(int flag) {
    while (_FadeFX >= 0 && _FadeFX <= MaxFade) {
        // Moves 0.8 per second for a flag of 1, so a MaxFade of 0.4 is reached in about half a
        // second.
        _FadeFX += engine::Time::Delta() * 0.8f * static_cast<float>(flag);
        co_await engine::NextFrame();
    }
    // The last step overshoots the range, which is what ends the loop; this sets the exact end
    // value.
    _FadeFX = flag < 1 ? 0 : MaxFade;
    if (flag < 1) SetEnabled(false);
}

void ColorFilter::SetParameters(Material& material) {
    static constexpr const char* names[] = {"_Red_R",   "_Red_G",   "_Red_B",   "_Green_R",
                                            "_Green_G", "_Green_B", "_Blue_R",  "_Blue_G",
                                            "_Blue_B",  "_Red_C",   "_Green_C", "_Blue_C"};
    SetTimeAndSize(material, 1);
    // From percent to factor: 195 becomes 1.95 and -64 becomes -0.64. The names must keep the
    // order of Mix.
    for (size_t i = 0; i < matrix_.size(); ++i) material.SetFloat(names[i], matrix_[i] / 100);
    material.SetFloat("_FadeFX", _FadeFX);
    material.SetFloat("_BlurRadius", _BlurRadius);
}

// --- Shapes

void PostDistort::Describe(engine::TypeBuilder<PostDistort>& type) {
    type.Fields<&PostDistort::PEShader, &PostDistort::CenterX, &PostDistort::CenterY,
                &PostDistort::WaveIntensity, &PostDistort::NumberOfWaves, &PostDistort::_Radius>();
}

void PostDistort::SetParameters(Material& material) {
    SetTimeAndSize(material, 1);
    material.SetFloat("_CenterX", CenterX);
    material.SetFloat("_CenterY", CenterY);
    material.SetFloat("_WaveIntensity", WaveIntensity);
    material.SetFloat("_NumberOfWaves", static_cast<float>(NumberOfWaves));
    material.SetFloat("_Radius", _Radius);
}

void TimedDistortion::Describe(engine::TypeBuilder<TimedDistortion>& type) {
    type.Fields<&TimedDistortion::duration>();
}

void TimedDistortion::Enabled() {
    elapsed_ = 0;
    // Update overwrites _Radius, so the full value is kept here.
    reach_ = _Radius;
}

void TimedDistortion::Update() {
    elapsed_ += engine::Time::Delta();
    // Leaving here first also means that `duration` is above zero in the division below.
    if (elapsed_ >= duration || !IsSupported()) return SetEnabled(false);
    // Grows in step with time: a reach of 0.6 over 2 seconds stands at 0.15 after 0.5.
    _Radius = reach_ * elapsed_ / duration;
}

void TimedDistortion::Disabled() {
    // Puts the full radius back, or the next Enabled would take the last partial one as its reach.
    _Radius = reach_;
    // Taken out before the call, so it runs once and may set a successor itself.
    if (const auto callback = std::exchange(stopCallback_, {})) callback();
}

void GreenScreenPP::Describe(engine::TypeBuilder<GreenScreenPP>& type) {
    type.Field("shader", &GreenScreenPP::PEShader);
}

void BloodScreen::Describe(engine::TypeBuilder<BloodScreen>& type) {
    type.Field("shader", &BloodScreen::PEShader);
    type.Fields<&BloodScreen::Frequency, &BloodScreen::BloodWidth, &BloodScreen::BloodSmoothness,
                &BloodScreen::BloodColor, &BloodScreen::RadiusRate>();
}

void BloodScreen::SetParameters(Material& material) {
    // Sets the size alone; this effect doesn't advance TimeX.
    SetSize(material);
    material.SetColor("_Color", BloodColor);
    material.SetFloat("_Frequency", Frequency);
    material.SetFloat("_BloodWidth", BloodWidth);
    material.SetFloat("_BloodSmoothness", BloodSmoothness);
    material.SetFloat("_RadiusRate", RadiusRate);
}

void CameraFilterPack_Distortion::Describe(engine::TypeBuilder<CameraFilterPack_Distortion>& type) {
    using D = CameraFilterPack_Distortion;
    type.Field("SCShader", &D::PEShader);
    type.Fields<&D::WaveIntensity, &D::_Radius, &D::_AttenRadius>();
}

void CameraFilterPack_Distortion::Started() {
    // Asks IsSupported directly and not through CheckResources, so no warning is logged from here.
    if (!IsSupported()) NotSupported();
}

void CameraFilterPack_Distortion::SetParameters(Material& material) {
    SetTimeAndSize(material, 0);
    material.SetFloat("_WaveIntensity", WaveIntensity);
    material.SetFloat("_Radius", _Radius);
    material.SetFloat("_AttenRadius", _AttenRadius);
}
