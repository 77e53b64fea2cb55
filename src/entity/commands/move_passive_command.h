#pragma once
// A server move, replayed at the server's speed: towards `Destination`, or straight ahead while that is zero. Whoever
// has fallen behind, or is ahead, goes on from where he stands and arrives in time.

#include <optional>

#include "engine/tween/tween.h"
#include "entity/commands/command.h"
#include "entity/records/move_data.h"

class MovePassiveCommand : public Command {
  public:
    float speed = 0;
    int Direction() const { return direction; }  // below 0: he keeps his heading
    void SetDirection(int value);
    engine::Vec3 Destination() const { return dest; }
    void SetDestination(engine::Vec3 value);
    engine::Vec3 Src() const { return src; }
    void SetSrc(engine::Vec3 value);  // puts a running move right when it is too far off
    void UpdateMoveData(int src_x, int src_y, int dest_x, int dest_y, int move_speed, int move_direction);
    bool IsEnding() const { return isEnding; }  // the server has told where

    void OnResetImp() override;
    bool IsBlocking() override { return true; }
    bool IsFinishedOnUpdate(::Entity* entity) override;
    void OnStart(::Entity* entity) override;
    using Command::OnFinished;
    void OnFinished(::Entity* entity, bool force) override;
    void OnDeconstruct() override;
    bool GoTo(const ServerMove& move) override;
    void SetFinishPos(engine::Vec3 pos, int angle) override;

  private:
    void UpdateDirection();
    engine::Vec3 AheadBy(float metres) const;  // of `src`, on the way
    void JoinIn(float farthest);               // jumps to `src` when it is farther away

    bool dirty = false;
    int direction = -1;
    engine::Vec3 dest{0};
    engine::Vec3 src{0};
    bool isEnding = false;
    float pace = 1;        // of his speed, to be in time
    float shownSpeed = 0;  // that his animation knows
    float lerpSpeed = 0.5f;
    engine::Tween turn;
    std::optional<MoveData> moveData;
};
