#pragma once
// Moments of a cutscene that call the scripts, by the path of a global function: "Game.Fight.OnScene".

#include "engine/director/sequence_item.h"

namespace TarnGame {

class CutsceneTriggerScriptEvent : public engine::ActorEvent {
    TARN_TYPE(CutsceneTriggerScriptEvent, engine::ActorEvent, "TarnGame.CutsceneTriggerScriptEvent")
  public:
    static void Describe(engine::TypeBuilder<CutsceneTriggerScriptEvent>& type);
    std::string scriptsName;
    std::string scriptsEvent, scriptsParam1;  // what it gets
    void Trigger(engine::SceneObject* actor) override;
};

// Once begun it also ends when the sequence stops halfway: what the first call takes from the player the second one
// gives back.
class CutsceneStartEndScriptAction : public engine::GlobalAction {
    TARN_TYPE(CutsceneStartEndScriptAction, engine::GlobalAction, "TarnGame.CutsceneStartEndScriptAction")
  public:
    static void Describe(engine::TypeBuilder<CutsceneStartEndScriptAction>& type);
    std::string startScriptsName, endScriptsName;
    void Trigger() override;
    void End() override;
    void Stop() override;

  private:
    bool isUnderWay_ = false;
};

}  // namespace TarnGame
