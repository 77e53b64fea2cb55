#pragma once
// Small things in the scenes of cutscenes and videos. Those that follow the main role do so only in the game itself, not
// in the scenes of tools.

#include "engine/scene/component.h"

namespace engine {
class VideoPlayer;
}

// Its object shows only for some classes of the main role.
class SetBindingMainRoleJob : public engine::Component {
    TARN_TYPE(SetBindingMainRoleJob, engine::Component, "SetBindingMainRoleJob")
  public:
    static void Describe(engine::TypeBuilder<SetBindingMainRoleJob>& type);
    bool Warrior = false, Hunter = false, Demon = false, Mage = false;
    void InitJobObjects();
    void Created() override;
};

// Its object begins where the main role stands.
class SetRealMainRolePosition : public engine::Component {
    TARN_TYPE(SetRealMainRolePosition, engine::Component, "SetRealMainRolePosition")
  public:
    void Started() override;
};

// Closes all windows when a video is over.
class AVproVideoController : public engine::Component {
    TARN_TYPE(AVproVideoController, engine::Component, "AVproVideoController")
  public:
    static void Describe(engine::TypeBuilder<AVproVideoController>& type);
    engine::Ref<engine::VideoPlayer> mediaPlayer;
    void Started() override;

  private:
    void OnFinishedPlaying();
};

// Ends a movie that has no CutSceneControl with the sequence below its object, or with the player's skip.
class TimeLineDestroySelf : public engine::Component {
    TARN_TYPE(TimeLineDestroySelf, engine::Component, "TimeLineDestroySelf")
  public:
    static void Describe(engine::TypeBuilder<TimeLineDestroySelf>& type);
    void onClickSkip();  // a button of the template may call it
    void Started() override;
    void Destroyed() override;
};

// Keeps a sound bank loaded.
class TimeLineEditorBank : public engine::Component {
    TARN_TYPE(TimeLineEditorBank, engine::Component, "TimeLineEditorBank")
  public:
    static void Describe(engine::TypeBuilder<TimeLineEditorBank>& type);
    std::string bankName;
    void Started() override;
    void Destroyed() override;

  private:
    bool isHeld_ = false;
};
