// What the scripts tell of entities that are in view: moves, details, states.

#include "appearance/animation/animator_helper_com.h"
#include "appearance/assembly/appearance_xx_com.h"
#include "combat/skills/aura_com.h"
#include "combat/skills/skill_monitor.h"
#include "core/log.h"
#include "entity/components/effect_com.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/main_role.h"
#include "entity/model/npc.h"
#include "entity/model/pet.h"
#include "entity/proxies/actor_proxy.h"
#include "ui/ui_manager.h"
#include "world/game.h"

namespace {

// The character of that id, if it is a T.
template <class T = Actor>
T* Character(const EntityManager& manager, uint32_t uid) {
    // Null covers two cases, an unknown id and a character of another type, and most callers treat
    // them alike.
    return dynamic_cast<T*>(manager.FindActor(uid));
}

// Whoever is known already and looks like somebody else by now shows anew.
template <class T, class Data>
void SetDetails(T& actor, const Data& data) {
    // The comparison has to come before SetDetailData, which replaces the old record. On the first
    // details there is nothing to compare, so the body is shown without being hidden first.
    const bool isChanged = actor.DetailData() && !actor.DetailData()->LooksLike(data);
    if (isChanged && actor.Proxy()) actor.Proxy()->Hide();
    actor.SetDetailData(data);
    // Show is called even when the look is unchanged, so a body that was waiting for its details
    // appears here.
    if (actor.Proxy()) actor.Proxy()->Show();
}

}  // namespace

// --- Moves

void EntityManager::HandleCharMove(uint32_t char_id, int src_x, int src_y, int dest_x, int dest_y,
                                   int speed) {
    // As in the other handlers here, an id that isn't in view is ignored without a log, and the
    // move isn't kept for later.
    if (Actor* actor = FindActor(char_id)) actor->MoveToFromServer(src_x, src_y, dest_x, dest_y, speed);
}

void EntityManager::HandleCharStop(uint32_t char_id, bool is_force, int dest_x, int dest_y,
                                   int face_direction) {
    if (Actor* actor = FindActor(char_id))
        actor->StopMoveFromServer(is_force, dest_x, dest_y, face_direction);
}

void EntityManager::HandleCharStiff(uint32_t char_id, uint32_t series_id, uint32_t remain_frame) {
    if (Actor* actor = FindActor(char_id)) actor->StiffFromServer(series_id, remain_frame);
}

void EntityManager::HandleCharPassiveMove(uint32_t char_id, int move_state, int move_speed, int src_x,
                                          int src_y, int dest_x, int dest_y, int face_direction) {
    Actor* actor = FindActor(char_id);
    if (actor)
        actor->PassiveMoveFromServer(move_state, move_speed, src_x, src_y, dest_x, dest_y, face_direction);
}

void EntityManager::HandleCharRevive(uint32_t char_id) {
    if (Actor* actor = FindActor(char_id)) actor->OnRelive();
}

void EntityManager::HandleTransformMove(uint32_t char_id, int src_x, int src_y, int dest_x, int dest_y,
                                        float duration) {
    // Takes the time the move lasts where HandleCharMove takes a speed, and packs each pair of
    // coordinates into one point.
    if (Actor* actor = FindActor(char_id)) actor->OnTransformMove({src_x, src_y}, {dest_x, dest_y}, duration);
}

// --- Details

void EntityManager::SyncRawRoleData(uint32_t role_id, const std::string& role_name, int role_shape,
                                    int role_class, int role_face, int role_hair, int role_level,
                                    int wing_level, int mount_monster_id, int name_color, int,
                                    int npc_guild_id, int clothes_id, int wings_id, int effect_id,
                                    int artifact_ex_id, int treasure_id, int capture_id,
                                    const std::vector<int>& equips, uint32_t guild_id,
                                    const std::string& guild_name, int, int rename_times, int weapon_id,
                                    int role_sex, int horcruxes_id, int guard_id, int halo_id,
                                    int inscriptions_id) {
    ::SyncRoleData data;
    // Copies the flat argument list into the struct that the other overload of this path takes.
    // Most arguments are neighbouring ints, so two swapped by a caller would still compile and end
    // up in the wrong fields. The two unnamed ints are ignored.
    data.role_id = role_id;
    data.role_name = role_name;
    data.role_shape = role_shape;
    data.role_class = role_class;
    data.role_face = role_face;
    data.role_hair = role_hair;
    data.role_level = role_level;
    data.wing_level = wing_level;
    data.mount_monster_id = mount_monster_id;
    data.name_color = name_color;
    data.npc_guild_id = npc_guild_id;
    data.clothes_id = clothes_id;
    data.wings_id = wings_id;
    data.effect_id = effect_id;
    data.artifact_ex_id = artifact_ex_id;
    data.treasure_id = treasure_id;
    data.capture_id = capture_id;
    data.equips = equips;
    data.guild_id = guild_id;
    data.guild_name = guild_name;
    data.rename_times = rename_times;
    data.weapon_id = weapon_id;
    data.role_sex = role_sex;
    data.horcruxes_id = horcruxes_id;
    data.guard_id = guard_id;
    data.halo_id = halo_id;
    data.inscriptions_id = inscriptions_id;
    // Inside the class this name means the method, which is why the struct above is written with a
    // leading scope operator.
    SyncRoleData(data);
}

void EntityManager::SyncRoleData(const ::SyncRoleData& data) {
    // The character must have appeared first: details for one who isn't there, or isn't a Role,
    // are dropped with a warning and not stored.
    Role* role = Character<Role>(*this, data.role_id);
    if (!role) {
        LogMgr::LogWarningFormat("sync role data warning: {0} is not role", data.role_id);
        return;
    }
    SetDetails(*role, data);
}

void EntityManager::SyncNpcRawData(uint32_t npc_id, int npc_template_id, int npc_level, int boss_state,
                                   int npc_dynamic_level) {
    ::SyncNpcData data;
    // Only these five fields are filled; whatever else the struct may hold keeps its starting
    // value.
    data.npc_id = npc_id;
    data.npc_template_id = npc_template_id;
    data.npc_level = npc_level;
    data.boss_state = boss_state;
    data.npc_dynamic_level = npc_dynamic_level;
    SyncNpcData(data);
}

void EntityManager::SyncNpcData(const ::SyncNpcData& data) {
    Npc* npc = Character<Npc>(*this, data.npc_id);
    if (!npc) {
        LogMgr::LogWarningFormat("sync npc data warning: {0} is not npc", data.npc_id);
        // The failed cast can't tell a missing actor from one of another type, so the lookup is
        // repeated to log which it was.
        LogMgr::LogWarning(FindActor(data.npc_id) ? "sync npc data warning: actor Type is not  Npc"
                                                  : "sync npc data warning: actor is NULL");
        return;
    }
    SetDetails(*npc, data);
}

void EntityManager::SyncPetRawData(uint32_t pet_id, int pet_template_id, const std::string& host_name,
                                   int pet_level, int fashion_id, bool lucencyState, uint32_t host_id) {
    ::SyncPetData data;
    data.pet_id = pet_id;
    data.pet_template_id = pet_template_id;
    data.host_name = host_name;
    data.pet_level = pet_level;
    data.fashion_id = fashion_id;
    data.lucencyState = lucencyState;
    data.host_id = host_id;
    SyncPetData(data);
}

void EntityManager::SyncPetData(const ::SyncPetData& data) {
    // Takes the same path as roles and NPCs: the pet must be in view already, and a changed look
    // hides it before the new record is set.
    Pet* pet = Character<Pet>(*this, data.pet_id);
    if (!pet) {
        LogMgr::LogWarningFormat("sync pet data warning: {0} is not pet", data.pet_id);
        return;
    }
    SetDetails(*pet, data);
}

// --- Looks

void EntityManager::SyncEnityMountState(uint32_t char_id, int mount_template_id, int elevator) {
    // Only 0 and 1 change the remembered flag, which is one for the whole manager and not one per
    // character. It is updated before the lookup, so it changes even when the character is
    // unknown.
    if (elevator == 0 || elevator == 1) isElevator = elevator == 1;
    Actor* actor = FindActor(char_id);
    if (!actor) return;
    // With 1 riding is blocked and with 0 it is allowed. Any other value, such as 2, follows the
    // last 0 or 1 that came in.
    const bool isBlocked = elevator != 0 && isElevator;
    // Getting off is let through even where riding is blocked. With elevator 1, mount 12 ends as
    // Mount(0) plus the message, while mount 0 ends as Mount(0) without it.
    if (!isBlocked || mount_template_id < 1) return actor->Mount(mount_template_id);
    actor->Mount(0);
    UIManager::Instance()->PresentInclusive("TipMapMessage", {std::string("该区域无法骑乘座驾")});
}

void EntityManager::SyncEntityTreasureState(uint32_t char_id, int treasure_template_id) {
    if (Actor* actor = FindActor(char_id)) actor->SyncTreasureShow(treasure_template_id);
}

void EntityManager::SyncFashionChange(uint32_t char_id, int clothes_id, int wings_id, int effect_id,
                                      int artifact_id, int weapon_id, int horcruxes_id, int guard_id,
                                      int halo_id, int inscriptions_id) {
    // Only a Role carries these parts, so the id of an NPC or a pet is ignored.
    Role* role = Character<Role>(*this, char_id);
    if (!role) return;
    role->UpdateFashion(clothes_id, wings_id, effect_id, artifact_id, weapon_id, horcruxes_id, guard_id,
                        halo_id, inscriptions_id);
}

void EntityManager::ChangeAppearance(uint32_t uid, int equip_slot, int item_id) {
    if (Role* role = Character<Role>(*this, uid)) role->ChangeAppearance(equip_slot, item_id);
}

void EntityManager::ChangePetAppearance(uint32_t uid, int fashion_id) {
    if (Pet* pet = Character<Pet>(*this, uid)) pet->ChangeAppearance(fashion_id);
}

void EntityManager::HidXXAppearance(bool hide) {
    // Reaches the roles registered at this moment; one who appears later isn't touched by this
    // loop. The flag below keeps the opposite of hide for the manager.
    for (const auto& [uid, actor] : characters) {
        if (Role* role = dynamic_cast<Role*>(actor)) role->HidXXAppearance(hide);
    }
    isResetIdel = !hide;
}

void EntityManager::HidPet(uint32_t char_id, bool show) {
    // The flag works against the method's name: true shows the body and false hides it. No type is
    // checked, so any actor's proxy can be switched this way.
    ActorProxy* proxy = FindActorProxy(char_id);
    if (!proxy) return;
    show ? proxy->Show() : proxy->Hide();
}

void EntityManager::OverrideAnimation(const std::string& state, const std::string& action, bool play) {
    // Acts on the main role alone. OverrideAnimationByCharId does the same for any Role by its id.
    if (mainRole) mainRole->AnimCom()->OverrideAction(state, action, play);
}

void EntityManager::OverrideAnimationByCharId(uint32_t char_id, const std::string& state,
                                              const std::string& action, bool play) {
    if (Role* role = Character<Role>(*this, char_id)) role->AnimCom()->OverrideAction(state, action, play);
}

void EntityManager::SetBackupOnLoadOverrideByCharId(uint32_t char_id, const std::string& state,
                                                    const std::string& action) {
    if (Role* role = Character<Role>(*this, char_id)) role->AnimCom()->SetBackupOnLoadOverride(state, action);
}

void EntityManager::UpdateAuraState(uint32_t uid, int auraId, bool isOn, bool isNew) {
    Actor* actor = FindActor(uid);
    if (!actor) return;
    // isNew counts only when the aura is switched on; removal needs just the id.
    isOn ? actor->AuraCom()->UpdateAura(auraId, isNew) : actor->AuraCom()->DeleteAura(auraId);
}

void EntityManager::ShowEffect(uint32_t uid, int effectId) {
    if (Actor* actor = FindActor(uid)) actor->EffectCom()->AddEffect(effectId);
}

// --- Guilds, friends, captures

void EntityManager::SyncGuildChange(uint32_t char_id, uint32_t guild_id, const std::string& guild_name) {
    Role* role = Character<Role>(*this, char_id);
    if (!role) return;
    role->UpdateRoleGuild(guild_id, guild_name);
    // When another role changes guild, only that role is updated. When the main role does, its
    // relation to everyone else may have changed, so all the others work out their friend state
    // anew.
    if (role != mainRole) return;
    ForEachCharacter([this](Actor& actor) {
        if (&actor != mainRole) actor.UpdateFriendState();
    });
}

void EntityManager::SyncNpcGuildChange(uint32_t char_id, int npc_guild) {
    Role* role = Character<Role>(*this, char_id);
    if (role && role->DetailData()) {
        // The record is written before SyncFriendState at the end, so the new value is in place
        // when the state is worked out. The main role keeps a second copy in NpcGuildId, which has
        // to change along with it.
        role->DetailData()->npc_guild_id = npc_guild;
        if (role == mainRole) mainRole->NpcGuildId = npc_guild;
    }
    // Runs even when there was no record to write to, and refreshes this one character only.
    SyncFriendState(char_id);
}

void EntityManager::SyncFriendState(uint32_t char_id) {
    // Other types are skipped here; UpdateActorFriend does the same for any actor.
    if (Role* role = Character<Role>(*this, char_id)) role->UpdateFriendState();
}

void EntityManager::ChangeCreatureFriend(int pkMode, int pkColor) {
    SkillMonitor* monitor = SkillMonitor::Instance();
    // Both values are stored before the refresh, so whatever UpdateFriendState reads from the
    // monitor is already the new setting.
    monitor->PKMode = pkMode;
    monitor->pkColor = pkColor;
    UpdateAllCharacterFriend();
}

void EntityManager::UpdateAllCharacterFriend() {
    // Includes the main role, unlike the pass in SyncGuildChange.
    ForEachCharacter([](Actor& actor) { actor.UpdateFriendState(); });
}

void EntityManager::UpdateActorFriend(uint32_t uid) {
    if (Actor* actor = FindActor(uid)) actor->UpdateFriendState();
}

void EntityManager::SyncRoleCaptureChange(uint32_t char_id, int capture_id) {
    Role* role = Character<Role>(*this, char_id);
    if (!role) return;
    // Changes the record only and neither hides nor shows the body. Without a record the value
    // isn't kept anywhere, and the warning is all that remains of it.
    if (role->DetailData()) {
        role->DetailData()->capture_id = capture_id;
    } else {
        LogMgr::LogWarning("EntityManager SyncRoleCaptureChange:===> role.DetailData == null !!!");
    }
}

void EntityManager::OnCharCaptured(uint32_t char_id) {
    Actor* actor = FindActor(char_id);
    if (!actor) return;
    // The actor is told first, whether or not it has a body. The proxy is asked for only
    // afterwards, then hidden before its last call. Nothing in this method takes the actor out of
    // the registry itself.
    actor->OnDelete(1);
    if (!actor->Proxy()) return;
    actor->Proxy()->Hide();
    actor->Proxy()->BeforeDestroy();
}

void EntityManager::ActivateNpcInteractionCom(uint32_t uid, bool value, int interactType) {
    if (Npc* npc = Character<Npc>(*this, uid)) npc->ActivateNpcInteraction(value, interactType);
}

// --- Other state

void EntityManager::UpdateActorAttribute(uint32_t char_id, int attr_type, int attr_value) {
    if (Actor* actor = FindActor(char_id)) actor->UpdateAttribute(attr_type, attr_value);
}

void EntityManager::FreezeAllActors(bool freeze) {
    // Goes through every registered character, the main role among them if it is registered, and
    // passes the same flag for freezing and for release.
    ForEachCharacter([freeze](Actor& actor) { actor.OnFreeze(freeze); });
}

void EntityManager::SetFightState(uint32_t uid, bool fightState) {
    if (Actor* actor = FindActor(uid)) actor->SetInFighting(fightState);
}

void EntityManager::SyncMainRoleNpcGuildId(int guildId) {
    // The value isn't kept for a main role that comes later, so the sender has to repeat it; the
    // alert marks that case.
    if (mainRole) {
        mainRole->NpcGuildId = guildId;
    } else {
        LogMgr::LogAlert("同步主角宗派信息时还没有mainrole！");
    }
}

void EntityManager::SyncMainRoleMount(int mountId) {
    // Only notes the id and puts nobody on a mount; that goes through SyncEnityMountState. Without
    // a main role the id is dropped silently.
    if (mainRole) mainRole->mountId = mountId;
}

void EntityManager::SyncMainRoleSoulSkills(int sensorLevel, int detectLevel) {
    // Both levels are set together or not at all, so one is never new while the other is old.
    if (!mainRole) return;
    mainRole->soulSensorLevel = sensorLevel;
    mainRole->soulDetectLevel = detectLevel;
}

bool EntityManager::IsMainRoleTransforming() const {
    // False also when there is no main role, so callers needn't test for one, but they can't tell
    // the two cases apart. IsMainRoleAttacking answers in the same way.
    return mainRole && mainRole->IsTransforming();
}

bool EntityManager::IsMainRoleAttacking() const {
    return mainRole && mainRole->IsAttacking();
}
