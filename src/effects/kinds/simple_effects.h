#pragma once
// Effects that end by time, with their skill, or at a place.

#include "effects/base_effect.h"

namespace TarnGame {

class TimeLimitEffect : public BaseEffect {
  public:
    void OnUpdate() override;
    void DeleteEffect(bool force) override;  // without force it lives on until its end
};

// Ends with the skill that made it.
class ActionEffect : public BaseEffect {
  public:
    void OnInit() override;
    void OnUpdate() override;
    void OnRemoveSelf() override;
    void OnSkillTerminated(uint32_t ownerId);
};

// A missile to a fixed place.
class TranslateEffect : public BaseEffect {
  public:
    void Init(const SEffectItem* record, uint32_t sponsorId, engine::Vec3 destination, SkillPlayMode mode);
    using BaseEffect::Init;
    void OnInit() override;
    void OnUpdate() override;
    void OnReach() override;
    void OnReachDestination() { HitGround(); }

  private:
    engine::Vec3 targetPosition{0};
};

}  // namespace TarnGame
