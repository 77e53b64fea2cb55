/*
 * Makes materials, shaders, textures, cameras, renderers and quality settings usable from Lua.
 * BindGfx is the way in: it binds the materials and the settings through two helpers, then the
 * drawing function, the camera and the renderers itself. What is bound as a setter or a getter
 * alone goes only that way through these calls.
 */
#include "engine/gfx/camera.h"
#include "engine/gfx/light.h"
#include "engine/gfx/material.h"
#include "engine/gfx/quality.h"
#include "engine/gfx/render_settings.h"
#include "engine/gfx/renderer.h"
#include "engine/gfx/shader_globals.h"
#include "engine/gfx/skinned_renderer.h"
#include "engine/gfx/texture.h"
#include "engine/script/binder.h"

namespace engine {

// Scripts give properties by name.
template <>
struct script::Convert<PropertyId> : script::Convert<std::string_view> {
    // Turns the script's text into a PropertyId on each call, so GetFloat and its like take a
    // plain name. The specialization must stay above the bindings that use it, or the general
    // template would be instantiated first.
    static PropertyId Get(lua_State* L, int index) { return PropertyId(GetText(L, index)); }
};

namespace {

void BindMaterials(script::Binder& binder) {
    binder.Class<Material>()
        .Setters<&Material::SetShader>()
        .Methods<&Material::Copy, &Material::HasProperty, &Material::GetFloat, &Material::GetVector,
                 &Material::GetColor, &Material::GetTexture, &Material::SetFloat, &Material::SetVector,
                 &Material::SetColor, &Material::SetTexture, &Material::SetKeyword, &Material::HasKeyword>()
        .TakesNil();
    binder.Class<Shader>().Methods<&Shader::Find>().StaticProperty("isSupported", &Shader::IsSupported);
    binder.Class<ShaderGlobals>("ShaderGlobals")
        .Methods<&ShaderGlobals::SetFloat, &ShaderGlobals::SetVector, &ShaderGlobals::SetColor,
                 &ShaderGlobals::SetTexture>()
        .TakesNil()
        .Methods<&ShaderGlobals::SetKeyword, &ShaderGlobals::GetFloat, &ShaderGlobals::GetVector,
                 &ShaderGlobals::GetColor, &ShaderGlobals::HasKeyword>();
    // Both have a getter only, so a script can't resize a texture through them.
    binder.Class<Texture>().Property("width", &Texture::Width).Property("height", &Texture::Height);
    binder.Class<RenderTexture>().StaticMethod("Create", &RenderTexture::Create, true, 1);
}

void BindSettings(script::Binder& binder) {
    binder.Class<Lightmap>().Constructor<>();
    // Hands out the address of the settings themselves, so what a script changes there holds for
    // the engine too.
    binder.Class<RenderSettings>().StaticProperty("current", [] { return &RenderSettings::Get(); });
    // The level can be read and set, the names only read.
    binder.Class<Quality>("Quality")
        .StaticProperty("level", &Quality::Level, &Quality::SetLevel)
        .StaticProperty("names", &Quality::Names);
}

}  // namespace

void BindGfx(script::Binder& binder) {
    BindMaterials(binder);
    BindSettings(binder);
    // Scripts give place, turn and size apart; they become one matrix here. The mesh and the
    // material arrive as shared pointers of this call's own and are moved on, which spares another
    // count of references.
    binder.Function("DrawMesh", [](std::shared_ptr<Mesh> mesh, const Vec3& position, const Quat& rotation,
                                   const Vec3& scale, std::shared_ptr<Material> material, int layer) {
        DrawMesh(std::move(mesh), TransformMatrix(position, rotation, scale), std::move(material), layer);
    });
    binder.Class<Camera>()
        .StaticProperty("main", &Camera::Main)
        .Methods<&Camera::WorldToScreenPoint, &Camera::WorldToViewportPoint, &Camera::ScreenToWorldPoint,
                 &Camera::Render>();
    binder.Class<Renderer>()
        .Setter("materials", &Renderer::SetSharedMaterials)
        .Method("OwnMaterial", &Renderer::OwnMaterial, 0)
        .Property("bounds", &Renderer::WorldBounds)
        .Property("wasSeen", &Renderer::WasSeen);
    binder.Class<MeshFilter>().Setters<&MeshFilter::SetMesh>();
    binder.Class<SkinnedRenderer>().Setters<&SkinnedRenderer::SetMesh, &SkinnedRenderer::SetLocalBounds>();
    binder.Class<MeshRenderer>().Setters<&MeshRenderer::SetMesh>();
}

}  // namespace engine
