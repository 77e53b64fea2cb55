// The components with little logic of their own.

#include "combat/skills/alert_control.h"
#include "combat/skills/skill_monitor.h"
#include "combat/timeline/timeline_assets.h"
#include "core/log.h"
#include "data/schema/npcs.h"
#include "effects/base_effect.h"
#include "effects/effect_manager.h"
#include "engine/base/time.h"
#include "entity/components/alert_com.h"
#include "entity/components/attribute_com.h"
#include "entity/components/capture_trigger_com.h"
#include "entity/components/effect_com.h"
#include "entity/components/npc_interaction_com.h"
#include "entity/components/sensor_com.h"
#include "entity/manager/doodad_manager.h"
#include "entity/model/doodad.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "world/game.h"

namespace {

// Null both when there is no player and when he has no proxy. The perception checks below use it
// to wait until a distance can be measured.
const ActorProxy* PlayerBody() {
    const MainRole* player = game::PlayerRole();
    return player ? player->Proxy() : nullptr;
}

// False for a null entity or one without a proxy. The callers test PlayerBody() before they come
// here.
bool IsPlayerWithin(Entity* entity, float range) {
    const EntityProxy* body = entity ? entity->EntityProxy() : nullptr;
    return body && body->CheckDistance(PlayerBody(), range);
}

}  // namespace

// --- Attributes

void AttributeCom::SetAttribute(AttributeType type, int value) {
    // A negative value would turn into a huge size_t, so the single comparison below rejects what
    // lies under the array as well as what lies beyond it.
    const auto index = static_cast<size_t>(type);
    if (index < attrMap.size()) attrMap[index] = value;
}

int AttributeCom::GetAttribute(AttributeType type) const {
    const auto index = static_cast<size_t>(type);
    // A type beyond the array reads as 0, which can't be told from an attribute that holds 0.
    return index < attrMap.size() ? attrMap[index] : 0;
}

// --- Warnings

void AlertCom::OnResetImp() {
    alertMap.clear();
    alertCountMap.clear();
}

// Several casters may warn with the same effect, so it is shown once and counted. If casters 7 and
// 9 both add effect 50, its count goes from 0 to 2 and only the first puts it on the body; it is
// deleted when the second of them is removed.
void AlertCom::AddAlert(uint32_t caster, int effectId, engine::Vec3 scale, float time) {
    // A caster holds one alert at a time: the older one gives back its count before the new one is
    // counted.
    RemoveAlert(caster);
    alertMap[caster] = effectId;
    // A new effect starts at 0 through operator[]. The count rises even if the body or the item
    // turns out to be missing below, which keeps it in step with RemoveAlert.
    if (alertCountMap[effectId]++ > 0) return;
    EntityProxy* body = Entity->EntityProxy();
    const EffectManager* effects = EffectManager::Instance();
    const SEffectItem* item = body && effects ? effects->GetEffectItem(effectId) : nullptr;
    if (!item) return;
    // Scale and time are captured by value, so the callback needs nothing from this call, whenever
    // it runs.
    body->AddEffect(Entity, item, [scale, time](BaseEffect* effect) {
        auto* control = effect && effect->gameObject()
                            ? effect->gameObject()->GetComponentInChildren<AlertControl>(true)
                            : nullptr;
        if (!control) return;
        control->SetAlertScale(scale);
        control->SetAlertTime(time);
    });
}

void AlertCom::RemoveAlert(uint32_t caster) {
    const auto found = alertMap.find(caster);
    if (found == alertMap.end()) return;
    const int effectId = found->second;
    alertMap.erase(found);
    int& count = alertCountMap[effectId];
    // Stops while another caster still warns with this effect. A count that is already 0 isn't
    // taken below it.
    if (count < 1 || --count > 0) return;
    EntityProxy* body = Entity->EntityProxy();
    const EffectManager* effects = EffectManager::Instance();
    if (const SEffectItem* item = body && effects ? effects->GetEffectItem(effectId) : nullptr) {
        body->DeleteEffect(item);
    }
}

// --- Capturing

void CaptureTriggerCom::OnResetImp() {
    detectable = isAvtive = false;
    lastPerceiveTime = 0;
    interval = 0.1f;
}

void CaptureTriggerCom::SetDetectable(bool value) {
    const MainRole* player = game::PlayerRole();
    // Repeated values end here, so the monitor is told of a change once and not at every check.
    if (!player || !player->CanUseCaptureSpell() || value == detectable) return;
    detectable = value;
    if (SkillMonitor* monitor = SkillMonitor::Instance()) monitor->CaptureEventTrigger(Entity->UID, value);
}

void CaptureTriggerCom::UpdatePerception() {
    const float now = engine::Time::Real();
    // Skipped calls leave lastPerceiveTime alone, so the first call after a long inactive stretch
    // measures at once. With an interval of 0.1, a check at 5.0 makes the calls before 5.1 return.
    if (!isAvtive || !PlayerBody() || now - lastPerceiveTime < interval) return;
    lastPerceiveTime = now;
    SetDetectable(IsPlayerWithin(Entity, game::Env().CaptureTriggerRange));
}

void CaptureTriggerCom::OnDeleteNew() {
    // Switched off first, so that a later UpdatePerception can't make a deleted entity detectable
    // again.
    isAvtive = false;
    SetDetectable(false);
}

// --- Effects

void EffectCom::AddEffect(const SEffectItem* effect) {
    EntityProxy* body = Entity->EntityProxy();
    // A missing body is logged, while a null effect on an existing body is passed over in silence.
    if (!body) {
        LogMgr::LogAlertFormat("actor {0} proxy is null, cannot add aura {1} effect ", Entity->UID,
                               effect ? effect->prefabPath : std::string());
    } else if (effect) {
        body->AddEffect(Entity, effect);
    }
}

void EffectCom::DeleteEffect(const SEffectItem* effect) {
    EntityProxy* body = Entity->EntityProxy();
    if (!body) {
        LogMgr::LogAlertFormat("actor {0} proxy is null, cannot remove aura {1} effect ", Entity->UID,
                               effect ? effect->prefabPath : std::string());
    } else if (effect) {
        body->DeleteEffect(effect);
    }
}

void EffectCom::AddEffect(int effectId) {
    // The item may be null: the overload above tests it.
    if (const EffectManager* effects = EffectManager::Instance()) AddEffect(effects->GetEffectItem(effectId));
}

void EffectCom::DeleteEffect(int effectId) {
    if (const EffectManager* effects = EffectManager::Instance())
        DeleteEffect(effects->GetEffectItem(effectId));
}

// --- Souls

void SensorCom::OnResetImp() {
    // A negative time marks that no check was made yet, and UpdatePerception then treats the check
    // as due.
    lastPerceiveTime = -1;
    interval = 1;
    detectable = false;
}

void SensorCom::UpdatePerception() {
    const float now = engine::Time::Now();
    if (now - lastPerceiveTime < interval && lastPerceiveTime >= 0) return;
    const MainRole* player = game::PlayerRole();
    if (!player || player == Entity || player->soulSensorLevel < 1 || !PlayerBody()) return;
    if (Entity->Deleted() || !Entity->IsVisibleUnderQuest()) return;  // a captured one isn't counted again
    const auto* doodad = dynamic_cast<Doodad*>(Entity);
    const DoodadManager* operated = DoodadManager::Instance();
    if (doodad && doodad->DoodadEle() && operated && operated->IsOnceOperatedDoodad(doodad->DoodadEle()->Id))
        return;
    // Taken only after the tests above have passed, so an entity that couldn't be sensed is tried
    // again at the next call and not a whole interval later.
    lastPerceiveTime = now;
    const EnvVar& env = game::Env();
    // Levels below 1 have returned already, so the last range serves level 3 and whatever is
    // higher.
    const float range = player->soulSensorLevel == 1   ? env.SoulDetectRange1
                        : player->soulSensorLevel == 2 ? env.SoulDetectRange2
                                                       : env.SoulDetectRange3;
    UpdateDetectable(player->IsSoulDetectable(Entity) && IsPlayerWithin(Entity, range));
}

void SensorCom::UpdateDetectable(bool value) {
    // exchange stores the new value and yields the old one, so only a flip counts: false to true
    // gives 1, true to false gives -1.
    if (std::exchange(detectable, value) != value) OnPerceived(value ? 1 : -1);
}

void SensorCom::OnPerceived(int change) {
    const bool isRole = dynamic_cast<Role*>(Entity);
    int& count = isRole ? rolePerceivedCount : npcDoodadPerceivedCount;
    const int before = count;
    // Only the sign of change matters, so 5 would also count as one step. The floor of 0 absorbs a
    // removal too many.
    count = std::max(0, count + (change > 0) - (change < 0));
    // Scripts hear only when the count leaves 0 or returns to it: 0 to 1 reports true, 1 to 2
    // nothing, 1 to 0 false.
    if (count != before && (count == 0 || before == 0))
        game::CallFight("OnPerceivedUpdate", isRole, count > 0);
}

void SensorCom::OnDeleteNew() {
    // An entity that goes while it is sensed gives back its step; otherwise the count could not
    // return to 0.
    if (detectable) OnPerceived(-1);
}

// --- Talking

void NpcInteractionCom::OnResetImp() {
    lastPerceiveTime = 0;
    interval = 0.2f;
    activateState = false;
    interactType = 0;
    detectable = false;
}

void NpcInteractionCom::UpdatePerception() {
    if (!activateState || !PlayerBody() || Entity->Deleted()) return;
    const float now = engine::Time::Now();
    // After a reset the time is 0, so the first check doesn't wait for the interval.
    if (lastPerceiveTime > 0 && now - lastPerceiveTime < interval) return;
    lastPerceiveTime = now;
    SetDetectable(IsPlayerWithin(Entity, game::Env().NpcInteractionRange));
}

void NpcInteractionCom::SetDetectable(bool value) {
    // Unchanged values are silent, so a deactivation followed by OnDeleteNew sends one closing
    // trigger at most.
    if (std::exchange(detectable, value) == value) return;
    game::CallFight("OnNpcInteractionTrigger", Entity->UID, value, interactType);
}

void NpcInteractionCom::OnActivateInteraction(bool value, int npcInteractType) {
    // The type is taken over only together with a change of state; a repeated activation leaves
    // interactType as it was.
    if (value == activateState) return;
    LogMgr::LogFormat("激活npc交互组件 ： {0} ， {1}", Entity->UID, value ? "激活" : "取消");
    activateState = value;
    interactType = npcInteractType;
    // interactType is stored by now, so the closing trigger carries the type given with this call.
    if (!value) SetDetectable(false);
}

void NpcInteractionCom::OnDeleteNew() {
    activateState = false;
    SetDetectable(false);
}
