/*
 * Makes EntityManager usable from scripts: its appear, move, sync, look-up and disappear calls,
 * its shared strategies and a few plain fields. Members that suit a script are bound directly, and
 * small wrappers adapt the others. For aiming, a wrapper turns the class or the class name that a
 * script gives into the C++ run-time type that the manager asks for, by way of the aims table.
 * BindEntityManager then adds all of it to one binding object.
 */
#include "appearance/animation/animator_helper.h"
#include "appearance/animation/animator_helper_com.h"
#include "appearance/assembly/appearance_xx_com.h"
#include "appearance/looks/looks_com.h"
#include "appearance/weapons/weapon_com.h"
#include "combat/skills/missile.h"
#include "combat/skills/skill_strategy.h"
#include "core/bind_singleton.h"
#include "data/schema/spells.h"
#include "effects/base_effect.h"
#include "engine/script/binder.h"
#include "entity/manager/doodad_manager.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/doodad.h"
#include "entity/model/drop_item.h"
#include "entity/model/dummy_role.h"
#include "entity/model/main_role.h"
#include "entity/model/npc.h"
#include "entity/model/pet.h"
#include "entity/proxies/actor_proxy.h"
#include "entity/proxies/corpse_item.h"
#include "entity/proxies/doodad_proxy.h"
#include "entity/strategies/component_strategy.h"
#include "entity/strategies/friend_strategy.h"
#include "entity/strategies/interact_strategy.h"
#include "resources/pool_asset_manager.h"

using engine::script::Binder;

namespace {

// Whom scripts may aim at: they give the class or its name.
const struct {
    // Compared exactly, so the spelling and the case have to be those that the scripts use.
    std::string_view name;
    // Compared by address, so an entry matches only the very TypeInfo object that TypeOf gives for
    // its class.
    const engine::TypeInfo& type;
    // The manager's own ChangeAimEntity takes this form, which neither a name nor a TypeInfo could
    // be turned into without the table.
    const std::type_info& dynamicType;
} aims[] = {
    {"Role", engine::TypeOf<Role>(), typeid(Role)},
    {"Npc", engine::TypeOf<Npc>(), typeid(Npc)},
    {"Pet", engine::TypeOf<Pet>(), typeid(Pet)},
    {"DummyRole", engine::TypeOf<DummyRole>(), typeid(DummyRole)},
};

// Both wrappers share this search and differ only in the predicate. For the name "Pet" the first
// two entries fail, the third matches and typeid(Pet) goes to the manager. A further class to aim
// at needs a new entry in aims and its name in the error text, which is written out by hand.
template <class Matches>
Entity* AimAtNext(EntityManager& manager, float range, float spaceTime, Matches matches) {
    const auto* aim = std::find_if(std::begin(aims), std::end(aims), matches);
    // A class outside the table is a mistake in the calling script, so it is raised there as an
    // error and not answered with a null entity.
    if (aim == std::end(aims))
        throw engine::script::ScriptError("the class is none of Role, Npc, Pet, DummyRole");
    return manager.ChangeAimEntity(range, spaceTime, aim->dynamicType);
}
Entity* ChangeAimEntity(EntityManager& manager, float range, float spaceTime, std::string_view name) {
    // The string_view is captured by value, which copies only the view; the text has to last just
    // for this call.
    return AimAtNext(manager, range, spaceTime, [=](const auto& aim) { return aim.name == name; });
}
Entity* ChangeAimEntityOfClass(EntityManager& manager, float range, float spaceTime,
                               const engine::TypeInfo& type) {
    // Captured by reference because the address is what counts: a copy of the TypeInfo would have
    // an address of its own and match no entry.
    return AimAtNext(manager, range, spaceTime, [&](const auto& aim) { return &aim.type == &type; });
}

std::tuple<uint32_t, int, int, int> FindNPCByStaticId(EntityManager& manager, int staticId) {
    int x, y, radius;
    const uint32_t uid = manager.FindNPCByStaticId(staticId, x, y, radius);
    return {uid, x, y, radius};
}

}  // namespace

void BindEntityManager(Binder& binder) {
    using M = EntityManager;
    // Kept in a variable because the list is split into three statements, each of which adds to
    // the same binding.
    auto manager = BindSingleton<M>(binder);
    // The appear calls come in pairs: the raw one takes loose numbers, packs them into a structure
    // and calls its partner, so both routes end in the same code. For members listed this way the
    // member's own spelling is the only name given here, odd ones such as CleanCurrnetAppearData
    // included, so a rename has to be checked against the scripts.
    manager
        .Methods<&M::HandleCharAppearRawData, &M::HandleCharAppear, &M::HandleDoodadRawAppear,
                 &M::HandleDoodadAppear, &M::HandleMissleRawAppear, &M::HandleMissileAppear,
                 &M::HandleRawDropItemAppear, &M::HandleDropItemAppear, &M::HandleEntityDisappear,
                 &M::HandleDoodadDisappear, &M::HandleLocalDropItemDisappear>()
        .Method<&M::DeleteProxy>(false)
        .Methods<&M::ShowAllProxiesIfNot, &M::RecycleEntity, &M::QueryCorpse, &M::ReleaseCorpse,
                 &M::FindActor, &M::FindDoodad, &M::FindMissile, &M::FindProxy, &M::FindEntityProxy,
                 &M::FindActorProxy, &M::FindDoodadProxy, &M::FindActorTransform, &M::AddRoleHasPets,
                 &M::RemoveRoleHasPets, &M::GetHostId, &M::GetPetId, &M::DummyRoleIdToRoleId,
                 &M::RoleIdToDummyRoleId, &M::CleanCurrnetAppearData, &M::OnBossEvent, &M::OnEnterGame,
                 &M::OnLeaveGame, &M::OnSceneLoaded, &M::OnSceneFinished, &M::OnSceneUnloaded, &M::Init>()
        .Property<&M::BeginGameData, &M::SetBeginGameData>()
        .Properties<&M::MainRole, &M::InitProgress>()
        .Fields<&M::bossEvents, &M::isElevator, &M::isResetIdel, &M::IdleIndex, &M::IsBossHomeFatigue,
                &M::IsServerBallBack, &M::SelectTargetId>()
        .Properties<&M::GetFriendStrategyActorDummyRoleAndPet, &M::GetFriendStrategyAlwaysEnemy,
                    &M::GetFriendStrategyAlwaysFriend, &M::GetFriendStrategyNPC, &M::GetFriendStrategyRole,
                    &M::GetInteractStrategyNpc, &M::GetInteractStrategyRole, &M::GetInteractStrategyDoodad,
                    &M::GetComponentStrategyDoodad, &M::GetComponentStrategyNpc, &M::GetComponentStrategyPet,
                    &M::GetComponentStrategyRole, &M::GetSkillStrategyActor, &M::GetSkillStrategyDoodad>();
    // These calls work on what is in the world already: movement, data and appearance first, then
    // the limits on visible roles and the team, and last the warm-up. Keep a new member with its
    // group, as the order has no other meaning to a reader.
    manager
        .Methods<&M::HandleCharMove, &M::HandleCharStop, &M::HandleCharStiff, &M::HandleCharPassiveMove,
                 &M::HandleCharRevive, &M::HandleTransformMove, &M::SyncRawRoleData, &M::SyncRoleData,
                 &M::SyncNpcRawData, &M::SyncNpcData, &M::SyncPetRawData, &M::SyncPetData,
                 &M::SyncEnityMountState, &M::SyncEntityTreasureState, &M::SyncFashionChange,
                 &M::ChangeAppearance, &M::ChangePetAppearance, &M::HidXXAppearance, &M::HidPet,
                 &M::OverrideAnimation, &M::OverrideAnimationByCharId, &M::SetBackupOnLoadOverrideByCharId,
                 &M::UpdateAuraState, &M::ShowEffect, &M::UpdateSoulShow, &M::UpdateSoulState,
                 &M::UpdateSoulEyeState, &M::SyncGuildChange, &M::SyncNpcGuildChange, &M::SyncFriendState,
                 &M::ChangeCreatureFriend, &M::UpdateAllCharacterFriend, &M::UpdateActorFriend,
                 &M::SyncRoleCaptureChange, &M::OnCharCaptured, &M::ActivateNpcInteractionCom,
                 &M::UpdateActorAttribute, &M::FreezeAllActors, &M::SetFightState, &M::SyncMainRoleNpcGuildId,
                 &M::SyncMainRoleMount, &M::SyncMainRoleSoulSkills, &M::IsMainRoleTransforming,
                 &M::IsMainRoleAttacking>()
        .Methods<&M::SetMaxCountOfVisibleRoles, &M::SetMaxCountOfVisibleRolesValue, &M::HandleAddTeamMember,
                 &M::HandleRemoveTeamMember, &M::HandleClearTeamMember, &M::HandleLockedTargetChanged,
                 &M::HandleMainRoleAttacked, &M::RefreshRolesEffect, &M::VisibleCount,
                 &M::RefreshMainRoleEffect, &M::UpdateProxiesVisible, &M::UpdateQuestProxiesVisible>()
        .Methods<&M::WarmUp, &M::IsWarmupFinished, &M::RegisterWarmUpAnim, &M::UnRegisterWarmUpAnim,
                 &M::RegisterPreloadMount, &M::RegisterPreloadNpc>();
    // ChangeAimEntity is registered twice under one name, once for a class name and once for a
    // class, so the script's last argument decides between them. The wrappers are free functions
    // that take the manager as their first parameter and are given their script names as text.
    manager
        .Methods<&M::FindTargetActorNearBy, &M::FindTargetNpcNearby, &M::FindEnemyNpcNearby,
                 &M::FindEnemyRoleNearBy, &M::FindTargetRolesNearBy, &M::FindTargetRolesAndNpcNearBy,
                 &M::FindDropItemNearby, &M::FindDoodadNearby, &M::FindDoodadNearbyDis>()
        .Properties<&M::HaveFindNextTarget>()
        .Method("ChangeAimEntity", &ChangeAimEntity)
        .Method("ChangeAimEntity", &ChangeAimEntityOfClass)
        .Method("FindNPCByStaticId", &FindNPCByStaticId)
        .Methods<&M::InitDropItemEffectAni, &M::UnloadEffectAssets, &M::GetDropItemId, &M::GetDropItem,
                 &M::GetDropItemName, &M::IsShowDropItemName, &M::DropItemColor, &M::DropItemHight,
                 &M::UpdateDropItemOwnerId, &M::ClearAllDropItems, &M::AddRawDropItemDataToActor,
                 &M::AddDropItemDataToActor, &M::ShowGetDropEffect, &M::CreateFakeActor, &M::DelFakeActor>()
        .TakesNil();
}
