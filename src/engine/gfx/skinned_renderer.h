#pragma once
// Draws a mesh that hangs on bones. Its bones are transforms of the scene, given one by one, or those of
// whoever moves a whole skeleton at once and knows them by name.

#include "engine/gfx/renderer.h"

namespace engine {

class SkinnedRenderer;

// A component that moves many bones, such as an animator, and tells where they are without scene objects for
// them. It is asked once in each frame in which a camera sees the renderer.
class BoneSource {
  public:
    virtual ~BoneSource() = default;
    // From the mesh to the world, for each bone that the mesh counts, through BonePalettes::Add; renderers
    // with the same bones and rest pose may share a palette. DrawEntry::noPalette leaves the mesh at rest.
    virtual uint32_t PaletteFor(const SkinnedRenderer& renderer) = 0;
};

class SkinnedRenderer : public Renderer {
    TARN_TYPE(SkinnedRenderer, Renderer, "SkinnedRenderer")
  public:
    static void Describe(TypeBuilder<SkinnedRenderer>& type);

    const std::shared_ptr<Mesh>& GetMesh() const { return mesh_; }
    void SetMesh(std::shared_ptr<Mesh> mesh);

    // The component must be a BoneSource; null: none.
    void SetBoneSource(Component* source);

    // The box around the mesh in its own space, whatever its pose; from the mesh when nobody sets it.
    Bounds LocalBounds() const;
    void SetLocalBounds(const Bounds& bounds);

    Bounds WorldBounds() const override;
    size_t PartCount() const override { return mesh_ ? mesh_->Parts().size() : 0; }
    DrawShape Shape(size_t part) const override { return mesh_->Shape(part); }
    void FieldsLoaded() override { BoundsChanged(); }

  protected:
    uint32_t Palette() override;

  private:
    std::shared_ptr<Mesh> mesh_;
    Ref<Component> source_;
    BoneSource* bones_ = nullptr;  // the same
    Bounds localBounds_;
    bool hasLocalBounds_ = false;
    uint32_t palette_ = 0, paletteFrame_ = 0;
};

}  // namespace engine
