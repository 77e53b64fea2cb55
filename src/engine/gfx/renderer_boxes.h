#pragma once
// The boxes of all enabled renderers in the world, side by side, so that a camera compares four at once with
// its view and touches nothing of what it doesn't see.

#include <vector>

#include "engine/gfx/frustum.h"
#include "engine/scene/change_list.h"

namespace engine {

class Renderer;

class RendererBoxes {
  public:
    static RendererBoxes& Get();

    void Add(Renderer* renderer);
    void Remove(Renderer* renderer);
    void Changed(Renderer* renderer);  // its box must be asked for again

    void Refresh();  // before the pictures of a frame

    // Those on the layers with something inside all planes.
    void Find(const Planes& planes, uint32_t layers, std::vector<Renderer*>& found) const;

    Bounds BoxOf(const Renderer& renderer) const;  // an enabled one
    const std::vector<Renderer*>& All() const { return renderers_; }

  private:
    using Lanes = float __attribute__((vector_size(16)));
    struct Four {
        Lanes corners[6];  // lowest x, y, z, highest x, y, z
    };
    void Store(size_t place, const Bounds& box);

    std::vector<Four> boxes_;
    std::vector<uint32_t> layers_;  // a bit each
    std::vector<Renderer*> renderers_;
    ChangeList<Renderer> changes_;
    uint32_t meshChanges_ = 0;
};

}  // namespace engine
