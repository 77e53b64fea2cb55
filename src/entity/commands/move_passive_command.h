#pragma once
// A server move, replayed at the server's speed: towards `Destination`, or straight ahead while that is zero.

#include <optional>

#include "entity/commands/command.h"
#include "entity/records/move_data.h"

class MovePassiveCommand : public Command {
  public:
    float speed = 0;
    int Direction() const { return direction; }
    void SetDirection(int value);
    engine::Vec3 Destination() const { return dest; }
    void SetDestination(engine::Vec3 value);
    engine::Vec3 Src() const { return src; }
    void SetSrc(engine::Vec3 value);  // puts a running move right when it is too far off
    void UpdateMoveData(int src_x, int src_y, int dest_x, int dest_y, int move_speed, int move_direction);

    void OnResetImp() override;
    bool IsBlocking() override { return true; }
    bool IsFinishedOnUpdate(::Entity* entity) override;
    void OnStart(::Entity* entity) override;
    using Command::OnFinished;
    void OnFinished(::Entity* entity, bool force) override;
    void SetFinishPos(engine::Vec3 pos, int angle) override;

  private:
    void UpdateDirection();

    bool dirty = false;
    int direction = 0;
    engine::Vec3 dest{0};
    engine::Vec3 src{0};
    float lerpSpeed = 0.5f;
    std::optional<MoveData> moveData;
};
