#pragma once
// Goals that move and fight by turns: through a level to a point, and after the team's leader.

#include "combat/ai/battle_targets.h"

class AITarget_March : public AITarget_Composite {
  public:
    TARN_CLASS_ENUM(MarchMode, int32_t, NeverAttack, PassiveAttack, ActiveAttack)

    AITarget_March(Actor* owner, MarchMode marchMode, engine::Vec3 destination, float range,
                   BattleMode battleMode, int templateId)
        : AITarget_Composite(owner),
          marchMode(marchMode),
          destination(destination),
          maxRange(std::max(range, 1.0f)),
          battleMode(battleMode),
          templateId(templateId) {}
    void Activate() override;
    Status Update() override;
    bool CheckIfReach() const;

  private:
    void LookForEnemy();
    void WatchBattle(AITarget_AutoBattle& battle);

    MarchMode marchMode;
    engine::Vec3 destination;
    float maxRange;
    BattleMode battleMode;
    int templateId;
    std::optional<engine::Vec3> approached;  // where an enemy stood when the last walk to him began
    float recheckTimer = 0;                  // for which the fight has rested
    int sceneIdWhenActivate = 0;
};

class AITarget_FollowLeader : public AITarget_Composite {
  public:
    using AITarget_Composite::AITarget_Composite;
    void Activate() override;
    Status Update() override;
    void Terminate() override;

  private:
    void CheckActivation();
    void FollowInScene(int followJump);
    bool IsLeaderInScene() const;
    bool IsLeaderAttacking() const;
    bool IsLeaderAround(float range) const;
    void HelpLeader();

    float elapsed = 0;  // since the last look
};
