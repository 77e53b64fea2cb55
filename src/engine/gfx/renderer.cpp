#include "engine/gfx/renderer.h"

#include <algorithm>

#include "engine/base/console.h"
#include "engine/base/file.h"
#include "engine/base/text.h"
#include "engine/base/time.h"
#include "engine/gfx/picture.h"
#include "engine/gfx/ui_renderer.h"
#include "engine/platform/window.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/world.h"

namespace engine {

namespace {

constexpr int transparentQueue = 2500;

template <class T>
std::vector<T*>& Live() {
    static auto* live = new std::vector<T*>;
    return *live;
}

struct Drawn {
    const Renderer* renderer;
    const Material* material;
    uint32_t part;
    int queue;
    int order;
    float distance;
};

std::vector<Drawn> drawn;  // of the present camera; kept for its room

struct Frustum {
    explicit Frustum(const Matrix& m) {
        const Matrix rows = glm::transpose(m);
        for (int i = 0; i < 3; ++i) {
            planes[i * 2] = rows[3] + rows[i];
            planes[i * 2 + 1] = rows[3] - rows[i];
        }
    }
    bool Shows(const Bounds& bounds) const {
        for (const Vec4& plane : planes) {
            const float reach = glm::dot(glm::abs(Vec3(plane)), bounds.extents);
            if (glm::dot(Vec3(plane), bounds.center) + plane.w < -reach) return false;
        }
        return true;
    }
    Vec4 planes[6];
};

const std::shared_ptr<Material>& DefaultMaterial() {
    static auto* material = new std::shared_ptr<Material>(std::make_shared<Material>(Shader::Find("Lit")));
    return *material;
}

void Collect(const Camera& camera, const Frustum& frustum) {
    drawn.clear();
    const Vec3 eye = camera.GetTransform()->Position(), forward = camera.GetTransform()->Forward();
    for (const Renderer* renderer : Live<Renderer>()) {
        if (!(camera.cullingMask >> renderer->Owner()->Layer() & 1)) continue;
        const Bounds bounds = renderer->WorldBounds();
        if (!frustum.Shows(bounds)) continue;
        const float distance = glm::dot(bounds.center - eye, forward);
        const auto& materials = renderer->SharedMaterials();
        for (size_t part = 0; part < renderer->PartCount(); ++part) {
            const Material* material =
                materials.empty() ? nullptr : materials[std::min(part, materials.size() - 1)].get();
            if (!material) material = DefaultMaterial().get();
            drawn.push_back({renderer, material, static_cast<uint32_t>(part), material->Queue(),
                             renderer->sortingOrder, distance});
        }
    }
    std::sort(drawn.begin(), drawn.end(), [](const Drawn& a, const Drawn& b) {
        if (a.queue != b.queue) return a.queue < b.queue;
        if (a.queue >= transparentQueue)
            return a.order != b.order ? a.order < b.order : a.distance > b.distance;
        return a.material != b.material ? a.material < b.material : a.distance < b.distance;
    });
}

const Light* SunFor(const Camera& camera) {
    const Light* brightest = nullptr;
    for (const Light* light : Live<Light>()) {
        if (light->kind != Light::Kind::Directional || !(light->cullingMask & camera.cullingMask)) continue;
        if (!brightest || light->intensity > brightest->intensity) brightest = light;
    }
    return brightest;
}

Vec4 ToVector(const Color& color, float strength = 1) {
    return {color.r * strength, color.g * strength, color.b * strength, color.a};
}

void SetFrameUniforms(const ShaderProgram& program, const Camera& camera, const Matrix& viewProjection,
                      const Light* sun) {
    static const PropertyId view = "u_viewProjection", eye = "u_cameraPosition",
                            direction = "u_lightDirection", light = "u_lightColor", ambient = "u_ambient",
                            time = "u_time";
    program.Set(view, viewProjection);
    program.Set(eye, Vec4(camera.GetTransform()->Position(), 1));
    program.Set(direction, Vec4(sun ? sun->GetTransform()->Forward() : -up3, 0));
    program.Set(light, sun ? ToVector(sun->color, sun->intensity) : Vec4(0));
    program.Set(ambient, ToVector(RenderSettings::Get().ambientColor));
    program.Set(time, Vec4(Time::Now()));
}

}  // namespace

// --- Renderers

void Renderer::Describe(TypeBuilder<Renderer>& type) {
    type.Field("materials", &Renderer::materials_, fieldReadOnly);
    type.Field("castsShadows", &Renderer::castsShadows).Field("receivesShadows", &Renderer::receivesShadows);
    type.Field("sortingOrder", &Renderer::sortingOrder);
}

void Renderer::Enabled() {
    Live<Renderer>().push_back(this);
}
void Renderer::Disabled() {
    std::erase(Live<Renderer>(), this);
}

void Renderer::SetSharedMaterials(std::vector<std::shared_ptr<Material>> materials) {
    materials_ = std::move(materials);
    isOwn_.clear();
}

std::shared_ptr<Material> Renderer::OwnMaterial(size_t index) {
    if (index >= materials_.size()) return nullptr;
    isOwn_.resize(materials_.size());
    if (!isOwn_[index] && materials_[index]) materials_[index] = materials_[index]->Copy();
    isOwn_[index] = true;
    return materials_[index];
}

void MeshRenderer::Describe(TypeBuilder<MeshRenderer>& type) {
    type.Field("mesh", &MeshRenderer::mesh_, fieldReadOnly)
        .Field("shape", &MeshRenderer::shape_, fieldReadOnly);
}

void MeshRenderer::FieldsLoaded() {
    if (mesh_ || shape_.empty()) return;
    mesh_ = Mesh::Builtin(shape_);
    if (!mesh_) LogError("{0}: there is no built-in mesh {1}", Owner()->Path(), shape_);
}

Bounds MeshRenderer::WorldBounds() const {
    return mesh_ ? mesh_->GetBounds().Transformed(GetTransform()->LocalToWorld())
                 : Bounds{GetTransform()->Position(), zero3};
}

// --- Lights and settings

const EnumInfo& DescribeEnum(Light::Kind) {
    static const EnumInfo info{"LightKind", {{"Directional", 0}, {"Point", 1}, {"Spot", 2}}};
    return info;
}

void Light::Describe(TypeBuilder<Light>& type) {
    type.Field("kind", &Light::kind).Field("color", &Light::color).Field("intensity", &Light::intensity);
    type.Field("range", &Light::range)
        .Field("spotAngle", &Light::spotAngle)
        .Field("cullingMask", &Light::cullingMask);
}

void Light::Enabled() {
    Live<Light>().push_back(this);
}
void Light::Disabled() {
    std::erase(Live<Light>(), this);
}

RenderSettings& RenderSettings::Get() {
    static RenderSettings settings;
    return settings;
}

// --- Drawing

void RenderScene(Camera& camera) {
    if (!Device::IsReady()) return;
    camera.onBeforeDrawing(camera);
    Device::SetTarget(camera.targetTexture.get());
    Device::SetViewport(camera.PixelRect());
    if (camera.clear != Camera::ClearKind::Nothing) {
        Device::Clear(camera.clear == Camera::ClearKind::Color ? &camera.backgroundColor : nullptr, true);
    }
    const Matrix viewProjection = camera.ProjectionMatrix() * camera.ViewMatrix();
    Collect(camera, Frustum(viewProjection));
    const Light* sun = SunFor(camera);
    static const PropertyId toWorld = "u_toWorld";
    const Material* bound = nullptr;
    const ShaderProgram* program = nullptr;
    for (const Drawn& item : drawn) {
        if (item.material != bound) {
            program = item.material->Bind();
            if (program) SetFrameUniforms(*program, camera, viewProjection, sun);
            bound = item.material;
        }
        if (!program) continue;
        program->Set(toWorld, item.renderer->GetTransform()->LocalToWorld());
        item.renderer->DrawPart(item.part);
    }
    DrawCanvases(&camera, viewProjection);
    camera.onAfterDrawing(camera);
}

void DrawFrame() {
    if (!Device::IsReady()) return;
    static std::vector<Ref<Camera>> cameras;  // drawing runs hooks, which may change the list
    cameras.assign(Camera::All().begin(), Camera::All().end());
    if (cameras.empty()) {
        Device::SetTarget(nullptr);
        const Vec2 size = Window::Size();
        Device::SetViewport({0, 0, size.x, size.y});
        const Color black{0, 0, 0, 1};
        Device::Clear(&black, true);
    }
    for (const Ref<Camera>& camera : cameras) {
        if (!camera) continue;
        try {
            camera->Render();
        } catch (...) {
            World::Get().ReportException(camera.Get(), std::current_exception());
        }
    }
    Device::SetTarget(nullptr);
    DrawOverlays();
    Device::FrameDone();
}

bool SaveScreenshot(const std::string& path) {
    Picture picture;
    Device::SetTarget(nullptr);
    picture.pixels = Device::ReadPixels(picture.width, picture.height);
    for (size_t i = 3; i < picture.pixels.size(); i += 4)
        picture.pixels[i] = 255;  // a screen isn't transparent
    const std::string name = ToLower(path);
    const bool isJpeg = name.ends_with(".jpg") || name.ends_with(".jpeg");
    const std::vector<uint8_t> bytes = isJpeg ? EncodeJpeg(picture) : EncodePng(picture);
    return ReplaceFile(path, bytes);
}

}  // namespace engine
