/*
 * Runs tweens frame by frame on a box with an image and compares positions, colours, texts and
 * calls back with what the elapsed time demands. The numbers work out at 0.02 s a frame, so
 * Step(5) stands for 0.1 s. The fixture's destructor empties the world after each test and expects
 * that no tween is left.
 */
#include "engine/ui/animate.h"
#include "engine/ui/text.h"
#include "ui_stage.h"

namespace {

using namespace engine;

class TweenTest : public UiStage {
  protected:
    TweenTest() : box(Box(canvas, "box", {0, 0, 10, 10})), image(box->GetComponent<Image>()) { Step(); }
    // Runs while the base class's stage still exists. Tweens that a test leaves running, such as
    // the shake of 1e7 seconds, have to end here with their target.
    ~TweenTest() override {
        World::Get().Clear();
        Step();
        EXPECT_EQ(Tween::Count(), 0) << "tweens end with their targets";
    }
    float X() const { return box->GetTransform()->LocalPosition().x; }
    const SceneObject* box;
    Image* image;
};

TEST_F(TweenTest, RunsFromWhereThingsAreWaitsAndTells) {
    std::string told;
    const float from = X();
    MoveLocal(*box->GetTransform(), {from + 100, 0, 0}, 0.2f)
        .SetEase(Ease::Linear)
        .SetDelay(0.1f)
        .OnComplete([&] { told += "end "; });
    // Five frames use up the delay, and five more are half of the 0.2 s, hence 50 of 100. The last
    // part takes six frames, one to spare, so that rounding can't leave the tween just short of
    // its end.
    Step(5);
    EXPECT_FLOAT_EQ(X(), from);
    Step(5);
    EXPECT_NEAR(X(), from + 50, 0.5f);
    Step(6);
    EXPECT_FLOAT_EQ(X(), from + 100);
    EXPECT_EQ(told, "end ");
}

TEST_F(TweenTest, KillingConcernsOneTargetAndCompletesOnlyWhenAsked) {
    int ends = 0;
    Fade(*image, 0, 1).OnComplete([&] { ++ends; });
    MoveLocal(*box->GetTransform(), {700, 0, 0}, 1).OnComplete([&] { ++ends; });
    Step(2);
    EXPECT_EQ(Tween::Kill(image), 1);
    EXPECT_EQ(ends, 0);
    EXPECT_GT(image->GetColor().a, 0.5f);
    // With true, the tween jumps to its end value and calls back; without it, the one above
    // stopped where it was and told nobody.
    EXPECT_EQ(Tween::Kill(box->GetTransform(), true), 1);
    EXPECT_EQ(ends, 1);
    EXPECT_FLOAT_EQ(X(), 700);

    const std::function<void()> pulse = [&] {
        if (++ends < 100) Fade(*image, 0, 1).OnComplete(pulse);
    };
    // The call raises ends to 2 and starts a fade. Kill completes that one, which raises ends to 3
    // and starts another that Kill must neither count nor complete. The limit of 100 keeps a
    // failure from running on without end.
    pulse();
    EXPECT_EQ(Tween::Kill(image, true), 1) << "what the end has begun goes on";
    EXPECT_EQ(ends, 3);
}

TEST_F(TweenTest, ARestartWaitsAgain) {
    Tween tween = MoveLocal(*box->GetTransform(), {700, 0, 0}, 0.2f).SetDelay(0.1f);
    const float from = X();
    Step(10);
    EXPECT_GT(X(), from);
    tween.Restart();
    // Seven frames are 0.14 s: 0.1 s of waiting and 0.04 s of moving. Without the second wait, 70
    // percent of the duration would have passed.
    Step(7);
    EXPECT_GT(X(), from + 1);
    EXPECT_LT(X(), 400);
}

TEST_F(TweenTest, AGraphicsOwnFadesAreNobodyElses) {
    image->CrossFadeAlpha(0, 0.1f);
    EXPECT_EQ(Tween::Kill(image), 0);
    // If this reached the cross-fade, the tint would turn back and not arrive at 0.
    Tween::ForEach(image, [](Tween& tween) { tween.Reverse(); });
    Step(10);
    EXPECT_EQ(image->Tint().a, 0);
}

TEST_F(TweenTest, LoopsRestartTurnBackOrGoOn) {
    struct {
        Loop loop;
        float after;  // two cycles and a half
    } cases[] = {{Loop::Restart, 5}, {Loop::Yoyo, 5}, {Loop::Incremental, 25}};
    for (const auto& entry : cases) {
        float value = 0;
        Tween tween = Tween::Values(image, 0.0f, 10.0f, 0.2f, [&](float now) { value = now; });
        tween.SetEase(Ease::Linear).SetLoops(-1, entry.loop);
        // 25 frames are 0.5 s, or 2.5 cycles of 0.2 s. Restart and Yoyo are both halfway up in the
        // third cycle, at 5; Incremental has added 10 twice and stands at 25.
        Step(25);
        EXPECT_NEAR(value, entry.after, 0.01f) << static_cast<int>(entry.loop);
        // The loop has no end of its own and its setter writes to a local of this loop body, so it
        // must stop before that goes out of scope.
        tween.Kill();
    }
}

TEST_F(TweenTest, MovesThatAddUpAndShakesLeaveThingsInPlace) {
    Transform& transform = *box->GetTransform();
    const Vec3 from = transform.LocalPosition();
    MoveLocalBy(transform, {10, 0, 0}, 0.1f);
    MoveLocalBy(transform, {0, 20, 0}, 0.2f);
    ShakePosition(transform, 0.3f, {.strength = {5, 5, 0}, .vibrato = 20});
    float farthest = 0;
    // 20 frames are 0.4 s, longer than the longest of the three tweens. The two moves run at once
    // and each adds its own share, which makes (10, 20, 0) the place of rest.
    for (int i = 0; i < 20; ++i) {
        Step();
        farthest = std::max(farthest, Distance(transform.LocalPosition(), from + Vec3(10, 20, 0)));
    }
    EXPECT_GT(farthest, 1);
    EXPECT_NEAR(Distance(transform.LocalPosition(), from + Vec3(10, 20, 0)), 0, 0.01f);

    ShakePosition(transform, 1e7f, {.vibrato = 2000000000});  // until somebody stops it
    Step(3);
    EXPECT_GT(Distance(transform.LocalPosition(), from + Vec3(10, 20, 0)), 0);
}

TEST_F(TweenTest, TypesTagsAtOnceAndCharactersWhole) {
    auto* text = Box(canvas, "text", {0, 0, 100, 100})->AddComponent<Text>();
    TypeOut(*text, "<b>你好</b>!", 0.06f).SetEase(Ease::Linear);
    std::vector<std::string> seen;
    for (int i = 0; i < 4; ++i) {
        Step();
        if (seen.empty() || seen.back() != text->GetText()) seen.push_back(text->GetText());
    }
    // Three visible characters in 0.06 s make one a frame. A tag comes along with the character
    // after it, and the fourth frame changes nothing, so it isn't written down.
    EXPECT_EQ(seen, (std::vector<std::string>{"<b>你", "<b>你好", "<b>你好</b>!"}));
}

}  // namespace
