#pragma once
// Volumes of a level that tell the scripts who comes and goes.

#include <string>

#include "engine/physics/trigger_listener.h"
#include "engine/scene/component.h"

bool IsMainRole(const engine::Collider& other);  // the player's own body

// Tells a function of the scripts whether the player is inside.
class PlayerVolume : public engine::Component, public engine::TriggerListener {
  public:
    void Update() override;
    void Disabled() override;
    void TriggerEntered(engine::Collider& other) override;
    void TriggerLeft(engine::Collider& other) override;

  protected:
    explicit PlayerVolume(std::string_view function) : function_(function) {}

  private:
    void Leave();

    const std::string_view function_;
    bool isInside_ = false;
    engine::Ref<engine::Collider> player_;
};

// A place where nobody may ride.
class ElevatorManager : public PlayerVolume {
    TARN_TYPE(ElevatorManager, engine::Component, "ElevatorManager")
  public:
    ElevatorManager() : PlayerVolume("OnMountChange") {}
};

class AstralBoxManager : public PlayerVolume {
    TARN_TYPE(AstralBoxManager, engine::Component, "AstralBoxManager")
  public:
    AstralBoxManager() : PlayerVolume("AstralBoxTrigger") {}
};

// Anything counts that comes in.
class ArtifactManager : public engine::Component, public engine::TriggerListener {
    TARN_TYPE(ArtifactManager, engine::Component, "ArtifactManager")
  public:
    static void Describe(engine::TypeBuilder<ArtifactManager>& type);
    int artifactId = 0;
    void reset();
    void TriggerEntered(engine::Collider& other) override;
};

// Shows the name of the area that the player enters.
class BoxColiderManager : public engine::Component, public engine::TriggerListener {
    TARN_TYPE(BoxColiderManager, engine::Component, "BoxColiderManager")
  public:
    static void Describe(engine::TypeBuilder<BoxColiderManager>& type);
    std::string areaName;
    void TriggerEntered(engine::Collider& other) override;
};

class InterServerColiderManager : public engine::Component {
    TARN_TYPE(InterServerColiderManager, engine::Component, "InterServerColiderManager")
  public:
    static void Describe(engine::TypeBuilder<InterServerColiderManager>& type);
    std::string areaName;
};

// Near a way out: has the next level loaded while the player's sight reaches it.
class MapBlockPreloadNextScene : public engine::Component, public engine::TriggerListener {
    TARN_TYPE(MapBlockPreloadNextScene, engine::Component, "MapBlockPreloadNextScene")
  public:
    static void Describe(engine::TypeBuilder<MapBlockPreloadNextScene>& type);
    float enterRadius = 0;
    int nextLevelId = 0;
    int nextLevelPointId = 0;
    bool useTeleportTable = false;
    int nextLevelServerX = 0;
    int nextLevelServerY = 0;
    std::string openSceneName;

    void Started() override;
    void TriggerEntered(engine::Collider& other) override;
    void TriggerLeft(engine::Collider& other) override;
};
