#pragma once
// Components of levels that make a sound when the player comes.

#include <string>
#include <vector>

#include "engine/physics/trigger_listener.h"
#include "engine/scene/component.h"

namespace TarnGame {

// Once, when the player first walks in.
class WwiseBoxTrigger : public engine::Component, public engine::TriggerListener {
    TARN_TYPE(WwiseBoxTrigger, engine::Component, "TarnGame.WwiseBoxTrigger")
  public:
    static void Describe(engine::TypeBuilder<WwiseBoxTrigger>& type);
    TARN_CLASS_ENUM(TriggerType, int32_t, Switch, State, Event)

    TriggerType triggerType = TriggerType::State;
    std::string switchGroup, switchName;  // set on the player's body
    std::string stateGroup, stateName;
    std::string eventName;

    static bool IsMainRoleClose(const engine::Collider& other);
    void TriggerEntered(engine::Collider& other) override;

  private:
    bool isValid = true;
};

}  // namespace TarnGame

// Another music, and the name of the area, whenever the player walks in.
class AkManager : public engine::Component, public engine::TriggerListener {
    TARN_TYPE(AkManager, engine::Component, "AkManager")
  public:
    static void Describe(engine::TypeBuilder<AkManager>& type);
    std::string bankName, eventName, areaName;

    void TriggerEntered(engine::Collider& other) override;
    void Destroyed() override;

  private:
    std::vector<std::string> loadedBanks_;  // one entry for each time
};

// What the sound artists have put into a scene, for its export.
class SoundArtistConfig : public engine::Component {
    TARN_TYPE(SoundArtistConfig, engine::Component, "SoundArtistConfig")
  public:
    static void Describe(engine::TypeBuilder<SoundArtistConfig>& type);
    std::vector<engine::Ref<engine::SceneObject>> needDestroy, persist;
};
