#pragma once
// A change to the picture of the camera on the same object, after everything in it is drawn, with what earlier
// cameras left under it. Several work in the order of the components, each on what the one before it left. A
// camera that fills only a part of its target has only that part changed.

#include "engine/gfx/texture.h"
#include "engine/scene/component.h"

namespace engine {

class Material;

// The whole source into the destination, plainly or through a material, whose "_MainTex" it becomes. Without
// a destination into what the camera's picture goes to. `place` in pixels; none: all of it.
void CopyPicture(const std::shared_ptr<Texture>& source, const RenderTexture* destination,
                 Material* material = nullptr, const Rect* place = nullptr);

class ImageEffect : public Component {
    TARN_TYPE(ImageEffect, Component, "ImageEffect")
  public:
    static bool IsSupported() { return Device::IsReady(); }

    // Everything of the destination must be drawn: CopyPicture does it. Materials read from "_DepthTexture" how far
    // things are.
    virtual void Draw(const std::shared_ptr<RenderTexture>& source, const RenderTexture* destination) = 0;
    virtual bool ReadsDepth() const { return true; }  // which takes a copy of its own

  protected:
    ImageEffect() = default;
};

// Copies the picture through one material, for effects that need no code.
class MaterialEffect : public ImageEffect {
    TARN_TYPE(MaterialEffect, ImageEffect, "MaterialEffect")
  public:
    static void Describe(TypeBuilder<MaterialEffect>& type);
    std::shared_ptr<Material> material;
    void Draw(const std::shared_ptr<RenderTexture>& source, const RenderTexture* destination) override;
    bool ReadsDepth() const override;
};

}  // namespace engine
