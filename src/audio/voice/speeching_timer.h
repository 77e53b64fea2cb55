#pragma once
// The panel that is shown while a voice message is recorded: how loud it is, how much time has passed, and a
// count-down over the last seconds. It ends the recording when the time is up.

#include "engine/base/callback.h"
#include "engine/scene/component.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace TarnGame {

class SpeechingTimer : public engine::Component {
    TARN_TYPE(SpeechingTimer, engine::Component, "TarnGame.SpeechingTimer")
  public:
    static void Describe(engine::TypeBuilder<SpeechingTimer>& type);

    engine::Event<> stopSpeechingEvent;
    engine::Ref<engine::Image> imgMicHeight, imgMicGray;  // with and without a sound
    engine::Ref<engine::Image> imgProgress;
    engine::Ref<engine::Text> txtCountDown;
    int32_t countDownSecond = 30;  // the longest recording

    int Counter();  // seconds left
    void SetCounter(int value) { counter = value; }
    void HandleRecordVolumeChange(int volume);

    void Enabled() override;
    void Update() override;
    void Disabled() override;

  private:
    void ShowMicrophone(bool isHeard);

    static constexpr int notSet = -1;
    float secondTime = 0;  // since the last whole second
    float totalTime = 0;
    bool isStartCountDown = false;
    int counter = notSet;
};

}  // namespace TarnGame
