#include "engine/gfx/drawing.h"

#include <algorithm>

#include "engine/base/file.h"
#include "engine/base/text.h"
#include "engine/base/time.h"
#include "engine/gfx/camera.h"
#include "engine/gfx/light.h"
#include "engine/gfx/renderer.h"
#include "engine/gfx/ui_renderer.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/world.h"

namespace engine {

namespace {

constexpr int transparentQueue = 2500;

struct Item {
    const Renderer* renderer;
    const Material* material;
    uint32_t part;
    int queue;
    int order;
    float distance;
    Bounds bounds;
};

class Frustum {
  public:
    explicit Frustum(const Matrix& viewProjection) {
        const Matrix rows = glm::transpose(viewProjection);
        for (int i = 0; i < 3; ++i) {
            planes_[i * 2] = rows[3] + rows[i];
            planes_[i * 2 + 1] = rows[3] - rows[i];
        }
    }
    bool Shows(const Bounds& bounds) const {
        return std::all_of(std::begin(planes_), std::end(planes_), [&](const Vec4& plane) {
            const float reach = glm::dot(glm::abs(Vec3(plane)), bounds.extents);
            return glm::dot(Vec3(plane), bounds.center) + plane.w >= -reach;
        });
    }

  private:
    Vec4 planes_[6];
};

const Material& DefaultMaterial() {
    static const auto* material = new Material(Shader::Find("Lit"));
    return *material;
}

void Collect(const Camera& camera, const Frustum& frustum, std::vector<Item>& items) {
    items.clear();
    const Vec3 eye = camera.GetTransform()->Position(), forward = camera.GetTransform()->Forward();
    for (const Renderer* renderer : Renderer::All()) {
        if (!(camera.cullingMask >> renderer->Owner()->Layer() & 1)) continue;
        const Bounds bounds = renderer->WorldBounds();
        if (!frustum.Shows(bounds)) continue;
        const float distance = glm::dot(bounds.center - eye, forward);
        const auto& materials = renderer->SharedMaterials();
        const size_t parts = renderer->PartCount();
        for (size_t part = 0; part < parts; ++part) {
            const Material* material =
                materials.empty() ? nullptr : materials[std::min(part, materials.size() - 1)].get();
            if (!material) material = &DefaultMaterial();
            items.push_back({renderer, material, static_cast<uint32_t>(part), material->Queue(),
                             renderer->sortingOrder, distance, bounds});
        }
    }
}

// Opaque things by material and then from near to far, so that little changes between them and little is
// painted over; transparent ones from far to near, as they must.
bool IsBefore(const Item& a, const Item& b) {
    if (a.queue != b.queue) return a.queue < b.queue;
    if (a.queue >= transparentQueue) {
        return a.order != b.order ? a.order < b.order : a.distance > b.distance;
    }
    return a.material != b.material ? a.material->InstanceId() < b.material->InstanceId()
                                    : a.distance < b.distance;
}

struct View {
    const Camera& camera;
    Matrix viewProjection;
    uint64_t number;  // tells programs that have these values from those that don't
};

void SetViewUniforms(const ShaderProgram& program, const View& view) {
    static const PropertyId viewProjection = "u_viewProjection", cameraPosition = "u_cameraPosition",
                            ambient = "u_ambient", time = "u_time";
    if (program.frame == view.number) return;
    program.frame = view.number;
    const Color& color = RenderSettings::Get().ambientColor;
    program.Set(viewProjection, view.viewProjection);
    program.Set(cameraPosition, Vec4(view.camera.GetTransform()->Position(), 1));
    program.Set(ambient, Vec4(color.r, color.g, color.b, color.a));
    program.Set(time, Time::Now());
}

void Draw(const std::vector<Item>& items, const View& view, const LightSet& lights) {
    static const PropertyId toWorldId = "u_toWorld";
    const Material* bound = nullptr;
    const ShaderProgram* program = nullptr;
    for (const Item& item : items) {
        if (item.material != bound) {
            bound = item.material;
            program = bound->Bind();
            if (program) SetViewUniforms(*program, view);
        }
        if (!program) continue;
        const Matrix& toWorld = item.renderer->GetTransform()->LocalToWorld();
        RenderState state = bound->State();
        state.isMirrored = glm::determinant(glm::mat3(toWorld)) < 0;
        Device::Apply(state);
        lights.Apply(*program, item.renderer->Owner()->Layer(), item.bounds);
        program->Set(toWorldId, toWorld);
        item.renderer->DrawPart(item.part);
    }
}

}  // namespace

void DrawScene(Camera& camera) {
    if (!Device::IsReady()) return;
    camera.onBeforeDrawing(camera);
    Device::SetTarget(camera.targetTexture.get());
    Device::SetViewport(camera.PixelRect());
    if (camera.clear != Camera::ClearKind::Nothing) {
        Device::Clear(camera.clear == Camera::ClearKind::Color ? &camera.backgroundColor : nullptr, true);
    }
    static uint64_t views = 0;
    static std::vector<Item> items;  // kept for their room
    static LightSet lights;
    const View view{camera, camera.ProjectionMatrix() * camera.ViewMatrix(), ++views};
    Collect(camera, Frustum(view.viewProjection), items);
    std::sort(items.begin(), items.end(), IsBefore);
    lights.Collect();
    Draw(items, view, lights);
    DrawCanvases(&camera, view.viewProjection);
    camera.onAfterDrawing(camera);
}

void DrawFrame() {
    if (!Device::IsReady()) return;
    Device::SetTarget(nullptr);
    const Vec2 size = Device::TargetSize();
    const Color black{0, 0, 0, 1};
    Device::SetViewport({0, 0, size.x, size.y});
    Device::Clear(&black, true);              // cameras needn't cover everything
    static std::vector<Ref<Camera>> cameras;  // drawing runs hooks, which may change the list
    cameras.assign(Camera::All().begin(), Camera::All().end());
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
