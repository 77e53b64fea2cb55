#pragma once
// For whoever edits cutscenes: turns one that is being edited, with its actors in it, into the form in which the game
// loads it, and back.

#include "engine/scene/component.h"

namespace engine {
class Image;
}

class CutsceneBuildResPrefab : public engine::Component {
    TARN_TYPE(CutsceneBuildResPrefab, engine::Component, "CutsceneBuildResPrefab")
  public:
    static void Describe(engine::TypeBuilder<CutsceneBuildResPrefab>& type);
    engine::Ref<engine::SceneObject> cutscene;  // with the sequence
    engine::Ref<engine::Transform> actors;      // whose children are the actors' places
    bool addBlackScreen = true;

    void BuildCutscene();                   // all steps that follow, up to the black screen's
    void BuildCharacterTrackGroupTarget();  // each place gets the tracks of the model on it
    void BuildAttachCam();                  // and those of the cameras that go along with it
    void DeleteAllActors();
    void SetCutsceneTrigger();
    void SetCemaraCullingMask();
    void SetUICanvas();
    void SetBlackScreenInitState();

    void SetBlackScreen();  // the scene comes out of the dark and goes back into it
    void RecoverCutscene();
    void RecoverAllAnimator();

  private:
    void LetStartByItself(bool on);
    engine::Image& PaintBlack(engine::SceneObject& canvas) const;
};
