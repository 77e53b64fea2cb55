#pragma once
// Plays a skill on a display actor: without dash, turn and the animation that ends it in a fight.

#include "entity/commands/command.h"

class SkillTimelineRequest;
enum class ActionGenre : int32_t;

class DressSkillCommand : public Command {
  public:
    SkillTimelineRequest* data = nullptr;  // owned

    ActionGenre GetActionGenre() const;
    bool IsLooping() const;

    void OnResetImp() override;
    void OnDeleteImp() override;
    bool IsBlocking() override;
    bool IsFinishedOnUpdate(::Entity* entity) override;
    void OnStart(::Entity* entity) override;
    using Command::OnFinished;
    void OnFinished(::Entity* entity, bool force) override;
    void OnConstruct() override;
    void OnDeconstruct() override;

  private:
    void Trace(::Entity* entity, std::string_view what) const;

    bool castFinished = false;
};
