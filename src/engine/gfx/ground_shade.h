#pragma once
// The baked shadow of the ground, for characters that stand in it where the picture has no shadows of its own.

#include <memory>
#include <span>

#include "engine/base/maths.h"

namespace engine {

class Mesh;
class Renderer;
class Texture;

class GroundShade {
  public:
    // The widest thing in sight with a shadow mask is the ground, if the mask lies over it as seen from above.
    void Find(std::span<Renderer* const> seen);
    void Forget() { mask_ = nullptr; }

    const Texture* Mask() const { return mask_; }  // null: none, until the next Find
    const Vec4& Place() const { return place_; }   // from x and z in the world: scale x, z, offset x, z

  private:
    std::weak_ptr<const void> known_;  // the memory of the mesh that this was found for
    bool isFlat_ = false;
    Vec4 flat_{0, 0, 0, 0};

    const Texture* mask_ = nullptr;
    Vec4 place_{0, 0, 0, 0};
};

}  // namespace engine
