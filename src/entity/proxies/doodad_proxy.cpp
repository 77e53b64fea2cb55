/*
 * Keeps a doodad's model, overhead node and collider in step with whether it is shown, and tells
 * the fight scripts when the living main role enters or leaves its trigger. inHandleArea remembers
 * that an entry was reported. Leaving the trigger, dying and being taken away, hiding, loss of
 * visibility and destruction go through LeaveMainRole, which clears the flag, so that one entry
 * gives at most one leave.
 */
#include "entity/proxies/doodad_proxy.h"

#include "core/game_const.h"
#include "core/upper_rooms.h"
#include "engine/physics/collider.h"
#include "entity/model/doodad.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "hud/nodes/hud_node_manager.h"
#include "world/game.h"

void DoodadProxy::Update() {
    if (doodad) doodad->Update();
    // The collider of the dead is off, so it doesn't tell when they are taken away.
    const MainRole* player = inHandleArea ? game::PlayerRole() : nullptr;
    // IsMainRoleClose turns down a dead player, so TriggerLeft can't help here. The distance is
    // measured on the ground against both radii: with 1.5 and 0.5, the player counts as gone
    // beyond 2.
    if (player && player->IsDead() && player->Proxy() &&
        !CheckDistance(player->Proxy(), radius + player->Proxy()->radius))
        LeaveMainRole();
}

Entity* DoodadProxy::GetEntity() {
    return doodad;
}

void DoodadProxy::Reset() {
    EntityProxy::Reset();
    inHandleArea = false;
    if (!doodad) return;
    doodad->LoadConfig();
    Show();
}

void DoodadProxy::Show() {
    if ((upper_rooms::isGameMode && !game::IsPlaying()) || showed) return;
    if (!doodad || !doodad->ReadyForShow()) return;
    showed = true;
    doodad->ShowAppearance(this);
    if (doodad->HudVisible()) HudNodeManager::Instance()->ShowHudNode(doodad->UID, HudNodeType::DoodadHud);
}

void DoodadProxy::Hide() {
    LeaveMainRole();
    if (!showed || !doodad) return;
    // Must come before RefreshCollider, which reads showed to decide that the collider goes off.
    showed = false;
    RefreshCollider();
    doodad->ClearAppearance(true);
    if (doodad->HudVisible()) ReleaseAllOccupiedHud();
}

void DoodadProxy::UpdateVisible(bool isAppear) {
    // Taken before the base call changes it, so that OnVisibleAgain runs on the change from hidden
    // to visible and not on each update.
    const bool wasVisible = Visible();
    EntityProxy::UpdateVisible(isAppear);
    if (doodad && Visible() && !wasVisible) doodad->OnVisibleAgain();
    if (!Visible()) LeaveMainRole();  // its collider is off: nobody would be heard to leave it
}

bool DoodadProxy::IsMainRoleClose(engine::Collider& other) const {
    if (!game::IsPlaying() || other.Owner()->Layer() != GameConst::Layers::Creature) return false;
    const auto* body = other.GetComponent<ActorProxy>();
    const auto* player = body ? dynamic_cast<MainRole*>(body->Actor()) : nullptr;
    return player && !player->IsDead();
}

void DoodadProxy::TriggerEntered(engine::Collider& other) {
    if (!doodad || !IsMainRoleClose(other)) return;
    inHandleArea = true;
    game::CallFight("CloseDoodad", static_cast<Entity*>(doodad));
}

void DoodadProxy::TriggerLeft(engine::Collider& other) {
    if (IsMainRoleClose(other)) LeaveMainRole();
}

void DoodadProxy::LeaveMainRole() {
    // The flag is cleared before the script is called, so a further call from inside that script
    // reports nothing.
    if (std::exchange(inHandleArea, false) && doodad)
        game::CallFight("LeaveDoodad", static_cast<Entity*>(doodad));
}

void DoodadProxy::Destroyed() {
    if (!upper_rooms::isQuitting) LeaveMainRole();
}
