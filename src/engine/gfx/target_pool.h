#pragma once
// Textures to draw into for a moment, used again as soon as nobody holds them.

#include "engine/gfx/texture.h"

namespace engine {

class TargetPool {
  public:
    struct Wish {
        int width = 1, height = 1;
        bool hasColor = true, hasDepth = true;
        int samples = 1;
        friend bool operator==(const Wish&, const Wish&) = default;
    };
    // With whatever somebody left in it.
    static std::shared_ptr<RenderTexture> Take(const Wish& wish);
    static void FrameDone();  // those that nobody wanted for a while go
};

}  // namespace engine
