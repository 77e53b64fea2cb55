#pragma once
// One movie of a scene.

#include "engine/scene/component.h"

class CutSceneControl : public engine::Component {
    TARN_TYPE(CutSceneControl, engine::Component, "CutSceneControl")
  public:
    void Play() {}
    void Stop() {}
    void ManualLoadActors() {}
    void DestroyCutscene(bool) {}
    void PlayerCameraPushTransformMode(engine::Transform*, std::string_view, float) {}
    void PlayerCameraAutoTraceDOF(engine::SceneObject*, std::string_view) {}
};
