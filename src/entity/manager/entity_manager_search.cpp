// The nearest suitable thing around the player, for automatic play, targeting, quests and scripts. Each search
// is one pass over a registry with a filter and a rule of its own; several are asked every frame.

#include "camera/input/input_manager.h"
#include "combat/quests/quest_manager.h"
#include "combat/skills/skill_monitor.h"
#include "combat/skills/skill_strategy.h"
#include "core/log.h"
#include "data/schema/npcs.h"
#include "engine/base/time.h"
#include "entity/manager/doodad_manager.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/doodad.h"
#include "entity/model/drop_item.h"
#include "entity/model/main_role.h"
#include "entity/model/npc.h"
#include "entity/proxies/actor_proxy.h"
#include "entity/proxies/doodad_proxy.h"
#include "entity/proxies/drop_item_proxy.h"
#include "world/game.h"
#include "world/level_manager.h"

namespace {

// Bodies closer together than this all count as 0.001 apart, so they tie, and in the searches a
// tie goes to the one met first.
constexpr float sameSpot = 0.001f;

// False without a body on either side: the player has none between two levels, and whoever has appeared without his
// details shows none yet. It is never 0, with which the searches begin: the player may stand exactly where the other one
// does.
bool DistanceBetween(const Actor* from, const EntityProxy* to, float& distance) {
    // On false the caller's distance keeps its old value, so the result must be tested before the
    // number is used. The first side only needs a body, while the second must also be showing.
    if (!from || !from->Proxy() || !to || !to->Showed()) return false;
    distance = std::max(
        glm::distance(from->Proxy()->GetTransform()->Position(), to->GetTransform()->Position()), sameSpot);
    return true;
}

// Nearest by its distance to `controller`; `accepts` filters.
template <class T, class Accepts>
T* Nearest(const engine::OrderedMap<uint32_t, T*>& registry, const Actor* controller, float maxRange,
           Accepts accepts) {
    // A nearest of 0 means that nothing was found yet. With items at 7, 4 and 4, the first sets 7,
    // the second replaces it with 4, and the third is passed over because equal distances don't
    // replace. The registry must hold no null items, as each is dereferenced for the filter.
    T* best = nullptr;
    float nearest = 0, distance = 0;
    for (const auto& [uid, item] : registry) {
        if (!accepts(*item) || !DistanceBetween(controller, item->Proxy(), distance)) continue;
        // A maxRange of 0 or less means no limit. Otherwise the limit is exclusive: with a range
        // of 10, something exactly 10 away is left out.
        if (maxRange > 0 && distance >= maxRange) continue;
        if (nearest != 0 && distance >= nearest) continue;
        nearest = distance;
        best = item;
    }
    return best;
}

bool IsHostile(Actor& actor, bool deadLock = false) {
    return !actor.IsFriend() && actor.IsLockable(deadLock);
}

// A boss that an active quest asks for is a target wherever it stands.
bool IsQuestBoss(const Npc* boss) {
    // The record is read without a test, which holds because FindNpc only hands over a boss whose
    // record it has already compared.
    return boss &&
           QuestManager::Instance()->CheckTargetIdIsInActiveQuestTodo(boss->DetailData()->npc_template_id);
}

}  // namespace

bool EntityManager::IsValidActor(Actor* actor, const VoskStaticDataSpellEle* spellEle) const {
    if (!actor) return false;
    // The strategy asked is the candidate's own, not that of whoever would cast the spell. An
    // actor without one is never a valid target.
    SkillStrategy* strategy = actor->SkillStrategy();
    return strategy && strategy->IsValidTarget(actor, spellEle) && actor->IsVisible();
}

// The distance when it is in range and the shortest so far, else -1.
float EntityManager::CheckNearestActor(const Actor* actor, const Actor* controller, float maxRange,
                                       float nearest) const {
    // Keeps nothing itself: the caller passes in its shortest distance, 0 at first, and stores
    // what comes back. With 4 so far, an actor at 6 gives -1 and one at 3 gives 3. Real distances
    // are at least 0.001, so a test for more than 0 tells the two apart.
    float distance = 0;
    if (!actor || !DistanceBetween(controller, actor->Proxy(), distance)) return -1;
    if (maxRange > 0 && distance >= maxRange) return -1;
    return nearest == 0 || distance < nearest ? distance : -1;
}

Actor* EntityManager::FindTargetActorNearBy(const Actor* except, float maxRange,
                                            const VoskStaticDataSpellEle* spellEle) const {
    return Nearest(characters, game::Controlled(), maxRange,
                   [&](Actor& actor) { return &actor != except && IsValidActor(&actor, spellEle); });
}

template <class Accepts>
Actor* EntityManager::FindNpc(int temp_id, bool isAnyTemplate, float maxRange, Accepts accepts) const {
    // One pass that looks for two things: the nearest accepted NPC of the template, and a boss of
    // another template that a quest may want. When any template will do, records aren't needed and
    // no boss is set aside.
    const Actor* controller = game::Controlled();
    Npc* boss = nullptr;
    Actor* best = nullptr;
    float nearest = 0;
    for (const auto& [uid, actor] : characters) {
        auto* npc = dynamic_cast<Npc*>(actor);
        if (!npc) continue;
        if (!isAnyTemplate) {
            // What hasn't its record yet may be the one that is looked for: the caller asks again.
            if (!npc->DetailData()) return nullptr;
            if (npc->DetailData()->npc_template_id != temp_id) {
                if (npc->npcType != NPC_TYPE::BOSS) continue;
                npc->IsBossFoundInQuest = true;
                // Neither range nor filter is applied to this boss, and with several the last one
                // in registry order is kept.
                boss = npc;
                continue;
            }
        }
        if (!accepts(*npc)) continue;
        const float distance = CheckNearestActor(npc, controller, maxRange, nearest);
        if (distance <= 0) continue;
        nearest = distance;
        best = npc;
    }
    // A wanted boss outranks even a close match. If template 100 is asked for and one stands 3
    // away, a boss of template 200 is still returned when an active quest names it.
    return IsQuestBoss(boss) ? boss : best;
}

Actor* EntityManager::FindTargetNpcNearby(int temp_id, float maxRange,
                                          const VoskStaticDataSpellEle* spellEle) const {
    return FindNpc(temp_id, false, maxRange, [&](Npc& npc) { return IsValidActor(&npc, spellEle); });
}

Actor* EntityManager::FindEnemyNpcNearby(int temp_id, float maxRange, bool deadLock) const {
    // A temp_id of 0 stands for any template here. FindTargetNpcNearby compares 0 like any other
    // id.
    return FindNpc(temp_id, temp_id == 0, maxRange, [&](Npc& npc) { return IsHostile(npc, deadLock); });
}

Actor* EntityManager::FindEnemyRoleNearBy(float maxRange) {
    const Actor* controller = game::Controlled();
    // An earlier selection wins over nearer roles as long as it is hostile and in range. It is
    // checked with a shortest distance of 0, so only the range can refuse it once its distance is
    // known.
    if (SelectTargetId != 0) {
        Actor* selected = FindActor(SelectTargetId);
        if (selected && IsHostile(*selected) && CheckNearestActor(selected, controller, maxRange, 0) > 0) {
            return selected;
        }
        // The selection is forgotten for good, so it doesn't take over again when it comes back
        // into range.
        SelectTargetId = 0;
    }
    Actor* best = nullptr;
    float nearest = 0;
    for (const auto& [uid, actor] : characters) {
        if (!dynamic_cast<Role*>(actor) || !IsHostile(*actor)) continue;
        const float distance = CheckNearestActor(actor, controller, maxRange, nearest);
        if (distance <= 0) continue;
        nearest = distance;
        best = actor;
    }
    return best;
}

std::vector<uint32_t> EntityManager::FindTargetRolesAndNpcNearBy(bool isIncludeNpc) const {
    std::vector<uint32_t> found;
    // Unlike the other searches this one measures from the main role and not from the controlled
    // actor, and its limit is inclusive. The uids come in registry order, not by distance.
    const float range = game::Env().MaxTargetDistance;
    float distance = 0;
    for (const auto& [uid, actor] : characters) {
        const bool isWanted = dynamic_cast<Role*>(actor) || (isIncludeNpc && dynamic_cast<Npc*>(actor));
        if (isWanted && IsHostile(*actor) && DistanceBetween(mainRole, actor->Proxy(), distance) &&
            distance <= range)
            found.push_back(uid);
    }
    return found;
}

std::vector<uint32_t> EntityManager::FindTargetRolesNearBy() const {
    return FindTargetRolesAndNpcNearBy(false);
}

DropItem* EntityManager::FindDropItemNearby(float maxRange) const {
    return Nearest(dropItems, game::Controlled(), maxRange, [](DropItem& drop) {
        // The body is tested before Getting is read from it. An item already being fetched is left
        // out, so the next search moves on to another.
        return drop.IsVisible() && !drop.IsDeadByServer() && drop.IsOwner() && drop.Proxy() &&
               !drop.Proxy()->Getting;
    });
}

Doodad* EntityManager::FindDoodadNearby(int temp_id, float maxRange, bool fullSee) const {
    // fullSee lifts only the visibility test; the doodad's body must still be showing, or no
    // distance can be measured.
    return Nearest(doodads, game::Controlled(), maxRange, [&](Doodad& doodad) {
        return doodad.DoodadEle() && doodad.DoodadEle()->Id == temp_id && (fullSee || doodad.IsVisible()) &&
               !doodad.IsDeadByServer();
    });
}

Doodad* EntityManager::FindDoodadNearbyDis(float maxRange, bool fullSee) const {
    return Nearest(doodads, game::Controlled(), maxRange, [&](Doodad& doodad) {
        return doodad.DoodadEle() && (fullSee || doodad.IsVisible()) && !doodad.IsDeadByServer();
    });
}

// --- The next target

Entity* EntityManager::ChangeAimEntity(float range, float spaceTime, const std::type_info& type) {
    const float now = engine::Time::Now();
    // The pause is counted from the last call, not from the start of the cycle. With a spaceTime
    // of 3, calls at 10, 12 and 14 share one cycle, and a call at 18 begins a new one.
    if (now - lastChangeAimTime > spaceTime) aimedAt_.clear();
    lastChangeAimTime = now;
    const Actor* controller = game::Controlled();
    const Entity* locked = SkillMonitor::Instance()->LockedTarget();

    // The nearest that wasn't aimed at in this cycle; with none left, the nearest of all others.
    Actor *fresh = nullptr, *seen = nullptr;
    float freshDistance = 0, seenDistance = 0, distance = 0;
    for (const auto& [uid, actor] : characters) {
        // The locked target is left out, so the aim moves to somebody else. The type must match
        // exactly: an actor of a derived class doesn't count. A range of 0 finds nobody here, as
        // there is no unlimited case.
        if (actor == locked || typeid(*actor) != type || !IsHostile(*actor)) continue;
        if (!DistanceBetween(controller, actor->Proxy(), distance) || distance >= range) continue;
        const bool isFresh = !aimedAt_.contains(uid);
        // With nothing locked, those already aimed at aren't offered again, so the result can be
        // null until the cycle ends.
        if (!isFresh && !locked) continue;
        Actor*& best = isFresh ? fresh : seen;
        float& bestDistance = isFresh ? freshDistance : seenDistance;
        if (best && distance >= bestDistance) continue;
        best = actor;
        bestDistance = distance;
    }
    Actor* next = fresh ? fresh : seen;
    haveFindNextTarget = next != nullptr;
    if (fresh) {
        // With A at 3, B at 5 and C at 9, and each result locked before the next call, the calls
        // give A, B and C. The fourth finds nobody fresh and falls back to A, the nearest that
        // isn't locked.
        aimedAt_.insert(fresh->UID);
    } else if (seen) {
        // All in reach have had their turn, so the set is emptied and the next call finds everyone
        // fresh.
        aimedAt_.clear();
    }
    return next;
}

uint32_t EntityManager::FindNPCByStaticId(int staticId, int& posX, int& posY, int& radius) const {
    // Takes the first match in registry order, not the nearest. When none has both record and
    // body, the main role's own place and uid stand in, so a nonzero result doesn't prove that the
    // NPC was found.
    posX = posY = radius = 0;
    const LevelManager* level = LevelManager::Instance();
    const auto placeOf = [&](const EntityProxy& proxy) {
        const ServerUnit place = level->InterpreterTo(proxy.GetTransform()->Position());
        posX = place.coordX;
        posY = place.coordY;
    };
    for (const auto& [uid, actor] : characters) {
        const auto* npc = dynamic_cast<Npc*>(actor);
        if (!npc || !npc->DetailData() || npc->DetailData()->npc_template_id != staticId || !npc->Proxy())
            continue;
        placeOf(*npc->Proxy());
        radius = level->ToLength(npc->Proxy()->radius);
        return uid;
    }
    LogMgr::ErrorParam(LogMgr::Character, "找不到ID是{0}的NPC", staticId);
    radius = level->ToLength(game::Env().pcCollider.radius);
    if (mainRole && mainRole->Proxy()) {
        placeOf(*mainRole->Proxy());
        return mainRole->UID;
    }
    LogMgr::ErrorParam(LogMgr::Character, "找不到ID是{0}的NPC，且MainRole为空", staticId);
    return 0;
}

// --- Doodads that the soul sight can find

void EntityManager::UpdateDetectableSoulDoodad(bool show) {
    // Scripts hear only of changes, not of every check.
    if (show == lastSoulDoodadDetectable) return;
    lastSoulDoodadDetectable = show;
    game::CallFight("OnUpdateDetectableSoulDoodad", show);
}

engine::Routine EntityManager::CoUpdateDetectableSoulDoodad(float waitSeconds) {
    // Starting from false means that a first check which finds nothing stays silent.
    lastSoulDoodadDetectable = false;
    while (true) {
        if (game::IsPlaying() && mainRole && mainRole->Proxy()) {
            const DoodadManager* operated = DoodadManager::Instance();
            const float range = game::Env().SoulDoodadDetectRange;
            bool show = false;
            for (const auto& [uid, doodad] : doodads) {
                // The order matters: the record is tested before its Id is read, and the body
                // before the distance is taken.
                show = doodad->IsVisibleUnderQuest() && doodad->DoodadEle() && doodad->Proxy() &&
                       !operated->IsOnceOperatedDoodad(doodad->DoodadEle()->Id) &&
                       mainRole->Proxy()->CheckDistance(doodad->Proxy(), range);
                // Without this break the next doodad would overwrite a true with its own result.
                if (show) break;
            }
            UpdateDetectableSoulDoodad(show);
        }
        // Stands outside the condition so that the loop also yields while no game is being played;
        // otherwise it would spin forever.
        co_await engine::WaitSeconds{waitSeconds};
    }
}
