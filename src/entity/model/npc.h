/*
 * Adds to Actor the table data of an NPC, the server's record of it, its waiting drops and the
 * components for capture and interaction. The record is optional and decides readiness: until
 * SetDetailData fills it, ReadyForShow is false. Spawn state callbacks maintain ShowingSpawn, and
 * the end of the death state is passed on as a boss event.
 */
#pragma once
// Everything that the server places and that is no player's: people who talk, monsters, bosses, vehicles.
// Most fields come from its table row through ComponentStrategyNpc. npc.cpp; npc_death.cpp has its death and
// the warnings of its skills.

#include "entity/model/actor.h"
#include "entity/records/sync_data.h"

class CaptureTriggerCom;
class NpcInteractionCom;
class VoskStaticDataNPC;
class VoskStaticDataNpcQuestStateEle;

class DeathEffectConfig;

class Npc : public Actor {
  public:
    // From its table row.
    NPC_TYPE npcType = NPC_TYPE::INVALID;
    // Animation for the spawn; OnSpawn uses it only when spawnAction is null.
    std::string bornAction;
    bool hasDeadForm = false;
    const STimelineTrack* spawnAction = nullptr;
    int monsterType = 0;
    bool needTweenRotate = false;
    int forceId = 0;
    // Goes before smallBati for both the highlight and the break effect. With both false,
    // IsSpEmptyState is true from the start.
    bool bigBati = false;
    bool smallBati = false;
    // 0 or more forces the normal highlight; -1 lets the bati flags decide.
    int npcClassType = -1;
    bool isShowInMap = false;
    // When null, death shows no extra effect and a burst body uses the general crushed effect.
    const DeathEffectConfig* deadEffect = nullptr;
    int npcGuildID = 0;
    bool soulCatchable = false;
    bool captureable = false;
    int BossView = 0;
    // When null, quests neither hide this NPC nor change its animation.
    const VoskStaticDataNpcQuestStateEle* questStateInfo = nullptr;

    bool ShowingSpawn = false;  // its spawn presentation plays
    bool showAttachments = true;
    int noCache = 0;  // 1: its drops appear at once instead of at its death

    // Null before SetDetailData and after a reset. The pointer leads into this object, so it must
    // not be kept beyond either call.
    const SyncNpcData* DetailData() const { return detailData ? &*detailData : nullptr; }
    void SetDetailData(const SyncNpcData& data);
    NPC_TYPE GetNpcBossType() const { return npcType; }
    void ChangeRealAppreanceFHD(bool value);
    void BecomeActor(bool isActor);  // of a cutscene
    void ResetLayer();
    void AddDropItemDataToDropList(const DropItemData& data);
    void RemoveDropItemData(uint32_t dropId);
    void DropItem();
    // Such an NPC can be locked after its death, gets the capturable effect and is not thrown as a
    // ragdoll.
    bool CanLockInDead() const { return soulCatchable || captureable; }
    void ActivateNpcInteraction(bool value, int interactType);
    ::NpcInteractionCom* NpcInteractionCom() const { return npcInteractionCom; }
    ::CaptureTriggerCom* CaptureTriggerCom() const { return captureTriggerCom; }
    void OnDeathStateLeft(int) { TellBossEvent(BossEventType::DieFinish); }
    void OnSpawnStateEntered(int) { ShowingSpawn = true; }
    void OnSpawnStateLeft(int) { ShowingSpawn = false; }
    void OnDieEffect();
    void OnDieBodyCrush();

    void OnResetImp() override;
    bool ReadyForShow() override { return detailData.has_value(); }
    void LoadConfig() override;
    using Actor::ShowAppearance;
    void ShowAppearance(::EntityProxy* proxy) override;
    void ClearAppearance(bool force) override;
    void ShowRealAppearance() override;
    void OnAppearanceShow(engine::SceneObject* root, bool resetAnim) override;
    void OnSpawn() override;
    void OnRelive() override;
    bool IsSpawnShowing() override { return ShowingSpawn; }
    void Update() override;
    bool IsVisibleAffectByQuest() override { return questStateInfo != nullptr; }
    bool IsVisibleUnderQuest() override;
    bool IsVisible() override;
    void OnVisible(bool isAppear) override;
    void OnInvisible() override;
    bool IsLockable(bool deadLock) override;
    bool IsSpEmptyState() override;
    Bati_Highlight_Type GetBatiHighlightType() override;
    void UpdateSpEmptyState(bool isEmpty, bool isNew) override;
    void OnSpEmptyEffect(uint32_t sponsor_id) override;
    void OnDelete(float duration) override;
    void OnDie(bool dirty) override;
    void OnAfterDie() override;
    void OnSkillDie(SkillXContext* skillCtx) override;
    void OnServerDead() override;
    void ShowAlert(const VoskStaticDataSpellEle* spellEle, float time, uint32_t target_id, int target_x,
                   int target_y) override;
    void HideAlert() override;

  private:
    void TellBossEvent(BossEventType type);  // of bosses only
    engine::Routine ReturnToIdle();

    std::optional<SyncNpcData> detailData;
    // Whoever carries the lock warning, or 0 for nobody. An id is kept instead of a pointer
    // because the target may be gone when HideAlert looks for it.
    uint32_t lockAlertTargetUid = 0;
    bool useFHD = false;
    bool isActor = false;
    std::vector<DropItemData> dropItemDataList;
    ::CaptureTriggerCom* captureTriggerCom = nullptr;
    ::NpcInteractionCom* npcInteractionCom = nullptr;
    bool isQuestAnimating = false;
    bool isAnnounced_ = false;  // a boss appears and disappears in turn
    // Kept so that OnVisible can stop a return to idle that is still waiting.
    engine::RoutineHandle onVisibleCorotine;
    // Seconds, set by OnSkillDie and handed to the scripts when a dungeon boss dies.
    float dieDuration = 0;
    engine::Ref<engine::SceneObject> proxyRoot;
    // Means something only after OnAppearanceShow has had a root to read it from.
    int originalLayer = 0;
};
