#pragma once
// The scene object of a dropped item: loads its model, lets it fly in an arc to where it rests, shows its
// name, and is picked up when the main role walks into it.

#include "core/pool.h"
#include "engine/physics/trigger_listener.h"
#include "entity/proxies/entity_proxy.h"

class AnimatorHelper;
class DropItem;
struct PoolAssetLoadState;

class DropItemProxy : public EntityProxy, public engine::TriggerListener {
    TARN_TYPE(DropItemProxy, EntityProxy, "DropItemProxy")
  public:
    int IsShowItemName = 0;
    std::string ItemDropName;
    std::string Color;
    int DropNameHigh = 0;
    bool Getting = false;  // its pick-up is under way
    std::string ID;
    bool HaveAppearanceID = false;
    float DropItemAniSpeed = 0;
    float DropItemDelayTime = 500;  // milliseconds
    bool IsCanAutoPickItem = false;

    ::DropItem* DropItem() const;
    void SetDropItem(::DropItem* value);
    std::string GetItemDropName() const { return ItemDropName; }
    int GetIsShowItemName() const { return IsShowItemName; }
    void SetUnDetectedable(bool needResume);  // the item detection passes over it
    void SetDetectedable();
    void ShowStar();
    void ShowEffect();
    int GetItemColor() const;  // _Color_Type, -1 without a row
    int GetItemStar() const;
    std::string GetItemServerType() const;
    int GetItemClientType() const;
    const SEffectItem* GetEffectItem() const;
    bool IsNewbieDropItem() const;
    float GetDropItemDelayPickTime() const;
    bool IsMainRoleClose(engine::Collider& other) const;

    void Started() override;
    void TriggerEntered(engine::Collider& other) override;
    void TriggerLeft(engine::Collider&) override {}
    void Reset() override;
    void Show() override;
    void Hide() override;
    Entity* GetEntity() override;
    virtual void ShowItem();

  private:
    void OnModelLoaded(engine::SceneObject* object, engine::Vec3 rest, float scale, const std::string& path);
    void SwitchAnim(bool idle);
    void DelayMove(const PoolRef<::DropItem>& drop);
    engine::Routine Fly();
    engine::Routine SetDetectedableDelay();
    void DelayToGetDropItem();

    engine::Vec3 endPos{0};
    float speed = 3;
    float bezierHeight = 6;
    engine::RoutineHandle delayRoutine;
    std::shared_ptr<PoolAssetLoadState> loadState;
    PoolRef<::DropItem> dropItem;
    engine::Ref<AnimatorHelper> dropItemAnimator;
    engine::Ref<engine::Transform> starTrans;
    const SEffectItem* effect = nullptr;
};
