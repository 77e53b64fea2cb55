/*
 * Advances a skill timeline on a treasure: OnStart lays the request's clips over the weapon's
 * animations, then IsFinishedOnUpdate moves the weapon, runs the clock and fires the items that
 * have come due, until it returns true.
 */
#include "combat/timeline/treasure_timeline_request.h"

#include "appearance/animation/animator_control.h"
#include "appearance/animation/animator_helper_com.h"
#include "combat/timeline/timeline_items.h"
#include "engine/base/time.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/transform.h"
#include "entity/model/treasure.h"
#include "entity/proxies/treasure_proxy.h"

using engine::Vec3;

void TreasureTimelineRequest::Null() {
    BaseSkillRequest::Null();
    weapon = {};
    // A request used again would otherwise skip as many items as its last play got through.
    fired_ = 0;
}

engine::Transform* TreasureTimelineRequest::GetExecutorTransform() {
    const EntityProxy* proxy = weapon ? weapon->EntityProxy() : nullptr;
    return proxy ? proxy->GetTransform() : nullptr;
}

void TreasureTimelineRequest::OnStart() {
    if (!weapon) return;
    BaseSkillRequest::OnStart();
    AnimatorHelperCom* animation = weapon->AnimCom();
    if (!animation) return;
    OverrideActions([animation](auto name, auto clip) { animation->OverrideAnimation(name, clip); });
}

bool TreasureTimelineRequest::IsFinishedOnUpdate(float, float deltaTime) {
    if (!IsActive() || !weapon) return true;
    if (IsFrozenFor(deltaTime)) return false;
    engine::Transform* self = GetExecutorTransform();
    if (self && moveSpeed > 0 && moveDest != engine::zero3) {
        const Vec3 way = moveDest - self->Position();
        const float step = engine::Time::Delta() * moveSpeed;
        // Compares squares to spare the root; a way of length 0 takes the else branch and so is
        // never normalised. At speed 5 and 0.1 s the step is 0.5, so from 0.3 away it snaps to the
        // goal.
        if (glm::dot(way, way) > step * step) {
            self->SetPosition(self->Position() + engine::Normalized(way) * step);
        } else {
            self->SetPosition(moveDest);
            moveSpeed = 0;
        }
    }
    elapsedTime += deltaTime * playbackSpeed;
    const STimelineTrack& track = *timelineTrack;
    // Stops at the first item that isn't due yet and resumes there next frame, so the items must
    // be sorted by fireTime.
    for (; fired_ < track.timelineItems.size(); ++fired_) {
        const STimelineItem* item = track.timelineItems[fired_].get();
        if (!item) continue;
        if (item->fireTime > elapsedTime) break;
        // Firing can end the play or drop the weapon, so both are checked before the next item.
        if (!Fire(*item) || !weapon) return true;
    }
    return elapsedTime >= track.duration;
}

void TreasureTimelineRequest::SetAnimatorSpeed(float speed) {
    if (weapon) weapon->SetAnimatorSpeed(speed);
}

void TreasureTimelineRequest::DoActionX(::ActionStage stage, std::string_view) {
    weapon->DoAction(AnimatorControl::AnimationNameForGenre(timelineTrack->actionGenre, stage));
}
