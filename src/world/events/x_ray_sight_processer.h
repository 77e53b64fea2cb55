#pragma once
// Lets a roof or a wall fade while the player is near: the more, the nearer to the middle of the area. The
// renderers of the thing get another shader for that time.

#include <memory>

#include "engine/gfx/shader.h"
#include "world/events/local_event_processer.h"

namespace engine {
class Renderer;
}

class LocalEventTransparentByXRaySightProcesser : public LocalEventProcesser {
  public:
    enum class StateName : int32_t { None, Active, Deactive, FadeIn, FadeOut };

    void OnInit(const EventAreaInfo& info) override { ignoreSoulState = info.paramStr1 == "ignoreSoulState"; }
    void OnEnter(const EventAreaInfo& info) override;
    void OnLeave(const EventAreaInfo& info) override;
    void OnUpdate(float dt, const EventAreaInfo& info) override;
    void OnTargetLoaded() override { BackupMaterials(); }
    void OnTargetUnloaded() override { backuped = false; }

    StateName State() const { return currentStateName; }
    float GetActivePercent(float distance) const;

  private:
    struct Fading {
        engine::Ref<engine::Renderer> renderer;
        std::shared_ptr<engine::Shader> shader;  // its own
    };
    bool DoUpdate(float dt, float targetValue);  // whether something still moved
    void ValidateActiveState();
    void SwitchState(StateName name);
    void BackupMaterials();
    void RestoreMaterials();
    void ReplaceMaterial();

    bool activeInRange = false;
    bool active = false;
    StateName currentStateName = StateName::None;
    float minRange = 0;     // there it is complete
    float maxRange = 1;     // there it begins
    float changeSpeed = 1;  // a second
    float startValue = 0;
    float endValue = 1;
    std::string changeFloatName;
    float heightValue = 0;
    std::string heightFloatName;
    bool backuped = false;
    bool ignoreSoulState = false;  // only such areas do anything
    std::vector<Fading> renderers_;
};
