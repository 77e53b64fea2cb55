/*
 * Turns spell messages into timelines on actors and into results on their targets. A cast message
 * is filtered by state and spell row, then becomes a SkillXContext, and OnSpell() picks the actor
 * and pushes a request to it. Results take a slower path: they are queued, and Update() hands them
 * to the missile or caster that carries them. Life, spirit and death told for a target are
 * attached to its last queued blow, so that they are seen after it, unless they have waited too
 * long. Both the queue and the followers rely on the order of arrival.
 */
#include "combat/skills/skill_manager.h"

#include "combat/ai/ai_manager_x.h"
#include "combat/quests/team_manager.h"
#include "combat/skills/missile.h"
#include "combat/skills/skill_strategy.h"
#include "combat/skills/spell_cache_com.h"
#include "combat/skills/spell_def.h"
#include "combat/timeline/skill_timeline_request.h"
#include "combat/timeline/timeline_assets.h"
#include "core/log.h"
#include "data/schema/spells.h"
#include "data/schema/windows.h"
#include "data/tables/spell.h"
#include "engine/base/guard.h"
#include "engine/base/text.h"
#include "engine/base/time.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/doodad.h"
#include "entity/model/dummy_role.h"
#include "entity/model/main_role.h"
#include "entity/model/pet.h"
#include "entity/proxies/actor_proxy.h"
#include "entity/proxies/doodad_proxy.h"
#include "resources/pool_asset_manager.h"
#include "world/game.h"

using State = SPELL_DEF::CHAR_SPELL_STATE;

namespace {

constexpr int mostLevels = 255;  // that a spell's key has room for
constexpr size_t backlog = 30;   // results; for each so many that wait, a frame takes one more

const VoskStaticDataSpellEle* SpellRow(int id, int level, int rune) {
    return game::Row(&VoskStaticDataCenter::spellTable, SkillManager::GetSpellKey(id, level, rune));
}

// Pets and doubles are hidden with their role.
bool IsHiddenWithItsRole(const Actor* actor) {
    // A null actor fails both casts and counts as not hidden, so callers can pass a lookup's
    // result unchecked.
    const bool hasRole = dynamic_cast<const Pet*>(actor) || dynamic_cast<const DummyRole*>(actor);
    return hasRole && !actor->IsVisibleAfterOptimized();
}

}  // namespace

// --- Start

engine::Routine SkillManager::Init() {
    // All objects are kept until the loop has ended. Given back at once, the same one could be
    // handed out again each time, and the pools would hold one instead of ten.
    std::vector<SkillTimelineRequest*> requests;
    std::vector<SelfRecyleObject*> records;
    for (int i = 0; i < 10; ++i) {
        requests.push_back(Vosk::ObjectPool<SkillTimelineRequest>::Instance()->New());
        records.push_back(SelfRecycleObjectPool<DamageInfo>::Instance()->SpawnObject());
        records.push_back(SelfRecycleObjectPool<SkillXContext>::Instance()->SpawnObject());
        records.push_back(SelfRecycleObjectPool<SpellContext>::Instance()->SpawnObject());
        records.push_back(SelfRecycleObjectPool<ServerEffectRequest>::Instance()->SpawnObject());
    }
    for (SkillTimelineRequest* request : requests)
        Vosk::ObjectPool<SkillTimelineRequest>::Instance()->Delete(request);
    for (SelfRecyleObject* record : records) record->RecycleMe();
    co_return;
}

// Gathers the asset paths of every spell row, but of the effect tables only those rows that are
// marked for it. Of these paths, only prefabs are loaded, whatever the case of their ending.
void SkillManager::WarmUp() {
    const VoskStaticDataCenter* data = game::Data();
    if (!data) return;
    PoolAssetManager* pools = PoolAssetManager::Instance();
    AssetPaths paths;
    if (data->spellTable) {
        for (const ClassSpellsData& group : data->spellTable->classSpellsDataList) {
            for (const auto* row : group.spellStaticDataList) row->ReportAllAssetsPath(paths);
        }
    }
    const auto reportMarked = [&](const auto& table) {
        if (!table) return;
        for (const auto& row : table->datalist) {
            if (row.needWarmUp) row.ReportAllAssetsPath(paths);
        }
    };
    reportMarked(data->effectXXXTable);
    reportMarked(data->uiEffectTable);
    for (const std::string& path : paths) {
        if (!engine::ToLower(path).ends_with(".prefab")) continue;
        // Raised before the load is asked for, so that a callback that comes at once can't bring
        // it below 0. IsWarmupFinished() waits for it to be 0 again.
        ++warmupCount;
        pools->Load(path, {this, [this, path](bool, engine::SceneObject* object) {
                               --warmupCount;
                               // The object itself isn't needed here and goes straight back to the
                               // pool manager. A failed load has none, but is counted down all the
                               // same.
                               if (object) PoolAssetManager::Instance()->Unload(path, object);
                           }});
    }
}

void SkillManager::OnEnterGame() {
    playerSpellMap.clear();
    UseSkillIdDict.clear();
}

void SkillManager::OnSceneUnloaded() {
    // The queue is emptied first, so nothing that happens in the loop can find an old blow to wait
    // behind. The blows are dropped unapplied; their followers, all told before now, are still
    // shown.
    for (ServerEffectRequest* request : std::exchange(serverEffectRequestQueue, {})) {
        ShowFollowers(*request, engine::Time::Now());
        request->RecycleMe();
    }
}

void SkillManager::OnEntityDisappear(uint32_t uid) {
    for (ServerEffectRequest* request : serverEffectRequestQueue) {
        // Only the followers go. The blow itself stays queued and has its turn in Update().
        if (request->target_id == uid) request->followers.clear();
    }
}

// --- Casts

void SkillManager::OnSpellCastFromServer(uint32_t char_id, int spell_id, int spell_level, int spell_rune,
                                         uint32_t target_id, int target_x, int target_y, int spell_state,
                                         uint32_t remain_frame, int, uint32_t series_id) {
    const MainRole* player = game::PlayerRole();
    if (player && player->Proxy() && player->Proxy()->debugCommand) {
        LogMgr::LogFormat(
            "spell cast--------> char_id: {0} spell_id: {1} target_id: {2} spell_state: {3} remain_frame: "
            "{4}  "
            "series_id: {5} at time: {6}",
            char_id, spell_id, target_id, spell_state, remain_frame, series_id, engine::Time::Now());
    }
    // Spell 0 means that a doodad is being operated, and target_id is then the doodad's id.
    if (spell_id == 0) return OperateDoodad(char_id, target_id, series_id);
    const auto state = static_cast<State>(spell_state);
    if (state == State::cspsIdle || state == State::cspsBreaking || state == State::cspsHard) return;
    const auto* row = SpellRow(spell_id, spell_level, spell_rune);
    if (!row) return LogMgr::LogWarningFormat("spell {0} not found", spell_id);
    if (row->castType == CastType::spctSubSpell) return;
    Actor* caster = EntityManager::Instance()->FindActor(char_id);
    if (state == State::cspsPreparing && row->prepareTime > 0) {
        // No frames left means that the preparation is over: the alert goes and nothing is played.
        if (remain_frame == 0) {
            if (caster) caster->HideAlert();
            return;
        }
        // The server counts in its own frames, the alert in seconds. After showing it, the method
        // goes on to the timeline below.
        const float seconds = static_cast<float>(remain_frame) / Actor::CONST_SERVER_FPS;
        if (caster) caster->ShowAlert(row, seconds, target_id, target_x, target_y);
    }
    // A channel notice with the series that the caster is already playing would start the same
    // timeline again.
    if (state == State::cspsChanneling && row->channelTime > 0 && caster &&
        series_id == caster->GetCurrentSkillSeries()) {
        return;  // it plays already
    }
    // The spell has to lock on a character, but the message names none.
    const bool empty = target_id == 0 && row->lockType == LockType::spltCharacter;
    Actor* controlled = game::Controlled();
    // The controlled actor has already begun a spell that needn't wait for the server. It only
    // learns the series, by which later results can be matched to its cast, instead of playing the
    // timeline twice.
    if (controlled && controlled->UID == char_id && !row->waitServer) {
        return controlled->SyncAttackInfo(spell_id, series_id, empty);
    }
    if (!row->timeline) return;
    OnSpellCastX(char_id, spell_id, target_id, row->timeline.Get(), series_id, empty);
    if (AIManagerX::Instance()->IsFollowLeader())
        TeamManager::Instance()->SyncLeaderTarget(char_id, target_id);
}

// The doodad's strategy chooses the timeline that the operating character plays, with spell id 0.
// Nothing happens if the doodad is gone, has no strategy or doesn't react.
void SkillManager::OperateDoodad(uint32_t char_id, uint32_t doodad_id, uint32_t series_id) {
    Doodad* doodad = EntityManager::Instance()->FindDoodad(doodad_id);
    SkillStrategy::ReactionParam reaction;
    if (!doodad || !doodad->SkillStrategy() || !doodad->SkillStrategy()->DoReactionSpell(doodad, reaction))
        return;
    OnSpellCastX(char_id, 0, doodad_id, reaction.react, series_id, false);
    const Actor* controlled = game::Controlled();
    // Only the player's own character reports progress to the scripts, and only if the operation
    // takes time.
    if (controlled && controlled->UID == char_id && reaction.operationTime > 0) {
        game::CallFight("HandleDoodadProcess", reaction.operationTime, doodad);
    }
}

void SkillManager::OnSpellCastX(uint32_t char_id, int spell_id, uint32_t target_id,
                                const STimelineTrack* timeline, uint32_t series_id, bool empty) {
    // Tested before a cast is spawned, so that a hidden pet or double costs no record.
    if (IsHiddenWithItsRole(EntityManager::Instance()->FindActor(char_id))) return;
    const Hold<SkillXContext> cast(SelfRecycleObjectPool<SkillXContext>::Instance()->SpawnObject());
    cast->Init(spell_id, char_id, target_id, series_id);
    cast->isEmpty = empty;
    OnSpell(timeline, cast.Get(), nullptr);
}

// Plays a timeline on one actor, the sponsor or the target, as the timeline's where says. With any
// other value, or without a visible actor, nothing is played.
void SkillManager::OnSpell(const STimelineTrack* timeline, SkillXContext* skillCtx, SpellContext* spellCtx) {
    if (!skillCtx) return LogMgr::LogWarning("A timeline can't be played without a skill context");
    // Taken before the early returns: a context that comes without a reference rises to 1 here and
    // goes back to its pool on return unless the request keeps it. Callers who need it afterwards
    // must hold it themselves.
    const Hold<SkillXContext> cast(skillCtx);
    if (!timeline) {
        return LogMgr::LogAlertFormat("on spell {0} error: timeline is null", cast->SpellId());
    }
    if (timeline->where != Where::Sponsor && timeline->where != Where::Target) return;
    // An effect's own target goes before the cast's. If the cast aims at 7 and a missile of it at
    // 9, a timeline for the target plays on 9; an effect with target 0 falls back to 7.
    const uint32_t target = spellCtx && spellCtx->targetId != 0 ? spellCtx->targetId : cast->TargetId();
    BaseActor* actor = cast->FindActor(timeline->where == Where::Sponsor ? cast->SponsorId() : target);
    if (!actor) return;
    if (!actor->IsVisible() || !actor->IsVisibleAfterOptimized()) {
        return LogMgr::LogFormat("目标 {0} 不可见，不执行Skill Request: series Id {1}, spell Id {2}",
                                 actor->UID, cast->SeriesId(), cast->SpellId());
    }
    // Taken from the pool after the last check, so that none of the returns above has a request to
    // give back.
    SkillTimelineRequest* request = Vosk::ObjectPool<SkillTimelineRequest>::Instance()->New();
    request->Assign(timeline, cast.Get(), spellCtx);
    request->actor = actor;
    actor->PushSkillRequest(request);
}

// Plays a cast without the server, from the spell's row at the level that the player has. Its
// series is 0, as no message has given it one.
void SkillManager::OnSpellCastFromLocal(uint32_t char_id, int spell_id, uint32_t target_id, int, int, int) {
    const auto* row = GetPlayerSpellById(spell_id);
    if (!row) return LogMgr::ErrorParam(LogMgr::Character, "spell element not found:{0}", spell_id);
    if (!row->timeline) return;
    const Hold<SkillXContext> cast(SelfRecycleObjectPool<SkillXContext>::Instance()->SpawnObject());
    cast->Init(spell_id, char_id, target_id, 0);
    // A normal result of value 1 stands in for the server's, so that the timeline's hits find a
    // damage. It needs no Hold, since AddDamage() counts it right away and the cast releases it.
    DamageInfo* damage = SelfRecycleObjectPool<DamageInfo>::Instance()->SpawnObject();
    damage->targetId = target_id;
    damage->value = damage->damage_type = damage->value_type = 1;
    damage->round_table_type = static_cast<int>(SPELL_DEF::SPELL_ROUND_TABLE_TYPE::sprttNormal);
    cast->AddDamage(damage, true);
    OnSpell(row->timeline.Get(), cast.Get(), nullptr);
}

void SkillManager::OnActionFromLocal(uint32_t char_id, int spell_id, uint32_t target_id,
                                     const STimelineTrack* timeline, int) {
    OnSpellCastX(char_id, spell_id, target_id, timeline, 0, false);
}

void SkillManager::OnSpellFinishFromServer(uint32_t char_id, bool is_force_break, int spell_id) {
    Actor* actor = EntityManager::Instance()->FindActor(char_id);
    if (!actor) return;
    // Only a cast is broken off, not whatever else the actor is doing. The alert goes in either
    // case, since it may show before any cast runs.
    if (actor->IsCasting()) actor->ForceStopCurrentCommand();
    actor->HideAlert();
    // Spell 0 is a doodad's operation, as in the cast message; the scripts get a time of 0 for it.
    if (spell_id == 0) game::CallFight("HandleDoodadProcess", 0, char_id, is_force_break);
}

void SkillManager::ParseStandaloneItems(const std::vector<std::shared_ptr<engine::Asset>>& items,
                                        SkillXContext* skillCtx, SpellContext* spellCtx,
                                        engine::Transform* eventFrom, bool isHit) {
    if (!skillCtx) return LogMgr::LogWarning("Items can't be triggered without a skill context");
    // Both are held during the loop, because a triggered item may release the last other reference
    // while later items still need them. A null spellCtx is allowed and holds nothing.
    const Hold<SkillXContext> cast(skillCtx);
    const Hold<SpellContext> spell(spellCtx);
    for (const auto& item : items) {
        const auto* standalone = dynamic_cast<const StandaloneItem*>(item.get());
        // Assets of other kinds, and null entries, are passed over.
        if (!standalone) continue;
        standalone->Trigger(skillCtx, spellCtx, eventFrom, isHit);
        if (spellCtx && spellCtx->IsDeleted()) engine::LogError("spellCtx.IsDeleted");
    }
}

// --- Results

void SkillManager::OnSpellEffectFromServer(uint32_t char_id, int spell_id, int spell_level, int spell_rune,
                                           uint32_t target_id, uint32_t from_obj_id, uint32_t series_id,
                                           int round_table_type, int value, int damage_type, int value_type,
                                           int life_leech) {
    // Only copies the message; caster and missile are looked up when its turn comes. The record is
    // pooled and its own cleanup empties nothing but the followers, so a field added to the struct
    // must be set here too, or it may keep the value of an earlier result.
    ServerEffectRequest* request = SelfRecycleObjectPool<ServerEffectRequest>::Instance()->SpawnObject();
    request->char_id = char_id;
    request->spell_id = spell_id;
    request->spell_level = spell_level;
    request->spell_rune = spell_rune;
    request->target_id = target_id;
    request->from_obj_id = from_obj_id;
    request->series_id = series_id;
    request->round_table_type = round_table_type;
    request->value = value;
    request->damage_type = damage_type;
    request->value_type = value_type;
    request->life_leech = life_leech;
    serverEffectRequestQueue.push_back(request);
}

// First shows followers that have waited too long, in the whole queue, then applies the oldest
// blows.
void SkillManager::Update() {
    // Numbers may come late in a crowd, life and death only a little.
    const float overdue = engine::Time::Now() - SpellCacheCom::longestWait;
    for (size_t i = 0; i < serverEffectRequestQueue.size(); ++i)
        ShowFollowers(*serverEffectRequestQueue[i], overdue);
    // Whole division: up to 29 waiting results give one a frame, 30 give two and 65 give three.
    const size_t count = SERVER_REQUEST_EXEC_PER_FRAME + serverEffectRequestQueue.size() / backlog;
    for (size_t i = 0; i < count && !serverEffectRequestQueue.empty(); ++i) {
        ServerEffectRequest* request = serverEffectRequestQueue.front();
        // Taken out before it is applied. Otherwise PushResult() could still find it and lengthen
        // its followers while the loop below walks through them.
        serverEffectRequestQueue.erase(serverEffectRequestQueue.begin());
        engine::CallGuarded("A spell's result", [&] { Apply(*request); });
        // After the blow, so that the life it leaves or the death is seen behind it. The target is
        // looked up for each item, as an earlier one may have changed what is there.
        for (SpellCacheItem& item : request->followers) {
            Actor* target = EntityManager::Instance()->FindActor(request->target_id);
            if (target) engine::CallGuarded("A spell's result", [&] { target->PushSpellCacheItem(&item); });
        }
        request->RecycleMe();
    }
}

// Those that were told until then, without waiting for the blow.
void SkillManager::ShowFollowers(ServerEffectRequest& request, float toldUntil) {
    // Followers are appended with the time of their arrival, so the oldest is in front and the
    // loop can stop at the first newer one. If the limit is 9, stamps of 7 and 8 are shown and one
    // of 10 waits.
    while (!request.followers.empty() && request.followers.front().timeStamp <= toldUntil) {
        // Copied and erased before it is pushed, so that the list is already in order whatever the
        // target does with the item.
        SpellCacheItem item = request.followers.front();
        request.followers.erase(request.followers.begin());
        // Tells the target that this item came ahead of its blow; those that Update() pushes after
        // a blow aren't marked.
        item.isLate = true;
        Actor* target = EntityManager::Instance()->FindActor(request.target_id);
        if (target) engine::CallGuarded("A spell's result", [&] { target->PushSpellCacheItem(&item); });
    }
}

void SkillManager::Apply(const ServerEffectRequest& request) {
    const EntityManager& entities = *EntityManager::Instance();
    // A missile that is still there takes its own result; otherwise the caster does. With neither,
    // the result is dropped with a warning, though its followers still reach the target.
    Entity* carrier = entities.FindMissile(request.from_obj_id);
    if (!carrier) carrier = entities.FindActor(request.char_id);
    if (!carrier) {
        return LogMgr::LogWarningFormat(
            "无法找到施法者: char_id: {0}, spell_id: {1}, target_id: {2}, damage: {3}, series_id: {4}, time: "
            "{5}",
            request.char_id, request.spell_id, request.target_id, request.value, request.series_id,
            engine::Time::Now());
    }
    // If the carrier keeps no reference, the damage goes back to its pool at the end of this
    // method.
    const Hold<DamageInfo> damage(SelfRecycleObjectPool<DamageInfo>::Instance()->SpawnObject());
    damage->targetId = request.target_id;
    damage->value = request.value;
    damage->round_table_type = request.round_table_type;
    damage->damage_type = request.damage_type;
    damage->value_type = request.value_type;
    damage->life_leech = request.life_leech;
    carrier->SyncAttackDamage(request.spell_id, request.spell_level, request.spell_rune, request.series_id,
                              damage.Get(), request.char_id);
}

// The life that a blow leaves, or the death, arrives with the blow, which may wait for its frame: it keeps its place
// behind it.
void SkillManager::PushResult(Actor* actor, SpellCacheItem item) {
    // Searched from the back for the latest blow. With blows queued for 5, 8 and 5, a life change
    // of 5 joins the third and so comes after both blows on 5.
    const auto blow =
        std::find_if(serverEffectRequestQueue.rbegin(), serverEffectRequestQueue.rend(),
                     [&](const ServerEffectRequest* request) { return request->target_id == actor->UID; });
    if (blow != serverEffectRequestQueue.rend()) {
        // ShowFollowers() measures the wait from this stamp; an item without a blow to wait for
        // needs none and is pushed below.
        item.timeStamp = engine::Time::Now();
        return (*blow)->followers.push_back(item);
    }
    actor->PushSpellCacheItem(&item);
}

void SkillManager::OnSpellDamageFromServer(uint32_t char_id, int64_t cur_hp, int64_t max_hp) {
    if (Actor* actor = EntityManager::Instance()->FindActor(char_id))
        PushResult(actor, SpellCacheItem::AssignHpChange(char_id, cur_hp, max_hp));
}

void SkillManager::OnSpellSpDamageFromServer(uint32_t char_id, int cur_sp, int max_sp) {
    if (Actor* actor = EntityManager::Instance()->FindActor(char_id))
        PushResult(actor, SpellCacheItem::AssignSpChange(char_id, cur_sp, max_sp));
}

void SkillManager::OnSpellDieFromServer(uint32_t char_id, bool crushed) {
    EntityProxy* proxy = EntityManager::Instance()->FindProxy(char_id);
    if (!proxy) return;
    if (DebugEnable) LogMgr::LogAlertFormat("char {0} on die from server {1}", char_id, engine::Time::Now());
    if (auto* actor = dynamic_cast<Actor*>(proxy->GetEntity())) {
        // The actor counts as dead at once, while the death to be seen takes its place behind the
        // last blow. For a proxy that isn't shown, only the state changes.
        actor->SetIsDeadByServer(true);
        actor->OnServerDead();
        if (!proxy->Showed()) return;
        actor->SetBodyCrushed(crushed);
        PushResult(actor, SpellCacheItem::AssignDie(char_id));
    } else if (auto* doodad = dynamic_cast<Doodad*>(proxy->GetEntity())) {
        // Doodads have no results to wait for here: one that is shown dies at once.
        doodad->SetIsDeadByServer(true);
        if (proxy->Showed()) doodad->OnDie();
    }
}

// --- What the player has learned

const VoskStaticDataSpellEle* SkillManager::GetPlayerSpellById(int spell_id) const {
    // A spell that the player hasn't learned is read at level 1 without a rune. Callers check the
    // row for null.
    const auto found = playerSpellMap.find(spell_id);
    return found == playerSpellMap.end() ? SpellRow(spell_id, 1, 0)
                                         : SpellRow(spell_id, found->second.level, found->second.rune);
}

// Adds up what it costs to raise every learned spell to the role's level. Each row holds the price
// of leaving its level: a spell at 3 with a role at 6 adds the rows of 3, 4 and 5. Levels without
// a row add nothing.
int SkillManager::GetAllLevelUpCostValue(int roleLevel) const {
    int sum = 0;
    // Level 255 is the last one read. In the key, 256 << 16 equals 1 << 24, so level 256 would
    // look like level 0 with rune 1.
    const int end = std::min(roleLevel, mostLevels + 1);
    for (const auto& [id, spell] : playerSpellMap) {
        for (int level = std::max(spell.level, 0); level < end; ++level) {
            if (const auto* row = SpellRow(id, level, 0)) sum += row->levelUpCostValue;
        }
    }
    return sum;
}

bool SkillManager::HasCaptureSpell() const {
    // A capture spell counts only while it is among the learned ones; an id listed twice changes
    // nothing.
    return std::any_of(captureSpellIds.begin(), captureSpellIds.end(),
                       [this](int id) { return playerSpellMap.contains(id); });
}

std::optional<int> SkillManager::SkillInSlot(int slot) const {
    // Uses find, as [] would add an entry for an unknown slot. A slot that was synced with 0
    // returns 0, not an empty optional.
    const auto found = UseSkillIdDict.find(slot);
    return found == UseSkillIdDict.end() ? std::nullopt : std::optional(found->second);
}
