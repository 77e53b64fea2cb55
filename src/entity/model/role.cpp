/*
 * Keeps a role's stored record and its visible state in step. SetDetailData fills the record, and
 * the change methods write into that copy and then rebuild the model or switch the fashion effect.
 * Effects that can't show yet are tried again from OnAppearanceShow and SetVisibleAfterOptimized,
 * so both paths must keep calling UpdateFashionEffect. Hiding a role also switches its companions,
 * and a DummyRole reads its visibility from the role it belongs to.
 */
#include "entity/model/role.h"

#include "appearance/animation/animator_helper_com.h"
#include "appearance/assembly/appearance_xx_com.h"
#include "appearance/looks/appearance_modify_com.h"
#include "appearance/looks/looks_com.h"
#include "combat/skills/aura_com.h"
#include "combat/skills/skill_contexts.h"
#include "combat/skills/skill_manager.h"
#include "combat/skills/skill_monitor.h"
#include "combat/timeline/timeline_assets.h"
#include "core/log.h"
#include "data/schema/spells.h"
#include "effects/base_effect.h"
#include "effects/effect_manager.h"
#include "effects/parts/death_effect_config.h"
#include "effects/performance_manager.h"
#include "entity/components/sensor_com.h"
#include "entity/components/wwise_sound_com.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/dummy_role.h"
#include "entity/model/pet.h"
#include "entity/proxies/actor_proxy.h"
#include "entity/strategies/component_strategy.h"
#include "entity/strategies/friend_strategy.h"
#include "entity/strategies/interact_strategy.h"
#include "hud/nodes/hud_node_manager.h"
#include "world/game.h"

namespace {

constexpr int effectSoulBreak = 279;

// Everything of a companion that shows or can be touched.
void SwitchCompanion(Actor& companion, bool visible) {
    // The proxy is used unchecked, so the caller must first make sure that there is one and that
    // it is showed, as SetVisibleAfterOptimized does.
    ActorProxy* body = companion.Proxy();
    if (visible) {
        // Its model never came if its role was hidden when it appeared.
        if (!companion.AppXXCom()->HasRootIdentity()) companion.ShowAppearance(body);
        companion.AuraCom()->UpdateNotLoadedAuraEffect();
        if (auto* dummy = dynamic_cast<DummyRole*>(&companion)) dummy->UpdateFashionEffect();
    }
    // The argument says that this is no first appearance; it isn't the wanted visibility. The same
    // call serves hiding and showing.
    body->UpdateVisible(false);
    // Hiding forces the collider off, while showing lets the proxy refresh it instead of forcing
    // it on.
    visible ? body->RefreshCollider() : body->SetCollider(false);
    body->SetHudNodeVisible(visible);
}

}  // namespace

// Brings the object back to the state of a role without a record. The sensor is kept from an
// earlier use, while the strategies are assigned anew each time.
void Role::OnResetImp() {
    Actor::OnResetImp();
    detailData.reset();
    loadedFashionEffectId = 0;
    // Makes the next SetVisibleAfterOptimized go through even if it asks for true, which the flag
    // below already holds.
    isVisibleAfterOptimized_dirty = true;
    if (!sensorCom) sensorCom = AddCom<SensorCom>();
    interactStrategy = EntityManager::GetInteractStrategyRole();
    componentStrategy = EntityManager::GetComponentStrategyRole();
    friendStrategy = EntityManager::GetFriendStrategyRole();
    isVisibleAfterOptimized = true;
}

// Copies the record, so later changes to the caller's data don't reach the role. DetailData gives
// null and ReadyForShow false until this has run.
void Role::SetDetailData(const SyncRoleData& data) {
    detailData = data;
    // Has to follow the copy, which would overwrite it, and precede LoadConfig, which hands the
    // finished record to the animator.
    detailData->UpdateAuraAppearanceProperty(auraCom->GetRoleAppearancePropertyAura());
    UpdateFriendState();
    LoadConfig();
    RefreshTransformState();
}

void Role::LoadConfig() {
    if (componentStrategy) componentStrategy->OnStaticDataAssigned(this);
    animCom->OnInitRoleData(DetailData());
}

// Calls BaseActor's version directly, not Actor's. HasMount is asked here instead of reading the
// record, so a transformed role is dressed as if it had no mount.
void Role::ShowRealAppearance() {
    BaseActor::ShowRealAppearance();
    if (detailData)
        looksCom->TransformLookToRole(*detailData, false, UseHighResAppearance(), true, HasMount());
    if (componentStrategy) componentStrategy->OnStaticDataAssigned(this);
}

// UpdateFashionEffect holds an effect back while the model has no root, so it is asked again once
// the model is there.
void Role::OnAppearanceShow(engine::SceneObject* root, bool resetAnim) {
    Actor::OnAppearanceShow(root, resetAnim);
    UpdateFashionEffect();
}

// Brings the effect in line with the record; loadedFashionEffectId tells which one is on. Going
// from 5 to 8, it takes 5 off and sets the field to 0. If 8 can't show yet, the field stays 0, so
// the next call still sees a difference and tries again. Calling it when nothing has changed costs
// nothing.
void Role::UpdateFashionEffect() {
    const int id = detailData ? detailData->GetAppearanceEffectId() : 0;
    if (id == loadedFashionEffectId) return;
    UpdateFashionEffect(std::exchange(loadedFashionEffectId, 0), false);
    // It comes with the model, or once the role's effects may show.
    if (!appXXCom->HasRootIdentity() || !PerformanceManager::Instance()->NeedPlayEffect(this)) return;
    loadedFashionEffectId = id;
    UpdateFashionEffect(id, true);
}

void Role::UpdateFashion(int clothes_id, int wings_id, int effect_id, int artifact_ex_id, int weapon_id,
                         int horcruxes_id, int guard_id, int halo_id, int inscriptions_id) {
    // Without a record there is nowhere to store the values, and they are dropped.
    if (!detailData) return;
    bool changesModel = false;
    // Stores the value in any case and remembers whether one of them differed. Later fields are
    // still written after the first difference.
    const auto store = [&](int& field, int value) { changesModel |= std::exchange(field, value) != value; };
    store(detailData->clothes_id, clothes_id);
    store(detailData->wings_id, wings_id);
    store(detailData->artifact_ex_id, artifact_ex_id);
    store(detailData->weapon_id, weapon_id);
    store(detailData->horcruxes_id, horcruxes_id);
    store(detailData->guard_id, guard_id);
    store(detailData->halo_id, halo_id);
    store(detailData->inscriptions_id, inscriptions_id);
    // Kept out of store so that it doesn't count as a model change. If just effect_id goes from 3
    // to 4, the model stays and the effect alone is switched.
    detailData->effect_id = effect_id;
    changesModel ? RefreshAppearance() : UpdateFashionEffect();
}

// A slot outside the equips is ignored. Unlike Mount, it doesn't compare with the old value, so
// setting the same item again also refreshes the appearance.
void Role::ChangeAppearance(int equip_slot, int item_id) {
    if (!detailData || equip_slot < 0 || static_cast<size_t>(equip_slot) >= detailData->equips.size()) return;
    detailData->equips[equip_slot] = item_id;
    RefreshAppearance();
}

// A templateId of 0 takes the mount away, as HasMount tests for non-zero. The animator gets the
// changed record before the appearance is refreshed; asking for the present mount does nothing.
void Role::Mount(int templateId) {
    if (!detailData || detailData->mount_monster_id == templateId) return;
    detailData->mount_monster_id = templateId;
    animCom->OnInitRoleData(DetailData());
    RefreshAppearance();
}

void Role::SyncTreasureShow(int treasureId) {
    if (!detailData || detailData->treasure_id == treasureId) return;
    detailData->treasure_id = treasureId;
    animCom->OnInitRoleData(DetailData());
    RefreshAppearance();
}

// The record keeps its mount during a transformation, so the answer returns to true by itself
// afterwards.
bool Role::HasMount() {
    if (IsTransforming()) return false;
    return detailData ? detailData->mount_monster_id != 0 : BaseActor::HasMount();
}

void Role::UpdateRoleGuild(uint32_t guild_id, std::string_view guild_name) {
    if (detailData) {
        detailData->guild_id = guild_id;
        detailData->guild_name = guild_name;
    }
    // Runs after the guild is stored, and also when there is no record to store it in.
    UpdateFriendState();
}

void Role::HidXXAppearance(bool flag) {
    appXXCom->HidXXAppearance(flag);
}

// Takes the second field of a list split by semicolons. "a;b;c" gives "b", and so does "a;b",
// because a missing second semicolon makes substr run to the end.
void Role::SetBankName(std::string_view configBankName) {
    const size_t first = configBankName.find(';');
    const std::string_view rest = first == std::string_view::npos ? "" : configBankName.substr(first + 1);
    wwiseCom->SetBankName(rest.substr(0, rest.find(';')));
}

void Role::OnDie(bool dirty) {
    Actor::OnDie(dirty);
    animCom->OnDie(dirty);
}

void Role::OnDelete(float duration) {
    // The deleted flag is read before the base class runs, so a role already deleted doesn't
    // report to the sensor again.
    if (!deleted && sensorCom->Detectable()) sensorCom->OnPerceived(-1);
    Actor::OnDelete(duration);
}

void Role::OnEnterCaptureTransform(const VoskStaticDataAuraEle* auraEle, bool dirty) {
    // The base gets true whatever the caller passed. The caller's own dirty counts further down,
    // for the fallback and for the delay.
    Actor::OnEnterCaptureTransform(auraEle, true);
    if (!game::IsPlaying()) return;
    ChangeAnimatorFighting(true);
    if (!detailData || detailData->capture_id < 1) {
        LogMgr::LogAlert("OnEnterCaptureTransform failed: capture id is invalid");
        if (!dirty) ShowRealAppearance();
        return;
    }
    if (!proxy) return;
    // An earlier shape routine is stopped before shapeRoutine is reused, so that two of them don't
    // change the shape in turn.
    StopShapeRoutine();
    proxy->StartRoutine(shapeRoutine,
                        WaitAndCaptureTransform(dirty ? 0.5f : 0, auraEle->Id, detailData->capture_id));
}

// A role that the limit of visible roles hides takes its pets and its dummy role along.
void Role::SetVisibleAfterOptimized(bool visible) {
    // Without a proxy the request is dropped and the dirty flag stays set, so the first call after
    // the proxy exists is carried out.
    if (!proxy || (visible == isVisibleAfterOptimized && !isVisibleAfterOptimized_dirty)) return;
    isVisibleAfterOptimized = visible;
    isVisibleAfterOptimized_dirty = false;
    HudNodeManager::Instance()->SetHudNodeVisibleAfterOptimized(UID, visible);
    if (visible && ReadyForShow()) {
        if (!appXXCom->HasRootIdentity()) ShowAppearance(proxy.Get());
        auraCom->UpdateNotLoadedAuraEffect();
        UpdateFashionEffect();
    }
    proxy->UpdateVisible(false);
    // Comes after the new flag is stored, since a DummyRole asks this role whether it is visible.
    // Companions that aren't showed are left out.
    for (const auto& companion : CompanionsOf(UID)) {
        if (companion && companion->Proxy() && companion->Proxy()->Showed())
            SwitchCompanion(*companion.Get(), visible);
    }
}

void Role::OnSpEmptyEffect(uint32_t sponsor_id) {
    const auto* breaks = engine::As<STimelineTrack>(game::Env().RoleBatiBreakHurt.get());
    // A role that is already hurting doesn't start the hurt timeline again, but the routine below
    // runs all the same.
    if (!IsHurting() && breaks) {
        const Hold<SkillXContext> cast(SelfRecycleObjectPool<SkillXContext>::Instance()->SpawnObject());
        cast->Init(0, sponsor_id, UID, 0);
        SkillManager::Instance()->OnSpell(breaks, cast.Get(), nullptr);
    }
    if (proxy) proxy->StartRoutine(ShowSpEmptyEffect(sponsor_id));
}

engine::Routine Role::ShowSpEmptyEffect(uint32_t sponsor_id) {
    // The role may go back to its pool during the frame of waiting. This reference must be tested
    // before any member is read, hence its place first in the condition.
    const PoolRef<Role> self(this);
    co_await engine::NextFrame{};
    if (!self || !proxy) co_return;
    engine::Vec3 direction = engine::zero3;
    const ActorProxy* sponsor = sponsor_id ? EntityManager::Instance()->FindActorProxy(sponsor_id) : nullptr;
    if (sponsor) {
        const engine::Vec3 place = proxy->GetTransform()->Position();
        direction = place - sponsor->GetTransform()->Position();
        // Flattened before normalising, so a height difference doesn't shorten the push. A role at
        // (3, 5, 4) and a sponsor at (0, 1, 0) differ by (3, 4, 4), which becomes (3, 0, 4) and
        // then (0.6, 0, 0.8).
        direction.y = 0;
        direction = engine::Normalized(direction);
        if (PerformanceManager::Instance()->NeedPlayEffect(this)) {
            // The effect looks at a point one unit behind the role, seen from the sponsor. The
            // lambda holds that point by value, so it doesn't depend on the routine's locals.
            EffectManager::Instance()->CreateEffectWithoutSkill(
                effectSoulBreak, UID, 0, [aim = place + direction](BaseEffect* effect) {
                    if (effect && effect->transform()) effect->transform()->LookAt(aim);
                });
        }
    }
    // Happens without a sponsor too; the direction is then zero.
    appModCom->ChangeBati(this, true, direction);
}

// --- The copy of a role

bool DummyRole::IsVisibleAfterOptimized() const {
    // Falls back on its own flag while its role can't be found.
    const Role* role = RoleOf(this);
    return role ? role->IsVisibleAfterOptimized() : Role::IsVisibleAfterOptimized();
}

void DummyRole::OnResetImp() {
    Role::OnResetImp();
    // Must follow Role's reset, which has just set the strategy of an ordinary role.
    friendStrategy = EntityManager::GetFriendStrategyActorDummyRoleAndPet();
    isVisibleAfterOptimized = true;
}
