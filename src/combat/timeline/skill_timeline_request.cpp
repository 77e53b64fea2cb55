/*
 * Plays a timeline on an actor. Each update counts down a freeze, moves the actor, advances the
 * clock and fires the items it has passed; the hooks those items call act on the actor, camera,
 * sound and light. Hooks with a lasting effect leave marks, such as jumping, ghosting or
 * cameraMoved, which Undo reads when the request finishes. fired_ splits the item list into gone
 * and to come, so that a timeline cut short can still trigger the items that put things right.
 */
#include "combat/timeline/skill_timeline_request.h"

#include "appearance/animation/animator_control.h"
#include "appearance/assembly/appearance_xx_com.h"
#include "audio/wwise_manager.h"
#include "camera/camera_manager.h"
#include "combat/timeline/timeline_items.h"
#include "core/log.h"
#include "effects/lighting/light_manager.h"
#include "engine/base/time.h"
#include "entity/components/server_cache_com.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "world/game.h"

using engine::Vec3;

namespace {

// Of a timeline that holds its actor fast, whatever its numbers say.
constexpr float longestDuration = 60, longestDelay = 5;

}  // namespace

void SkillTimelineRequest::Null() {
    // Only forgets the marks. What they stand for is undone in OnFinished, which OnDelete calls
    // first for a request that is still running.
    BaseSkillRequest::Null();
    actor = {};
    dashEnable = jumping = freezesCamera = motionblur = cameraMoved = changeMainLighting = false;
    jumpStart = jumpDest = engine::zero3;
    ghosting = 0;
    playedFor = 0;
    fired_ = 0;
}

bool SkillTimelineRequest::IsOnPlayer() const {
    return dynamic_cast<const MainRole*>(actor.Get());
}

engine::Transform* SkillTimelineRequest::GetExecutorTransform() {
    const EntityProxy* proxy = actor ? actor->EntityProxy() : nullptr;
    return proxy ? proxy->GetTransform() : nullptr;
}

void SkillTimelineRequest::OnStart() {
    // Without an actor the request never counts as started, and its first update reports it
    // finished.
    if (!actor) return;
    BaseSkillRequest::OnStart();
    const STimelineTrack& track = *timelineTrack;
    OverrideActions([this](auto animation, auto clip) { actor->OverrideAnimation(animation, clip); });
    // A blow's reaction lasts as long as the server keeps the target stiff.
    const auto* struck = dynamic_cast<const Actor*>(actor.Get());
    if (!struck || (track.actionGenre != ActionGenre::Hit && track.actionGenre != ActionGenre::HitBadly))
        return;
    const float stiff = struck->CacheCom()->GetStiffTime(skillCtx->SeriesId());
    // A track of 1.2 s on a target stiff for 0.6 s runs at 2, so both end together. A target with
    // passive move data keeps the normal speed.
    if (stiff > 0 && !struck->HasPassiveMoveData() && track.duration > 0)
        playbackSpeedPlus = track.duration / stiff;
}

// Freezes and slow parts hold a cast up for moments. A wrong number must not hold the player for ever.
bool SkillTimelineRequest::HasStayedTooLong() const {
    // A blocking track of 2 s may stay for 1.5 * 2 + 5 = 8 s. A duration of 600 counts as 60,
    // which makes 95 s. Tracks that don't block have no limit here.
    const float usual = std::min(timelineTrack->duration / playbackSpeedPlus, longestDuration);
    return blocking && playedFor > 1.5f * usual + longestDelay;
}

bool SkillTimelineRequest::IsFinishedOnUpdate(float, float deltaTime) {
    if (!IsActive()) return true;
    // interrupted is set by a jump that finds no target; the actor then goes back to standby at
    // once.
    if (interrupted || !actor) {
        if (actor) actor->CrossFade("standby", 0);
        return true;
    }
    // Counted before the freeze is looked at and without the speed factors, so it is the real time
    // of the stay.
    playedFor += deltaTime;
    if (HasStayedTooLong()) {
        LogMgr::ErrorParam(LogMgr::Character, "timeline {0} doesn't end: its actor is let go after {1} s",
                           timelineTrack->description, playedFor);
        return true;
    }
    // May shorten deltaTime to what is left after the freeze; the lines below work with the rest.
    if (IsFrozenFor(deltaTime)) return false;
    Move(deltaTime);
    const float before = elapsedTime;
    elapsedTime += deltaTime * playbackSpeed * playbackSpeedPlus;
    const STimelineTrack& track = *timelineTrack;
    // A step of 0 fires nothing. At the very start it would fire the items at 0, and the next
    // step, again with before at 0, would fire them once more.
    for (size_t i = 0; i < track.timelineItems.size() && deltaTime > 0; ++i) {
        const STimelineItem* item = track.timelineItems[i].get();
        // An item fires when its time lies after before and up to elapsedTime. Going from 0.10 to
        // 0.13, one at 0.13 fires now and not in the next step. In the first step an item at 0
        // fires too.
        if (!item || item->fireTime > elapsedTime || (before > 0 && before >= item->fireTime)) continue;
        // Set before the trigger, so an item that ends the request counts as gone. The split holds
        // only if the items stand in order of fireTime.
        fired_ = i + 1;
        if (!Fire(*item) || !actor) return true;
    }
    return elapsedTime >= track.duration;
}

void SkillTimelineRequest::OnFinished(uint32_t ownerId) {
    BaseSkillRequest::OnFinished(ownerId);
    Undo();
    // Asked again because the calls above may have reset the request.
    if (timelineTrack) timelineTrack->CallbackFinishEvent();
}

void SkillTimelineRequest::Undo() {
    if (jumping) {
        JumpBack();
        // JumpBack leaves the animator at playbackSpeed, so the normal speed has to be set after
        // it.
        SetAnimatorSpeed(1);
    }
    if (motionblur) CameraManager::Instance()->SwitchMotionBlur(false);
    if (cameraMoved) CameraManager::Instance()->PushAndPull(0, 3);
    // Cleared so that a second run doesn't touch the camera again.
    motionblur = cameraMoved = false;
    // Ghosts are counted, and each one switched on needs its own switching off.
    for (; ghosting > 0 && actor; --ghosting) actor->SwitchGhostShape(false, 0, 0, nullptr);
    if (changeMainLighting) DoChangeMainLight(true, 0.1f, 0, 1, {});
    TriggerWhatUndoes();
}

// A timeline that was cut short leaves nobody hidden whom it would have shown again.
void SkillTimelineRequest::TriggerWhatUndoes() {
    const STimelineTrack* track = timelineTrack.Get();
    if (!track) return;
    const std::span items = track->timelineItems;
    // The min keeps the split inside the list.
    const auto come = items.subspan(std::min(fired_, items.size()));
    if (come.empty()) return;
    const auto gone = items.first(items.size() - come.size());
    for (size_t i = 0; i < gone.size(); ++i) {
        const auto undoes = [&](const auto& item) { return gone[i] && item && item->Undoes(*gone[i]); };
        // Undone by an item that has fired already. Otherwise the first one to come that undoes it
        // is triggered now: hidden at 0.2, shown at 0.8 and cut at 0.5, the actor is shown here.
        if (std::ranges::any_of(gone.subspan(i + 1), undoes)) continue;
        const auto later = std::ranges::find_if(come, undoes);
        if (later != come.end() && actor) (*later)->Trigger(this);
    }
}

// --- Movement

void SkillTimelineRequest::Move(float deltaTime) {
    EntityProxy* proxy = actor ? actor->EntityProxy() : nullptr;
    // zero3 stands for having no destination.
    if (moveSpeed <= 0 || moveDest == engine::zero3 || !proxy) return;
    const Vec3 from = proxy->GetTransform()->Position(), way = moveDest - from;
    const float step = deltaTime * moveSpeed * playbackSpeed * playbackSpeedPlus;
    // Squares spare a root, and the last step lands on the destination instead of passing it. With
    // no way left this is false, so a zero vector is never normalized.
    if (glm::dot(way, way) > step * step) return proxy->ApplyPosition(from + engine::Normalized(way) * step);
    proxy->ApplyPosition(moveDest);
    moveSpeed = 0;
    if (!jumping) return;
    // The jump had stopped the animator. As the destination lies behind the target, the actor
    // turns round to face it.
    SetAnimatorSpeed(playbackSpeed * playbackSpeedPlus);
    proxy->GetTransform()->LookAt(jumpDest);
}

void SkillTimelineRequest::JumpToNextTarget(float speed) {
    if (dashEnable) return LogMgr::LogAlert("jump to next target but already in dash");
    const uint32_t uid = skillCtx->CurrentHitTarget();
    if (uid < 1) {
        LogMgr::Log("jump to next target: canceled");
        // The next update ends the request.
        interrupted = true;
        return;
    }
    LogMgr::LogFormat("jump to next target: {0}", uid);
    BaseActor* struck = skillCtx->FindActor(uid);
    const EntityProxy* target = struck ? struck->EntityProxy() : nullptr;
    engine::Transform* self = GetExecutorTransform();
    if (!target || !self) return;
    jumpDest = target->GetTransform()->Position();
    // Only the first jump of a chain notes the start and freezes the camera, so JumpBack returns
    // to where the chain began.
    if (!std::exchange(jumping, true)) {
        SetAnimatorSpeed(0);
        jumpStart = self->Position();
        freezesCamera = IsOnPlayer();
        if (freezesCamera) CameraManager::Instance()->FreezePlayerCameraPosition(true);
    }
    moveSpeed = speed;
    // Goes 1.5 past the target in the direction of the jump: from 0 to a target at 10 the
    // destination is 11.5.
    moveDest = jumpDest + engine::Normalized(jumpDest - self->Position()) * 1.5f;
    self->LookAt(moveDest);
}

void SkillTimelineRequest::JumpBack() {
    if (dashEnable || !jumping) {
        return LogMgr::LogWarning("jump back not enable: dash already enabled or not jumping");
    }
    jumping = false;
    SetAnimatorSpeed(playbackSpeed);
    if (EntityProxy* proxy = actor ? actor->EntityProxy() : nullptr) proxy->ApplyPosition(jumpStart);
    // Otherwise Move would go on towards the last target.
    moveSpeed = 0;
    // Lets the camera go only if this request froze it.
    if (std::exchange(freezesCamera, false)) CameraManager::Instance()->FreezePlayerCameraPosition(false);
}

void SkillTimelineRequest::DoDash() {
    // Must come before dashEnable is set, since JumpBack refuses during a dash and the camera
    // would stay frozen. From then on jumps and shifts are ignored until Null.
    if (jumping) JumpBack();
    dashEnable = true;
}

void SkillTimelineRequest::DoShift(Vec3 shift, float duration) {
    if (!dashEnable) BaseSkillRequest::DoShift(shift, duration);
}

// --- Animation and model

void SkillTimelineRequest::SetAnimatorSpeed(float speed) {
    if (actor) actor->SetAnimatorSpeed(speed);
}

void SkillTimelineRequest::DoActionX(::ActionStage stage, std::string_view) {
    // The name comes from genre and stage, as in OverrideActions, so the track's own clip is the
    // one played.
    actor->DoAction(AnimatorControl::AnimationNameForGenre(timelineTrack->actionGenre, stage));
}

void SkillTimelineRequest::DoGhost(bool on, float cycle, float shapeLife,
                                   const std::shared_ptr<engine::Material>& material) {
    ghosting += on ? 1 : -1;
    actor->SwitchGhostShape(on, cycle, shapeLife, material);
}

void SkillTimelineRequest::DoHide(bool isHide) {
    if (auto* body = dynamic_cast<Actor*>(actor.Get())) body->SetEnabled(!isHide);
}

void SkillTimelineRequest::DoFlyHide(bool isHide, std::string_view socket) {
    const engine::Transform* node =
        actor->AppXXCom() ? actor->AppXXCom()->FindNodeSocket(AppearanceIdentity::Actor, socket) : nullptr;
    if (!node) return;
    const auto children = node->Owner()->Children();
    // Goes over a copy, so a change to the children during SetActive can't upset the loop.
    for (engine::SceneObject* child : std::vector(children.begin(), children.end())) child->SetActive(isHide);
}

void SkillTimelineRequest::DoWeapon(WeaponIdentity identity, WeaponState state, std::string_view socket,
                                    bool show) {
    if (show) {
        actor->ShowWeapon(identity, state, socket);
    } else {
        actor->HideWeapon(identity, state);
    }
}

void SkillTimelineRequest::DoWeaponFade(WeaponIdentity identity, WeaponState state, std::string_view,
                                        float dura, const std::shared_ptr<engine::Material>& targetMat,
                                        std::string_view matPropName, const engine::Curve& animCurve) {
    actor->FadeWeapon(identity, state, dura, targetMat, matPropName, animCurve);
}

void SkillTimelineRequest::DoSound(std::string_view eventName) {
    auto* sound = TarnGame::WwiseManager::Instance();
    const engine::Transform* self = GetExecutorTransform();
    // Only an event that couldn't be posted is logged.
    if (!self || sound->PostEvent(eventName, self->Owner())) return;
    sound->DebugSkillLog(actor.Get(), skillCtx->SpellId(), eventName);
}

// --- Camera and light, for what the player does or is

void SkillTimelineRequest::DoVibrate(float shakeTime, Vec3 shakeDirection,
                                     const engine::Curve& shakeSpeedCurve,
                                     const engine::Curve& shakeMaxOffsetCurve) {
    const Actor* controlled = game::Controlled();
    // Also true for a blow the controlled actor deals: the request may run on the one struck, with
    // the sponsor as the link.
    const bool isPlayers = IsOnPlayer() || (controlled && controlled->UID == skillCtx->SponsorId());
    if (isPlayers) {
        CameraManager::Instance()->Shake(shakeTime, shakeDirection, shakeSpeedCurve, shakeMaxOffsetCurve);
    }
}

void SkillTimelineRequest::DoCameraMove(float, float) {
    // Leaves a mark only, for which Undo calls PushAndPull.
    if (IsOnPlayer()) cameraMoved = true;
}

void SkillTimelineRequest::DoMotionBlur(bool flag) {
    if (!IsOnPlayer()) return;
    motionblur = flag;
    CameraManager::Instance()->SwitchMotionBlur(flag);
}

void SkillTimelineRequest::DoChangeMainLight(bool backToNormalflg, float duration, float desVal,
                                             float desLuminance, LightCallback) {
    // Undo reads this mark and asks for the way back, which clears it. The callback isn't passed
    // on in either direction.
    changeMainLighting = !backToNormalflg;
    LightManager* lights = LightManager::Instance();
    if (!lights) return;  // a display actor ends it as the world is taken down
    if (backToNormalflg) {
        lights->TurnSkyColorBack(duration, {});
    } else {
        lights->ChangeMainLightIntensity(desVal, duration, desLuminance, {});
    }
}
