#pragma once
// The scene object of a doodad. It tells the scripts when the main role comes close and leaves.

#include "engine/physics/trigger_listener.h"
#include "entity/proxies/entity_proxy.h"

class Doodad;

class DoodadProxy : public EntityProxy, public engine::TriggerListener {
    TARN_TYPE(DoodadProxy, EntityProxy, "DoodadProxy")
  public:
    ::Doodad* Doodad() const { return doodad; }
    void SetDoodad(::Doodad* value) { doodad = value; }
    bool IsMainRoleClose(engine::Collider& other) const;
    void LeaveMainRole();  // the main role counts as gone, also when the doodad goes first

    void Update() override;
    void Destroyed() override;
    void TriggerEntered(engine::Collider& other) override;
    void TriggerLeft(engine::Collider& other) override;
    void Reset() override;
    void Show() override;
    void Hide() override;
    void UpdateVisible(bool isAppear) override;
    Entity* GetEntity() override;

  private:
    ::Doodad* doodad = nullptr;
    bool inHandleArea = false;
};
