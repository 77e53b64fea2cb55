/*
 * Supplies a skinned renderer with an animator's bone matrices and can freeze the mesh in its
 * present pose. Created registers this object as the renderer's bone source; PaletteFor and Bake
 * then get the animator through FindAnimator, which keeps what it found until ParentChanged or
 * BindTo replaces it.
 */
#include "engine/animation/skin_binding.h"

#include "engine/animation/animator.h"
#include "engine/scene/scene_object.h"

namespace engine {

void SkinBinding::Describe(TypeBuilder<SkinBinding>& type) {
    type.Fields<&SkinBinding::skin_>(fieldReadOnly);
}

void SkinBinding::Created() {
    if (auto* renderer = GetComponent<SkinnedRenderer>()) renderer->SetBoneSource(this);
}

void SkinBinding::ParentChanged() {
    if (!isFixed_) animator_ = nullptr;
}

void SkinBinding::BindTo(Animator* animator) {
    isFixed_ = animator != nullptr;
    animator_ = animator;
}

// With no animator above, the reference stays empty and each call walks up again.
Animator* SkinBinding::FindAnimator() const {
    if (!animator_) animator_ = Owner()->GetComponentInParent<Animator>(true);
    return animator_.Get();
}

uint32_t SkinBinding::PaletteFor(const SkinnedRenderer&) {
    Animator* animator = skin_ ? FindAnimator() : nullptr;
    return animator ? animator->PaletteFor(skin_) : DrawEntry::noPalette;
}

std::shared_ptr<Mesh> SkinBinding::Bake() const {
    const auto* renderer = GetComponent<SkinnedRenderer>();
    const Mesh* mesh = renderer ? renderer->GetMesh().get() : nullptr;
    if (!mesh) return nullptr;
    const auto copy = [](const auto& values) { return std::vector(values.begin(), values.end()); };
    MeshData data{.positions = copy(mesh->Positions()),
                  .normals = copy(mesh->Normals()),
                  .uv = copy(mesh->Uv()),
                  .uv2 = copy(mesh->Uv2()),
                  .colors = copy(mesh->Colors()),
                  .indices = copy(mesh->Indices()),
                  .parts = copy(mesh->Parts())};
    Animator* animator = skin_ ? FindAnimator() : nullptr;
    if (animator && mesh->Has(VertexPart::Joints) && mesh->Has(VertexPart::Weights)) {
        // Joints are bytes, so 256 matrices cover each index a vertex can hold; those that
        // PlaceSkin doesn't write stay identity.
        std::vector<Matrix> bones(256, Matrix(1));
        animator->PlaceSkin(skin_, bones);
        const Matrix toLocal = GetTransform()->WorldToLocal();
        for (Matrix& bone : bones) bone = toLocal * bone;
        for (size_t i = 0; i < data.positions.size(); ++i) {
            Matrix place(0);
            for (int part = 0; part < 4; ++part) {
                // Weights of 0.75 and 0.25 on bones shifted by 4 and 0 along x shift the point by
                // 3. This needs weights that add up to 1.
                place += bones[mesh->Joints()[i][static_cast<size_t>(part)]] * mesh->Weights()[i][part];
            }
            data.positions[i] = Vec3(place * Vec4(data.positions[i], 1));
            // The 3x3 part leaves the shift out; blended rotations shorten a vector, hence the
            // normalizing.
            if (!data.normals.empty()) data.normals[i] = Normalized(glm::mat3(place) * data.normals[i]);
        }
    }
    return Mesh::Create(data);
}

}  // namespace engine
