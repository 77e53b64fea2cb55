/*
 * Takes the look-at solver from an arriving body and gives it the remembered target and switch,
 * which may both be set before any model is there.
 */
#include "appearance/animation/animator_ik_com.h"

#include "appearance/assembly/appearance_types.h"
#include "engine/animation/look_at_ik.h"
#include "engine/tween/tween.h"
#include "world/game.h"

void AnimatorIKCom::OnResetImp() {
    lookAtIK = nullptr;
    lookAtTarget = nullptr;
    activated = false;
}

void AnimatorIKCom::OnInit(engine::SceneObject* root, AppearanceIdentity identity) {
    auto* solver = root->GetComponent<engine::LookAtIK>();
    if (identity != AppearanceIdentity::Actor) {
        // Other models, such as a mount, must not turn their heads with the actor.
        if (solver) solver->SetEnabled(false);
        return;
    }
    lookAtIK = solver;
    if (!solver) return;
    solver->SetEnabled(activated);
    SyncTarget();
}

void AnimatorIKCom::Activate(bool on) {
    activated = on;
    if (!lookAtIK || lookAtIK->IsEnabled() == on) return;
    lookAtIK->SetEnabled(on);
    // Starts from the present weight, so a switch made halfway through a fade, say at 0.4, begins
    // there without a jump.
    engine::Tween::Values(lookAtIK.Get(), lookAtIK->positionWeight, on ? 1.0f : 0.0f,
                          game::Env().IKSolverWeightSwitchDuration,
                          [solver = lookAtIK](float weight) { solver->positionWeight = weight; });
}

void AnimatorIKCom::SyncTarget() {
    if (lookAtIK) lookAtIK->target = lookAtTarget;
}

void AnimatorIKCom::SetTarget(engine::Transform* target) {
    lookAtTarget = target;
    SyncTarget();
}
