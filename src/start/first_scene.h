#pragma once
// The scene with which the program begins, one of its own resources: the launcher's, from which the game grows. The
// setting "tool" names another one, such as "Showcase", that takes the game's place once all is up to date.

#include "engine/scene/component.h"

class FirstScene {
  public:
    static constexpr std::string_view launcher = "Launcher";

    static void Enter(const std::string& name = std::string(launcher));
    static std::string TakeTool();  // of the setting, the first time that it is asked for

    // After this frame everything that there is goes, and the program begins anew with that scene. False, and nothing
    // happens, when there is none.
    static bool ChangeTo(const std::string& name);
    static void ChangeIfAsked();

  private:
    static inline std::string next_;
    static inline bool toolWasTaken_ = false;
};

// For a button of a scene that leads to another first one.
class FirstSceneLink : public engine::Component {
    TARN_TYPE(FirstSceneLink, engine::Component, "FirstSceneLink")
  public:
    static void Describe(engine::TypeBuilder<FirstSceneLink>& type);
    std::string scene;
    void Go() { FirstScene::ChangeTo(scene); }
};
