/*
 * Applies and takes back what an aura's table row brings to its actor. UpdateAura and DeleteAura
 * mirror each other, with auraMap as the guard against applying or removing an aura twice in a
 * row. Where auras overlap, two ordered lists decide what is seen: the first entry wins for looks,
 * the last for shapes. Effects that the PerformanceManager turns down wait in
 * notLoadedAuraEffectSet until UpdateNotLoadedAuraEffect tries them again.
 */
#include "combat/skills/aura_com.h"

#include "combat/timeline/timeline_assets.h"
#include "core/log.h"
#include "data/schema/spells.h"
#include "effects/base_effect.h"
#include "effects/performance_manager.h"
#include "entity/model/role.h"
#include "entity/proxies/actor_proxy.h"
#include "entity/proxies/trace.h"
#include "world/game.h"

namespace {

// Builds the callback for a loaded effect: scale first, then the caller's own step, which runs
// even if the effect is null. A manualScale of 0 leaves the size alone. The row is captured by
// pointer, so it has to outlive the loading.
std::function<void(BaseEffect*)> Scaled(const VoskStaticDataAuraEle* row,
                                        std::function<void(BaseEffect*)> then = {}) {
    return [row, then = std::move(then)](BaseEffect* effect) {
        if (effect && row->manualScale != 0)
            effect->transform()->SetLocalScale(engine::Vec3(row->manualScale));
        if (then) then(effect);
    };
}

// With everything that a full outfit has but halo and inscriptions.
bool IsFullOutfit(const RoleClientAppearanceProperty& looks) {
    return looks.client_clothes_id != 0 && looks.client_wings_id != 0 && looks.client_effect_id != 0 &&
           looks.client_artifact_ex_id != 0 && looks.client_weapon_id != 0 &&
           looks.client_horcruxes_id != 0 && looks.client_guard_id != 0;
}

// Those of a table row that put their actor into a shape without naming one.
bool IsCapture(const VoskStaticDataAuraEle& row, CHAR_CONTROL_FLAG flag) {
    return flag == CHAR_CONTROL_FLAG::ccfTransform ||
           (flag == CHAR_CONTROL_FLAG::ccfXPGUsing && IsFullOutfit(row.roleAppearanceProperty));
}

}  // namespace

void AuraCom::OnResetImp() {
    auraMap.clear();
    notLoadedAuraEffectSet.clear();
    shapes_.clear();
    roleAppearancePropertyAuraList.clear();
}

bool AuraCom::HasAura(int auraId) const {
    const auto found = auraMap.find(auraId);
    // DeleteAura leaves the key in place with 0, so finding it is not enough.
    return found != auraMap.end() && found->second > 0;
}

const RoleClientAppearanceProperty* AuraCom::GetRoleAppearancePropertyAura() const {
    return roleAppearancePropertyAuraList.empty() ? nullptr : roleAppearancePropertyAuraList.front();
}

// The role shows what the oldest active aura puts over it.
void AuraCom::ShowLooks() {
    auto* role = dynamic_cast<Role*>(Entity);
    // For an actor that is no Role, or has no detail data, the looks stay listed but are not
    // shown.
    if (!role || !role->DetailData()) return;
    role->DetailData()->UpdateAuraAppearanceProperty(GetRoleAppearancePropertyAura());
    role->ShowRealAppearance();
}

void AuraCom::UpdateAura(int auraId, bool isNew, OnAuraLoaded callback) {
    auto* actor = static_cast<Actor*>(Entity);
    ActorProxy* proxy = actor->Proxy();
    Trace(proxy, "entity {0} update aura {1}", actor->UID, auraId);
    // A repeat for an active aura changes nothing, and the callback passed with it is not called.
    if (HasAura(auraId)) return;
    // Set before the row is looked up, so an id without a row still counts as active and raises
    // its alert once per activation, not on each repeat.
    auraMap[auraId] = 1;
    const auto* row = game::Row(&VoskStaticDataCenter::auraTable, auraId);
    if (!row) return LogMgr::LogAlertFormat("aura {0} config not exist ", auraId);
    if (!row->ControlFlags.empty()) actor->AddOperationFlags(row->ControlFlags, isNew);
    AddEffect(row, Scaled(row, [auraId, callback = std::move(callback)](BaseEffect* effect) {
                  if (callback) callback(auraId, effect);
              }));
    if (!row->TimeLineName.empty() && proxy) proxy->AddAuraTimeline(row->TimeLine.Get());
    const RoleClientAppearanceProperty& looks = row->roleAppearanceProperty;
    if (looks.isValid) {
        auto& list = roleAppearancePropertyAuraList;
        // Looks are told apart by their address in the table row, so two auras with equal looks
        // are still two entries.
        if (std::find(list.begin(), list.end(), &looks) != list.end()) {
            LogMgr::LogErrorFormat(
                "[Aura] auracom roleAppearancePropertyAuraList is error :add {0} is exist ! ", auraId);
        } else {
            list.push_back(&looks);
            ShowLooks();
        }
    }
    if (row->NpcIDOnTransform > 0) {
        // Listed before the actor is told, so that Shape() already returns this row during the
        // change.
        shapes_.push_back(row);
        return actor->OnEnterTransform(row, true);
    }
    for (const CHAR_CONTROL_FLAG flag : row->ControlFlags) {
        if (!IsCapture(*row, flag)) continue;
        shapes_.push_back(row);
        // Stops at the first match, so a row with both flags is listed and entered once.
        return actor->OnEnterCaptureTransform(row, true);
    }
}

void AuraCom::DeleteAura(int auraId) {
    auto* actor = static_cast<Actor*>(Entity);
    ActorProxy* proxy = actor->Proxy();
    Trace(proxy, "entity {0} remove aura {1}", actor->UID, auraId);
    if (!HasAura(auraId)) return;
    auraMap[auraId] = 0;
    const auto* row = game::Row(&VoskStaticDataCenter::auraTable, auraId);
    if (!row) return LogMgr::LogAlertFormat("aura {0} config not exist ", auraId);
    if (!row->ControlFlags.empty()) actor->ReleaseOperationFlags(row->ControlFlags);
    DeleteEffect(row);
    if (!row->TimeLineName.empty() && proxy) proxy->DeleteAuraTimeline(row->TimeLine.Get());
    if (row->roleAppearanceProperty.isValid) {
        if (std::erase(roleAppearancePropertyAuraList, &row->roleAppearanceProperty) > 0) {
            ShowLooks();
        } else {
            LogMgr::LogErrorFormat(
                "[Aura] auracom roleAppearancePropertyAuraList is error :delete {0} is not exist ! ", auraId);
        }
    }
    // Goes before the exit calls, so that Shape() already gives what remains. With shapes A and
    // then B, deleting B makes it A; deleting A as well makes it null.
    std::erase(shapes_, row);
    if (row->NpcIDOnTransform > 0) return actor->OnExitTransform();
    for (const CHAR_CONTROL_FLAG flag : row->ControlFlags) {
        if (flag == CHAR_CONTROL_FLAG::ccfTransform) actor->OnExitCaptureTransform();
        if (flag == CHAR_CONTROL_FLAG::ccfXPGUsing) actor->OnExitXpgTransform();
    }
}

void AuraCom::AddEffect(const VoskStaticDataAuraEle* row, std::function<void(BaseEffect*)> callback) {
    auto* actor = static_cast<Actor*>(Entity);
    if (!actor->Proxy()) {
        LogMgr::LogAlertFormat("actor {0} proxy is null, cannot add aura {1} effect ", actor->UID, row->Id);
        return;
    }
    if (!row->EffectItem) return;
    // Taken out first, so that a retry which is turned down again does not list the row twice.
    std::erase(notLoadedAuraEffectSet, row);
    if (PerformanceManager::Instance()->NeedPlayEffect(actor)) {
        actor->Proxy()->AddEffect(actor, row->EffectItem.Get(), std::move(callback));
    } else {
        notLoadedAuraEffectSet.push_back(row);
    }
}

void AuraCom::DeleteEffect(const VoskStaticDataAuraEle* row) {
    auto* actor = static_cast<Actor*>(Entity);
    if (!actor->Proxy()) {
        LogMgr::LogAlertFormat("actor {0} proxy is null, cannot remove aura {1} effect ", actor->UID,
                               row->Id);
    } else if (row->EffectItem) {
        actor->Proxy()->DeleteEffect(row->EffectItem.Get(), true);
    }
    // An aura that ends while its effect is held back must leave the waiting list, or a later
    // retry would show the effect of an aura that is gone.
    std::erase(notLoadedAuraEffectSet, row);
}

void AuraCom::UpdateNotLoadedAuraEffect() {
    // Walks over a copy, because AddEffect erases from the list and may append to it.
    for (const auto* row : std::vector(notLoadedAuraEffectSet)) AddEffect(row, Scaled(row));
}
