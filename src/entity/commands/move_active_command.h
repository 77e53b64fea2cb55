#pragma once
// A move that the client drives: along a path to `Dest`, or by hand along the joystick's `DragVec`. Setting
// one ends the other. While it runs the main role reports its position and heading to the server.

#include <vector>

#include "entity/commands/command.h"

class Actor;
class ActorProxy;
namespace engine {
class NavigationAgent;
}

class MoveActiveCommand : public Command {
  public:
    engine::Vec3 Dest() const { return dest; }
    void SetDest(engine::Vec3 value);
    engine::Vec3 DragVec() const { return dragVec; }
    void SetDragVec(engine::Vec3 value);  // zero over a running drag ends it

    void OnResetImp() override;
    bool IsFinishedOnUpdate(::Entity* entity) override;
    void OnStart(::Entity* entity) override;
    void OnFinished(::Entity* entity, bool force) override;
    void OnFinished(::Entity* entity, bool force, float delay) override;
    void RefreshAttribute(::Entity* entity) override;

  private:
    // These two call the scripts, which may end the move: then false.
    bool ApplyOrder(Actor& actor);  // a new goal or a new heading
    bool ShowPath();                // once it is known
    void Drag(Actor& actor, float delta);
    bool HasArrived(float delta) const;
    void FollowPath(Actor& actor);
    bool CheckStuck(float x, float z);

    engine::Ref<engine::NavigationAgent> na;
    engine::Vec3 dest{0};
    engine::Vec3 dragVec{0};
    engine::Vec3 dragNor{0};
    float timeLeftToUpdatePos = 0;
    bool dirty = true;      // dest or dragVec must be applied
    bool pathDirty = true;  // the new path hasn't been shown or reported
    std::vector<bool> cntStuckList;
    int earliestFramePos = 0;
    engine::Vec2 lastVeloc{0};
    static inline engine::Vec3 cachedNavMoveDir{0};
};
