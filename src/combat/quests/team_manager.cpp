/*
 * Keeps a map of team members by role id and, apart from it, a snapshot of the leader; both are
 * filled by calls from outside. Joining and leaving are passed on to the EntityManager. Reports
 * about a member's state or guild look him up with Find and are dropped when he is not in the map,
 * so a member has to be added before his details arrive.
 */
#include "combat/quests/team_manager.h"

#include "engine/base/time.h"
#include "entity/manager/entity_manager.h"
#include "entity/proxies/actor_proxy.h"
#include "world/level_manager.h"

TeamMemberInfo* TeamManager::Find(uint32_t uid) {
    const auto found = teamMemberInfoDic.find(uid);
    return found == teamMemberInfoDic.end() ? nullptr : &found->second;
}

// --- The leader

void TeamManager::SyncLeaderInfo(int x, int y, int sceneTemplateId, bool isOnline, int sceneId) {
    leaderPos = LevelManager::Instance()->InterpreterFrom(x, y, true);
    leaderSceneId = sceneTemplateId;
    isLeaderOnline = isOnline;
    leaderSceneSubId = sceneId;
}

engine::Vec3 TeamManager::GetLeaderPos() const {
    // The body in the scene wins, since leaderPos is only as fresh as the last SyncLeaderInfo.
    const ActorProxy* leader = EntityManager::Instance()->FindActorProxy(leaderId);
    return leader ? leader->GetTransform()->Position() : leaderPos;
}

void TeamManager::ClearLeaderInfo() {
    leaderId = 0;
    leaderPos = engine::Vec3(0);
    leaderSceneId = 0;
    isLeaderOnline = false;
    leaderLastTargetId = 0;
}

void TeamManager::SyncLeaderTarget(uint32_t uid, uint32_t targetId) {
    // Reports about anyone but the current leader are dropped, so SyncLeaderId has to come first.
    if (uid != leaderId) return;
    leaderLastTargetId = targetId;
    leaderLastAttackTime = engine::Time::Now();
}

// --- The members

void TeamManager::OnTeamAddMember(uint32_t roleId) {
    // try_emplace leaves an existing entry alone, so a repeated add neither wipes the stored guild
    // and state nor notifies the EntityManager again.
    if (teamMemberInfoDic.try_emplace(roleId, TeamMemberInfo{roleId}).second) {
        EntityManager::Instance()->HandleAddTeamMember(roleId);
    }
}

void TeamManager::OnTeamRemoveMember(uint32_t roleId) {
    if (teamMemberInfoDic.erase(roleId)) EntityManager::Instance()->HandleRemoveTeamMember(roleId);
}

void TeamManager::OnTeamLeave() {
    teamMemberInfoDic.clear();
    EntityManager::Instance()->HandleClearTeamMember();
    ClearLeaderInfo();
}

void TeamManager::OnTeamMemberRawDynamicInfo(uint32_t role_id, int role_hp, int role_max_hp,
                                             int scene_template_id, int x, int y, bool is_online,
                                             int scene_id) {
    OnTeamMemberDynamicInfo({role_id, role_hp, role_max_hp, scene_template_id, x, y, is_online, scene_id});
}

void TeamManager::OnTeamMemberDynamicInfo(const TeamMemberDynamicInfo& info) {
    if (TeamMemberInfo* member = Find(info.role_id)) member->dynamicInfo = info;
}

bool TeamManager::CheckSameGuild(uint32_t uidA, uint32_t uidB) const {
    const auto a = teamMemberInfoDic.find(uidA), b = teamMemberInfoDic.find(uidB),
               none = teamMemberInfoDic.end();
    // Two members without a guild both carry 0 and must not pass as guild mates.
    return a != none && b != none && a->second.guild_id != 0 && a->second.guild_id == b->second.guild_id;
}

void TeamManager::SyncTeamMemberGuild(uint32_t role_id, int guild_id) {
    if (TeamMemberInfo* member = Find(role_id)) member->guild_id = guild_id;
}
