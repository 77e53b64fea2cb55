// What goes into a camera's picture besides plain surfaces, and in which order.

#include "../allocations.h"
#include "engine/gfx/image_effect.h"
#include "engine/gfx/lod_group.h"
#include "engine/gfx/quality.h"
#include "engine/gfx/shader_globals.h"
#include "engine/gfx/skinned_renderer.h"
#include "engine/particles/particle_system.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "picture_stage.h"

namespace {

using namespace engine;

// Draws another camera's picture before its own work.
class SecondView : public ImageEffect {
    TARN_TYPE(SecondView, ImageEffect, "Test.SecondView")
  public:
    // Has to be set before a frame runs, as Draw uses it without asking whether it is there.
    Camera* other = nullptr;
    // The other camera renders in the middle of this one's chain of effects. The source is then
    // handed on unchanged, so the next effect works on the same picture as if this one were not
    // there.
    void Draw(const std::shared_ptr<RenderTexture>& source, const RenderTexture* destination) override {
        other->Render();
        CopyPicture(source, destination);
    }
};

// Wants a picture while it is asked what it looks like.
class Mirror : public Renderer {
    TARN_TYPE(Mirror, Renderer, "Test.Mirror")
  public:
    Camera* other = nullptr;
    Bounds WorldBounds() const override { return {zero3, one3}; }
    // Collect runs while a camera is still gathering its draw list, so this render begins inside
    // another one. AnEffectMayHaveAnotherCameraDraw expects it to be refused with a line in the
    // log.
    void Collect(DrawList&) override { other->Render(); }
};

class DrawListTest : public PictureStage {
  protected:
    // Gives a canvas of 2 by 2 units in the world with one image of the given color. Tests change
    // its mode, layer or camera afterwards through the returned pointer.
    static Canvas* AddBoard(const Vec3& place, const Color& color) {
        SceneObject* object = SceneObject::Create("board");
        auto* canvas = object->AddComponent<Canvas>();
        canvas->SetMode(Canvas::Mode::World);
        RectOf(object)->SetSizeDelta({2, 2});
        object->AddComponent<Image>()->SetColor(color);
        object->GetTransform()->SetPosition(place);
        return canvas;
    }
    static std::shared_ptr<Shader> MakeShader(const std::string& head, const std::string& color) {
        return Shader::Create("test", head + R"(
#pragma cull off
#ifdef VERTEX
in vec3 a_position; in vec2 a_uv;
out vec2 v_uv;
void main() {
    v_uv = a_uv;
    gl_Position = PLACE;
}
#endif
#ifdef FRAGMENT
in vec2 v_uv;
uniform sampler2D _MainTex, _DepthTexture;
uniform vec4 _Tint;
out vec4 o_color;
void main() { o_color = )" + color + R"(; }
#endif)");
    }
};

TEST_F(DrawListTest, CanvasesAndTransparentThingsShareOneOrderAndHideBehindSolidOnes) {
    Canvas* board = AddBoard({0, 0, 0}, red);
    MeshRenderer* effect = Add("quad", {0, 0, 1}, Colored("Unlit", green));
    Add("cube", {0.8f, 0, -3}, Colored("Lit", white));
    // The board and the quad overlap at the first point. The second lies on the board too, so
    // black there can come only from the cube in front, which is black because no light shines on
    // it.
    const auto seen = [] {
        RunFrame(0.03);
        return At(0, 0) + " " + At(0.6f, 0.2f);
    };
    EXPECT_EQ(seen(), "900 000") << "the nearer one lies in front, but behind the cube";
    // An order outranks the distance: the quad is one unit farther away than the board and still
    // comes out on top.
    effect->sortingOrder = 1;
    EXPECT_EQ(seen(), "090 000");
    // A layer outranks an order, so the board wins although the quad keeps its order of 1. Layer 2
    // then turns it round once more.
    board->SetSortingLayer(1);
    EXPECT_EQ(seen(), "900 000");
    effect->sortingLayer = 2;
    EXPECT_EQ(seen(), "090 000");
    board->SetMode(Canvas::Mode::Overlay);
    RunFrame(0.03);
    EXPECT_EQ(At(0, 0), "900") << "an overlay is in front of everything";
}

TEST_F(DrawListTest, TransparentThingsInOnePlaceKeepTheirOrder) {
    // Stands in the list before the two quads and out of sight at x 50. If removing it moved the
    // last entry into the gap, unrelated, red, green would become green, red, and red would show
    // on top. The same pixel is therefore read before and after it goes.
    MeshRenderer* unrelated = Add("quad", {50, 0, 0}, nullptr);
    Add("quad", {0, 0, 0}, Colored("Unlit", red));
    Add("quad", {0, 0, 0}, Colored("Unlit", green));
    RunFrame(0.03);
    EXPECT_EQ(At(0, 0), "090");
    unrelated->DestroyNow();
    RunFrame(0.03);
    EXPECT_EQ(At(0, 0), "090");
    // The highest int has to sort as the highest order. A sort key that added to it or cut it down
    // to fewer bits would wrap round and put blue behind the others.
    Add("quad", {0, 0, 0}, Colored("Unlit", blue))->sortingOrder = std::numeric_limits<int>::max();
    RunFrame(0.03);
    EXPECT_EQ(At(0, 0), "009") << "as far in front as it can be";

    // The sparks of an effect fly towards the camera, past those of another one on the same object.
    SceneObject* effect = SceneObject::Create("effect");
    effect->GetTransform()->SetPosition({3, 0, 0});
    // Red is made first and green second, each with a single burst of one spark. In 20 frames of
    // 0.05 seconds a red spark at speed 4 can come up to 4 units nearer than the green one. Green
    // still has to win, so the order follows the systems and not where their sparks are.
    for (const Color& color : {red, green}) {
        auto* system = SceneObject::Create("system", effect)->AddComponent<ParticleSystem>();
        system->SetSharedMaterials({Colored("Particle", color)});
        system->shape = ParticleSystem::EmitterShape::Point;
        system->startSpeed = color == red ? -4 : 0;
        system->rateOverTime = 0;
        system->bursts = {{.minCount = 1, .maxCount = 1}};
    }
    for (int i = 0; i < 20; ++i) RunFrame(0.05);
    EXPECT_EQ(At(3, 0), "090");
}

TEST_F(DrawListTest, ACanvasFillsThePictureOfItsCameraWhateverItsShape) {
    Camera* small = AddCamera();
    small->depth = -1;
    // A target of 30 by 60 has another shape than the screen, so a canvas that measured the screen
    // would fail. The size of 2 by 2 from AddBoard has to give way to the picture's size in
    // pixels.
    small->targetTexture = RenderTexture::Create(30, 60);
    Canvas* canvas = AddBoard({0, 0, 0}, red);
    canvas->SetWorldCamera(small);
    canvas->SetMode(Canvas::Mode::Camera);
    RunFrame(0.03);
    EXPECT_EQ(RectOf(canvas->Owner())->LocalRect().width, 30);
    EXPECT_EQ(RectOf(canvas->Owner())->LocalRect().height, 60);
}

TEST_F(DrawListTest, APictureThatOneCanSeeThroughLooksAsItsThingsWouldWithoutIt) {
    Camera* studio = AddCamera();
    studio->depth = -1;
    studio->targetTexture = RenderTexture::Create(10, 10);
    // Layer 15 belongs to the studio alone, since the main camera leaves it out below. The red
    // quad can therefore reach the screen only by way of the texture.
    studio->cullingMask = 1u << 15;
    // Blue with an alpha of 0: if the color of see-through pixels leaked into the result, the left
    // half of the board would turn bluish instead of staying white.
    studio->backgroundColor = {0, 0, 1, 0};
    studio->orthographicSize = 1;
    // The studio sees x from -1 to 1, so this quad fills the right half of its picture. On the
    // board, 8 units wide, that half is where x is above 0.
    Add("quad", {0.5f, 0, 0}, Colored("Unlit", {1, 0, 0, 0.6f}))->Owner()->SetLayer(15);
    SceneObject* board = SceneObject::Create("board");
    board->AddComponent<Canvas>()->SetMode(Canvas::Mode::World);
    RectOf(board)->SetSizeDelta({8, 8});
    auto* shown = board->AddComponent<RawImage>();
    shown->SetTexture(studio->targetTexture);
    camera->backgroundColor = white;
    camera->cullingMask = ~(1u << 15);
    const auto seen = [] {
        RunFrame(0.03);
        return At(2, 0) + " " + At(-2, 0);
    };
    // Red at 0.6 over white leaves 0.4 of green and blue, and 0.4 * 9 = 3.6 reads as 4. Were the
    // alpha applied twice, once in the studio and once on the board, the red would come out
    // weaker.
    EXPECT_EQ(seen(), "944 999");
    shown->SetColor({1, 1, 1, 0.5f});
    // The image's own alpha halves the cover to 0.3, which leaves 0.7 of the white: 0.7 * 9 = 6.3
    // reads as 6. Another UI material has to blend the picture in the same way.
    EXPECT_EQ(seen(), "966 999");
    shown->SetMaterial(std::make_shared<Material>(Shader::Find("UIGrey")));
    EXPECT_EQ(seen(), "966 999");
}

TEST_F(DrawListTest, TheFogOfASceneGoesWithIt) {
    const auto add = [](float fogEnd) {
        SceneObject* scene = SceneObject::Create("scene");
        // The object sleeps until fogEnd is filled in, so the component wakes with its value and
        // not with the default one.
        scene->SetActive(false);
        scene->AddComponent<SceneSettings>()->settings.fogEnd = fogEnd;
        scene->SetActive(true);
        return scene;
    };
    SceneObject *first = add(50), *next = add(70);
    // The older scene goes while the newer one is in force, as when one scene replaces another.
    // Its leaving must not take the newer scene's fog along. Once both are gone, the value is that
    // of a fresh Surroundings.
    first->DestroyNow();
    EXPECT_EQ(RenderSettings::Get().fogEnd, 70);
    next->DestroyNow();
    EXPECT_EQ(RenderSettings::Get().fogEnd, Surroundings().fogEnd);
}

TEST_F(DrawListTest, ASteadyPictureWithEverythingInItAllocatesNothing) {
    // Fog, sky, depth texture, an image effect, a light, a canvas and two kinds of material are
    // all on at once, so that an allocation on any of these paths shows up in the count.
    RenderSettings::Get().fog = true;
    RenderSettings::Get().skybox = std::make_shared<Material>(Shader::Find("Sky"));
    camera->clear = Camera::ClearKind::Sky;
    camera->needsDepthTexture = true;
    camera->Owner()->AddComponent<MaterialEffect>();
    SceneObject::Create("sun")->AddComponent<Light>();
    AddBoard({2, 0, 0}, red);
    // The cubes stand at heights from -5 to 14 and take turns between Water and Lit. Some are in
    // sight and some are not, and neighbours differ in material.
    for (int i = 0; i < 20; ++i)
        Add("cube", {0, static_cast<float>(i) - 5, 0}, Colored(i % 2 ? "Lit" : "Water", white));
    MeshRenderer* moving = Add("cube", {0, 0, 0}, nullptr);
    const auto run = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            moving->GetTransform()->SetPosition({static_cast<float>(i % 3), 0, 0});
            RunFrame(0.03);
        }
    };
    // The first five frames may allocate while buffers grow to the size they need. The ten after
    // them repeat the same movement through x 0, 1 and 2, so nothing has a reason to grow any
    // more.
    run(5);
    const size_t before = Allocations();
    run(10);
    EXPECT_EQ(Allocations(), before);
}

TEST_F(DrawListTest, RepeatedThingsTakeOneCallAndStayWhereTheyAre) {
    const auto material = Colored("Unlit", red), other = Colored("Unlit", green);
    auto solid = Colored("Lit", white);
    auto* light = SceneObject::Create("light")->AddComponent<Light>();
    // Shadows would need draw calls of their own and spoil the count below.
    light->castsShadows = false;
    std::vector<MeshRenderer*> cubes;
    // The columns and rows repeat after 81 cubes, so cube 81 stands exactly where cube 0 does. At
    // half size they leave gaps, and the point at 0.5, 0.5 stays black.
    for (int i = 0; i < 300; ++i) {
        cubes.push_back(
            Add("cube", {static_cast<float>(i % 9) - 4, static_cast<float>(i / 9 % 9) - 4, 0}, solid));
        cubes.back()->GetTransform()->SetLocalScale(Vec3(0.5f));
    }
    RunFrame(0.03);
    // The 300 cubes share one mesh and one material: 256 go into the first call and the other 44
    // into the second.
    EXPECT_EQ(Device::LastFrame().drawCalls, 2) << "256 fit into one";
    EXPECT_EQ(At(-4, -4) + At(4, 4) + At(0.5f, 0.5f), "999999000");
    cubes[0]->DestroyNow();
    // Starts at 1 because the pointer to cube 0 is dead by now. Cube 5 stays, at x 5 % 9 - 4 = 1
    // and y -4, and must be drawn at its own place although those before it in the list are gone.
    for (int i = 1; i < 300; ++i) cubes[static_cast<size_t>(i)]->Owner()->SetActive(i == 5);
    RunFrame(0.03);
    EXPECT_EQ(At(1, -4) + At(0, -4), "999000");
    EXPECT_EQ(Renderer::All().size(), 1u);
    cubes[5]->GetTransform()->SetPosition({0, 100, 0});
    RunFrame(0.03);
    EXPECT_FALSE(cubes[5]->WasSeen());
    EXPECT_EQ(Device::LastFrame().drawCalls, 0);
    // The last argument is the layer: red goes to 0 and green to 1. The mask ~2u leaves out layer
    // 1, so red shows where the later green would otherwise cover it.
    for (int i = 0; i < 2; ++i) DrawMesh(Mesh::Builtin("quad"), Matrix(1), i == 0 ? material : other, i);
    camera->cullingMask = ~2u;
    RunFrame(0.03);
    EXPECT_EQ(At(0, 0), "900");
    RunFrame(0.03);
    EXPECT_EQ(At(0, 0), "000") << "it was for one frame";
}

TEST_F(DrawListTest, WhatACamerasHooksHideIsHiddenForThatOneOnly) {
    MeshRenderer* thing = Add("quad", {0, 0, 0}, Colored("Unlit", red));
    Camera* later = AddCamera();
    later->depth = 1;
    later->viewport = {0, 0, 1, 0.5f};
    camera->viewport = {0, 0.5f, 1, 0.5f};
    // The hooks run around the drawing of this one camera. The thing is off while the upper half
    // is drawn and on again before the later camera draws the lower half. Were the list of things
    // gathered once for the whole frame, both halves would agree.
    camera->onBeforeDrawing.Add(thing, [thing](Camera&) { thing->SetEnabled(false); });
    camera->onAfterDrawing.Add(thing, [thing](Camera&) { thing->SetEnabled(true); });
    RunFrame(0.03);
    EXPECT_EQ(At(0, 2.5f) + At(0, -2.5f), "000900");
}

TEST_F(DrawListTest, ThingsFarAwayAreShownBySimplerRenderers) {
    camera->isOrthographic = false;
    MeshRenderer* fine = Add("cube", {0, 0, 0}, Colored("Unlit", red));
    MeshRenderer* coarse = Add("cube", {0, 0, 0}, Colored("Unlit", green));
    auto* group = fine->Owner()->AddComponent<LodGroup>();
    // Each level names the least size at which its renderers are shown. Below 0.08 the coarse cube
    // takes over, and below 0.02 neither is drawn, as at z 200.
    group->levels = {{0.08f, {fine}}, {0.02f, {coarse}}};
    const auto seen = [&](float z) {
        fine->GetTransform()->SetPosition({0, 0, z});
        coarse->GetTransform()->SetPosition({0, 0, z});
        RunFrame(0.03);
        return At(0, 0);
    };
    EXPECT_EQ(seen(-8) + seen(10) + seen(200), "900090000");
    std::string swaying;
    // Each answer depends on the one before, so the calls go in a fixed order. The border lies
    // between 0.8 and 0.85: after turning coarse at 0.85 the group stays so back at 0.8, and is
    // fine again at 0.2. Without this a thing near the border would flicker.
    for (const float z : {0.8f, 0.85f, 0.8f, 0.2f}) swaying += seen(z);
    EXPECT_EQ(swaying, "900090090900") << "finer again only beyond the border";
    group->SetEnabled(false);
    // The coarse cube was left out in the last frame. A group that is switched off has to clear
    // that mark, or the renderer would stay hidden with nobody to bring it back.
    EXPECT_FALSE(fine->isLeftOut || coarse->isLeftOut);
}

// Two bones, the second of them where it is told.
class TwoBones : public Component, public BoneSource {
    TARN_TYPE(TwoBones, Component, "Test.TwoBones")
  public:
    // In world space: it goes into the matrix as it is, without the owner's transform.
    Vec3 place{0, 0, 0};
    // Counts the calls of PaletteFor, so that a test can tell whether the palette is made once a
    // frame or once a camera.
    int questions = 0;
    uint32_t PaletteFor(const SkinnedRenderer& renderer) override {
        uint32_t palette;
        // Reserves two matrices and writes their index into palette. The span is filled right
        // here, before the index is handed to the renderer.
        const std::span<Matrix> matrices = BonePalettes::Add(2, palette);
        // Bone 0 rides along with the object itself, which makes it the fixed half to compare the
        // moved one with.
        matrices[0] = renderer.GetTransform()->LocalToWorld();
        matrices[1] = TransformMatrix(place, noRotation, one3);
        ++questions;
        return palette;
    }
};

TEST_F(DrawListTest, AMeshOnBonesGoesWhereTheyGo) {
    MeshData data;
    // Builds two quads in the same place, each hanging on one bone with its full weight. The
    // indices are shifted by the corners already there, so the second quad uses 4, 5, 6 and 6, 7,
    // 4.
    for (int bone = 0; bone < 2; ++bone) {
        const auto first = static_cast<uint32_t>(data.positions.size());
        for (const Vec2 corner : {Vec2(0, 0), Vec2(1, 0), Vec2(1, 1), Vec2(0, 1)}) {
            data.positions.emplace_back(corner - 0.5f, 0);
            data.joints.push_back({static_cast<uint8_t>(bone), 0, 0, 0});
            data.weights.emplace_back(1, 0, 0, 0);
        }
        for (uint32_t corner : {0, 1, 2, 2, 3, 0}) data.indices.push_back(first + corner);
    }
    const auto mesh = Mesh::Create(data);
    const auto material = Colored("Unlit", white);
    TwoBones* sources[2];
    for (int i = 0; i < 2; ++i) {
        SceneObject* object = SceneObject::Create("character");
        object->GetTransform()->SetPosition({static_cast<float>(i) * 2, -3, 0});
        sources[i] = object->AddComponent<TwoBones>();
        sources[i]->place = {static_cast<float>(i) * 2, 3, 0};
        auto* renderer = object->AddComponent<SkinnedRenderer>();
        renderer->SetMesh(mesh);
        renderer->SetSharedMaterials({material});
        renderer->SetBoneSource(sources[i]);
    }
    Camera* second = AddCamera();
    second->depth = 1;
    // Clears nothing, so both cameras draw the same things over each other and the calls of both
    // are counted. Two characters for two cameras would be four calls if drawn one by one.
    second->clear = Camera::ClearKind::Nothing;
    RunFrame(0.03);
    EXPECT_EQ(At(0, -3) + At(2, -3) + At(0, 3) + At(2, 3) + At(0, 0), "999999999999000");
    EXPECT_EQ(Device::LastFrame().drawCalls, 2) << "both at once for each camera";
    // Two cameras drew the character, yet its bones were asked for once: the palette of a frame is
    // shared.
    EXPECT_EQ(sources[0]->questions, 1);
    // With its source gone, the second character falls back to its own transform. Both quads then
    // lie at y -3, and the place at y 3 is empty.
    sources[1]->DestroyNow();
    RunFrame(0.03);
    EXPECT_EQ(At(2, -3) + At(2, 3), "999000") << "at rest when nobody moves it";
}

TEST_F(DrawListTest, CharactersStandInTheGroundsBakedShadowWhereThePictureHasNoOther) {
    // The level outlives the test, so it is put back at the end. EXPECT does not leave the
    // function, and that line is reached even when a check has failed.
    const int before = Quality::Level();
    // The camera looks straight down, so the two numbers given to At are the world's x and z.
    camera->GetTransform()->SetPosition({0, 10, 0});
    camera->GetTransform()->SetEuler({90, 0, 0});
    MeshRenderer* ground = Add("plane", {1, 0, 0}, Colored("Lit", green));
    ground->GetTransform()->SetLocalScale({10, 1, 10});
    ground->lightmapIndex = 0;
    // Two pixels side by side, black and white. As the ground is centered at x 1, the character at
    // -2 stands over the dark half and the one at 4 over the bright half.
    const Picture halves{2, 1, {0, 0, 0, 255, 255, 255, 255, 255}};
    RenderSettings::Get().lightmaps.push_back({.shadowMask = Texture::Decode("baked", EncodePng(halves))});
    SceneObject::Create("light")->AddComponent<Light>()->GetTransform()->SetEuler({90, 0, 0});
    MeshData data;
    for (const Vec2 corner : {Vec2(0, 0), Vec2(0, 1), Vec2(1, 1), Vec2(1, 0)}) {
        data.positions.emplace_back(corner.x - 0.5f, 0, corner.y - 0.5f);
        data.normals.push_back(up3);
        data.joints.push_back({});
        data.weights.emplace_back(1, 0, 0, 0);
    }
    data.indices = {0, 2, 1, 0, 3, 2};
    const auto mesh = Mesh::Create(data);
    for (const float x : {-2.0f, 4.0f}) {
        SceneObject* object = SceneObject::Create("character");
        object->GetTransform()->SetPosition({x, 1, 0});
        auto* renderer = object->AddComponent<SkinnedRenderer>();
        renderer->SetMesh(mesh);
        renderer->SetSharedMaterials({Colored("Lit", white)});
        renderer->SetBoneSource(object->AddComponent<TwoBones>());
    }
    const auto seen = [](int quality) {
        Quality::SetLevel(quality);
        RunFrame(0.03);
        return At(-2, 0) + At(4, 0);
    };
    // Level 0 draws no shadows of its own, so the characters take theirs from the mask of the
    // ground below. At level 2 real shadows replace the mask, and as nothing stands above the
    // characters, both are bright.
    EXPECT_EQ(seen(0), "000999");
    EXPECT_EQ(seen(2), "999999") << "nothing here throws a shadow on them";
    RenderSettings::Get().lightmaps.clear();
    EXPECT_EQ(seen(0), "999999");
    Quality::SetLevel(before);
}

TEST_F(DrawListTest, TheMainLightThrowsShadowsWhereTheQualityAllows) {
    const int before = Quality::Level();
    camera->GetTransform()->SetPosition({0, 10, 0});
    camera->GetTransform()->SetEuler({90, 0, 0});
    RenderSettings::Get().shadowStrength = 1;
    Add("plane", {0, 0, 0}, Colored("Lit", white))->GetTransform()->SetLocalScale({10, 1, 10});
    MeshRenderer* box = Add("cube", {0, 2, 0}, Colored("Lit", red));
    auto* light = SceneObject::Create("light")->AddComponent<Light>();
    light->GetTransform()->SetEuler({45, 90, 0});  // from the left
    light->intensity = 2;
    const auto shade = [] {
        RunFrame(0.03);
        return At(2, 0) + At(-2, 0) + At(2, 2);
    };
    // The light falls at 45 degrees towards positive x, so the box at height 2 throws its shadow 2
    // units to the right, onto the first point. The other two points lie to the left and to the
    // side of it.
    EXPECT_EQ(shade(), "000999999");
    auto* elsewhere = SceneObject::Create("elsewhere")->AddComponent<Light>();
    elsewhere->intensity = 3;
    elsewhere->cullingMask = 1u << 15;
    camera->cullingMask = ~(1u << 15);
    EXPECT_EQ(shade(), "000999999") << "a brighter light that shines on nothing in the picture";
    // Now the stronger light reaches what the camera sees and becomes the main one. The white
    // light no longer throws shadows, so the first point is bright again.
    elsewhere->cullingMask = ~0u;
    elsewhere->color = blue;
    EXPECT_EQ(shade(), "999999999");
    auto* stage = SceneObject::Create("stage")->AddComponent<StageSettings>();
    // Starts from a copy of the scene's settings, which keeps the shadow strength of 1. Only the
    // choice of the main light differs.
    stage->settings = RenderSettings::Get();
    stage->mainLight = light;
    camera->stage = stage;
    // The white light throws its shadow again, and what is left at the first point is the blue of
    // the other light, which the box does not hold back.
    EXPECT_EQ(shade(), "005999999") << "the camera's stage says which one is the main light";
    box->castsShadows = false;
    EXPECT_EQ(shade(), "999999999");
    box->castsShadows = true;
    Quality::SetLevel(0);
    EXPECT_EQ(shade(), "999999999");
    Quality::SetLevel(before);
}

TEST_F(DrawListTest, GroundThatThrowsNoShadowIsDarkRightBehindTheLowestThings) {
    camera->GetTransform()->SetPosition({0, 10, 0});
    camera->GetTransform()->SetEuler({90, 0, 0});
    RenderSettings::Get().shadowStrength = 1;
    // Just beyond the ground, which lies 10 units below the camera.
    RenderSettings::Get().shadowDistance = 12;
    auto material = std::make_shared<Material>(Shader::Create("ground", R"(#pragma use world ground light
#ifdef VERTEX
in vec3 a_position;
out vec3 v_place;
void main() {
    vec4 place = ToWorld() * vec4(a_position, 1.0);
    v_place = place.xyz;
    gl_Position = u_viewProjection * place;
}
#endif
#ifdef FRAGMENT
in vec3 v_place;
out vec4 o_color;
void main() { o_color = vec4(LightAt(v_place, vec3(0.0, 1.0, 0.0), vec2(0.0)), 1.0); }
#endif)"));
    MeshRenderer* ground = Add("plane", {0, 0, 0}, material);
    ground->GetTransform()->SetLocalScale({10, 1, 10});
    ground->castsShadows = false;
    // Reaches from x -4 to 0 and rises 0.06 above the ground. With the sun at 10 degrees its
    // shadow is about 0.06 / tan(10) = 0.34 long, so x 0.15 is dark and x 1 is not. A shadow
    // pushed away from its thing by a large bias would miss that strip.
    Add("cube", {-2, 0, 0}, Colored("Lit", red))->GetTransform()->SetLocalScale({4, 0.12f, 4});
    auto* light = SceneObject::Create("light")->AddComponent<Light>();
    light->GetTransform()->SetEuler({10, 90, 0});  // from the left
    light->intensity = 4;
    RunFrame(0.03);
    // Strings are compared digit by digit. This works as a brightness because the light is white
    // and the three digits are alike.
    EXPECT_LT(At(0.15f, 0), "555");
    EXPECT_EQ(At(1, 0), "999");
}

TEST_F(DrawListTest, SunlitWallsAreBrightDownToTheGround) {
    RenderSettings::Get().shadowStrength = 1;
    camera->isOrthographic = false;
    camera->fieldOfView = 20;
    camera->GetTransform()->SetPosition({0, 0.4f, -3});
    Add("plane", {0, 0, 0}, Colored("Lit", green))->GetTransform()->SetLocalScale({10, 1, 10});
    // Ten units deep around z 5, so its front stands at z 0, three units before the camera. It
    // also reaches 5 units below the ground, which leaves no gap at its foot.
    Add("cube", {0, 0, 5}, Colored("Lit", white))->GetTransform()->SetLocalScale({10, 10, 10});
    auto* light = SceneObject::Create("light")->AddComponent<Light>();
    for (const float height : {25.0f, 45.0f, 65.0f}) {
        light->GetTransform()->SetEuler({height, 20, 0});
        RunFrame(0.03);
        // The picture shows about 0.53 units above and below its middle at height 0.4. The point
        // at -3.7 of 5 is thus less than 0.01 above the ground, and must be as bright as the
        // middle of the picture whatever the height of the sun.
        EXPECT_EQ(At(0, -3.7f), At(0, 0)) << height;
    }
}

TEST_F(DrawListTest, ACameraMayNameAStageWithItsOwnLightFogAndSky) {
    RenderSettings::Get().ambientColor = red;
    RenderSettings::Get().fog = true;
    RenderSettings::Get().fogColor = blue;
    RenderSettings::Get().fogStart = 1;
    RenderSettings::Get().fogEnd = 5;
    auto* stage = SceneObject::Create("stage")->AddComponent<StageSettings>();
    stage->settings.ambientColor = green;
    stage->settings.ambientSkyTint = stage->settings.ambientGroundTint = white;
    Camera* studio = AddCamera();
    studio->depth = 1;
    studio->viewport = {0, 0, 1, 0.5f};
    studio->clear = Camera::ClearKind::Sky;
    studio->stage = stage;
    Add("cube", {0, 0, 0}, Colored("Lit", white))->GetTransform()->SetLocalScale({4, 4, 1});
    const auto seen = [] {
        RunFrame(0.03);
        // The first point is the cube as the main camera sees it, the second the cube in the
        // studio's lower half, and the third the studio's sky beside the cube.
        return At(0, 1.5f) + " " + At(0, -2.5f) + " " + At(4, -4);
    };
    // The cube is far past the scene's fogEnd of 5, so the main camera sees plain blue. The stage
    // brings no fog, so its green ambient light shows there.
    EXPECT_EQ(seen(), "009 090 000");
    stage->settings.skybox = Colored("Unlit", red);
    EXPECT_EQ(seen(), "009 090 900");
    stage->DestroyNow();
    EXPECT_EQ(seen(), "009 009 000") << "the scene's again";
}

TEST_F(DrawListTest, FogBakedLightAndGlobalValuesReachEveryMaterial) {
    RenderSettings& settings = RenderSettings::Get();
    settings.ambientColor = white;
    settings.ambientSkyTint = settings.ambientGroundTint = white;
    MeshData data;
    for (const Vec2 corner : {Vec2(0, 0), Vec2(1, 0), Vec2(1, 1), Vec2(0, 1)}) {
        data.positions.emplace_back(corner - 0.5f, 0);
        data.normals.push_back(-forward3);
        data.uv2.push_back(corner);
    }
    data.indices = {0, 1, 2, 2, 3, 0};
    MeshRenderer* baked = Add("quad", {0, 0, 0}, Colored("Lit", white));
    baked->SetMesh(Mesh::Create(data));
    baked->lightmapIndex = 0;
    // The second uv is scaled by 0.5 and moved by 0.5. The point at x 0.3 has u 0.8, which becomes
    // 0.9 and falls on the blue pixel.
    baked->lightmapScaleOffset = {0.5f, 1, 0.5f, 0};  // the right half
    RunFrame(0.03);
    EXPECT_EQ(At(0, 0), "999") << "there is no lightmap yet";
    const Picture halves{2, 1, {255, 0, 0, 255, 0, 0, 255, 255}};
    settings.lightmaps.push_back({.color = Texture::Decode("baked", EncodePng(halves))});
    RunFrame(0.03);
    EXPECT_EQ(At(0.3f, 0), "009");

    settings.fog = true;
    settings.fogColor = green;
    settings.fogStart = 1;
    settings.fogEnd = 5;
    RunFrame(0.03);
    // The quad is 10 units away and the fog is complete at 5, so nothing of the baked blue is
    // left.
    EXPECT_EQ(At(0.3f, 0), "090");

    const std::string head =
        "#pragma keywords BRIGHT\n#pragma use world\n#define PLACE u_viewProjection * ToWorld() * "
        "vec4(a_position, 1.0)\n#ifdef BRIGHT\n#define LIGHT 1.0\n#else\n#define LIGHT 0.0\n#endif";
    // Red and green come from _Tint and blue from the keyword, so one pixel tells of both globals:
    // a red tint with BRIGHT on reads 909.
    const auto material = std::make_shared<Material>(MakeShader(head, "vec4(_Tint.rg, LIGHT, 1.0)"));
    Add("quad", {3, 0, 0}, material);
    ShaderGlobals::SetColor("_Tint", red);
    ShaderGlobals::SetKeyword("BRIGHT", true);
    RunFrame(0.03);
    EXPECT_EQ(At(3, 0), "909");
    ShaderGlobals::SetKeyword("BRIGHT", false);
    material->SetColor("_Tint", green);
    RunFrame(0.03);
    EXPECT_EQ(At(3, 0), "090") << "its own value goes before";
    EXPECT_EQ(log, std::vector<std::string>());
}

TEST_F(DrawListTest, AShadowMaskAloneKeepsTheMainLightOff) {
    MeshRenderer* baked = Add("quad", {0, 0, 0}, Colored("Lit", white));
    baked->GetTransform()->SetLocalScale({4, 4, 1});
    baked->lightmapIndex = 0;
    SceneObject::Create("light")->AddComponent<Light>();
    const Picture halves{2, 1, {0, 0, 0, 255, 255, 255, 255, 255}};
    // Only the mask is given and no color. The points at -1.5 and 1.5 lie at an eighth and seven
    // eighths of the quad's width, one on each pixel of the mask.
    RenderSettings::Get().lightmaps.push_back({.shadowMask = Texture::Decode("baked", EncodePng(halves))});
    RunFrame(0.03);
    EXPECT_EQ(At(-1.5f, 0) + At(1.5f, 0), "000999");
}

TEST_F(DrawListTest, ABrokenImageEffectLeavesThePictureAsItWas) {
    Add("cube", {0, 0, 0}, Colored("Unlit", green));
    auto* effect = camera->Owner()->AddComponent<MaterialEffect>();
    effect->material = std::make_shared<Material>(Shader::Create("broken", "void main() { nonsense }"));
    RunFrame(0.03);
    // The shader can't be compiled, so the effect must hand its source on instead of leaving the
    // screen black.
    EXPECT_EQ(At(0, 0), "090");
}

TEST_F(DrawListTest, ImageEffectsFollowEachOtherAndReadHowFarThingsAre) {
    const std::string head = "#pragma depth off\n#define PLACE vec4(a_position.xy * 2.0, 0.0, 1.0)";
    const auto add = [&](const std::string& color) {
        auto* effect = camera->Owner()->AddComponent<MaterialEffect>();
        effect->material = std::make_shared<Material>(MakeShader(head, color));
        return effect;
    };
    camera->isOrthographic = false;
    camera->fieldOfView = 53.13f;  // as wide as before at the distance of 10
    camera->nearClip = 5;
    camera->farClip = 15;
    Add("cube", {0, 0, 0}, Colored("Lit", white));
    RenderSettings::Get().ambientColor = white;
    // Turns the channels round and adds 0.5 to blue: the black background becomes 0, 0, 0.5. The
    // next effect moves that blue into red, which gives 500. In the opposite order the background
    // would end as 005.
    add("texture(_MainTex, v_uv).gbra + vec4(0.0, 0.0, 0.5, 0.0)");
    auto* last =
        add("vec4(texture(_MainTex, v_uv).b, 0.0, texture(_DepthTexture, v_uv).r < 1.0 ? 1.0 : 0.0, 1.0)");
    Camera* above = AddCamera();
    above->depth = 1;
    // Keeps the colors of the first camera and forgets its depth, so the quad is laid over the
    // finished picture and the effects before it don't touch it.
    above->clear = Camera::ClearKind::DepthOnly;
    above->cullingMask = 1u << 5;
    Add("quad", {3, 0, 0}, Colored("Unlit", green))->Owner()->SetLayer(5);
    camera->cullingMask = ~(1u << 5);
    RunFrame(0.03);
    EXPECT_EQ(At(0, 0) + At(-3, 0), "909500");
    EXPECT_EQ(At(3, 0), "090") << "drawn later by another camera";
    last->SetEnabled(false);
    RunFrame(0.03);
    EXPECT_EQ(At(-3, 0), "005");
    EXPECT_EQ(log, std::vector<std::string>());
}

TEST_F(DrawListTest, AnEffectMayHaveAnotherCameraDraw) {
    const std::string head = "#pragma depth off\n#define PLACE vec4(a_position.xy * 2.0, 0.0, 1.0)";
    const auto tint = [&](Camera* to, const char* color) {
        to->Owner()->AddComponent<MaterialEffect>()->material =
            std::make_shared<Material>(MakeShader(head, color));
    };
    Camera* other = AddCamera();
    other->targetTexture = RenderTexture::Create(10, 10);
    // Switched off, it draws only when SecondView asks for it.
    other->SetEnabled(false);
    tint(other, "vec4(0.0, 1.0, 0.0, 1.0)");
    auto* view = camera->Owner()->AddComponent<SecondView>();
    view->other = other;
    // Red where the depth texture holds a thing and blue elsewhere. It runs after the nested
    // render, so it fails if the other camera's textures are left in place of this one's.
    tint(camera,
         "texture(_DepthTexture, v_uv).r < 1.0 ? vec4(1.0, 0.0, 0.0, 1.0) : vec4(0.0, 0.0, 1.0, 1.0)");
    auto shown = Colored("Unlit", white);
    shown->SetTexture("_MainTex", other->targetTexture);
    Add("cube", {0, 0, 0}, Colored("Lit", white));
    RunFrame(0.03);
    EXPECT_EQ(At(0, 0) + At(3, 0), "900009") << "its own effects follow, with its own depth";
    view->DestroyNow();
    camera->Owner()->GetComponent<MaterialEffect>()->DestroyNow();
    // Nobody draws the other camera any more. The quad shows what its target kept from the frame
    // before, which is the green of its own effect.
    Add("quad", {0, 0, -1}, shown);
    RunFrame(0.03);
    EXPECT_EQ(At(0, 0), "090");

    SceneObject::Create("mirror")->AddComponent<Mirror>()->other = other;
    RunFrame(0.03);
    EXPECT_EQ(log, std::vector<std::string>{
                       "camera can't draw while another camera asks what there is to be seen"});
}

TEST_F(DrawListTest, EdgesAreAsSmoothAsTheQualitySays) {
    const int before = Quality::Level();
    // Turned by 20 degrees, as edges along the rows and columns of pixels could look the same with
    // and without smoothing.
    Add("quad", {0, 0, 0}, Colored("Unlit", white))->GetTransform()->SetEuler({0, 0, 20});
    const auto isSmooth = [](int quality) {
        Quality::SetLevel(quality);
        RunFrame(0.03);
        const std::vector<uint8_t> pixels = ReadScreen().pixels;
        // White on black gives parts of 0 or 255 unless an edge is blended, so a single value in
        // between is proof enough.
        return std::any_of(pixels.begin(), pixels.end(),
                           [](uint8_t part) { return part > 20 && part < 235; });
    };
    for (const bool hasEffect : {false, true}) {
        // Asking for the depth texture is a second way for the picture to be made, and smoothing
        // has to follow the quality there as well.
        camera->needsDepthTexture = hasEffect;
        EXPECT_TRUE(isSmooth(3)) << hasEffect;
        EXPECT_FALSE(isSmooth(2)) << hasEffect;
    }
    camera->antiAliasing = false;
    EXPECT_FALSE(isSmooth(3));
    Quality::SetLevel(before);
}

TEST_F(DrawListTest, CamerasSideBySideKeepTheirEffectsToThemselves) {
    const std::string head = "#pragma depth off\n#define PLACE vec4(a_position.xy * 2.0, 0.0, 1.0)";
    Camera* right = AddCamera();
    right->viewport = {0.5f, 0, 0.5f, 1};
    camera->viewport = {0, 0, 0.5f, 1};
    // With a range from 0 to 20 and no perspective, the depth is simply the distance divided by
    // 20.
    camera->nearClip = right->nearClip = 0;
    camera->farClip = right->farClip = 20;
    const char* colors[] = {"texture(_MainTex, v_uv) * vec4(1.0, 0.0, 0.0, 1.0)",
                            "vec4(0.0, texture(_DepthTexture, v_uv).r, 0.0, 1.0)"};
    for (Camera* each : {camera, right}) {
        each->Owner()->AddComponent<MaterialEffect>()->material =
            std::make_shared<Material>(MakeShader(head, colors[each == right]));
    }
    Add("cube", {0, 0, 1.5f}, Colored("Lit", white));
    RenderSettings::Get().ambientColor = white;
    RunFrame(0.03);
    EXPECT_EQ(At(-2.5f, 0) + At(-4, 0), "900000");
    // The front of the cube is at z 1, 11 units from the camera: 11 / 20 * 9 = 4.95 reads as 5.
    // The empty background has a depth of 1 and reads as 9.
    EXPECT_EQ(At(2.5f, 0) + At(4, 0), "050090") << "half way to the end of what it sees";
    EXPECT_EQ(log, std::vector<std::string>());
}

}  // namespace
