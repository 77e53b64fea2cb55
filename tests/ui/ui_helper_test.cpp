/*
 * Tests helpers that load a picture into an Image, place a pop-up beside a target and tell scripts
 * what is gone. The fixture supplies two sheets, a sprite and a table, opens a headless window and
 * builds a root with a container and a picture. Loading goes on over frames, so a test asks, steps
 * until the image is enabled, then reads the sprite and what the script function Heard has logged.
 */
#include "ui/widgets/ui_helper.h"

#include "../data/table_fixture.h"
#include "engine/platform/window.h"
#include "ui/widgets/ui_image_container.h"
#include "window_stage.h"

namespace {

using engine::RectTransform;
using engine::SceneObject;
using engine::Vec2;

class UIHelperTest : public WindowStage {
  protected:
    UIHelperTest()
        : WindowStage({{"Assets/UI/Icons.sheet.json",
                        R"({"class": "SpriteSheet", "sprites": [{"name": "0", "rect": [0, 0, 8, 8]},
                                                        {"name": "sword", "rect": [8, 0, 16, 8]}]})"},
                       {"Assets/UI/Runes.sheet.json",
                        R"({"class": "SpriteSheet", "sprites": [{"name": "0", "rect": [0, 0, 32, 8]}]})"},
                       {"Assets/UI/Frame.sprite.json", R"({"class": "Sprite", "rect": [0, 0, 64, 8]})"},
                       {"Assets/GameRoot/Config/StaticData/Tables/imageTable.csv",
                        "Id,imagePath\nblade,Assets/UI/Icons.sheet:sword\n"}}) {
        engine::Window::Open({.width = 1280, .height = 720, .isHeadless = true, .draws = false});
        Step();
        root = SceneObject::Create("window", windows->CanvasRoot()->Owner());
        root->AddComponent<RectTransform>();
        root->AddComponent<UIImageContainer>();
        picture = SceneObject::Create("picture", root);
        image = picture->AddComponent<engine::Image>();
    }
    ~UIHelperTest() override { engine::Window::Close(); }

    // Anchored in the middle, where the canvas's own pivot is.
    static RectTransform* Box(SceneObject* parent, const Vec2& place, const Vec2& size) {
        auto* rect = SceneObject::Create("box", parent)->AddComponent<RectTransform>();
        rect->SetAnchoredPosition(place);
        rect->SetSizeDelta(size);
        return rect;
    }
    void Ask(const std::string& path) { UIHelper::SetSpriteByName(engine::RectOf(picture), path, Heard()); }
    static engine::script::Function Heard() {
        return TarnGame::LuaManager::Instance()->GetState()->FindFunction("Heard");
    }
    // The sprites differ in width, 8, 16, 32 and 64, so the width tells which one is shown.
    float Shown() const { return image->GetSprite() ? image->GetSprite()->rect.width : 0; }

    SceneObject *root, *picture;
    engine::Image* image;
};

TEST_F(UIHelperTest, TheLastPictureAskedForIsShown) {
    Run("function Heard(isOk) log = log .. tostring(isOk) .. ' ' end");
    Ask("Assets/UI/Icons.sheet:0");
    Ask("Assets/UI/Runes.sheet:0");
    EXPECT_FALSE(image->IsEnabled());
    ASSERT_TRUE(FramesUntil([&] { return image->IsEnabled(); }));
    // Gives the first request time to finish late; it must neither replace the newer picture nor
    // call back.
    Step(5);
    EXPECT_EQ(Shown(), 32);
    EXPECT_EQ(Log(), "true ");
    Ask("Assets/UI/Frame.sprite");  // a file has one picture, named like it
    Ask("Assets/UI/Frame.sprite");
    ASSERT_TRUE(FramesUntil([&] { return image->IsEnabled(); }));
    Step(5);
    EXPECT_EQ(Shown(), 64);
    // Asking twice for the same path is answered twice, unlike a request that another path has
    // replaced.
    EXPECT_EQ(Log(), "true true ");

    const LogLines log;
    Corvel::AbstractResourceLoader::ForceGcCollect();
    Ask("Assets/UI/Icons.sheet:0");
    Ask("");
    Step(30);
    EXPECT_FALSE(image->IsEnabled()) << "an empty path leaves nothing of the request before";
    // The sheet exists but has no such sprite: the callback gets false and the former picture, 64
    // wide, stays set.
    Ask("Assets/UI/Icons.sheet:shield");
    // Log() empties the log when it is read, so the condition has to gather what it returns from
    // frame to frame.
    std::string heard;
    ASSERT_TRUE(FramesUntil([&] { return !(heard += Log()).empty(); }));
    EXPECT_EQ(heard, "false ");
    EXPECT_EQ(Shown(), 64);

    TarnGame::LuaManager::Instance()->GetState()->Globals().Set("picture", picture->GetTransform());
    // The id blade leads through the table to the sword, 16 wide. The id none has no row; asking
    // for it in between must not keep the next request from showing.
    Run("UIHelper.SetGuiImage(picture, 'blade', Heard) UIHelper.SetGuiImage(picture, 'none')");
    Run("UIHelper.SetGuiImage(picture, 'blade', Heard)");
    ASSERT_TRUE(FramesUntil([&] { return image->IsEnabled(); }));
    EXPECT_EQ(Shown(), 16);
    const int before = Corvel::AbstractResourceLoader::IdleCount();
    root->DestroyNow();
    EXPECT_GT(Corvel::AbstractResourceLoader::IdleCount(), before) << "the window gives its loaders back";
}

TEST_F(UIHelperTest, APopUpStandsBesideItsTargetAndWholeOnTheScreen) {
    SceneObject* canvas = windows->CanvasRoot()->Owner();
    const Vec2 size = windows->CanvasRoot()->Size();
    RectTransform* tip = Box(canvas, {0, 0}, {200, 100});
    // Worked through for the first case: half the target's 50 and half the tip's 200 make 125, so
    // x is -200 + 125 = -75. The upper edges are level, so y is 100 + 25 - 50 = 75. With a
    // coefficient of 50 the tip stops where its right edge meets the screen's.
    const struct {
        Vec2 target;
        float xCoefficient;
        Vec2 expected;
    } cases[] = {
        {{-200, 100}, 1, {-75, 75}},                            // right of it
        {{200, 100}, -1, {75, 75}},                             // left of it
        {{-size.x / 2 + 20, 0}, -1, {-size.x / 2 + 120, -25}},  // there's no room on the left
        {{200, -size.y / 2 + 10}, -1, {75, -size.y / 2 + 75}},  // nor below
        {{-10, 100}, 50, {size.x / 2 - 100, 75}},               // nor far on the right
    };
    for (const auto& c : cases) {
        RectTransform* target = Box(canvas, c.target, {50, 50});
        UIHelper::SetPopViewPosition(target, tip, nullptr, c.xCoefficient, 0);
        const engine::Vec3 place = tip->LocalPosition();
        EXPECT_NEAR(place.x, c.expected.x, 0.5f) << c.target.x;
        EXPECT_NEAR(place.y, c.expected.y, 0.5f) << c.target.x;
    }
    // Without coefficients the tip's pivot is put at the target's x. For a target at the lower
    // right the pivot is the tip's lower right corner, so the tip reaches up and to the left.
    UIHelper::SetPopViewPosition(Box(canvas, {100, -100}, {50, 50}), tip);
    EXPECT_EQ(tip->Pivot(), Vec2(1, 0)) << "towards the middle of the screen";
    EXPECT_NEAR(tip->LocalPosition().x, 100, 0.5f);

    RectTransform* atEdge = Box(canvas, {-size.x / 2, 0}, {50, 50});
    UIHelper::SetPopViewPosition(atEdge, tip, nullptr, -1, 0);
    // Kept to compare with: a safe area that begins 90 from the left must move the tip by just
    // that much.
    const float without = tip->LocalPosition().x;
    engine::Window::SetSafeArea({90, 0, 1100, 720});
    UIHelper::SetPopViewPosition(atEdge, tip, nullptr, -1, 0);
    EXPECT_NEAR(tip->LocalPosition().x, without + 90, 0.5f) << "clear of the notch";
    const LogLines log;
    UIHelper::SetPopViewPosition(nullptr, tip);
    EXPECT_NE(log.lines.front().find("SetPopViewPosition params is null !!!"), std::string::npos);
}

TEST_F(UIHelperTest, ScriptsTellWhatIsGone) {
    TarnGame::LuaManager::Instance()->GetState()->Globals().Set("picture", picture->GetTransform());
    Run("log = tostring(UIHelper.IsNull(picture)) .. tostring(UIHelper.IsNull(nil)) .. "
        "tostring(UIHelper.IsNull(5))");
    EXPECT_EQ(Log(), "falsetruefalse");
    // The script's variable isn't set to nil by this; IsNull has to see that the object behind it
    // was destroyed.
    picture->DestroyNow();
    Run("log = tostring(UIHelper.IsNull(picture))");
    EXPECT_EQ(Log(), "true");
}

}  // namespace
