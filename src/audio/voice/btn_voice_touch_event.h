#pragma once
// The button that records a voice message as long as it is held. Dragged away it cancels the message; a tap is only a
// click. The scripts give it their table and functions; whatever needs one that isn't set is left out.

#include "engine/script/handles.h"
#include "engine/ui/event_system.h"

namespace TarnGame {

class SpeechingTimer;

class BtnVoiceTouchEvent : public engine::Component, public engine::UiEventHandler {
    TARN_TYPE(BtnVoiceTouchEvent, engine::Component, "TarnGame.BtnVoiceTouchEvent")
  public:
    static void Describe(engine::TypeBuilder<BtnVoiceTouchEvent>& type);
    BtnVoiceTouchEvent();

    using Table = engine::script::Table;
    using Function = engine::script::Function;
    void SetLuaTableCtrl(const Table& table) { luaTableCtrl = table; }  // what each function gets first
    void SetClickCallback(const Function& function) { clickCallback = function; }
    void SetSpeechingCallback(const Function& function) { speechingCallback = function; }
    void SetSpeechingShortCallback(const Function& function) { speechingShortCallback = function; }
    void SetPreCancelCallback(const Function& function) {
        preCancelCallback = function;
    }  // letting go would cancel
    void SetStopAudioCallback(const Function& function) { stopAudioCallback = function; }
    void SetSendCallback(const Function& function);  // each call lets the timer send once more
    void SetCancelCallback(const Function& function) { cancelCallback = function; }

    void StopAudioSpeech();
    void OnPointerDown(const engine::UiEvent& event);
    void OnPointerUp(const engine::UiEvent& event);
    void OnPointerClick(const engine::UiEvent& event);
    void OnBeginDrag(const engine::UiEvent& event);
    void OnDrag(const engine::UiEvent& event);
    void OnEndDrag(const engine::UiEvent& event);
    static void DebugLog(std::string_view text);

    engine::Ref<SpeechingTimer> speechingTimer;
    float shortTime = 0.5f;     // seconds; anything shorter isn't sent
    float speechDelayTime = 0;  // after which recording begins

    void HandleEvent(engine::UiEventKind kind, engine::UiEvent& event) override;
    void Update() override;
    void Disabled() override;

  private:
    engine::Routine Hold();
    void Cancel();

    Table luaTableCtrl;
    Function clickCallback, speechingCallback, speechingShortCallback, preCancelCallback, stopAudioCallback,
        sendCallback, cancelCallback;
    bool isCancel = false;      // dragged away
    bool isSpeechOver = false;  // stopped, to be sent
    engine::Vec2 beginDragPosition{0, 0};
    bool buttonUp = false, speechStarted = false, isStartTimer = false;
    float totalTime = beforeStart;  // held so far
    engine::RoutineHandle hold_;

    static constexpr float beforeStart = -0.01f;
};

}  // namespace TarnGame
