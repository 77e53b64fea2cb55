#pragma once
// Missiles that follow somebody. The one of a skill applies the skill's damage where it hits, and may then fly
// on to the next target.

#include "effects/base_effect.h"

class DamageInfo;

namespace TarnGame {

class TraceEffect : public BaseEffect {
  public:
    void OnResetImp() override;
    void OnUpdate() override;
    void OnTraceTargetDestroy() override;

  protected:
    engine::Ref<engine::Transform> traceTransform;
};

class TraceTargetEffect : public TraceEffect {
  public:
    void OnResetImp() override;
    bool OnHitEventTriggered() override;  // whether the flight is over
    void OnUpdate() override;
    void OnInit() override;
    void OnReach() override;
    void OnReachDestination() { HitGround(); }
    void ApplyDamage(DamageInfo* damage);
    bool CheckRespawnable();

  private:
    void AimAt(EntityProxy* target);
    void AimAhead(const EntityProxy* from);
    bool Fly();  // whether it moves
    bool IsLost(bool moves) const;
    DamageInfo* TakeDamage();

    float expectDuration = 1;  // seconds of the flight
    float expectRotationDuration = 0;
    float aimedAt = 0;               // its age when it was sent to its present goal
    engine::Vec3 targetPosition{0};  // zero: none
};

}  // namespace TarnGame
