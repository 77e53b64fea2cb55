// The scripts see actors, roles and NPCs as BaseActor, everything else of the world as Entity or its own class.

#include "appearance/animation/animator_helper.h"
#include "appearance/animation/animator_helper_com.h"
#include "appearance/animation/animator_ik_com.h"
#include "appearance/animation/animator_state_com.h"
#include "appearance/assembly/appearance_xx_com.h"
#include "appearance/looks/appearance_modify_com.h"
#include "appearance/looks/looks_com.h"
#include "appearance/weapons/weapon_com.h"
#include "combat/skills/aura_com.h"
#include "combat/skills/missile.h"
#include "combat/skills/skill_command.h"
#include "combat/skills/skill_strategy.h"
#include "combat/skills/spell_cache_com.h"
#include "combat/timeline/base_skill_request.h"
#include "core/bind_singleton.h"
#include "data/schema/npcs.h"
#include "data/schema/spells.h"
#include "effects/base_effect.h"
#include "engine/animation/animator.h"
#include "engine/physics/collider.h"
#include "engine/script/binder.h"
#include "entity/commands/move_passive_command.h"
#include "entity/components/alert_com.h"
#include "entity/components/attribute_com.h"
#include "entity/components/command_com.h"
#include "entity/components/effect_com.h"
#include "entity/components/operation_com.h"
#include "entity/components/sensor_com.h"
#include "entity/components/server_cache_com.h"
#include "entity/components/wwise_sound_com.h"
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
#include "entity/proxies/treasure_proxy.h"
#include "entity/strategies/component_strategy.h"
#include "entity/strategies/friend_strategy.h"
#include "entity/strategies/interact_strategy.h"
#include "hud/nodes/head_top_node.h"
#include "resources/pool_asset_manager.h"

using engine::script::Binder;
using engine::script::Overload;

// Lets scripts create and fill four plain records. Constructor<>() has no parameter types, so a
// script makes a record without arguments and then sets its fields. The lists give members by
// pointer and no names as text, so the C++ names are all there is to name them by: whoever renames
// a member must change the scripts that use it, and a member missing from its list is out of a
// script's reach.
void BindAppearRecords(Binder& binder) {
    binder.Class<CharAppearData>()
        .Constructor<>()
        .Fields<&CharAppearData::char_id, &CharAppearData::x, &CharAppearData::y,
                &CharAppearData::face_direction, &CharAppearData::move_state, &CharAppearData::move_speed,
                &CharAppearData::cur_hp, &CharAppearData::max_hp, &CharAppearData::invisible,
                &CharAppearData::appear_type, &CharAppearData::pk_color>();
    // Position and direction are called the same as in CharAppearData, but no Base joins the two
    // records. What is added to one list doesn't show up in the other.
    binder.Class<DoodadAppearData>()
        .Constructor<>()
        .Fields<&DoodadAppearData::doodad_id, &DoodadAppearData::doodad_template_id, &DoodadAppearData::x,
                &DoodadAppearData::y, &DoodadAppearData::face_direction, &DoodadAppearData::doodad_state>();
    // The fields are written srcId and itemCount here, where the other three records have the
    // manner of doodad_id. The lists follow the C++ members letter by letter, so scripts have to
    // use each record's own style.
    binder.Class<DropItemData>()
        .Constructor<>()
        .Fields<&DropItemData::srcId, &DropItemData::x, &DropItemData::y, &DropItemData::dropId,
                &DropItemData::itemCount, &DropItemData::itemId, &DropItemData::ownerId,
                &DropItemData::npcId>();
    // The health field is current_hp here but cur_hp in CharAppearData, and this list has no
    // max_hp. A script that carries values from one record to the other has to name each field for
    // itself.
    binder.Class<SyncBeginData>()
        .Constructor<>()
        .Fields<&SyncBeginData::role_id, &SyncBeginData::role_name, &SyncBeginData::role_class,
                &SyncBeginData::role_level, &SyncBeginData::role_exp, &SyncBeginData::pk_value,
                &SyncBeginData::name_color, &SyncBeginData::total_talent_points,
                &SyncBeginData::used_talent_points, &SyncBeginData::cur_mount, &SyncBeginData::cur_pet,
                &SyncBeginData::cur_npc_guild_id, &SyncBeginData::cur_npc_guild_member_level,
                &SyncBeginData::current_hp, &SyncBeginData::has_monster, &SyncBeginData::has_pet,
                &SyncBeginData::role_sex, &SyncBeginData::job_level>();
}

// Binds the records for NPCs, pets and roles on top of a common base. Where a base and its
// subclasses are bound in one function, as here and in BindActors, the base stands above the
// classes that name it in Base; a new record belongs below SyncEntityData in the same way.
void BindSyncRecords(Binder& binder) {
    // There is no Constructor here, so scripts can't make a bare SyncEntityData, only one of the
    // three records below. GetTemplateId is bound just this once and reaches them through their
    // Base, so it needn't be repeated in their lists.
    binder.Class<SyncEntityData>().Methods<&SyncEntityData::GetTemplateId>();
    binder.Class<SyncNpcData>()
        .Base<SyncEntityData>()
        .Constructor<>()
        .Fields<&SyncNpcData::npc_id, &SyncNpcData::npc_template_id, &SyncNpcData::npc_level,
                &SyncNpcData::boss_state, &SyncNpcData::npc_dynamic_level>();
    binder.Class<SyncPetData>()
        .Base<SyncEntityData>()
        .Constructor<>()
        .Fields<&SyncPetData::pet_id, &SyncPetData::pet_template_id, &SyncPetData::host_name,
                &SyncPetData::pet_level, &SyncPetData::fashion_id, &SyncPetData::lucencyState,
                &SyncPetData::host_id>();
    // Some fields are easily mistaken for each other: guild_id and npc_guild_id are two separate
    // values, and so are wing_level and wings_id, or role_id and the many other ids beside it. The
    // compiler can't tell when a script reads the wrong one.
    binder.Class<SyncRoleData>()
        .Base<SyncEntityData>()
        .Constructor<>()
        .Fields<&SyncRoleData::role_id, &SyncRoleData::role_name, &SyncRoleData::role_shape,
                &SyncRoleData::role_class, &SyncRoleData::role_face, &SyncRoleData::role_hair,
                &SyncRoleData::role_level, &SyncRoleData::wing_level, &SyncRoleData::mount_monster_id,
                &SyncRoleData::name_color, &SyncRoleData::npc_guild_id, &SyncRoleData::clothes_id,
                &SyncRoleData::wings_id, &SyncRoleData::effect_id, &SyncRoleData::artifact_ex_id,
                &SyncRoleData::role_sex, &SyncRoleData::rename_times, &SyncRoleData::treasure_id,
                &SyncRoleData::guard_id, &SyncRoleData::halo_id, &SyncRoleData::inscriptions_id,
                &SyncRoleData::capture_id, &SyncRoleData::weapon_id, &SyncRoleData::horcruxes_id,
                &SyncRoleData::equips, &SyncRoleData::guild_id, &SyncRoleData::guild_name,
                &SyncRoleData::roleClientAppearanceProperty>();
}

// Binds what the objects of the world have in common. BaseActor and Doodad name Entity as their
// base, so a member added here reaches actors, roles, NPCs, pets and doodads alike. A Property
// with two functions can be read and set, such as SoulLevel. Those under Properties have only a
// getter: a script can read IsDead but not assign to it. No constructor is bound, so scripts work
// with entities that C++ has made.
void BindEntityClass(Binder& binder) {
    // global_entity_id belongs to the class and not to an object. The address of a static member
    // is a plain pointer, not a pointer to member as Fields gets for UID, so two small functions
    // read and write it instead. A script that sets it changes the one value that C++ uses, too.
    // Overload<float> picks the version of OnDelete that takes a single float, which is the only
    // one bound here.
    binder.Class<Entity>()
        .StaticProperty(
            "global_entity_id", [] { return Entity::global_entity_id; },
            [](int value) { Entity::global_entity_id = value; })
        .Fields<&Entity::UID>()
        .Property<&Entity::IsDeadByServer, &Entity::SetIsDeadByServer>()
        .Property<&Entity::SoulLevel, &Entity::SetSoulLevel>()
        .Properties<&Entity::IsDead, &Entity::Deleted, &Entity::IsVisibleAfterOptimized, &Entity::AppXXCom,
                    &Entity::LooksCom, &Entity::EffectCom, &Entity::SkillStrategy, &Entity::InteractStrategy,
                    &Entity::ComponentStrategy>()
        .Methods<&Entity::ReadyForShow, &Entity::IsVisibleAffectByQuest, &Entity::IsVisibleUnderQuest,
                 &Entity::IsVisible, &Entity::SetVisibleAfterOptimized, &Entity::EntityProxy,
                 &Entity::IsFriend, &Entity::IsLockable, &Entity::IsTransforming, &Entity::LoadConfig,
                 &Entity::SetLocked, &Entity::IsSpawnShowing, &Entity::CanLeaveFighting, &Entity::GetCom,
                 &Entity::RemoveCom, &Entity::PushSkillRequest, &Entity::Update, &Entity::SyncAttackDamage,
                 &Entity::OnSkillDamage, &Entity::SetBankName, &Entity::LoadBank, &Entity::ClearAppearance,
                 &Entity::ShowRealAppearance, &Entity::OnAppearanceNodeLoaded, &Entity::OnAppearanceShow,
                 &Entity::GetOwnerId, &Entity::WarmUp, &Entity::RegisterWarmUpMe>()
        .Method("OnDelete", Overload<float>(&Entity::OnDelete))
        .TakesNil();
}

// Nearly all that actors can do is bound once, on BaseActor, and the other classes get it through
// their bases. From MainRole the way leads over Role, Actor and BaseActor to Entity, so a script
// with a main role finds IsIdle three steps up and SoulLevel four. Each Base has to agree with the
// C++ inheritance. MoveTo is given two false values along with its pointer, since a pointer to a
// member function carries no default arguments.
void BindActors(Binder& binder) {
    // Where a method has several versions, its bare name would be ambiguous in C++, so Overload
    // picks each by its parameter types. Scripts see one name, and the arguments have to tell the
    // versions apart: ShowWeapon takes one or three, HideWeapon none or two, OnStop none or one,
    // ShowAppearance two or one. A new version should differ as clearly. The values of
    // LookAtCondition are listed by hand with their names as text, so a new one has to be added
    // here, too.
    binder.Class<BaseActor>()
        .Base<Entity>()
        .Enum<BaseActor::LookAtCondition>("LookAtCondition", {{"Camera", BaseActor::LookAtCondition::Camera},
                                                              {"Action", BaseActor::LookAtCondition::Action},
                                                              {"Count", BaseActor::LookAtCondition::Count}})
        .Properties<&BaseActor::AnimCom, &BaseActor::AnimStateCom, &BaseActor::WwiseCom,
                    &BaseActor::AnimIKCom, &BaseActor::WeaponCom, &BaseActor::CommandCom,
                    &BaseActor::AppModCom, &BaseActor::TreasureProxies, &BaseActor::AnimatorHelper>()
        .Methods<Overload<engine::Transform*, int>(&BaseActor::ShowAppearance),
                 Overload<EntityProxy*>(&BaseActor::ShowAppearance)>()
        .Methods<&BaseActor::ReportPreloadAssets, &BaseActor::UpdateActorLayer, &BaseActor::OnStateChange,
                 &BaseActor::OnStateExit, &BaseActor::IsSpEmptyState, &BaseActor::NeedSyncLayerOnSoul,
                 &BaseActor::SetupMakeupLight, &BaseActor::SetupFakeHighlight,
                 &BaseActor::GetBatiHighlightType, &BaseActor::GetSoulColor>()
        .Methods<Overload<std::string_view>(&BaseActor::ShowWeapon),
                 Overload<WeaponIdentity, WeaponState, std::string_view>(&BaseActor::ShowWeapon),
                 Overload<>(&BaseActor::HideWeapon),
                 Overload<WeaponIdentity, WeaponState>(&BaseActor::HideWeapon), &BaseActor::FadeWeapon,
                 &BaseActor::IKLookAt, &BaseActor::IKLookAtMainCamera, &BaseActor::IKLookAtSpecificCamera,
                 &BaseActor::ActivateLookAt>()
        .Methods<&BaseActor::OnIdle, &BaseActor::OnDead, &BaseActor::OnFightState, &BaseActor::OnIdleExit,
                 &BaseActor::OnStandBy, &BaseActor::OnStun, &BaseActor::OnRun, Overload<>(&BaseActor::OnStop),
                 Overload<float>(&BaseActor::OnStop), &BaseActor::SetAnimatorTrigger,
                 &BaseActor::ResetAnimatorTrigger, &BaseActor::CheckIdleShow, &BaseActor::CheckNpcUp,
                 &BaseActor::DoAction, &BaseActor::SetAnimatorSpeed, &BaseActor::SetAnimatorEndBegin,
                 &BaseActor::OverrideAnimation, &BaseActor::CrossFade>()
        .Methods<&BaseActor::SwitchGhostShape, &BaseActor::SwitchOutline, &BaseActor::TriggerHitRim,
                 &BaseActor::TriggerShake, &BaseActor::GetCameraLookAtOffset,
                 &BaseActor::SetCameraLookAtOffset, &BaseActor::Mount, &BaseActor::SyncTreasureShow,
                 &BaseActor::SwitchDissolveMaterial, &BaseActor::TriggerDissolve, &BaseActor::HasMount,
                 &BaseActor::UpdateFashionEffect>()
        .Methods<&BaseActor::IsIdle, &BaseActor::IsActiveMoving, &BaseActor::IsPassiveMoving,
                 &BaseActor::IsAttacking, &BaseActor::IsCommandBlocking, &BaseActor::IsPreparing,
                 &BaseActor::IsCasting, &BaseActor::IsNormalAttacking, &BaseActor::IsHurting,
                 &BaseActor::IsCollecting>()
        .TakesNil();
    // What else they add is the client's own.
    binder.Class<Actor>().Base<BaseActor>().Method<&Actor::MoveTo>(false, false);
    // These five lines add no members, only a class and its base, through which each gets MoveTo
    // and all that BaseActor offers. The base also decides how far a later addition reaches:
    // something bound on Role would be found on MainRole and DummyRole, but not on Npc or Pet,
    // which build on Actor directly.
    binder.Class<Role>().Base<Actor>();
    binder.Class<MainRole>().Base<Role>();
    binder.Class<DummyRole>().Base<Role>();
    binder.Class<Npc>().Base<Actor>();
    binder.Class<Pet>().Base<Actor>();
}

// Doodad builds on Entity and not on BaseActor, so scripts find none of the actors' methods on it,
// such as OnIdle or MoveTo. That is why it lists a ShowAppearance of its own: the versions on
// BaseActor don't reach it, and Entity binds none.
void BindDoodads(Binder& binder) {
    // Proxy and AppearData come with a setter, so scripts may replace them. OperationCom and
    // DoodadEle have only a getter: a script can use what it gets from them but can't put
    // something else in its place.
    binder.Class<Doodad>()
        .Base<Entity>()
        .Fields<&Doodad::customAdditionalLoadedCallback>()
        .Property<&Doodad::Proxy, &Doodad::SetProxy>()
        .Property<&Doodad::AppearData, &Doodad::SetAppearData>()
        .Properties<&Doodad::OperationCom, &Doodad::DoodadEle>()
        .Methods<&Doodad::HudVisible, &Doodad::ShowAppearance, &Doodad::AddOperationFlag,
                 &Doodad::ReleaseOperationFlag, &Doodad::OnDie, &Doodad::OnRelive,
                 &Doodad::OnOperationComplete>()
        .TakesNil();
    // Bound through BindSingleton, as EntityManager is, and without a constructor in the list.
    // Both managers have an InitProgress; the two are bound separately, so a script that waits for
    // one has learned nothing of the other.
    BindSingleton<DoodadManager>(binder)
        .Properties<&DoodadManager::InitProgress>()
        .Methods<&DoodadManager::SyncOnceOperatedDoodadIds, &DoodadManager::SyncAddOnceOperatedDoodadId,
                 &DoodadManager::ClearOnceOperateDoodadIds, &DoodadManager::IsOnceOperatedDoodad,
                 &DoodadManager::DebugLog>()
        .TakesNil();
}

// EntityProxy has no Base here, so to scripts it is not an Entity: the members bound on Entity
// can't be called on a proxy, nor the other way round. Even where names sound alike, as with
// EntityProxy::Show and BaseActor::ShowAppearance, they are functions of different objects.
void BindProxies(Binder& binder) {
    // Both versions of CheckDistance take two arguments and end with a float, so the first
    // argument alone decides between them: a point or another proxy. GetCollider is a property in
    // spite of its name, so scripts read it without a call, while SetCollider is a method.
    // AddEffect and DeleteEffect stand outside the lists because values go along with them: an
    // empty OnEffectAdded and false for the first, false for the second. If their parameters
    // change in C++, these values have to change with them.
    binder.Class<EntityProxy>()
        .Fields<&EntityProxy::roleUid, &EntityProxy::height, &EntityProxy::radius, &EntityProxy::proxyName,
                &EntityProxy::soulDetectedRange, &EntityProxy::debugCommand,
                &EntityProxy::runningSkillCommand, &EntityProxy::runningMovePassiveCommand,
                &EntityProxy::onProxyEvents, &EntityProxy::Recycled>()
        .Property<&EntityProxy::Visible, &EntityProxy::SetVisible>()
        .Property<&EntityProxy::HudNodeVisible, &EntityProxy::SetHudNodeVisible>()
        .Properties<&EntityProxy::Showed, &EntityProxy::GetCollider>()
        .Methods<&EntityProxy::ApplyPosition, &EntityProxy::SetFaceDirection,
                 Overload<engine::Vec3, float>(&EntityProxy::CheckDistance),
                 Overload<const EntityProxy*, float>(&EntityProxy::CheckDistance),
                 &EntityProxy::GetTargetDistancePoint, &EntityProxy::GetTargetPosBetweenNpc,
                 &EntityProxy::RefreshCollider, &EntityProxy::SetCollider, &EntityProxy::UpdateCollider>()
        .Methods<&EntityProxy::OccupyHud, &EntityProxy::UnOccupyHud, &EntityProxy::ReleaseAllOccupiedHud,
                 &EntityProxy::ForceClearOccupiedHud, &EntityProxy::GetHudNode>()
        .Method<&EntityProxy::AddEffect>(EntityProxy::OnEffectAdded(), false)
        .Method<&EntityProxy::DeleteEffect>(false)
        .Methods<&EntityProxy::ShowEffects, &EntityProxy::HideEffects, &EntityProxy::RemoveEffect,
                 &EntityProxy::SetRunningCommand, &EntityProxy::TriggerProxyEvent,
                 &EntityProxy::BeforeDestroy>()
        .Methods<&EntityProxy::NeedTweenRotate, &EntityProxy::Reset, &EntityProxy::GetSkillPlayMode,
                 &EntityProxy::ResetPosition, &EntityProxy::Show, &EntityProxy::Hide, &EntityProxy::GetEntity,
                 &EntityProxy::FindSocketTransform, &EntityProxy::FindCustomSocketTransform,
                 &EntityProxy::FindWeaponTransform, &EntityProxy::UpdateVisible,
                 &EntityProxy::UpdatePosition>()
        .TakesNil();
}

namespace {

// Scripts name a class where C++ passes its type.
Entity* ChangeAimEntity(EntityManager& manager, float range, float spaceTime, std::string_view type) {
    // The tests run from top to bottom and heed upper and lower case. "Pet" fails the first and
    // meets the second; "Role" meets none and gets the last branch, and so do "npc", an empty name
    // and an unknown one. A further class therefore needs a branch of its own, or it would be
    // taken for Role. typeid of a class needs no object, and its result lasts until the program
    // ends, so a reference to it is enough.
    const std::type_info& wanted = type == "Npc"         ? typeid(Npc)
                                   : type == "Pet"       ? typeid(Pet)
                                   : type == "DummyRole" ? typeid(DummyRole)
                                                         : typeid(Role);
    return manager.ChangeAimEntity(range, spaceTime, wanted);
}

// The manager returns the uid and writes the other three through its parameters, which a script
// can't offer as it has no C++ variables to lend. This gathers all four in one result. Their order
// is part of what scripts rely on: uid, x, y, radius.
std::tuple<uint32_t, int, int, int> FindNPCByStaticId(EntityManager& manager, int staticId) {
    int x, y, radius;
    const uint32_t uid = manager.FindNPCByStaticId(staticId, x, y, radius);
    return {uid, x, y, radius};
}

}  // namespace

// Binds the one manager through which scripts reach the entities. Nearly everything is a direct
// pointer to a member; just two functions go through the helpers above, because their C++
// parameters don't suit a script. With M for the class, the lists stay readable.
void BindEntityManager(Binder& binder) {
    using M = EntityManager;
    // Kept in a variable, so that the three chains below add to the same class.
    auto manager = BindSingleton<M>(binder);
    // The strategies at the end are properties although their names begin with Get, so scripts
    // read them without a call; moved to Methods, they would need one, and the scripts would have
    // to change. BeginGameData is the only property here with a setter. What stands under Fields,
    // such as SelectTargetId, is written directly: no function of the manager runs when a script
    // changes it. DeleteProxy gets its false for the same reason as MoveTo in BindActors.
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
    // Names are best copied from here, not formed by a rule: it is SyncRawRoleData but
    // SyncNpcRawData, and in the chain above HandleDoodadRawAppear but HandleRawDropItemAppear.
    // SyncRoleData, SyncNpcData and SyncPetData are methods of the manager here, while
    // BindSyncRecords binds records of the same names. OverrideAnimation exists on BaseActor as
    // well, as a function of its own.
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
    // ChangeAimEntity and FindNPCByStaticId are the free functions above, not the manager's
    // members of the same names. Their first parameter is the manager, in the place that "this"
    // has for a member. The members themselves must stay out of the lists, or each name would
    // stand for two functions. Again the spelling varies, with FindTargetActorNearBy next to
    // FindTargetNpcNearby, and scripts have to follow it.
    manager
        .Methods<&M::FindTargetActorNearBy, &M::FindTargetNpcNearby, &M::FindEnemyNpcNearby,
                 &M::FindEnemyRoleNearBy, &M::FindTargetRolesNearBy, &M::FindTargetRolesAndNpcNearBy,
                 &M::FindDropItemNearby, &M::FindDoodadNearby, &M::FindDoodadNearbyDis>()
        .Properties<&M::HaveFindNextTarget>()
        .Method("ChangeAimEntity", &ChangeAimEntity)
        .Method("FindNPCByStaticId", &FindNPCByStaticId)
        .Methods<&M::InitDropItemEffectAni, &M::UnloadEffectAssets, &M::GetDropItemId, &M::GetDropItem,
                 &M::GetDropItemName, &M::IsShowDropItemName, &M::DropItemColor, &M::DropItemHight,
                 &M::UpdateDropItemOwnerId, &M::ClearAllDropItems, &M::AddRawDropItemDataToActor,
                 &M::AddDropItemDataToActor, &M::ShowGetDropEffect, &M::CreateFakeActor, &M::DelFakeActor>()
        .TakesNil();
}
