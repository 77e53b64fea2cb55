/*
 * Shows, hides and moves one weapon to suit its owner's animator state, runs the weapon's own
 * animator and fades the weapon out. OnInit prepares that animator and applies the owner's present
 * state; later changes arrive at OnStateChange, which ends in Show or Hide on the weapon's node.
 * The fade control swaps the renderers' materials, moves one property along a curve in Update, and
 * restores the materials when it is disabled.
 */
#include "appearance/weapons/weapon_control.h"

#include "appearance/animation/animator_helper.h"
#include "appearance/animation/animator_helper_com.h"
#include "appearance/assembly/appearance_xx_node.h"
#include "combat/skills/aura_com.h"
#include "engine/animation/animator.h"
#include "engine/base/time.h"
#include "engine/gfx/renderer.h"
#include "engine/scene/scene_object.h"
#include "entity/model/role.h"

namespace {

// While an actor has this aura, a weapon with a fitting socket is hidden.
constexpr int unarmedAura = 165010001;

}  // namespace

void WeaponSocket::Describe(engine::TypeBuilder<WeaponSocket>& type) {
    type.Fields<&WeaponSocket::states, &WeaponSocket::show, &WeaponSocket::socket>();
}

// Only the set-up of the weapon is described; the node and animCom are filled in at run time.
void WeaponControl::Describe(engine::TypeBuilder<WeaponControl>& type) {
    type.Fields<&WeaponControl::weaponSockets, &WeaponControl::weaponState>();
}

// These are exactly the identities that WeaponCom::ConvertToAppearanceIdentity can return, so the
// two lists have to change together.
bool WeaponControl::IsWeaponIdentity(AppearanceIdentity identity) {
    using Identity = AppearanceIdentity;
    switch (identity) {
        case Identity::guadian_L_hand:
        case Identity::guadian_R_hand:
        case Identity::Weapon_B:
        case Identity::guadian_R_talon:
        case Identity::guadian_L_talon:
        case Identity::guadian_Shield:
        case Identity::guadian_TransSpell:
            return true;
        default:
            return false;
    }
}

void WeaponControl::OnInit(BaseActor* owner) {
    // Without a helper on the model animCom is not created, and the animator calls below do
    // nothing.
    if (auto* helper = GetComponent<AnimatorHelper>()) {
        animCom = std::make_unique<AnimatorHelperCom>();
        animCom->OnInit(helper, AppearanceIdentity::Actor, AppearanceIdentity::None);
    }
    const engine::Animator* body = owner->AnimatorHelper() ? owner->AnimatorHelper()->Animator() : nullptr;
    if (!weaponSockets.empty() && body) {
        // The present state goes first and the coming one second, so during a transition the
        // coming state decides if a socket fits it. If none does, the result for the present state
        // stands.
        OnStateChange(body->CurrentState().nameHash, owner);
        if (body->IsInTransition()) OnStateChange(body->NextState().nameHash, owner);
    } else {
        // With no sockets or no body animator there is nothing to follow, so the weapon shows
        // where it hangs.
        Show("");
    }
    // What the role wears, not what an aura shows in its place.
    auto* role = dynamic_cast<Role*>(owner);
    if (const SyncRoleData* data = role ? role->DetailData() : nullptr) {
        role->UpdateFashion(data->clothes_id, data->wings_id, data->effect_id, data->artifact_ex_id,
                            data->weapon_id, data->horcruxes_id, data->guard_id, data->halo_id,
                            data->inscriptions_id);
    }
}

// If no socket fits the state, nothing is called and the weapon stays as it was, shown or hidden.
void WeaponControl::OnStateChange(int stateHash, BaseActor* owner) {
    for (const auto& socket : weaponSockets) {
        if (!socket) continue;
        // States are kept as names and hashed for the comparison. A socket without states never
        // fits.
        const bool fits =
            std::any_of(socket->states.begin(), socket->states.end(),
                        [&](const std::string& state) { return engine::AnimatorHash(state) == stateHash; });
        if (!fits) continue;
        const auto* actor = dynamic_cast<const Actor*>(owner);
        // Any owner can be collecting, but only an Actor is asked about the aura.
        const bool isUnarmed = owner->IsCollecting() || (actor && actor->AuraCom()->HasAura(unarmedAura));
        // A fitting socket that is meant to show still hides the weapon while its owner is unarmed
        // or mounted.
        if (isUnarmed || !socket->show || owner->HasMount()) return Hide();
        return Show(socket->socket);
    }
}

void WeaponControl::Show(std::string_view socketName) {
    if (!theNode_) return;
    // Switches before activating, so the weapon appears in its new place at once.
    if (!socketName.empty()) theNode_->SwitchSocket(socketName);
    theNode_->SetActive(true);
}

void WeaponControl::Hide() {
    if (theNode_) theNode_->SetActive(false);
}

// Hands on the weapon itself as the source, not the animator received.
void WeaponControl::OnIdle(engine::Animator*) {
    if (animCom) animCom->OnIdle(this);
}
void WeaponControl::OnStandBy(engine::Animator*) {
    if (animCom) animCom->OnStandBy(this);
}
void WeaponControl::OnStun(engine::Animator*) {
    if (animCom) animCom->OnStun(this);
}
void WeaponControl::OnFightState(engine::Animator*, bool value) {
    if (animCom) animCom->OnFightState(this, value);
}
void WeaponControl::OnRun(float speed) {
    if (animCom) animCom->OnRun(this, speed);
}
void WeaponControl::OnStop() {
    if (animCom) animCom->OnStop(this);
}
void WeaponControl::SetAnimatorTrigger(std::string_view name) {
    if (animCom && animCom->Helper()) animCom->Helper()->SetTrigger(name);
}

// --- Fading

void WeaponFadeControl::Begin(WeaponControl* control, float seconds,
                              std::shared_ptr<engine::Material> material, std::string_view propertyName,
                              const engine::Curve& curve) {
    if (!Owner()->IsActiveInHierarchy()) return control->Hide();  // else it would fade when it shows again
    weaponControl = control;
    duration = seconds;
    // Update measures against this moment, so the length of the fade does not depend on the frame
    // rate.
    finishTime = engine::Time::Now() + seconds;
    targetMaterial = std::move(material);
    materialPropName = propertyName;
    animCurve = curve;
    // Must be set before SetEnabled, since Enabled does nothing while it is false.
    isFading_ = true;
    SetEnabled(true);
    // If the component was already enabled, switching it on may not call Enabled, so the materials
    // are swapped here. A filled list shows that this has been done.
    if (faded_.empty()) Enabled();
}

void WeaponFadeControl::Enabled() {
    // With a filled list the renderers already wear the fade material, and saving again would
    // record that as their own.
    if (!isFading_ || !targetMaterial || !faded_.empty()) return;
    Owner()->ForEachComponent<engine::MeshRenderer>(
        [this](engine::MeshRenderer* renderer) {
            const auto own = renderer->SharedMaterials();
            faded_.push_back({renderer, own});
            // Fills each slot: a renderer with three materials gets the target three times.
            renderer->SetSharedMaterials(std::vector(own.size(), targetMaterial));
        },
        true);
}

void WeaponFadeControl::Update() {
    if (!isFading_) return SetEnabled(false);
    const float remaining = finishTime - engine::Time::Now();
    if (remaining <= 0) {
        // Disabling comes before hiding, so the weapon has its own materials back when it is shown
        // again.
        SetEnabled(false);
        if (weaponControl) weaponControl->Hide();
        return;
    }
    // Turns the time left into progress: with 0.5 of 2 seconds left it is 1 - 0.25 = 0.75. The
    // test of duration avoids a division by zero.
    const float value = animCurve.Evaluate(1 - engine::Clamp01(duration > 0 ? remaining / duration : 0));
    const engine::PropertyId property(materialPropName);
    for (const Faded& faded : faded_) {
        for (size_t i = 0; faded.renderer && i < faded.materials.size(); ++i) {
            // Writes to the renderer's own material for the slot, not to targetMaterial, which
            // other weapons may be using.
            if (const auto material = faded.renderer->OwnMaterial(i)) material->SetFloat(property, value);
        }
    }
}

void WeaponFadeControl::Disabled() {
    isFading_ = false;
    // Empties the list before restoring, so the next Begin saves the materials afresh.
    for (const Faded& faded : std::exchange(faded_, {})) {
        if (faded.renderer) faded.renderer->SetSharedMaterials(faded.materials);
    }
}
