// Which of the other players' roles are shown when there are too many, and whose effects.

#include "combat/skills/aura_com.h"
#include "combat/skills/skill_monitor.h"
#include "engine/base/time.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/doodad.h"
#include "entity/model/dummy_role.h"
#include "entity/model/main_role.h"
#include "entity/model/npc.h"
#include "entity/model/pet.h"
#include "entity/proxies/actor_proxy.h"
#include "entity/proxies/doodad_proxy.h"
#include "world/game.h"

namespace {

constexpr float refreshDelay = 0.2f;  // one refresh for a burst of changes

// An actor without a proxy is passed over. Hiding needs the proxy alone, while showing also brings
// aura effects and, for a Role, fashion effects up to date.
void SwitchEffects(Actor& actor, bool hide) {
    if (!actor.Proxy()) return;
    if (hide) return actor.Proxy()->HideEffects();
    actor.Proxy()->ShowEffects();
    actor.AuraCom()->UpdateNotLoadedAuraEffect();
    if (auto* role = dynamic_cast<Role*>(&actor)) role->UpdateFashionEffect();
}

void SwitchEffectsWithCompanions(Actor& role, bool hide) {
    SwitchEffects(role, hide);
    for (const auto& companion : CompanionsOf(role.UID)) {
        if (companion) SwitchEffects(*companion.Get(), hide);
    }
}

}  // namespace

// Each call starts the wait anew, so the refresh follows the last change of a burst: changes at 0
// and 0.1 seconds give one refresh at about 0.3.
void EntityManager::SetNeedUpdateRoles() {
    needUpdateRoles = true;
    updateRolesVisibleTime = refreshDelay;
}

void EntityManager::SetMaxCountOfVisibleRoles(int level) {
    const EnvVar& env = game::Env();
    const int limits[] = {1, env.VisibleRoleNum_Low, env.VisibleRoleNum_Middle, env.VisibleRoleNum_High};
    // Level 0 allows one role, and levels 1 to 3 take their number from the settings. Any other
    // level keeps the present limit but still passes through the setter, which asks for a refresh.
    const bool isKnown = level >= 0 && level < static_cast<int>(std::size(limits));
    SetMaxCountOfVisibleRolesValue(isKnown ? limits[level] : max_Count_of_Visible_Roles);
}

void EntityManager::SetMaxCountOfVisibleRolesValue(int value) {
    max_Count_of_Visible_Roles = value;
    if (!game::IsPlaying()) return;
    needUpdateRoles = true;
    // With no wait left, the next UpdateVisibleRoles refreshes at once instead of after
    // refreshDelay.
    updateRolesVisibleTime = 0;
}

void EntityManager::HandleAddTeamMember(uint32_t roleId) {
    if (mainRole && mainRole->UID == roleId) return;
    // Kept as an id, because the member's role need not be present now; CheckVisibleRoles looks it
    // up at each refresh.
    roles_team.push_back(roleId);
    SetNeedUpdateRoles();
}

void EntityManager::HandleRemoveTeamMember(uint32_t roleId) {
    const auto found = std::find(roles_team.begin(), roles_team.end(), roleId);
    if (found != roles_team.end()) roles_team.erase(found);
    SetNeedUpdateRoles();
}

void EntityManager::HandleClearTeamMember() {
    roles_team.clear();
    SetNeedUpdateRoles();
}

void EntityManager::HandleMainRoleAttacked(uint32_t casterId) {
    auto* role = dynamic_cast<Role*>(FindActor(casterId));
    if (!role || role == mainRole || dynamic_cast<DummyRole*>(role)) return;
    const auto found = std::find(roles_attack.begin(), roles_attack.end(), role);
    if (found == roles_attack.end()) {
        roles_attack.insert(roles_attack.begin(), role);
    } else if (found == roles_attack.begin()) {
        return;
    } else {
        // The newest attacker trades places with the first and the others stay put: when C
        // strikes, A B C becomes C B A.
        std::iter_swap(found, roles_attack.begin());
    }
    SetNeedUpdateRoles();
}

void EntityManager::UpdateVisibleRoles() {
    if (!needUpdateRoles) return;
    updateRolesVisibleTime -= engine::Time::Delta();
    if (updateRolesVisibleTime > 0) return;
    needUpdateRoles = false;
    RefreshVisibleRoles();
}

void EntityManager::RefreshVisibleRoles() {
    CheckVisibleRoles();
    const std::vector<Role*> chosen = visibleRoles;
    const std::vector<Role*> all = roles_other;  // showing one may call the scripts
    for (Role* role : all) {
        // An earlier step of this loop may have taken the role out of roles_other, so the copied
        // pointer is only compared until it is found there again.
        if (std::find(roles_other.begin(), roles_other.end(), role) == roles_other.end()) continue;
        role->SetVisibleAfterOptimized(std::find(chosen.begin(), chosen.end(), role) != chosen.end());
    }
}

// True means the role has a place, newly given or already held, so a role named by several lists
// uses up only one. False means the list is full, and the caller stops.
bool EntityManager::SetRoleVisible(Role* role) {
    if (std::find(visibleRoles.begin(), visibleRoles.end(), role) != visibleRoles.end()) return true;
    if (static_cast<int>(visibleRoles.size()) >= max_Count_of_Visible_Roles) return false;
    visibleRoles.push_back(role);
    return true;
}

// The locked target, then those who attacked the player, the team, and the others as they came.
void EntityManager::CheckVisibleRoles() {
    visibleRoles.clear();
    Entity* locked = SkillMonitor::Instance()->LockedTarget();
    // When RoleOf yields a role for the target, that role gets the first place; otherwise the
    // target itself does if it is a Role.
    Role* owner = RoleOf(locked);
    Role* lockedRole = owner ? owner : dynamic_cast<Role*>(locked);
    if (lockedRole && lockedRole != mainRole && !SetRoleVisible(lockedRole)) return;
    for (Role* role : roles_attack) {
        if (!SetRoleVisible(role)) return;
    }
    // With a limit of one, a place left free by the target and the attackers stays empty rather
    // than going to a team mate or passer-by.
    if (max_Count_of_Visible_Roles == 1) return;
    for (const uint32_t uid : roles_team) {
        auto* role = dynamic_cast<Role*>(FindActor(uid));
        if (role && !SetRoleVisible(role)) return;
    }
    // With a limit of 5, a locked role, two other attackers and one more team member leave a
    // single place here.
    for (Role* role : roles_other) {
        if (!SetRoleVisible(role)) return;
    }
}

void EntityManager::RefreshRolesEffect(bool hide) {
    // Walks a copy, so a change to roles_other during the switching cannot upset the loop.
    for (Role* role : std::vector<Role*>(roles_other)) SwitchEffectsWithCompanions(*role, hide);
}

void EntityManager::RefreshMainRoleEffect(bool hide) {
    if (mainRole) SwitchEffectsWithCompanions(*mainRole, hide);
}

void EntityManager::UpdateProxiesVisible() {
    if (!game::IsPlaying()) return;
    ForEachCharacter([](Actor& actor) {
        if (actor.Proxy()) actor.Proxy()->UpdateVisible(false);
    });
    for (const auto& [uid, doodad] : doodads) {
        if (doodad->Proxy()) doodad->Proxy()->UpdateVisible(false);
    }
    game::CallFight("UpdateCanOperationDoodads");
}

void EntityManager::UpdateQuestProxiesVisible() {
    ForEachCharacter([](Actor& actor) {
        // Actors that quests do not affect yield null here and skip the cast; pets and roles fail
        // the cast itself.
        const auto* npc = actor.IsVisibleAffectByQuest() ? dynamic_cast<Npc*>(&actor) : nullptr;
        if (npc && npc->npcType == NPC_TYPE::NPC && npc->DetailData() && npc->Proxy()) {
            npc->Proxy()->UpdateVisible(false);
        }
    });
    for (const auto& [uid, doodad] : doodads) {
        if (doodad->IsVisibleAffectByQuest() && doodad->Proxy()) doodad->Proxy()->UpdateVisible(false);
    }
}
