// What is made before it is needed: pools at start-up, models while a level loads, animations one a frame.

#include "appearance/animation/animator_helper.h"
#include "appearance/dress/dress_skill_command.h"
#include "combat/skills/missile.h"
#include "combat/skills/skill_move_commands.h"
#include "core/log.h"
#include "data/schema/item_rules.h"
#include "data/schema/npcs.h"
#include "data/static_data_manager.h"
#include "data/tables/appearance.h"
#include "data/tables/fashion.h"
#include "data/tables/spawn.h"
#include "engine/base/format.h"
#include "entity/commands/move_active_command.h"
#include "entity/commands/move_passive_command.h"
#include "entity/commands/treasure_command.h"
#include "entity/components/operation_com.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/doodad.h"
#include "entity/model/drop_item.h"
#include "entity/model/dummy_role.h"
#include "entity/model/npc.h"
#include "entity/model/pet.h"
#include "entity/proxies/actor_proxy.h"
#include "entity/proxies/doodad_proxy.h"
#include "entity/proxies/drop_item_proxy.h"
#include "resources/pool_asset_manager.h"
#include "world/game.h"

namespace {

// Compares the ending without regard to case, so "a.PREFAB" passes. A path that is nothing but the
// extension is refused, and the length test also keeps the iterator arithmetic inside the string.
bool IsTemplate(std::string_view path) {
    constexpr std::string_view extension = ".prefab";
    if (path.size() <= extension.size()) return false;
    return std::equal(extension.begin(), extension.end(), path.end() - extension.size(),
                      [](char a, char b) { return a == std::tolower(static_cast<unsigned char>(b)); });
}

constexpr int mostMadeAhead = 10000;  // whatever a script has written into the settings

// Takes `count` of each and gives all back, so that each pool holds that many.
template <class Proxy, class... T>
void FillPools(EntityManager& manager, int count) {
    // Everything is held until the loop ends. If each object went back at once, the next turn
    // could be handed the same one, and the pool would end up with one instead of `count`.
    std::vector<EntityProxy*> proxies;
    std::vector<SelfRecyleObject*> objects;
    // A count of zero or below makes nothing, and one above the cap is cut to it.
    for (int i = 0; i < std::min(count, mostMadeAhead); ++i) {
        proxies.push_back(manager.TryCreateUseRecycledOrNew<Proxy>());
        (objects.push_back(SelfRecycleObjectPool<T>::Instance()->SpawnObject()), ...);
    }
    for (EntityProxy* proxy : proxies) manager.Recycle(proxy);
    for (SelfRecyleObject* object : objects) {
        // Entities are taken through OnDelete before they return to their pool. The commands made
        // alongside them are not entities, so the cast gives null and they are only recycled.
        if (auto* entity = dynamic_cast<Entity*>(object)) entity->OnDelete(0.0f);
        object->RecycleMe();
    }
}

}  // namespace

// Starts the real work as a routine of its own and ends at once, so the end of Init does not mean
// that the pools are full; `progress` tells that.
engine::Routine EntityManager::Init() {
    StartRoutine(InitConfig());
    co_return;
}

engine::Routine EntityManager::InitConfig() {
    progress = 0;
    // Nothing is made before the static data has loaded completely.
    co_await engine::WaitUntil([] { return StaticDataManager::Instance()->InitProgress() >= 1; });
    engine::SceneObject* waste = engine::SceneObject::Create("WastePool");
    waste->SetParent(Owner(), false);
    waste->SetActive(false);
    // The inactive group is in place before the first pool is filled and proxies are recycled.
    cachedObject = waste;
    const EnvVar& env = game::Env();
    // One count serves every type in the list: a setting of 20 makes 20 proxies and 20 of each of
    // the ten object types, 200 objects in all.
    FillPools<ActorProxy, Role, DummyRole, Npc, Pet, TreasureCommand, DressSkillCommand,
              SkillMoveActiveCommand, SkillMovePassiveCommand, MovePassiveCommand, MoveActiveCommand>(
        *this, env.preCachedActorProxyNumber);
    FillPools<DoodadProxy, Doodad>(*this, env.preCachedDoodadProxyNumber);
    FillPools<MissileProxy, Missile>(*this, env.preCachedMissleProxyNumber);
    FillPools<DropItemProxy, DropItem>(*this, env.preCachedDropItemProxyNumber);
    OperationCom::InitStatic();
    // Reached only after all the pools are filled, since the steps above run without another wait.
    progress = 1;
}

void EntityManager::Update() {
    if (!game::IsPlaying()) return;
    UpdateVisibleRoles();
    if (!warmupSpecEntityList.empty()) {
        const PoolRef<Entity> entity = warmupSpecEntityList.front();
        // The entry is copied and taken off the list before WarmUp runs, so the list may change
        // during that call. An entity that is gone still uses up this frame's turn.
        warmupSpecEntityList.erase(warmupSpecEntityList.begin());
        if (entity) entity->WarmUp(Entity::Anim);
    }
    ShowDropItemAni();
}

// Only the Anim kind is queued, and an entity already waiting is not added twice.
void EntityManager::RegisterWarmUpAnim(Entity* entity, int spec) {
    if (!entity || spec != Entity::Anim) return;
    const PoolRef<Entity> added(entity);
    const auto found = std::find(warmupSpecEntityList.begin(), warmupSpecEntityList.end(), added);
    if (found == warmupSpecEntityList.end()) warmupSpecEntityList.push_back(added);
}

void EntityManager::UnRegisterWarmUpAnim(Entity* entity) {
    std::erase(warmupSpecEntityList, PoolRef<Entity>(entity));
}

// --- While a level loads

void EntityManager::WarmUpModel(std::string_view path) {
    if (path.empty()) return;
    // Raised before Load, so the count is right even if the callback should run within that call.
    // The path is copied into the callback because the caller's text may be gone by then.
    ++warmupCount;
    PoolAssetManager::Instance()->Load(
        path, {this, [this, path = std::string(path)](bool, engine::SceneObject* object) {
                   // Lowered for a failed load too, or the count would never return to zero. The
                   // loaded object is not wanted itself and goes straight back.
                   --warmupCount;
                   if (object) PoolAssetManager::Instance()->Unload(path, object);
               }});
}

// The scripts get their turn first, even when there is no static data. Then come drop models,
// mounts and NPC animations, each row that is not found being skipped.
void EntityManager::WarmUp() {
    game::CallFight("WarmUpOnLoading");
    const VoskStaticDataCenter* data = game::Data();
    if (!data) return;
    std::vector<std::string> dropModels;
    if (data->itemDropModelsTable) {
        for (const auto& model : data->itemDropModelsTable->datalist) {
            const auto* looks = game::Row(&VoskStaticDataCenter::appearanceTable, model.AppearanceID);
            if (looks && IsTemplate(looks->skeleton)) dropModels.emplace_back(looks->skeleton);
        }
    }
    // `unique` drops only equal neighbours, so the sort must come first: b a b becomes a b b and
    // then a b, and each model is loaded once.
    std::sort(dropModels.begin(), dropModels.end());
    dropModels.erase(std::unique(dropModels.begin(), dropModels.end()), dropModels.end());
    for (const std::string& path : dropModels) WarmUpModel(path);

    // The exchange empties the list as it is taken, so a later level does not load these mounts
    // again.
    for (const int mountId : std::exchange(preloadMountIds, {})) {
        const auto* fashion = game::Row(&VoskStaticDataCenter::fashionTable, mountId);
        const auto* looks =
            fashion ? game::Row(&VoskStaticDataCenter::highResAppearanceTable, fashion->appearance) : nullptr;
        if (!looks) continue;
        WarmUpModel(looks->ride.skeleton);
        WarmUpModel(looks->ride.skin);
    }

    LogMgr::Log(engine::Format("预加载NPc列表长度{0}", preloadNpcList.size()));
    // Unlike WarmUpModel, this leaves warmupCount alone, so NPC models still loading do not show
    // in that count.
    const auto warmAnimation = [](const std::string& path) {
        if (path.empty()) return;
        PoolAssetManager::Instance()->Load(path, [path](bool, engine::SceneObject* object) {
            if (!object) return;
            if (auto* helper = object->GetComponent<AnimatorHelper>()) {
                helper->SetUp();  // the instance waits in an inactive group
                // The animation is asked for while the instance is still held, before Unload gives
                // it back.
                helper->LoadDefaultAnimation("idle", "");
            }
            PoolAssetManager::Instance()->Unload(path, object);
        });
    };
    for (const std::string& id : std::exchange(preloadNpcList, {})) {
        const auto* looks = game::Row(&VoskStaticDataCenter::highResAppearanceTable, id);
        if (!looks) continue;
        warmAnimation(std::string(looks->skeleton));
        for (const auto& skin : looks->skins) warmAnimation(std::string(skin));
    }
}

// Goes from the scene's spawn group through spawn and NPC rows to appearance ids and adds each id
// once. It only collects, so it has to run before WarmUp, which uses up the list.
void EntityManager::RegisterPreloadNpc(int sceneId) {
    const VoskStaticDataCenter* data = game::Data();
    const auto* group = data && data->spawnTable ? data->spawnTable->FindGroup(sceneId) : nullptr;
    if (!group) return;
    for (const int id : group->groupedElements) {
        const auto* spawn = game::Row(&VoskStaticDataCenter::spawnTable, id);
        // Only spawns of NPCs go on, since ObjectId is looked up in the NPC table below. Both
        // sides are cast to int to be compared as plain numbers.
        if (!spawn || static_cast<int>(spawn->ObjectType) != static_cast<int>(ObjectType::npc)) continue;
        const auto* npc = game::Row(&VoskStaticDataCenter::npcTable, spawn->ObjectId);
        if (!npc) continue;
        const std::string appearance(npc->appearanceId);
        if (std::find(preloadNpcList.begin(), preloadNpcList.end(), appearance) == preloadNpcList.end()) {
            preloadNpcList.push_back(appearance);
        }
    }
}
