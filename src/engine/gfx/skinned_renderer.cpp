/*
 * Gives a mesh on bones its bounds and its palette of bone matrices, which it asks of a bone
 * source at most once per frame number.
 */
#include "engine/gfx/skinned_renderer.h"

#include "engine/scene/scene_object.h"

namespace engine {

void SkinnedRenderer::Describe(TypeBuilder<SkinnedRenderer>& type) {
    type.Fields<&SkinnedRenderer::mesh_, &SkinnedRenderer::localBounds_, &SkinnedRenderer::hasLocalBounds_>(
        fieldReadOnly);
}

void SkinnedRenderer::SetMesh(std::shared_ptr<Mesh> mesh) {
    mesh_ = std::move(mesh);
    BoundsChanged();
}

void SkinnedRenderer::SetBoneSource(Component* source) {
    bones_ = As<BoneSource>(source);
    // Both pointers are set or neither, so Palette can test source_ and then use bones_.
    source_ = bones_ ? source : nullptr;
}

void SkinnedRenderer::SetLocalBounds(const Bounds& bounds) {
    localBounds_ = bounds;
    hasLocalBounds_ = true;
    BoundsChanged();
}

// Arms reach farther than they do at rest.
Bounds SkinnedRenderer::LocalBounds() const {
    if (hasLocalBounds_ || !mesh_) return localBounds_;
    const Bounds& atRest = mesh_->GetBounds();
    // Thin sides grow by the longest one, since a limb can swing that way: extents of 1, 0.2 and
    // 0.3 become 1.2, 0.6 and 0.6.
    const float most = std::max({atRest.extents.x, atRest.extents.y, atRest.extents.z});
    return {atRest.center, glm::max(atRest.extents * 1.2f, Vec3(most * 0.6f))};
}

Bounds SkinnedRenderer::WorldBounds() const {
    return LocalBounds().Transformed(GetTransform()->LocalToWorld());
}

uint32_t SkinnedRenderer::Palette() {
    if (!source_) return DrawEntry::noPalette;
    // Later calls in the same frame get the stored palette.
    if (paletteFrame_ != BonePalettes::Frame()) {
        palette_ = bones_->PaletteFor(*this);
        paletteFrame_ = BonePalettes::Frame();
    }
    return palette_;
}

}  // namespace engine
