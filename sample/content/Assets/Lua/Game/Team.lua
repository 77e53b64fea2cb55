-- Those with whom the player goes. The first one leads; the others can follow him by themselves.

local Ask = require "Game/Ask"
local Event = require "Game/Event"
local Game = require "Game/Game"
local Link = require "Network/Link"
local Session = require "Network/Session"

local Team = {
    members = {}, -- {uid, name, role, level, hp, maxHp, place}
    onChanged = Event(),
}

-- Other players say whether he is welcome.
function Team.Join(uid)
    Link.Send("JoinTeam", {uid = uid})
    Session.Notify "已发出组队申请"
end
function Team.Leave() Link.Send("LeaveTeam", {}) end
function Team.IsFollowing() return AIManagerX.Instance:IsFollowLeader() end
function Team.Follow(isOn)
    if isOn then AIManagerX.Instance:AddTarget_FollowLeader() else AIManagerX.Instance:StopAI() end
end
function Team.IsLeader(uid) return Team.members[1] ~= nil and Team.members[1].uid == uid end

function Team.Has(uid)
    for _, member in ipairs(Team.members) do
        if member.uid == uid then return true end
    end
    return false
end

-- The client keeps a list of its own, by which it follows.
local function Tell(old, members)
    local client, stays = TeamManager.Instance, {}
    for _, member in ipairs(members) do stays[member.uid] = true end
    if #members == 0 then return client:OnTeamLeave() end
    for _, member in ipairs(old) do
        if not stays[member.uid] then client:OnTeamRemoveMember(member.uid) end
    end
    for _, member in ipairs(members) do
        local place = member.place
        client:OnTeamAddMember(member.uid)
        client:OnTeamMemberRawDynamicInfo(member.uid, member.hp, member.maxHp, place and place.level or 0, place and place.x or 0,
            place and place.y or 0, place ~= nil, 0)
    end
    local leader = members[1]
    client:SyncLeaderId(leader.uid)
    local place = leader.place -- none: he has logged out
    client:SyncLeaderInfo(place and place.x or 0, place and place.y or 0, place and place.level or 0, place ~= nil, 0)
end

Game.onLogin:Add(function()
    Team.members = {}
    TeamManager.Instance:OnTeamLeave()
end)

Link.On("TeamAsked", function(message)
    Ask(message.name .. " 想和你一起冒险。", "欢迎", "婉拒", function(isWelcome)
        Link.Send("TeamAnswer", {uid = message.uid, isWelcome = isWelcome})
    end)
end)
Link.On("TeamAnswer", function(message)
    Session.Notify(message.isWelcome and "对方已经不再等你的答复了" or message.isFull and "对方的队伍已经满了" or "对方现在想独自走走")
end)

Link.On("Team", function(message)
    local old = Team.members
    Team.members = message.members
    Tell(old, message.members)
    -- Nobody is left to follow.
    local leader = message.members[1]
    if Team.IsFollowing() and (not leader or Session.IsSelf(leader.uid)) then Team.Follow(false) end
    Team.onChanged()
end)

return Team
