#pragma once
// Hangs the mesh of the skinned renderer on its object on the bones of an animator: the nearest one above,
// also after it has moved below another. Bones go by name, so one skin fits every skeleton that has them.

#include "engine/animation/skeleton.h"
#include "engine/gfx/skinned_renderer.h"

namespace engine {

class Animator;

class SkinBinding : public Component, public BoneSource {
    TARN_TYPE(SkinBinding, Component, "SkinBinding")
  public:
    static void Describe(TypeBuilder<SkinBinding>& type);

    const std::shared_ptr<Skin>& GetSkin() const { return skin_; }
    void SetSkin(std::shared_ptr<Skin> skin) { skin_ = std::move(skin); }
    // To this one, wherever it is; null: to the nearest above again.
    void BindTo(Animator* animator);

    // The mesh as it stands now, in the space of its renderer. None without a mesh.
    std::shared_ptr<Mesh> Bake() const;

    uint32_t PaletteFor(const SkinnedRenderer& renderer) override;
    void Created() override;
    void ParentChanged() override;

  private:
    Animator* FindAnimator() const;

    std::shared_ptr<Skin> skin_;
    mutable Ref<Animator> animator_;
    bool isFixed_ = false;
};

}  // namespace engine
