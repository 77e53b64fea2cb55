/*
 * Leads through a list of steps by buttons, adds up a score and shows the panel that fits it, then
 * can run through the same steps on a timer. Play starts the questions; a click reaches OnChoice,
 * which moves on or, at the last step, calls ShowResult. OnFinish starts the timed run, which
 * Update drives. Both modes share currentFrame and autoPlaying, and DoFrame reads autoPlaying to
 * show or hide question and answers, so it must be set before that call.
 */
#include "launcher/slider_show.h"

#include "engine/base/time.h"
#include "engine/scene/scene_object.h"
#include "engine/script/binder.h"
#include "engine/ui/selectable.h"

namespace TarnGame {

namespace {

void Show(const engine::Ref<engine::SceneObject>& object, bool isShown) {
    if (object) object->SetActive(isShown);
}

// The quarters count from the upper right one on; what lies between them has none.
size_t QuarterOf(engine::Vec2 score) {
    // (2, -1) gives 4; a score on an axis, such as (0, 3), gives 0.
    if (score.x > 0) return score.y > 0 ? 1 : score.y < 0 ? 4 : 0;
    if (score.x < 0) return score.y > 0 ? 2 : score.y < 0 ? 3 : 0;
    return 0;
}

}  // namespace

void SliderSelectionConfig::Choice::Describe(engine::TypeBuilder<Choice>& type) {
    type.Fields<&Choice::contribute, &Choice::choice>();
}

void SliderSelectionConfig::Describe(engine::TypeBuilder<SliderSelectionConfig>& type) {
    using T = SliderSelectionConfig;
    type.Fields<&T::baseUI, &T::choice, &T::question>();
}

void SliderShow::Describe(engine::TypeBuilder<SliderShow>& type) {
    using T = SliderShow;
    type.Fields<&T::result, &T::resultBase, &T::autoSliderDuration, &T::retryButton, &T::fihishButton,
                &T::step>();
    type.Fields<&T::currentFrame, &T::frameRemainTime, &T::autoPlaying, &T::currentResult>(
        engine::fieldRuntime);
}

void SliderShow::Created() {
    if (retryButton) retryButton->onClick.Add(this, &SliderShow::Play);
    if (fihishButton) fihishButton->onClick.Add(this, &SliderShow::OnFinish);
    for (const SliderSelectionConfig& shown : step) {
        for (const SliderSelectionConfig::Choice& choice : shown.choice) {
            if (!choice.choice) continue;
            // The score is copied into the handler, so later changes to `step` don't alter what a
            // button adds.
            choice.choice->onClick.Add({this, [this, score = choice.contribute] { OnChoice(score); }});
        }
    }
}

void SliderShow::Update() {
    if (!autoPlaying) return;
    frameRemainTime -= engine::Time::Delta();
    // One step per update at most, however long the frame took, since DoFrame sets the full
    // duration again.
    if (frameRemainTime <= 0) DoFrame(1);
}

void SliderShow::DoFrame(int offset) {
    frameRemainTime = autoSliderDuration;
    // The remainder below needs a count other than 0.
    if (step.empty()) return;
    const auto count = static_cast<int>(step.size());
    // Wraps both ways: of 5 steps, 4 and an offset of 1 give 0, and 0 with -1 gives 4, as the
    // added count lifts the negative remainder.
    currentFrame = ((currentFrame + offset) % count + count) % count;
    for (int i = 0; i < count; ++i) {
        const SliderSelectionConfig& shown = step[static_cast<size_t>(i)];
        Show(shown.baseUI, i == currentFrame);
        if (i != currentFrame) continue;
        for (const SliderSelectionConfig::Choice& choice : shown.choice) {
            if (choice.choice) choice.choice->Owner()->SetActive(!autoPlaying);
        }
        Show(shown.question, !autoPlaying);
    }
}

void SliderShow::Play() {
    currentResult = {};
    currentFrame = 0;
    autoPlaying = false;
    // DoFrame only touches the steps, so the panels of an earlier round have to be hidden here.
    HideAllFrame();
    DoFrame(0);
}

// Leaves the step and the score as they are; Play is what resets both.
void SliderShow::Stop() {
    HideAllFrame();
    autoPlaying = false;
}

void SliderShow::HideAllFrame() {
    for (const SliderSelectionConfig& hidden : step) Show(hidden.baseUI, false);
    for (const auto& panel : result) Show(panel, false);
    Show(resultBase, false);
}

void SliderShow::OnChoice(engine::Vec2 score) {
    currentResult += score;
    // With 3 steps, the answer at index 2 ends the round; DoFrame would wrap to the first
    // question.
    if (currentFrame + 1 >= static_cast<int>(step.size())) {
        ShowResult();
    } else {
        DoFrame(1);
    }
}

void SliderShow::ShowResult() {
    const size_t number = QuarterOf(currentResult);
    HideAllFrame();
    // With too few panels for the quarter, only resultBase appears.
    if (number < result.size()) Show(result[number], true);
    Show(resultBase, true);
}

void SliderShow::OnFinish() {
    Show(resultBase, false);
    autoPlaying = true;
    currentFrame = 0;
    DoFrame(0);
}

}  // namespace TarnGame

void BindSliderShow(engine::script::Binder& binder) {
    using T = TarnGame::SliderShow;
    binder.Class<T>()
        .Methods<&T::Play, &T::Stop, &T::OnRetry, &T::OnFinish, &T::OnChoice, &T::DoFrame, &T::HideAllFrame,
                 &T::ShowResult>();
}
