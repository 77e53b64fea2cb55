#pragma once
// A treasure's attack. It owns its request from the push until it goes back to its pool.

#include "entity/commands/command.h"

class TreasureTimelineRequest;

class TreasureCommand : public Command {
  public:
    TreasureTimelineRequest* data = nullptr;

    void OnResetImp() override;
    void OnDeleteImp() override;
    bool IsBlocking() override;
    bool IsFinishedOnUpdate(::Entity* entity) override;
    void OnStart(::Entity* entity) override;
    using Command::OnFinished;
    void OnFinished(::Entity* entity, bool force) override;

  private:
    engine::Vec3 dashPos{0};
    bool castFinished = false;
};
