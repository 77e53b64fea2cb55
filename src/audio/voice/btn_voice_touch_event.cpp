/*
 * Follows one press from pointer down to its end and decides whether it was a click, a message to
 * send or one to cancel. OnPointerDown resets the state and starts Hold, which begins recording
 * once the time counted by Update has passed speechDelayTime. Drags set isCancel, and OnPointerUp
 * weighs it together with the time held. The timer's event can also end the speech, through
 * StopAudioSpeech; isSpeechOver then keeps OnPointerUp from sending again.
 */
#include "audio/voice/btn_voice_touch_event.h"

#include "audio/lua_callback.h"
#include "audio/voice/speeching_timer.h"
#include "audio/voice_manager.h"
#include "core/log.h"
#include "engine/base/time.h"
#include "engine/script/binder.h"

using engine::UiEvent;
using engine::UiEventKind;

void BindBtnVoiceTouchEvent(engine::script::Binder& binder) {
    using T = TarnGame::BtnVoiceTouchEvent;
    binder.Class<T>()
        .Methods<&T::SetLuaTableCtrl, &T::SetSpeechingCallback, &T::SetSpeechingShortCallback,
                 &T::SetPreCancelCallback, &T::SetStopAudioCallback, &T::SetSendCallback,
                 &T::SetCancelCallback, &T::SetClickCallback, &T::StopAudioSpeech, &T::OnPointerDown,
                 &T::OnPointerUp, &T::OnPointerClick, &T::OnBeginDrag, &T::OnDrag, &T::OnEndDrag,
                 &T::DebugLog>()
        .TakesNil();
}

namespace TarnGame {

void BtnVoiceTouchEvent::Describe(engine::TypeBuilder<BtnVoiceTouchEvent>& type) {
    using T = BtnVoiceTouchEvent;
    type.Fields<&T::speechingTimer, &T::shortTime, &T::speechDelayTime>();
}

BtnVoiceTouchEvent::BtnVoiceTouchEvent()
    : UiEventHandler({UiEventKind::PointerDown, UiEventKind::PointerUp, UiEventKind::PointerClick,
                      UiEventKind::BeginDrag, UiEventKind::Drag, UiEventKind::EndDrag}) {}

void BtnVoiceTouchEvent::DebugLog(std::string_view text) {
    LogMgr::LogError(text);
}

void BtnVoiceTouchEvent::HandleEvent(UiEventKind kind, UiEvent& event) {
    switch (kind) {
        case UiEventKind::PointerDown:
            return OnPointerDown(event);
        case UiEventKind::PointerUp:
            return OnPointerUp(event);
        case UiEventKind::PointerClick:
            return OnPointerClick(event);
        case UiEventKind::BeginDrag:
            return OnBeginDrag(event);
        case UiEventKind::Drag:
            return OnDrag(event);
        case UiEventKind::EndDrag:
            return OnEndDrag(event);
        default:
            return;
    }
}

void BtnVoiceTouchEvent::SetSendCallback(const Function& function) {
    sendCallback = function;
    if (speechingTimer) speechingTimer->stopSpeechingEvent.Add(this, &BtnVoiceTouchEvent::StopAudioSpeech);
}

void BtnVoiceTouchEvent::OnPointerDown(const UiEvent&) {
    // Starts below zero so that, with a delay of 0, a press let go before any Update is still
    // shorter than the delay and counts as a click.
    totalTime = beforeStart;
    isStartTimer = true;
    isCancel = isSpeechOver = buttonUp = speechStarted = false;
    // A Hold left from an earlier press would see buttonUp false again and start a second
    // recording.
    hold_.Stop();
    StartRoutine(hold_, Hold());
}

void BtnVoiceTouchEvent::Update() {
    // Unscaled, so a slowed or paused game still measures the press in real seconds.
    if (isStartTimer) totalTime += engine::Time::UnscaledDelta();
}

// Hidden while it is held: nobody will let go of it any more, and the microphone must not go on listening.
void BtnVoiceTouchEvent::Disabled() {
    // Has to be worked out before buttonUp is set below, or it would always be false.
    const bool records = speechStarted && !isSpeechOver && !buttonUp;
    isStartTimer = false;
    buttonUp = true;
    totalTime = beforeStart;
    if (records && VoiceManager::IsInstanceExist()) VoiceManager::Instance()->CancelAudioMessage({}, {});
}

engine::Routine BtnVoiceTouchEvent::Hold() {
    while (!buttonUp && totalTime <= speechDelayTime) co_await engine::NextFrame{};
    // The wait ends by time or by release, so the release is checked again; Disabled sets buttonUp
    // too.
    if (buttonUp || !luaTableCtrl || !speechingCallback) co_return;
    speechStarted = true;
    VoiceManager::Instance()->StartAudioSpeech(luaTableCtrl, speechingCallback);
}

void BtnVoiceTouchEvent::OnBeginDrag(const UiEvent& event) {
    beginDragPosition = event.position;
}

void BtnVoiceTouchEvent::OnDrag(const UiEvent& event) {
    constexpr float farAway = 50;  // pixels
    if (isSpeechOver) return;
    // Measured anew on each drag: 60 pixels away sets it, coming back to 30 clears it, and the
    // script hears of both.
    isCancel = glm::distance(event.position, beginDragPosition) > farAway;
    if (luaTableCtrl) LuaCallback{luaTableCtrl, preCancelCallback}(isCancel);
}

void BtnVoiceTouchEvent::OnEndDrag(const UiEvent&) {
    // OnPointerUp makes no call for a press this short, so the script learns of the broken-off
    // drag here.
    if (!speechStarted && totalTime <= speechDelayTime && luaTableCtrl)
        LuaCallback{luaTableCtrl, cancelCallback}();
}

void BtnVoiceTouchEvent::OnPointerUp(const UiEvent&) {
    const float held = totalTime;
    isStartTimer = false;
    buttonUp = true;
    if (held <= speechDelayTime || !luaTableCtrl || !cancelCallback) return;
    // With a delay of 0.2 and a shortTime of 0.5, a press of 0.1 seconds has already returned
    // above, 0.6 is cancelled and reported as too short, and 0.8 is sent, or cancelled if dragged
    // away.
    if (held < speechDelayTime + shortTime) {
        if (!speechingShortCallback) return;
        Cancel();
        LuaCallback{luaTableCtrl, speechingShortCallback}();
    } else if (sendCallback && !isSpeechOver) {
        isCancel ? Cancel() : StopAudioSpeech();
    }
}

void BtnVoiceTouchEvent::OnPointerClick(const UiEvent&) {
    // OnPointerUp stops the clock without resetting it, so the length of the press can still be
    // read here.
    if (buttonUp && totalTime < speechDelayTime && luaTableCtrl) LuaCallback{luaTableCtrl, clickCallback}();
}

void BtnVoiceTouchEvent::Cancel() {
    VoiceManager::Instance()->CancelAudioMessage(luaTableCtrl, cancelCallback);
}

void BtnVoiceTouchEvent::StopAudioSpeech() {
    // Set before the checks, so that later drags and the release leave this speech alone even if a
    // callback is lacking.
    isSpeechOver = true;
    if (!luaTableCtrl || !stopAudioCallback || !sendCallback) return;
    VoiceManager::Instance()->StopAudioSpeech(luaTableCtrl, stopAudioCallback, sendCallback);
}

}  // namespace TarnGame
