/*
 * Plays one stage of a skill on an actor and moves him along the dash that goes with it. OnStart
 * turns him and starts the timeline request held in data; IsFinishedOnUpdate then ages the
 * command, steps the dash and asks the request whether it is done; OnFinished closes the request
 * and puts the actor at the finish position. Cast and dash end separately, and the command
 * normally waits for both. A zero vector stands for a position that is not set, and dash and
 * finish may still change while the command runs.
 */
#include "combat/skills/skill_command.h"

#include "combat/skills/skill_manager.h"
#include "combat/timeline/skill_timeline_request.h"
#include "core/log.h"
#include "data/tables/spell.h"
#include "engine/base/time.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/actor.h"
#include "entity/proxies/actor_proxy.h"
#include "world/game.h"

using engine::Vec3;

namespace {

std::string_view NameOf(ActionGenre genre) {
    return DescribeEnum(genre).NameOf(static_cast<int64_t>(genre));
}

// Turns the body to a point at its own height.
void Face(EntityProxy& proxy, Vec3 point) {
    // Without this, LookAt would tilt the body towards a point above or below it.
    point.y = proxy.GetTransform()->Position().y;
    proxy.GetTransform()->LookAt(point);
}

}  // namespace

void SkillCommand::OnResetImp() {
    Command::OnResetImp();
    data = nullptr;
    dashPos = finishPos = engine::zero3;
    dashSpeed = 0;
    dashFaceDir = noFaceDir;
    // With no dash to wait for, the end of the cast alone finishes the command.
    headToDashDest = dashFinished = true;
    finishAngle = 0;
    dirty = castFinished = false;
}

void SkillCommand::OnDeleteImp() {
    // The command hands its request back to the pool; the exchange empties data, so that this
    // cannot happen twice.
    if (data) Vosk::ObjectPool<SkillTimelineRequest>::Instance()->Delete(std::exchange(data, nullptr));
    Command::OnDeleteImp();
}

// Takes one count on the skill context, which OnDeconstruct gives back. data has to be set by now
// and stay the same until then, or the counts do not match.
void SkillCommand::OnConstruct() {
    if (data && data->SkillContex()) data->SkillContex()->IncreaseReferenceCount();
}

void SkillCommand::OnDeconstruct() {
    if (data && data->SkillContex()) data->SkillContex()->DecreaseReferenceCount();
}

bool SkillCommand::IsBlocking() {
    return data ? data->blocking : Command::IsBlocking();
}

bool SkillCommand::SyncAttackDamage(DamageInfo* damage) {
    return data && data->SyncAttackDamage(damage);
}

ActionGenre SkillCommand::GetActionGenre() const {
    return data && data->TimelineTrack() ? data->TimelineTrack()->actionGenre : ActionGenre::Attack;
}

bool SkillCommand::IsLooping() const {
    return data && data->ActionStage() == ActionStage::Loop;
}

bool SkillCommand::IsNormalAttack() const {
    const int spell = data && data->SkillContex() ? data->SkillContex()->SpellId() : 0;
    const auto* row = game::Row(&VoskStaticDataCenter::spellTable, SkillManager::GetSpellKey(spell, 1, 0));
    if (!row) LogMgr::ErrorParam(LogMgr::Character, "没有找到技能配置 {0}", spell);
    return row && row->isNormalAttack;
}

// --- The server's dash

bool SkillCommand::IsDashValid() const {
    return dashSpeed > 0 && dashPos != engine::zero3;
}

void SkillCommand::UpdateDashInfo(Vec3 pos, float speed) {
    dashPos = pos;
    dashSpeed = speed;
    // A dash without speed or target counts as finished at once, otherwise the command would wait
    // for a movement that never comes.
    dashFinished = !IsDashValid();
}

void SkillCommand::UpdateDashInfoWithFaceDir(Vec3 pos, float speed, int faceDir) {
    UpdateDashInfo(pos, speed);
    dashFaceDir = faceDir;
}

void SkillCommand::SetFinishPos(Vec3 pos, int angle) {
    finishPos = pos;
    finishAngle = angle;
    // Tells the next Dash step to turn towards the new end; the angle is used only in OnFinished.
    dirty = true;
}

void SkillCommand::ClearDashInfo() {
    finishPos = engine::zero3;
    // Zero speed is enough to make IsDashValid false, so dashPos may keep its value.
    dashSpeed = 0;
    dashFinished = true;
}

bool SkillCommand::GetDashInfo(Vec3& dest, float& speed) const {
    const bool has = dashPos != engine::zero3 && dashSpeed != 0;
    dest = has ? dashPos : engine::zero3;
    speed = has ? dashSpeed : 0;
    return has;
}

// --- Playing

void SkillCommand::OnStart(::Entity* entity) {
    auto* actor = static_cast<Actor*>(entity);
    proxy = actor->Proxy();
    if (!proxy || !data) {
        // IsFinishedOnUpdate uses data without testing it, so a command without a request must not
        // be run.
        Discarded = true;
        return;
    }
    if (proxy->debugCommand) {
        LogMgr::LogAlertFormat("actor {0} skill series_id {1}, type {2} start at {3}", actor->UID,
                               data->SkillContex()->SeriesId(), NameOf(GetActionGenre()),
                               engine::Time::Now());
    }
    // Without a dash the actor faces his target. Storing its position in dashPos starts no
    // movement, because dashFinished is still true.
    if (dashPos == engine::zero3) {
        BaseActor* aimedAt = data->SkillContex()->FindActor(data->SkillContex()->TargetId());
        const EntityProxy* target = aimedAt ? aimedAt->EntityProxy() : nullptr;
        if (target) {
            dashPos = target->GetTransform()->Position();
            Face(*proxy, dashPos);
        }
    } else if (headToDashDest) {
        // A given face direction takes precedence, so the actor can dash one way while looking
        // another.
        if (dashFaceDir == noFaceDir) {
            Face(*proxy, dashPos);
        } else {
            proxy->SetFaceDirection(dashFaceDir);
        }
    }
    // A trigger left over from an earlier loop could end the new one straight away.
    actor->ResetAnimatorTrigger("EndLoop");
    data->OnStart();
}

bool SkillCommand::IsFinishedOnUpdate(::Entity* entity) {
    // NeedDiscard cuts short only a command that does not block; a blocking one plays to its end.
    if ((dashFinished && castFinished) || (!IsBlocking() && NeedDiscard)) return true;
    const float seconds = engine::Time::Delta();
    IncreaseAge(seconds);
    if (data->dashEnable && IsDashValid()) Dash(entity);
    if (castFinished || !data->IsFinishedOnUpdate(Age(), seconds)) return false;
    // The command is not over in this call: the test at the top ends it on a later one, once the
    // dash is done too.
    castFinished = true;
    // The timeline has ended without ever enabling the dash. Unless it is enabled now, Dash is not
    // called, dashFinished stays false and a blocking command would never end.
    if (!dashFinished && IsDashValid() && !data->dashEnable) {
        data->DoDash();  // also ends a jump
        LogMgr::LogWarningFormat("timeline {0} force dash enable true", data->TimelineTrack()->description);
    }
    return false;
}

void SkillCommand::Dash(::Entity* entity) {
    if (dashFinished || !proxy) return;
    const Vec3 from = proxy->GetTransform()->Position();
    Vec3 to = dashPos - from;
    // Without a finish position the distance is measured flat, and the steps keep the actor's
    // height.
    if (finishPos == engine::zero3) to.y = 0;
    if (std::exchange(dirty, false)) {
        const Vec3 toFinish = finishPos - from;
        // The finish lies behind him or square to his way, so he stops instead of running back.
        // With 3 left ahead and the finish 1 behind, the product is -3. OnFinished then puts him
        // in place.
        if (glm::dot(to, toFinish) <= 0) {
            dashFinished = true;
            return;
        }
        if (headToDashDest) {
            if (dashFaceDir == noFaceDir) {
                Face(*proxy, finishPos);
            } else {
                proxy->SetFaceDirection(dashFaceDir);
            }
        }
        dashPos = finishPos;
        to = toFinish;
    }
    const float step = dashSpeed * engine::Time::Delta();
    // Within one step of the end he is put exactly there, so he cannot overshoot. At speed 10 and
    // a frame of 0.02 seconds the step is 0.2; with 0.15 left, 0.0225 <= 0.04 ends the dash. This
    // also keeps a zero vector away from Normalized.
    if (glm::dot(to, to) <= step * step) {
        proxy->UpdatePosition(dashPos, step, false);
        dashFinished = true;
        return;
    }
    proxy->UpdatePosition(from + engine::Normalized(to) * step, step, false);
    // A dash may outlast its timeline by half: with a duration of 2 seconds it is given up after
    // 3, so that an end he cannot reach does not hold the command forever.
    if (Age() <= 1.5f * data->TimelineTrack()->duration) return;
    LogMgr::LogAlertFormat("dash not finished correctly, force stop skill command: {0}",
                           data->SkillContex()->SpellId());
    dashFinished = true;
}

void SkillCommand::OnFinished(::Entity* entity, bool) {
    auto* actor = static_cast<Actor*>(entity);
    if (!data) return;
    if (proxy && proxy->debugCommand) {
        LogMgr::LogAlertFormat("actor {0} skill series_id {1} type {2} end at {3}", actor->UID,
                               data->SkillContex()->SeriesId(), NameOf(GetActionGenre()),
                               engine::Time::Now());
    }
    // Read before the request is closed, so that the choice below does not depend on what
    // OnFinished leaves in it.
    const ActionStage stage = data->ActionStage();
    data->OnFinished(actor->UID);
    if (stage == ActionStage::Begin) actor->DoAction("standby");
    if (stage == ActionStage::Loop) actor->SetAnimatorTrigger("EndLoop");
    if (finishPos == engine::zero3 || !proxy) return;
    // The finish position has the last word, even when the dash was cut short or never ran.
    proxy->UpdatePosition(finishPos, 1, false);
    proxy->SetFaceDirection(finishAngle);
}
