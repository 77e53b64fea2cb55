/*
 * Puts an override controller over the animator's own and fills its slots with clips on demand. A
 * clip is found by its file name in animationPaths, its loader is kept, and overrideMap records
 * which name went into which slot. Moves and fights are first written to the animator as
 * parameters; SyncDefaults then reads them back to pick the slot and its clip. A mount is another
 * AnimatorControl, found through mountSocket, and gets runs and stops passed on.
 */
#include "appearance/animation/animator_control.h"

#include "appearance/animation/animator_parameters.h"
#include "core/log.h"
#include "engine/animation/animator.h"
#include "engine/base/path_text.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/transform.h"
#include "resources/loaders/asset_file_loader.h"

namespace {

const int comboParameter = engine::AnimatorHash("Combo");

}  // namespace

void AnimatorControl::Describe(engine::TypeBuilder<AnimatorControl>& type) {
    type.Fields<&AnimatorControl::animationPaths>(engine::fieldAsset);
}

// The genre picks the row and the stage the column, so the table has to keep the order of both
// enums. Row 3 with column 1 gives "hit-loop". Values outside the table give an empty name; a
// negative one turns into a huge size_t and fails the same check.
std::string_view AnimatorControl::AnimationNameForGenre(ActionGenre genre, ActionStage stage) {
    static constexpr std::string_view names[][3] = {
        {"attack-begin", "attack-loop", "attack-end"},  // Attack
        {"attack-begin", "attack-loop", "attack-end"},  // Prepare
        {"attack-begin", "attack-loop", "attack-end"},  // Guide
        {"hit-begin", "hit-loop", "hit-end"},           // Hit
        {"hit-begin", "hit-loop", "hit-end"},           // HitBadly
        {"show-begin", "show-loop", "show-end"},        // Show
        {"pose1", "pose2", "pose2"},                    // Pose
    };
    const auto row = static_cast<size_t>(genre), column = static_cast<size_t>(stage);
    return row < std::size(names) && column < 3 ? names[row][column] : std::string_view();
}

// May be called repeatedly: it does nothing while the animator or its controller is missing, and
// nothing again once the override controller exists.
void AnimatorControl::OnInit() {
    if (!animator) animator = GetComponent<engine::Animator>();
    if (!animator || !animator->Controller() || animatorOverrideController) return;
    animatorOverrideController = std::make_shared<engine::AnimatorOverrideController>(animator->Controller());
    auto idle = GetAnimationClip("idle");
    const auto standby = GetAnimationClip("standby");
    // Records the name of the clip really used, so a later request for "idle" isn't taken as
    // already met while "standby" stands in for it.
    overrideMap["idle"] = idle ? "idle" : "standby";
    overrideMap["standby"] = "standby";
    animatorOverrideController->ApplyOverrides({{"idle", idle ? idle : standby}, {"standby", standby}});
    animator->SetController(animatorOverrideController);
    // The name is taken out first because Play calls OnInit again; that inner call returns early,
    // as the override controller is set by now.
    if (!initStateName.empty()) Play(std::exchange(initStateName, {}));
}

void AnimatorControl::Destroyed() {
    // Every loader kept in the map is released here, once; the map is empty before the first
    // release.
    for (auto& [name, loader] : std::exchange(clipAssetLoaders, {})) loader->Release();
}

// --- Clips

bool AnimatorControl::HasAnimation(std::string_view name) const {
    return animatorOverrideController && animatorOverrideController->HasSlot(name);
}

// The path whose file name without extension equals the name wins, the first one if several do.
// Loading is synchronous, so the clip is there on return. Null means no such path, no loader or no
// asset.
std::shared_ptr<engine::AnimationClip> AnimatorControl::GetAnimationClip(std::string_view stateName) {
    const std::string name(stateName);
    auto loader = clipAssetLoaders.find(name);
    if (loader == clipAssetLoaders.end()) {
        const auto path =
            std::find_if(animationPaths.begin(), animationPaths.end(),
                         [&](const std::string& each) { return engine::StemOf(each) == stateName; });
        if (path == animationPaths.end()) return nullptr;
        auto loaded = Corvel::AssetFileLoader::Load(*path, {}, Corvel::LoaderMode::Sync);
        if (!loaded) return nullptr;
        if (!loaded->Asset()) LogMgr::ErrorParam(LogMgr::Resource, "assetRef.Target is null:{0}", name);
        // Kept even when its asset is null, so the error above is logged once and later requests
        // don't load again.
        loader = clipAssetLoaders.emplace(name, std::move(loaded)).first;
    }
    return loader->second->Asset<engine::AnimationClip>();
}

std::shared_ptr<engine::AnimationClip> AnimatorControl::GetAnimationClipByName(
    std::string_view clipName) const {
    // Searches the clips that lie in slots now, not those that could be loaded from
    // animationPaths.
    if (!animatorOverrideController) return nullptr;
    for (size_t slot = 0; slot < animatorOverrideController->Base().Slots().size(); ++slot) {
        const auto& clip = animatorOverrideController->ClipIn(slot);
        if (clip && clip->ShortName() == clipName) return clip;
    }
    return nullptr;
}

// An empty clipName means the clip named like the slot: "run-01" with "" asks for "run-01". True
// means that the slot has the clip, also when it had it before.
bool AnimatorControl::OverrideAnimation(std::string_view stateName, std::string_view clipName) {
    if (!HasAnimation(stateName)) return false;
    if (clipName.empty()) clipName = stateName;
    std::string& current = overrideMap[std::string(stateName)];
    if (!current.empty() && current == clipName) return true;
    const auto clip = GetAnimationClip(clipName);
    // A failed load empties the record, so the next request tries again, while the controller
    // keeps the clip it had.
    current = clip ? clipName : std::string_view();
    return clip && animatorOverrideController->SetClip(stateName, clip);
}

void AnimatorControl::LoadDefaultAnimation(std::string_view stateName, std::string_view clipName) {
    // Fills a slot only when nothing is recorded for it, so a clip chosen earlier with
    // OverrideAnimation stays.
    if (overrideMap[std::string(stateName)].empty()) OverrideAnimation(stateName, clipName);
}

void AnimatorControl::SyncDefaults() {
    if (!animator) return;
    const bool isFighting = animator->GetBool(fightingParameter);
    const bool isMoving = animator->GetFloat(speedParameter) > 0;
    // Fighting at speed 3 gives "run-02", at speed 0 "standby"; out of a fight the same speeds
    // give "run-01" and "idle".
    const std::string_view slot =
        isFighting ? (isMoving ? "run-02" : "standby") : (isMoving ? "run-01" : "idle");
    // A rider stays in the same slot, but the slot gets a riding clip.
    if (HasMount()) {
        OverrideAnimation(slot, isMoving ? "ride-run" : "ride-idle");
    } else if (!OverrideAnimation(slot, "") && !isFighting) {
        OverrideAnimation(slot, isMoving ? "run-02" : "standby");
    }
}

// --- Playing

void AnimatorControl::Play(std::string_view stateName) {
    // The override controller has to exist before a clip can be put into a slot, and Play may come
    // before Created.
    OnInit();
    LoadDefaultAnimation(stateName, "");
    if (animator) animator->Play(stateName);
}

void AnimatorControl::CrossFade(std::string_view stateName, float transitionDuration) {
    LoadDefaultAnimation(stateName, "");
    if (animator) animator->CrossFade(stateName, transitionDuration);
}

void AnimatorControl::CrossFadeInFixedTime(std::string_view stateName, float transitionDuration) {
    LoadDefaultAnimation(stateName, "");
    if (animator) animator->CrossFadeInFixedTime(stateName, transitionDuration);
}

void AnimatorControl::OverrideAndPlay(std::string_view name,
                                      const std::shared_ptr<engine::AnimationClip>& clip) {
    if (!animatorOverrideController) return;
    animatorOverrideController->SetClip(name, clip);
    animator->CrossFadeInFixedTime(name, 0.1f);
}

void AnimatorControl::ChangeMoveSpeed(float speed) {
    if (animator && animator->Owner()->IsActiveInHierarchy()) animator->SetFloat(speedParameter, speed);
}

void AnimatorControl::OnRun(float speed) {
    // The speed goes first because SyncDefaults reads it from the animator. With speed 4 out of a
    // fight, the slot is "run-01" only once the 4 is set.
    ChangeMoveSpeed(speed);
    SetTrigger("Run");
    SyncDefaults();
    if (AnimatorControl* mount = MountControl()) mount->OnRun(speed);
}

void AnimatorControl::OnStop() {
    ChangeMoveSpeed(0);
    SyncDefaults();
    if (AnimatorControl* mount = MountControl()) mount->OnStop();
}

void AnimatorControl::ChangeFighting(bool fighting) {
    // An unchanged value returns here, so repeated calls don't choose clips again.
    if (!animator || animator->GetBool(fightingParameter) == fighting) return;
    animator->SetBool(fightingParameter, fighting);
    SyncDefaults();
}

void AnimatorControl::ChangeCombo(int combo) {
    if (animator) animator->SetInteger(comboParameter, combo);
}

void AnimatorControl::SetBool(std::string_view name, bool value) {
    if (animator) animator->SetBool(name, value);
}

void AnimatorControl::ChangeDie(bool die) {
    if (animator) animator->SetBool(dieParameter, die);
}

void AnimatorControl::SetTrigger(std::string_view triggerName) {
    LogMgr::WarningParam(LogMgr::Character, "animator set trigger: {0}", triggerName);
    if (animator) animator->SetTrigger(triggerName);
}

void AnimatorControl::OnDie(bool dirty) {
    LoadDefaultAnimation("dead", "");
    // The trigger leads through the animator's transitions and gets "death" loaded as well;
    // otherwise the model jumps straight to "dead".
    if (dirty) {
        LoadDefaultAnimation("death", "");
        SetTrigger("MakeDie");
    } else if (animator) {
        animator->Play("dead");
    }
    ChangeDie(true);
}

void AnimatorControl::OnRelive() {
    Play("standby");
    ChangeDie(false);
}

engine::AnimatorStateInfo AnimatorControl::GetCurrentAnimatorStateInfo(int layerIndex) const {
    return animator ? animator->CurrentState(layerIndex) : engine::AnimatorStateInfo();
}

// --- On a mount

AnimatorControl* AnimatorControl::MountControl() const {
    // Looked up from the socket upwards at each call, so the mount's control isn't stored.
    return mountSocket ? mountSocket->Owner()->GetComponentInParent<AnimatorControl>(true) : nullptr;
}

engine::SceneObject* AnimatorControl::GetMountObject() const {
    const AnimatorControl* mount = MountControl();
    return mount ? mount->Owner() : nullptr;
}

// The clips changed under a running motion, which goes on where it was.
void AnimatorControl::ChooseAgain() {
    if (!animator) return;
    // Taken before the clips change. A motion that was 0.5 through its state goes on at 0.5 of the
    // new clip, even if the lengths differ.
    const engine::AnimatorStateInfo state = animator->CurrentState(0);
    SyncDefaults();
    animator->Step(0);
    animator->Play(state.nameHash, 0, state.normalizedTime);
}

void AnimatorControl::Mount(engine::Transform* mount) {
    if (mountSocket == mount) return;
    const AnimatorControl* carrier =
        mount ? mount->Owner()->GetComponentInParent<AnimatorControl>(true) : nullptr;
    // Follows the mounts upwards and refuses a ring. If A sits on B, then B mounting A goes from A
    // to B, which is itself. In a ring OnRun and OnStop would call each other without end.
    for (; carrier; carrier = carrier->MountControl()) {
        if (carrier != this) continue;
        return LogMgr::ErrorParam(LogMgr::Character, "{0} can't sit on {1}, which it carries itself",
                                  Owner()->name, mount->Owner()->name);
    }
    mountSocket = mount;
    ChooseAgain();
    if (AnimatorControl* control = MountControl(); control && animator) {
        // The mount starts with the speed that its rider has already.
        control->OnRun(animator->GetFloat(speedParameter));
    }
}

void AnimatorControl::Unmount() {
    if (!mountSocket) return;
    // Cleared before ChooseAgain, because SyncDefaults picks riding clips as long as there is a
    // socket.
    mountSocket = nullptr;
    // LateUpdate moved the model to the socket; this puts it back at its parent's origin.
    GetTransform()->SetLocalPosition(engine::Vec3(0));
    ChooseAgain();
}

void AnimatorControl::LateUpdate() {
    // Only the position follows the socket; the rotation isn't touched here.
    if (mountSocket) GetTransform()->SetPosition(mountSocket->Position());
}
