// What a camera's list costs before the driver sees it: 1,000 things that stand, 200 characters of five
// parts, 50 effects and 200 name boards; against comparing each box with the six planes of the view.

#include "compare.h"
#include "engine/frame.h"
#include "engine/gfx/camera.h"
#include "engine/gfx/light.h"
#include "engine/gfx/picture_pass.h"
#include "engine/gfx/renderer.h"
#include "engine/gfx/renderer_boxes.h"
#include "engine/gfx/skinned_renderer.h"
#include "engine/gfx/ui_renderer.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"

namespace {

using namespace engine;

// Builds a world of things, skinned characters, effects and name boards, and times how their draw
// list is made. `Scene::Collect` is one such frame: it refreshes the boxes, finds what the camera
// sees, lets that fill the list, adds the canvases and passes the list to a `PicturePass`. The
// components defined here stand in for an animator and a particle effect at the least cost.
class Bones : public Component, public BoneSource {
    TARN_TYPE(Bones, Component, "Bench.Bones")
  public:
    uint32_t palette = 0, frame = 0;
    uint32_t PaletteFor(const SkinnedRenderer&) override {
        // Five parts share one source. The first that asks in a frame adds a palette of 30 bones;
        // the other four find the frame's number unchanged and get the same palette.
        if (frame != BonePalettes::Frame()) BonePalettes::Add(30, palette);
        frame = BonePalettes::Frame();
        return palette;
    }
};

class Sparks : public Renderer {
    TARN_TYPE(Sparks, Renderer, "Bench.Sparks")
  public:
    Bounds WorldBounds() const override { return {GetTransform()->Position(), one3}; }
    void Collect(DrawList& list) override {
        Prepare(entry_, 0);
        // Cleared after `Prepare`, so that it is null whatever `Prepare` put there.
        entry_.toWorld = nullptr;
        list.AddQuads(entry_, 1);
    }

  private:
    DrawEntry entry_;
};

// Before a camera at the origin that looks along z, or behind it.
Vec3 Place(int number, float side = 1) {
    // Scatters numbers evenly from -0.5 to just below 0.5, the same in each run. x stays within
    // 20, y within 10, and z lies between 30 and 90 before `side` is applied. Number 10 lands at
    // about (-5.2, -9.7, 37).
    const auto share = [number](int step) { return static_cast<float>(number * step % 997) / 997 - 0.5f; };
    return {share(37) * 40, share(101) * 20, side * (60 + share(211) * 60)};
}

std::vector<std::shared_ptr<Material>> Materials(const char* shader, int count) {
    std::vector<std::shared_ptr<Material>> materials;
    for (int i = 0; i < count; ++i) materials.push_back(std::make_shared<Material>(Shader::Find(shader)));
    return materials;
}

struct Scene {
    Camera* camera;
    std::vector<Renderer*> seen;
    LightSet lights;
    DrawList list;
    PicturePass pass;

    explicit Scene(int outOfSight) {
        // Clears the world first, so that renderers of an earlier scene don't count in this one.
        World::Get().Clear();
        camera = SceneObject::Create("camera")->AddComponent<Camera>();
        SceneObject::Create("sun")->AddComponent<Light>();
        const auto solid = Materials("Lit", 50), glowing = Materials("Particle", 10);
        const std::shared_ptr<Mesh> meshes[] = {Mesh::Builtin("cube"), Mesh::Builtin("sphere")};
        // The null pointer passed as the first argument only tells the lambda which component type
        // to add; it is never read.
        const auto add = [&]<class T>(T*, int number, float side) {
            T* made = SceneObject::Create("thing")->AddComponent<T>();
            made->GetTransform()->SetPosition(Place(number, side));
            return made;
        };
        for (int i = 0; i < 1000 + outOfSight; ++i) {
            // The first 1,000 stand before the camera, the others get a negative z and lie behind
            // it.
            auto* thing = add(static_cast<MeshRenderer*>(nullptr), i, i < 1000 ? 1.0f : -1.0f);
            thing->SetMesh(meshes[i % 2]);
            // 50 is even, so a material always meets the same mesh. The 1,000 things in view make
            // 50 pairs of mesh and material with 20 things each.
            thing->SetSharedMaterials({solid[static_cast<size_t>(i % 50)]});
        }
        for (int i = 0; i < 200; ++i) {
            Bones* bones = add(static_cast<Bones*>(nullptr), i, 1);
            for (size_t part = 0; part < 5; ++part) {
                auto* skin = SceneObject::Create("part", bones->Owner())->AddComponent<SkinnedRenderer>();
                skin->GetTransform()->SetLocalPosition(zero3);
                skin->SetMesh(meshes[part % 2]);
                skin->SetSharedMaterials({solid[part]});
                skin->SetBoneSource(bones);
            }
        }
        for (int i = 0; i < 50; ++i) {
            add(static_cast<Sparks*>(nullptr), i, 1)
                ->SetSharedMaterials({glowing[static_cast<size_t>(i % 10)]});
        }
        for (int i = 0; i < 200; ++i) {
            auto* board = add(static_cast<Canvas*>(nullptr), i, 1);
            board->SetMode(Canvas::Mode::World);
            board->Owner()->template AddComponent<Image>();
        }
        // Three frames and one collection run before timing, so that first-time work on the new
        // objects isn't measured.
        for (int i = 0; i < 3; ++i) RunFrame(0.03);
        Collect();
    }

    // The order matters: the palettes' new frame comes before any part asks for one, the boxes are
    // refreshed before the search, and the list is complete before the pass begins. Opaque things
    // are drawn first so that transparent ones can blend over them.
    void Collect() {
        BonePalettes::BeginFrame();
        RendererBoxes::Get().Refresh();
        const Matrix viewProjection = camera->ProjectionMatrix() * camera->ViewMatrix();
        const Planes planes = PlanesOf(viewProjection);
        lights.Collect(*camera);
        RendererBoxes::Get().Find(planes, camera->cullingMask, seen);
        list.Begin({.camera = camera});
        Renderer::CollectSeen(seen, list);
        CollectCanvases(camera, planes, list);
        pass.Begin(list, {.viewProjection = viewProjection,
                          .surroundings = &camera->GetSurroundings(),
                          .lights = &lights});
        pass.DrawOpaque();
        pass.DrawTransparent();
    }
};

void DrawingList(benchmark::State& state) {
    Scene scene(static_cast<int>(state.range(0)));
    std::vector<Bounds> boxes;
    // 1,000 things, 200 * 5 parts, 50 effects and 200 boards make 2,250 boxes. The number stays
    // the same when 9,000 more lie behind the camera, so a higher ratio there is the price of what
    // isn't seen.
    for (int i = 0; i < 2250; ++i) boxes.push_back({Place(i), one3});
    const Planes planes = PlanesOf(scene.camera->ProjectionMatrix() * scene.camera->ViewMatrix());
    Compare(
        state, [&] { scene.Collect(); },
        [&] {
            int inside = 0;
            for (const Bounds& box : boxes) inside += IsInside(planes, box);
            benchmark::DoNotOptimize(inside);
        });
    World::Get().Clear();
}
BENCHMARK(DrawingList)->Arg(0)->Arg(9000);

// A block of 500 things comes and goes beside 10,000 others.
void BlockOfRenderers(benchmark::State& state) {
    Scene scene(9000);
    SceneObject* block = SceneObject::Create("block");
    for (int i = 0; i < 500; ++i) SceneObject::Create("thing", block)->AddComponent<MeshRenderer>();
    for (auto _ : state) {
        // Nothing is collected in the loop, so only switching the 500 off and on again is timed.
        block->SetActive(false);
        block->SetActive(true);
    }
    World::Get().Clear();
}
BENCHMARK(BlockOfRenderers);

}  // namespace
