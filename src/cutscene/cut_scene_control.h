#pragma once
// One movie of a scene. Bare so far.

#include "engine/scene/component.h"

class CutSceneControl : public engine::Component {
    TARN_TYPE(CutSceneControl, engine::Component, "CutSceneControl")
  public:
    bool playAndAutoEnd = true;
    bool hadInitActors = false;
    void BindProxyTracks(const std::vector<uint32_t>&) {}
    void Play() {}
    void Stop() {}
    void ManualLoadActors() {}
    void DestroyCutscene(bool) {}
    void PlayerCameraPushTransformMode(engine::Transform*, std::string_view, float) {}
    void PlayerCameraAutoTraceDOF(engine::SceneObject*, std::string_view) {}
};
