#pragma once
// Whatever the server places in the world: roles, NPCs, pets, doodads, drops, missiles. Pooled: one object
// serves many server objects in a run, so hold it over frames as a PoolRef only. The EntityManager takes it
// from its pool, registers it under its UID, binds it to a proxy (its scene object) and gives it back when it
// disappears.
//
// Its components stay with the object across reuse; the three strategies are shared by all entities of a
// kind.

#include <array>
#include <string_view>
#include <vector>

#include "entity/model/entity_com.h"
#include "entity/records/entity_enums.h"

namespace engine {
class SceneObject;
}
class AppearanceXXCom;
class BaseSkillRequest;
class ComponentStrategy;
class DamageInfo;
class EffectCom;
class EntityProxy;
class InteractStrategy;
class LooksCom;
class SensorCom;
class SkillStrategy;
enum class AppearanceIdentity : int32_t;

class Entity : public SelfRecyleObject {
  public:
    // What a loaded model needs once before it is played, spread over frames.
    enum WarmUpSpec { Anim = 0, Total = 1 };

    static inline int global_entity_id = 0;  // how many entities have been handed out since the start

    uint32_t UID = 0;
    int EntityId() const { return entity_id; }  // tells this use of the object from all others

    bool IsDead() const { return isDead; }
    bool IsDeadByServer() const { return isDeadByServer; }
    void SetIsDeadByServer(bool value);  // also refreshes the proxy's collider
    bool Deleted() const { return deleted; }
    // Under the limit of visible roles, which hides pets and doubles with their role.
    virtual bool IsVisibleAfterOptimized() const { return isVisibleAfterOptimized; }
    int SoulLevel() const { return soulLevel; }
    void SetSoulLevel(int value);  // 1 at least

    ::AppearanceXXCom* AppXXCom() const { return appXXCom; }
    ::LooksCom* LooksCom() const { return looksCom; }
    ::EffectCom* EffectCom() const { return effectCom; }
    ::SkillStrategy* SkillStrategy() const { return skillStrategy; }
    ::InteractStrategy* InteractStrategy() const { return interactStrategy; }
    ::ComponentStrategy* ComponentStrategy() const { return componentStrategy; }

    // A component of class T from its pool. Each type once: test the cached pointer first.
    template <class T>
    T* AddCom() {
        T* com = SelfRecycleObjectPool<T>::Instance()->SpawnObject();
        Attach(com);
        return com;
    }
    EntityCom* GetCom(EntityComType type) const;  // throws when there is none
    // Likewise. The component is as new then, and stays with the object, whose classes go on working with it.
    void RemoveCom(EntityComType type);

    static uint32_t GetOwnerId(uint32_t entity_id) { return entity_id & 0x0FFFFFFF; }
    void RegisterWarmUpMe(int spec);

    void OnResetImp() override;
    using SelfRecyleObject::OnDelete;

    virtual bool ReadyForShow() { return true; }
    virtual bool IsVisibleAffectByQuest() { return false; }
    virtual bool IsVisibleUnderQuest() { return true; }
    virtual bool IsVisible() { return true; }
    virtual void SetVisibleAfterOptimized(bool visible) { isVisibleAfterOptimized = visible; }
    virtual ::EntityProxy* EntityProxy() { return nullptr; }
    virtual bool IsFriend() { return false; }
    virtual bool IsLockable(bool deadLock) { return false; }
    virtual bool IsTransforming() { return false; }
    virtual void LoadConfig() {}
    virtual void SetLocked(bool locked);
    virtual bool IsSpawnShowing() { return false; }
    virtual bool CanLeaveFighting() { return true; }
    virtual void PushSkillRequest(BaseSkillRequest* request) {}
    virtual void Update() {}
    virtual void OnDelete(float duration);  // leaves the world: cleans the components for the next use
    virtual void SyncAttackDamage(int spell_id, int spell_level, int spell_rune, uint32_t series_id,
                                  DamageInfo* damageInfo, uint32_t sponsor_id) {}
    virtual void OnSkillDamage(int hp_change, uint32_t series_id, DamageInfo* damageInfo,
                               uint32_t sponsor_id);
    virtual void SetBankName(std::string_view configBankName) {}
    virtual void LoadBank() {}
    virtual void ClearAppearance(bool force) {}
    virtual void ShowRealAppearance() {}
    virtual void OnAppearanceNodeLoaded(engine::SceneObject* rootObject, AppearanceIdentity identity) {}
    virtual void OnAppearanceShow(engine::SceneObject* rootObject, bool needInitAnim) {}
    virtual void WarmUp(int spec) {}

  protected:
    bool isDead = false;
    bool isDeadByServer = false;
    int entity_id = 0;
    bool deleted = false;
    bool isVisibleAfterOptimized = true;
    int soulLevel = 0;
    // Filled by the class that adds the component.
    ::AppearanceXXCom* appXXCom = nullptr;
    ::LooksCom* looksCom = nullptr;
    ::SensorCom* sensorCom = nullptr;
    ::EffectCom* effectCom = nullptr;
    ::SkillStrategy* skillStrategy = nullptr;
    ::InteractStrategy* interactStrategy = nullptr;
    ::ComponentStrategy* componentStrategy = nullptr;

  private:
    void Attach(EntityCom* com);

    std::array<EntityCom*, static_cast<size_t>(EntityComType::Count)> comDic = {};
};
