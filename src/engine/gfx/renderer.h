#pragma once
// What is drawn of the scene. Things without a material are drawn with the built-in shader "Lit".

#include <memory>
#include <string>
#include <vector>

#include "engine/gfx/draw_list.h"
#include "engine/gfx/material.h"
#include "engine/gfx/mesh.h"
#include "engine/scene/change_list.h"
#include "engine/scene/component.h"

namespace engine {

// Base of everything in the scene that cameras see. A camera asks only those renderers for entries whose box
// in the world it has in sight.
class Renderer : public Component {
    TARN_TYPE(Renderer, Component, "Renderer")
  public:
    static void Describe(TypeBuilder<Renderer>& type);

    // One for each part of the mesh; the last one serves all parts beyond. They are shared with others:
    // changing one changes them all.
    const std::vector<std::shared_ptr<Material>>& SharedMaterials() const { return materials_; }
    void SetSharedMaterials(std::vector<std::shared_ptr<Material>> materials);
    // Its own copies, made when they are first asked for.
    std::shared_ptr<Material> OwnMaterial(size_t index = 0);

    bool castsShadows = true, receivesShadows = true;
    int sortingLayer = 0, sortingOrder = 0;  // among transparent things and canvases, before distance counts

    // Which of the scene's lightmaps; below 0: none. The entry may arrive later.
    int lightmapIndex = -1;
    Vec4 lightmapScaleOffset{1, 1, 0, 0};  // of the second texture coordinates: scale x, y, offset x, y
    int realtimeLightmapIndex = -1;        // kept with the scene
    Vec4 realtimeLightmapScaleOffset{1, 1, 0, 0};
    bool usesLightProbes = true;  // likewise: levels bring no probes
    bool isLeftOut = false;       // by its LodGroup: another level is shown

    // Asked again when the object has moved, and after BoundsChanged.
    virtual Bounds WorldBounds() const = 0;
    // Adds what this view sees of it: by itself, all parts of its shape.
    virtual void Collect(DrawList& list);
    // Whether a camera had it in sight in the last frame.
    bool WasSeen() const { return seenInFrame_ == frame_; }

    static const std::vector<Renderer*>& All();  // enabled ones

    void Enabled() override;
    void Disabled() override;

    // For whoever draws
    static void CollectSeen(std::span<Renderer* const> seen, DrawList& list);
    static void BeginFrame() { ++frame_; }

  protected:
    Renderer() = default;

    void BoundsChanged();  // for other reasons than its own transform
    // The entry with everything that the fields above and the object say, for the material of that index.
    void Prepare(DrawEntry& entry, size_t material) const;

    virtual size_t PartCount() const { return 0; }
    virtual DrawShape Shape(size_t part) const { return {}; }
    virtual uint32_t Palette() { return DrawEntry::noPalette; }

  private:
    friend class RendererBoxes;

    std::vector<std::shared_ptr<Material>> materials_;
    std::vector<bool> isOwn_;
    std::vector<DrawEntry> entries_;
    ChangeWatch watch_;
    uint32_t place_ = 0;  // among the boxes of all renderers
    uint32_t seenInFrame_ = 0;
    static inline uint32_t frame_ = 1;
};

// Holds the mesh of an object for whatever works on it.
class MeshFilter : public Component {
    TARN_TYPE(MeshFilter, Component, "MeshFilter")
  public:
    static void Describe(TypeBuilder<MeshFilter>& type);
    const std::shared_ptr<Mesh>& GetMesh() const { return mesh_; }
    void SetMesh(std::shared_ptr<Mesh> mesh);

  private:
    std::shared_ptr<Mesh> mesh_;
};

// Draws its own mesh or, without one, that of the MeshFilter on its object.
class MeshRenderer : public Renderer {
    TARN_TYPE(MeshRenderer, Renderer, "MeshRenderer")
  public:
    static void Describe(TypeBuilder<MeshRenderer>& type);

    const std::shared_ptr<Mesh>& GetMesh() const;
    void SetMesh(std::shared_ptr<Mesh> mesh);

    Bounds WorldBounds() const override;
    void FieldsLoaded() override;

  protected:
    friend class MeshFilter;

    size_t PartCount() const override { return GetMesh() ? GetMesh()->Parts().size() : 0; }
    DrawShape Shape(size_t part) const override { return GetMesh()->Shape(part); }

  private:
    std::shared_ptr<Mesh> mesh_;
    std::string shape_;  // a built-in mesh in place of an asset
    mutable Ref<MeshFilter> filter_;
};

}  // namespace engine
