#include "engine/bind_engine.h"
#include "engine/gfx/camera.h"
#include "engine/gfx/light.h"
#include "engine/gfx/material.h"
#include "engine/gfx/renderer.h"
#include "engine/gfx/texture.h"
#include "engine/script/binder.h"

namespace engine {

// Scripts give properties by name.
template <>
struct script::Convert<PropertyId> : script::Convert<std::string_view> {
    static PropertyId Get(lua_State* L, int index) { return PropertyId(GetText(L, index)); }
};

namespace {

void BindMaterials(script::Binder& binder) {
    binder.Class<Material>()
        .Setter("shader", &Material::SetShader)
        .Method("Copy", &Material::Copy)
        .Method("HasProperty", &Material::HasProperty)
        .Method("GetFloat", &Material::GetFloat)
        .Method("GetVector", &Material::GetVector)
        .Method("GetColor", &Material::GetColor)
        .Method("GetTexture", &Material::GetTexture)
        .Method("SetFloat", &Material::SetFloat)
        .Method("SetVector", &Material::SetVector)
        .Method("SetColor", &Material::SetColor)
        .Method("SetTexture", &Material::SetTexture)
        .Method("SetKeyword", &Material::SetKeyword)
        .Method("HasKeyword", &Material::HasKeyword);
    binder.Class<Texture>().Property("width", &Texture::Width).Property("height", &Texture::Height);
    binder.Class<RenderTexture>().StaticMethod("Create", &RenderTexture::Create, true);
}

}  // namespace

void BindGfx(script::Binder& binder) {
    BindMaterials(binder);
    binder.Enum<Light::Kind>("Light.Kind").Enum<Camera::ClearKind>("Camera.ClearKind");
    binder.Class<Camera>()
        .StaticProperty("main", &Camera::Main)
        .Method("WorldToScreenPoint", &Camera::WorldToScreenPoint)
        .Method("WorldToViewportPoint", &Camera::WorldToViewportPoint)
        .Method("ScreenToWorldPoint", &Camera::ScreenToWorldPoint)
        .Method("Render", &Camera::Render);
    binder.Class<Renderer>()
        .Setter("materials", &Renderer::SetSharedMaterials)
        .Method("OwnMaterial", &Renderer::OwnMaterial, 0)
        .Property("bounds", &Renderer::WorldBounds);
    binder.Class<MeshRenderer>().Setter("mesh", &MeshRenderer::SetMesh);
}

}  // namespace engine
