#pragma once
// Goals that fight, and those that pick up, capture and cast.

#include "combat/ai/ai_target.h"

class VoskStaticDataSpellEle;

TARN_ENUM(BattleMode, int32_t, Explicit, Npc_Random, Npc)  // whom the player locked; anybody; one kind of NPC

// What the scripts' OnSwitchTrustee hears: the client fights by itself, is only ready to, or does neither.
constexpr int fights = 1, hostsPlay = 2, playsNothing = 3;

class AITarget_AutoBattle : public AITarget {
  public:
    AITarget_AutoBattle(Actor* owner, BattleMode mode, int templateId)
        : AITarget(owner), battleMode(mode), templateId(templateId) {}

    const BattleMode battleMode;
    bool needStop = false;  // ends when its present fight is over
    bool IsBattleIdle() const { return !IsTreeRunning(battleTree.Get()); }

    void Activate() override;
    Status Update() override;
    void Terminate() override;
    void Pause() override;
    void Pend(float seconds) override;
    void OnEntityDisappearImp(uint32_t uid) override;
    // For goals that wait for somebody to fight. False: it is no fight that found nobody.
    static bool TryAgain(AITarget* target);

  private:
    Actor* ChooseTarget();
    Actor* FindNewTarget(Actor* start) const;
    void Attack(Actor* target);

    int templateId;
    engine::Ref<engine::BehaviorTree> battleTree;
    float leftCheckTime = 0;
    PoolRef<Actor> lastTarget;
};

// The same spell again and again.
class AITarget_AutoContinueAttack : public AITarget {
  public:
    AITarget_AutoContinueAttack(Actor* owner, int skillId);
    void Activate() override;
    Status Update() override;

  private:
    void Cast();
    bool LockSomebody();

    float preparingTime = 0;
    int preparingSkillId;
    const VoskStaticDataSpellEle* spellEle;
    float attackSpaceTime;
    float attackTargetRange;
};

class AITarget_AutoGetDropItem : public AITarget_Composite {
  public:
    using AITarget_Composite::AITarget_Composite;
    void Activate() override;
    Status Update() override;
    void Terminate() override;

  private:
    void GiveUpNearest();

    static constexpr float minDisBetweenDropItem = 1;  // the item manager picks up from there
    static constexpr float maxRange = 10;
    float retryCheckTime = 0;
    float standingTime_ = 0;  // since he last walked
};

// Casts a spell. The quest that asks for it needs a moment to hear of it, else it would be cast again at once.
class AITarget_AddAura : public AITarget {
  public:
    AITarget_AddAura(Actor* owner, int /*sceneId*/, int spellId) : AITarget(owner), spellId(spellId) {}
    void Activate() override;
    Status Update() override;

  private:
    int spellId;
    float waitTime = 0;
};

// Reaches a monster, kills it and takes its soul.
class AITarget_CaptureSoul : public AITarget_Composite {
  public:
    AITarget_CaptureSoul(Actor* owner, int sceneId, int templateId)
        : AITarget_Composite(owner), sceneId(sceneId), templateId(templateId) {}
    void Activate() override;
    Status Update() override;
    void Terminate() override;

  private:
    Status CaptureOrKill();

    int sceneId;
    int templateId;
    engine::Ref<engine::BehaviorTree> talkTree;
    float waitTime = 0;
};

// Fights the monsters of a kind, wherever they are. It doesn't end by itself.
class AITarget_KillMonster : public AITarget_Composite {
  public:
    AITarget_KillMonster(Actor* owner, int sceneId, int monsterId, std::string_view questDestStr = {});
    void Activate() override;
    Status Update() override;

  private:
    Status PlanAnew();
    bool IsMonsterNear() const;

    int sceneId;
    int monsterId;
    std::string questDestStr;
    float maxLockTargetDistance;
};

// Plays on its own: the quest's monsters, whoever is near, or on through the level.
class AITarget_Trustee : public AITarget_Composite {
  public:
    using AITarget_Composite::AITarget_Composite;
    void Activate() override;
    Status Update() override;
    void Terminate() override;
    void Pend(float seconds) override;

  private:
    void AssignTask();
    bool FightForQuest();

    float activeTime = 0;
    bool isBattle = false;
    int autoFight = 3;  // the code that the scripts were told last
};
