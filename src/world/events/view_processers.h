#pragma once
// Events that change what the player sees: camera, sky, fog, effects.

#include "world/events/local_event_processer.h"

namespace engine {
class Material;
}
class CameraMode;

class LocalEventPostEffectProcesser : public LocalEventProcesser {
  public:
    void OnEnter(const EventAreaInfo& info) override;
    void OnLeave(const EventAreaInfo& info) override;
};

class LocalEventCameraModeProcesser : public LocalEventProcesser {
  public:
    void OnEnter(const EventAreaInfo& info) override;
    void OnLeave(const EventAreaInfo& info) override;

  private:
    std::shared_ptr<CameraMode> createdMode;
    bool backupRestrict = false;
    engine::Vec3 backupRestrictDir{0};
    bool activated = false;
};

class ReplaceSkyboxProcesser : public LocalEventProcesser {
  public:
    void OnEnter(const EventAreaInfo& info) override;
    void OnLeave(const EventAreaInfo& info) override;

  private:
    std::shared_ptr<engine::Material> originalSkybox;
    bool saved_ = false;
};

class ReplaceFogSettingProcesser : public LocalEventProcesser {
  public:
    void OnEnter(const EventAreaInfo& info) override;
    void OnLeave(const EventAreaInfo& info) override;

  private:
    float oriFogStart = 0;
    float oriFogEnd = 0;
    float oriFogHoriz = 0;
    float oriFogHeight = 0;
    bool saved_ = false;
};

class ReplaceViewFrustumProcesser : public LocalEventProcesser {
  public:
    void OnEnter(const EventAreaInfo& info) override;
    void OnLeave(const EventAreaInfo& info) override;

  private:
    float originalScale = 0;
    bool saved_ = false;
};
