/*
 * Counts a displayed number to its target in a routine that adds a step, shows the result and
 * waits. Change sets both ends and the step and starts the routine. _isJumping stays true until
 * the target is reached, even if the routine was stopped before, and so tells Enabled whether to
 * take the count up again from _curNumber.
 */
#include "ui/text/changing_number_txt_component.h"

#include <algorithm>
#include <cmath>
#include <random>

#include "core/log.h"
#include "engine/script/binder.h"

void ChangingNumberTxtComponent::Describe(engine::TypeBuilder<ChangingNumberTxtComponent>& type) {
    using T = ChangingNumberTxtComponent;
    type.Fields<&T::numberTxt, &T::_duration, &T::_rollingDuration>();
}

void ChangingNumberTxtComponent::Created() {
    if (!numberTxt) numberTxt = GetComponent<engine::Text>();
    if (!numberTxt) LogMgr::LogAlert("还未设置txt组件！");
}

// The window may have been hidden, or not shown yet, while it counted.
void ChangingNumberTxtComponent::Enabled() {
    if (_isJumping && !currentCo.IsRunning()) Start();
}

void ChangingNumberTxtComponent::SetNumber(int32_t v, bool) {
    if (!numberTxt) numberTxt = GetComponent<engine::Text>();  // the window may not have been shown yet
    if (numberTxt) numberTxt->SetText(std::to_string(v));
}

void ChangingNumberTxtComponent::SetNumberTarget(int32_t value) {
    // Compared with the target, not with the number reached, so setting the same target again
    // doesn't disturb a count. A new target is approached from where the count stands.
    if (value != _toNumber) Change(_curNumber, value);
}

void ChangingNumberTxtComponent::TestChange() {
    static std::minstd_rand random{std::random_device()()};
    Change(1, std::uniform_int_distribution<int32_t>(1, 99999)(random));
}

void ChangingNumberTxtComponent::Change(int32_t from, int32_t to) {
    if (_isJumping && from == _fromNumber && to == _toNumber) return;
    const double way = static_cast<double>(to) - from;
    // With the default times, 0 to 100 is running and stands at 40 when 100 to 200 is asked for:
    // 40 stays, and the step becomes that of the whole way from 0, 200 / 30 rounded up to 7.
    const bool goesOn = _isJumping && from == _toNumber && way * static_cast<double>(_different) > 0;
    if (!goesOn) _curNumber = _fromNumber = from;
    _toNumber = to;
    _different = static_cast<float>(static_cast<double>(to) - _fromNumber);
    _speed = StepSize();
    _isJumping = true;
    SetNumber(_curNumber);
    Start();
}

int32_t ChangingNumberTxtComponent::StepSize() const {
    const double way = static_cast<double>(_toNumber) - _fromNumber;
    // Steps without a duration become infinitely many, which ends in the smallest step; a change
    // without a duration takes the whole way at once.
    const double steps = _rollingDuration > 0 ? _duration / _rollingDuration : _duration > 0 ? INFINITY : 0;
    // Rounds towards the larger number: over 30 steps 100 gives 4 and arrives after 25, while -100
    // gives -3 and needs 34.
    const double step = std::ceil(steps > 0 ? way / steps : way);
    // A step of 0 would never arrive. Where there is no way to go, Roll holds the -1 at the
    // target.
    if (step == 0) return way > 0 ? 1 : -1;
    return static_cast<int32_t>(std::clamp<double>(step, INT32_MIN, INT32_MAX));
}

void ChangingNumberTxtComponent::Start() {
    currentCo.Stop();
    StartRoutine(currentCo, Roll());
}

engine::Routine ChangingNumberTxtComponent::Roll() {
    for (;;) {
        // In 64 bits, since the sum may leave the 32-bit range before it is held to the target.
        const int64_t next = static_cast<int64_t>(_curNumber) + _speed;
        _curNumber = static_cast<int32_t>(_speed > 0 ? std::min<int64_t>(next, _toNumber)
                                                     : std::max<int64_t>(next, _toNumber));
        SetNumber(_curNumber);
        if (_curNumber == _toNumber) break;
        co_await engine::WaitSeconds{_rollingDuration};
    }
    _isJumping = false;
    currentCo = {};  // what is called now may start the next change
    // A copy, so that the handler may replace OnComplete while it runs.
    const engine::Callback<void()> completed = OnComplete;
    completed();
}

void BindChangingNumber(engine::script::Binder& binder) {
    using T = ChangingNumberTxtComponent;
    binder.Class<T>()
        .Methods<&T::Change, &T::TestChange>()
        .Method("SetNumber", &T::SetNumber, false)
        .Property("number", &T::Number, &T::SetNumberTarget)
        .Property("duration", &T::Duration, &T::SetDuration)
        .Property("different", &T::Different)
        .Fields<&T::OnComplete>();
}
