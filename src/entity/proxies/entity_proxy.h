#pragma once
// The scene object of an entity: its place, facing, trigger collider, overhead nodes and attached effects.
// The EntityManager takes proxies from a queue for each class, binds them both ways and parks them under an
// inactive object; none is destroyed in play, so whatever arrives late (effects, nodes, listeners) asks whose
// proxy it is now.
//
// A model is in sight when these three agree:
// - EntityProxy::Showed: it was asked for, since the entity's record has come and a level is played. Until then nobody
//   meets the proxy either: it has its place, but its collider is off.
// - EntityProxy::Visible: what Entity::IsVisible said at the last UpdateVisible. That asks for control flags and
//   for quests, the latter by Entity::IsVisibleUnderQuest.
// - Entity::IsVisibleAfterOptimized: the limit of visible roles has room for it.

#include <array>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/callback.h"
#include "engine/base/maths.h"
#include "engine/reflect/enum.h"
#include "engine/scene/component.h"
#include "hud/hud_node_type.h"

namespace TarnGame {
class HudNode;
}
namespace engine {
class Collider;
}
class BaseEffect;
class Command;
class Entity;
class MovePassiveCommand;
class SEffectItem;
class SkillCommand;

// Whoever carries effects; an effect takes itself off.
class IEffectBelong {
  public:
    virtual ~IEffectBelong() = default;
    virtual void RemoveEffect(BaseEffect* effect) = 0;
};

TARN_ENUM(ProxyEventType, int32_t, Destroy = 1, Relive = 2, Die = 4)
TARN_ENUM(SkillPlayMode, int32_t, InGame, InDress)
TARN_ENUM(ColliderType, int32_t, Capsule, Box)
enum class BindingSocket : int32_t;

class EntityProxy : public engine::Component, public IEffectBelong {
    TARN_TYPE(EntityProxy, engine::Component, "EntityProxy")
  public:
    uint32_t roleUid = 0;  // set with the collider
    float height = 0;
    float radius = 0;
    std::string proxyName;
    float soulDetectedRange = 0;
    bool debugCommand = false;  // traces moves, skills and places of its entity
    SkillCommand* runningSkillCommand = nullptr;
    MovePassiveCommand* runningMovePassiveCommand = nullptr;
    engine::Event<ProxyEventType> onProxyEvents;
    bool Recycled = false;  // it waits in the manager's queue

    bool Showed() const { return showed; }
    bool Visible() const { return visible; }
    void SetVisible(bool value);
    bool HudNodeVisible() const { return hudNodeVisible; }
    void SetHudNodeVisible(bool value) { hudNodeVisible = value; }
    engine::Collider* GetCollider() const { return collider.Get(); }

    void Created() override;
    void Destroyed() override;

    // --- Place
    void ApplyPosition(engine::Vec3 pos);
    void SetFaceDirection(int angle);                           // 1/8192 of a turn
    bool CheckDistance(engine::Vec3 other, float range) const;  // on the ground plane
    bool CheckDistance(const EntityProxy* other, float range) const;
    engine::Vec3 GetTargetDistancePoint(engine::Vec3 target, float rangeX, float rangeZ) const;
    engine::Vec3 GetTargetPosBetweenNpc(engine::Vec3 target, float length) const;

    // --- Collider
    void RefreshCollider();
    void SetCollider(bool enable);
    void UpdateCollider(ColliderType colliderType, engine::Vec3 center, float height, float radius,
                        std::string_view name);

    // --- Overhead nodes, which belong to the HudNodeManager
    void OccupyHud(TarnGame::HudNode* node);
    void UnOccupyHud(TarnGame::HudNode* node);
    void ReleaseAllOccupiedHud();
    void ForceClearOccupiedHud();
    TarnGame::HudNode* GetHudNode(HudNodeType type) const;

    // --- Effects. `callback` gets null when the effect couldn't be loaded; it isn't called for one that was
    // deleted before it arrived.
    using OnEffectAdded = std::function<void(BaseEffect*)>;
    void AddEffect(Entity* entity, const SEffectItem* effectItem, OnEffectAdded callback = {},
                   bool ignoreVisible = false);
    void DeleteEffect(const SEffectItem* effectItem, bool forceDelete = false);
    void ShowEffects();  // those that the player's settings allow
    void HideEffects();

    void SetRunningCommand(Command* command);
    void TriggerProxyEvent(ProxyEventType eventType) { onProxyEvents(eventType); }
    void BeforeDestroy();

    void RemoveEffect(BaseEffect* effect) override;
    virtual bool NeedTweenRotate() { return false; }
    virtual void Reset();
    virtual SkillPlayMode GetSkillPlayMode() { return SkillPlayMode::InGame; }
    virtual void ResetPosition(int x, int y, int face_direction);  // server units
    virtual void Show();
    virtual void Hide();
    virtual Entity* GetEntity();
    virtual engine::Transform* FindSocketTransform(BindingSocket socket) { return GetTransform(); }
    virtual engine::Transform* FindCustomSocketTransform(std::string_view boneName) { return GetTransform(); }
    virtual engine::Transform* FindWeaponTransform(std::string_view boneName) { return GetTransform(); }
    virtual void UpdateVisible(bool isAppear);
    virtual bool UpdatePosition(engine::Vec3 nextPos, float delta, bool doubleCheck);

  protected:
    struct LoadingEffect {
        uint32_t request;  // tells it from a later request for the same asset
        std::string path;
    };

    std::array<engine::Ref<TarnGame::HudNode>, static_cast<size_t>(HudNodeType::Total)> occupiedHuds;
    engine::Ref<engine::Collider> collider;
    bool showed = false;
    bool visible = true;
    bool visibleDirty = true;
    bool hudNodeVisible = true;
    std::vector<LoadingEffect> effectsLoading;
    std::vector<BaseEffect*> effectsLoaded;
    static inline uint32_t lastRequest_ = 0;
};
