#include "engine/gfx/drawing.h"

#include <gtest/gtest.h>

#include "engine/frame.h"
#include "engine/gfx/camera.h"
#include "engine/gfx/picture.h"
#include "engine/gfx/renderer.h"
#include "engine/platform/window.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas.h"
#include "engine/ui/event_system.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"

namespace {

using namespace engine;

class DrawingTest : public testing::Test {
  protected:
    DrawingTest() { isOpen_ = Window::Open({.width = 200, .height = 100, .isHeadless = true}); }
    ~DrawingTest() override {
        World::Get().Clear();
        Window::Close();
    }
    void SetUp() override { ASSERT_TRUE(isOpen_); }

    // After a frame; x and y from the lower left.
    static Color32 PixelAt(int x, int y) {
        const Picture picture = ReadScreen();
        const uint8_t* pixel = &picture.pixels[static_cast<size_t>((y * picture.width + x) * 4)];
        return {pixel[0], pixel[1], pixel[2], 255};
    }
    static SceneObject* Box(SceneObject* parent, const Rect& place, const Color& color) {
        SceneObject* object = SceneObject::Create("box", parent);
        auto* rect = object->AddComponent<RectTransform>();
        rect->SetAnchors({0, 0}, {0, 0});
        rect->SetPivot({0, 0});
        rect->SetAnchoredPosition({place.x, place.y});
        rect->SetSizeDelta({place.width, place.height});
        object->AddComponent<Image>()->SetColor(color);
        return object;
    }

  private:
    bool isOpen_;
};

TEST_F(DrawingTest, CamerasSeeWhatIsBeforeThemTheRightWayRound) {
    auto* camera = SceneObject::Create("Main Camera")->AddComponent<Camera>();
    camera->backgroundColor = {0, 0, 0, 1};
    const auto add = [](const Vec3& place, const Color& color) {
        auto* renderer = SceneObject::Create("thing")->AddComponent<MeshRenderer>();
        renderer->SetMesh(Mesh::Builtin("cube"));
        auto material = std::make_shared<Material>(Shader::Find("Unlit"));
        material->SetColor("_Color", color);
        renderer->SetSharedMaterials({material});
        renderer->GetTransform()->SetPosition(place);
    };
    add({3, 0, 10}, {1, 0, 0, 1});   // right
    add({0, 2, 10}, {0, 1, 0, 1});   // up
    add({0, 0, -10}, {0, 0, 1, 1});  // behind
    RunFrame(0.03);
    EXPECT_EQ(PixelAt(100, 50), Color32(0, 0, 0, 255));
    const Vec3 right = camera->WorldToScreenPoint({3, 0, 10}), up = camera->WorldToScreenPoint({0, 2, 10});
    EXPECT_GT(right.x, 110);
    EXPECT_GT(up.y, 60);
    EXPECT_EQ(PixelAt(static_cast<int>(right.x), static_cast<int>(right.y)), Color32(255, 0, 0, 255));
    EXPECT_EQ(PixelAt(static_cast<int>(up.x), static_cast<int>(up.y)), Color32(0, 255, 0, 255));
    EXPECT_TRUE(SameVector(camera->ScreenToWorldPoint(right), {3, 0, 10}) ||
                Distance(camera->ScreenToWorldPoint(right), {3, 0, 10}) < 0.01f);
}

TEST_F(DrawingTest, LaterSiblingsLieInFrontAndMasksCut) {
    SceneObject* canvas = SceneObject::Create("canvas");
    canvas->AddComponent<Canvas>();
    canvas->AddComponent<GraphicRaycaster>();
    SceneObject* red = Box(canvas, {10, 10, 50, 50}, {1, 0, 0, 1});
    SceneObject* green = Box(canvas, {30, 10, 50, 50}, {0, 1, 0, 1});
    RunFrame(0.03);
    EXPECT_EQ(PixelAt(20, 20), Color32(255, 0, 0, 255));
    EXPECT_EQ(PixelAt(50, 20), Color32(0, 255, 0, 255));
    red->SetAsLastSibling();
    RunFrame(0.03);
    EXPECT_EQ(PixelAt(50, 20), Color32(255, 0, 0, 255));
    EXPECT_EQ(Device::LastFrame().drawCalls, 1);
    EXPECT_EQ(green->SiblingIndex(), 0);
}

TEST_F(DrawingTest, ACanvasMayCarryItsCameraWhichSeesTheLayersItWants) {
    SceneObject* root = SceneObject::Create("canvas");
    auto* canvas = root->AddComponent<Canvas>();
    root->AddComponent<GraphicRaycaster>();
    SceneObject* eye = SceneObject::Create("camera", root);
    eye->GetTransform()->SetLocalPosition({0, 0, -1000});
    auto* camera = eye->AddComponent<Camera>();
    camera->isOrthographic = true;
    camera->backgroundColor = {0, 0, 0, 1};
    canvas->SetMode(Canvas::Mode::Camera);
    canvas->SetWorldCamera(camera);
    SceneObject* hud = SceneObject::Create("hud", root);
    hud->AddComponent<Canvas>();
    RectOf(hud)->FillParent();
    hud->SetLayer(20);
    Box(hud, {10, 10, 50, 50}, {1, 0, 0, 1});
    Box(root, {100, 10, 50, 50}, {0, 1, 0, 1});
    for (int i = 0; i < 3; ++i) RunFrame(0.03);
    EXPECT_EQ(root->GetTransform()->Position(), zero3);
    EXPECT_EQ(PixelAt(11, 11), Color32(255, 0, 0, 255));
    EXPECT_EQ(PixelAt(101, 11), Color32(0, 255, 0, 255));
    camera->cullingMask &= ~(1u << 20);
    RunFrame(0.03);
    EXPECT_EQ(PixelAt(11, 11), Color32(0, 0, 0, 255));
    EXPECT_EQ(PixelAt(101, 11), Color32(0, 255, 0, 255));
}

}  // namespace
