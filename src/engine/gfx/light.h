#pragma once
// Lights shine along the forward axis of their object (directional ones everywhere alike), on objects whose
// layers their mask names.

#include <vector>

#include "engine/scene/component.h"

namespace engine {

class Light : public Component {
    TARN_TYPE(Light, Component, "Light")
  public:
    static void Describe(TypeBuilder<Light>& type);

    enum class Kind : uint8_t { Directional, Point, Spot };
    Kind kind = Kind::Directional;
    Color color;
    float intensity = 1;
    float range = 10;      // of points and spots; there is nothing left of them at the end
    float spotAngle = 30;  // degrees from edge to edge
    uint32_t cullingMask = 0xffffffff;

    static const std::vector<Light*>& All();  // enabled ones

    void Enabled() override;
    void Disabled() override;
};
const EnumInfo& DescribeEnum(Light::Kind);

struct RenderSettings {
    static RenderSettings& Get();
    Color ambientColor{0.42f, 0.46f, 0.52f, 1};
};

class ShaderProgram;

// The lights as one camera's drawing needs them. An object gets the strongest few.
class LightSet {
  public:
    void Collect();
    // Tells the program, in use, what shines on things of this layer in this place.
    void Apply(const ShaderProgram& program, int layer, const Bounds& place) const;

  private:
    struct Source {
        Vec4 place;  // w: 1 for a place, 0 for a direction to come from
        Vec4 color;  // a: how fast it fades with the squared distance
        Vec4 cone;   // axis, and the cosine at the edge
        uint32_t mask;
        float range;
    };
    float StrengthAt(const Source& source, const Bounds& place) const;

    std::vector<Source> sources_;
    uint64_t collection_ = 0;
};

}  // namespace engine
