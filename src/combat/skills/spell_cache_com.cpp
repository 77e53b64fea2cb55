/*
 * Keeps the results reported for one target in a single list, in order of arrival, and decides
 * when they take effect. PushCacheItem applies a result at once or queues it; CheckoutCacheItem
 * releases a damage and what stands behind it when a hit of the same series lands;
 * ClearOutCacheItem, run from Update, shows from the front what has waited too long. An entry
 * leaves the list before it is applied, because applying it may clear the list.
 */
#include "combat/skills/spell_cache_com.h"

#include <array>
#include <memory_resource>

#include "combat/skills/skill_contexts.h"
#include "combat/skills/skill_manager.h"
#include "core/log.h"
#include "engine/base/time.h"
#include "entity/model/actor.h"
#include "world/game.h"

SpellCacheItem SpellCacheItem::AssignDamage(uint32_t char_id, int hp_change, uint32_t series_id) {
    SpellCacheItem item;
    item.cacheType = SpellCacheType::Damage;
    item.charId = char_id;
    item.hpChange = hp_change;
    item.seriesId = series_id;
    return item;
}

SpellCacheItem SpellCacheItem::AssignDie(uint32_t char_id) {
    SpellCacheItem item;
    item.cacheType = SpellCacheType::Die;
    item.charId = char_id;
    return item;
}

SpellCacheItem SpellCacheItem::AssignHpChange(uint32_t char_id, int64_t cur_hp, int64_t max_hp) {
    SpellCacheItem item;
    item.cacheType = SpellCacheType::HpChange;
    item.charId = char_id;
    item.curHp = cur_hp;
    item.maxHp = max_hp;
    return item;
}

SpellCacheItem SpellCacheItem::AssignSpChange(uint32_t char_id, int cur_sp, int max_sp) {
    // The values go into curHp and maxHp, so only cacheType tells which kind they are.
    SpellCacheItem item = AssignHpChange(char_id, cur_sp, max_sp);
    item.cacheType = SpellCacheType::SpChange;
    return item;
}

void SpellCacheItem::TakeEffectOn(Actor* actor, SkillXContext* skillCtx) {
    switch (cacheType) {
        case SpellCacheType::HpChange:
            // 300 of 1200 gives 0.25; a maximum of 0 gives 0 instead of a division by it.
            actor->UpdateHpPercent(maxHp > 0 ? static_cast<float>(curHp) / static_cast<float>(maxHp) : 0);
            game::CallFight("OnSyncBattleHp", charId, curHp, maxHp);
            break;
        case SpellCacheType::SpChange:
            game::CallFight("OnSyncBattleSp", charId, curHp, maxHp);
            break;
        case SpellCacheType::Die:
            if (actor->IsDeadByServer()) actor->OnSkillDie(skillCtx);  // he may be alive again
            break;
        case SpellCacheType::Damage:
            // Matters for an entry still in the list: a hit that doesn't use the damage up starts
            // its wait anew.
            timeStamp = engine::Time::Now();
            break;
        case SpellCacheType::Invalid:
            break;
    }
}

// Whatever comes behind a damage waits for it, so that the results of a target keep their order.
void SpellCacheCom::PushCacheItem(Actor* actor, SpellCacheItem item) {
    // Showing an entry may end the actor, so each round asks self before it looks at the list.
    const PoolRef<Actor> self(actor);
    while (item.isLate && self && !cacheList.empty()) ShowFirst(actor);
    if (!self) return;
    // Only a damage opens the queue. A death that finds the list empty has nothing to wait for.
    if (cacheList.empty() && item.cacheType != SpellCacheType::Damage)
        return item.TakeEffectOn(actor, nullptr);
    item.timeStamp = engine::Time::Now();
    cacheList.push_back(item);
}

// With D1, Hp, D2, Hp, Die in the list, a hit for D2 releases the last Hp and Die, drops the first
// Hp as outdated and leaves D1 waiting.
void SpellCacheCom::CheckoutCacheItem(Actor* actor, SkillXContext* skillCtx, bool damageUseOut) {
    const auto found = std::find_if(cacheList.begin(), cacheList.end(), [&](const SpellCacheItem& item) {
        return item.cacheType == SpellCacheType::Damage && item.seriesId == skillCtx->SeriesId();
    });
    if (found == cacheList.end()) return;
    if (!damageUseOut) return found->TakeEffectOn(actor, skillCtx);
    // Taken out before it is applied: a death may reset the actor, and the list with it.
    std::array<std::byte, 1024> room;
    std::pmr::monotonic_buffer_resource memory(room.data(), room.size());
    std::pmr::vector<SpellCacheItem> released(&memory);
    bool hasDied = false;
    const auto first = cacheList.erase(found);
    auto last = first;
    // The next damage keeps its own followers back, unless a death has gone by: then the rest of
    // the list goes too.
    for (; last != cacheList.end() && (hasDied || last->cacheType != SpellCacheType::Damage); ++last) {
        hasDied |= last->cacheType == SpellCacheType::Die;
        released.push_back(*last);
    }
    // Kept as a number, since the erase below invalidates first.
    const auto before = first - cacheList.begin();
    cacheList.erase(first, last);
    // Of two blows that cross, the later result counts: life doesn't go back to what the other one left.
    const auto isOutdated = [&](const SpellCacheItem& item) {
        return (item.cacheType == SpellCacheType::HpChange || item.cacheType == SpellCacheType::SpChange) &&
               std::any_of(released.begin(), released.end(),
                           [&](const SpellCacheItem& newer) { return newer.cacheType == item.cacheType; });
    };
    const auto end = cacheList.begin() + before;
    cacheList.erase(std::remove_if(cacheList.begin(), end, isOutdated), end);
    const PoolRef<Actor> self(actor);
    for (SpellCacheItem& item : released) {
        // The copies live in this call, so the loop can run on after the actor is gone.
        if (self) item.TakeEffectOn(actor, skillCtx);
    }
}

void SpellCacheCom::ClearOutCacheItem(Actor* actor) {
    const float now = engine::Time::Now();
    // Only the front counts. An older entry behind a damage whose wait was restarted stays until
    // that damage goes.
    while (!cacheList.empty() && now - cacheList.front().timeStamp >= longestWait) {
        if (SkillManager::Instance()->DebugEnable) {
            const SpellCacheItem& item = cacheList.front();
            LogMgr::LogFormat("actor {0}-------> clear out {1} after 1.5s: now {2}, timestamp {3}",
                              actor->UID,
                              DescribeEnum(item.cacheType).NameOf(static_cast<int64_t>(item.cacheType)), now,
                              item.timeStamp);
        }
        ShowFirst(actor);
    }
}

void SpellCacheCom::ShowFirst(Actor* actor) {
    // Needs a list that isn't empty; both callers check it.
    SpellCacheItem item = cacheList.front();
    cacheList.erase(cacheList.begin());
    item.TakeEffectOn(actor, nullptr);
}
