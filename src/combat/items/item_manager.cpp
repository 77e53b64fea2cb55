/*
 * Sweeps for drops around the main role at most once a second, and either marks them for pickup by
 * touch or gives automatic play a goal to fetch them. PickItem sends the request and sets Getting
 * for the player's own drops, which makes later sweeps pass over them.
 */
#include "combat/items/item_manager.h"

#include "combat/ai/ai_manager_x.h"
#include "core/game_const.h"
#include "data/schema/maps.h"
#include "engine/base/time.h"
#include "engine/physics/physics.h"
#include "entity/model/drop_item.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "entity/proxies/drop_item_proxy.h"
#include "world/game.h"
#include "world/level_manager.h"

void ItemManager::Update() {
    timer += engine::Time::Delta();
    // The timer keeps growing while play or automatic picking forbids a sweep, so one follows at
    // once when they allow it.
    if (timer >= 1 && game::IsPlaying() && !AIManagerX::Instance()->IsAutoPick()) Detect();
}

void ItemManager::Detect() {
    // Reset before the checks, so a missing role also waits a second.
    timer = 0;
    const MainRole* player = game::PlayerRole();
    if (!player || !player->Proxy()) return;
    // A distance of 4 gives a radius of 3.
    const float radius = 0.75f * game::Env().RoleGetItemDistance;
    const uint32_t items = GameConst::Layers::LayerMask(GameConst::Layers::Item);
    const engine::Vec3 center = player->Proxy()->GetTransform()->Position();
    for (const engine::Collider* collider : engine::Physics::OverlapSphere(center, radius, items)) {
        auto* item = collider->GetComponent<DropItemProxy>();
        if (!item || item->Getting || item->IsNewbieDropItem()) continue;
        if (item->IsCanAutoPickItem) {
            item->SetUnDetectedable(true);  // taken as soon as the role touches it
        } else if (item->DropItem() && item->DropItem()->IsOwner()) {
            // For another's it would only stop what runs.
            AIManagerX::Instance()->AddTarget_AutoGetDropItem();
        }
    }
}

void ItemManager::PickItem(DropItemProxy* dropItemProxy) {
    if (!dropItemProxy) return;
    // Takes back the mark that Detect set; a later sweep can set it again.
    dropItemProxy->SetUnDetectedable(false);
    DropItem* drop = dropItemProxy->DropItem();
    if (!drop || !drop->DropItemData() || !game::PlayerRole()) return;
    // With a full bag it stays there, and nobody should wait beside it. Another's may become free.
    dropItemProxy->Getting = drop->IsOwner();
    game::PlayerRole()->DoPickItems(std::array{drop->DropItemData()->dropId});
}

void ItemManager::SetDropType() {
    const auto* map = game::Row(&VoskStaticDataCenter::mapTable, LevelManager::Instance()->CurSceneTempId);
    // A level without a row gets 0.
    m_DropType = map ? map->DropType : 0;
}
