/*
 * Exposes EntityProxy to the script binder, so that scripts can read its fields, switch its
 * visibility and call its methods on placement, colliders, overhead nodes, effects and skills. It
 * is one chained registration built from member pointers, so a member that is renamed or removed
 * in EntityProxy breaks the build here until the list follows.
 */
#include "appearance/animation/animator_helper_com.h"
#include "appearance/assembly/appearance_xx_com.h"
#include "appearance/weapons/weapon_com.h"
#include "combat/skills/aura_com.h"
#include "combat/skills/missile.h"
#include "combat/skills/skill_command.h"
#include "combat/timeline/base_skill_request.h"
#include "effects/base_effect.h"
#include "engine/physics/collider.h"
#include "engine/script/binder.h"
#include "entity/commands/move_passive_command.h"
#include "entity/components/effect_com.h"
#include "entity/model/doodad.h"
#include "entity/model/drop_item.h"
#include "entity/proxies/actor_proxy.h"
#include "entity/proxies/doodad_proxy.h"
#include "entity/proxies/treasure_proxy.h"
#include "entity/strategies/component_strategy.h"
#include "hud/nodes/hud_node.h"

using engine::script::Binder;
using engine::script::Overload;

// Visible is bound as a getter and setter pair, not as a field. A script that assigns it therefore
// goes through SetVisible, which also refreshes the collider.
void BindProxies(Binder& binder) {
    // CheckDistance has two versions, so its bare address would be ambiguous; Overload picks one
    // by the parameter types, a position or another proxy. A member pointer carries no default
    // arguments, so the values given with AddEffect and DeleteEffect stand here in parameter
    // order: an empty callback and false for ignoreVisible, then false for forceDelete. They must
    // change together with those signatures.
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
