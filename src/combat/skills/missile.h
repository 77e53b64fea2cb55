/*
 * Splits a missile into a Missile, which holds the data, and a MissileProxy, its body in the
 * scene. Each keeps a handle to the other. The body drives the start: its Reset asks the Missile
 * to load the table row and then to show itself, and the Missile in turn starts the effect routine
 * on the body.
 */
#pragma once
// Something that a spell has sent off and that the server moves by itself: a bolt, or a place that will be struck.

#include <optional>

#include "core/pool.h"
#include "entity/model/entity.h"
#include "entity/proxies/entity_proxy.h"

class MissileProxy;
class VoskStaticDataMissileEle;

struct MissileAppearData {
    uint32_t missile_id = 0;
    uint32_t owner_id = 0;
    int missile_template_id = 0;
    int x = 0;
    int y = 0;
    uint32_t remain_frame = 0;
    int face_direction = 0;
    int dest_x = 0;
    int dest_y = 0;
};

class Missile : public Entity {
  public:
    // Null before SetAppearData and after a reset. It points into this missile, so it should not
    // be kept.
    const MissileAppearData* AppearData() const { return appearData ? &*appearData : nullptr; }
    void SetAppearData(const MissileAppearData& data);  // also its UID
    MissileProxy* Proxy() const;
    void SetProxy(MissileProxy* value);  // links both ways
    // Null until LoadConfig has found the row for the template id.
    const VoskStaticDataMissileEle* MissileEle() const { return missileEle; }
    void ShowAppearance(MissileProxy* proxy);

    void OnResetImp() override;
    ::EntityProxy* EntityProxy() override;
    void LoadConfig() override;
    void SyncAttackDamage(int spell_id, int spell_level, int spell_rune, uint32_t series_id,
                          DamageInfo* damageInfo, uint32_t sponsor_id) override;

  private:
    std::optional<MissileAppearData> appearData;
    engine::Ref<MissileProxy> proxy;
    const VoskStaticDataMissileEle* missileEle = nullptr;
};

class MissileProxy : public EntityProxy {
    TARN_TYPE(MissileProxy, EntityProxy, "MissileProxy")
  public:
    ::Missile* Missile() const { return missile.Get(); }
    // Sets this end only; Missile::SetProxy calls it to complete the link.
    void SetMissile(::Missile* value) { missile = value; }
    engine::Routine ShowEffect(const VoskStaticDataMissileEle* row);

    void Reset() override;
    void Show() override;
    // Also ends a ShowEffect that is still waiting out its delay, so the missile's effect does not
    // appear afterwards.
    void Hide() override { StopAllRoutines(); }
    Entity* GetEntity() override { return missile.Get(); }
    void Update() override;

  private:
    PoolRef<::Missile> missile;
};
