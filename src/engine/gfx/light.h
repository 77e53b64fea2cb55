#pragma once
// Lights shine along the forward axis of their object (directional ones everywhere alike), on objects whose
// layers their mask names.

#include <array>
#include <vector>

#include "engine/scene/component.h"

namespace engine {

class Light : public Component {
    TARN_TYPE(Light, Component, "Light")
  public:
    static void Describe(TypeBuilder<Light>& type);

    TARN_CLASS_ENUM(Kind, uint8_t, Directional, Point, Spot)
    Kind kind = Kind::Directional;
    Color color;
    float intensity = 1;
    float range = 10;      // of points and spots; there is nothing left of them at the end
    float spotAngle = 30;  // degrees from edge to edge
    uint32_t cullingMask = 0xffffffff;
    bool castsShadows = true;  // the brightest directional light does, at the higher quality levels

    static const std::vector<Light*>& All();  // enabled ones

    void Enabled() override;
    void Disabled() override;
};

class Camera;
class ShaderProgram;

// The lights as one camera's drawing needs them. An object gets the strongest few.
class LightSet {
  public:
    static constexpr size_t mostLights = 4;  // as the shaders have places for

    // Those that shine on something that the camera sees.
    void Collect(const Camera& camera);
    // What shines on things of this layer in this place, as a number.
    uint64_t Choose(int layer, const Bounds& place) const;
    // Tells the program, in use, what was chosen.
    void Apply(const ShaderProgram& program, uint64_t chosen) const;

    // The directional light that casts shadows: what the camera's stage names, else the brightest. Null when there is
    // none.
    const Light* MainLight() const { return mainLight_; }

  private:
    struct Source {
        Vec4 place;  // w: 1 for a place, 0 for a direction to come from
        Vec4 color;  // a: how fast it fades with the squared distance
        Vec4 cone;   // axis, and the cosine at the edge
        uint32_t mask;
        float range;
    };
    float StrengthAt(const Source& source, const Bounds& place) const;
    uint64_t ChooseAmongAll(int layer, const Bounds& place) const;

    std::vector<Source> sources_;
    bool isSameEverywhere_ = true;
    std::array<uint64_t, 32> chosen_{};  // for each layer, while it is
    const Light* mainLight_ = nullptr;
    size_t mainSource_ = 0;
    uint64_t collection_ = 0;
};

}  // namespace engine
