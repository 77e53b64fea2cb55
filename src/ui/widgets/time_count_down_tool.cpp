/*
 * Counts down to a moment on the real-time clock and writes what is left into a text and onto a
 * dial. BeginCountDown sets the target and Start runs the routine CountDown, which has ShowRest
 * pick a form at each step and at last calls EndCountDown, where the script is told.
 * NextTargetTime and isBegian outlive hiding: Disabled stops only the routine, and Enabled takes
 * it up again or ends the count-down if the moment has passed.
 */
#include "ui/widgets/time_count_down_tool.h"

#include <algorithm>
#include <cmath>

#include "engine/base/format.h"
#include "engine/base/time.h"
#include "engine/script/binder.h"

using engine::Format;

namespace {

// Hours and minutes come both wrapped and in full: 90061 gives 1 day, 1 hour, 1 minute and 1
// second, with allHours 25 and allMinutes 1501. Days stop at 999.
struct Parts {
    explicit Parts(int32_t number)
        : days(std::min(number / 86400, 999)),
          hours(number / 3600 % 24),
          allHours(number / 3600),
          minutes(number / 60 % 60),
          allMinutes(number / 60),
          seconds(number % 60) {}
    int32_t days, hours, allHours, minutes, allMinutes, seconds;
};

// A server may send any time. Ten seconds are ten, also when the clock's sum is a hair above.
int32_t WholeSeconds(double rest) {
    // A second that has begun counts in full, so 9.2 gives 10; without the hair 10.00005 would
    // give 11. The clamp comes before the cast, as a double outside the range of int32_t has no
    // defined conversion.
    constexpr double hair = 1e-4;
    return static_cast<int32_t>(std::clamp<double>(std::ceil(rest - hair), 0, INT32_MAX));
}

}  // namespace

void TimeCountDownTool::Describe(engine::TypeBuilder<TimeCountDownTool>& type) {
    using T = TimeCountDownTool;
    type.Fields<&T::text, &T::interval, &T::isChangTimeFormat, &T::cdImage, &T::FillMethod, &T::timeFormat,
                &T::textFormat, &T::imgTweenDir, &T::BlinkTime, &T::NeedBlink>();
}

// --- Forms

void TimeCountDownTool::SetText(std::string_view shown) {
    if (text) text->SetText(shown);
}

void TimeCountDownTool::ShowNoneFormat(int32_t seconds) {
    const std::string number = std::to_string(seconds);
    SetText(textFormat.empty() ? number : Format(textFormat, number));
}

void TimeCountDownTool::ShowTMSFormat(int32_t seconds) {
    const Parts time(seconds);
    const std::string shown = Format("{0:00}:{1:00}", time.allMinutes, time.seconds);
    SetText(textFormat.empty() ? shown : Format(textFormat, shown));
}

void TimeCountDownTool::ShowTHMSFormat(int32_t seconds) {
    const Parts time(seconds);
    if (textFormat.empty()) {
        SetText(Format("{0:00}:{1:00}:{2:00}", time.allHours, time.minutes, time.seconds));
    } else if (textFormat == "DHMS" && time.days >= 1) {
        SetText(Format("{0}天{1}时{2}分{3}秒", time.days, time.hours, time.minutes, time.seconds));
    } else if (textFormat == "DHMS") {
        SetText(Format("{0}时{1}分{2}秒", time.hours, time.minutes, time.seconds));
    }
}

void TimeCountDownTool::ShowHMSFormat(int32_t seconds) {
    const Parts time(seconds);
    SetText(Format("{0:00}时{1:00}分{2:00}秒", time.allHours, time.minutes, time.seconds));
}

void TimeCountDownTool::ShowMSFormat(int32_t seconds) {
    const Parts time(seconds);
    SetText(Format(textFormat.empty() ? "{0:00}:{1:00}" : textFormat, time.allMinutes, time.seconds));
}

void TimeCountDownTool::ShowSFormat(int32_t seconds) {
    SetText(Format(textFormat, seconds));
}

void TimeCountDownTool::ShowDHMFormat(int32_t seconds) {
    const Parts time(seconds);
    SetText(Format(textFormat.empty() ? "{0:00}:{1:00}:{2:00}" : textFormat, time.days, time.hours,
                   time.minutes, time.seconds));
}

void TimeCountDownTool::ShowDHMSFormat(int32_t seconds) {
    const Parts time(seconds);
    SetText(Format(textFormat.empty() ? "{0:00}:{1:00}:{2:00}:{3:00}" : textFormat, time.days, time.hours,
                   time.minutes, time.seconds));
}

void TimeCountDownTool::ShowHMFormat(int32_t seconds) {
    const Parts time(seconds);
    SetText(Format("{0}时{1}分", time.hours, time.minutes));
}

void TimeCountDownTool::ShowMSMSFormat(double seconds) {
    constexpr double most = INT32_MAX;
    // Rounded once, before the split, so the thousandths can't reach 1000: 59.9996 becomes 60000
    // and reads 01:00:000.
    const auto milliseconds = static_cast<int64_t>(std::llround(std::clamp<double>(seconds, 0, most) * 1000));
    const Parts time(static_cast<int32_t>(milliseconds / 1000));
    SetText(Format(textFormat.empty() ? "{0:00}:{1:00}:{2:000}" : textFormat, time.allMinutes, time.seconds,
                   milliseconds % 1000));
}

void TimeCountDownTool::ShowTHMFormat(int32_t seconds) {
    const Parts time(seconds);
    if (seconds >= 86400) {
        // Replaces what was set in the field; below a minute the field is left alone. 90061 reads
        // 1天1时1分, 3600 reads 1时0分, and 5 seconds still read 1分.
        textFormat = "{0}天{1}时{2}分";
        SetText(Format(textFormat, time.days, time.hours, time.minutes));
    } else if (seconds >= 3600) {
        textFormat = "{0}时{1}分";
        SetText(Format(textFormat, time.hours, time.minutes));
    } else if (seconds >= 60) {
        textFormat = "{0}分";
        SetText(Format(textFormat, time.minutes));
    } else {
        SetText("1分");
    }
}

void TimeCountDownTool::TextFormShow(int32_t number) {
    using T = TimeCountDownTool;
    // Indexed by timeFormat, so the entries must keep the enum's order. MSMS needs fractions of a
    // second and has no entry; the size check passes it over.
    constexpr void (T::*forms[])(int32_t) = {&T::ShowNoneFormat, &T::ShowTMSFormat,  &T::ShowTHMSFormat,
                                             &T::ShowHMSFormat,  &T::ShowMSFormat,   &T::ShowSFormat,
                                             &T::ShowDHMFormat,  &T::ShowDHMSFormat, &T::ShowHMFormat};
    const auto form = static_cast<size_t>(timeFormat);
    if (text && form < std::size(forms)) (this->*forms[form])(std::max(number, 1));
}

// --- Counting

void TimeCountDownTool::Setmaxtime(float time) {
    Maxtime = time;
    IsSetMaxTime = true;
}

void TimeCountDownTool::SetEndCountDownCallBack(const engine::script::Table& lua,
                                                const engine::script::Function& luafunc) {
    table = lua;
    func = luafunc;
}

void TimeCountDownTool::BeginCountDown(float time) {
    isBegian = true;
    NextTargetTime = engine::Time::RealExact() + static_cast<double>(time);
    if (time >= 0) SetText("");
    countDown_.Stop();
    if (cdImage) {
        constexpr int top = 2;
        cdImage->SetKind(engine::Image::Kind::Filled);
        cdImage->SetFillMethod(FillMethod);
        cdImage->SetFillOrigin(top);
        // Without Setmaxtime each count-down has its own full dial: one of 30 starts full, and so
        // does the next of 10. A maximum of 0 gives way to the time too, since it is the divisor
        // in ShowDial.
        if (!IsSetMaxTime || Maxtime == 0) Maxtime = time;
        ShowDial(time);
    }
    Start();
}

void TimeCountDownTool::ForceStopCountDown() {
    countDown_.Stop();
    isBegian = false;
    NextTargetTime = 0;  // else it would go on when its window is shown again
    SetText("");
}

void TimeCountDownTool::ShowDial(float rest) {
    if (!cdImage || Maxtime == 0) return;
    // With Maxtime 20 and 5 seconds left the share is 0.25, which `back` turns into 0.75.
    const float share = rest / Maxtime;
    cdImage->SetFillAmount(imgTweenDir == ImgTweenDir::back ? 1 - share : share);
}

void TimeCountDownTool::ShowRest(double rest) {
    if (isChangTimeFormat) {
        ShowTHMFormat(WholeSeconds(rest));
        return;
    }
    if (timeFormat == TimeFormat::MSMS) {
        ShowMSMSFormat(rest);
    } else {
        TextFormShow(WholeSeconds(rest));
    }
    ShowDial(static_cast<float>(rest));
}

void TimeCountDownTool::Start() {
    countDown_.Stop();  // begun by a script before this was told that it is enabled
    // While the object is hidden only the target time is kept; Enabled comes back here once it is
    // shown.
    if (Owner()->IsActiveInHierarchy()) StartRoutine(countDown_, CountDown());
}

// The rest is judged before the wait, so the end comes with the first step after the one that shows it.
engine::Routine TimeCountDownTool::CountDown() {
    double rest = NextTargetTime - engine::Time::RealExact();
    while (rest > 0) {
        // Taken from the clock each time, so late steps don't add up. With 3 seconds and interval
        // 1 the steps show 3, 2 and 1; the one at the target still shows 1, as TextFormShow goes
        // no lower, and the end follows a step later.
        rest = NextTargetTime - engine::Time::RealExact();
        ShowRest(rest);
        co_await engine::WaitSeconds{interval};
    }
    EndCountDown();
}

void TimeCountDownTool::EndCountDown() {
    // Enabled comes here also when nothing was begun, or when it has ended or been stopped; the
    // script mustn't be told then.
    if (!isBegian) return;
    // Cleared before the call, in which the script may begin a new count-down; the last line then
    // leaves that one's text alone.
    isBegian = false;
    SetText(" ");
    // The script may destroy this component or set another function during the call, so both are
    // held in locals.
    const engine::Ref<TimeCountDownTool> self = this;
    const engine::script::Function ended = func;
    if (ended && table) CallGuarded([&] { ended.Call(table); });
    if (self && !isBegian && timeFormat == TimeFormat::MSMS) ShowMSMSFormat(0);
}

void TimeCountDownTool::Enabled() {
    if (NextTargetTime > engine::Time::RealExact()) {
        Start();
    } else {
        EndCountDown();
    }
}

void TimeCountDownTool::Disabled() {
    countDown_.Stop();
    SetText("");
}

void BindTimeCountDownTool(engine::script::Binder& binder) {
    using T = TimeCountDownTool;
    binder.Class<T>()
        .Methods<&T::Setmaxtime, &T::SetEndCountDownCallBack, &T::BeginCountDown, &T::ForceStopCountDown>()
        .TakesNil();
}
