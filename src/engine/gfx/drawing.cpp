#include "engine/gfx/drawing.h"

#include <algorithm>
#include <glm/gtc/matrix_transform.hpp>

#include "engine/base/file.h"
#include "engine/base/text.h"
#include "engine/base/time.h"
#include "engine/gfx/camera.h"
#include "engine/gfx/image_effect.h"
#include "engine/gfx/light.h"
#include "engine/gfx/lod_group.h"
#include "engine/gfx/picture_pass.h"
#include "engine/gfx/quality.h"
#include "engine/gfx/renderer.h"
#include "engine/gfx/renderer_boxes.h"
#include "engine/gfx/shader_globals.h"
#include "engine/gfx/shadow_map.h"
#include "engine/gfx/target_pool.h"
#include "engine/gfx/ui_renderer.h"
#include "engine/platform/window.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/world.h"

namespace engine {

namespace {

// What stands for the window while a camera needs to read its picture. None: the window itself.
std::shared_ptr<RenderTexture> screen;
bool isInFrame = false;

std::vector<ImageEffect*>& EffectsOf(const Camera& camera) {
    static std::vector<ImageEffect*> effects;  // kept for its room
    effects.clear();
    for (Component* component : camera.Owner()->Components()) {
        if (auto* effect = As<ImageEffect>(component); effect && effect->IsActiveAndEnabled())
            effects.push_back(effect);
    }
    return effects;
}

bool ReadsItsPicture(const Camera& camera) {
    return camera.needsDepthTexture || !EffectsOf(camera).empty();
}

void BeginPictures() {
    BonePalettes::BeginFrame();
    RendererBoxes::Get().Refresh();
}

DrawView ViewOf(const Camera& camera) {
    const Transform* eye = camera.GetTransform();
    return {&camera, eye->Position(), eye->Right(), eye->Up(), eye->Forward(), false};
}

void Clear(const Camera& camera) {
    using enum Camera::ClearKind;
    if (camera.clear == Nothing) return;
    // The sky covers it later, but a target's old picture needn't be kept.
    Device::Clear(camera.clear == DepthOnly ? nullptr : &camera.backgroundColor, true);
}

// Around the eye, as far away as anything is drawn.
void AddSky(const Camera& camera, DrawList& list) {
    static Matrix toWorld;
    static DrawEntry entry;
    const Material* sky = RenderSettings::Get().skybox.get();
    if (camera.clear != Camera::ClearKind::Sky || !sky) return;
    toWorld = TransformMatrix(list.View().eye, noRotation, Vec3(camera.farClip));
    entry.shape = Mesh::Builtin("cube")->Shape(0);
    entry.toWorld = &toWorld;
    entry.material = sky;
    entry.place = {list.View().eye, zero3};
    entry.receivesShadows = entry.castsShadows = false;
    list.Add(entry);
}

bool TakesShadows(const std::vector<Renderer*>& seen) {
    return std::any_of(seen.begin(), seen.end(), [](const Renderer* renderer) {
        if (!renderer->receivesShadows) return false;
        const auto& materials = renderer->SharedMaterials();
        const Material* material =
            materials.empty() || !materials[0] ? Material::Default().get() : materials[0].get();
        return material->GetShader() && material->GetShader()->Knows(DrawKeyword::Shadows);
    });
}

// How far things are, for transparent ones in front of them and for effects. The range is near and far end,
// and whether there is such a texture.
void KeepDepth(const Camera& camera, const std::shared_ptr<RenderTexture>& target) {
    static const PropertyId depthTexture = "_DepthTexture", depthRange = "_DepthRange";
    if (!target || camera.isOrthographic) return;
    const auto copy =
        TargetPool::Take({.width = target->Width(), .height = target->Height(), .hasColor = false});
    target->CopyDepthTo(*copy);
    ShaderGlobals::SetTexture(depthTexture, copy->Depth());
    ShaderGlobals::SetVector(depthRange, {std::max(camera.nearClip, 0.001f), camera.farClip, 1, 0});
}

void ForgetDepth() {
    static const PropertyId depthTexture = "_DepthTexture", depthRange = "_DepthRange";
    ShaderGlobals::SetTexture(depthTexture, nullptr);
    ShaderGlobals::SetVector(depthRange, {0, 0, 0, 0});
}

void ApplyEffects(const Camera& camera, const std::shared_ptr<RenderTexture>& target) {
    static std::vector<Ref<ImageEffect>> effects;  // one may change or remove others
    const std::vector<ImageEffect*>& present = EffectsOf(camera);
    effects.assign(present.begin(), present.end());
    if (effects.empty() || !target) return;
    target->Resolve();
    std::shared_ptr<RenderTexture> source = target;
    for (const Ref<ImageEffect>& effect : effects) {
        if (!effect) continue;
        const auto destination =
            TargetPool::Take({.width = target->Width(), .height = target->Height(), .hasDepth = false});
        try {
            effect->Draw(source, destination.get());
            source = destination;
        } catch (...) {
            World::Get().ReportException(effect.Get(), std::current_exception());
        }
    }
    if (source != target) CopyPicture(source, target.get());
}

void DrawPicture(Camera& camera, const std::shared_ptr<RenderTexture>& target) {
    static DrawList list;  // these are kept for their room
    static std::vector<Renderer*> seen;
    static LightSet lights;
    static ShadowMap shadows;
    static PicturePass pass;

    const Matrix viewProjection = camera.ProjectionMatrix() * camera.ViewMatrix();
    const Planes planes = PlanesOf(viewProjection);
    lights.Collect();
    RendererBoxes::Get().Find(planes, camera.cullingMask, seen);
    shadows.Draw(camera, TakesShadows(seen) ? lights.MainLight() : nullptr, pass);

    Device::SetTarget(target.get());
    Device::SetViewport(camera.PixelRect());
    Clear(camera);
    list.Begin(ViewOf(camera));
    Renderer::CollectSeen(seen, list);
    CollectDrawnMeshes(planes, list);
    CollectCanvases(&camera, planes, list);
    AddSky(camera, list);
    pass.Begin(list, {.viewProjection = viewProjection, .lights = &lights, .shadows = &shadows});
    pass.DrawOpaque();
    const bool readsPicture = ReadsItsPicture(camera);
    if (readsPicture) {
        KeepDepth(camera, target);
        Device::SetTarget(target.get());
    }
    pass.DrawTransparent();
    if (!readsPicture) return;
    ApplyEffects(camera, target);
    ForgetDepth();
}

void DrawOverlays() {
    static DrawList list;
    static PicturePass pass;
    const Vec2 size = Window::Size();
    const Matrix pixels = glm::orthoLH_NO(0.0f, size.x, 0.0f, size.y, -10000.0f, 10000.0f);
    Device::SetViewport({0, 0, size.x, size.y});
    list.Begin({});
    CollectCanvases(nullptr, PlanesOf(pixels), list);
    pass.Begin(list, {.viewProjection = pixels});
    pass.DrawTransparent();
}

}  // namespace

void DrawScene(Camera& camera) {
    if (!Device::IsReady()) return;
    if (!isInFrame) BeginPictures();
    const Ref<Camera> kept = &camera;
    camera.onBeforeDrawing(camera);
    if (!kept) return;
    DrawPicture(camera, camera.targetTexture ? camera.targetTexture : isInFrame ? screen : nullptr);
    if (camera.targetTexture) camera.targetTexture->Resolve();
    camera.onAfterDrawing(camera);
}

void DrawFrame() {
    if (!Device::IsReady()) return ForgetDrawnMeshes();
    static std::vector<Ref<Camera>> cameras;  // drawing runs hooks, which may change the list
    cameras.assign(Camera::All().begin(), Camera::All().end());
    const bool isRead = std::any_of(cameras.begin(), cameras.end(), [](const Ref<Camera>& camera) {
        return !camera->targetTexture && ReadsItsPicture(*camera);
    });
    const Vec2 size = Window::Size();
    if (isRead) {
        screen = TargetPool::Take({.width = static_cast<int>(size.x),
                                   .height = static_cast<int>(size.y),
                                   .samples = Quality::Current().samples});
    }
    const Color black{0, 0, 0, 1};
    Device::SetTarget(screen.get());
    Device::SetViewport({0, 0, size.x, size.y});
    Device::Clear(&black, true);  // cameras needn't cover everything
    isInFrame = true;
    Renderer::BeginFrame();
    LodGroup::ChooseAll();
    BeginPictures();
    for (const Ref<Camera>& camera : cameras) {
        if (!camera) continue;
        try {
            camera->Render();
        } catch (...) {
            World::Get().ReportException(camera.Get(), std::current_exception());
        }
    }
    isInFrame = false;
    if (screen) {
        screen->Resolve();
        CopyPicture(screen, nullptr);
        screen = nullptr;
    }
    Device::SetTarget(nullptr);
    DrawOverlays();
    ForgetDrawnMeshes();
    ForgetGoneCanvases();
    TargetPool::FrameDone();
    Device::FrameDone();
}

Picture ReadScreen() {
    Device::SetTarget(nullptr);
    Picture picture = Device::ReadPicture();
    for (size_t i = 3; i < picture.pixels.size(); i += 4) picture.pixels[i] = 255;  // nothing is behind it
    return picture;
}

bool SaveScreenshot(const std::string& path) {
    const Picture picture = ReadScreen();
    const std::string name = ToLower(path);
    const bool isJpeg = name.ends_with(".jpg") || name.ends_with(".jpeg");
    return ReplaceFile(path, isJpeg ? EncodeJpeg(picture) : EncodePng(picture));
}

}  // namespace engine
