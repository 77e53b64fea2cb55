/*
 * Builds a small slider show out of bare scene objects and plays it by clicking its buttons. The
 * fixture fills in the fields while the object is inactive, then activates it and calls Play, so a
 * test begins at step 0. Tests act through Choose or the buttons and read the outcome from Shown,
 * which looks only at which objects are active.
 */
#include "launcher/slider_show.h"

#include "../engine/ui_stage.h"
#include "engine/ui/selectable.h"

namespace {

using namespace engine;
using TarnGame::SliderShow;

class SliderShowTest : public UiStage {
  protected:
    // Two questions with two buttons each, and five results.
    SliderShowTest() {
        SceneObject* object = SceneObject::Create("show", canvas);
        object->SetActive(false);  // until its fields are set
        show = object->AddComponent<SliderShow>();
        show->autoSliderDuration = 1;
        show->resultBase = SceneObject::Create("base", canvas);
        for (int i = 0; i < 5; ++i)
            show->result.push_back(SceneObject::Create("result", show->resultBase.Get()));
        show->retryButton = MakeButton(show->resultBase.Get());
        show->fihishButton = MakeButton(show->resultBase.Get());
        for (int i = 0; i < 2; ++i) {
            TarnGame::SliderSelectionConfig step;
            step.baseUI = SceneObject::Create("step", canvas);
            step.question = SceneObject::Create("question", step.baseUI.Get());
            for (const Vec2 score : {Vec2(1, 1), Vec2(-1, 1), Vec2(0, -2)}) {
                step.choice.push_back({score, MakeButton(step.baseUI.Get())});
            }
            show->step.push_back(step);
        }
        object->SetActive(true);
        show->Play();
    }
    static Button* MakeButton(SceneObject* parent) {
        return SceneObject::Create("button", parent)->AddComponent<Button>();
    }

    // What can be seen: the number of a step, or 10 and the number of a result.
    int Shown() const {
        int shown = -1;
        for (int i = 0; i < 2; ++i) {
            if (show->step[static_cast<size_t>(i)].baseUI->IsActive()) shown = i;
        }
        if (!show->resultBase->IsActive()) return shown;
        // A result and a step must not be seen at the same time.
        EXPECT_EQ(shown, -1);
        for (int i = 0; i < 5; ++i) {
            if (show->result[static_cast<size_t>(i)]->IsActive()) shown = 10 + i;
        }
        return shown;
    }
    void Choose(size_t step, size_t choice) { show->step[step].choice[choice].choice->Click(); }

    SliderShow* show;
};

// The scores of both choices are added, and the signs of the sum pick the result. Right and down
// give (1, -1) and result 4; left and right give (0, 2), and the zero leads to result 0.
TEST_F(SliderShowTest, TheScoreChoosesTheResult) {
    constexpr size_t right = 0, left = 1, down = 2;
    const struct {
        size_t first, second;
        int result;
    } cases[] = {
        {right, right, 11}, {left, left, 12}, {left, down, 13}, {right, down, 14}, {left, right, 10}};
    for (const auto& one : cases) {
        EXPECT_EQ(Shown(), 0);
        Choose(0, one.first);
        EXPECT_EQ(Shown(), 1);
        Choose(1, one.second);
        EXPECT_EQ(Shown(), one.result);
        // Retrying has to clear the score as well: with (2, 2) left over, left and left would end
        // at (0, 4) and result 0 instead of 2.
        show->retryButton->Click();
    }
}

TEST_F(SliderShowTest, AfterwardsThePicturesPlayByThemselves) {
    Choose(0, 0);
    Choose(1, 0);
    show->fihishButton->Click();
    for (const int step : {0, 1, 0}) {
        EXPECT_EQ(Shown(), step);
        EXPECT_FALSE(show->step[static_cast<size_t>(step)].question->IsActive());
        EXPECT_FALSE(show->step[static_cast<size_t>(step)].choice[0].choice->Owner()->IsActive());
        // Uses up the time of this picture, so that the next Step moves on without waiting for
        // autoSliderDuration.
        show->frameRemainTime = 0;
        Step();
    }
    show->Play();
    EXPECT_TRUE(show->step[0].question->IsActive());
    // One back from the first step wraps round to the last.
    show->DoFrame(-1);
    EXPECT_EQ(Shown(), 1);
    show->Stop();
    EXPECT_EQ(Shown(), -1);
}

}  // namespace
