#include "engine/gfx/renderer.h"

#include "engine/base/console.h"
#include "engine/scene/scene_object.h"

namespace engine {

namespace {

std::vector<Renderer*>& Live() {
    static auto* live = new std::vector<Renderer*>;
    return *live;
}

}  // namespace

void Renderer::Describe(TypeBuilder<Renderer>& type) {
    type.Field("materials", &Renderer::materials_, fieldReadOnly)
        .Field("castsShadows", &Renderer::castsShadows)
        .Field("receivesShadows", &Renderer::receivesShadows)
        .Field("sortingOrder", &Renderer::sortingOrder);
}

const std::vector<Renderer*>& Renderer::All() {
    return Live();
}

void Renderer::Enabled() {
    Live().push_back(this);
}

void Renderer::Disabled() {
    std::erase(Live(), this);
}

void Renderer::SetSharedMaterials(std::vector<std::shared_ptr<Material>> materials) {
    materials_ = std::move(materials);
    isOwn_.clear();
}

std::shared_ptr<Material> Renderer::OwnMaterial(size_t index) {
    if (index >= materials_.size()) return nullptr;
    isOwn_.resize(materials_.size());
    if (!isOwn_[index] && materials_[index]) materials_[index] = materials_[index]->Copy();
    isOwn_[index] = true;
    return materials_[index];
}

void MeshFilter::Describe(TypeBuilder<MeshFilter>& type) {
    type.Field("mesh", &MeshFilter::mesh);
}

void MeshRenderer::Describe(TypeBuilder<MeshRenderer>& type) {
    type.Field("mesh", &MeshRenderer::mesh_, fieldReadOnly)
        .Field("shape", &MeshRenderer::shape_, fieldReadOnly);
}

void MeshRenderer::FieldsLoaded() {
    if (mesh_ || shape_.empty()) return;
    mesh_ = Mesh::Builtin(shape_);
    if (!mesh_) LogError("{0}: there is no built-in mesh {1}", Owner()->Path(), shape_);
}

const std::shared_ptr<Mesh>& MeshRenderer::GetMesh() const {
    if (mesh_) return mesh_;
    if (!filter_) filter_ = GetComponent<MeshFilter>();
    return filter_ ? filter_->mesh : mesh_;
}

Bounds MeshRenderer::WorldBounds() const {
    const Mesh* mesh = GetMesh().get();
    return mesh ? mesh->GetBounds().Transformed(GetTransform()->LocalToWorld())
                : Bounds{GetTransform()->Position(), zero3};
}

}  // namespace engine
