-- What happens to somebody whose thumbs never rest, and how he finds out whether he can go on.

local Bags, Clients, Heroes = require "bags", require "clients", require "heroes"
local Link, Session, Talk, World = require "Network/Link", require "Network/Session", require "Game/Talk", require "Game/World"
local Movies = require "Game/Movies"
local states, cameras = GameStateManager.Instance, CameraManager.Instance
local movies = Vosk.Manager.CutSceneManager.Instance
local full = {"Bag", "Quest", "Puzzle", "Shop", "Role", "Pet", "Mount", "Settings", "Map", "Chat"}

local function Any(list) return list[math.random(#list)] end

-- They can't be slain. Each comes to where he stands, since a step aside it may be safe.
local wolves = {}
local function AddWolf()
    local place = server.world.PlaceOf(server.hero)
    local wolf = server.Settle(3001, place.level, place.x, place.y, 0)
    wolf.maxHp, wolf.hp = 99999, 99999
    server.world.Show(wolf)
    wolves[#wolves + 1] = wolf
    return wolf
end
local function RemoveWolves()
    for _, wolf in ipairs(wolves) do
        server.world.beings[wolf.uid] = nil
        server.world.Tell(wolf.place.level, "Left", {uid = wolf.uid})
    end
    wolves = {}
end

local happenings = {
    {"another level", function() Link.Send("EnterLevel", {level = math.random(1001, 1002)}) end},
    {"a lost connection", function() TarnGame.NetworkManager.Instance:Disconnect() end},
    {"a wolf that kills", function(hero)
        AddWolf().enemy = hero
        hero.hp, hero.defence = math.min(hero.hp, 1), 0
    end},
    {"a movie", function() movies:PlayMovie(Any {"Opening", "KingFalls"}) end},
    {"a mount", function(hero) Heroes.Ride(hero, hero.mount == 0 and 300002 or 0) end},
    {"somebody who speaks", function()
        for uid, who in pairs(World.known) do
            if who.npc and who.npc < 3000 then return Talk.Begin(uid) end
        end
    end},
    {"a crowd that speaks", function(hero)
        for i = 1, 30 do
            local text = ("[0#smile] <b> [1#item;x;red;1100001]"):rep(i % 4) .. i
            Clients.Send(hero.client, "Said", {channel = i % 4 + 1, text = text, uid = hero.uid, name = "甲", role = 1, level = 3})
        end
    end},
    {"a new level", function(hero) Heroes.Learn(hero, 5000) end},
    {"gifts", function(hero)
        for _, id in ipairs {1100001, 1100021, 103} do Bags.Give(hero, id, 1) end
        Bags.Send(hero)
    end},
    {"a question", function() require "Game/Ask"("?", "+", "-", function() end) end},
    {"a lesson", function()
        require "Game/Guides".areSkipped = false
        GuideManager.Instance:StartGuide(math.random(0, 5))
    end},
    {"a window", function() windows:Show(Any(full) .. "Window") end},
    {"another view", function() cameras:ChangeViewStrategy(false) end},
}

-- Its name. Nothing happens to whoever isn't there.
function Happen()
    local name, deed = unpack(Any(happenings))
    local hero = server.hero
    if hero and hero.place and hero.client and Session.self and states.IsGamePlaying then deed(hero) end
    return name
end

-- His fingers

-- What of it he can see.
local function Shown(path)
    local name = path:match "^[^/]+"
    local window = windows:IsOpen(name) and SceneObject.FindByName(name)
    local part = window and window.transform.localPosition.z > -1000 and Part(path)
    return part and part.active and part
end

local function TryTap(path)
    local part = Shown(path)
    if part then Tap(part) end
    return part
end

local function PinchTogether()
    Input.BeginTouch(440, 360, 1)
    Input.BeginTouch(840, 360, 2)
    for x = 800, 700, -50 do
        WaitFrames(2)
        Input.MoveTouch(x, 360, 2)
    end
    Input.EndTouch(700, 360, 2)
    Input.EndTouch(440, 360, 1)
    Wait(2)
end

local function Steer(x, y)
    Input.BeginTouch(177, 177)
    WaitFrames(2)
    Input.MoveTouch(177 + x, 177 + y)
    Wait(0.8)
    Input.EndTouch(177, 177)
    WaitFrames(3)
end

local ways = {"AskWindow/panel/no", "DialogueWindow/answer2", "DialogueWindow/answer1", "DialogueWindow/next"}
for _, name in ipairs(full) do ways[#ways + 1] = name .. "Window/panel/close" end

-- Whatever lies before him he answers or closes. Says what it was.
local function Tidy()
    if windows:IsOpen "LoginWindowV2" and not Session.isBusy then Session.Play(0, "Player", 1) end -- he has left
    if states.IsLoading or not states.IsGamePlaying or not Session.self then return "the way into the level" end
    if movies.CurrentMovieName ~= "" then
        if Movies.window then Drag(Movies.window.skip.transform.position, 0, 0) end -- in pixels, since no camera sees it
        return "a movie"
    end
    if server.hero.hp <= 0 then return "death" end
    if cameras.CurrentViewStrategy ~= 0 then
        PinchTogether()
        return "a near view"
    end
    local mask = Shown "GuideWindow/mask"
    if TryTap "GuideWindow/panel/skip" or mask and mask:GetComponent(Image).raycastTarget then return "a lesson" end
    local found -- one may lie over another, so he tries them all
    if windows:IsOpen "ItemTipWindow" then
        found = "a tip"
        Input.BeginTouch(20, 700)
        WaitFrames(2)
        Input.EndTouch(20, 700)
    end
    for _, way in ipairs(ways) do found = TryTap(way) and way or found end
    return found
end

local function Place() return EntityManager.Instance:FindActorTransform(Session.self.uid).position end

local function CanSteer()
    for _, way in ipairs {{0, -60}, {60, 0}, {0, 60}, {-60, 0}} do
        local from = Place()
        Steer(unpack(way))
        if not Session.self or (Place() - from):Length() > 1 then return true end
    end
end

local casts, cast = 0, Session.Cast
function Session.Cast(...)
    casts = casts + 1
    cast(...)
end

local function IsSafe() return server.world.IsSafe(server.hero) end -- nobody fights there

local function CanFight()
    if IsSafe() then return true end
    local before = casts
    AddWolf()
    Wait(1)
    for _ = 1, 20 do -- he may run up to another one first
        if casts == before then TryTap "MainWindowX/skills/attack" end
    end
    RemoveWolves()
    return casts > before or IsSafe() -- a quest may have led him on
end

local function CanOpen()
    TryTap "MainWindowX/radar/map"
    Wait(0.6)
    return windows:IsOpen "MapWindow"
end

local function CanClose()
    TryTap "MapWindow/panel/close"
    return not windows:IsOpen "MapWindow" and windows:IsOpen "MainWindowX"
end

-- `isFree` is set in the end; `trouble` says what holds him, or what he can't do.
function GoOn()
    isFree, trouble = false, nil
    StartRoutine(function()
        server.hero.defence = 9999
        local calm = 0
        while calm < 9 do -- a lesson may begin a moment later
            trouble = Tidy()
            calm = trouble and 0 or calm + 1
            Wait(0.3)
        end
        RemoveWolves() -- nobody kills him or draws him away while he tries
        if server.hero.hp > 0 then server.hero.hp = server.hero.maxHp end
        trouble = not CanSteer() and "steer" or not CanFight() and "fight" or not CanOpen() and "open the map" or not CanClose() and "close it" or nil
        if trouble and Tidy() then trouble = nil end -- somebody has come between
        isFree = true
    end)
end
