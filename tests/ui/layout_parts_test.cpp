/*
 * Builds small scenes on a canvas, sets them up through C++ fields and script text, and checks the
 * sizes, texts, pages and meshes that come out. Objects made by the stage's helpers can be named
 * in the scripts given to Run, so a test may change a part from either side. Sizes are read
 * straight after the call that sets them, while clicks, new lines and meshes are looked at after
 * Step has let frames pass.
 */
#include "ui/widgets/layout_parts.h"

#include "data/language_manager.h"
#include "engine/gfx/texture.h"
#include "text_stage.h"
#include "ui/widgets/attribute_ele.h"
#include "ui/widgets/attribute_layout.h"
#include "ui/widgets/fit_target_height.h"
#include "ui/widgets/image_meshes.h"
#include "ui/widgets/page_layout_setting.h"

namespace {

using namespace engine;

class LayoutPartsTest : public TextStage {};

// Page 0 has no CanvasGroup and is hidden by switching its object off. Page 1 has one and is
// hidden by alpha 0, blocked raycasts and a z of -1000.
TEST_F(LayoutPartsTest, TabsSwitchPages) {
    Add<PageLayoutSetting>("setting");
    std::vector<Transform*> pages;
    for (const char* name : {"tab0", "tab1"}) {
        SceneObject* tab = Object(name);
        Object("Image", {}, tab);
        AddTo<Button>(tab);
        SceneObject* page = Object(std::string(name) + "page");
        pages.push_back(page->GetTransform());
        scripts.Globals().Set("page", page->GetTransform());
        Run("setting.tabs:Add(" + std::string(name) + ") setting.pages:Add(page)");
    }
    auto* group = pages[1]->Owner()->AddComponent<CanvasGroup>();
    Step();
    // The 0 at the end opens page 0 and the listener hears of it, so told begins as "0".
    Run("told = '' setting:AddSwithPageListener({}, function(window, index) told = told .. index end, 0)");
    EXPECT_TRUE(pages[0]->Owner()->IsActive());
    EXPECT_EQ(group->Alpha(), 0);
    EXPECT_FALSE(group->blocksRaycasts);
    EXPECT_EQ(pages[1]->Position().z, -1000);
    // The second click on the open tab must not reach the listener. told becomes "01", and the
    // current index 1 behind it makes "011".
    Run("tab1:Click() tab1:Click()");
    Step(20);
    EXPECT_FALSE(pages[0]->Owner()->IsActive());
    EXPECT_TRUE(group->Interactable());
    EXPECT_EQ(pages[1]->Position().z, 0);
    EXPECT_EQ(Run("return told .. setting:GetCurPageIdx()"), "011");
    Run("tab0:Click()");
    Step(20);
    EXPECT_EQ(Run("return told"), "010");
    EXPECT_TRUE(canvas->Find("tab0/Image")->IsActive());
    EXPECT_FALSE(canvas->Find("tab1/Image")->IsActive());
}

TEST_F(LayoutPartsTest, ListsAreAsLongAsTheirCells) {
    auto* support = Add<ResizeSupport>("support");
    SceneObject* list = Object("list", {0, 0, 10, 10});
    auto* row = list->AddComponent<HorizontalLayoutGroup>();
    row->SetPadding({10, 10, 1, 1});
    row->SetSpacing(5);
    support->layoutGroup = row;
    support->tableView = RectOf(list);
    support->cell = RectOf(Object("cell", {0, 0, 100, 30}));
    Run("support.layoutType = ResizeSupport.LayoutType.hori support:SetResize(3)");
    // Three cells of 100, two gaps of 5 and a padding of 10 at both ends make 330; the height is
    // left alone.
    EXPECT_EQ(RectOf(list)->SizeDelta(), Vec2(330, 10));
    Run("support.layoutType = ResizeSupport.LayoutType.vert support:SetResize(3)");
    EXPECT_EQ(RectOf(list)->SizeDelta(), Vec2(330, 10)) << "no column";
    auto* element = AddTo<LayoutElement>(Object("element"));
    Run("LayoutHelper.SetSize(element.transform, 50)");
    EXPECT_EQ(element->MinSize(0), 50);
}

TEST_F(LayoutPartsTest, ATipIsAsHighAsItsRows) {
    auto* tip = Add<FitTargetHeight>("tip", {0, 0, 300, 10});
    tip->selfRect = RectOf(tip->Owner());
    tip->offset = 5;
    tip->maxHeight = 100;
    // The first two stand side by side and count once, by the taller one: 50. The last stands
    // below them.
    const Rect places[] = {{0, 100, 50, 30}, {60, 105, 50, 50}, {0, 50, 50, 20}};
    for (const Rect& place : places) {
        auto* child = Object("child", place, tip->Owner())->AddComponent<FitHeightChild>();
        child->parent = tip;
        tip->targetList.push_back(child);
    }
    RectTransform* last = RectOf(tip->targetList.back()->Owner());
    last->SetSizeDelta({50, 25});
    // 50 for the upper row, 25 for the lower one and the offset of 5 make 80, without a call to
    // the tip.
    EXPECT_EQ(tip->selfRect->SizeDelta(), Vec2(300, 80)) << "by itself";
    last->SetSizeDelta({50, 500});
    EXPECT_EQ(tip->selfRect->SizeDelta().y, 100);
    // A height of 120 from OtherChild wins over the maxHeight of 100.
    tip->OtherChild = Object("other", {0, 0, 10, 120}, tip->Owner())->AddComponent<FitHeightChild>();
    Run("tip:RecalculateHeight()");
    EXPECT_EQ(tip->selfRect->SizeDelta().y, 120);
}

TEST_F(LayoutPartsTest, AttributesAreLines) {
    SceneObject::Create("managers")->AddComponent<LanguageManager>();
    auto* attributes = Add<AttributeLayout>("attributes");
    SceneObject* line = Object("line");
    auto* content = line->AddComponent<AttributeEle>();
    content->txtAttrType = line->AddComponent<Text>();
    line->SetActive(false);
    attributes->prefab = line;
    attributes->layout = Object("list")->AddComponent<VerticalLayoutGroup>();
    content->txtAttrValue = Object("value", {0, 0, 100, 100}, line)->AddComponent<Text>();
    // Filling twice must not leave the lines of the first time behind: two lines with a name and a
    // value each are four texts.
    for (int i = 0; i < 2; ++i) Run("attributes:SetLayout({'attack', 'defence'}, {1.5, '2'}, {})");
    Step();
    const std::vector<Text*> shown = attributes->layout->Owner()->GetComponentsInChildren<Text>();
    ASSERT_EQ(shown.size(), 4u);
    // 1.5 loses its fraction and gets a sign. The texts come as name, value, name, value, so index
    // 2 is the second name.
    EXPECT_EQ(shown[1]->GetText(), "+1");
    EXPECT_EQ(shown[2]->GetText(), "defence");
}

TEST_F(LayoutPartsTest, PicturesAreStretchedAndCut) {
    auto* back = Add<RawAdaptiveBgImage>("back", {0, 0, 1400, 800});
    back->SetTexture(Texture::White());
    Step();
    // Nine quads of four vertices. The middle one, quad 4, keeps 1280 by 720, which leaves (1400 -
    // 1280) / 2 = 60 and (800 - 720) / 2 = 40 around it.
    ASSERT_EQ(back->Mesh().VertexCount(), 36);
    const UiVertex middle = back->Mesh().Vertex(4 * 4), opposite = back->Mesh().Vertex(4 * 4 + 2);
    EXPECT_EQ(middle.position, Vec3(60, 40, 0));
    EXPECT_EQ(opposite.position, Vec3(1340, 760, 0));
    EXPECT_EQ(middle.uv, Vec2(1.0f / 1280, 1.0f / 720));
    back->Rectangle()->SetSizeDelta({1280, 720});
    Step();
    EXPECT_EQ(back->Mesh().VertexCount(), 4);

    SceneObject* object = Box(canvas, "disc", {0, 0, 100, 100});
    RectOf(object)->SetPivot({0.5f, 0.5f});
    auto* disc = object->AddComponent<CircleImageEffect>();
    disc->image = object->GetComponent<Image>();
    disc->segements = 36;
    const auto shape = [&](float share) {
        disc->fillperent = share;
        // fillperent is a plain field, so the image has to be told that its mesh is out of date.
        disc->image->MarkVerticesDirty();
        Step();
        return std::pair(disc->image->Mesh().VertexCount(), disc->image->Mesh().IndexCount() / 3);
    };
    EXPECT_EQ(shape(1), std::pair(37, 36));
    // Half of 36 segments gives a centre and 18 rim points, which span 17 triangles. Only the full
    // disc joins its last point to the first.
    EXPECT_EQ(shape(0.5f), std::pair(19, 17));
    EXPECT_EQ(shape(0), std::pair(1, 0));
    EXPECT_FLOAT_EQ(disc->image->Mesh().Vertex(0).position.x, 0);
}

}  // namespace
