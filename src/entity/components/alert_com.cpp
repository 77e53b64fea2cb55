/*
 * Shows a warning effect on the actor for as long as some caster asks for it. One map tells which
 * effect a caster uses, the other how many casters share it, and AddAlert and RemoveAlert change
 * both together. The first caster adds the effect, the last one to leave deletes it.
 */
#include "entity/components/alert_com.h"

#include "combat/skills/alert_control.h"
#include "combat/timeline/timeline_assets.h"
#include "effects/base_effect.h"
#include "effects/effect_manager.h"
#include "entity/model/entity.h"
#include "entity/proxies/entity_proxy.h"

void AlertCom::OnResetImp() {
    alertMap.clear();
    alertCountMap.clear();
}

void AlertCom::AddAlert(uint32_t caster, int effectId, engine::Vec3 scale, float time) {
    // A caster has one alert at a time; without this its former effect would keep a count that
    // nobody takes back.
    RemoveAlert(caster);
    alertMap[caster] = effectId;
    // A second caster only raises the count from 1 to 2; the effect keeps the first one's scale
    // and time.
    if (alertCountMap[effectId]++ > 0) return;
    EntityProxy* body = Entity->EntityProxy();
    const SEffectItem* item = body ? EffectManager::Instance()->GetEffectItem(effectId) : nullptr;
    if (!item) return;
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
    if (count < 1 || --count > 0) return;
    EntityProxy* body = Entity->EntityProxy();
    if (body) body->DeleteEffect(EffectManager::Instance()->GetEffectItem(effectId));
}
