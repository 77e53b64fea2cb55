#pragma once
// What a cutscene ties to the game while it is there. Its control calls Bind when it starts and UnBind when it goes.

#include "engine/director/track_group.h"

class PlayerCameraControl;

namespace TarnGame {

class CutsceneBind : public engine::Component {
    TARN_TYPE(CutsceneBind, engine::Component, "TarnGame.CutsceneBind")
  public:
    virtual void Bind() {}
    virtual void UnBind() {}
};

// Makes the player's camera the actor of a track group. It then shows the actors of cutscenes in place of the
// creatures of the world.
class BindPlayerCamera : public CutsceneBind {
    TARN_TYPE(BindPlayerCamera, CutsceneBind, "TarnGame.BindPlayerCamera")
  public:
    static void Describe(engine::TypeBuilder<BindPlayerCamera>& type);
    engine::Ref<engine::ActorTrackGroup> actorTrackGroup;
    bool changeLayer = true;
    bool reloadFHD = true;  // characters of the world that take part get their finest looks
    void Bind() override;
    void UnBind() override;
    void LateUpdate() override;
    void Destroyed() override { UnBind(); }

    // What the player's camera, which shows `mask` now, would show without cutscenes.
    static uint32_t MaskWithoutScenes(uint32_t mask);

  private:
    bool ShowsActors();
    static void ShowActors(PlayerCameraControl& camera, bool on);
};

}  // namespace TarnGame
