/*
 * Keeps characters, doodads, missiles and drops in four maps by uid, with their proxies in a fifth
 * map under the same kind of key, so an entity and its scene object are looked up apart. The
 * entity maps and the role lists hold plain pointers to pooled objects, and one actor can stand in
 * several of them at once, so a removal has to reach every container that names it. Changes can
 * also arrive in the middle of other work, because a disappear may call the scripts and these may
 * call back. That is why loops go by uid and departures under way are noted. Drops, visible roles,
 * warm-up and target choice each add their own small state to the same single instance.
 */
#pragma once
// Knows everything that the server has placed in the player's view, by its unique id. The scripts decode the
// server's messages and call the Handle... and Sync... operations; each looks the id up, checks the class and
// hands the change to the entity. An id that isn't registered, or names something of another class, does
// nothing.
//
// Entities come from the pools of their classes, their scene objects (proxies) from a queue for each proxy
// class, and both go back when the entity disappears. One class in several files: entity_manager.cpp
// (registry, appear and disappear, proxies), _sync, _visibility, _warm_up, _search, _drops.

#include <deque>
#include <optional>
#include <unordered_map>
#include <unordered_set>

#include "core/i_game_flow.h"
#include "core/i_module_initable.h"
#include "core/pool.h"
#include "core/singleton.h"
#include "engine/base/callback.h"
#include "engine/base/ordered_map.h"
#include "engine/reflect/enum.h"
#include "entity/proxies/entity_proxy.h"
#include "entity/records/appear_data.h"
#include "entity/records/entity_enums.h"
#include "entity/records/sync_data.h"

// These types appear below just as pointers, references and template arguments, for which a
// declaration is enough. A source file that follows such a pointer, or casts between a base and
// one of these classes, must include the full definition itself.
class Actor;
class ActorProxy;
class ComponentStrategyDoodad;
class ComponentStrategyNpc;
class ComponentStrategyPet;
class ComponentStrategyRole;
class CorpseItem;
class Doodad;
class DoodadProxy;
class DressActor;
class DropItem;
class DropItemProxy;
class Entity;
class FriendStrategyActorDummyRoleAndPet;
class FriendStrategyAlwaysEnemy;
class FriendStrategyAlwaysFriend;
class FriendStrategyNPC;
class FriendStrategyRole;
class InteractStrategyDoodad;
class InteractStrategyNpc;
class InteractStrategyRole;
class MainRole;
class Missile;
class Pet;
struct PoolAssetLoadState;
class Role;
class SkillStrategyActor;
class SkillStrategyDoodad;
struct MissileAppearData;
class VoskStaticDataSpellEle;

// A picked-up item that flies to the player once its effect has loaded.
struct DropItemAniData {
    float Speed = 0;
    // Shared ownership: the state lives on while this record or any other holder still has it, so
    // the record can wait for a load that someone else also watches.
    std::shared_ptr<PoolAssetLoadState> LoadState;
    engine::Ref<engine::Transform> TargetTrans;
    void AddDropItemData();
};

// One instance, reached through the singleton base. The two interfaces are how the rest of the
// program drives it: the overrides further down (Init, InitProgress, Update, Destroyed and the
// On... hooks) are called through them, so their signatures must stay in step with the bases.
class EntityManager : public VoskSingleton<EntityManager>, public IModuleInitable, public IGameFlow {
    TARN_TYPE(EntityManager, VoskSingleton, "EntityManager")
  public:
    TARN_CLASS_ENUM(VisibleRoleNumLevel, int32_t, None, Low, Middle, High)

    // Kept for the scripts.
    bool isElevator = false;  // the main role stands where mounts are forbidden
    bool isResetIdel = false;
    std::string IdleIndex = "02";
    bool IsBossHomeFatigue = false;
    bool IsServerBallBack = false;
    uint32_t SelectTargetId = 0;
    engine::Event<uint32_t, int> bossEvents;  // uid, BossEventType

    // --- Appear and disappear
    void HandleCharAppearRawData(uint32_t char_id, int x, int y, int face_direction, int move_state,
                                 int move_speed, int cur_hp, int max_hp, int cur_sp, int max_sp,
                                 int invisible, int appear_type, int pkColor);
    void HandleCharAppear(const CharAppearData& data);
    void HandleDoodadRawAppear(uint32_t doodad_id, int doodad_template_id, int x, int y, int face_direction,
                               int doodad_state);
    void HandleDoodadAppear(const DoodadAppearData& data);
    void HandleMissleRawAppear(uint32_t missile_id, uint32_t owner_id, int missile_template_id, int x, int y,
                               uint32_t remain_frame, int face_direction, int dest_x, int dest_y);
    void HandleMissileAppear(const MissileAppearData& data);
    void HandleRawDropItemAppear(uint32_t srcId, int x, int y, uint32_t dropId, int itemCount, int itemId,
                                 int npcId, int ownerId);
    void HandleDropItemAppear(const DropItemData& data);
    void HandleEntityDisappear(uint32_t uid, int disappear_type);
    void HandleCharDisappear(uint32_t char_id, int disappear_type);
    void HandleDoodadDisappear(uint32_t doodad_id, int disappear_type);
    void HandleMissileDisappear(uint32_t missile_id, int disappear_type);
    void HandleDropItemDisappear(uint32_t drop_id, int disappear_type);
    void HandleLocalDropItemDisappear(uint32_t drop_id, int disappear_type);

    // --- Look-ups, null when absent
    Actor* FindActor(uint32_t uid) const;
    Doodad* FindDoodad(uint32_t uid) const;
    Missile* FindMissile(uint32_t uid) const;
    // Entities and proxies are registered in separate maps, so a uid can have an entity and no
    // proxy. A caller that has found the actor must still check this result before using it.
    EntityProxy* FindProxy(uint32_t uid) const;
    // A second name for FindProxy with the same result, for callers that use this spelling.
    EntityProxy* FindEntityProxy(uint32_t uid) const { return FindProxy(uid); }
    ActorProxy* FindActorProxy(uint32_t uid) const;
    DoodadProxy* FindDoodadProxy(uint32_t uid) const;
    engine::Transform* FindActorTransform(uint32_t uid) const;
    // This is the live map, not a copy, and the actors in it can be changed through it. Don't call
    // anything that may add or remove a character while looping over it; ForEachCharacter shows
    // the way to do that, by taking the uids first.
    const engine::OrderedMap<uint32_t, Actor*>& Characters() const { return characters; }
    const engine::OrderedMap<uint32_t, Doodad*>& Doodads() const { return doodads; }
    const engine::OrderedMap<uint32_t, DropItem*>& DropItems() const { return dropItems; }

    // --- The player's role, pets
    const SyncBeginData* BeginGameData() const { return beginGameData ? &*beginGameData : nullptr; }
    void SetBeginGameData(const SyncBeginData& data);
    ::MainRole* MainRole() const { return mainRole; }
    void AddRoleHasPets(uint32_t hostId, uint32_t petId);
    void RemoveRoleHasPets(uint32_t hostId, uint32_t petId);
    // The list comes back by value, so a caller can loop over it while pets are added or removed;
    // the copy doesn't follow those changes.
    std::vector<uint32_t> GetPetId(uint32_t hostId) const;
    uint32_t GetHostId(const Pet* pet) const;
    // Keeps the low 29 bits and clears the top three, so a dummy id and the plain id it was made
    // from give the same answer. 0x600003E9 becomes 0x3E9, which is 1001, and 1001 itself stays
    // 1001.
    static uint32_t DummyRoleIdToRoleId(uint32_t id) { return id & 0x1FFFFFFF; }
    // Adds the two bits that the mask above takes off again: 1001 becomes 1610613737 (0x600003E9).
    // The way there and back holds for ids below 0x20000000 only; 0x20000005 becomes 0x80000005
    // and returns as 5. Apply it once, to a plain role id, since it adds and doesn't merely set
    // the bits.
    static uint32_t RoleIdToDummyRoleId(uint32_t id) { return id + 0x60000000; }
    void CleanCurrnetAppearData();
    void OnBossEvent(uint32_t uid, int eventType) { bossEvents(uid, eventType); }

    // --- Proxies, pools, corpses
    void CreateProxy(Entity* entity);
    void DeleteProxy(uint32_t uid, bool immediate = false);
    void Recycle(EntityProxy* proxy);
    template <class T>
    T* TryCreateUseRecycledOrNew(uint32_t id = 0) {
        // TakeProxy works with the run-time type and returns the base class, and the cast back to
        // T is unchecked. It is right only as long as TakeProxy hands out an object of exactly the
        // class it was asked for, which is why idle proxies are kept apart by class.
        return static_cast<T*>(TakeProxy(engine::TypeOf<T>()));
    }
    template <class T>
    T* SpawnEntity() {
        // Takes the object from the pool of exactly T and does no more: the entity is in none of
        // the maps yet, so the Find... methods don't know it until the caller has registered it.
        return SelfRecycleObjectPool<T>::Instance()->SpawnObject();
    }
    void RecycleEntity(Entity* entity);
    void ShowAllProxiesIfNot();
    // Pairs with ReleaseCorpse: what is taken here goes back there, so that it can be used again.
    CorpseItem* QueryCorpse();
    void ReleaseCorpse(CorpseItem* corpse);

    // --- Shared strategies
    static FriendStrategyActorDummyRoleAndPet* GetFriendStrategyActorDummyRoleAndPet();
    static FriendStrategyAlwaysEnemy* GetFriendStrategyAlwaysEnemy();
    static FriendStrategyAlwaysFriend* GetFriendStrategyAlwaysFriend();
    static FriendStrategyNPC* GetFriendStrategyNPC();
    static FriendStrategyRole* GetFriendStrategyRole();
    static InteractStrategyNpc* GetInteractStrategyNpc();
    static InteractStrategyRole* GetInteractStrategyRole();
    static InteractStrategyDoodad* GetInteractStrategyDoodad();
    static ComponentStrategyDoodad* GetComponentStrategyDoodad();
    static ComponentStrategyNpc* GetComponentStrategyNpc();
    static ComponentStrategyPet* GetComponentStrategyPet();
    static ComponentStrategyRole* GetComponentStrategyRole();
    static SkillStrategyActor* GetSkillStrategyActor();
    static SkillStrategyDoodad* GetSkillStrategyDoodad();

    // --- Server moves and states (entity_manager_sync.cpp)
    void HandleCharMove(uint32_t char_id, int src_x, int src_y, int dest_x, int dest_y, int speed);
    void HandleCharStop(uint32_t char_id, bool is_force, int dest_x, int dest_y, int face_direction);
    void HandleCharStiff(uint32_t char_id, uint32_t series_id, uint32_t remain_frame);
    void HandleCharPassiveMove(uint32_t char_id, int move_state, int move_speed, int src_x, int src_y,
                               int dest_x, int dest_y, int face_direction);
    void HandleCharRevive(uint32_t char_id);
    void HandleTransformMove(uint32_t char_id, int src_x, int src_y, int dest_x, int dest_y, float duration);
    void SyncRawRoleData(uint32_t role_id, const std::string& role_name, int role_shape, int role_class,
                         int role_face, int role_hair, int role_level, int wing_level, int mount_monster_id,
                         int name_color, int soul_level, int npc_guild_id, int clothes_id, int wings_id,
                         int effect_id, int artifact_ex_id, int treasure_id, int capture_id,
                         const std::vector<int>& equips, uint32_t guild_id, const std::string& guild_name,
                         int guild_sex, int rename_times, int weapon_id, int role_sex, int horcruxes_id,
                         int guard_id, int halo_id, int inscriptions_id);
    // The leading :: is needed. Inside the class, SyncRoleData names this method and hides the
    // struct of the same name; the NPC and pet versions below have the same need, and so has
    // MainRole.
    void SyncRoleData(const ::SyncRoleData& data);
    void SyncNpcRawData(uint32_t npc_id, int npc_template_id, int npc_level, int boss_state,
                        int npc_dynamic_level);
    void SyncNpcData(const ::SyncNpcData& data);
    void SyncPetRawData(uint32_t pet_id, int pet_template_id, const std::string& host_name, int pet_level,
                        int fashion_id, bool lucencyState, uint32_t host_id);
    void SyncPetData(const ::SyncPetData& data);
    void SyncEnityMountState(uint32_t char_id, int mount_template_id, int isElevator);
    void SyncEntityTreasureState(uint32_t char_id, int treasure_template_id);
    void SyncFashionChange(uint32_t char_id, int clothes_id, int wings_id, int effect_id, int artifact_id,
                           int weapon_id, int horcruxes_id, int guard_id, int halo_id, int inscriptions_id);
    void ChangeAppearance(uint32_t uid, int equip_slot, int item_id);
    void ChangePetAppearance(uint32_t uid, int fashion_id);
    void HidXXAppearance(bool hide);
    void HidPet(uint32_t char_id, bool show);
    void OverrideAnimation(const std::string& state, const std::string& action, bool play);
    void OverrideAnimationByCharId(uint32_t char_id, const std::string& state, const std::string& action,
                                   bool play);
    void SetBackupOnLoadOverrideByCharId(uint32_t char_id, const std::string& state,
                                         const std::string& action);
    void UpdateAuraState(uint32_t uid, int auraId, bool isOn, bool isNew);
    void ShowEffect(uint32_t uid, int effectId);
    void UpdateSoulShow() {}
    void UpdateSoulState(uint32_t uid, bool isSoul) {}
    void UpdateSoulEyeState(uint32_t uid, bool isSoul) {}
    void SyncGuildChange(uint32_t char_id, uint32_t guild_id, const std::string& guild_name);
    void SyncNpcGuildChange(uint32_t char_id, int npc_guild);
    void SyncFriendState(uint32_t char_id);
    void ChangeCreatureFriend(int pkMode, int pkColor);
    void UpdateAllCharacterFriend();
    void UpdateActorFriend(uint32_t uid);
    void SyncRoleCaptureChange(uint32_t char_id, int capture_id);
    void OnCharCaptured(uint32_t char_id);
    void ActivateNpcInteractionCom(uint32_t uid, bool value, int interactType);
    void UpdateActorAttribute(uint32_t char_id, int attr_type, int attr_value);
    void FreezeAllActors(bool freeze);
    void SetFightState(uint32_t uid, bool fightState);
    void SyncMainRoleNpcGuildId(int guildId);
    void SyncMainRoleMount(int mountId);
    void SyncMainRoleSoulSkills(int sensorLevel, int detectLevel);
    bool IsMainRoleTransforming() const;
    bool IsMainRoleAttacking() const;

    // --- The limit of visible roles (entity_manager_visibility.cpp)
    void SetMaxCountOfVisibleRoles(int level);
    void SetMaxCountOfVisibleRolesValue(int value);
    void HandleAddTeamMember(uint32_t roleId);
    void HandleRemoveTeamMember(uint32_t roleId);
    void HandleClearTeamMember();
    // A new target does no work of its own here; it makes the same request as any other cause of a
    // new choice of visible roles.
    void HandleLockedTargetChanged() { SetNeedUpdateRoles(); }
    void HandleMainRoleAttacked(uint32_t casterId);
    void SetNeedUpdateRoles();
    // Counts the entries of roles_other, whatever the limit is and whatever visibleRoles holds.
    // The cast turns the unsigned size into the int that callers work with.
    int VisibleCount() const { return static_cast<int>(roles_other.size()); }
    void RefreshRolesEffect(bool hideOtherPlayerEffect);
    void RefreshMainRoleEffect(bool hideMainRoleEffect);
    void UpdateProxiesVisible();
    void UpdateQuestProxiesVisible();

    // --- Pools, warm-up (entity_manager_warm_up.cpp)
    engine::Routine Init() override;
    // Init is a routine, so it can be suspended and resumed; this reads how far it has come in the
    // meantime.
    double InitProgress() const override { return progress; }
    void WarmUp();
    // The test is for a count of zero, which is also the starting value. It therefore answers true
    // before a warm-up has counted anything, and a caller that waits on it should have started the
    // warm-up first.
    bool IsWarmupFinished() const { return warmupCount == 0; }
    void RegisterWarmUpAnim(Entity* entity, int spec);
    void UnRegisterWarmUpAnim(Entity* entity);
    // Appends without looking for the id, so registering the same mount twice leaves two entries,
    // in the order of the calls.
    void RegisterPreloadMount(int mountId) { preloadMountIds.push_back(mountId); }
    void RegisterPreloadNpc(int sceneId);

    // --- Searches around the player (entity_manager_search.cpp)
    Actor* FindTargetActorNearBy(const Actor* except, float maxRange,
                                 const VoskStaticDataSpellEle* spellEle) const;
    Actor* FindTargetNpcNearby(int temp_id, float maxRange, const VoskStaticDataSpellEle* spellEle) const;
    Actor* FindEnemyNpcNearby(int temp_id, float maxRange, bool deadLock) const;
    // Unlike the searches around it, this one isn't const: it may change the manager's state, so
    // it can't be called through a const reference.
    Actor* FindEnemyRoleNearBy(float maxRange);
    // Returns uids where the single searches return pointers. A uid stays harmless when its role
    // disappears before the caller gets to it: look it up with FindActor and skip a null.
    std::vector<uint32_t> FindTargetRolesNearBy() const;
    std::vector<uint32_t> FindTargetRolesAndNpcNearBy(bool isIncludeNpc) const;
    DropItem* FindDropItemNearby(float maxRange) const;
    // `fullSee` finds those, too, that the player can't see: hidden until a quest, or used up.
    Doodad* FindDoodadNearby(int temp_id, float maxRange, bool fullSee) const;
    Doodad* FindDoodadNearbyDis(float maxRange, bool fullSee) const;
    bool IsValidActor(Actor* actor, const VoskStaticDataSpellEle* spellEle) const;
    float CheckNearestActor(const Actor* actor, const Actor* controller, float maxRange, float nearest) const;
    // The next hostile target whose class is exactly that of `type` (typeid(Npc), typeid(Role)).
    Entity* ChangeAimEntity(float range, float spaceTime, const std::type_info& type);
    bool HaveFindNextTarget() const { return haveFindNextTarget; }
    // Besides the uid it returns, the method has three references to write to. Give the variables
    // a value before the call, so that they are defined whatever the search finds.
    uint32_t FindNPCByStaticId(int staticId, int& posX, int& posY, int& radius) const;
    void UpdateDetectableSoulDoodad(bool show);
    engine::Routine CoUpdateDetectableSoulDoodad(float waitSeconds);

    // --- Drops, display actor (entity_manager_drops.cpp)
    std::shared_ptr<PoolAssetLoadState> InitDropItemEffectAni(engine::Vec3 position, int colorInt);
    void UnloadEffectAssets(const std::shared_ptr<PoolAssetLoadState>& loadState);
    void ShowGetDropEffect();
    void GetDropItem(uint32_t uid);
    int GetDropItemId(uint32_t uid) const;
    // An empty optional and an empty string are different answers; test for a value before reading
    // it.
    std::optional<std::string> GetDropItemName() const;
    bool IsShowDropItemName() const;
    std::optional<std::string> DropItemColor() const;
    int DropItemHight() const;
    void UpdateDropItemOwnerId(int uid, int ownerId);
    void ClearAllDropItems();
    void AddRawDropItemDataToActor(uint32_t uid, int x, int y, uint32_t dropId, int itemCount, int itemId,
                                   int npcId);
    void AddDropItemDataToActor(uint32_t uid, const DropItemData& data);
    engine::Routine delayActiveObj(engine::Ref<engine::SceneObject> object);  // its trail, a moment later
    void CreateFakeActor(const SyncEntityData* data, bool showAttachments,
                         engine::Callback<void(engine::SceneObject*, bool)> customCallback,
                         engine::Callback<void(Entity*)> onCreateCallback, engine::Vec3 targetPos,
                         engine::Quat targetRotation, const std::string& overrloadActionName, int mountId);
    void UnloadDressActorAppearance();
    void DelFakeActor();

    void Update() override;
    void Destroyed() override;
    void OnEnterGame() override {}
    // Of the game-flow hooks this one alone has work to do. The others have empty bodies, so
    // entering the game and changing scenes don't by themselves touch the registries through these
    // hooks.
    void OnLeaveGame() override;
    void OnSceneLoaded() override {}
    void OnSceneFinished() override {}
    void OnSceneUnloaded() override {}

  private:
    // The part that doesn't depend on a template, so that TryCreateUseRecycledOrNew can stay a
    // one-line cast in the header while the work sits in one source file.
    EntityProxy* TakeProxy(const engine::TypeInfo& type);
    // Only declared here, as are Disappear and FindNpc. A template's body must be visible where it
    // is instantiated, so with the class spread over several source files, each of these can be
    // used only in the file that defines it, unless it is instantiated explicitly.
    template <class Proxy, class T>
    Proxy* Bind(T& entity);
    engine::Routine InitConfig();
    void UpdateVisibleRoles();
    void RefreshVisibleRoles();
    void CheckVisibleRoles();
    bool SetRoleVisible(Role* role);
    bool IsTaken(uint32_t uid) const;
    bool IsLeaving(uint32_t uid) const;
    // The registry comes by reference so that one body can serve each of the four maps and erase
    // from the one it was given. The answer lets a caller that doesn't know the kind of a uid try
    // one map after another.
    template <class T>
    bool Disappear(engine::OrderedMap<uint32_t, T*>& registry, uint32_t uid);  // false when it isn't there
    void Forget(Actor& actor);
    Actor* SpawnCharacter(const CharAppearData& data);
    void AdoptMainRole(Actor& actor);
    void Unlink(EntityProxy& proxy);
    void WarmUpModel(std::string_view path);
    void StartDropItemAni(DropItem& drop);
    void ShowDropItemAni();
    const DropItemProxy* CurrentDrop() const;
    // The test for a fitting NPC is passed in, so searches that differ only in what they accept
    // can share one walk over the characters.
    template <class Accepts>
    Actor* FindNpc(int temp_id, bool isAnyTemplate, float maxRange, Accepts accepts) const;

    // What is called may add and remove some.
    template <class Call>
    void ForEachCharacter(Call call) {
        // Copies the uids before the first call, because a call that adds or removes a character
        // would upset a loop running over the map itself. The reserve makes it a single
        // allocation.
        std::vector<uint32_t> uids;
        uids.reserve(characters.Size());
        for (const auto& [uid, actor] : characters) uids.push_back(uid);
        for (const uint32_t uid : uids) {
            // Looks each uid up again, since an earlier call may have removed it. With 4, 9 and 12
            // in the copy, if the call for 4 removes 9, then 9 gives null and is skipped, and 12
            // still gets its turn. Characters added meanwhile aren't visited. The callee gets a
            // reference, so it needs no null check, and the same `call` object serves the whole
            // loop, so it can gather a result as it goes.
            if (Actor* actor = FindActor(uid)) call(*actor);
        }
    }

    // In the order in which they appeared, which results show.
    engine::OrderedMap<uint32_t, Actor*> characters;
    // Plain pointers, as in the other entity maps: the entry doesn't keep the object from its
    // pool. Erase it before the entity is recycled, or a look-up would hand out an object that
    // already serves another uid.
    engine::OrderedMap<uint32_t, Doodad*> doodads;
    engine::OrderedMap<uint32_t, Missile*> missiles;
    engine::OrderedMap<uint32_t, DropItem*> dropItems;
    std::unordered_map<uint32_t, engine::Ref<EntityProxy>> proxies;
    // Idle proxies, waiting by class. The key is the address of the type's description, so a match
    // means exactly the same class; a proxy of a derived class doesn't stand in for its base.
    std::unordered_map<const engine::TypeInfo*, std::deque<engine::Ref<EntityProxy>>> wastedMap;
    std::deque<engine::Ref<CorpseItem>> wasteCorpseQueue;
    // From the host's uid to those of its pets. A vector doesn't refuse duplicates, so whoever
    // adds a pet has to see to it that it is listed once.
    std::unordered_map<uint32_t, std::vector<uint32_t>> roleOwnPetsMap;
    std::unordered_set<uint32_t> leaving_;  // their disappear is under way, and may call the scripts

    // Empty until SetBeginGameData is called. BeginGameData returns a pointer into this very
    // object, so later data show through an old pointer, and clearing the optional makes that
    // pointer invalid.
    std::optional<SyncBeginData> beginGameData;
    ::MainRole* mainRole = nullptr;
    PoolRef<DropItem> currentDropItem;
    std::vector<DropItemAniData> DropItemAniDataList;
    PoolRef<DressActor> dressActor;

    std::vector<PoolRef<Entity>> warmupSpecEntityList;
    std::vector<int> preloadMountIds;
    std::vector<std::string> preloadNpcList;
    int warmupCount = 0;
    double progress = 0;
    // A single slot, so it holds one scene object at a time; a new one takes the place of the old.
    engine::Ref<engine::SceneObject> cachedObject;

    // Plain pointers, like those in roles_attack, visibleRoles and mainRole. An actor that leaves
    // must be taken out of each of them before it goes back to its pool.
    std::vector<Role*> roles_other;
    // Uids rather than pointers, since a team member can be out of view and then has no Role to
    // point to. An entry may therefore find no actor, and it needn't be dropped when the role
    // disappears.
    std::vector<uint32_t> roles_team;
    std::vector<Role*> roles_attack;  // the last attacker first
    // The limit before anything sets another.
    int max_Count_of_Visible_Roles = 10;
    bool needUpdateRoles = false;
    float updateRolesVisibleTime = 0.2f;
    std::vector<Role*> visibleRoles;

    std::unordered_set<uint32_t> aimedAt_;  // in this cycle of ChangeAimEntity
    float lastChangeAimTime = 0;
    // Kept as a field, so that HaveFindNextTarget can be asked after the search has returned.
    bool haveFindNextTarget = false;
    bool lastSoulDoodadDetectable = false;
};
