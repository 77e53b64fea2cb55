/*
 * Copies a picture into a target, plainly or through a material, and offers the latter as an
 * effect. CopyPicture copies pixels directly where it can and otherwise draws a quad with the
 * source as its main texture. MaterialEffect hands its material to it; without one the result is a
 * plain copy.
 */
#include "engine/gfx/image_effect.h"

#include "engine/gfx/gl.h"
#include "engine/gfx/material.h"
#include "engine/gfx/mesh.h"

namespace engine {

namespace {

// Needs no shader. False when it can't be done.
bool CopyPixels(const Texture& source, const RenderTexture* destination) {
    const auto* picture = dynamic_cast<const RenderTexture*>(&source);
    // Pixels are copied directly only between two render textures of equal size with one sample
    // each; the window, which is a null destination, goes through the quad.
    if (!picture || !destination || picture->Size() != destination->Size() ||
        std::max(picture->Samples(), destination->Samples()) > 1) {
        return false;
    }
    gl::CopyFrameBuffer(picture->FrameBuffer(), destination->FrameBuffer(), picture->Width(),
                        picture->Height(), GL_COLOR_BUFFER_BIT);
    return true;
}

}  // namespace

void CopyPicture(const std::shared_ptr<Texture>& source, const RenderTexture* destination, Material* material,
                 const Rect* place) {
    static const PropertyId mainTexture = "_MainTex";
    static auto* plain = new Material(Shader::Find("Copy"));
    if (!Device::IsReady()) return;
    if (material && !material->Program()) material = nullptr;  // a broken effect changes nothing
    Device::SetTarget(destination);
    const Vec2 size = Device::TargetSize();
    Device::SetViewport(place ? *place : Rect{0, 0, size.x, size.y});
    // A place may shift or stretch the picture, which only the quad can do.
    if (!material && !place && source && CopyPixels(*source, destination)) return;
    Material& used = material ? *material : *plain;
    used.SetTexture(mainTexture, source);
    if (used.Bind()) {
        const DrawShape shape = Mesh::Builtin("quad")->Shape(0);
        shape.mesh->Draw(shape.firstIndex, shape.indexCount);
    }
    used.SetTexture(mainTexture, nullptr);  // it is somebody else's
}

void MaterialEffect::Describe(TypeBuilder<MaterialEffect>& type) {
    type.Fields<&MaterialEffect::material>();
}

void MaterialEffect::Draw(const std::shared_ptr<RenderTexture>& source, const RenderTexture* destination) {
    CopyPicture(source, destination, material.get());
}

bool MaterialEffect::ReadsDepth() const {
    const auto& shader = material ? material->GetShader() : nullptr;
    // A material whose shader lacks this property doesn't make the camera copy its depth.
    return shader && shader->HasProperty("_DepthTexture");
}

}  // namespace engine
