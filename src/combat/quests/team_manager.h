/*
 * Holds two independent stores of role data. TeamManager has a map with one entry per member,
 * whose guild and state are filled in after he is added, and beside it loose leader fields that
 * arrive through separate calls for id, place and target. The leader is known by his id alone, and
 * nothing here ties that id to an entry of the map. RoleInfoManager is a plain list that grows
 * with AddRole, in call order, until ClearList empties it.
 */
#pragma once
// The player's team as the scripts report it: who is in it, and where its leader is and whom he fights.

#include <optional>
#include <unordered_map>

#include "core/singleton.h"
#include "engine/base/maths.h"
#include "engine/scene/scene_object.h"

struct TeamMemberDynamicInfo {
    uint32_t role_id = 0;
    int role_hp = 0, role_max_hp = 0;
    int scene_template_id = 0;
    int x = 0, y = 0;  // the server's units
    bool is_online = false;
    int scene_id = 0;
};

struct TeamMemberInfo {
    uint32_t role_id = 0;
    int guild_id = 0;  // 0: none
    // Empty until the first state report for this member, so readers have to test it.
    std::optional<TeamMemberDynamicInfo> dynamicInfo;
};

class TeamManager : public VoskSingleton<TeamManager> {
    TARN_TYPE(TeamManager, VoskSingleton, "TeamManager")
  public:
    // --- The leader
    void SyncLeaderId(uint32_t roleId) { leaderId = roleId; }
    void SyncLeaderInfo(int x, int y, int sceneTemplateId, bool isOnline, int sceneId);
    uint32_t GetLeaderId() const { return leaderId; }
    int GetLeaderSceneId() const { return leaderSceneId; }
    int GetLeaderSceneSubId() const { return leaderSceneSubId; }
    bool GetIsLeaderOnline() const { return isLeaderOnline; }
    engine::Vec3 GetLeaderPos() const;  // where he is seen, else where he was reported; zero: not known
    bool IsTeamLeaderAvailable() const { return leaderId != 0 && isLeaderOnline; }
    void ClearLeaderInfo();
    void SyncLeaderTarget(uint32_t uid, uint32_t targetId);
    uint32_t LeaderLastTarget() const { return leaderLastTargetId; }
    float LeaderLastAttackTime() const { return leaderLastAttackTime; }

    // --- The members
    bool IsTeammember(uint32_t uid) const { return teamMemberInfoDic.contains(uid); }
    void OnTeamAddMember(uint32_t roleId);
    void OnTeamRemoveMember(uint32_t roleId);
    void OnTeamLeave();
    void OnTeamMemberRawDynamicInfo(uint32_t role_id, int role_hp, int role_max_hp, int scene_template_id,
                                    int x, int y, bool is_online, int scene_id);
    void OnTeamMemberDynamicInfo(const TeamMemberDynamicInfo& info);
    // A live view, not a copy: adding or removing members while iterating over it can invalidate
    // the iterator.
    const std::unordered_map<uint32_t, TeamMemberInfo>& GetTeamMemberInfoDic() const {
        return teamMemberInfoDic;
    }
    bool CheckSameGuild(uint32_t uidA, uint32_t uidB) const;
    void SyncTeamMemberGuild(uint32_t role_id, int guild_id);

  private:
    // Null for a stranger. The pointer leads into the map and holds until that member is erased or
    // the map is cleared.
    TeamMemberInfo* Find(uint32_t uid);

    std::unordered_map<uint32_t, TeamMemberInfo> teamMemberInfoDic;
    uint32_t leaderId = 0;
    engine::Vec3 leaderPos{0};
    int leaderSceneId = 0;
    int leaderSceneSubId = 0;
    bool isLeaderOnline = false;
    uint32_t leaderLastTargetId = 0;
    // Stamped with each accepted target report, even if the target is the same as before.
    float leaderLastAttackTime = 0;
};

// Roles that the scripts have put on a list.
struct RoleInfo {
    uint32_t roleId = 0;
    std::string roleName;
    int roleClass = 0, roleFace = 0, roleHair = 0, roleLevel = 0, wingLevel = 0;
};

class RoleInfoManager : public VoskSingleton<RoleInfoManager> {
    TARN_TYPE(RoleInfoManager, VoskSingleton, "RoleInfoManager")
  public:
    std::vector<RoleInfo> roleList;
    // Does not look for duplicates: adding the same role_id twice gives two entries.
    void AddRole(uint32_t role_id, std::string role_name, int role_class, int role_face, int role_hair,
                 int role_level, int wing_level) {
        roleList.push_back(
            {role_id, std::move(role_name), role_class, role_face, role_hair, role_level, wing_level});
    }
    void ClearList() { roleList.clear(); }

    void Created() override { Owner()->SurviveSceneChanges(); }  // made on its first use, maybe in a level
};
