#pragma once
// Plays a skill timeline on a treasure.

#include "combat/timeline/base_skill_request.h"
#include "entity/model/treasure.h"

class TreasureTimelineRequest : public BaseSkillRequest {
  public:
    PoolRef<Treasure> weapon;  // the executor, set after Assign

    void Null() override;
    void OnStart() override;
    bool IsFinishedOnUpdate(float runningTime, float deltaTime) override;
    void SetAnimatorSpeed(float speed) override;
    void DoActionX(::ActionStage stage, std::string_view actionName) override;
    engine::Transform* GetExecutorTransform() override;

  private:
    size_t fired_ = 0;  // so many of the items
};
