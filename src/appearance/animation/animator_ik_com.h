/*
 * Keeps the target and the wish to look apart from the solver, so that both outlast a change of
 * model.
 */
#pragma once
// Turns the body's head to a target, and back smoothly.

#include "engine/base/ref.h"
#include "entity/model/entity_com.h"

namespace engine {
class LookAtIK;
class SceneObject;
class Transform;
}  // namespace engine
enum class AppearanceIdentity : int32_t;

class AnimatorIKCom : public EntityCom {
  public:
    engine::Ref<engine::LookAtIK> lookAtIK;
    engine::Ref<engine::Transform> lookAtTarget;

    void OnInit(engine::SceneObject* root, AppearanceIdentity identity);
    void Activate(bool on);
    void SyncTarget();
    void SetTarget(engine::Transform* target);
    // The target and the switch stay, and OnInit hands them to the next solver.
    void Null() { lookAtIK = nullptr; }

    EntityComType ComType() const override { return EntityComType::AnimatorIK; }
    void OnResetImp() override;
    void OnDeleteImp() override { Activate(false); }

  private:
    // The last wish given to Activate, even if no solver was there to follow it.
    bool activated = false;
};
