-- Who is marked on the small map of the main window, and where the player's quest leads.

local Places = require "Game/Places"
local Quests = require "Game/Quests"
local Session = require "Network/Session"
local Team = require "Game/Team"
local World = require "Game/World"

local Radar = {}

local pause = 0.3 -- seconds between two looks at who is there
local farAway = Vector3(1e6, 0, 1e6)
local marked, shown, level, nextLook, goal = {}, nil, nil, 0, nil -- marked: by uid, as what

local function Marks() return RadarMapManager.Instance end

-- The dead have no mark, and neither have things, pets and whoever can't be seen.
local function KindOf(uid, who)
    local body = EntityManager.Instance:FindProxy(uid)
    if who.hp <= 0 or Session.IsSelf(uid) or not body or not body.Visible then return end
    if Session.others[uid] then return Team.Has(uid) and "team" or "player" end
    return who.npc and "npc"
end

local function Mark(uid, kind)
    if marked[uid] then Marks():HideRadarMapElement(uid) end
    marked[uid] = kind
    if kind == "team" then Marks():ShowRadarMapTeamMemberElement(uid) end
    if kind == "player" then Marks():CreateRadarMapElement(uid, "RadarMapPlayerElement") end
    if kind == "npc" then Marks():ShowRadarMapElement(uid, EntityManager.Instance:FindActor(uid)) end
end

local function Look()
    for uid in pairs(marked) do
        if not World.known[uid] then Mark(uid) end
    end
    for uid, who in pairs(World.known) do
        local kind = KindOf(uid, who)
        if kind ~= marked[uid] then Mark(uid, kind) end
    end
end

local function ShowGoal()
    if not goal then return end
    local place = Places.OfGoal()
    goal.pos = place and place.level == level and LevelManager.Instance:InterpreterFrom(place.x, place.y, false) or farAway
end
Quests.onChanged:Add(ShowGoal)

-- At a level's begin, so that its map is there when the loading picture goes.
function Radar.Enter(picture)
    shown, level, marked = picture, LevelManager.Instance.CurrentLevelId, {}
    Marks():ClearRadarMapElements()
    picture:ConfigForRadarMap(level)
    goal = RadarMapElement()
    Marks():CreateRadarMapStaticElement(goal, "RadarMapQuestElement")
    ShowGoal()
end

-- Once a frame, while the main window is seen.
function Radar.Update(picture)
    local states = GameStateManager.Instance
    if states.IsLoading or not states.IsGamePlaying or not Session.self then return end
    if picture ~= shown or level ~= LevelManager.Instance.CurrentLevelId then Radar.Enter(picture) end
    picture:UpdateActorCoord()
    if Time.now < nextLook then return end
    nextLook = Time.now + pause
    Look()
end

return Radar
