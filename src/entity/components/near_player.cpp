/*
 * Finds the player's body and measures an entity against it; without a player there is none, so
 * callers check PlayerBody first.
 */
#include "entity/components/near_player.h"

#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "world/game.h"

const ActorProxy* PlayerBody() {
    const MainRole* player = game::PlayerRole();
    return player ? player->Proxy() : nullptr;
}

bool IsPlayerWithin(Entity* entity, float range) {
    const EntityProxy* body = entity->EntityProxy();
    return body && body->CheckDistance(PlayerBody(), range);
}
