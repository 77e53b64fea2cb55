#pragma once
// The energy orb: an image whose shader draws it filled up to a level. Images that share the material show the same one.

#include "engine/scene/component.h"

namespace engine {
class Material;
}

struct OrbVariable {
    static constexpr std::string_view FILL = "_Fill";
};

class OrbFill : public engine::Component {
    TARN_TYPE(OrbFill, engine::Component, "OrbFill")
  public:
    void SetUIEnergyBall(float value);
    float GetFill();  // 0 without an image or a material of its own

  private:
    engine::Material* TakeMaterial();

    std::shared_ptr<engine::Material> material;  // as it was last met
};
