#pragma once
// What is drawn: renderers in the scene, lights, and the step of the frame in which every camera draws them.
// A step in which nothing changed allocates nothing.

#include <memory>
#include <string>
#include <vector>

#include "engine/gfx/camera.h"
#include "engine/gfx/material.h"
#include "engine/gfx/mesh.h"

namespace engine {

// Base of everything that cameras see.
class Renderer : public Component {
    TARN_TYPE(Renderer, Component, "Renderer")
  public:
    static void Describe(TypeBuilder<Renderer>& type);

    // Shared with others; changing one changes them all.
    const std::vector<std::shared_ptr<Material>>& SharedMaterials() const { return materials_; }
    void SetSharedMaterials(std::vector<std::shared_ptr<Material>> materials);
    // Its own copies, made when they are first asked for.
    std::shared_ptr<Material> OwnMaterial(size_t index = 0);

    bool castsShadows = true, receivesShadows = true;
    int sortingOrder = 0;  // among transparent things, before distance counts

    virtual Bounds WorldBounds() const = 0;
    virtual size_t PartCount() const = 0;
    virtual void DrawPart(size_t part) const = 0;

    void Enabled() override;
    void Disabled() override;

  protected:
    Renderer() = default;

  private:
    std::vector<std::shared_ptr<Material>> materials_;
    std::vector<bool> isOwn_;
};

class MeshRenderer : public Renderer {
    TARN_TYPE(MeshRenderer, Renderer, "MeshRenderer")
  public:
    static void Describe(TypeBuilder<MeshRenderer>& type);

    const std::shared_ptr<Mesh>& GetMesh() const { return mesh_; }
    void SetMesh(std::shared_ptr<Mesh> mesh) { mesh_ = std::move(mesh); }

    Bounds WorldBounds() const override;
    size_t PartCount() const override { return mesh_ ? mesh_->Parts().size() : 0; }
    void DrawPart(size_t part) const override { mesh_->Draw(part); }
    void FieldsLoaded() override;

  private:
    std::shared_ptr<Mesh> mesh_;
    std::string shape_;  // a built-in mesh in place of an asset
};

class Light : public Component {
    TARN_TYPE(Light, Component, "Light")
  public:
    static void Describe(TypeBuilder<Light>& type);

    enum class Kind : uint8_t { Directional, Point, Spot };
    Kind kind = Kind::Directional;
    Color color;
    float intensity = 1;
    float range = 10, spotAngle = 30;
    uint32_t cullingMask = 0xffffffff;

    void Enabled() override;
    void Disabled() override;
};
const EnumInfo& DescribeEnum(Light::Kind);

struct RenderSettings {
    static RenderSettings& Get();
    Color ambientColor{0.42f, 0.46f, 0.52f, 1};
};

void RenderScene(Camera& camera);
void DrawFrame();  // step 10 of the frame: all cameras, then the overlay canvases

// The last frame's picture into a file; PNG, or JPEG when the name ends so. False, with a log line, when it
// fails.
bool SaveScreenshot(const std::string& path);

}  // namespace engine
