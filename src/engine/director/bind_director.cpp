/*
 * Lets scripts play and steer a sequence, read its time and state, hear of its end and pauses, and
 * set or clear a track group's actor.
 */
#include "engine/director/sequence.h"
#include "engine/script/binder.h"

namespace engine {

void BindDirector(script::Binder& binder) {
    binder.Class<Sequence>()
        .Methods<&Sequence::Play, &Sequence::Pause, &Sequence::Resume, &Sequence::Stop, &Sequence::Skip,
                 &Sequence::SetTime>()
        .Properties<&Sequence::Time, &Sequence::State>()
        .Fields<&Sequence::onFinished, &Sequence::onPaused>();
    binder.Class<ActorTrackGroup>().Setters<&ActorTrackGroup::SetActor>().TakesNil();
}

}  // namespace engine
