#pragma once
// Goals that get the actor to a place: in this level, or in another one first.

#include "combat/ai/ai_target.h"

// What a move looks for; it ends where that is found.
TARN_ENUM(AbortType, int32_t, None, Npc, Doodad, QuestPoint, NpcInDead, StartInPoint)

class AITarget_MoveTo : public AITarget {
  public:
    // A zero destination: where the level has what is looked for.
    AITarget_MoveTo(Actor* owner, engine::Vec3 destination, AbortType abortType, int templateId,
                    float maxRange = 0);

    void UpdateDestination(engine::Vec3 place);

    void Activate() override;
    Status Update() override;
    void Terminate() override;

  private:
    bool CheckComplete();
    bool IsFound();
    bool IsThere() const;
    void FindDestination();
    void FindNpcPlace();
    void UpdateTeleport();
    void RetryWhenStuck();

    static constexpr int MaxRetryTimes = 3;
    engine::Vec3 destination;
    AbortType abortType;
    int templateId;
    float maxRange;
    float CheckInterval;
    float leftCheckTime = 0;
    float retryCheckTime = 0;
    int retryTimes = 0;
    float npcInteractDis;      // from an NPC, where the actor stops
    float defalutInteractDis;  // around that point, what counts as there
};

class AITarget_MoveDest : public AITarget_Composite {
  public:
    AITarget_MoveDest(Actor* owner, int sceneId, AbortType abortType, int templateId);
    AITarget_MoveDest(Actor* owner, int sceneId, AbortType abortType, int templateId, engine::Vec3 staticPos);
    AITarget_MoveDest(Actor* owner, int sceneId, AbortType abortType, int templateId, float maxRange);
    void Activate() override;
    Status Update() override;

  private:
    int sceneId;
    AbortType abortType;
    int templateId;
    float maxRange = 0;
    engine::Vec3 staticPos{0};
    int sceneIdWhenActivate = 0;
};

class AITarget_JumpScene : public AITarget_Composite {
  public:
    AITarget_JumpScene(Actor* owner, int sceneId, int sceneSubId = 0)
        : AITarget_Composite(owner), sceneId(sceneId), sceneSubId(sceneSubId) {}
    void Activate() override;
    Status Update() override;

  private:
    void ActivateAnew();  // in the next step when it can't be now
    void JumpScene();
    void JumpToPlane();
    void Ask(std::string_view function);  // the player answers in a window
    bool IsThere() const;

    int sceneId;
    int sceneSubId;            // of maps with several lines
    engine::Vec3 moveDest{0};  // from where it jumps into a plane; zero: nowhere special
    float jumpRange = 5;
    float waitTime = 0;
    float standingTime_ = 0;  // since he last walked or was asked, also over several tries
    bool autoJump = false;    // asked again when nothing happens
    int sceneIdWhenActivate = 0;
};
