#pragma once
// A few questions, each answered by one of several buttons. Every answer adds to a score of two numbers, whose signs
// choose the result that is shown at the end. Afterwards the pictures of the questions can play by themselves.

#include "engine/scene/component.h"

namespace engine {
class Button;
}

namespace TarnGame {

struct SliderSelectionConfig {
    struct Choice {
        engine::Vec2 contribute{};  // to the score
        engine::Ref<engine::Button> choice;
        static void Describe(engine::TypeBuilder<Choice>& type);
    };
    engine::Ref<engine::SceneObject> baseUI, question;
    std::vector<Choice> choice;
    static void Describe(engine::TypeBuilder<SliderSelectionConfig>& type);
};

class SliderShow : public engine::Component {
    TARN_TYPE(SliderShow, engine::Component, "TarnGame.SliderShow")
  public:
    static void Describe(engine::TypeBuilder<SliderShow>& type);

    void Play();  // the questions, from the first one
    void Stop();
    void OnRetry() { Play(); }
    void OnFinish();  // the pictures, by themselves
    void OnChoice(engine::Vec2 score);
    void DoFrame(int offset);  // shows the step that is so many further on
    void HideAllFrame();
    void ShowResult();

    std::vector<engine::Ref<engine::SceneObject>> result;  // 0: none of the others; 1 to 4: a quarter each
    engine::Ref<engine::SceneObject> resultBase;           // holds them and the two buttons
    float autoSliderDuration = 0;                          // seconds
    engine::Ref<engine::Button> retryButton, fihishButton;
    std::vector<SliderSelectionConfig> step;

    int32_t currentFrame = 0;
    float frameRemainTime = 0;
    bool autoPlaying = false;
    engine::Vec2 currentResult{};

    void Created() override;
    void Update() override;
};

}  // namespace TarnGame
