/*
 * Describes a track group's actor as a read-only field and lets code replace it through SetActor.
 */
#include "engine/director/track_group.h"

namespace engine {

void ActorTrackGroup::Describe(TypeBuilder<ActorTrackGroup>& type) {
    type.Fields<&ActorTrackGroup::actor_>(fieldReadOnly);
}

void ActorTrackGroup::SetActor(Transform* actor) {
    actor_ = actor;
    // A missing actor may be reported again after each change.
    isMissingReported_ = false;
}

}  // namespace engine
