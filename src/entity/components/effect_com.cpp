/*
 * Passes effects on to the entity's proxy, which does the adding and deleting. The overloads that
 * take a number look the item up in the effect manager and then go the same way as those that take
 * an item.
 */
#include "entity/components/effect_com.h"

#include "combat/timeline/timeline_assets.h"
#include "core/log.h"
#include "effects/effect_manager.h"
#include "entity/model/entity.h"
#include "entity/proxies/entity_proxy.h"

void EffectCom::AddEffect(const SEffectItem* effect) {
    EntityProxy* body = Entity->EntityProxy();
    if (!body) {
        // Without a body the request is logged and dropped, not kept for later. The path is read
        // only from an effect that isn't null.
        LogMgr::LogAlertFormat("actor {0} proxy is null, cannot add aura {1} effect ", Entity->UID,
                               effect ? effect->prefabPath : std::string());
    } else if (effect) {
        // With a body, a null effect is skipped silently.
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
    AddEffect(EffectManager::Instance()->GetEffectItem(effectId));
}

void EffectCom::DeleteEffect(int effectId) {
    DeleteEffect(EffectManager::Instance()->GetEffectItem(effectId));
}
