/*
 * Declares two skill commands with one life cycle of reset, start, update and finish. Setters only
 * store values and mark them dirty, and the next update applies them; SetSrc is the exception, as
 * it may move the body at once.
 */
#pragma once
// Casting while moving: the main role by joystick or automatic play, everybody else by the server's moves.

#include "combat/skills/skill_command.h"

namespace engine {
class NavigationAgent;
}
class Actor;

class SkillMoveActiveCommand : public SkillCommand {
  public:
    engine::Vec3 DragVec() const { return dragVec; }
    void SetDragVec(engine::Vec3 value);

    void OnResetImp() override;
    bool IsFinishedOnUpdate(::Entity* entity) override;
    void OnStart(::Entity* entity) override;
    using Command::OnFinished;
    void OnFinished(::Entity* entity, bool force) override;
    void RefreshAttribute(::Entity* entity) override;

  private:
    void Aim(Actor* actor, float deltaTime);
    void Move(Actor* actor, float deltaTime);

    // Held from OnStart to OnFinished; null when the body has no agent.
    engine::Ref<engine::NavigationAgent> na;
    engine::Vec3 dragVec{0};
    // The level, normalized form of dragVec, renewed only when Move handles a change.
    engine::Vec3 dragNor{0};
    bool dragDirty = true;
    // Both timers count down in seconds and act once below zero.
    float timeLeftToUpdatePos = 0;
    float timeLeftToDrag = 0;
};

class SkillMovePassiveCommand : public SkillCommand {
  public:
    float speed = 0;
    engine::Vec3 Src() const { return src; }
    void SetSrc(engine::Vec3 value);
    void SetDestination(engine::Vec3 value);
    void SetDirection(int value);

    bool GoTo(const ServerMove& move) override;
    void OnResetImp() override;
    // Always blocks, unlike the active command, which keeps the inherited answer.
    bool IsBlocking() override { return true; }
    bool IsFinishedOnUpdate(::Entity* entity) override;
    void OnStart(::Entity* entity) override;
    using Command::OnFinished;
    void OnFinished(::Entity* entity, bool force) override;
    void SetFinishPos(engine::Vec3 pos, int angle) override;

  private:
    void Move(float deltaTime);

    bool moveDirty = true;
    // Zero means none has been given.
    engine::Vec3 dest{0};
    engine::Vec3 src{0};
    int direction = 0;
    bool hasDirection = false;  // the server has told one
};
