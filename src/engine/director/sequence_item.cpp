/*
 * Translates the moments that a sequence tells its items into the virtual methods that concrete
 * items override. Events and actions share one entry point, Handle, and each class passes on what
 * concerns it: events drop the time step, global actions drop the actor. A method that isn't
 * overridden does nothing.
 */
#include "engine/director/sequence_item.h"

namespace engine {

void SequenceItem::Describe(TypeBuilder<SequenceItem>& type) {
    type.Fields<&SequenceItem::fireTime>();
}

void SequenceAction::Describe(TypeBuilder<SequenceAction>& type) {
    type.Fields<&SequenceAction::duration>();
}

void ActorEvent::Handle(Moment moment, SceneObject* actor, float time, float) {
    switch (moment) {
        case Moment::Trigger:
            return Trigger(actor);
        case Moment::Jump:
            return SetTimeTo(actor, time);
        case Moment::Reverse:
            return Reverse(actor);
        case Moment::Stop:
            return Stop(actor);
        // Update, End and ReverseEnd come from end marks or the list of actions under way, and
        // events are in neither.
        default:
            return;  // what lasts
    }
}

void ActorAction::Handle(Moment moment, SceneObject* actor, float time, float deltaTime) {
    switch (moment) {
        case Moment::Trigger:
            return Trigger(actor);
        case Moment::Update:
            return UpdateTime(actor, time, deltaTime);
        case Moment::End:
            return End(actor);
        case Moment::Jump:
            // May come without a Trigger before it, when the action is jumped over.
            return SetTime(actor, time, deltaTime);
        case Moment::ReverseEnd:
            return ReverseEnd(actor);
        case Moment::Reverse:
            return ReverseTrigger(actor);
        case Moment::Stop:
            return Stop(actor);
    }
}

// The actor is null here, since NeedsActor answers false and the entry gets no group.
void GlobalAction::Handle(Moment moment, SceneObject*, float time, float deltaTime) {
    switch (moment) {
        case Moment::Trigger:
            return Trigger();
        case Moment::Update:
            return UpdateTime(time, deltaTime);
        case Moment::End:
            return End();
        case Moment::Jump:
            return SetTime(time, deltaTime);
        case Moment::ReverseEnd:
            return ReverseEnd();
        case Moment::Reverse:
            return ReverseTrigger();
        case Moment::Stop:
            return Stop();
    }
}

}  // namespace engine
