#pragma once
// The server reports life, damage and death of a target before the client's blow lands. They wait here until
// the hit that shows them, or for 1.5 s.

#include <vector>

#include "entity/model/entity_com.h"

class Actor;
class SkillXContext;

TARN_ENUM(SpellCacheType, int32_t, Invalid, HpChange, Damage, Die, SpChange)

class SpellCacheItem {
  public:
    float timeStamp = 0;  // since when it waits
    bool isLate = false;  // it waits no longer, and neither does what was told before it

    static SpellCacheItem AssignDamage(uint32_t char_id, int hp_change, uint32_t series_id);
    static SpellCacheItem AssignDie(uint32_t char_id);
    static SpellCacheItem AssignHpChange(uint32_t char_id, int64_t cur_hp, int64_t max_hp);
    static SpellCacheItem AssignSpChange(uint32_t char_id, int cur_sp, int max_sp);

    SpellCacheType CacheType() const { return cacheType; }
    uint32_t SeriesId() const { return seriesId; }
    void TakeEffectOn(Actor* actor, SkillXContext* skillCtx);

  private:
    friend class SpellCacheCom;
    SpellCacheType cacheType = SpellCacheType::Invalid;
    uint32_t charId = 0;
    int64_t curHp = 0;
    int64_t maxHp = 0;
    int hpChange = 0;
    uint32_t seriesId = 0;
};

class SpellCacheCom : public EntityCom {
  public:
    static constexpr float longestWait = 1.5f;  // seconds

    void PushCacheItem(Actor* actor, SpellCacheItem item);
    void CheckoutCacheItem(Actor* actor, SkillXContext* skillCtx, bool damageUseOut);
    void Update(Actor* actor) { ClearOutCacheItem(actor); }

    EntityComType ComType() const override { return EntityComType::SpellCache; }
    void OnResetImp() override { cacheList.clear(); }

  private:
    void ClearOutCacheItem(Actor* actor);
    void ShowFirst(Actor* actor);
    std::vector<SpellCacheItem> cacheList;  // a deque would ask for memory as it moves on
};
