#pragma once
// Lets one object show a body or a soul: some of its parts belong to the one, some to the other.

#include "engine/scene/spawn_pool.h"

class BaseActor;

class StateSwitchCtrl : public engine::Component, public engine::SpawnListener {
    TARN_TYPE(StateSwitchCtrl, engine::Component, "StateSwitchCtrl")
  public:
    static void Describe(engine::TypeBuilder<StateSwitchCtrl>& type);
    std::vector<engine::Ref<engine::SceneObject>> SoulStateObjList;
    std::vector<engine::Ref<engine::SceneObject>> BodyStateObjList;

    void ToggleSoulStateObj(bool isOn);
    void OnSpawned();  // begins as a body
    void OnDespawned() {}
    void OnSoulStateTrigger(BaseActor*) {}

    void Spawned() override { OnSpawned(); }
    void Despawned() override { OnDespawned(); }
};

// The names of the parts that art tools put into those lists.
struct StateSwitcherConfig {
    static void Describe(engine::TypeBuilder<StateSwitcherConfig>& type);
    std::vector<std::string> SoulStateObjNameList;
    std::vector<std::string> BodyStateObjNameList;
};
