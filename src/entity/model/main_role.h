#pragma once
// The player's own role. The client is the authority for its moves: it reports them to the server through
// ServerCom and ignores server moves of itself, but for forced stops and teleports.

#include <span>

#include "entity/model/role.h"

struct PoolAssetLoadState;
class ServerCom;

class MainRole : public Role {
  public:
    bool isTeleport = true;  // no fly-shoe teleport is under way
    int NpcGuildId = -1;
    int soulSensorLevel = 1;  // 0: senses nothing; 1 to 3: how far
    int soulDetectLevel = 1;
    engine::Ref<engine::Transform> AcceptEffect;  // shown when a drop is picked up
    int mountId = 0;

    bool IsSoulDetectable(const Entity* other) const;
    bool CanUseCaptureSpell() const;
    bool CheckMountCondition();
    bool CheckUnmountCondition(bool force);  // true when the scripts were asked to dismount
    void DoPickItems(std::span<const uint32_t> idArray);
    uint32_t GetProxyFacePosition() const;  // its facing, 8192 units a turn
    void OnAddTeleportEffect();
    void OnDeleTeleportEffect();
    void OnDeleFlyShoe();
    void OnAddItemDropGetEffect();
    void OnShowItemDropEffect();
    void OnDeleteItemDropGetEffect();
    void AddDropItemDataToDropList(const DropItemData& data);
    void ShowDPSInfo(Entity* target, int damage);

    void OnResetImp() override;
    bool CanLeaveFighting() override;
    void OnDelete(float duration) override;
    void OnAppearanceShow(engine::SceneObject* root, bool resetAnim) override;
    bool UseHighResAppearance() override { return true; }
    void Update() override;
    void SetBankName(std::string_view configBankName) override;
    void LoadBank() override;
    void UnLoadBank() override;
    void UpdatePositionToServer(bool stop) override;
    void SetUpdateMoveDirty() override { updateRunDirty = true; }
    void UpdateMoveToServer(engine::Vec3 move) override;
    void SendSpellCast(int spellId, uint32_t targetId, int targetX, int targetY,
                       bool releaseAccumulate) override;
    void SendSpellCancel() override;
    void OperateDoodad(uint32_t doodadId, const STimelineTrack* react) override;
    void ForceStopMove(engine::Vec3 pos, int angle) override;
    void TeleportTo(engine::Vec3 pos, int angle) override;
    void MoveToFromServer(int, int, int, int, int) override {}
    void StopMove(engine::Vec3, int) override {}
    void MoveForwardFromServer(int, int) override {}
    void UpdateHpPercent(float hp_percent) override;
    void OnTransformMove(engine::Vec2 start, engine::Vec2 end, float duration) override;
    void OnQuestMoveStart(engine::Vec3 dest) override;
    void OnQuestMoveEnd() override;
    void UpdateSpEmptyState(bool isEmpty, bool isNew) override;
    void OnSpEmptyEffect(uint32_t sponsor_id) override;

  private:
    ServerCom* serverCom = nullptr;
    float maxIgnoreRange = 2;
    float minMoveAngle = 6;
    float paramOffset = 0.05f;
    engine::Vec3 lastRunPos{0};
    engine::Vec3 lastRunDir{0};
    float lastRunWay = 0;  // how far others see him run by that report
    bool updateRunDirty = true;
    uint64_t updatedIn_ = 0;  // the frame
    float lastSpellTime = -1;
    std::shared_ptr<PoolAssetLoadState> acceptLoadState;
    float lastDamageTime = -1;
    float totalDamageTime = 0;
    int totalDamage = 0;
    int combo = 0;
};
