// The scripts see actors, roles and NPCs as BaseActor, everything else of the world as Entity or its own class.

#include "appearance/animation/animator_helper.h"
#include "appearance/animation/animator_helper_com.h"
#include "appearance/animation/animator_ik_com.h"
#include "appearance/animation/animator_state_com.h"
#include "appearance/assembly/appearance_xx_com.h"
#include "appearance/looks/appearance_modify_com.h"
#include "appearance/looks/looks_com.h"
#include "appearance/weapons/weapon_com.h"
#include "combat/skills/missile.h"
#include "combat/skills/skill_command.h"
#include "combat/skills/skill_strategy.h"
#include "combat/skills/spell_cache_com.h"
#include "combat/timeline/base_skill_request.h"
#include "core/bind_singleton.h"
#include "data/schema/npcs.h"
#include "engine/animation/animator.h"
#include "engine/script/curve.h"
#include "entity/components/command_com.h"
#include "entity/components/effect_com.h"
#include "entity/components/operation_com.h"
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
#include "hud/nodes/hud_node.h"
#include "resources/pool_asset_manager.h"

using engine::script::Binder;
using engine::script::Overload;

// Publishes Entity to the scripts. The static id counter goes through a pair of lambdas, so reads
// and writes both reach the one C++ variable. Overload<float> picks the OnDelete that takes a
// float. Update, SetBankName, LoadBank, ClearAppearance, ShowRealAppearance and OnAppearanceShow
// are virtual: a call through a pointer to the Entity member runs the override of the actual
// object, so BindActors does not list them again. A member named by its bare address must have a
// single signature, because a second overload would make that address ambiguous and stop the
// build.
void BindEntityClass(Binder& binder) {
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
    // Registered under a name given as text, while Entity is registered without one. Of the
    // component base itself, scripts get nothing here but ComType.
    binder.Class<EntityCom>("EntityCom").Properties<&EntityCom::ComType>();
}

// Publishes BaseActor on top of Entity. ShowAppearance, ShowWeapon, HideWeapon and OnStop have
// several forms, so each form is picked by its parameter list, and Overload<> means the one
// without parameters. When such a signature changes in the header, its list here has to change
// with it. The LookAtCondition values are taken from the enum by symbol, but a new condition still
// needs its own row. Scripts can also pass Count to ActivateLookAt, which ignores it.
// AnimatorHelper is a property that can be null, so scripts have to test it before use.
void BindActors(Binder& binder) {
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
    // Adds no members of its own here: a Role offers what Actor, BaseActor and Entity have bound.
    // The classes in this list come after the one they name as their base.
    binder.Class<Role>().Base<Actor>();
    // The longest chain of the file: MainRole, Role, Actor, BaseActor, Entity. A member added to
    // one of the bindings further up is meant for the main role too.
    binder.Class<MainRole>().Base<Role>();
    // A sibling of MainRole, so a member bound on MainRole does not become one of DummyRole; what
    // both need belongs on Role.
    binder.Class<DummyRole>().Base<Role>();
    // Hangs on Actor rather than Role, so members bound on Role do not extend to NPCs.
    binder.Class<Npc>().Base<Actor>();
    // Like Npc, a direct child of Actor.
    binder.Class<Pet>().Base<Actor>();
}

// Doodad builds directly on Entity, so the animation, weapon and look-at methods bound for
// BaseActor are not part of it. Proxy and AppearData are given with a getter and a setter,
// OperationCom and DoodadEle with a getter alone. ShowAppearance is named without Overload, unlike
// the one of BaseActor, so it has to keep a single signature or be listed form by form.
void BindDoodads(Binder& binder) {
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
    // Registered through the singleton helper instead of binder.Class; the helper returns a
    // binding on which the same chain of calls continues. InitProgress has a getter alone. The
    // methods are named by their bare addresses, so an overload added to one of them needs an
    // explicit Overload entry here.
    BindSingleton<DoodadManager>(binder)
        .Properties<&DoodadManager::InitProgress>()
        .Methods<&DoodadManager::SyncOnceOperatedDoodadIds, &DoodadManager::SyncAddOnceOperatedDoodadId,
                 &DoodadManager::ClearOnceOperateDoodadIds, &DoodadManager::IsOnceOperatedDoodad,
                 &DoodadManager::DebugLog>()
        .TakesNil();
}
