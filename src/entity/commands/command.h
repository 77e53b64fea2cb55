#pragma once
// Something that an actor does over several frames: move, cast, die. Pooled by class; whoever takes one fills
// it and pushes it on the actor's CommandCom, which starts, steps, ends and gives it back.
//
// IsFinishedOnUpdate runs once a frame, the first time right after OnStart; a command with NeedDiscard set
// ends as soon as it doesn't block. OnFinished undoes what it started, OnDeconstruct lets go of what it
// holds.

#include "core/pool.h"
#include "engine/base/maths.h"
#include "engine/base/ref.h"

class Entity;
class EntityProxy;
struct ServerMove;

class Command : public SelfRecyleObject {
  public:
    bool Blocking = false;   // no newer command may cut it short
    bool Discarded = false;  // finished or cancelled
    bool NeedDiscard = false;
    float Age() const { return age; }
    void IncreaseAge(float dt) { age += dt; }

    void OnResetImp() override;
    virtual bool IsBlocking() { return Blocking; }
    virtual bool IsFinishedOnUpdate(::Entity* entity);
    virtual void OnStart(::Entity* entity) {}
    virtual void OnFinished(::Entity* entity, bool force) {}
    virtual void OnFinished(::Entity* entity, bool force, float delay) { OnFinished(entity, force); }
    virtual void RefreshAttribute(::Entity* entity) {}
    // The server's word: where to go on from there, false when this is no walk; and where and how to end, with an angle
    // below 0 for any.
    virtual bool GoTo(const ServerMove& move) { return false; }
    virtual void SetFinishPos(engine::Vec3 pos, int angle) {}
    virtual void OnConstruct() {}
    virtual void OnDeconstruct() {}

  protected:
    engine::Ref<EntityProxy> proxy;  // set by OnStart
    float age = 0;                   // seconds
};
