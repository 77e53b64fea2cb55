/*
 * Turns the renderers in sight into draw entries, one for each part of their shape. Enabling a
 * renderer registers it with RendererBoxes, which holds its box in the world; CollectSeen takes
 * those found in sight and has each fill its entries through Collect and Prepare. The rest looks
 * after what they draw: materials shared or copied on demand, and a mesh that is the renderer's
 * own, a built-in one or that of a MeshFilter.
 */
#include "engine/gfx/renderer.h"

#include "engine/base/console.h"
#include "engine/gfx/renderer_boxes.h"
#include "engine/scene/scene_object.h"

namespace engine {

void Renderer::Describe(TypeBuilder<Renderer>& type) {
    type.Fields<&Renderer::materials_>(fieldReadOnly)
        .Fields<&Renderer::castsShadows, &Renderer::receivesShadows, &Renderer::sortingLayer,
                &Renderer::sortingOrder, &Renderer::lightmapIndex, &Renderer::lightmapScaleOffset,
                &Renderer::realtimeLightmapIndex, &Renderer::realtimeLightmapScaleOffset,
                &Renderer::usesLightProbes>();
}

const std::vector<Renderer*>& Renderer::All() {
    return RendererBoxes::Get().All();
}

void Renderer::Enabled() {
    RendererBoxes::Get().Add(this);
}

void Renderer::Disabled() {
    RendererBoxes::Get().Remove(this);
}

void Renderer::BoundsChanged() {
    RendererBoxes::Get().Changed(this);
}

// Reads the box by the renderer's place among the boxes, so it has to be enabled, and its box is
// as recent as the last Refresh.
void Renderer::Prepare(DrawEntry& entry, size_t material) const {
    entry.toWorld = &watch_.Watched()->LocalToWorld();
    // With 2 materials, part 0 gets the first, and parts 1, 2 and on the second.
    entry.material =
        materials_.empty() ? nullptr : materials_[std::min(material, materials_.size() - 1)].get();
    entry.lightmap = lightmapIndex;
    entry.lightmapScaleOffset = lightmapScaleOffset;
    entry.place = RendererBoxes::Get().BoxOf(*this);
    entry.sortingLayer = sortingLayer;
    entry.sortingOrder = sortingOrder;
    entry.number = static_cast<uint32_t>(InstanceId());
    entry.layer = static_cast<uint8_t>(Owner()->Layer());
    entry.castsShadows = castsShadows;
    entry.receivesShadows = receivesShadows;
}

void Renderer::Collect(DrawList& list) {
    const size_t parts = PartCount();
    // Sized before the loop, so that no entry moves while others are being added.
    entries_.resize(parts);
    for (size_t part = 0; part < parts; ++part) {
        DrawEntry& entry = entries_[part];
        Prepare(entry, part);
        entry.shape = Shape(part);
        // Palette is asked once for each Collect, and all parts share the answer.
        entry.palette = part == 0 ? Palette() : entries_[0].palette;
        list.Add(entry);
    }
}

// They lie all over the memory, so they are called in ahead.
void Renderer::CollectSeen(std::span<Renderer* const> seen, DrawList& list) {
    constexpr size_t ahead = 4;
    for (size_t i = 0; i < seen.size(); ++i) {
        // Two steps, 8 and 4 ahead: the second reads the entries' address out of the renderer
        // itself, which the first has called in by then.
        if (i + 2 * ahead < seen.size()) __builtin_prefetch(&seen[i + 2 * ahead]->materials_);
        if (i + ahead < seen.size()) {
            __builtin_prefetch(seen[i + ahead]->entries_.data(), 1);
            // Its last bytes tell whether it has moved.
            __builtin_prefetch(reinterpret_cast<const char*>(seen[i + ahead]->watch_.Watched() + 1) - 1);
        }
        // Set before isLeftOut is looked at, so a level that its LodGroup hides still counts as
        // seen.
        seen[i]->seenInFrame_ = frame_;
        if (!seen[i]->isLeftOut) seen[i]->Collect(list);
    }
}

void Renderer::SetSharedMaterials(std::vector<std::shared_ptr<Material>> materials) {
    materials_ = std::move(materials);
    // The new ones are shared again, so OwnMaterial has to copy them anew.
    isOwn_.clear();
}

std::shared_ptr<Material> Renderer::OwnMaterial(size_t index) {
    if (index >= materials_.size()) return nullptr;
    // New places start as false, meaning still shared. The mark keeps a second call from copying
    // the copy, which would lose changes made to the first.
    isOwn_.resize(materials_.size());
    if (!isOwn_[index] && materials_[index]) materials_[index] = materials_[index]->Copy();
    isOwn_[index] = true;
    return materials_[index];
}

void MeshFilter::Describe(TypeBuilder<MeshFilter>& type) {
    type.Fields<&MeshFilter::mesh_>(fieldReadOnly);
}

void MeshFilter::SetMesh(std::shared_ptr<Mesh> mesh) {
    mesh_ = std::move(mesh);
    // The renderer may be drawing this mesh, and its box doesn't follow by itself.
    if (auto* renderer = GetComponent<MeshRenderer>()) renderer->BoundsChanged();
}

void MeshRenderer::Describe(TypeBuilder<MeshRenderer>& type) {
    type.Fields<&MeshRenderer::mesh_, &MeshRenderer::shape_>(fieldReadOnly);
}

void MeshRenderer::FieldsLoaded() {
    // A mesh of its own goes before the name of a built-in one.
    if (mesh_ || shape_.empty()) return;
    mesh_ = Mesh::Builtin(shape_);
    if (!mesh_) LogError("{0}: there is no built-in mesh {1}", Owner()->Path(), shape_);
}

void MeshRenderer::SetMesh(std::shared_ptr<Mesh> mesh) {
    mesh_ = std::move(mesh);
    BoundsChanged();
}

const std::shared_ptr<Mesh>& MeshRenderer::GetMesh() const {
    if (mesh_) return mesh_;
    // Looked up again on each call until there is one, as the filter may be added later.
    if (!filter_) filter_ = GetComponent<MeshFilter>();
    // With no filter either, mesh_ is null here; returning it gives the reference something
    // lasting to refer to.
    return filter_ ? filter_->GetMesh() : mesh_;
}

Bounds MeshRenderer::WorldBounds() const {
    const Mesh* mesh = GetMesh().get();
    return mesh ? mesh->GetBounds().Transformed(GetTransform()->LocalToWorld())
                : Bounds{GetTransform()->Position(), zero3};
}

}  // namespace engine
