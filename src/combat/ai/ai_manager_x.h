#pragma once
// Plays for the player: runs one target each frame and may keep a second one that waits until a short errand is
// done. Interrupts (a cutscene, a guide, a broken connection) hold it; so do the player's hands. The scripts hear of
// every change.

#include <map>

#include "combat/ai/ai_target.h"
#include "core/i_game_flow.h"
#include "core/singleton.h"

class AIManagerX : public VoskSingleton<AIManagerX>, public IGameFlow {
    TARN_TYPE(AIManagerX, VoskSingleton, "AIManagerX")
  public:
    float InterruptResumeTime = 0.2f;  // seconds for which an interrupt holds on after it was lifted
    bool debugEnable = false;          // traces interrupts and targets
    bool SemiInterrupted = false;      // interactions and jumps wait; the rest goes on

    // --- Starting. Whatever runs is stopped, or waits where that is its kind.
    void AddTarget_AutoQuest();
    void AddTarget_Trustee(int state);
    void AddTarget_SwitchTrustee();
    void AddTarget_StopTrustee();
    void AddTarget_AutoBattle(int state);
    void AddTarget_Attack();
    void AddTarget_FollowLeader();
    void AddTarget_TalkNpc(int npcTemplateId, int sceneId);
    void AddTarget_TalkNpc(uint32_t npcUid);
    void AddTarget_KillMonster(int npcTemplateId, int sceneId);
    void AddTarget_FindNpc(int npcTemplateId, int sceneId, float maxRange);
    void AddTarget_FindDoodad(int doodadTemplateId, int sceneId, float maxRange);
    void AddTarget_MoveDest(int sceneId, int placeId, float maxRange);
    void AddTarget_GoTo(int sceneId, engine::Vec3 place);
    void AddTarget_AutoGetDropItem();
    void AddTarget_OperateDoodad(uint32_t doodadUid);
    void AddTarget_OperateDoodad(int doodadTemplateId, int sceneId);
    void AddTarget_MoveTo(float x, float y, float z);
    void AddTarget_March(float x, float y, float z, int templateId);
    void AddTarget_ContinueAttack(int state, int skillId);

    // --- Stopping
    void StopRunningTarget();
    void StopAI();      // also what waits
    void StopAutoAI();  // since the player steers; fighting only rests for some seconds
    void StopAutoAIBySkill();

    // --- What runs
    bool IsAutoQuest() const;
    bool IsTrustee() const;
    bool IsTrusteeWaiting() const;  // while he fetches something
    bool IsFollowLeader() const;
    bool IsMarch() const;
    bool IsAutoPick() const;
    bool IsAutoContinueAttack() const;
    bool IsAutoTalkNpc() const { return IsAutoTalkNpcTarget(runningTarget.get()); }
    bool IsAutoBattle() const { return IsAutoBattleTarget(runningTarget.get()); }
    bool IsAttackingTarget() const;
    static bool IsAutoBattleTarget(const AITarget* target);
    static bool IsAutoTalkNpcTarget(const AITarget* target);
    bool IsRunning() const { return runningTarget && runningTarget->isActive(); }
    bool IsRunnable();

    // --- Holding it
    void SleepAITime(float seconds) { aiSleepTime += seconds; }
    void ClearAISleepTime() { aiSleepTime = 0; }
    void SleepAutoBattle(bool on) { sleepAutoBattle = on; }  // kept for the scripts
    bool GetSleepAutoBattleState() const { return sleepAutoBattle; }
    void InterruptAI(std::string_view name, bool on);
    void InterruptAI(float seconds) { interruptLeftTime = seconds; }
    bool CheckInterrupts(bool log);  // true: it must wait

    void OnEntityDisappear(uint32_t uid);
    void ShowAutoTip(bool show, const AITarget* target);
    engine::Transform* BehaviorRoot();
    engine::BehaviorTree* GetBehaviorTree(std::string_view treeName);  // shared by all; null: there is none

    void OnEnterGame() override;
    void OnLeaveGame() override { StopAI(); }  // the next role begins by himself
    void OnSceneFinished() override {}
    void OnSceneUnloaded() override;
    void OnSceneLoaded() override {}
    void Update() override;
    // What has ended may still be on the call stack, so it lives until the next frame.
    void Bury(std::unique_ptr<AITarget> target) { ended_.push_back(std::move(target)); }

  private:
    void Run(std::unique_ptr<AITarget> target);
    template <class T, class... Args>
    void Start(Args&&... args);
    void StopAndStand();
    void Hang();
    void HangBattleOrStop();
    void ForgetHanging(bool (*isMeant)(const AITarget*));
    bool HasBlockingInterrupt(bool log) const;
    void TellIdlePlace(Actor& player);
    void TellPreviewPath(Actor& player);

    std::map<std::string, float, std::less<>> interrupts;  // -1: on; else when it was lifted
    std::unique_ptr<AITarget> runningTarget;
    std::unique_ptr<AITarget> hangingTarget;
    std::vector<std::unique_ptr<AITarget>> ended_;  // while they may be on the call stack
    const AITarget* terminating_ = nullptr;
    engine::Ref<engine::SceneObject> behaviorRoot;
    float interruptLeftTime = 0;
    float aiStartLeftTime = 0;
    float aiSleepTime = 0;
    bool sleepAutoBattle = false;
    float idlePlaceAILeftTime = 0;
    float pathMovePlaceTimer = 0;
    float pathIdlePlaceTimer = 0;
};
