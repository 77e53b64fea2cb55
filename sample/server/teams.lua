-- Up to four players who go together. Whoever is welcome to somebody becomes a member of his team; the first one leads. The
-- server's own players take anybody, unless they go with others, who are asked then.

local Clients = require "clients"
local Clock = require "clock"
local Heroes = require "heroes"
local World = require "world"

local mostMembers = 4

local Teams = {}

local function Send(team)
    local members = {}
    for i, hero in ipairs(team) do
        members[i] = {uid = hero.uid, name = hero.name, role = hero.role, level = hero.level, hp = hero.hp, maxHp = hero.maxHp,
            place = hero.place and World.PlaceOf(hero)}
    end
    for _, hero in ipairs(team) do
        if hero.client then Clients.Send(hero.client, "Team", {members = members}) end
    end
end

function Teams.AreTogether(a, b) return a.team ~= nil and a.team == b.team end

-- All who have a share in what he does: himself and his team, where he is.
function Teams.Near(hero)
    local near = {hero}
    for _, other in ipairs(hero.team or {}) do
        if other ~= hero and World.IsNear(other, hero, World.Metres(40)) then near[#near + 1] = other end
    end
    return near
end

local function Release(hero)
    hero.team = nil
    if hero.client then Clients.Send(hero.client, "Team", {}) end
end

local function HasPlayer(team)
    for _, member in ipairs(team) do
        if not member.isBot then return true end
    end
end

function Teams.Leave(hero)
    local team = hero.team
    if not team then return Release(hero) end
    for i, member in ipairs(team) do
        if member == hero then table.remove(team, i) break end
    end
    if #team == 1 or not HasPlayer(team) then
        for i = #team, 1, -1 do
            Release(team[i])
            team[i] = nil
        end
    end
    Release(hero)
    Send(team)
end

-- Whoever has lost his connection finds his team again, but nobody's place is kept for ever.
local absence = 120
Heroes.onGone:Add(function(hero)
    local absentSince = Clock.Now()
    hero.absentSince = absentSince
    Clock.After(absence, function()
        if not hero.client and hero.absentSince == absentSince then Teams.Leave(hero) end
    end)
end)

-- His client may still show one that has ended meanwhile, also with the last server.
Heroes.onEntered:Add(function(hero)
    if hero.team then Send(hero.team) else Release(hero) end
end)

local patience = 30 -- seconds that a question stands, and until the same one may be asked again

local function IsFull(team) return team ~= nil and #team >= mostMembers end

local function CanJoin(hero, other)
    return other and other.role and other.place and hero.place and other ~= hero and not Teams.AreTogether(hero, other)
end

local function Join(hero, other)
    if hero.team then Teams.Leave(hero) end
    hero.questions = nil
    other.team = other.team or {other}
    other.team[#other.team + 1], hero.team = hero, other.team
    Send(hero.team)
end

-- Who says whether somebody may go with him; nobody for a player of the server's own who isn't with others.
local function HostOf(other)
    if not other.isBot then return other end
    local host
    for _, member in ipairs(other.team or {}) do
        if not member.isBot and not (host and host.client) then host = member end
    end
    return host
end

local function Refuse(hero, other)
    if hero.client then Clients.Send(hero.client, "TeamAnswer", {uid = other.uid, isWelcome = false, isFull = IsFull(other.team)}) end
end

function Clients.handlers.JoinTeam(client, message)
    local hero, other = World.HeroOf(client), World.beings[message.uid]
    if not CanJoin(hero, other) then return end
    if IsFull(other.team) then return Refuse(hero, other) end
    other = HostOf(other) or other
    if other.isBot then return Join(hero, other) end
    local now, questions = Clock.Now(), hero.questions or {} -- by whom he has asked
    hero.questions = questions
    if not other.client then return end
    local question = questions[other]
    if question and now < question.ends then
        if not question.isOpen then Refuse(hero, other) end -- he has said so just now
        return
    end
    questions[other] = {ends = now + patience, isOpen = true}
    Clients.Send(other.client, "TeamAsked", {uid = hero.uid, name = hero.name})
end

function Clients.handlers.TeamAnswer(client, message)
    local other, hero = World.HeroOf(client), World.beings[message.uid]
    local question = hero and hero.questions and hero.questions[other]
    local isOpen = question and question.isOpen and Clock.Now() <= question.ends
    if isOpen then question.isOpen = false end
    if message.isWelcome then
        if isOpen and CanJoin(hero, other) then
            if IsFull(other.team) then return Refuse(hero, other) end -- others were faster
            return Join(hero, other)
        end
        Clients.Send(client, "TeamAnswer", {uid = message.uid, isWelcome = true})
    elseif isOpen then
        Refuse(hero, other)
    end
end

function Clients.handlers.LeaveTeam(client)
    Clients.Check(client.hero, "not in a level")
    Teams.Leave(client.hero)
end

Clock.Every(1, function()
    local isSent = {}
    for _, client in pairs(Clients.all) do
        local team = client.hero and client.hero.team
        if team and not isSent[team] then
            isSent[team] = true
            Send(team)
        end
    end
end)

return Teams
