/*
 * Handlers that work in pairs: what OnEnter begins for an area, OnLeave ends. Apart from the post
 * effect, each holds an AreaValue of its own, while the value that is shown is asked of the
 * AreaValue type as a whole, so overlapping areas needn't know each other.
 */
#pragma once
// Events that change what the player sees: camera, sky, fog, effects.

#include "world/events/level_view.h"
#include "world/events/local_event_processer.h"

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
    // Set only while activated is true; kept because popping needs the same mode that was pushed.
    std::shared_ptr<CameraMode> createdMode;
    AreaValue<AreaWay> way_;
    bool activated = false;
};

class ReplaceSkyboxProcesser : public LocalEventProcesser {
  public:
    void OnEnter(const EventAreaInfo& info) override;
    void OnLeave(const EventAreaInfo& info) override;

  private:
    AreaValue<AreaSky> sky_;
};

class ReplaceFogSettingProcesser : public LocalEventProcesser {
  public:
    void OnEnter(const EventAreaInfo& info) override;
    void OnLeave(const EventAreaInfo& info) override;

  private:
    AreaValue<AreaFog> fog_;
};

class ReplaceViewFrustumProcesser : public LocalEventProcesser {
  public:
    void OnEnter(const EventAreaInfo& info) override;
    void OnLeave(const EventAreaInfo& info) override;

  private:
    AreaValue<AreaSight> sight_;
};
