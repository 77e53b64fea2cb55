#pragma once
// Draws a list of entries in as few calls as it can: neighbours that differ only in their place go together.

#include "engine/gfx/draw_list.h"
#include "engine/gfx/shader.h"

namespace engine {

class GroundShade;
class LightSet;
class ShadowMap;
struct Surroundings;

struct PassView {
    Matrix viewProjection;
    const Surroundings* surroundings = nullptr;  // none where nothing is lit
    const LightSet* lights = nullptr;            // likewise
    const ShadowMap* shadows = nullptr;
    const GroundShade* ground = nullptr;
    bool isDepthOnly = false;
};

class PicturePass {
  public:
    // The list and what it refers to stay as they are until both halves are drawn.
    void Begin(DrawList& list, const PassView& view);
    void DrawOpaque() { Draw(0, firstTransparent_); }
    void DrawTransparent() { Draw(firstTransparent_, calls_.size()); }

  private:
    struct Call {
        const DrawEntry* entry;
        const Material* material;
        DrawKeywords keywords;
        uint32_t firstInstance, instances;
        uint64_t lights;
        bool isMirrored;
        bool canRepeat;
    };
    // As the shaders read it: the upper rows of the matrix, and where the lightmap is. Of things on bones the
    // first number is their first bone.
    struct Instance {
        Vec4 rows[3];
        Vec4 lightmap;
    };

    void AddCalls(std::span<const DrawList::Item> items);
    void AddCall(const DrawEntry& entry);
    void Append(const DrawEntry& entry);
    void Draw(size_t begin, size_t end);
    void SetView(const ShaderProgram& program) const;
    void BindTextures(const ShaderProgram& program, const Call& call) const;

    PassView view_;
    DrawKeywords keywords_ = 0, shadowKeyword_ = 0;  // of all, and of what receives shadows
    Vec3 eye_{0, 0, 0};
    uint64_t number_ = 0;  // tells programs that have these values from those that don't
    std::vector<Call> calls_;
    std::vector<Instance> instances_;
    GpuBlocks blocks_;
    size_t firstTransparent_ = 0;
};

}  // namespace engine
