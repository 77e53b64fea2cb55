/*
 * Draws what cameras see and puts the frame's picture together. DrawFrame chooses the window or a
 * screen texture as the shared target, lets the cameras render one by one, lays the overlay
 * canvases on top and copies a screen texture to the window. DrawScene does one camera: hook,
 * DrawThings, ApplyEffects where the target is a texture, then the other hook. Outside a frame it
 * also prepares bones and boxes itself. Hooks and effects may destroy the camera, so its reference
 * is tested again after them.
 */
#include "engine/gfx/drawing.h"

#include <algorithm>
#include <array>
#include <glm/gtc/matrix_transform.hpp>
#include <memory_resource>

#include "engine/base/console.h"
#include "engine/base/file.h"
#include "engine/base/text.h"
#include "engine/base/time.h"
#include "engine/gfx/camera.h"
#include "engine/gfx/ground_shade.h"
#include "engine/gfx/image_effect.h"
#include "engine/gfx/light.h"
#include "engine/gfx/lod_group.h"
#include "engine/gfx/picture_pass.h"
#include "engine/gfx/quality.h"
#include "engine/gfx/render_settings.h"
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

// What stands for the window while a camera needs to read its picture, or edges are to be smooth. None: the window
// itself.
std::shared_ptr<RenderTexture> screen;
// Set while DrawFrame prepares and goes through its cameras: DrawScene then uses the shared screen
// and leaves BeginPictures to the frame.
bool isInFrame = false;

bool IsEffect(Component* component) {
    return As<ImageEffect>(component) && component->IsActiveAndEnabled();
}

// Effects and depth copies both need the picture in a texture, so one such camera that draws to
// the window makes TakeScreen provide one.
bool ReadsItsPicture(const Camera& camera) {
    const auto& components = camera.Owner()->Components();
    return camera.needsDepthTexture || std::any_of(components.begin(), components.end(), IsEffect);
}

bool ReadsDepth(const Camera& camera) {
    const auto& components = camera.Owner()->Components();
    const auto reads = [](Component* component) {
        return IsEffect(component) && As<ImageEffect>(component)->ReadsDepth();
    };
    return camera.needsDepthTexture || std::any_of(components.begin(), components.end(), reads);
}

// What a picture is put together in serves one camera at a time.
class Busy {
  public:
    // DrawThings holds one for its whole run, and the destructor clears the flag even when an
    // exception ends it. A second picture begun meanwhile would overwrite the static list, lights
    // and pass of the first, so DrawScene refuses. Hooks and effects run outside it.
    Busy() { isOn_ = true; }
    ~Busy() { isOn_ = false; }
    static bool IsOn() { return isOn_; }

  private:
    static inline bool isOn_ = false;
};

void BeginPictures() {
    BonePalettes::BeginFrame();
    RendererBoxes::Get().Refresh();
}

DrawView ViewOf(const Camera& camera) {
    const Transform* eye = camera.GetTransform();
    return {&camera, eye->Position(), eye->Right(), eye->Up(), eye->Forward(), false};
}

// A texture keeps its colours multiplied with their alpha, as everything that is drawn into it leaves them.
Color BackgroundOf(const Camera& camera) {
    // With a target, (1, 0.5, 0) at alpha 0.5 becomes (0.5, 0.25, 0, 0.5); for the window the
    // colour stays as set.
    const Color& color = camera.backgroundColor;
    if (!camera.targetTexture) return color;
    return {color.r * color.a, color.g * color.a, color.b * color.a, color.a};
}

void Clear(const Camera& camera) {
    using enum Camera::ClearKind;
    if (camera.clear == Nothing) return;
    const engine::Color color = BackgroundOf(camera);
    // The sky covers it later, but a target's old picture needn't be kept.
    Device::Clear(camera.clear == DepthOnly ? nullptr : &color, true);
}

// Around the eye, as far away as anything is drawn.
void AddSky(const Camera& camera, DrawList& list) {
    // The list refers to entries and their matrices by pointer, so both must outlive this call.
    // One of each is enough while only one picture is put together at a time.
    static Matrix toWorld;
    static DrawEntry entry;
    const Material* sky = camera.GetSurroundings().skybox.get();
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

using DepthPicture = std::shared_ptr<RenderTexture>;  // how far things are

DepthPicture CopyDepth(const RenderTexture& target, const Rect& part) {
    const int width = static_cast<int>(part.width), height = static_cast<int>(part.height);
    const auto copy = TargetPool::Take({.width = width, .height = height, .hasColor = false});
    target.CopyDepthTo(*copy, static_cast<int>(part.x), static_cast<int>(part.y));
    return copy;
}

// For transparent things in front of others and for effects. The range is near and far end, whether there is such a
// texture, and whether it counts metres evenly, as without perspective.
void ShowDepth(const Camera& camera, const DepthPicture& depth) {
    static const PropertyId depthTexture = "_DepthTexture", depthRange = "_DepthRange";
    // Perspective needs a near end above zero. Near 0 and far 100 give (0.001, 100, 1, 0) with
    // perspective and (0, 100, 1, 1) without.
    const float nearest = camera.isOrthographic ? camera.nearClip : std::max(camera.nearClip, 0.001f);
    ShaderGlobals::SetTexture(depthTexture, depth ? depth->Depth() : nullptr);
    ShaderGlobals::SetVector(
        depthRange,
        depth ? Vec4(nearest, camera.farClip, 1, static_cast<float>(camera.isOrthographic)) : Vec4(0));
}

// What a camera fills of its target, in whole pixels.
Rect PartOf(const Camera& camera, const RenderTexture& target) {
    const Rect rect = camera.PixelRect();
    const Vec2 size(target.Width(), target.Height());
    const Vec2 begin = glm::trunc(Vec2(rect.x, rect.y)),
               end = begin + glm::trunc(Vec2(rect.width, rect.height));
    // On a target 100 wide, x 10.7 and width 100.9 become 10 to 110, then 10 to 100, so the width
    // is 90. A rectangle wholly outside ends with a width or height of 0, which ApplyEffects
    // skips.
    const Vec2 low = glm::clamp(begin, Vec2(0), size), high = glm::clamp(end, low, size);
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

// The part as a picture of its own.
std::shared_ptr<RenderTexture> CutOut(const std::shared_ptr<RenderTexture>& target, const Rect& part) {
    const int width = static_cast<int>(part.width), height = static_cast<int>(part.height);
    const auto picture = TargetPool::Take({.width = width, .height = height, .hasDepth = false});
    // The whole target is drawn shifted, so that the part falls on 0, 0: for a part at 100, 50 the
    // viewport begins at -100, -50, and what reaches beyond the small picture is cut off.
    const Rect whole{-part.x, -part.y, target->Size().x, target->Size().y};
    CopyPicture(target, picture.get(), nullptr, &whole);
    return picture;
}

void ApplyEffects(const Camera& camera, const std::shared_ptr<RenderTexture>& target, DepthPicture depth) {
    // An effect may change or remove others, and have other cameras draw.
    std::array<std::byte, 256> room;
    std::pmr::monotonic_buffer_resource memory(room.data(), room.size());
    std::pmr::vector<Ref<ImageEffect>> effects(&memory);
    for (Component* component : camera.Owner()->Components()) {
        if (IsEffect(component)) effects.emplace_back(As<ImageEffect>(component));
    }
    const Rect part = PartOf(camera, *target);
    if (effects.empty() || part.width == 0 || part.height == 0) return;
    target->Resolve();
    const bool isWhole = Vec2(part.width, part.height) == target->Size();
    std::shared_ptr<RenderTexture> source = isWhole ? target : CutOut(target, part);
    // Effects on a cut-out read depth with the same coordinates as the picture, so it must be cut
    // the same way.
    if (!isWhole && depth) depth = CopyDepth(*depth, part);
    const std::shared_ptr<RenderTexture> first = source;
    for (const Ref<ImageEffect>& effect : effects) {
        if (!effect) continue;
        // Set again for each effect, as one before it may have had another camera draw, which
        // changes these globals.
        ShowDepth(camera, depth);
        const auto destination =
            TargetPool::Take({.width = source->Width(), .height = source->Height(), .hasDepth = false});
        try {
            effect->Draw(source, destination.get());
            // Reached only when Draw succeeds: after an effect that throws, the next one gets the
            // same source.
            source = destination;
        } catch (...) {
            World::Get().ReportException(effect.Get(), std::current_exception());
        }
    }
    if (source != first) CopyPicture(source, target.get(), nullptr, isWhole ? nullptr : &part);
}

// Gives how far things are, if somebody wants to know.
DepthPicture DrawThings(Camera& camera, const std::shared_ptr<RenderTexture>& target) {
    const Busy busy;
    static DrawList list;  // these are kept for their room
    static std::vector<Renderer*> seen;
    static LightSet lights;
    static ShadowMap shadows;
    static PicturePass pass;
    static GroundShade ground;

    const Matrix viewProjection = camera.ProjectionMatrix() * camera.ViewMatrix();
    const Planes planes = PlanesOf(viewProjection);
    lights.Collect(camera);
    RendererBoxes::Get().Find(planes, camera.cullingMask, seen);
    // Shadows come first: they use the same pass that Begin fills for the camera below, and the
    // ground's baked shadow is looked for only when no shadow map came of it.
    shadows.Draw(camera, TakesShadows(seen) ? lights.MainLight() : nullptr, pass);
    ground.Forget();
    if (!shadows.IsThere()) ground.Find(seen);

    Device::SetTarget(target.get());
    Device::SetViewport(camera.PixelRect());
    Clear(camera);
    list.Begin(ViewOf(camera));
    Renderer::CollectSeen(seen, list);
    CollectDrawnMeshes(planes, list);
    CollectCanvases(&camera, planes, list);
    AddSky(camera, list);
    pass.Begin(list, {.viewProjection = viewProjection,
                      .surroundings = &camera.GetSurroundings(),
                      .lights = &lights,
                      .shadows = &shadows,
                      .ground = &ground});
    pass.DrawOpaque();
    DepthPicture depth;
    // Taken between opaque and transparent things, so that the latter can read what lies behind
    // them. It is the whole target from 0, 0, because one with several samples can't be copied
    // from elsewhere; ApplyEffects cuts out the part later.
    if (target && ReadsDepth(camera)) {
        depth = CopyDepth(*target, {0, 0, target->Size().x, target->Size().y});
        Device::SetTarget(target.get());
    }
    ShowDepth(camera, depth);
    pass.DrawTransparent();
    return depth;
}

std::shared_ptr<RenderTexture> TakeScreen(std::span<const Ref<Camera>> cameras) {
    bool isRead = false;
    int samples = Quality::Current().samples;
    for (const Ref<Camera>& camera : cameras) {
        if (camera->targetTexture) continue;
        isRead = isRead || ReadsItsPicture(*camera);
        if (!camera->antiAliasing) samples = 1;
    }
    // Cameras with a texture of their own don't count. One window camera without antiAliasing
    // brings the samples down to 1 for all that share the screen, and then a texture is taken only
    // if one of them reads its picture.
    if (!isRead && samples == 1) return nullptr;
    const Vec2 size = Window::Size();
    return TargetPool::Take(
        {.width = static_cast<int>(size.x), .height = static_cast<int>(size.y), .samples = samples});
}

void DrawOverlays() {
    static DrawList list;
    static PicturePass pass;
    const Vec2 size = Window::Size();
    // One unit is one pixel, with 0, 0 at the lower left and y upwards.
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
    if (Busy::IsOn()) {
        return LogError("{0} can't draw while another camera asks what there is to be seen",
                        camera.Owner()->Path());
    }
    if (!isInFrame) BeginPictures();
    const Ref<Camera> kept = &camera;
    camera.onBeforeDrawing(camera);
    if (!kept) return;
    RendererBoxes::Get().Refresh();  // for what the hook has moved, shown or hidden
    // Null means the window. Outside a frame a camera without a texture draws straight there, with
    // no depth copy and no effects.
    const auto target = camera.targetTexture ? camera.targetTexture : isInFrame ? screen : nullptr;
    const DepthPicture depth = DrawThings(camera, target);
    if (target) ApplyEffects(camera, target, depth);
    if (!kept) return;
    if (depth) ShowDepth(camera, nullptr);
    if (camera.targetTexture) camera.targetTexture->Resolve();
    camera.onAfterDrawing(camera);
}

void DrawFrame() {
    // Meshes given for this frame are dropped even when nothing can be drawn, or they would pile
    // up.
    if (!Device::IsReady()) return ForgetDrawnMeshes();
    static std::vector<Ref<Camera>> cameras;  // drawing runs hooks, which may change the list
    cameras.assign(Camera::All().begin(), Camera::All().end());
    screen = TakeScreen(cameras);
    const Vec2 size = Window::Size();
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
    // Cameras may have left another target set. Overlays go in before the copy to the window, so
    // that ReadScreen finds them there too.
    Device::SetTarget(screen.get());
    DrawOverlays();
    if (screen) {
        screen->Resolve();
        CopyPicture(screen, nullptr);
        screen = nullptr;
    }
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
    // Upper and lower case count the same: Shot.JPG becomes a JPEG, and a name with another ending
    // or none a PNG.
    const bool isJpeg = name.ends_with(".jpg") || name.ends_with(".jpeg");
    return ReplaceFile(path, isJpeg ? EncodeJpeg(picture) : EncodePng(picture));
}

}  // namespace engine
