/*
 * Runs a countdown tool and three widgets that hide themselves through simulated frames, and
 * checks the text, the dial and how often the end callback came. The fixture hands one Text to the
 * tool and registers a script callback that counts in the global ended. Tests begin countdowns
 * from script, move time on with Seconds and read the count through Ended.
 */
#include "text_stage.h"
#include "ui/widgets/time_count_down_tool.h"
#include "ui/widgets/timed_visibility.h"

namespace {

using namespace engine;

class CountDownTest : public TextStage {
  protected:
    CountDownTest() {
        tool->text = text;
        Run("ended = 0 tool:SetEndCountDownCallBack({}, function(window) ended = ended + 1 end)");
    }
    // Frames of a tenth of a second, so 1.5 runs 15 of them.
    static void Seconds(double seconds) {
        for (int i = 0; i < seconds * 10; ++i) RunFrame(0.1);
    }
    std::string Ended() { return Run("return ended"); }

    Text* text = Add<Text>("text");
    TimeCountDownTool* tool = Add<TimeCountDownTool>("tool");
};

TEST_F(CountDownTest, EachFormShowsTheTimeItsWay) {
    using T = TimeCountDownTool;
    using F = T::TimeFormat;
    const int day = 86400;
    // 3725 is 1 hour, 2 minutes and 5 seconds: TMS carries the hour into 62 minutes, DHM drops the
    // 5 seconds. HM drops a whole day. Zero seconds may show as 1, and 2000 days stop at 999.
    const struct {
        F format;
        const char* textFormat;
        int seconds;
        const char* shown;
    } cases[] = {{F::None, "", 3725, "3725"},          {F::None, "剩{0}秒", 0, "剩1秒"},
                 {F::TMS, "", 3725, "62:05"},          {F::TMS, "<{0}>", 5, "<00:05>"},
                 {F::THMS, "", 3725, "01:02:05"},      {F::THMS, "DHMS", day + 3661, "1天1时1分1秒"},
                 {F::THMS, "DHMS", 3725, "1时2分5秒"}, {F::HMS, "", 3725, "01时02分05秒"},
                 {F::MS, "{1}/{0}", 3725, "5/62"},     {F::S, "", 3725, ""},
                 {F::S, "{0:000}", 25, "025"},         {F::DHM, "", 3725, "00:01:02"},
                 {F::DHMS, "", 3725, "00:01:02:05"},   {F::DHMS, "{0}", 2000 * day, "999"},
                 {F::HM, "", 3725, "1时2分"},          {F::HM, "", day + 3725, "1时2分"}};
    for (const auto& c : cases) {
        tool->timeFormat = c.format;
        tool->textFormat = c.textFormat;
        tool->TextFormShow(c.seconds);
        EXPECT_EQ(text->GetText(), c.shown);
    }
    tool->textFormat.clear();
    // The 12.5 milliseconds round up to 013.
    tool->TextFormShowForMS(3725.0125);
    EXPECT_EQ(text->GetText(), "62:05:013");
    const std::pair<int, const char*> changing[] = {{59, "1分"},           {60, "1分"},
                                                    {3599, "59分"},        {3600, "1时0分"},
                                                    {day - 1, "23时59分"}, {day, "1天0时0分"}};
    for (const auto& [seconds, shown] : changing) {
        tool->ShowTHMFormat(seconds);
        EXPECT_EQ(text->GetText(), shown);
    }
}

TEST_F(CountDownTest, CountsDownAndCallsOnce) {
    auto* dial = AddTo<Image>(Object("dial"));
    tool->cdImage = dial;
    Run("tool:BeginCountDown(3)");
    EXPECT_EQ(text->GetText(), "3");
    EXPECT_FLOAT_EQ(dial->FillAmount(), 1);
    // The dial follows the whole seconds shown, 2 of 3, and not the 1.5 that are really left.
    Seconds(1.5);
    EXPECT_EQ(text->GetText(), "2");
    EXPECT_NEAR(dial->FillAmount(), 2.0 / 3, 0.05);
    Seconds(2);
    EXPECT_EQ(text->GetText(), "1") << "shown once more after the end";
    EXPECT_EQ(Ended(), "0");
    Seconds(2);
    EXPECT_EQ(text->GetText(), " ");
    EXPECT_EQ(Ended(), "1");

    // A countdown of nothing ends inside the call, without a frame.
    Run("tool:BeginCountDown(0)");
    EXPECT_EQ(Ended(), "2");
    Run("tool:BeginCountDown(5) tool:ForceStopCountDown()");
    tool->Owner()->SetActive(false);
    tool->Owner()->SetActive(true);
    Seconds(7);
    EXPECT_EQ(text->GetText(), "");
    EXPECT_EQ(Ended(), "2");
}

TEST_F(CountDownTest, GoesOnWhileHidden) {
    tool->Owner()->SetActive(false);
    Run("tool:BeginCountDown(5)");
    // Time is taken off while the text stays unwritten, so 5 - 2 = 3 shows as soon as the owner is
    // active.
    Seconds(2);
    EXPECT_EQ(text->GetText(), "");
    tool->Owner()->SetActive(true);
    EXPECT_EQ(text->GetText(), "3");
    tool->Owner()->SetActive(false);
    Seconds(4);
    // A negative time ends at once, so the callback calls itself through the tool: ended goes 1,
    // 2, 3, and the bound of 3 stops it.
    Run("tool:SetEndCountDownCallBack({}, function() ended = ended + 1 if ended < 3 then "
        "tool:BeginCountDown(-1) end end)");
    tool->Owner()->SetActive(true);
    EXPECT_EQ(Ended(), "3") << "the callback may begin the next one";
}

TEST_F(CountDownTest, SomeThingsHideThemselves) {
    auto* view = Add<TimedActiveView>("view");
    view->activeTime = 1;
    view->Owner()->SetActive(false);
    view->Owner()->SetActive(true);
    auto* hint = Add<AutoHide>("hint");
    auto* later = Add<DisableSelfDelay>("later");
    Seconds(0.7);
    EXPECT_FALSE(hint->Owner()->IsActive());
    // At 1.4 seconds in all, only 0.7 have passed since this restart.
    view->Owner()->SetActive(false);
    view->Owner()->SetActive(true);
    Seconds(0.7);
    EXPECT_TRUE(view->Owner()->IsActive()) << "its time counts anew";
    EXPECT_FALSE(later->Owner()->IsActive());
    Seconds(0.7);
    EXPECT_FALSE(view->Owner()->IsActive());
}

}  // namespace
