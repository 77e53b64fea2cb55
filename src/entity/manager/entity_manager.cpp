/*
 * Keeps characters, doodads, missiles and drop items in registries by unique id and gives each a
 * pooled proxy as its body in the scene. An appear call finds or spawns the entity, stores its
 * data and ends in CreateProxy. A disappearance runs the other way: the entity is deleted, its
 * proxy goes back to the idle pool, the id is removed and the entity recycled. Scripts may call
 * back in on the way, so leaving_ marks the ids concerned. SetBeginGameData has to run before the
 * player's own role appears, or he is spawned as an ordinary Role.
 */
#include "entity/manager/entity_manager.h"

#include "camera/input/input_manager.h"
#include "combat/ai/ai_manager_x.h"
#include "combat/items/item_manager.h"
#include "combat/skills/missile.h"
#include "combat/skills/skill_manager.h"
#include "combat/skills/skill_strategy.h"
#include "core/log.h"
#include "core/upper_rooms.h"
#include "engine/base/guard.h"
#include "engine/gfx/renderer.h"
#include "entity/components/server_cache_com.h"
#include "entity/model/doodad.h"
#include "entity/model/drop_item.h"
#include "entity/model/dummy_role.h"
#include "entity/model/main_role.h"
#include "entity/model/npc.h"
#include "entity/model/pet.h"
#include "entity/proxies/actor_proxy.h"
#include "entity/proxies/corpse_item.h"
#include "entity/proxies/doodad_proxy.h"
#include "entity/proxies/drop_item_proxy.h"
#include "entity/strategies/component_strategy.h"
#include "entity/strategies/friend_strategy.h"
#include "entity/strategies/interact_strategy.h"
#include "world/game.h"
#include "world/level_manager.h"

namespace {

// SpawnCharacter yields no pet while the level with this id is the current one, and the pet's
// appearance is then dropped.
constexpr int petFreeLevel = 1030;

template <class T>
T* Find(const engine::OrderedMap<uint32_t, T*>& registry, uint32_t uid) {
    // The registry answers with a pointer to the stored pointer, or null for an unknown id;
    // callers get the entity or null.
    T* const* found = registry.Find(uid);
    return found ? *found : nullptr;
}

template <class T>
T* Shared() {
    // One object for each class, made at the first request and kept until the program ends. All
    // who ask share it, so it must not remember anything about a single entity, and no caller may
    // delete it.
    static T strategy;
    return &strategy;
}

std::string KindText(uint32_t uid) {
    // The top four bits of an id tell its kind: 0x30000005 >> 28 gives 3. A kind without a name in
    // the enum is shown as its number.
    const auto kind = static_cast<int64_t>(uid >> 28);
    const std::string_view name = DescribeEnum(ObjectType()).NameOf(kind);
    return name.empty() ? std::to_string(kind) : std::string(name);
}

// Marks an id while it disappears: scripts that hear of it may send the same again.
class Leaving {
  public:
    // insert tells whether the id was new. A nested disappearance of the same id gets false, and
    // its destructor then leaves the mark to the outer one.
    Leaving(std::unordered_set<uint32_t>& ids, uint32_t id)
        : ids_(ids), id_(id), isFirst_(ids.insert(id).second) {}
    ~Leaving() {
        if (isFirst_) ids_.erase(id_);
    }
    // A copy would erase the mark when it is destroyed, while the first object still relies on it.
    Leaving(const Leaving&) = delete;
    bool IsFirst() const { return isFirst_; }

  private:
    std::unordered_set<uint32_t>& ids_;
    const uint32_t id_;
    const bool isFirst_;
};

}  // namespace

// --- Shared strategies

FriendStrategyActorDummyRoleAndPet* EntityManager::GetFriendStrategyActorDummyRoleAndPet() {
    return Shared<FriendStrategyActorDummyRoleAndPet>();
}
FriendStrategyAlwaysEnemy* EntityManager::GetFriendStrategyAlwaysEnemy() {
    return Shared<FriendStrategyAlwaysEnemy>();
}
FriendStrategyAlwaysFriend* EntityManager::GetFriendStrategyAlwaysFriend() {
    return Shared<FriendStrategyAlwaysFriend>();
}
FriendStrategyNPC* EntityManager::GetFriendStrategyNPC() {
    return Shared<FriendStrategyNPC>();
}
FriendStrategyRole* EntityManager::GetFriendStrategyRole() {
    return Shared<FriendStrategyRole>();
}
InteractStrategyNpc* EntityManager::GetInteractStrategyNpc() {
    return Shared<InteractStrategyNpc>();
}
InteractStrategyRole* EntityManager::GetInteractStrategyRole() {
    return Shared<InteractStrategyRole>();
}
InteractStrategyDoodad* EntityManager::GetInteractStrategyDoodad() {
    return Shared<InteractStrategyDoodad>();
}
ComponentStrategyDoodad* EntityManager::GetComponentStrategyDoodad() {
    return Shared<ComponentStrategyDoodad>();
}
ComponentStrategyNpc* EntityManager::GetComponentStrategyNpc() {
    return Shared<ComponentStrategyNpc>();
}
ComponentStrategyPet* EntityManager::GetComponentStrategyPet() {
    return Shared<ComponentStrategyPet>();
}
ComponentStrategyRole* EntityManager::GetComponentStrategyRole() {
    return Shared<ComponentStrategyRole>();
}
SkillStrategyActor* EntityManager::GetSkillStrategyActor() {
    return Shared<SkillStrategyActor>();
}
SkillStrategyDoodad* EntityManager::GetSkillStrategyDoodad() {
    return Shared<SkillStrategyDoodad>();
}

// --- Appear

void EntityManager::HandleCharAppearRawData(uint32_t char_id, int x, int y, int face_direction,
                                            int move_state, int move_speed, int cur_hp, int max_hp, int, int,
                                            int invisible, int appear_type, int pkColor) {
    // The two unnamed parameters only hold their places in the argument list and aren't passed on.
    // Any non-zero invisible counts as true.
    HandleCharAppear({.char_id = char_id,
                      .x = x,
                      .y = y,
                      .face_direction = face_direction,
                      .move_state = move_state,
                      .move_speed = move_speed,
                      .cur_hp = cur_hp,
                      .max_hp = max_hp,
                      .invisible = invisible != 0,
                      .appear_type = appear_type,
                      .pk_color = pkColor});
}

// The id decides the class, not the data. Null means that nobody is to appear, and
// HandleCharAppear then returns before it registers anything.
Actor* EntityManager::SpawnCharacter(const CharAppearData& data) {
    switch (KindOf(data.char_id)) {
        case ObjectType::npc:
            return SpawnEntity<Npc>();
        case ObjectType::role: {
            // Without begin data, or with another role's id in it, the role is treated as one of
            // the others.
            if (beginGameData && beginGameData->role_id == data.char_id) {
                mainRole = SpawnEntity<::MainRole>();
                // It comes back after a disappearance, which has left the player nobody to steer.
                InputManager* input = InputManager::Instance();
                if (!input->ControllingActor()) input->SetControllingActor(mainRole);
                return mainRole;
            }
            Role* role = SpawnEntity<Role>();
            // Set here already so that UpdateFriendState has the data to work with;
            // HandleCharAppear sets it again, as it does for the other kinds.
            role->SetAppearData(data);
            role->UpdateFriendState();
            return role;
        }
        case ObjectType::roleDummy:
            return SpawnEntity<DummyRole>();
        case ObjectType::fakeRole:
            // A plain Role, so HandleCharAppear lists it in roles_other like a real one, whereas a
            // DummyRole stays out.
            return SpawnEntity<Role>();
        case ObjectType::fakePet:
            return SpawnEntity<Pet>();
        case ObjectType::pet: {
            return LevelManager::Instance()->CurrentLevelId() == petFreeLevel ? nullptr : SpawnEntity<Pet>();
        }
        default:
            return nullptr;
    }
}

// Two entities under one id would share a proxy.
bool EntityManager::IsTaken(uint32_t uid) const {
    // The callers have searched their own registry before, so a hit here lies in another one.
    const bool isTaken = FindActor(uid) || FindDoodad(uid) || FindMissile(uid) || Find(dropItems, uid);
    if (isTaken) LogMgr::LogWarningFormat("The entity {0} is of another class", uid);
    return isTaken;
}

// Whoever hears that an entity goes may send it again: it would get the body that is on its way out.
bool EntityManager::IsLeaving(uint32_t uid) const {
    const bool isLeaving = leaving_.contains(uid);
    if (isLeaving) engine::LogWarning("The entity {0} can't appear while it disappears", uid);
    return isLeaving;
}

// A known, living character is updated in place and an unknown one is spawned and registered. Both
// then take the data, cache their movement and get a proxy if they have none.
void EntityManager::HandleCharAppear(const CharAppearData& data) {
    if (IsLeaving(data.char_id)) return;
    Actor* actor = FindActor(data.char_id);
    if (actor && actor->Deleted()) {  // he was captured: this is another one
        // Takes the old entity out of the registry, which frees the id for the IsTaken test below.
        Disappear(characters, data.char_id);
        actor = nullptr;
    }
    if (!actor) {
        if (IsTaken(data.char_id)) return;
        actor = SpawnCharacter(data);
        if (!actor) return;
        characters[data.char_id] = actor;
        auto* role = dynamic_cast<Role*>(actor);
        // Neither the player nor the dummies belong in roles_other. Forget takes the role out
        // again, so a further list filled here needs its removal there.
        if (role && role != mainRole && !dynamic_cast<DummyRole*>(role)) {
            roles_other.push_back(role);
            SetNeedUpdateRoles();
        }
    } else {
        AdoptMainRole(*actor);
    }
    actor->SetAppearData(data);
    const auto state = static_cast<COMMON_DEF::CHAR_MOVE_STATE>(data.move_state);
    if (state == COMMON_DEF::CHAR_MOVE_STATE::cmsRun || state == COMMON_DEF::CHAR_MOVE_STATE::cmsMove) {
        // The position goes into the cache and not straight to the body, which may not exist or
        // not be shown yet. It is applied below only for an actor who is shown already while the
        // game is being played.
        actor->CacheCom()->CacheMove(data.x, data.y, 0, 0, data.move_speed, data.face_direction);
    } else {
        actor->CacheCom()->CacheStop(data.x, data.y, data.face_direction);
    }
    // The player's own is placed with his level.
    const bool isShown = actor->Proxy() && actor->Proxy()->Showed() && game::IsPlaying();
    if (isShown && actor != mainRole) actor->CacheCom()->ApplyCache(actor);
    // After a repeated appearance the proxy is still there; CreateProxy then logs that and leaves
    // it alone.
    CreateProxy(actor);
}

void EntityManager::HandleDoodadRawAppear(uint32_t doodad_id, int doodad_template_id, int x, int y,
                                          int face_direction, int doodad_state) {
    // Filled by position, so the order has to follow the fields of DoodadAppearData.
    HandleDoodadAppear({doodad_id, doodad_template_id, x, y, face_direction, doodad_state});
}

void EntityManager::HandleDoodadAppear(const DoodadAppearData& data) {
    if (IsLeaving(data.doodad_id)) return;
    Doodad* doodad = FindDoodad(data.doodad_id);
    // Something else may stand there by now.
    if (doodad && (!doodad->AppearData() || *doodad->AppearData() != data)) {
        // Changed data replaces the doodad with a fresh one and a fresh binding, while a repeat
        // with equal data keeps both the doodad and its proxy.
        Disappear(doodads, data.doodad_id);
        doodad = nullptr;
    }
    if (!doodad) {
        if (IsTaken(data.doodad_id)) return;
        doodads[data.doodad_id] = doodad = SpawnEntity<Doodad>();
    }
    doodad->SetAppearData(data);
    CreateProxy(doodad);
}

void EntityManager::HandleMissleRawAppear(uint32_t missile_id, uint32_t owner_id, int missile_template_id,
                                          int x, int y, uint32_t remain_frame, int face_direction, int dest_x,
                                          int dest_y) {
    HandleMissileAppear(
        {missile_id, owner_id, missile_template_id, x, y, remain_frame, face_direction, dest_x, dest_y});
}

void EntityManager::HandleMissileAppear(const MissileAppearData& data) {
    if (IsLeaving(data.missile_id)) return;
    Missile* missile = FindMissile(data.missile_id);
    if (!missile) {
        if (IsTaken(data.missile_id)) return;
        missiles[data.missile_id] = missile = SpawnEntity<Missile>();
    }
    // A known missile simply takes over the new data and, unlike a doodad, isn't replaced when it
    // differs.
    missile->SetAppearData(data);
    CreateProxy(missile);
}

void EntityManager::HandleRawDropItemAppear(uint32_t srcId, int x, int y, uint32_t dropId, int itemCount,
                                            int itemId, int npcId, int ownerId) {
    // Filled by position, and the last two change places: the parameters end with npcId and
    // ownerId, the list with ownerId and npcId. Both are ints, so the compiler wouldn't notice a
    // mix-up.
    HandleDropItemAppear({srcId, x, y, dropId, itemCount, itemId, ownerId, npcId});
}

void EntityManager::HandleDropItemAppear(const DropItemData& data) {
    if (IsLeaving(data.dropId)) return;
    DropItem* drop = Find(dropItems, data.dropId);
    if (drop) {
        drop->SetDropItemData(data);
    } else if (IsTaken(data.dropId)) {
        return;
    } else {
        drop = SpawnEntity<DropItem>();
        // Has to come before CreateProxy, which places the body at StartPos().
        drop->SetData(data);
        dropItems[data.dropId] = drop;
    }
    if (mainRole && !mainRole->AcceptEffect) mainRole->OnAddItemDropGetEffect();
    CreateProxy(drop);
    ItemManager::AddDropItemToQueue(data.dropId);
}

// --- Disappear

void EntityManager::HandleEntityDisappear(uint32_t uid, int disappear_type) {
    engine::CallGuarded("Disappearing", [&] {
        // What stands under an id counts, whatever kind the id says it is of.
        if (Disappear(characters, uid) || Disappear(doodads, uid) || Disappear(missiles, uid)) return;
        // Reached only when the three registries above don't hold the id. A drop is recognised by
        // its kind too, so that an NPC who was to drop it can forget it even though no drop entity
        // exists.
        const ObjectType kind = KindOf(uid);
        if (Find(dropItems, uid) || kind == ObjectType::drop) {
            HandleDropItemDisappear(uid, disappear_type);
        } else if (kind > ObjectType::pet || kind == ObjectType::total ||
                   kind == static_cast<ObjectType>(2)) {
            LogMgr::LogWarningFormat("entity {0} disappear not implement", KindText(uid));
        }
    });
}

// True means that the registry held the id, even if its disappearance is already under way, so the
// caller needn't search the others. The order of the steps counts: OnDelete runs while the entity
// is still registered and has its proxy, then the proxy goes, and the id is removed last.
template <class T>
bool EntityManager::Disappear(engine::OrderedMap<uint32_t, T*>& registry, uint32_t uid) {
    T* entity = Find(registry, uid);
    if (!entity) return false;
    {
        const Leaving leaving(leaving_, uid);
        // A script called from OnDelete or DeleteProxy has asked for the same id again. The outer
        // call finishes the work; going on here would delete the entity twice.
        if (!leaving.IsFirst()) return true;
        UnRegisterWarmUpAnim(entity);
        entity->OnDelete(0);
        DeleteProxy(uid);
        registry.Remove(uid);
    }
    // Only characters can stand in the role lists, be the main role or be steered. It has to
    // happen before recycling, while the pointer still means this actor.
    if constexpr (std::is_same_v<T, Actor>) Forget(*entity);
    // The registry no longer holds the entity, so RecycleEntity goes straight on to recycling and
    // doesn't start another disappearance.
    RecycleEntity(entity);
    AIManagerX::Instance()->OnEntityDisappear(uid);
    SkillManager::Instance()->OnEntityDisappear(uid);
    return true;
}

void EntityManager::Forget(Actor& actor) {
    if (auto* role = dynamic_cast<Role*>(&actor)) {
        // The lists hold bare pointers, which would otherwise go on pointing to a recycled role.
        std::erase(roles_other, role);
        std::erase(roles_attack, role);
        std::erase(visibleRoles, role);
        SetNeedUpdateRoles();
    }
    if (&actor == mainRole) mainRole = nullptr;
    InputManager* input = InputManager::Instance();
    // Tested apart from mainRole, because the actor being steered may be somebody else.
    if (input->ControllingActor() == &actor) input->SetControllingActor(nullptr);
}

void EntityManager::HandleCharDisappear(uint32_t char_id, int) {
    Disappear(characters, char_id);
}

void EntityManager::HandleDoodadDisappear(uint32_t doodad_id, int) {
    Disappear(doodads, doodad_id);
}

void EntityManager::HandleMissileDisappear(uint32_t missile_id, int) {
    Disappear(missiles, missile_id);
}

void EntityManager::HandleDropItemDisappear(uint32_t drop_id, int) {
    DropItem* drop = Find(dropItems, drop_id);
    // The animation needs the drop before it is deleted. A nested call for a drop that is already
    // leaving doesn't start it a second time.
    if (drop && !leaving_.contains(drop_id)) StartDropItemAni(*drop);
    Disappear(dropItems, drop_id);
    // Nor does it fall from the NPC that was to drop it.
    for (const auto& [uid, actor] : characters) {
        if (auto* npc = dynamic_cast<Npc*>(actor)) npc->RemoveDropItemData(drop_id);
    }
}

void EntityManager::HandleLocalDropItemDisappear(uint32_t drop_id, int disappear_type) {
    engine::CallGuarded("Disappearing", [&] { HandleDropItemDisappear(drop_id, disappear_type); });
}

// --- Look-ups

Actor* EntityManager::FindActor(uint32_t uid) const {
    return Find(characters, uid);
}
Doodad* EntityManager::FindDoodad(uint32_t uid) const {
    return Find(doodads, uid);
}
Missile* EntityManager::FindMissile(uint32_t uid) const {
    return Find(missiles, uid);
}

EntityProxy* EntityManager::FindProxy(uint32_t uid) const {
    const auto found = proxies.find(uid);
    return found == proxies.end() ? nullptr : found->second.Get();
}
ActorProxy* EntityManager::FindActorProxy(uint32_t uid) const {
    // Null for an unknown id as well as for a proxy of another class, since the cast passes a null
    // through.
    return dynamic_cast<ActorProxy*>(FindProxy(uid));
}
DoodadProxy* EntityManager::FindDoodadProxy(uint32_t uid) const {
    return dynamic_cast<DoodadProxy*>(FindProxy(uid));
}
engine::Transform* EntityManager::FindActorTransform(uint32_t uid) const {
    const EntityProxy* proxy = FindProxy(uid);
    return proxy ? proxy->GetTransform() : nullptr;
}

// --- The player's role, pets

void EntityManager::SetBeginGameData(const SyncBeginData& data) {
    beginGameData = data;
    currentDropItem = {};
    // A character may be registered under this id already. A MainRole is taken over if no other is
    // set; anything else stays as it is and is logged, since a new main role would push it out of
    // the registry while its proxy kept the id.
    if (Actor* known = FindActor(data.role_id)) {
        AdoptMainRole(*known);
        if (known != mainRole) {
            engine::LogError("The role {0} appeared before the game began: the player has nobody to steer",
                             data.role_id);
        }
        return;
    }
    // He is registered before any appear data exists, so his UID is set by hand. The proxy comes
    // later, when HandleCharAppear finds him as a known actor.
    mainRole = SpawnEntity<::MainRole>();
    mainRole->UID = data.role_id;
    characters[data.role_id] = mainRole;
    InputManager::Instance()->SetControllingActor(mainRole);
}

// The game was left and entered again while the server kept the role.
void EntityManager::AdoptMainRole(Actor& actor) {
    // Does nothing while a main role is set or when the actor is of another class, so
    // HandleCharAppear can call it for any character it knows.
    auto* player = mainRole ? nullptr : dynamic_cast<::MainRole*>(&actor);
    if (!player) return;
    mainRole = player;
    InputManager::Instance()->SetControllingActor(player);
}

void EntityManager::AddRoleHasPets(uint32_t hostId, uint32_t petId) {
    std::vector<uint32_t>& pets = roleOwnPetsMap[hostId];
    // A pet that is reported twice is kept once, and the order of arrival is preserved.
    if (std::find(pets.begin(), pets.end(), petId) == pets.end()) pets.push_back(petId);
}

void EntityManager::RemoveRoleHasPets(uint32_t hostId, uint32_t petId) {
    const auto found = roleOwnPetsMap.find(hostId);
    if (found == roleOwnPetsMap.end()) return;
    std::erase(found->second, petId);
    // The entry goes with its last pet, so hosts without pets don't pile up in the map.
    if (found->second.empty()) roleOwnPetsMap.erase(found);
}

std::vector<uint32_t> EntityManager::GetPetId(uint32_t hostId) const {
    const auto found = roleOwnPetsMap.find(hostId);
    return found == roleOwnPetsMap.end() ? std::vector<uint32_t>() : found->second;
}

uint32_t EntityManager::GetHostId(const Pet* pet) const {
    // 0 stands for no host: there is no pet, or its detail data is absent.
    return pet && pet->DetailData() ? pet->DetailData()->host_id : 0;
}

void EntityManager::CleanCurrnetAppearData() {
    characters.Clear();
    roles_other.clear();
    roles_attack.clear();
    visibleRoles.clear();
}

// --- Proxies and pools

template <class Proxy, class T>
Proxy* EntityManager::Bind(T& entity) {
    // Sets the entity's side of the link. Unlink clears both sides when the proxy goes back to the
    // pool.
    Proxy* proxy = TryCreateUseRecycledOrNew<Proxy>(entity.UID);
    entity.SetProxy(proxy);
    return proxy;
}

// Each is bound, placed, and only then switched on: nobody meets it where its last owner stood.
void EntityManager::CreateProxy(Entity* entity) {
    if (!entity) {
        LogMgr::LogAlert("create proxy failed: entity is null");
        return;
    }
    const uint32_t uid = entity->UID;
    // One id has one proxy. A second would take the first one's place in the map, and DeleteProxy
    // could no longer reach the first.
    if (FindProxy(uid)) {
        LogMgr::LogFormat("create proxy fail: {0} already exist", uid);
        return;
    }
    EntityProxy* proxy = nullptr;
    engine::Vec3 place(0);
    // Serves whatever appear data has an x and a y. Without data the body is put at zero3.
    const auto placeOf = [](const auto* data) {
        return data ? LevelManager::Instance()->InterpreterFrom(data->x, data->y, true) : engine::zero3;
    };
    if (auto* actor = dynamic_cast<Actor*>(entity)) {
        proxy = Bind<ActorProxy>(*actor);
        place = placeOf(actor->AppearData());
    } else if (auto* doodad = dynamic_cast<Doodad*>(entity)) {
        proxy = Bind<DoodadProxy>(*doodad);
        place = placeOf(doodad->AppearData());
    } else if (auto* missile = dynamic_cast<Missile*>(entity)) {
        proxy = Bind<MissileProxy>(*missile);
        place = placeOf(missile->AppearData());
    } else if (auto* drop = dynamic_cast<DropItem*>(entity)) {
        LogMgr::LogErrorRuvo("EntityManager : Create DropItemProxy!");
        proxy = Bind<DropItemProxy>(*drop);
        place = drop->StartPos();
    }
    // An entity of none of these four classes gets no body, and nothing is registered for it.
    if (!proxy) return;
    proxy->GetTransform()->SetPosition(place);
    proxy->Owner()->SetParent(Owner(), true);
    // Entered before Reset, so that whatever Reset calls can find the proxy by its id.
    proxies[uid] = proxy;
    proxy->Reset();
}

// Recycle adds at the back and this takes from the front, so the proxy that has been idle longest
// is used first. A new scene object is made only when no usable one is left.
EntityProxy* EntityManager::TakeProxy(const engine::TypeInfo& type) {
    auto& idle = wastedMap[&type];
    while (!idle.empty()) {
        EntityProxy* proxy = idle.front().Get();
        idle.pop_front();
        // The object of an idle entry may be gone by now; the entry is then dropped and the next
        // one tried.
        if (!proxy) continue;
        proxy->Recycled = false;
        return proxy;
    }
    return static_cast<EntityProxy*>(engine::SceneObject::Create("")->AddComponent(type));
}

void EntityManager::DeleteProxy(uint32_t uid, bool) {
    EntityProxy* proxy = FindProxy(uid);
    // Erased first, so whatever Hide or BeforeDestroy calls finds no proxy under this id, and a
    // nested DeleteProxy ends at the log below. An entry whose object is gone is cleared in the
    // same way.
    proxies.erase(uid);
    if (!proxy) {
        LogMgr::LogFormat("delete proxy fail: {0} not exist", uid);
        return;
    }
    proxy->Hide();
    proxy->BeforeDestroy();
    // Comes last because it cuts the link to the entity, which Hide and BeforeDestroy may still
    // need.
    Recycle(proxy);
}

void EntityManager::Recycle(EntityProxy* proxy) {
    // Filed under the proxy's run-time type, the key by which TakeProxy looks for it.
    wastedMap[&proxy->Type()].emplace_back(proxy);
    proxy->ForceClearOccupiedHud();
    Unlink(*proxy);
    proxy->Recycled = true;
    proxy->Owner()->SetParent(cachedObject.Get(), true);
}

// Neither may find the other once each serves somebody else.
void EntityManager::Unlink(EntityProxy& proxy) {
    if (auto* body = dynamic_cast<ActorProxy*>(&proxy)) {
        // The entity lets go only if it still points to this very body: it may have been given
        // another one since, and that link has to stay. The other three branches follow the same
        // rule.
        if (Actor* actor = body->Actor(); actor && actor->Proxy() == body) actor->SetProxy(nullptr);
        body->SetActor(nullptr);
    } else if (auto* thing = dynamic_cast<DoodadProxy*>(&proxy)) {
        if (Doodad* doodad = thing->Doodad(); doodad && doodad->Proxy() == thing) doodad->SetProxy(nullptr);
        thing->SetDoodad(nullptr);
    } else if (auto* item = dynamic_cast<DropItemProxy*>(&proxy)) {
        if (DropItem* drop = item->DropItem(); drop && drop->Proxy() == item) drop->SetProxy(nullptr);
        item->SetDropItem(nullptr);
    } else if (auto* flying = dynamic_cast<MissileProxy*>(&proxy)) {
        if (Missile* missile = flying->Missile(); missile && missile->Proxy() == flying)
            missile->SetProxy(nullptr);
        flying->SetMissile(nullptr);
    }
}

// Treasures and display actors come here without a disappearance. Whoever stands in the level leaves it first: else his
// body would serve the next one under both ids.
void EntityManager::RecycleEntity(Entity* entity) {
    if (!entity) return;
    const uint32_t uid = entity->UID;
    // The pointers are compared, not just the ids, because another entity may hold the id by now
    // and must not be removed in place of this one.
    if (FindActor(uid) == entity || FindDoodad(uid) == entity || FindMissile(uid) == entity ||
        Find(dropItems, uid) == entity) {
        // The disappearance comes back to this method once the id is out of its registry, so the
        // second pass skips this branch and recycles.
        return HandleEntityDisappear(uid, 0);
    }
    UnRegisterWarmUpAnim(entity);
    // An entity that went through a disappearance or was captured may be deleted already, and
    // OnDelete must not run for it again.
    if (!entity->Deleted()) entity->OnDelete(0.0f);
    entity->RecycleMe();
}

// The player comes first, then NPCs, roles, doodads, missiles and drop items. Ids are collected,
// not pointers, and each is looked up again when its turn comes, so a proxy that an earlier Show
// removed is passed over.
void EntityManager::ShowAllProxiesIfNot() {
    // Showing calls the scripts, which may add or remove some.
    std::vector<uint32_t> order;
    if (mainRole) order.push_back(mainRole->UID);
    for (const auto& [uid, actor] : characters) {
        if (dynamic_cast<Npc*>(actor)) order.push_back(uid);
    }
    for (const auto& [uid, actor] : characters) {
        if (dynamic_cast<Role*>(actor)) order.push_back(uid);
    }
    for (const auto& [uid, doodad] : doodads) order.push_back(uid);
    for (const auto& [uid, missile] : missiles) order.push_back(uid);
    for (const auto& [uid, drop] : dropItems) {
        // It was told of before there was a ground from which it could fall.
        if (drop->Proxy() && !drop->Proxy()->Showed()) {
            drop->SetData(*drop->DropItemData());
            // CreateProxy put the body at the earlier StartPos(), so it has to follow when SetData
            // is repeated.
            drop->Proxy()->GetTransform()->SetPosition(drop->StartPos());
        }
        order.push_back(uid);
    }
    for (const uint32_t uid : order) {
        if (EntityProxy* proxy = FindProxy(uid)) proxy->Show();
    }
    // Pets have shown while the level loaded, when nobody could be placed.
    ForEachCharacter([](Actor& actor) {
        if (dynamic_cast<Pet*>(&actor) && actor.Proxy() && actor.Proxy()->Showed())
            actor.CacheCom()->ApplyCache(&actor);
    });
}

CorpseItem* EntityManager::QueryCorpse() {
    CorpseItem* corpse = nullptr;
    // Entries whose object is gone, or that lack a mesh filter or a renderer, leave the queue for
    // good while the search goes on.
    while (!corpse && !wasteCorpseQueue.empty()) {
        corpse = wasteCorpseQueue.front().Get();
        wasteCorpseQueue.pop_front();
        if (corpse && !(corpse->meshFilter && corpse->meshRenderer)) corpse = nullptr;  // a script's own
    }
    if (!corpse) {
        engine::SceneObject* object = engine::SceneObject::Create("Corpse");
        auto* filter = object->AddComponent<engine::MeshFilter>();
        auto* renderer = object->AddComponent<engine::MeshRenderer>();
        renderer->castsShadows = renderer->receivesShadows = false;
        corpse = object->AddComponent<CorpseItem>();
        // Without both of these the corpse would be turned down by the test above after its
        // release and never be used again.
        corpse->meshFilter = filter;
        corpse->meshRenderer = renderer;
    }
    corpse->Owner()->SetParent(Owner(), true);
    return corpse;
}

void EntityManager::ReleaseCorpse(CorpseItem* corpse) {
    // A corpse released twice would stand in the queue twice and later be handed to two users at
    // once.
    if (!corpse || std::ranges::count(wasteCorpseQueue, engine::Ref(corpse))) return;
    corpse->ReleaseCreatedAssets();
    wasteCorpseQueue.emplace_back(corpse);
    corpse->Owner()->SetParent(cachedObject.Get(), true);
}

// --- Life

void EntityManager::OnLeaveGame() {
    // Only the pointer is dropped; the role stays in characters. If the same role enters again,
    // AdoptMainRole finds him there.
    mainRole = nullptr;
    DelFakeActor();
}

void EntityManager::Destroyed() {
    // On quitting, neither the base class's part nor the return of proxies to the pool is carried
    // out.
    if (upper_rooms::isQuitting) return;
    VoskSingleton::Destroyed();
    std::vector<uint32_t> uids;
    // DeleteProxy erases from proxies, which would break a loop over the map itself, so the ids
    // are copied first.
    for (const auto& [uid, proxy] : proxies) uids.push_back(uid);
    for (const uint32_t uid : uids) DeleteProxy(uid);
    if (mainRole) mainRole->OnDeleteItemDropGetEffect();
    characters.Clear();
    doodads.Clear();
    missiles.Clear();
    warmupSpecEntityList.clear();
    currentDropItem = {};
    IsBossHomeFatigue = false;
    DelFakeActor();
}
