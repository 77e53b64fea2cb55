#include "engine/gfx/camera.h"
#include "engine/gfx/light.h"
#include "engine/gfx/material.h"
#include "engine/gfx/quality.h"
#include "engine/gfx/renderer.h"
#include "engine/gfx/shader_globals.h"
#include "engine/gfx/skinned_renderer.h"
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
    binder.Class<Shader>()
        .StaticMethod("Find", &Shader::Find)
        .StaticProperty("isSupported", &Shader::IsSupported);
    binder.Class<ShaderGlobals>("ShaderGlobals")
        .StaticMethod("SetFloat", &ShaderGlobals::SetFloat)
        .StaticMethod("SetVector", &ShaderGlobals::SetVector)
        .StaticMethod("SetColor", &ShaderGlobals::SetColor)
        .StaticMethod("SetTexture", &ShaderGlobals::SetTexture)
        .StaticMethod("SetKeyword", &ShaderGlobals::SetKeyword)
        .StaticMethod("GetFloat", &ShaderGlobals::GetFloat)
        .StaticMethod("GetVector", &ShaderGlobals::GetVector)
        .StaticMethod("GetColor", &ShaderGlobals::GetColor)
        .StaticMethod("HasKeyword", &ShaderGlobals::HasKeyword);
    binder.Class<Texture>().Property("width", &Texture::Width).Property("height", &Texture::Height);
    binder.Class<RenderTexture>().StaticMethod("Create", &RenderTexture::Create, true, 1);
}

void BindSettings(script::Binder& binder) {
    binder.Enum<LightmapMode>();
    binder.Class<Lightmap>().Constructor<>();
    binder.Class<RenderSettings>().StaticProperty("current", [] { return &RenderSettings::Get(); });
    binder.Class<Quality>("Quality")
        .StaticProperty("level", &Quality::Level, &Quality::SetLevel)
        .StaticProperty("names", &Quality::Names);
}

}  // namespace

void BindGfx(script::Binder& binder) {
    BindMaterials(binder);
    BindSettings(binder);
    binder.Function("DrawMesh", [](std::shared_ptr<Mesh> mesh, const Vec3& position, const Quat& rotation,
                                   const Vec3& scale, std::shared_ptr<Material> material, int layer) {
        DrawMesh(std::move(mesh), TransformMatrix(position, rotation, scale), std::move(material), layer);
    });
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
        .Property("bounds", &Renderer::WorldBounds)
        .Property("wasSeen", &Renderer::WasSeen);
    binder.Class<MeshFilter>().Setter("mesh", &MeshFilter::SetMesh);
    binder.Class<SkinnedRenderer>()
        .Setter("mesh", &SkinnedRenderer::SetMesh)
        .Setter("localBounds", &SkinnedRenderer::SetLocalBounds);
    binder.Class<MeshRenderer>().Setter("mesh", &MeshRenderer::SetMesh);
}

}  // namespace engine
