#pragma once
// Shows a thing by simpler renderers the smaller it is in the picture of the main camera, and not at all behind the
// last level.

#include <vector>

#include "engine/gfx/renderer.h"

namespace engine {

struct LodLevel {
    static void Describe(TypeBuilder<LodLevel>& type);
    float screenHeight = 0;  // the least share of the picture's height at which it is shown
    std::vector<Ref<Renderer>> renderers;
};

class LodGroup : public Component {
    TARN_TYPE(LodGroup, Component, "LodGroup")
  public:
    static void Describe(TypeBuilder<LodGroup>& type);

    std::vector<LodLevel> levels;  // the finest first
    float size = 1;                // height of the thing, before its object's scale

    static void ChooseAll();  // for the pictures of a frame

    void Enabled() override;
    void Disabled() override;

  private:
    int LevelFor(float share) const;  // -1: too small to be seen
    int NextLevel(float share) const;
    void Show(int level);

    static constexpr int nothingYet = -2;
    size_t place_ = 0;  // among all groups
    int shown_ = nothingYet;
};

}  // namespace engine
