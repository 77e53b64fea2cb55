/*
 * Drives the panel of a running recording. Enabled resets the count and subscribes to the volume
 * event of VoiceManager, Update counts down in unscaled time, and Disabled unsubscribes. The
 * microphone pictures follow the volume while more than ten seconds are left. When the count
 * reaches zero, Update raises stopSpeechingEvent and then rests until Enabled starts it again.
 */
#include "audio/voice/speeching_timer.h"

#include "audio/voice_manager.h"
#include "core/wrap_add.h"
#include "engine/base/time.h"
#include "engine/script/binder.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"

void BindSpeechingTimer(engine::script::Binder& binder) {
    using T = TarnGame::SpeechingTimer;
    binder.Class<T>()
        .Property<&T::Counter, &T::SetCounter>()
        .Methods<&T::HandleRecordVolumeChange>()
        .Fields<&T::stopSpeechingEvent>();
}

namespace TarnGame {

namespace {

template <class T>
void Show(const engine::Ref<T>& part, bool isShown) {
    // Parts that are not assigned are passed over, so a panel may lack some of them.
    if (part) part->Owner()->SetActive(isShown);
}

}  // namespace

void SpeechingTimer::Describe(engine::TypeBuilder<SpeechingTimer>& type) {
    using T = SpeechingTimer;
    type.Fields<&T::imgMicHeight, &T::imgMicGray, &T::imgProgress, &T::txtCountDown, &T::countDownSecond>();
}

int SpeechingTimer::Counter() {
    // An unset count starts at countDownSecond on its first reading, so callers never see -1 from
    // here unless that is the length itself.
    if (counter == notSet) counter = countDownSecond;
    return counter;
}

void SpeechingTimer::ShowMicrophone(bool isHeard) {
    Show(imgMicHeight, isHeard);
    Show(imgMicGray, !isHeard);
}

void SpeechingTimer::Enabled() {
    ShowMicrophone(false);
    Show(txtCountDown, false);
    isStartCountDown = true;
    counter = countDownSecond;
    totalTime = 0;
    VoiceManager::Instance()->recordVolumeChangeEvent.Add(this, &SpeechingTimer::HandleRecordVolumeChange);
}

void SpeechingTimer::Update() {
    constexpr int lastSeconds = 11;
    if (!isStartCountDown) return;
    const float seconds = engine::Time::UnscaledDelta(), longest = static_cast<float>(countDownSecond);
    totalTime += seconds;
    // Grows from 0 to 1 over the longest recording, so 15 of 30 seconds fill half, and drops to
    // empty once the time is up.
    if (imgProgress) imgProgress->SetFillAmount(totalTime < longest ? totalTime / longest : 0);
    secondTime += seconds;
    if (secondTime < 1) return;
    SetCounter(WrapAdd(Counter(), -1));
    secondTime = 0;
    const int left = counter;
    // With 30 seconds the text appears at the nineteenth step, when 11 are left. Later steps find
    // it active and only change the number.
    if (left <= lastSeconds && txtCountDown) {
        txtCountDown->SetText(std::to_string(left));
        if (!txtCountDown->Owner()->IsActive()) {
            Show(txtCountDown, true);
            Show(imgMicHeight, false);
            Show(imgMicGray, false);
        }
    }
    if (left > 0) return;
    Show(txtCountDown, false);
    isStartCountDown = false;
    counter = notSet;
    // Raised last, after the state has been reset, so a handler that enables the panel again does
    // not have its new count overwritten.
    stopSpeechingEvent();
}

void SpeechingTimer::HandleRecordVolumeChange(int volume) {
    constexpr int showsOnlyNumbers = 10;
    if (Counter() > showsOnlyNumbers) ShowMicrophone(volume >= 1);
}

void SpeechingTimer::Disabled() {
    if (imgProgress) imgProgress->SetFillAmount(0);
    // There may be no manager left to unsubscribe from.
    if (VoiceManager* voices = VoiceManager::Instance())
        voices->recordVolumeChangeEvent.Remove(this, &SpeechingTimer::HandleRecordVolumeChange);
}

}  // namespace TarnGame
