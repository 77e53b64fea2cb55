#pragma once
// Dying while a last blow pushes the body to `dest`.

#include "entity/commands/command.h"

class DieCommand : public Command {
  public:
    float speed = 0;
    engine::Vec3 dest{0};

    void OnResetImp() override;
    bool IsFinishedOnUpdate(::Entity* entity) override;
    void OnStart(::Entity* entity) override;
    using Command::OnFinished;
    void OnFinished(::Entity* entity, bool force) override;
};
