#pragma once
// How the items of a sequence are laid out: below the sequence's object a DirectorGroup with one GlobalTrack, and a
// track group for each actor. An item belongs to the nearest track group above it, or on its own object.

#include "engine/scene/transform.h"

namespace engine {

class DirectorGroup : public Component {
    TARN_TYPE(DirectorGroup, Component, "DirectorGroup")
};

class GlobalTrack : public Component {
    TARN_TYPE(GlobalTrack, Component, "GlobalTrack")
};

// The actor may come, change and go while the sequence plays: a new one takes up the actions that are under way.
class ActorTrackGroup : public Component {
    TARN_TYPE(ActorTrackGroup, Component, "ActorTrackGroup")
  public:
    static void Describe(TypeBuilder<ActorTrackGroup>& type);
    Transform* Actor() const { return actor_.Get(); }
    void SetActor(Transform* actor);

  private:
    friend class Sequence;
    Ref<Transform> actor_;
    bool isMissingReported_ = false;
};

// One whose actor is a person or an animal.
class CharacterTrackGroup : public ActorTrackGroup {
    TARN_TYPE(CharacterTrackGroup, ActorTrackGroup, "CharacterTrackGroup")
};

}  // namespace engine
