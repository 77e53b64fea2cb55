#pragma once
// The commands of one actor: a queue, the one that runs and the one pushed last. Pushing tells those before
// it to give way: what doesn't block ends at once, what blocks ends at its next chance. The state queries
// describe the newest intention, that is, the latest command. What the server tells of an actor goes to
// whatever runs and waits, since a walk that blocks may stand in front of the latest one.
//
// Hooks of commands may push, stop and clear commands again: whatever leaves the queue while commands run is
// given back only when the outermost call is over.

#include <vector>

#include "entity/commands/command.h"
#include "entity/model/entity_com.h"

class DamageInfo;
class SkillCommand;

class CommandCom : public EntityCom {
  public:
    void PushCommand(Command* cmd);
    Command* PopCommand();  // the oldest that isn't discarded
    bool Empty() const { return cmdQueue.empty(); }
    bool UpdateCommand(::Entity* actor);  // each frame; true when one was stopped
    void StopCurrentCommand(::Entity* actor, bool force);
    void StopCurrentCommand(::Entity* actor, bool force, float delay);
    void StopAllCommands(::Entity* actor, bool force);
    Command* LatestCommand() const { return latestCommand; }
    SkillCommand* LatestSkill() const;  // whatever has been pushed since
    bool GoTo(const ServerMove& move);  // false: this way takes a command of its own
    void SetFinishPos(engine::Vec3 pos, int angle);
    void RefreshAttribute(::Entity* actor);
    // Hands the server's damage to the skill command of that cast.
    bool SyncAttackDamage(uint32_t series_id, DamageInfo* damage, bool ignoreSeriesId);

    bool IsIdle() const { return !latestCommand; }
    bool IsActiveMoving() const;
    bool IsPassiveMoving() const;
    bool IsAttacking() const;
    bool IsActiveMoveAttacking() const;
    bool IsPassiveMoveAttacking() const;
    bool IsCommandBlocking() const;
    bool IsPreparing() const;
    bool IsCasting() const;
    bool IsNormalAttack() const;
    bool IsHurting() const;
    bool IsCollecting() const;
    bool IsDying() const;

    EntityComType ComType() const override { return EntityComType::Command; }
    void OnResetImp() override;

  private:
    bool RunCommands(::Entity* actor);
    void Stop(::Entity* actor, bool force, const float* delay);
    void Release(Command* command);  // now, or when the running update is over
    std::vector<Command*> NewestFirst() const;

    std::vector<Command*> cmdQueue;
    Command* activeCommand = nullptr;
    Command* latestCommand = nullptr;
    std::vector<Command*> released_;
    int depth_ = 0;  // calls of commands' hooks under way
};
