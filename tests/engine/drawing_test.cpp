/*
 * Runs whole frames in a headless window of 200 by 100 pixels and compares single pixels of the
 * screen with the colors put into the scene. The tests cover cameras, canvases and texts made of
 * pictures. Each builds its scene, calls RunFrame and then reads pixels, so a change shows only
 * after another frame. The fixture opens the window before a test and clears the world before
 * closing it, so that no scene object outlives the window.
 */
#include "engine/gfx/drawing.h"

#include <gtest/gtest.h>

#include "engine/frame.h"
#include "engine/gfx/camera.h"
#include "engine/gfx/picture.h"
#include "engine/gfx/renderer.h"
#include "engine/platform/window.h"
#include "engine/scene/world.h"
#include "engine/text/picture_font.h"
#include "engine/text/text_mesh.h"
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
    // A constructor can't use ASSERT_TRUE, which returns from the function it is in. Here a
    // failure keeps the test body from running without a window.
    void SetUp() override { ASSERT_TRUE(isOpen_); }

    // After a frame; x and y from the lower left.
    static Color32 PixelAt(int x, int y) {
        const Picture picture = ReadScreen();
        // Four bytes a pixel, row after row from the bottom: (20, 20) in a picture 200 wide starts
        // at (20 * 200 + 20) * 4 = 16080. The place must lie within the picture, and the alpha is
        // given as 255 whatever was read.
        const uint8_t* pixel = &picture.pixels[static_cast<size_t>((y * picture.width + x) * 4)];
        return {pixel[0], pixel[1], pixel[2], 255};
    }
    static SceneObject* Box(SceneObject* parent, const Rect& place, const Color& color) {
        SceneObject* object = SceneObject::Create("box", parent);
        auto* rect = object->AddComponent<RectTransform>();
        // With anchors and pivot at the lower left corner, the place is counted from that corner
        // of the parent.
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
    // The middle of the window is at 100, 50. These two lines catch a mirrored projection, which
    // the pixel checks alone would miss if the picture were mirrored in the same way.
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
    // Red covers x 10 to 60 and green 30 to 80, so x 20 shows red alone while x 50 lies in both
    // and shows the order.
    SceneObject* green = Box(canvas, {30, 10, 50, 50}, {0, 1, 0, 1});
    RunFrame(0.03);
    EXPECT_EQ(PixelAt(20, 20), Color32(255, 0, 0, 255));
    EXPECT_EQ(PixelAt(50, 20), Color32(0, 255, 0, 255));
    red->SetAsLastSibling();
    RunFrame(0.03);
    EXPECT_EQ(PixelAt(50, 20), Color32(255, 0, 0, 255));
    // Both boxes fit into one call even after the order has changed.
    EXPECT_EQ(Device::LastFrame().drawCalls, 1);
    EXPECT_EQ(green->SiblingIndex(), 0);
}

TEST_F(DrawingTest, AWindowThatComesBackShowsWhatIsInItNow) {
    SceneObject* canvas = SceneObject::Create("canvas");
    canvas->AddComponent<Canvas>();
    SceneObject* red = Box(canvas, {10, 10, 50, 50}, {1, 0, 0, 1});
    RunFrame(0.03);
    canvas->SetActive(false);
    // Moved while the canvas is off. Red now covers x 110 to 160, and pixel 120 is red only if the
    // canvas builds its picture anew on coming back.
    RectOf(red)->SetAnchoredPosition(RectOf(red)->AnchoredPosition() + Vec2(100, 0));
    canvas->SetActive(true);
    RunFrame(0.03);
    EXPECT_EQ(PixelAt(120, 20), Color32(255, 0, 0, 255));
}

TEST_F(DrawingTest, ATextStandsInTheWorldWithLettersOfAPicture) {
    auto* camera = SceneObject::Create("Main Camera")->AddComponent<Camera>();
    camera->backgroundColor = {0, 0, 0, 1};
    camera->isOrthographic = true;
    camera->orthographicSize = 0.5f;  // 100 pixels a unit
    const auto font = std::make_shared<PictureFont>();
    std::vector<uint8_t> pixels;  // a red letter and a green one
    // The column is i % 64, so the left 32 columns are red and the others green, one half for each
    // letter's rect below.
    for (int i = 0; i < 64 * 32; ++i) {
        const uint8_t red = i % 64 < 32 ? 255 : 0;
        pixels.insert(pixels.end(), {red, static_cast<uint8_t>(255 - red), 0, 255});
    }
    font->texture = Texture::Create(64, 32);
    font->texture->Update(0, 0, 64, 32, pixels.data());
    font->letters = {{.text = "j", .rect = {0, 0, 32, 32}}, {.text = "战", .rect = {32, 0, 32, 32}}};
    auto* text = SceneObject::Create("text")->AddComponent<TextMesh>();
    text->GetTransform()->SetPosition({0, 0, 5});
    text->GetTransform()->SetLocalScale(Vec3(0.4f));
    text->SetFont(font);
    // The unknown letter takes no room. The other two cover x 60 to 100 and 100 to 140, and y 30
    // to 70, so the pixels below hit one letter each and the last one lies above both.
    text->SetText("<color=#ffffffff>j</color>?战");  // two letters of 40 pixels; the font lacks the third
    RunFrame(0.03);
    EXPECT_EQ(PixelAt(75, 50), Color32(255, 0, 0, 255));
    EXPECT_EQ(PixelAt(125, 50), Color32(0, 255, 0, 255));
    EXPECT_EQ(PixelAt(100, 80), Color32(0, 0, 0, 255));
    text->SetText("战");
    // The color is multiplied with the picture: 255 * 0.5 gives 128. The single letter is centered
    // and covers x 80 to 120, so pixel 75 is empty.
    text->SetColor({0, 0.5f, 0, 1});
    RunFrame(0.03);
    EXPECT_EQ(PixelAt(110, 50), Color32(0, 128, 0, 255));
    EXPECT_EQ(PixelAt(75, 50), Color32(0, 0, 0, 255));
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
    // The canvas is fitted to a camera that is its own child. If it moved to meet the camera, the
    // camera would move along and both would drift farther each frame, so the position is checked
    // after three.
    for (int i = 0; i < 3; ++i) RunFrame(0.03);
    EXPECT_EQ(root->GetTransform()->Position(), zero3);
    EXPECT_EQ(PixelAt(11, 11), Color32(255, 0, 0, 255));
    EXPECT_EQ(PixelAt(101, 11), Color32(0, 255, 0, 255));
    // Layer 20 was given to the inner canvas alone, so its box disappears while the one on the
    // outer canvas stays.
    camera->cullingMask &= ~(1u << 20);
    RunFrame(0.03);
    EXPECT_EQ(PixelAt(11, 11), Color32(0, 0, 0, 255));
    EXPECT_EQ(PixelAt(101, 11), Color32(0, 255, 0, 255));
}

}  // namespace
