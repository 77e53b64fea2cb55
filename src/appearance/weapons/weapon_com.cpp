/*
 * Passes calls for an entity's weapons on to each weapon concerned. OnInit fills the list, and
 * later calls walk it in one of three ways: ForEach skips empty references, ForEachAnimated also
 * skips weapons without an animator of their own, and ForEachOf picks by identity and state. Show,
 * Hide and Fade use the last, state changes and animator calls the other two. With an empty list
 * these calls do nothing.
 */
#include "appearance/weapons/weapon_com.h"

#include "appearance/animation/animator_helper.h"
#include "appearance/animation/animator_helper_com.h"
#include "appearance/assembly/appearance_xx_node.h"
#include "appearance/weapons/weapon_control.h"
#include "engine/animation/animator.h"
#include "engine/scene/scene_object.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/main_role.h"

AppearanceIdentity WeaponCom::ConvertToAppearanceIdentity(WeaponIdentity identity) {
    switch (identity) {
        case WeaponIdentity::guadian_L_hand:
            return AppearanceIdentity::guadian_L_hand;
        case WeaponIdentity::guadian_Shield:
            return AppearanceIdentity::guadian_Shield;
        case WeaponIdentity::guadian_R_talon:
            return AppearanceIdentity::guadian_R_talon;
        case WeaponIdentity::guadian_L_talon:
            return AppearanceIdentity::guadian_L_talon;
        case WeaponIdentity::guadian_TransSpell:
            return AppearanceIdentity::guadian_TransSpell;
        case WeaponIdentity::Weapon_B:
            return AppearanceIdentity::Weapon_B;
        // Covers guadian_R_hand, which has no case of its own. A new WeaponIdentity without a case
        // here would be taken for the right hand too.
        default:
            return AppearanceIdentity::guadian_R_hand;
    }
}

// Replaces the whole list, so weapons of an earlier model are forgotten.
void WeaponCom::OnInit(std::vector<WeaponControl*> controls, BaseActor* owner) {
    weapons.assign(controls.begin(), controls.end());
    // Walks a copy, because WeaponControl::OnInit may call the role's UpdateFashion, and a change
    // of the list on the way would break a loop over the list itself.
    for (const auto& weapon : std::vector(weapons)) {
        if (weapon) weapon->OnInit(owner);
    }
    // Updates the main role, if there is one, whoever owns these weapons.
    if (MainRole* player = EntityManager::Instance()->MainRole()) player->Update();
}

template <class Call>
void WeaponCom::ForEach(Call call) {
    // Unlike OnInit this walks the list itself, so the call passed in must not add or remove
    // weapons.
    for (const auto& weapon : weapons) {
        if (weapon) call(*weapon);
    }
}

// A weapon has an AnimCom only if its model carried an AnimatorHelper when OnInit ran.
template <class Call>
void WeaponCom::ForEachAnimated(Call call) {
    ForEach([&](WeaponControl& weapon) {
        if (weapon.AnimCom()) call(*weapon.AnimCom(), weapon);
    });
}

// The identity is read from the weapon's node, the state from the weapon itself. For Weapon_B and
// State_1, a Weapon_B in state Default is passed over. If several weapons match, each gets the
// call.
template <class Call>
void WeaponCom::ForEachOf(WeaponIdentity identity, WeaponState state, Call call) {
    ForEach([&](WeaponControl& weapon) {
        const AppearanceXXNode* node = weapon.TheNode();
        // A weapon without a node has no identity to compare and so does not match.
        if (node && node->Identity() == ConvertToAppearanceIdentity(identity) &&
            weapon.weaponState == state) {
            call(weapon);
        }
    });
}

// Reaches every weapon regardless of identity and weaponState; each one decides from its own
// sockets.
void WeaponCom::OnStateChange(int stateHash, BaseActor* owner) {
    ForEach([&](WeaponControl& weapon) { weapon.OnStateChange(stateHash, owner); });
}

void WeaponCom::Show(WeaponIdentity identity, WeaponState state, std::string_view socketName) {
    ForEachOf(identity, state, [&](WeaponControl& weapon) {
        // The last skill may still fade it out.
        if (auto* fade = weapon.GetComponent<WeaponFadeControl>()) fade->SetEnabled(false);
        // Follows the end of the fade, since WeaponFadeControl::Disabled gives the renderers their
        // own materials back. An empty socketName leaves the weapon at its present socket.
        weapon.Show(socketName);
    });
}

void WeaponCom::Hide(WeaponIdentity identity, WeaponState state) {
    ForEachOf(identity, state, [](WeaponControl& weapon) { weapon.Hide(); });
}

void WeaponCom::Fade(WeaponIdentity identity, WeaponState state, float duration,
                     const std::shared_ptr<engine::Material>& material, std::string_view propertyName,
                     const engine::Curve& curve) {
    ForEachOf(identity, state, [&](WeaponControl& weapon) {
        auto* fade = weapon.GetComponent<WeaponFadeControl>();
        // Added at the first fade and found again at later ones.
        if (!fade) fade = weapon.Owner()->AddComponent<WeaponFadeControl>();
        fade->Begin(&weapon, duration, material, propertyName, curve);
    });
}

// --- For the weapons' own animators

void WeaponCom::OnIdle(engine::Animator* animator) {
    // ForEach is enough here, since the weapon checks for its own animator. The animator passed in
    // is not used by the weapon.
    ForEach([&](WeaponControl& weapon) { weapon.OnIdle(animator); });
}
void WeaponCom::OnStandBy(engine::Animator* animator) {
    ForEach([&](WeaponControl& weapon) { weapon.OnStandBy(animator); });
}
void WeaponCom::OnStun(engine::Animator* animator) {
    ForEach([&](WeaponControl& weapon) { weapon.OnStun(animator); });
}
void WeaponCom::OnRun(float speed) {
    ForEach([&](WeaponControl& weapon) { weapon.OnRun(speed); });
}
void WeaponCom::OnStop() {
    ForEach([](WeaponControl& weapon) { weapon.OnStop(); });
}
void WeaponCom::SetAnimatorTrigger(std::string_view name) {
    ForEach([&](WeaponControl& weapon) { weapon.SetAnimatorTrigger(name); });
}
// Goes directly to the helper, as WeaponControl offers a call for setting a trigger but none for
// resetting it.
void WeaponCom::ResetAnimatorTrigger(std::string_view name) {
    ForEachAnimated([&](AnimatorHelperCom& animation, WeaponControl&) {
        if (animation.Helper()) animation.Helper()->ResetTrigger(name);
    });
}
void WeaponCom::CrossFade(std::string_view stateName, float duration) {
    ForEachAnimated([&](AnimatorHelperCom& animation, WeaponControl&) {
        // A helper may be there without an animator, so both are tested before use.
        engine::Animator* animator = animation.Helper() ? animation.Helper()->Animator() : nullptr;
        if (animator) animator->CrossFade(stateName, duration);
    });
}
void WeaponCom::CrossFadeInFixedTime(std::string_view name, float duration) {
    ForEachAnimated([&](AnimatorHelperCom& animation, WeaponControl&) {
        animation.CrossFadeInFixedTime(name, duration);
    });
}
// Changes only the weapons' own animators, not that of the owner. The speed stays until it is set
// again.
void WeaponCom::SetAnimatorSpeed(float speed) {
    ForEachAnimated([&](AnimatorHelperCom& animation, WeaponControl&) {
        engine::Animator* animator = animation.Helper() ? animation.Helper()->Animator() : nullptr;
        if (animator) animator->speed = speed;
    });
}
void WeaponCom::OverrideAnimation(std::string_view stateName, std::string_view clipName) {
    ForEachAnimated([&](AnimatorHelperCom& animation, WeaponControl&) {
        animation.OverrideAnimation(stateName, clipName);
    });
}
void WeaponCom::ChangeEndBegin(bool autoTransition) {
    ForEachAnimated(
        [&](AnimatorHelperCom& animation, WeaponControl&) { animation.ChangeEndBegin(autoTransition); });
}
