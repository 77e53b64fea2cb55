/*
 * Turns timed items into calls on the request that plays the track, and standalone items into
 * direct calls on the sound, the camera or the target. The Trigger methods are const and store
 * nothing, because items are shared by all casts; what varies comes from the request or the skill
 * and spell contexts. Some items hold back unless the current hit does damage or the player is
 * involved. Undoes pairs an item with an earlier one whose lasting change it reverses, and Parts
 * tells the asset reports what an item leads to.
 */
#include "combat/timeline/timeline_items.h"

#include "audio/wwise_manager.h"
#include "camera/camera_manager.h"
#include "combat/timeline/base_skill_request.h"
#include "engine/gfx/material.h"
#include "engine/scene/scene_object.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "world/game.h"

namespace {

bool HasDamage(const BaseSkillRequest& request) {
    // A request without a skill context counts as one that does no damage.
    return request.SkillContex() && request.SkillContex()->CurrentHitDamage();
}

bool IsPlayer(uint32_t uid) {
    const Actor* controlled = game::Controlled();
    // While nothing is controlled, no uid is the player's.
    return controlled && controlled->UID == uid;
}

bool IsOfPlayer(const BaseSkillRequest& request) {
    // Asks who sponsors the skill, not which actor the request plays on, so what the player's
    // skill plays on a target counts too.
    return request.SkillContex() && IsPlayer(request.SkillContex()->SponsorId());
}

}  // namespace

void SOnHitEvent::Describe(engine::TypeBuilder<SOnHitEvent>& type) {
    // fireTime is missing because STimelineItem describes it; only an item's own fields are listed
    // in these methods.
    type.Fields<&SOnHitEvent::onHit, &SOnHitEvent::percent, &SOnHitEvent::deadForce, &SOnHitEvent::speed>();
}
void SOnHitEvent::Trigger(BaseSkillRequest* request) const {
    request->DoHit(this);
    // The same setter that SSetPlaybackSpeedEvent uses. It is called for every hit without a test,
    // so a hit's speed has to be filled in even where the hit should not alter the tempo.
    request->SetPlaybackSpeed(speed);
}
std::vector<std::shared_ptr<engine::Asset>> SOnHitEvent::Parts(bool) const {
    // The same for both reports, since what a hit sets off has to be preloaded as well.
    return onHit;
}

void SSetPlaybackSpeedEvent::Describe(engine::TypeBuilder<SSetPlaybackSpeedEvent>& type) {
    type.Fields<&SSetPlaybackSpeedEvent::speed>();
}
void SSetPlaybackSpeedEvent::Trigger(BaseSkillRequest* request) const {
    request->SetPlaybackSpeed(speed);
}

void SPlayActionEvent::Describe(engine::TypeBuilder<SPlayActionEvent>& type) {
    type.Fields<&SPlayActionEvent::actionStage, &SPlayActionEvent::actionName>();
}
void SPlayActionEvent::Trigger(BaseSkillRequest* request) const {
    request->DoActionX(actionStage, actionName);
}

void SPlayEffectEvent::Describe(engine::TypeBuilder<SPlayEffectEvent>& type) {
    type.Fields<&SPlayEffectEvent::effectItem, &SPlayEffectEvent::hasDamage>();
}
// Some effects are only for players of one sex.
void SPlayEffectEvent::Trigger(BaseSkillRequest* request) const {
    // An item may stand without an effect and then does nothing.
    if (!effectItem) return;
    if (effectItem->isneedsex) {
        const MainRole* player = game::PlayerRole();
        // The sex compared is that of the player's own role, whoever casts the skill: with iswoman
        // 1, the effect appears only if the player's role_sex is 1. While the role or its detail
        // data is not there, such an effect is left out.
        if (!player || !player->DetailData() || player->DetailData()->role_sex != effectItem->iswoman) return;
    }
    request->DoEffect(effectItem.get(), hasDamage);
}
std::vector<std::shared_ptr<engine::Asset>> SPlayEffectEvent::Parts(bool) const {
    // Without an effect this is a list with one null in it, which ReportAll skips.
    return {effectItem};
}

void SOnFreezeEvent::Describe(engine::TypeBuilder<SOnFreezeEvent>& type) {
    type.Fields<&SOnFreezeEvent::freezeTime, &SOnFreezeEvent::ignoreHit>();
}
void SOnFreezeEvent::Trigger(BaseSkillRequest* request) const {
    // A swing that does no damage does not freeze, unless ignoreHit lifts that condition.
    if (ignoreHit || HasDamage(*request)) request->DoFreeze(freezeTime);
}

void SOnVibratePlusEvent::Describe(engine::TypeBuilder<SOnVibratePlusEvent>& type) {
    type.Fields<&SOnVibratePlusEvent::shakeTime, &SOnVibratePlusEvent::shakeDirection,
                &SOnVibratePlusEvent::shakeSpeedCurve, &SOnVibratePlusEvent::shakeMaxOffsetCurve,
                &SOnVibratePlusEvent::ignoreHit>();
}
void SOnVibratePlusEvent::Trigger(BaseSkillRequest* request) const {
    if (!ignoreHit && !HasDamage(*request)) return;
    request->DoVibrate(shakeTime, shakeDirection, shakeSpeedCurve, shakeMaxOffsetCurve);
}

void SOnStiffnessEvent::Describe(engine::TypeBuilder<SOnStiffnessEvent>& type) {
    type.Fields<&SOnStiffnessEvent::flag>();
}
void SOnStiffnessEvent::Trigger(BaseSkillRequest* request) const {
    request->DoStiffness(flag);
}

void SOnShiftEvent::Describe(engine::TypeBuilder<SOnShiftEvent>& type) {
    type.Fields<&SOnShiftEvent::shift, &SOnShiftEvent::duration>();
}
void SOnShiftEvent::Trigger(BaseSkillRequest* request) const {
    request->DoShift(shift, duration);
}

void SOnDashEvent::Trigger(BaseSkillRequest* request) const {
    request->DoDash();
}

void SJumpToNextTargetEvent::Describe(engine::TypeBuilder<SJumpToNextTargetEvent>& type) {
    type.Fields<&SJumpToNextTargetEvent::speed>();
}
void SJumpToNextTargetEvent::Trigger(BaseSkillRequest* request) const {
    request->JumpToNextTarget(speed);
}

void SJumpBackEvent::Trigger(BaseSkillRequest* request) const {
    request->JumpBack();
}

void SMoveCameraEvent::Describe(engine::TypeBuilder<SMoveCameraEvent>& type) {
    type.Fields<&SMoveCameraEvent::speed, &SMoveCameraEvent::offset>();
}
void SMoveCameraEvent::Trigger(BaseSkillRequest* request) const {
    // Both parameters are floats and Describe lists them the other way round, so a swap here would
    // compile unnoticed.
    request->DoCameraMove(offset, speed);
}

void SOnMotionBlurEvent::Describe(engine::TypeBuilder<SOnMotionBlurEvent>& type) {
    type.Fields<&SOnMotionBlurEvent::flag>();
}
void SOnMotionBlurEvent::Trigger(BaseSkillRequest* request) const {
    request->DoMotionBlur(flag);
}

void SOnAfterImageEvent::Trigger(BaseSkillRequest* request) const {
    request->DoAfterImage();
}

void SOnGhostEvent::Describe(engine::TypeBuilder<SOnGhostEvent>& type) {
    type.Fields<&SOnGhostEvent::flag, &SOnGhostEvent::cycle, &SOnGhostEvent::shapeLife,
                &SOnGhostEvent::material>();
}
void SOnGhostEvent::Trigger(BaseSkillRequest* request) const {
    request->DoGhost(flag, cycle, shapeLife, material);
}

void SOnHideEvent::Describe(engine::TypeBuilder<SOnHideEvent>& type) {
    type.Fields<&SOnHideEvent::isHide>();
}
void SOnHideEvent::Trigger(BaseSkillRequest* request) const {
    request->DoHide(isHide);
}
bool SOnHideEvent::Undoes(const STimelineItem& earlier) const {
    const auto* hides = dynamic_cast<const SOnHideEvent*>(&earlier);
    // Works one way only: showing takes back hiding, but hiding never takes back showing. With a
    // hide at 0.2 and a show at 0.9, a timeline cut at 0.5 still gets its show, and the actor does
    // not stay hidden.
    return hides && hides->isHide && !isHide;
}

void SOnHideFlyEvent::Describe(engine::TypeBuilder<SOnHideFlyEvent>& type) {
    type.Fields<&SOnHideFlyEvent::socket, &SOnHideFlyEvent::isHide>();
}
void SOnHideFlyEvent::Trigger(BaseSkillRequest* request) const {
    request->DoFlyHide(isHide, socket);
}
bool SOnHideFlyEvent::Undoes(const STimelineItem& earlier) const {
    const auto* change = dynamic_cast<const SOnHideFlyEvent*>(&earlier);
    // Works both ways, unlike SOnHideEvent: a show takes back a hide and a hide takes back a show.
    // The sockets must match, or an item for one socket would pass for the undoing of a change at
    // another.
    return change && change->socket == socket && change->isHide != isHide;
}

void SOnWeaponEvent::Describe(engine::TypeBuilder<SOnWeaponEvent>& type) {
    type.Fields<&SOnWeaponEvent::weaponIdentity, &SOnWeaponEvent::weaponState, &SOnWeaponEvent::socket,
                &SOnWeaponEvent::show>();
}
void SOnWeaponEvent::Trigger(BaseSkillRequest* request) const {
    request->DoWeapon(weaponIdentity, weaponState, socket, show);
}
bool SOnWeaponEvent::Undoes(const STimelineItem& earlier) const {
    // Generic so that it serves both the show and the fade items. A failed cast arrives as null
    // and counts as a different weapon. The socket is not compared, so a weapon shown at one
    // socket can be taken back by an item that names another.
    const auto isSame = [this](const auto* item) {
        return item && item->weaponIdentity == weaponIdentity && item->weaponState == weaponState;
    };
    const auto* change = dynamic_cast<const SOnWeaponEvent*>(&earlier);
    // For the same weapon the opposite flag decides: show after hide and hide after show both
    // undo, while show after show does not.
    if (isSame(change)) return change->show != show;
    // Reached when the earlier item is no SOnWeaponEvent for this weapon. A fade is taken back
    // only by showing the weapon again, so a hide after a fade gives false.
    return show && isSame(dynamic_cast<const SOnWeaponFadeEvent*>(&earlier));
}

void SOnWeaponFadeEvent::Describe(engine::TypeBuilder<SOnWeaponFadeEvent>& type) {
    type.Fields<&SOnWeaponFadeEvent::weaponIdentity, &SOnWeaponFadeEvent::weaponState,
                &SOnWeaponFadeEvent::socket, &SOnWeaponFadeEvent::duration,
                &SOnWeaponFadeEvent::targetMaterial, &SOnWeaponFadeEvent::materialPropertyName,
                &SOnWeaponFadeEvent::animationCurve>();
}
void SOnWeaponFadeEvent::Trigger(BaseSkillRequest* request) const {
    request->DoWeaponFade(weaponIdentity, weaponState, socket, duration, targetMaterial, materialPropertyName,
                          animationCurve);
}
bool SOnWeaponFadeEvent::Undoes(const STimelineItem& earlier) const {
    const auto* shown = dynamic_cast<const SOnWeaponEvent*>(&earlier);
    // Counts the fade as the end of a show: if a weapon is shown at 0.1 and fades at 0.8, a cut at
    // 0.5 still brings the fade, and the weapon does not stay out. A fade after a hide undoes
    // nothing.
    return shown && shown->show && shown->weaponIdentity == weaponIdentity &&
           shown->weaponState == weaponState;
}

void SPlayWwiseAudioEvent::Describe(engine::TypeBuilder<SPlayWwiseAudioEvent>& type) {
    type.Fields<&SPlayWwiseAudioEvent::eventName, &SPlayWwiseAudioEvent::role_sex,
                &SPlayWwiseAudioEvent::role_class, &SPlayWwiseAudioEvent::bankName,
                &SPlayWwiseAudioEvent::sex>();
}
void SPlayWwiseAudioEvent::Trigger(BaseSkillRequest* request) const {
    request->DoSound(eventName);
}

void SChangeMainLight::Describe(engine::TypeBuilder<SChangeMainLight>& type) {
    type.Fields<&SChangeMainLight::backToNormal, &SChangeMainLight::Duration, &SChangeMainLight::DestVal,
                &SChangeMainLight::desLuminance, &SChangeMainLight::OnlyIn1rd>();
}
void SChangeMainLight::Trigger(BaseSkillRequest* request) const {
    // With OnlyIn1rd set, skills that others sponsor leave the light alone. Without it, any
    // caster's skill changes it.
    if (OnlyIn1rd && !IsOfPlayer(*request)) return;
    request->DoChangeMainLight(backToNormal, Duration, DestVal, desLuminance, {});
}

void SOnPostProcessEvent::Describe(engine::TypeBuilder<SOnPostProcessEvent>& type) {
    type.Fields<&SOnPostProcessEvent::ppType, &SOnPostProcessEvent::OnFlg>();
}
void SOnPostProcessEvent::Trigger(BaseSkillRequest* request) const {
    // Goes straight to the camera manager and not through the request, so the sponsor is tested
    // here; otherwise the skills of others would put drops on the player's view. With OnFlg false
    // nothing is called.
    if (OnFlg && ppType == PPType::WaterDrop && IsOfPlayer(*request))
        CameraManager::Instance()->ShowWaterDrop();
}

void SOnFireEvent::Describe(engine::TypeBuilder<SOnFireEvent>& type) {
    type.Fields<&SOnFireEvent::onFire>();
}
std::vector<std::shared_ptr<engine::Asset>> SOnFireEvent::Parts(bool all) const {
    // Named in the full asset report but not among the preloads, so these assets are listed
    // without being loaded ahead.
    return all ? onFire : std::vector<std::shared_ptr<engine::Asset>>();
}

void SOnVibrateEvent::Describe(engine::TypeBuilder<SOnVibrateEvent>& type) {
    type.Fields<&SOnVibrateEvent::speed, &SOnVibrateEvent::dir, &SOnVibrateEvent::stiffness,
                &SOnVibrateEvent::damping, &SOnVibrateEvent::ignoreHit>();
}

void SPlayAudioEvent::Describe(engine::TypeBuilder<SPlayAudioEvent>& type) {
    type.Fields<&SPlayAudioEvent::audioId>();
}

// --- Triggered at once

// A projectile carries its own.
static const DamageInfo* DamageOfHit(const SkillXContext& skillCtx, const SpellContext* spellCtx) {
    // Without a spell, or with one whose hasDamage is off, the skill's current hit decides. The
    // result may be null, which the callers take as a hit without damage.
    return spellCtx && spellCtx->hasDamage ? spellCtx->DamageInfo() : skillCtx.CurrentHitDamage();
}

void SAudioItem::Describe(engine::TypeBuilder<SAudioItem>& type) {
    type.Fields<&SAudioItem::eventName>();
}
void SAudioItem::Trigger(SkillXContext* skillCtx, SpellContext* spellCtx, engine::Transform* eventFrom,
                         bool isHit) const {
    // The damage matters only for hits, so a sound set off in another way plays without it. A
    // source is needed in both cases, because the event is posted on its owner. skillCtx is
    // dereferenced only when isHit is set, and must not be null then.
    if ((isHit && !DamageOfHit(*skillCtx, spellCtx)) || !eventFrom) return;
    TarnGame::WwiseManager::Instance()->PostEvent(eventName, eventFrom->Owner());
}

void SVibrateItem::Describe(engine::TypeBuilder<SVibrateItem>& type) {
    using V = SVibrateItem;
    type.Fields<&V::shakeTime, &V::shakeDirection, &V::shakeSpeedCurve, &V::shakeMaxOffsetCurve,
                &V::ignoreHit>();
}
void SVibrateItem::Trigger(SkillXContext* skillCtx, SpellContext* spellCtx, engine::Transform*,
                           bool isHit) const {
    if (!isHit) return;
    const DamageInfo* damage = DamageOfHit(*skillCtx, spellCtx);
    // Being struck takes real damage, since the target is known only from it; ignoreHit does not
    // help here.
    const bool strikesPlayer = damage && IsPlayer(damage->targetId);
    // With ignoreHit the player's own blow shakes the camera even if it does no damage: damage is
    // null, the bracket is still true, and the sponsor decides. A blow between two others fails
    // both tests and leaves the camera still.
    const bool isByPlayer = (damage || ignoreHit) && IsPlayer(skillCtx->SponsorId());
    if (strikesPlayer || isByPlayer) {
        CameraManager::Instance()->Shake(shakeTime, shakeDirection, shakeSpeedCurve, shakeMaxOffsetCurve);
    }
}

void SHightlightItem::Describe(engine::TypeBuilder<SHightlightItem>& type) {
    type.Fields<&SHightlightItem::whiteFlag, &SHightlightItem::shakeFlag>();
}
void SHightlightItem::Trigger(SkillXContext* skillCtx, SpellContext* spellCtx, engine::Transform*,
                              bool) const {
    // A spell's own target goes before the skill's, as the two may differ.
    BaseActor* target = skillCtx->FindActor(spellCtx ? spellCtx->targetId : skillCtx->TargetId());
    // The target may not be found, in which case there is nothing to light up. isHit is not asked,
    // so an effect's onEnter or onLeave can cause the flash too.
    if (whiteFlag && target) target->TriggerHitRim(0, {});
}

void SActionItem::Describe(engine::TypeBuilder<SActionItem>& type) {
    type.Fields<&SActionItem::triggerName, &SActionItem::triggerNo>();
}
