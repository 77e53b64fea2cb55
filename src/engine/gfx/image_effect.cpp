#include "engine/gfx/image_effect.h"

#include "engine/gfx/material.h"
#include "engine/gfx/mesh.h"

namespace engine {

void CopyPicture(const std::shared_ptr<Texture>& source, const RenderTexture* destination, Material* material,
                 const Rect* place) {
    static const PropertyId mainTexture = "_MainTex";
    static auto* plain = new Material(Shader::Find("Copy"));
    if (!Device::IsReady()) return;
    Material& used = material ? *material : *plain;
    used.SetTexture(mainTexture, source);
    Device::SetTarget(destination);
    const Vec2 size = Device::TargetSize();
    Device::SetViewport(place ? *place : Rect{0, 0, size.x, size.y});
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

}  // namespace engine
