/*
 * Fills the slots of an override controller with the model's clips, choosing names by who wears
 * the model. SetUp indexes animationPaths by file name and wraps the controller, which the rest
 * relies on. A request goes through OverrideAnimation: AnimationClass turns slot and name into a
 * clip name, GetAnimationClip loads it, and overrideMap records it. Play and the fades go ahead
 * only when the slot has a recorded clip or gets one. OnSpawn and Despawned ready a model for its
 * next owner, keeping loaders and the index.
 */
#include "appearance/animation/animator_helper.h"

#include "appearance/dress/dress_actor.h"
#include "appearance/dress/dress_actor_proxy.h"
#include "audio/wwise_manager.h"
#include "core/log.h"
#include "data/tables/fashion.h"
#include "engine/animation/animator.h"
#include "engine/base/format.h"
#include "engine/base/path_text.h"
#include "engine/base/time.h"
#include "engine/physics/collider.h"
#include "entity/model/main_role.h"
#include "entity/model/npc.h"
#include "entity/proxies/actor_proxy.h"
#include "resources/loaders/asset_file_loader.h"
#include "world/game.h"

namespace {

constexpr int unarmedFashion = 200301;  // whose clips a role without a horcrux plays

bool Contains(std::string_view text, std::string_view part) {
    return text.find(part) != std::string_view::npos;
}

// An id without a row counts as an empty type, which gives "etInvalid".
std::string_view WeaponClass(int fashionId) {
    const auto* fashion = game::Row(&VoskStaticDataCenter::fashionTable, fashionId);
    return AnimatorHelper::GetEquipTypeFunc(fashion ? std::string_view(fashion->type) : std::string_view());
}

// These are asked whenever somebody sets off or stops, so a name that has to be put together goes into `room`.
std::string_view RoleClip(std::string& room, std::string_view name, int sex, std::string_view weapon) {
    // "idle" with sex 1 and "etGun" gives "idle_1_etGun". The result is a view into `room` and
    // changes with the next name put together there.
    return room.assign(name).append("_").append(std::to_string(sex)).append("_").append(weapon);
}

// The clips of a role differ by sex and weapon, except for the common ones, which every form has.
std::string_view ClipOfRole(std::string& room, std::string_view stateName, std::string_view clipName,
                            const SyncRoleData* role, bool isTransformed) {
    // Without role data both are 0, which ends as sex 1 with the unarmed clips.
    const int horcrux = role ? role->horcruxes_id : 0;
    const int sex = role ? role->role_sex : 0;
    if (Contains(clipName, "common")) return clipName;
    const std::string_view name = clipName.empty() ? stateName : clipName;
    // A transformed role has no variants by sex or weapon: "standby" becomes "standby-common".
    // Clips with "repell" in their name are handled alike.
    if (isTransformed || Contains(clipName, "repell")) return room.assign(name).append("-common");
    return RoleClip(room, name, std::max(sex, 1), WeaponClass(horcrux ? horcrux : unarmedFashion));
}

// Without a horcrux, a request that names no clip gets the "idle" variant whatever the slot, and a
// named clip is taken as it is. With one, names are put together by sex and weapon, also for
// common dances, but other common clips keep their name.
std::string_view ClipOfDisplayRole(std::string& room, std::string_view stateName, std::string_view clipName,
                                   const SyncRoleData& role) {
    const int horcrux = role.horcruxes_id;
    const std::string_view weapon = WeaponClass(horcrux);
    if (horcrux == 0) {
        return clipName.empty() ? RoleClip(room, "idle", role.role_sex, weapon) : clipName;
    }
    if (Contains(clipName, "common") && !Contains(clipName, "dance")) return clipName;
    return RoleClip(room, clipName.empty() ? stateName : clipName, std::max(role.role_sex, 1), weapon);
}

}  // namespace

void AnimatorHelper::Describe(engine::TypeBuilder<AnimatorHelper>& type) {
    type.Fields<&AnimatorHelper::animationPaths>(engine::fieldAsset);
    type.Fields<&AnimatorHelper::animationFolderName, &AnimatorHelper::enableFootWwiseAudio>();
}

void AnimatorHelper::SetUp() {
    // Set at the start, so Created does nothing for a model that was set up earlier.
    if (std::exchange(isSetUp_, true)) return;
    animator = GetComponent<engine::Animator>();
    // The model's own setting, kept because an owner may change it; Despawned puts it back.
    hasFootAudio_ = enableFootWwiseAudio;
    for (const std::string& path : animationPaths) {
        // The first path of a name stays. The same path listed twice is harmless, but a different
        // one is reported and its clip can't be reached by name.
        const auto [known, isNew] = stateMap.try_emplace(std::string(engine::StemOf(path)), path);
        if (isNew || known->second == path) continue;
        LogMgr::WarningParam(LogMgr::Character, "{0} has two clips named {1}", Owner()->name, known->first);
    }
    // Comes after the index is filled, because it looks up "standby-common" there.
    OverrideRuntimeController();
}

void AnimatorHelper::Update() {
    if (!IsBePickFly) return;
    // With 0.5 s and frames of 0.2 s the timer goes to 0.3, 0.1 and -0.1, and the fourth Update
    // ends the knock-up.
    if (PickFlyTimer > 0) {
        PickFlyTimer -= engine::Time::Delta();
    } else {
        IsBePickFly = false;
    }
}

void AnimatorHelper::Destroyed() {
    for (auto& [name, loader] : std::exchange(clipAssetLoaders, {})) loader->Release();
    animatorOverrideController.reset();
}

// The next owner of the model has clips of its own, by sex and weapon, and steps in silence.
void AnimatorHelper::Despawned() {
    // Before SetUp, hasFootAudio_ is still false and would overwrite the model's own setting.
    if (!isSetUp_) return;
    // Makes the next request for a slot choose again. The old clips stay in the controller until
    // then, and their loaders stay for reuse.
    overrideMap.clear();
    IsBePickFly = false;
    enableFootWwiseAudio = hasFootAudio_;
}

// --- Clips

void AnimatorHelper::OverrideRuntimeController() {
    if (!animator || !animator->Controller()) {
        LogMgr::LogErrorFormat("animator's runtime controller is null");
        return;
    }
    // When the animator already runs the override controller, the base found earlier is used
    // again, so overrides don't pile up on each other.
    if (animator->Controller() != animatorOverrideController) ownController_ = animator->Controller();
    animatorOverrideController = std::make_shared<engine::AnimatorOverrideController>(ownController_);
    overrideMap.clear();
    // Not recorded in overrideMap, so the first request for "idle" still looks for the owner's
    // variant.
    if (auto clip = GetAnimationClip("standby-common")) animatorOverrideController->SetClip("idle", clip);
    animator->SetController(animatorOverrideController);
}

// Loads on first use and keeps the loader under the clip's name. Null for a name that isn't in the
// index; when no loader comes back nothing is kept, so the next request tries again.
std::shared_ptr<engine::AnimationClip> AnimatorHelper::GetAnimationClip(std::string_view name) {
    auto loader = clipAssetLoaders.find(std::string(name));
    if (loader == clipAssetLoaders.end()) {
        const auto path = stateMap.find(std::string(name));
        if (path == stateMap.end()) return nullptr;
        auto loaded = Corvel::AssetFileLoader::Load(path->second, {}, Corvel::LoaderMode::Sync);
        if (!loaded) return nullptr;
        loader = clipAssetLoaders.emplace(name, std::move(loaded)).first;
    }
    return loader->second->Asset<engine::AnimationClip>();
}

bool AnimatorHelper::HasAnimation(std::string_view name) const {
    return animatorOverrideController && animatorOverrideController->HasSlot(name);
}

bool AnimatorHelper::OverrideAnimation(std::string_view stateName, std::string_view clipName,
                                       bool willFallback) {
    if (!HasAnimation(stateName)) return false;
    // The proxies that tell whose model this is are looked for on the parent, or on the model
    // itself if it has none.
    const engine::SceneObject* holder = Owner()->Parent() ? Owner()->Parent() : Owner();
    // May be a view into clipName_, so it has to be used up before AnimationClass is asked again;
    // the record below takes a copy.
    const std::string_view clip = AnimationClass(stateName, clipName, holder->GetComponent<ActorProxy>(),
                                                 game::PlayerRole(), holder->GetComponent<DressActorProxy>());
    std::string& current = overrideMap[std::string(stateName)];
    if (!current.empty() && current == clip) return true;
    if (auto loaded = GetAnimationClip(clip)) {
        animatorOverrideController->SetClip(stateName, loaded);
        current = clip;
        return true;
    }
    // With willFallback the old record stays, matching the clip that is still in the slot.
    // Otherwise it is emptied, so LoadDefaultAnimation tries again next time.
    if (!willFallback) current.clear();
    return false;
}

bool AnimatorHelper::LoadDefaultAnimation(std::string_view stateName, std::string_view clipName) {
    const auto current = overrideMap.find(std::string(stateName));
    // Any recorded clip will do, even if clipName asks for a different one.
    if (current != overrideMap.end() && !current->second.empty()) return true;
    return OverrideAnimation(stateName, clipName, false);
}

void AnimatorHelper::UpdateOverrideMap(std::string_view key, std::string_view value) {
    // Changes the record alone, not the clip in the slot. An empty value makes
    // LoadDefaultAnimation load again, any other makes it leave the slot as it is.
    overrideMap[std::string(key)] = value;
}

// The first case that fits decides: another actor's Npc at the end of a hit, another player's
// role, a displayed role, then the main role on foot. What is left, such as the main role on a
// mount, plays the named clip or the one named like the slot.
std::string_view AnimatorHelper::AnimationClass(std::string_view stateName, std::string_view clipName,
                                                const ActorProxy* actorProxy, MainRole* mainRole,
                                                const DressActorProxy* dressProxy) {
    Actor* actor = actorProxy ? actorProxy->Actor() : nullptr;
    // Without a main role nobody counts as another, so the first two cases are skipped.
    const bool isOther = mainRole && actor && actorProxy->roleUid != mainRole->UID;
    if (isOther && animator && dynamic_cast<Npc*>(actor) && Contains(stateName, "hit-end")) {
        // A monster that was knocked up ends every hit in that time with the same fall.
        if (Contains(clipName, "repell")) IsBePickFly = true;
        if (!IsBePickFly) return clipName;
        // Each further hit in that time starts the 0.5 s anew.
        PickFlyTimer = PickFlyTime;
        return "repell";
    }
    if (auto* role = dynamic_cast<Role*>(actor); isOther && role) {
        // For a rider the plain slot name is used, without sex or weapon.
        if (clipName.empty() && role->HasMount()) return stateName;
        return ClipOfRole(clipName_, stateName, clipName, role->DetailData(), actor->TransformNpcId() != 0);
    }
    // Details that aren't a role's fall through to the cases below.
    if (const DressActor* shown = dressProxy ? dressProxy->Actor() : nullptr) {
        if (const auto* role = dynamic_cast<const SyncRoleData*>(shown->DetailData())) {
            return ClipOfDisplayRole(clipName_, stateName, clipName, *role);
        }
    }
    if (mainRole && actorProxy && actorProxy->roleUid == mainRole->UID && !mainRole->HasMount()) {
        return ClipOfRole(clipName_, stateName, clipName, mainRole->DetailData(),
                          mainRole->TransformNpcId() != 0);
    }
    return clipName.empty() ? stateName : clipName;
}

// Normal and skin types share a class: "ftBow" and "ftSkinBow" both give "etBow". Unknown and
// empty types give "etInvalid". The views point to constants and stay valid.
std::string_view AnimatorHelper::GetEquipTypeFunc(std::string_view type) {
    static constexpr std::pair<std::string_view, std::string_view> classes[] = {
        {"ftGun", "etGun"},         {"ftSkinGun", "etGun"},     {"ftTalon", "etTalon"},
        {"ftSkinTalon", "etTalon"}, {"ftSickle", "etSickle"},   {"ftSkinSickle", "etSickle"},
        {"ftSword", "etSword"},     {"ftSkinSword", "etSword"}, {"ftBow", "etBow"},
        {"ftSkinBow", "etBow"},     {"ftShield", "etShield"},   {"ftSkinShield", "etShield"},
    };
    for (const auto& [fashion, weapon] : classes) {
        if (fashion == type) return weapon;
    }
    return "etInvalid";
}

// --- Playing

namespace {

// Passes isLoaded through, so callers can report a missing clip and skip playing in one condition.
bool Played(bool isLoaded, std::string_view stateName) {
    if (!isLoaded) LogMgr::LogAlertFormat("动作 {0} 重载不成功，未能正确播放", stateName);
    return isLoaded;
}

}  // namespace

void AnimatorHelper::Play(std::string_view stateName) {
    if (animator && Played(LoadDefaultAnimation(stateName, ""), stateName)) animator->Play(stateName);
}

void AnimatorHelper::CrossFade(std::string_view stateName, float transitionDuration) {
    if (animator && Played(LoadDefaultAnimation(stateName, ""), stateName))
        animator->CrossFade(stateName, transitionDuration);
}

void AnimatorHelper::CrossFadeInFixedTime(std::string_view stateName, float transitionDuration) {
    if (animator && Played(LoadDefaultAnimation(stateName, ""), stateName)) {
        animator->CrossFadeInFixedTime(stateName, transitionDuration);
    }
}

void AnimatorHelper::OverrideAndPlay(std::string_view name,
                                     const std::shared_ptr<engine::AnimationClip>& clip) {
    if (!clip || !animator) return;
    // Only the clip's short name counts. AnimationClass may turn it into the owner's variant, and
    // the slot is played even if no clip was swapped in.
    OverrideAnimation(name, clip->ShortName(), false);
    animator->CrossFadeInFixedTime(name, 0.1f);
}

void AnimatorHelper::OverrideAndCrossFadePlay(std::string_view name,
                                              const std::shared_ptr<engine::AnimationClip>& clip,
                                              float fadeTime) {
    if (!clip || !animator) return;
    OverrideAnimation(name, clip->ShortName(), false);
    animator->CrossFade(name, fadeTime);
}

void AnimatorHelper::SetTrigger(std::string_view name) {
    if (animator) animator->SetTrigger(name);
}

void AnimatorHelper::ResetTrigger(std::string_view name) {
    if (animator) animator->ResetTrigger(name);
}

void AnimatorHelper::Pause() {
    if (!animator) return;
    // Resume has to come before the next Pause, which would otherwise store the 0 as the speed to
    // go back to.
    pausedSpeed = animator->speed;
    animator->speed = 0;
}

void AnimatorHelper::Resume() {
    if (animator) animator->speed = pausedSpeed;
}

void AnimatorHelper::OnSpawn() {
    IsBePickFly = false;
    if (animator) {
        if (!animator->IsEnabled())
            animator->SetController(animator->Controller());  // forgets how the last one fell
        animator->SetEnabled(true);
        // The last owner may have left the model paused.
        animator->speed = 1;
        animator->logWarnings = false;
    }
    // Also while the model isn't shown yet, else whoever gets it next goes on falling.
    Owner()->ForEachComponent<engine::RigidBody>([](engine::RigidBody* body) { body->SetKinematic(true); },
                                                 true);
}

void AnimatorHelper::OnRagdoll() {
    // Switched off first, so the animator doesn't pose the bodies that physics is about to move.
    if (animator) animator->SetEnabled(false);
    Owner()->ForEachComponent<engine::RigidBody>([](engine::RigidBody* body) { body->SetKinematic(false); });
}

// A step of the model's.
void AnimatorHelper::ClipCalled(const engine::ClipEvent& event) {
    // Events for other functions are ignored here.
    if (event.function == "PostFootWwiseEvent") PostFootWwiseEvent(event.text);
}

void AnimatorHelper::PostFootWwiseEvent(std::string_view eventName) {
    if (enableFootWwiseAudio) TarnGame::WwiseManager::Instance()->PostEvent(eventName, Owner());
}
