/*
 * Declares a command that holds one timeline request together with two sets of movement data: a
 * dash (position, speed and facing) and a finish position with its angle. Callers hand these in
 * through the Update and Set methods, and the overrides of Command's hooks tie them to the
 * command's run.
 */
#pragma once
// Plays a skill request on an actor, and moves the actor along the server's dash for that cast.

#include <climits>

#include "entity/commands/command.h"

class DamageInfo;
class SkillTimelineRequest;
enum class ActionGenre : int32_t;

class SkillCommand : public Command {
  public:
    SkillTimelineRequest* data = nullptr;  // owned
    bool headToDashDest = true;

    bool SyncAttackDamage(DamageInfo* damage);
    void UpdateDashInfo(engine::Vec3 pos, float speed);
    void UpdateDashInfoWithFaceDir(engine::Vec3 pos, float speed, int faceDir);
    void ClearDashInfo();
    bool GetDashInfo(engine::Vec3& dest, float& speed) const;
    bool IsDashValid() const;
    bool IsDashFinished() const { return dashFinished; }
    ActionGenre GetActionGenre() const;
    bool IsLooping() const;
    bool IsNormalAttack() const;

    void OnResetImp() override;
    void OnDeleteImp() override;
    bool IsBlocking() override;
    bool IsFinishedOnUpdate(::Entity* entity) override;
    void OnStart(::Entity* entity) override;
    using Command::OnFinished;
    void OnFinished(::Entity* entity, bool force) override;
    void SetFinishPos(engine::Vec3 pos, int angle) override;
    void OnConstruct() override;
    void OnDeconstruct() override;

  protected:
    // INT_MIN marks a dash without a facing, so 0 and negative directions stay usable.
    static constexpr int noFaceDir = INT_MIN;
    void Dash(::Entity* entity);

    engine::Vec3 dashPos{0};
    float dashSpeed = 0;
    int dashFaceDir = noFaceDir;
    engine::Vec3 finishPos{0};
    int finishAngle = 0;
    bool dirty = false;
    // True from the start, so a command that never got a dash reports it as finished.
    bool dashFinished = true;
    bool castFinished = false;
};
