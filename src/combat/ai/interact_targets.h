#pragma once
// Goals that do something with somebody or something: they lock it, walk there if they must, and let the tree
// "InteractTarget" approach it and act.

#include "combat/ai/ai_target.h"

class Doodad;

class AITarget_TalkNpc : public AITarget_Composite {
  public:
    AITarget_TalkNpc(Actor* owner, int sceneId, int npcId)
        : AITarget_Composite(owner), sceneId(sceneId), npcId(npcId) {}
    AITarget_TalkNpc(Actor* owner, uint32_t npcUid) : AITarget_Composite(owner), npcUid(npcUid) {}
    void Activate() override;
    Status Update() override;
    void Terminate() override;
    void Pause() override;

  private:
    int sceneId = 0;
    int npcId = 0;
    uint32_t npcUid = 0;  // 0: by its kind
    engine::Ref<engine::BehaviorTree> talkTree;
};

class AITarget_OperateDoodad : public AITarget_Composite {
  public:
    AITarget_OperateDoodad(Actor* owner, int sceneId, int doodadId, std::string_view questDestStr = {})
        : AITarget_Composite(owner), sceneId(sceneId), doodadId(doodadId), questDestStr(questDestStr) {}
    AITarget_OperateDoodad(Actor* owner, uint32_t doodadUid)
        : AITarget_Composite(owner), doodadUid(doodadUid) {}
    void Activate() override;
    Status Update() override;
    void Terminate() override;

  private:
    Doodad* Find() const;
    void WalkThere();
    void Operate(Doodad* doodad);  // takes the time that it needs
    Status OperateAfterWalk();
    bool IsOver();

    int sceneId = 0;
    int doodadId = 0;
    uint32_t doodadUid = 0;
    std::string questDestStr;
    engine::Ref<engine::BehaviorTree> talkTree;
    float operateTime = 1;
    float waitTime = 0;  // since the tree has ended
    int returns_ = 0;    // to what was still there
};
