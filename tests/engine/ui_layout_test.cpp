/*
 * Builds rows, columns, grids and a scaled canvas, lets frames pass and compares the rectangles
 * that the layout gives to the children. Changes to children are followed in the next Step without
 * any call for a new layout; only the test of a child about to go asks for one at once. Places
 * turns the children's rectangles into one string, so that a single comparison covers position and
 * size of them all.
 */
#include "engine/engine_types.h"
#include "engine/ui/layout.h"
#include "ui_stage.h"

namespace {

using namespace engine;

class LayoutTest : public UiStage {
  protected:
    // "x,y wxh" of each child, from the parent's lower left.
    static std::string Places(const SceneObject* object) {
        // Corner 0 is the lower left one. Added to the child's position and taken from the
        // parent's own corner, it gives a distance that doesn't depend on either pivot. Inactive
        // children are listed as well, with whatever rectangle they last had.
        std::string text;
        const Rect own = RectOf(object)->LocalRect();
        for (const SceneObject* child : object->Children()) {
            const RectTransform* rect = RectOf(child);
            const Vec3 low = rect->LocalPosition() + rect->LocalCorners()[0];
            for (float value : {low.x - own.x, low.y - own.y, rect->Size().x, rect->Size().y})
                text += std::to_string(static_cast<int>(std::lround(value))) + " ";
            text += "| ";
        }
        return text;
    }
};

TEST_F(LayoutTest, ARowSharesItsRoomByWishes) {
    SceneObject* row = Box(canvas, "row", {0, 0, 400, 100});
    auto* group = row->AddComponent<HorizontalLayoutGroup>();
    group->SetPadding({10, 10, 5, 5});
    group->SetSpacing(20);
    group->forceExpandWidth = false;
    for (float width : {100.0f, 50.0f}) {
        SceneObject* child = Box(row, "child", {0, 0, 1, 1});
        child->AddComponent<LayoutElement>()->SetPreferred(0, width);
    }
    Step();
    // The padding leaves 380 by 90. The second child starts at 10 + 100 + 20 = 130, and the rest
    // of the width stays empty since nobody wishes to grow.
    EXPECT_EQ(Places(row), "10 5 100 90 | 130 5 50 90 | ");
    row->Children()[1]->GetComponent<LayoutElement>()->SetFlexible(0, 1);
    Step();
    // 380 less the first child's 100 and the spacing of 20 leaves 260.
    EXPECT_EQ(Places(row), "10 5 100 90 | 130 5 260 90 | ") << "who may grow takes what is left";
    row->Children()[0]->SetActive(false);
    Step();
    // Skips the entry of the inactive first child. The other one gets the full 380, with no
    // spacing beside a child that doesn't count.
    EXPECT_EQ(Places(row).substr(Places(row).find('|') + 2), "10 5 380 90 | ");
}

TEST_F(LayoutTest, AColumnGrowsWithItsContentAndForgetsWhatIsGoing) {
    SceneObject* column = Box(canvas, "column", {0, 0, 100, 10});
    auto* group = column->AddComponent<VerticalLayoutGroup>();
    // The children keep their own heights, so the fitter arrives at 3 * 30 = 90.
    group->controlChildHeight = group->forceExpandHeight = false;
    column->AddComponent<ContentSizeFitter>()->fitHeight = true;
    for (int i = 0; i < 3; ++i) Box(column, "child", {0, 0, 100, 30});
    Step(2);
    EXPECT_FLOAT_EQ(RectOf(column)->Size().y, 90);
    column->Children()[0]->Destroy();
    // Destroy hasn't removed the child yet at this point; the layout has to leave it out all the
    // same.
    RebuildLayoutNow(*RectOf(column));
    EXPECT_FLOAT_EQ(RectOf(column)->Size().y, 60) << "in the same frame";
}

// The rows are plain containers, as a designer writes them.
TEST_F(LayoutTest, AColumnFollowsWhateverHappensToItsRows) {
    SceneObject* column = Box(canvas, "column", {0, 0, 100, 300});
    auto* group = column->AddComponent<VerticalLayoutGroup>();
    group->controlChildHeight = group->forceExpandHeight = false;
    const auto addRow = [&](float height) {
        SceneObject* row = SceneObject::Create("row", column);
        row->AddComponent<RectTransform>()->SetSizeDelta({100, height});
        Box(row, "picture", {0, 0, 10, 10});
        return row;
    };
    // Gives the distance of each active row's top from the column's top, which is the sum of the
    // heights above it: rows of 10, 20 and 30 give "0 10 30". The height of the last row therefore
    // doesn't show.
    const auto heights = [&] {
        Step();
        std::string text;
        for (const SceneObject* row : column->Children()) {
            if (row->IsActive()) text += std::to_string(std::lround(-RectOf(row)->OffsetMax().y)) + " ";
        }
        return text;
    };
    SceneObject *first = addRow(10), *second = addRow(20), *third = addRow(30);
    EXPECT_EQ(heights(), "0 10 30 ");
    second->SetActive(false);
    EXPECT_EQ(heights(), "0 10 ");
    second->SetActive(true);
    addRow(5);
    EXPECT_EQ(heights(), "0 10 30 60 ");
    RectOf(first)->SetSizeDelta({100, 50});
    EXPECT_EQ(heights(), "0 50 70 100 ");
    first->SetAsLastSibling();
    // The order is now 20, 30, 5, 50.
    EXPECT_EQ(heights(), "0 20 50 55 ");
    second->Destroy();
    EXPECT_EQ(heights(), "0 30 35 ");
    // The row lives on under another parent; the column must close the gap as if it had been
    // destroyed.
    third->SetParent(canvas);
    EXPECT_EQ(heights(), "0 5 ");
}

TEST_F(LayoutTest, AGridFillsRowsFromTheUpperLeft) {
    SceneObject* grid = Box(canvas, "grid", {0, 0, 250, 200});
    auto* group = grid->AddComponent<GridLayoutGroup>();
    group->SetCellSize({100, 50});
    group->SetSpacing({10, 10});
    for (int i = 0; i < 3; ++i) Box(grid, "cell", {0, 0, 1, 1});
    Step();
    // Two cells and a gap take 210 of the 250, and a third would need 320, so it wraps. Heights
    // count from below: 200 - 50 = 150, then 60 less.
    EXPECT_EQ(Places(grid), "0 150 100 50 | 110 150 100 50 | 0 90 100 50 | ");
}

TEST_F(LayoutTest, WhatLiesInAWindowIsARectangle) {
    // AddComponent below finds its types by name, so they have to be registered first.
    RegisterEngineTypes();
    for (const char* component : {"Image", "LayoutElement", "VerticalLayoutGroup", "RectMask", "Button"}) {
        SceneObject* object = SceneObject::Create(component, canvas);
        object->SetActive(false);
        // Set on a plain transform, before the component turns it into a RectTransform. The
        // position has to carry over as the anchored one.
        object->GetTransform()->SetLocalPosition({3, 4, 0});
        object->AddComponent(component);
        ASSERT_TRUE(RectOf(object)) << component;
        EXPECT_EQ(RectOf(object)->AnchoredPosition(), Vec2(3, 4));
        object->SetActive(true);
    }
    Step();
}

TEST_F(LayoutTest, ACanvasFitsScreensOfAnyShape) {
    auto* scaler = canvas->AddComponent<CanvasScaler>();
    scaler->SetReferenceResolution({1920, 1080});
    // At 1 only the height decides the scale. A screen of 2400 by 1080 keeps the scale 1 and gets
    // wider; 1280 by 720 gives 720 / 1080 = 2/3, and 1280 / (2/3) = 1920.
    scaler->SetMatch(1);
    Window::Resize(2400, 1080);
    Step();
    EXPECT_EQ(RectOf(canvas)->Size(), Vec2(2400, 1080));
    Window::Resize(1280, 720);
    Step();
    EXPECT_NEAR(RectOf(canvas)->Size().x, 1920, 0.01f);
    EXPECT_NEAR(canvas->GetComponent<Canvas>()->ScaleFactor(), 2 / 3.0f, 0.0001f);
}

}  // namespace
