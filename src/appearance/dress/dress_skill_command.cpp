/*
 * Plays one timeline request on a display actor. OnStart finds the actor's proxy and starts the
 * request, each update passes on the command's age, and OnFinished ends it. The command owns the
 * request until OnDeleteImp gives it back to its pool.
 */
#include "appearance/dress/dress_skill_command.h"

#include "appearance/assembly/appearance_xx_com.h"
#include "combat/timeline/skill_timeline_request.h"
#include "core/log.h"
#include "engine/base/time.h"
#include "entity/model/entity.h"
#include "entity/proxies/entity_proxy.h"

void DressSkillCommand::OnResetImp() {
    Command::OnResetImp();
    // Drops the pointer without freeing anything, so a request must have gone through OnDeleteImp
    // before.
    data = nullptr;
    castFinished = false;
}

void DressSkillCommand::OnDeleteImp() {
    if (data) Vosk::ObjectPool<SkillTimelineRequest>::Instance()->Delete(std::exchange(data, nullptr));
    Command::OnDeleteImp();
}

void DressSkillCommand::OnConstruct() {
    // Pairs with OnDeconstruct. The request must not be changed in between, or the two would count
    // on different contexts.
    if (data && data->SkillContex()) data->SkillContex()->IncreaseReferenceCount();
}

void DressSkillCommand::OnDeconstruct() {
    if (data && data->SkillContex()) data->SkillContex()->DecreaseReferenceCount();
}

ActionGenre DressSkillCommand::GetActionGenre() const {
    return data && data->TimelineTrack() ? data->TimelineTrack()->actionGenre : ActionGenre::Attack;
}

bool DressSkillCommand::IsLooping() const {
    return data && data->ActionStage() == ActionStage::Loop;
}

bool DressSkillCommand::IsBlocking() {
    return data ? data->blocking : Command::IsBlocking();
}

void DressSkillCommand::Trace(::Entity* entity, std::string_view what) const {
    if (!proxy || !proxy->debugCommand || !data) return;
    LogMgr::LogAlertFormat("actor {0} skill {1} {2} at {3}", entity->UID,
                           data->SkillContex() ? data->SkillContex()->SeriesId() : 0, what,
                           engine::Time::Now());
}

void DressSkillCommand::OnStart(::Entity* entity) {
    entity->AppXXCom()->Show();
    proxy = entity->EntityProxy();
    if (!proxy || !data) {
        // With nobody to play on or nothing to play, the command gives itself up and the request
        // isn't started.
        Discarded = true;
        return;
    }
    Trace(entity, "start");
    data->OnStart();
}

bool DressSkillCommand::IsFinishedOnUpdate(::Entity*) {
    // A wish to discard waits as long as the request blocks.
    if (castFinished || !data || (NeedDiscard && !IsBlocking())) return true;
    IncreaseAge(engine::Time::Delta());
    // The result counts from the next update: if the request ends in this frame, false is still
    // returned now and true next time.
    castFinished = data->IsFinishedOnUpdate(age, engine::Time::Delta());
    return false;
}

void DressSkillCommand::OnFinished(::Entity* entity, bool) {
    Trace(entity, "end");
    if (data) data->OnFinished(entity->UID);
}
