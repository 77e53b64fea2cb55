/*
 * Runs a countdown frame by frame and raises a button's click when it runs out. SetEnable(true)
 * starts it through Reset, Update takes off the time of each frame, and the click comes back
 * through ReleaseAutoClick, which stops the count or starts it anew. The button must therefore be
 * listened to before its click is raised.
 */
#include "ui/input/auto_click_support.h"

#include <algorithm>
#include <cmath>

#include "engine/base/format.h"
#include "engine/base/time.h"
#include "engine/script/binder.h"
#include "entity/model/main_role.h"
#include "world/game.h"

void AutoClickSupport::Describe(engine::TypeBuilder<AutoClickSupport>& type) {
    using T = AutoClickSupport;
    type.Fields<&T::PauseWhenDead, &T::clickButton, &T::relatedButtons, &T::clickTime, &T::timeText,
                &T::timeText_1, &T::timeTextFormat, &T::restartOnCompleted, &T::activeWhenEnable>();
}

void AutoClickSupport::Started() {
    ListenToButtons();
}

// Once to each, so that listeners which were added later still hear of a click after this; scripts may give it other
// buttons at any time.
void AutoClickSupport::ListenToButtons() {
    const auto listenTo = [this](engine::Button* button) {
        if (!button || std::find(heard_.begin(), heard_.end(), button) != heard_.end()) return;
        heard_.emplace_back(button);
        button->onClick.Add(this, &AutoClickSupport::ReleaseAutoClick);
    };
    listenTo(clickButton.Get());
    for (const engine::Ref<engine::Button>& button : relatedButtons) listenTo(button.Get());
}

void AutoClickSupport::Enabled() {
    if (activeWhenEnable) SetEnable(true);
}

// Switching off leaves the remaining time and the text as they stand. Switching on begins again at
// clickTime, unlike SetActive, which goes on from what is left.
void AutoClickSupport::SetEnable(bool enable) {
    active = enable;
    if (!enable) return;
    ListenToButtons();
    Reset();
}

void AutoClickSupport::SetClickTime(float click_time) {
    clickTime = click_time;
    Reset();
}

void AutoClickSupport::ReleaseAutoClick() {
    SetEnable(restartOnCompleted);
}

void AutoClickSupport::Reset() {
    constexpr float longest = 1e6f;  // scripts set it
    // A negative time becomes 0, and so does NaN, as std::max then returns its first argument. The
    // upper bound keeps the cast to int in range.
    currentTime = std::min(std::max(0.0f, clickTime), longest);
    second = static_cast<int>(std::floor(currentTime));
    WriteTexts();
}

void AutoClickSupport::WriteTexts() {
    const std::string text = engine::Format(timeTextFormat.empty() ? "{0}s" : timeTextFormat, second);
    for (engine::Text* shown : {timeText.Get(), timeText_1.Get()}) {
        if (shown) shown->SetText(text);
    }
    second = static_cast<int>(std::floor(currentTime));
}

void AutoClickSupport::Update() {
    // A count that ran out without a button waits here until one is assigned.
    if (!active || (currentTime <= 0 && !clickButton)) return;
    const MainRole* role = PauseWhenDead ? game::PlayerRole() : nullptr;
    if (role && role->IsDeadByServer()) return;
    // Taken before the subtraction, so the text shows the second just left: a step from 2.01 to
    // 1.99 writes 2, which stands until 1 is crossed.
    second = static_cast<int>(std::floor(currentTime));
    currentTime -= engine::Time::Delta();
    if (currentTime < static_cast<float>(second)) WriteTexts();
    if (currentTime > 0) return;
    if (!clickButton) return;
    // A button assigned since the start must be heard from here on, or its click wouldn't end the
    // count.
    ListenToButtons();
    clickButton->RaiseClick();
}

void BindAutoClickSupport(engine::script::Binder& binder) {
    using T = AutoClickSupport;
    binder.Class<T>().Methods<&T::SetClickTime, &T::SetEnable, &T::ReleaseAutoClick>().Property(
        "Active", &T::Active, &T::SetActive);
}
