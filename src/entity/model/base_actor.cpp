/*
 * Turns requests made of an actor into calls on its components, which do the actual work.
 * OnResetImp has to run first: it attaches the components, and apart from AnimatorHelper the
 * methods here use those pointers without testing them. Animation requests go to the body's
 * animator and then to the weapon component, so that both stay in the same state. Animator states
 * report back through the On... callbacks, several of which ignore animators other than the
 * body's. OnAppearanceShow connects a loaded model and ClearAppearance releases it, while Update
 * advances the material effects and a pending delayed stop.
 */
#include "entity/model/base_actor.h"

#include "appearance/animation/animator_helper.h"
#include "appearance/animation/animator_helper_com.h"
#include "appearance/animation/animator_ik_com.h"
#include "appearance/animation/animator_state_com.h"
#include "appearance/assembly/appearance_xx_com.h"
#include "appearance/looks/appearance_modify_com.h"
#include "appearance/looks/looks_com.h"
#include "appearance/weapons/weapon_com.h"
#include "appearance/weapons/weapon_control.h"
#include "camera/camera_manager.h"
#include "combat/skills/aura_com.h"
#include "combat/skills/skill_strategy.h"
#include "combat/timeline/timeline_assets.h"
#include "core/log.h"
#include "data/tables/fashion.h"
#include "effects/parts/death_effect_config.h"
#include "engine/animation/animator.h"
#include "engine/base/time.h"
#include "engine/gfx/camera.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/world.h"
#include "entity/components/command_com.h"
#include "entity/components/effect_com.h"
#include "entity/components/wwise_sound_com.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "entity/proxies/treasure_proxy.h"
#include "world/game.h"

namespace {

constexpr int noBodyResetAura =
    165010001;  // while the main role has it, a new model goes on with its animation

// The pointer comes in by reference, so the new component lands in the member itself, and T is
// deduced from the member's type. A component that is already there is kept, so a repeated reset
// does not add a second one.
template <class T>
void AddIfMissing(Entity& entity, T*& com) {
    if (!com) com = entity.AddCom<T>();
}

}  // namespace

void BaseActor::OnResetImp() {
    Entity::OnResetImp();
    AddIfMissing(*this, commandCom);
    AddIfMissing(*this, animCom);
    AddIfMissing(*this, appXXCom);
    AddIfMissing(*this, looksCom);
    AddIfMissing(*this, wwiseCom);
    AddIfMissing(*this, animStateCom);
    AddIfMissing(*this, animIKCom);
    AddIfMissing(*this, appModCom);
    AddIfMissing(*this, effectCom);
    AddIfMissing(*this, weaponCom);
    // From here on the state left by an earlier use is wiped. A pending stop must go too, or
    // Update would still carry it out in the new use.
    skillStrategy = EntityManager::GetSkillStrategyActor();
    treasureProxies.clear();
    // Written straight to the field instead of through OnStop, so neither the animator nor the
    // weapons are told of a stop.
    moveSpeed = 0;
    cameraLookatOffset = {0, 1, 0};
    ResetStopDelay();
    std::fill(std::begin(lookAtConditions), std::end(lookAtConditions), false);
}

// Runs once per frame; the delayed stop started by OnStop(float) is finished here.
void BaseActor::Update() {
    appModCom->Update(this);
    appModCom->BatiUpdate(this);
    appModCom->ShakeInUpdate(this);
    if (!needStopDirty) return;
    // The timer is compared before it grows, so the stop comes in the update after the one that
    // reached the delay. With a delay of 0.1 and frames of 0.04 it goes 0.04, 0.08, 0.12, and the
    // fourth update calls OnStop.
    if (stopTimer < stopDelay) {
        stopTimer += engine::Time::Delta();
    } else {
        OnStop();
    }
}

// Inside the class this name means the method, which is why the other methods write
// ::AnimatorHelper for the type. Null is a normal answer, so callers have to test it.
AnimatorHelper* BaseActor::AnimatorHelper() const {
    return animCom ? animCom->Helper() : nullptr;
}

// --- Animation

void BaseActor::SetAnimatorTrigger(std::string_view name) {
    // A body without a helper is skipped, but the weapons still get the trigger.
    if (::AnimatorHelper* helper = AnimatorHelper()) helper->SetTrigger(name);
    weaponCom->SetAnimatorTrigger(name);
}

void BaseActor::ResetAnimatorTrigger(std::string_view name) {
    if (::AnimatorHelper* helper = AnimatorHelper()) helper->ResetTrigger(name);
    weaponCom->ResetAnimatorTrigger(name);
}

void BaseActor::CrossFade(std::string_view stateName, float transitionDuration) {
    if (::AnimatorHelper* helper = AnimatorHelper()) helper->CrossFade(stateName, transitionDuration);
    weaponCom->CrossFade(stateName, transitionDuration);
}

void BaseActor::SetAnimatorSpeed(float speed) {
    ::AnimatorHelper* helper = AnimatorHelper();
    // The helper can exist before it has an animator, so both are tested.
    if (helper && helper->Animator()) helper->Animator()->speed = speed;
    weaponCom->SetAnimatorSpeed(speed);
}

void BaseActor::SetAnimatorEndBegin(bool autoTransition) {
    animCom->ChangeEndBegin(autoTransition);
    weaponCom->ChangeEndBegin(autoTransition);
}

void BaseActor::OverrideAnimation(std::string_view animName, std::string_view clipName) {
    animCom->OverrideAnimation(animName, clipName);
    weaponCom->OverrideAnimation(animName, clipName);
}

void BaseActor::DoAction(std::string_view animName) {
    if (animName.empty()) return;
    // "show-end" is entered at once with no blend; other states fade in over the time set in the
    // environment.
    const float seconds = animName == "show-end" ? 0 : game::Env().AnimationCrossFadeFixedTime;
    animCom->CrossFadeInFixedTime(animName, seconds);
    weaponCom->CrossFadeInFixedTime(animName, seconds);
}

// Running cancels a delayed stop. After OnStop(0.3f), a call of OnRun within that time keeps the
// actor moving without a break in the animation.
void BaseActor::OnRun(float speed) {
    moveSpeed = speed;
    animCom->ChangeMoveSpeed(speed);
    weaponCom->OnRun(speed);
    ResetStopDelay();
}

void BaseActor::OnStop() {
    moveSpeed = 0;
    animCom->ChangeMoveSpeed(0);
    weaponCom->OnStop();
    // Clears needStopDirty, without which Update would call OnStop again every frame.
    ResetStopDelay();
}

void BaseActor::OnStop(float delay) {
    // A zero or negative delay stops at once. Otherwise speed and animation stay as they are until
    // the time is up, and a second call starts the wait anew with its own delay.
    if (delay <= 0) return OnStop();
    needStopDirty = true;
    stopDelay = delay;
    stopTimer = 0;
}

void BaseActor::ResetStopDelay() {
    needStopDirty = false;
    stopDelay = 0;
    stopTimer = 0;
}

bool BaseActor::IsMainAnimator(engine::Animator* animator) const {
    const ::AnimatorHelper* helper = AnimatorHelper();
    return helper && helper->Animator() == animator;
}

// The weapons hear of the new state before the state component does; leaving a state is told to
// the state component alone.
void BaseActor::OnStateChange(int stateHash) {
    weaponCom->OnStateChange(stateHash, this);
    animStateCom->OnStateEnter(stateHash);
}

void BaseActor::OnStateExit(int stateHash) {
    animStateCom->OnStateLeave(stateHash);
}

void BaseActor::OnIdle(engine::Animator* animator) {
    if (!IsMainAnimator(animator)) return;
    animCom->OnIdle(this);
    weaponCom->OnIdle(animator);
    // Idling fulfils the Action condition and OnIdleExit takes it back, so the head follows its
    // target only during idle, and only if Camera holds as well.
    ActivateLookAt(LookAtCondition::Action, true);
}

void BaseActor::OnIdleExit(engine::Animator* animator) {
    if (IsMainAnimator(animator)) ActivateLookAt(LookAtCondition::Action, false);
}

void BaseActor::OnStandBy(engine::Animator* animator) {
    if (!IsMainAnimator(animator)) return;
    animCom->OnStandBy(this);
    weaponCom->OnStandBy(animator);
}

void BaseActor::OnStun(engine::Animator* animator) {
    if (!IsMainAnimator(animator)) return;
    animCom->OnStun(this);
    weaponCom->OnStun(animator);
}

void BaseActor::OnFightState(engine::Animator* animator, bool value) {
    // A count rather than a flag, because fight states can overlap during a transition: entering a
    // second one gives 2, leaving the first gives 1, and the actor still counts as fighting.
    if (IsMainAnimator(animator)) animCom->fightingRefCount += value ? 1 : -1;
}

// --- Weapons

void BaseActor::ShowWeapon(std::string_view socket) {
    ShowWeapon(WeaponIdentity::guadian_R_hand, WeaponState::Default, socket);
}

void BaseActor::ShowWeapon(WeaponIdentity identity, WeaponState state, std::string_view socket) {
    weaponCom->Show(identity, state, socket);
}

void BaseActor::HideWeapon() {
    HideWeapon(WeaponIdentity::guadian_R_hand, WeaponState::Default);
}

void BaseActor::HideWeapon(WeaponIdentity identity, WeaponState state) {
    weaponCom->Hide(identity, state);
}

void BaseActor::FadeWeapon(WeaponIdentity identity, WeaponState state, float dura,
                           const std::shared_ptr<engine::Material>& targetMat, std::string_view matPropName,
                           const engine::Curve& animCurve) {
    weaponCom->Fade(identity, state, dura, targetMat, matPropName, animCurve);
}

// --- Where the head looks

void BaseActor::IKLookAt(engine::Transform* target) {
    animIKCom->SetTarget(target);
}

void BaseActor::IKLookAtMainCamera() {
    // Without a main camera the call does nothing, and the earlier target stays.
    if (engine::Camera* camera = engine::Camera::Main()) IKLookAt(camera->GetTransform());
}

void BaseActor::IKLookAtSpecificCamera(std::string_view cameraName) {
    if (engine::SceneObject* camera = engine::World::Get().FindObject(cameraName))
        IKLookAt(camera->GetTransform());
}

void BaseActor::ActivateLookAt(LookAtCondition condition, bool on) {
    const auto index = static_cast<size_t>(condition);
    // Count is the array's length, not a condition, so it is turned away here. A negative value
    // turns into a huge index and is refused as well.
    if (index >= std::size(lookAtConditions)) return;
    lookAtConditions[index] = on;
    // Evaluated anew on each call: Camera true and Action false gives Activate(false), and setting
    // Action then gives Activate(true).
    animIKCom->Activate(
        std::all_of(std::begin(lookAtConditions), std::end(lookAtConditions), std::identity()));
}

// --- Looks

void BaseActor::UpdateActorLayer() {
    appModCom->SwitchNormalMaterial(this);
}

void BaseActor::SetupMakeupLight(engine::Vec3 dir, engine::Color color) {
    appXXCom->SetupMakeupLight(dir, color);
}

void BaseActor::SwitchGhostShape(bool on, float cycle, float shapeLife,
                                 const std::shared_ptr<engine::Material>& material) {
    appModCom->SwitchGhostShape(on, cycle, shapeLife, material);
}

void BaseActor::SwitchOutline(bool on) {
    appModCom->SwitchOutline(this, on);
}

void BaseActor::TriggerShake(engine::Vec3 dir) {
    appModCom->TriggerShake(this, dir);
}

void BaseActor::UpdateFashionEffect(int fashion_id, bool show) {
    // Id 0 stands for no fashion and skips the table. A missing row or a row without an effect
    // ends the call quietly.
    const auto* row = fashion_id ? game::Row(&VoskStaticDataCenter::fashionTable, fashion_id) : nullptr;
    const SEffectItem* effect = row ? row->EffectItem.Get() : nullptr;
    if (!effect) return;
    show ? effectCom->AddEffect(effect) : effectCom->DeleteEffect(effect);
}

void BaseActor::ResetTreasurePosition() {
    for (const auto& treasure : treasureProxies) {
        if (treasure) treasure->ResetPosition();
    }
}

engine::Color BaseActor::GetSoulColor() {
    return game::Env().SoulEnemyColor;
}

void BaseActor::Mount(int) {
    LogMgr::LogWarning("actor mount not implement");
}

void BaseActor::OnAppearanceShow(engine::SceneObject* rootObject, bool) {
    if (rootObject) {
        // A model without weapon controls skips OnInit. The list is moved into the weapon
        // component and must not be used here afterwards.
        if (auto controls = rootObject->GetComponentsInChildren<WeaponControl>(true); !controls.empty()) {
            weaponCom->OnInit(std::move(controls), this);
        }
        const engine::SceneObject* parent = rootObject->Parent();
        const ActorProxy* body = parent ? parent->GetComponentInParent<ActorProxy>(true) : nullptr;
        const MainRole* player = game::PlayerRole();
        // The running animation is kept only for the main role's own body while it has the aura.
        // The proxy above the model tells whose body it is; if there is no parent, proxy or
        // player, the animation is reset.
        const bool keepsAnimation = player && body && dynamic_cast<Role*>(body->Actor()) &&
                                    player->UID == body->roleUid &&
                                    player->AuraCom()->HasAura(noBodyResetAura);
        if (!keepsAnimation) animCom->Reset(this);
    }
    // Done even without a root object, so the list follows what the appearance component holds
    // now.
    treasureProxies = appXXCom->GetTreasureProxies();
}

void BaseActor::ShowRealAppearance() {}

// Animation, head control and weapons let go of the model in either case. Only a forced clear also
// unloads the model's nodes and the sound bank, and it does so last.
void BaseActor::ClearAppearance(bool force) {
    animCom->Null();
    animIKCom->Null();
    weaponCom->UnloadAllWeapons();
    treasureProxies.clear();
    if (!force) return;
    appXXCom->UnloadAllNodes();
    UnLoadBank();
}

// --- Sound

void BaseActor::SetBankName(std::string_view configBankName) {
    // Keeps the part before the first semicolon: "a;b" gives "a". Without a semicolon find returns
    // npos and the whole name is taken.
    wwiseCom->SetBankName(configBankName.substr(0, configBankName.find(';')));
}

void BaseActor::LoadBank() {
    // Loads nothing itself: it gives the sound component the body's transform, and does nothing
    // while there is no body.
    if (::EntityProxy* body = EntityProxy()) wwiseCom->Transform = body->GetTransform();
}

void BaseActor::UnLoadBank() {
    wwiseCom->UnLoadBank();
}
