#pragma once
// The place of one actor in a cutscene, and the tracks that drive whoever stands there. Bare so far.

#include "engine/director/track_group.h"

class CutSceneControl;

class CutsceneLoadActor : public engine::Component {
    TARN_TYPE(CutsceneLoadActor, engine::Component, "CutsceneLoadActor")
  public:
    static void Describe(engine::TypeBuilder<CutsceneLoadActor>& type) {
        type.Fields<&CutsceneLoadActor::cTrackGroup, &CutsceneLoadActor::attachCams>();
    }
    std::vector<engine::Ref<engine::CharacterTrackGroup>> cTrackGroup;
    std::vector<engine::Ref<engine::ActorTrackGroup>> attachCams;  // cameras that go along with him
    void CreateActor(CutSceneControl*) {}
};
