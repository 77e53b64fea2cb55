#pragma once
// The player's own fighting: whom he has locked, which spell of a chain a press casts, and what the server is asked.

#include "core/i_game_flow.h"
#include "core/pool.h"
#include "core/singleton.h"
#include "entity/model/entity.h"

class EntityProxy;
class VoskStaticDataSpellEle;

class SkillMonitor : public VoskSingleton<SkillMonitor>, public IGameFlow {
    TARN_TYPE(SkillMonitor, VoskSingleton, "SkillMonitor")
  public:
    // Kept for the scripts, too.
    const VoskStaticDataSpellEle* AutoSkillEle = nullptr;  // of the last automatic attack
    bool offlineMode = false;
    float elapsedTime = -1;     // how long the player has stood idle; negative: not counted
    float lastActiveTime = -1;  // and had when he cast last
    int lastStage = 0;
    int lastSkillId = 0;         // the head of the chain
    int currentCombo = 0;        // how far in it
    float maxInteractRange = 1;  // in which a target is looked for
    int PKMode = 1;
    int pkColor = 0;

    Entity* LockedTarget() const { return lockedTarget.Get(); }
    const VoskStaticDataSpellEle* SkillEle() const { return skillEle; }
    void SetSkillEle(const VoskStaticDataSpellEle* row);

    // --- Targets
    bool LockTarget(Entity* entity);
    void LostLockTarget(uint32_t uid);  // 0: whoever it is
    bool IsValidDistanceLockTarget(const EntityProxy* proxy) const;
    void SelectNextCreature();
    bool SelectTargetRole(uint32_t uid);
    void CaptureEventTrigger(uint32_t uid, bool isShow);
    void OnSceneRefresh() { targetDirty = true; }
    void OnActorShow(uint32_t uid);

    // --- Casting
    void TryTriggerSkill(int skillId, bool isManual);
    bool IsInReach(const VoskStaticDataSpellEle* row) const;  // the locked target, for that spell
    void TriggerAttack(int skillId);
    int GetAutoSkillNo();  // 0: none

    void OnEnterGame() override {}
    void OnLeaveGame() override;
    void OnSceneFinished() override {}
    void OnSceneUnloaded() override {}
    void OnSceneLoaded() override {}
    void Update() override;

  private:
    bool CanTriggerSkill(const VoskStaticDataSpellEle* row) const;
    bool FindTarget(const VoskStaticDataSpellEle* row);
    void TriggerSkill();
    int NextOfChain();
    void Cast(int spellId);
    void PlayLocally(const VoskStaticDataSpellEle* row);
    bool NotifyServerSpellInfo(const VoskStaticDataSpellEle* row, bool releaseAccumulate);

    uint32_t lastTargetUid = 0;
    bool targetDirty = false;  // to be locked again when it shows
    PoolRef<Entity> lockedTarget;
    const VoskStaticDataSpellEle* skillEle = nullptr;
    float comboPeriod = -1;     // in which the same press goes on with the chain
    bool manualAttack = false;  // automatic play walks to the target of a press
};
