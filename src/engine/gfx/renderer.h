#pragma once
// What is drawn of the scene. Things without a material are drawn with the built-in shader "Lit".

#include <memory>
#include <string>
#include <vector>

#include "engine/gfx/material.h"
#include "engine/gfx/mesh.h"
#include "engine/scene/component.h"

namespace engine {

// Base of everything that cameras see.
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
    int sortingOrder = 0;  // among transparent things, before distance counts

    virtual Bounds WorldBounds() const = 0;
    virtual size_t PartCount() const = 0;
    virtual void DrawPart(size_t part) const = 0;

    static const std::vector<Renderer*>& All();  // enabled ones

    void Enabled() override;
    void Disabled() override;

  protected:
    Renderer() = default;

  private:
    std::vector<std::shared_ptr<Material>> materials_;
    std::vector<bool> isOwn_;
};

// Holds the mesh of an object for whatever works on it.
class MeshFilter : public Component {
    TARN_TYPE(MeshFilter, Component, "MeshFilter")
  public:
    static void Describe(TypeBuilder<MeshFilter>& type);
    std::shared_ptr<Mesh> mesh;
};

// Draws its own mesh or, without one, that of the MeshFilter on its object.
class MeshRenderer : public Renderer {
    TARN_TYPE(MeshRenderer, Renderer, "MeshRenderer")
  public:
    static void Describe(TypeBuilder<MeshRenderer>& type);

    const std::shared_ptr<Mesh>& GetMesh() const;
    void SetMesh(std::shared_ptr<Mesh> mesh) { mesh_ = std::move(mesh); }

    Bounds WorldBounds() const override;
    size_t PartCount() const override { return GetMesh() ? GetMesh()->Parts().size() : 0; }
    void DrawPart(size_t part) const override { GetMesh()->Draw(part); }
    void FieldsLoaded() override;

  private:
    std::shared_ptr<Mesh> mesh_;
    std::string shape_;  // a built-in mesh in place of an asset
    mutable Ref<MeshFilter> filter_;
};

}  // namespace engine
