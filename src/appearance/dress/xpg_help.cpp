/*
 * On start, has the main role show its appearance on its proxy's owner; without a role or proxy it
 * does nothing.
 */
#include "appearance/dress/xpg_help.h"

#include "engine/base/console.h"
#include "entity/model/main_role.h"
#include "entity/proxies/entity_proxy.h"
#include "world/game.h"

void XpgHelp::Started() {
    MainRole* player = game::PlayerRole();
    const EntityProxy* proxy = player ? player->EntityProxy() : nullptr;
    if (!proxy) return;
    player->OnAppearanceShow(proxy->Owner(), true);
    engine::Log("mainrole.OnAppearanceShow");
}
