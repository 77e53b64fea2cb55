/*
 * Turns a data record into a visible, animated model for each kind of display actor. The record
 * comes first, through SetDetailData; ShowAppearance then stores place and layer and calls the
 * kind's ShowRealAppearance, which hands the record to looksCom and does nothing without one.
 * Loaded parts come back through OnAppearanceNodeLoaded, which hooks up animation, and
 * OnAppearanceShow, which sets the layer and runs the script's callback. Roles can also change
 * their record in place and then decide how much has to be built again.
 */
#include "appearance/dress/dress_actor.h"

#include "appearance/animation/animator_helper.h"
#include "appearance/animation/animator_helper_com.h"
#include "appearance/animation/animator_ik_com.h"
#include "appearance/assembly/appearance_xx_com.h"
#include "appearance/dress/dress_actor_proxy.h"
#include "appearance/dress/dress_skill_command.h"
#include "appearance/looks/appearance_modify_com.h"
#include "appearance/looks/looks_com.h"
#include "combat/timeline/skill_timeline_request.h"
#include "core/log.h"
#include "effects/lighting/light_manager.h"
#include "entity/components/command_com.h"
#include "world/game.h"

// Brings the fields of this class back to their defaults after the base has done its own. A new
// field needs a line here, or a reused actor carries over the value of its last user. Subclasses
// call this first and then reset what they add.
void DressActor::OnResetImp() {
    BaseActor::OnResetImp();
    hasSoulEyeShow = false;
    customAdditionalLoadedCallback = {};
    detailData.reset();
    layer = 0;
    transform_ = nullptr;
    proxy_ = nullptr;
    SPEmpty = true;
    NeedSyncLayer = false;
    showAttachments = true;
}

// The copy is made before the old record is let go, so the actor's own record may be passed in.
// LoadConfig is virtual and has to come after the assignment, because DressRole reads the new
// record there.
void DressActor::SetDetailData(const SyncEntityData& data) {
    detailData = data.Copy();
    LoadConfig();
}

void DressActor::SetProxy(::EntityProxy* value) {
    proxy_ = value;
    // The cast fails for null and for other kinds of proxy; then just this side of the link
    // changes, and a former proxy isn't told.
    if (auto* body = dynamic_cast<DressActorProxy*>(value)) body->SetActor(this);
}

// --- Showing

void DressActor::ShowAppearance(engine::Transform* trans, int newLayer) {
    // Layer and transform are stored before the model is asked for: it may be there at once, and
    // OnAppearanceShow reads the layer.
    layer = newLayer;
    transform_ = trans;
    ShowRealAppearance();
    if (game::IsPlaying()) LightManager::Instance()->ApplyMakeupLightForDressProxy(this, layer);
}

// Keeps the transform and layer of the last ShowAppearance, and doesn't apply the makeup light for
// the proxy again as that does.
void DressActor::ReloadAppearance(const SyncRoleData& syncRoleData) {
    SetDetailData(syncRoleData);
    ShowRealAppearance();
}

void DressActor::OnAppearanceNodeLoaded(engine::SceneObject* object, AppearanceIdentity identity) {
    if (!object) return;
    if (auto* helper = object->GetComponent<::AnimatorHelper>())
        animCom->OnInit(helper, identity, AppearanceIdentity::None);
    // Runs even if the part has no AnimatorHelper; only a missing object stops it.
    animIKCom->OnInit(object, identity);
}

// needInit goes to the callback alone, while the base is given false whatever came in. The object
// may be null here, so the callback has to cope with that.
void DressActor::OnAppearanceShow(engine::SceneObject* object, bool needInit) {
    if (object) object->SetLayer(layer, true);
    BaseActor::OnAppearanceShow(object, false);
    // Called through a local copy, so that the callback may replace or clear
    // customAdditionalLoadedCallback without destroying the function that is running.
    if (const auto call = customAdditionalLoadedCallback) call(object, needInit);
    appXXCom->ApplyMakeupLight();
    animCom->TryRecoverBackupAnimations();
}

void DressActor::Update() {
    commandCom->UpdateCommand(this);
    BaseActor::Update();
}

void DressActor::SwitchDissolveMaterial() {
    appModCom->SwitchDissolveMaterial(this);
}

void DressActor::TriggerDissolve(bool on) {
    appModCom->TriggerDissolve(this, on);
}

void DressActor::TriggerDissolve(bool on, int dissolveSettingIndex) {
    appModCom->TriggerDissolve(this, on, dissolveSettingIndex);
}

// Without the material in the environment the model keeps what it has; the false tells the caller
// so.
bool DressActor::SwitchSoulMaterial() {
    if (!game::Env().MountSoulMaterial) {
        LogMgr::ErrorParam(LogMgr::Character, "没有随从坐骑透明材质球，替换失败！！！");
        return false;
    }
    appModCom->SwitchPetMountSoulMaterial(this);
    return true;
}

// --- Acting

void DressActor::PushSkillRequest(BaseSkillRequest* request) {
    // Other kinds of request, and null, are dropped without a message, as display actors act out
    // timelines only.
    auto* timeline = dynamic_cast<SkillTimelineRequest*>(request);
    if (!timeline) return;
    auto* command = SelfRecycleObjectPool<DressSkillCommand>::Instance()->SpawnObject();
    // Has to precede OnConstruct, so that the command has its request by then.
    command->data = timeline;
    command->OnConstruct();
    commandCom->PushCommand(command);
}

void DressActor::ForceStopCurrentCommand() {
    commandCom->StopCurrentCommand(this, true);
}

void DressActor::ForceStopAllCommands() {
    commandCom->StopAllCommands(this, true);
}

void DressActor::ChangePose(int value) {
    animCom->ChangePose(value != 0);
}

void DressActor::OnEnterPoseState() {
    animCom->OnEnterPoseState();
}

void DressActor::OnLeavePoseState() {
    animCom->OnLeavePoseState();
}

// More than a question: for the main animator it starts the override and returns whether that
// worked. For other animators the && stops before anything is changed.
bool DressActor::PlaysIdleShow(engine::Animator* animator) {
    return IsMainAnimator(animator) && AnimatorHelper()->OverrideAnimation("idleshow", "", false);
}

// --- Roles

SyncRoleData DressRole::Record(int shape, int job, int sex, int face, int hair, int clothes) {
    // Ids that aren't parameters, such as wings or mount, keep the record's defaults; the caller
    // adds them afterwards.
    SyncRoleData role;
    role.role_shape = shape;
    role.role_class = job;
    role.role_sex = sex;
    role.role_face = face;
    role.role_hair = hair;
    role.clothes_id = clothes;
    return role;
}

void DressRole::OnResetImp() {
    DressActor::OnResetImp();
    needCheckIdleShow = false;
    UseFHD = false;
    loadedFashionEffectId = 0;
}

void DressRole::LoadConfig() {
    animCom->OnInitRoleData(DataAs<SyncRoleData>());
}

void DressRole::ShowRealAppearance() {
    if (const auto* role = DataAs<SyncRoleData>()) {
        looksCom->TransformLookToRole(*role, UseFHD, true, showAttachments, false);
    }
}

void DressRole::OnAppearanceShow(engine::SceneObject* object, bool needInit) {
    DressActor::OnAppearanceShow(object, needInit);
    // Comes after the base because the effect belongs on a finished model. This is where an effect
    // changed by UpdateFashion along with the clothes is caught up.
    UpdateFashionEffect();
}

bool DressRole::CheckIdleShow(engine::Animator* animator) {
    return needCheckIdleShow && PlaysIdleShow(animator);
}

// Works on the record passed in, not on the actor's own, but with the actor's flags. Set UseFHD
// and showAttachments first, or the list won't match what ShowRealAppearance asks for.
std::vector<std::string> DressRole::ReportPreloadAssets(const SyncEntityData* data) {
    const auto* role = dynamic_cast<const SyncRoleData*>(data);
    return role ? looksCom->ReportPreloadAssets(*role, UseFHD, true, showAttachments)
                : std::vector<std::string>();
}

bool DressRole::HasMount() {
    const auto* role = DataAs<SyncRoleData>();
    return role && role->mount_monster_id != 0;
}

// Writes into the record directly, so it has to run LoadConfig itself. A rideId of 0 takes the
// mount away, as HasMount counts any other number as one.
void DressRole::Ride(int rideId) {
    auto* role = DataAs<SyncRoleData>();
    if (!role) return;
    role->mount_monster_id = rideId;
    LoadConfig();
    ShowAppearance(Transform(), layer);
}

void DressRole::UpdateFashion(int clothes_id, int wings_id, int effect_id, int horcruxes_id, int halo_id,
                              int inscriptions_id) {
    auto* role = DataAs<SyncRoleData>();
    if (!role) return;
    // Leaves out effect_id on purpose: a new effect alone needs no new model. With clothes 10 and
    // effect 3 in the record, a call with 10 and 4 only swaps the effect; one with 11 and 4
    // rebuilds the model. The tuple holds copies, so before keeps the old ids while the record is
    // overwritten.
    const auto looks = [&] {
        return std::tuple(role->clothes_id, role->wings_id, role->horcruxes_id, role->halo_id,
                          role->inscriptions_id);
    };
    const auto before = looks();
    role->clothes_id = clothes_id;
    role->wings_id = wings_id;
    role->effect_id = effect_id;
    role->horcruxes_id = horcruxes_id;
    role->halo_id = halo_id;
    role->inscriptions_id = inscriptions_id;
    if (looks() != before) {
        LoadConfig();
        ShowRealAppearance();  // the effect follows when it has loaded
    } else {
        UpdateFashionEffect();
    }
    // Runs after either branch, on each call with a horcrux and not just when it changed.
    if (horcruxes_id > 0) animCom->OverrideAction("attack-begin", "standby", true);
}

// loadedFashionEffectId is the effect switched on last, so a repeated call does nothing. Going
// from 3 to 4 switches 3 off, then 4 on. Without a role record the target is 0, which takes the
// old effect away.
void DressRole::UpdateFashionEffect() {
    const auto* role = DataAs<SyncRoleData>();
    const int effect = role ? role->effect_id : 0;
    if (loadedFashionEffectId == effect) return;
    BaseActor::UpdateFashionEffect(loadedFashionEffectId, false);
    loadedFashionEffectId = effect;
    BaseActor::UpdateFashionEffect(effect, true);
}

// --- Others

void DressNpc::OnResetImp() {
    DressActor::OnResetImp();
    useFHD = true;
    currentFashionId.clear();
}

void DressNpc::ShowRealAppearance() {
    if (DetailData()) looksCom->TransformLookToNpc(TemplateId(), useFHD, showAttachments, currentFashionId);
}

void DressPet::OnResetImp() {
    DressActor::OnResetImp();
    lucencyState = false;
}

void DressPet::ShowRealAppearance() {
    if (const auto* pet = DataAs<SyncPetData>()) {
        looksCom->TransformLookToPet(pet->pet_template_id, true, showAttachments, pet->fashion_id);
    }
}

void DressPet::UpdateDressPetSoulShow() {
    if (lucencyState) SwitchSoulMaterial();
}

void DressMount::OnResetImp() {
    DressActor::OnResetImp();
    MountSoulState = true;
}

void DressMount::ShowRealAppearance() {
    if (DetailData()) looksCom->TransformLookToMount(TemplateId(), true);
}

// The object only shows that there is a model; the switch works on the whole actor, not on this
// object.
void DressMount::UpdateMountSoulStateShow(engine::SceneObject* object) {
    if (MountSoulState && object) SwitchSoulMaterial();
}

void DressThing::OnAppearanceNodeLoaded(engine::SceneObject* object, AppearanceIdentity identity) {
    if (!object) return;
    // Passes the part's own identity as the third argument, where DressActor passes None; that
    // makes its animator the main one.
    if (auto* helper = object->GetComponent<::AnimatorHelper>()) animCom->OnInit(helper, identity, identity);
}

void DressTreasure::OnAppearanceNodeLoaded(engine::SceneObject* object, AppearanceIdentity identity) {
    // Needed although DressThing checks too: its early return comes back here, and the IK setup
    // would get a null object.
    if (!object) return;
    DressThing::OnAppearanceNodeLoaded(object, identity);
    animIKCom->OnInit(object, identity);
}

void DressTreasure::ShowRealAppearance() {
    if (DetailData()) looksCom->TransformLookToTreasure(TemplateId(), true);
}

void DressArtifact::ShowRealAppearance() {
    if (const auto* artifact = DataAs<SyncArtifactData>()) {
        // The level goes in beside the template id, so TemplateId alone wouldn't do and the record
        // must really be an artifact's.
        looksCom->TransformLookToArtifact(artifact->artifact_template_id, artifact->artifact_lv, true);
    }
}

void DressWings::ShowRealAppearance() {
    if (const auto* wings = DataAs<SyncWingsData>()) looksCom->TransformLookToWings(*wings, true);
}

void DressShenqi::ShowRealAppearance() {
    if (const auto* shenqi = DataAs<SyncShenqiData>()) looksCom->TransformLooksToShenqi(*shenqi, true);
}
