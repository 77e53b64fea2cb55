/*
 * Puts lists, sliders, bars, a cell that can be swiped and a rolling digit into one vertical
 * scroll view and checks where things stand after scrolling, dragging or waiting. The fixture owns
 * the view of 300 by 400 and its content, and the tests add the component under test to one of
 * them or to a box of their own. Scrolling is done by setting offsets or by Press, MoveTo and
 * Release, and Step lets the components react before positions are read.
 */
#include <set>

#include "../engine/ui_stage.h"
#include "engine/script/state.h"
#include "engine/ui/slider.h"
#include "resources/pool_center.h"
#include "ui/input/mask_behaviour.h"
#include "ui/lists/list_view.h"
#include "ui/lists/scroll_supports.h"
#include "ui/lists/scroll_view_endless.h"
#include "ui/lists/ui_util_scroll_view.h"
#include "ui/widgets/move_pos_slider.h"
#include "ui/widgets/progress_bars.h"
#include "ui/widgets/scroll_number_item.h"
#include "ui/widgets/slider_cell_support.h"

namespace {

using namespace engine;

// The shared scene is a view with its lower edge at world y 0 and its top at 400, which RowsInView
// counts on. The content begins at 100 high, less than the view, so a test that wants to scroll
// has to make it longer or let a list do so.
class ListPartsTest : public UiStage {
  protected:
    ListPartsTest() {
        view = Box(canvas, "view", {0, 0, 300, 400});
        scroll = view->AddComponent<ScrollRect>();
        content = Box(view, "content", {0, 0, 300, 100});
        scroll->content = RectOf(content);
        scroll->horizontal = false;
    }
    // Makes pooled references with a box of 90 by 100 behind each. The boxes have no parent yet;
    // the lists put them into the content in InitView or Init.
    std::vector<PoolInsRef*> Items(int count) {
        std::vector<PoolInsRef*> items;
        for (int i = 0; i < count; ++i) {
            items.push_back(PoolCenter::CreateEmptyRef());
            items.back()->OnInstantiated(Box(nullptr, "item", {0, 0, 90, 100})->GetTransform());
        }
        return items;
    }
    // The rows of items that stand in the view, from its top.
    std::vector<float> RowsInView() const {
        std::vector<float> rows;
        for (const SceneObject* item : content->Children()) {
            const std::array<Vec3, 4> corners = RectOf(item)->WorldCorners();
            // Corner 1 is the upper left and corner 0 the lower left. The tenth of a unit keeps
            // items that merely touch an edge from counting as seen.
            if (corners[1].y > 0.1f && corners[0].y < 399.9f) rows.push_back(400 - corners[1].y);
        }
        // Items that are used again do not stand in the order of the children, so front and back
        // mean nothing before sorting.
        std::sort(rows.begin(), rows.end());
        return rows;
    }
    SceneObject *view, *content;
    ScrollRect* scroll;
};

// Their middles lie between two units.
TEST_F(ListPartsTest, AGridOfItemsOfOddWidthHasNoHoles) {
    auto* list = view->AddComponent<ListView>();
    // With a gap of 5 and a width of 101 the first middle lies at 5 + 50.5 = 55.5. A list that
    // finds its items by rounded places could put two of them onto one spot.
    list->SetGridLayout(5, 10, 101, 100, 3, {}, {});
    list->InitView(60, Items(15));
    Step(2);
    for (int i = 0; i < 60; ++i) {
        // 70 is less than the row pitch of 110, so no row is jumped over. The min stops at the
        // lower end: 60 entries make 20 rows, 2200 high, and the offset ends at 1800.
        scroll->SetContentOffset(1, std::min(scroll->ContentOffset(1) + 70, RectOf(content)->Size().y - 400));
        Step();
        std::set<std::pair<float, float>> places;
        for (const SceneObject* item : content->Children()) {
            const Vec2 place = RectOf(item)->AnchoredPosition();
            places.emplace(place.x, place.y);
        }
        // The set drops equal places, so fewer than 15 means that two items lie on top of each
        // other and a hole is left elsewhere.
        ASSERT_EQ(places.size(), 15) << i;
    }
}

TEST_F(ListPartsTest, AGridOfAnyLengthHasItemsForItsView) {
    auto* list = view->AddComponent<ListView>();
    list->SetGridLayout(5, 10, 90, 100, 3, {}, {});
    // Rows are 110 apart, so the view of 400 touches up to four or five of them, and 5 rows of 3
    // make 15.
    EXPECT_EQ(list->GetMaxCount(), 15);
    EXPECT_FLOAT_EQ(list->colSpacing, 5);
    list->InitView(1000, Items(15));
    // The anchored place is the middle of the item: 5 + 90 / 2 = 50 across and 10 + 100 / 2 = 60
    // down.
    EXPECT_EQ(RectOf(content->Children()[0])->AnchoredPosition(), Vec2(50, -60));
    Step(2);
    // All the way down as a finger or a wheel goes, then back up in one jump.
    const auto covers = [&] {
        const std::vector<float> rows = RowsInView();
        // The gap between rows is 10, so the first row may begin that far below the top and the
        // last may end that far above the bottom. Ten items is the least, met at the very end:
        // three full rows and the single entry 1000.
        return rows.size() >= 10 && rows.front() <= 10.1f && rows.back() + 100 >= 389.9f;
    };
    for (int i = 0; i < 600; ++i) {
        scroll->SetContentOffset(1, std::min(scroll->ContentOffset(1) + 70, RectOf(content)->Size().y - 400));
        Step();
        ASSERT_TRUE(covers()) << i;
    }
    // 1000 entries in rows of 3 need 334 rows, the last with one entry, at 110 each.
    EXPECT_FLOAT_EQ(RectOf(content)->Size().y, 334 * 110);
    EXPECT_EQ(list->curIndex, 997);
    scroll->SetContentOffset(1, 0);
    Step();
    EXPECT_TRUE(covers());
    // 0 names no entry, as the first one is 1; asking for it or selecting it must do no harm.
    EXPECT_EQ(list->GetItemByIdx(0), -1);
    EXPECT_EQ(list->SelectItem(0), 0);
    scroll->SetContentOffset(1, 2000);
    Step();
    EXPECT_GT(list->curIndex, 1);
    list->RefreshView();
    EXPECT_EQ(list->curIndex, 1) << "it shows the top again";
}

TEST_F(ListPartsTest, AnEndlessViewKnowsTheEntryOfEachItem) {
    // maxCount is worked out from the sizes when the object becomes active, so they have to be set
    // while it is off.
    content->SetActive(false);
    auto* endless = content->AddComponent<ScrollViewEndless>();
    endless->itemWidth = 100;
    endless->itemHeight = 50;
    endless->rowSpacing = endless->columnSpacing = 10;
    content->SetActive(true);
    // Rows are 60 apart: 400 / 60 gives 7 when rounded up, and one spare row makes 8.
    EXPECT_EQ(endless->maxCount, 8);
    endless->Init(40, Items(8));
    EXPECT_EQ(RectOf(content->Children()[0])->AnchoredPosition(), Vec2(60, -35));
    EXPECT_EQ(UIUtilScrollView::GetItemIndex(RectOf(content->Children()[1])), 2);
    // 100 steps of 40 are more than the whole height of 40 * 60 = 2400, so the walk surely meets
    // the end.
    for (int i = 0; i < 100; ++i) {
        scroll->SetContentOffset(1, std::min(scroll->ContentOffset(1) + 40, RectOf(content)->Size().y - 400));
        Step();
    }
    int last = 0;
    for (const SceneObject* item : content->Children())
        last = std::max(last, endless->GetRealPosition(item->GetTransform()->LocalPosition()));
    EXPECT_EQ(last, 40);
    EXPECT_FLOAT_EQ(RectOf(content)->Size().y, 40 * 60) << "the last one can be reached";
}

// Normalized position 1 is the top and 0 the bottom. The arrows are shown or hidden as objects,
// while the button stays and only changes whether it can be pressed.
TEST_F(ListPartsTest, ArrowsAndButtonsShowWhereAViewCanStillGo) {
    auto* support = content->AddComponent<ScrollContentSupport>();
    support->myScroll = scroll;
    support->UpArrow = Box(canvas, "up", {0, 0, 10, 10})->GetComponent<Image>();
    support->DownArrow = Box(canvas, "down", {0, 0, 10, 10})->GetComponent<Image>();
    support->DownBtn = Box(canvas, "button", {0, 0, 10, 10})->AddComponent<Button>();
    const auto open = [&] {
        return std::string(support->UpArrow->Owner()->IsActive() ? "up " : "") +
               (support->DownArrow->Owner()->IsActive() ? "down " : "") +
               (support->DownBtn->Interactable() ? "button" : "");
    };
    // The content of 100 fits into the view of 400, so there is nowhere to go and vertical
    // scrolling is switched off as well.
    Step(3);
    EXPECT_EQ(open(), "");
    EXPECT_FALSE(scroll->vertical);
    RectOf(content)->SetSize(1, 1000);
    Step(3);
    EXPECT_EQ(open(), "down button");
    scroll->SetNormalizedPosition(1, 0.5f);
    Step(2);
    EXPECT_EQ(open(), "up down button");
    scroll->SetNormalizedPosition(1, 0);
    Step(2);
    EXPECT_EQ(open(), "up ");

    auto* right = support->DownBtn->Owner()->AddComponent<ScrollRectChangeValueForBtn>();
    right->scrollRect = scroll;
    scroll->horizontal = true;
    Step();
    right->scrollRect = support->myScroll = nullptr;  // as a script may do
    // At the middle both arrows would show, as above. That the answer is still "up " proves that
    // neither component acts once its view is gone.
    scroll->SetNormalizedPosition(1, 0.5f);
    Step(2);
    EXPECT_EQ(open(), "up ");
}

TEST_F(ListPartsTest, KnobsGlideAndTheirTextsCountAlong) {
    auto* slider = view->AddComponent<MovePosSlider>();
    slider->slider = Box(content, "knob", {0, 0, 10, 10});
    slider->bg = content;
    slider->txt = Box(canvas, "text", {0, 0, 100, 20})->AddComponent<Text>();
    // The knob glides to 0.5 of the 300 wide background, which is 150, and the text counts along
    // towards 0.5 * 10 = 5.
    slider->Move(0, 0.5f, 10, true);
    Step(2);
    EXPECT_GT(RectOf(slider->slider.Get())->AnchoredPosition().x, 0);
    EXPECT_EQ(slider->txt->GetText(), "1/10");
    Step(300);
    EXPECT_FLOAT_EQ(RectOf(slider->slider.Get())->AnchoredPosition().x, 150);
    EXPECT_EQ(slider->txt->GetText(), "5/10");
    // With false the text is set at once to the first number, 30, and not to the 20.
    slider->SetText(30, 20, 100, false);
    slider->Move(0, 0.2f, false);
    EXPECT_FLOAT_EQ(RectOf(slider->slider.Get())->AnchoredPosition().x, 60);
    EXPECT_EQ(slider->txt->GetText(), "30/100") << "a jump leaves the text alone";
    struct Case {
        MovePosSlider::TextType type;
        float value, whole;
        const char* text;
    };
    // A half counts up in a fraction, 3.5 as 4, but is dropped from a plain value, 3.5 as 3. A
    // whole of 0 gives "0/0" whatever the value, so nothing is divided by it.
    const Case cases[] = {{MovePosSlider::TextType::MolecularFormula, 3.5f, 10, "4/10"},
                          {MovePosSlider::TextType::Value, 3.5f, 10, "3"},
                          {MovePosSlider::TextType::Value, 7, 10, "7"},
                          {MovePosSlider::TextType::Percent, 5, 10, "0.5%"},
                          {MovePosSlider::TextType::MolecularFormula, 3, 0, "0/0"}};
    for (const Case& c : cases) {
        slider->textType = c.type;
        slider->SetText(c.value, 0, c.whole, false);
        EXPECT_EQ(slider->txt->GetText(), c.text);
    }
}

TEST_F(ListPartsTest, BarsCoverAShareOfTheirBackground) {
    auto* slider = view->AddComponent<AnchorSlider>();
    SceneObject* back = Box(canvas, "back", {0, 0, 10, 10});
    // The width is the difference of the offsets, -480 - -520 = 40, though both are negative.
    RectOf(back)->SetOffsets({-520, 0}, {-480, 0});
    slider->bg = back;
    slider->slider = Box(back, "bar", {0, 0, 10, 10});
    RectOf(slider->slider.Get())->FillParent();
    slider->sliderType = AnchorSlider::SliderType::Left;
    slider->SetPercent(0.25f, 0);
    // The Left bar is cut at its left side: 0.25 of 40 is covered, so 30 stay free.
    EXPECT_FLOAT_EQ(RectOf(slider->slider.Get())->OffsetMin().x, 30);
    slider->SetPercent(1, 0.1f);
    Step(8);
    EXPECT_FLOAT_EQ(RectOf(slider->slider.Get())->OffsetMin().x, 0);

    auto* progress = view->AddComponent<ProgressBar>();
    SceneObject* bar = Box(canvas, "bar", {0, 0, 200, 10});
    progress->bar1 = bar->GetComponent<Image>();
    progress->bar1->SetFillMethod(Image::FillMethod::Horizontal);
    // Origin 1 is the right end, so a growing fill runs to the left and the light goes with it:
    // 0.1 of 200 is 20 units down in x.
    progress->bar1->SetFillOrigin(1);
    progress->bar1->SetFillAmount(0);
    progress->barLight1 = Box(bar, "light", {0, 0, 10, 10})->GetComponent<Image>();
    const float before = progress->barLight1->GetTransform()->LocalPosition().x;
    progress->ProgressMoveTo(0.1f, 0.1f, false);
    Step(10);
    EXPECT_NEAR(progress->barLight1->GetTransform()->LocalPosition().x, before - 20, 0.01f);
}

TEST_F(ListPartsTest, ACellIsSwipedOpenInsideOfItsList) {
    RectOf(content)->SetSize(1, 1000);
    scroll->SetNormalizedPosition(1, 1);
    SceneObject* cell = Box(content, "cell", {0, 700, 300, 100});
    auto* inner = cell->AddComponent<ScrollRect>();
    inner->vertical = false;
    inner->content = RectOf(Box(cell, "both", {0, 0, 450, 100}));
    SceneObject* mask = Box(canvas, "mask", {0, 0, 1000, 500});
    // The cell is off while the component is added, so that resetButton is already set when it
    // becomes active.
    cell->SetActive(false);
    auto* support = cell->AddComponent<SliderCellSupport>();
    support->resetButton = mask->AddComponent<MaskBehaviour>();
    cell->SetActive(true);
    Step(20);
    EXPECT_FALSE(mask->IsActive());
    // Drags from the middle of the cell, wherever the list has carried it, and returns both scroll
    // places as they were just before the release. The 30 frames afterwards let the cell glide
    // open or shut.
    const auto drag = [&](const Vec2& way) {
        const Vec2 from(150, RectOf(cell)->WorldCorners()[0].y + 50);
        Press(from);
        for (int i = 1; i <= 5; ++i) MoveTo(from + way * (static_cast<float>(i) / 5));
        const Vec2 moved(inner->NormalizedPosition(0), scroll->ContentOffset(1));
        Release(from + way);
        Step(30);
        return moved;
    };
    const float before = scroll->ContentOffset(1);
    Vec2 moved = drag({0, 100});
    EXPECT_FLOAT_EQ(moved.x, 0);
    EXPECT_GT(moved.y, before + 50) << "up and down it is the list that moves";
    EXPECT_FALSE(mask->IsActive());
    // Puts the list back, so that the sideways drag begins from the same place as the first one.
    scroll->SetContentOffset(1, before);
    Step(5);
    moved = drag({-100, 0});
    EXPECT_GT(moved.x, 0.3f);
    // 150 units of the inner content are hidden. The drag uncovers only a part of them, and the
    // cell goes the rest of the way by itself after the release.
    EXPECT_NEAR(inner->NormalizedPosition(0), 1, 0.01f);
    EXPECT_TRUE(mask->IsActive());
    // The mask lies over the whole stage while a cell is open, so a tap far away from the cell
    // closes it.
    Press({900, 50});
    Release({900, 50});
    Step(30);
    EXPECT_NEAR(inner->NormalizedPosition(0), 0, 0.01f);
    EXPECT_FALSE(mask->IsActive());

    support->MoveToLeft();
    Step(30);
    EXPECT_TRUE(mask->IsActive());
    cell->SetActive(false);
    EXPECT_FALSE(mask->IsActive()) << "nobody else would take it away";
    cell->SetActive(true);
    Step(30);
    const Vec2 from(150, RectOf(cell)->WorldCorners()[0].y + 50);
    Press(from);
    for (float y : {20.0f, 40.0f}) MoveTo(from + Vec2(0, y));
    // The upward drag has been handed on to the list. A cell that is switched off in the middle of
    // it must end it there too, or the list would go on believing that it is dragged.
    EXPECT_TRUE(scroll->IsDragging());
    cell->SetActive(false);
    Release(from);
    EXPECT_FALSE(scroll->IsDragging());
}

TEST_F(ListPartsTest, ADigitRollsAndStops) {
    auto* number = view->AddComponent<ScrollNumberItem>();
    number->scrollBg = content->GetComponent<Image>();
    number->scrollRoot = Box(content, "digits", {0, 0, 10, 10})->GetTransform();
    number->duration = number->slowDuration = 0.2f;
    Step();
    script::State scripts;
    // Done counts only when it gets the owner as self, so the counts below also prove that the
    // right table is passed on.
    scripts.RunText("owner, done = {}, 0; function Done(self) if self == owner then done = done + 1 end end",
                    "test");
    const script::Table globals = scripts.Globals();
    number->DoAnim(7, globals.Get<script::Table>("owner"), scripts.FindFunction("Done"));
    Step(5);
    EXPECT_NE(number->scrollRoot->LocalPosition().y, 0);
    EXPECT_EQ(globals.Get<int>("done"), 0);
    Step(20);
    EXPECT_EQ(number->scrollRoot->LocalPosition().y, 0);
    EXPECT_EQ(globals.Get<int>("done"), 1);
    // Stop calls Done at once, without a frame in between, even when the digit is already at rest.
    number->Stop(-1);
    EXPECT_EQ(globals.Get<int>("done"), 2);
    // With no time to roll the animation must still end and tell so, and must not divide by the
    // durations to get there.
    number->duration = number->slowDuration = 0;
    number->DoAnim(1, globals.Get<script::Table>("owner"), scripts.FindFunction("Done"));
    Step(2);
    EXPECT_EQ(globals.Get<int>("done"), 3);
}

}  // namespace
