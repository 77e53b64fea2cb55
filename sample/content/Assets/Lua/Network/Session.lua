-- The player's time on the game server: he logs in, chooses a role, enters a level, walks, and hears what the others do.
-- Session.Begin starts it. Whoever loses the connection while he plays stays where he is, and for a minute it is made again;
-- then he is back at the log-in, which tells him why.

local Guides = require "Game/Guides"
local Link = require "Network/Link"
local Network = require "Network/Network"
local World = require "Game/World"
local ids = require "Game/Messages"

local Send, On = Link.Send, Link.On

local Session = {
    self = nil, -- the player in his level
    others = {}, -- those he sees there, by uid
    roles = {}, -- the classes he may play, and how far he is with each
    newRole = 1, -- the class that he makes a role of
    Tell = print, -- what happens, in words
    window = nil, -- the main one, while it is open
    isBusy = false, -- on the way into a level
    OnEntered = function() end, -- the player is in his level
    Notify = function(text) end, -- shows him something that he must see
    farewell = nil, -- why he is back at the log-in
}

local wish = {} -- what the player asked Begin for, and what became of it
local keys = {} -- by his name: proves that his latest connection was his, which the server may not have missed yet
local attempt = 0
local patience, pause = 60, 2 -- for so many seconds a lost connection is made again, with pauses
local beat, mostUnanswered = 5, 3 -- seconds between two questions whether the server is there, and how many may stay open
local unanswered = 0

function Session.IsSelf(uid) return Session.self ~= nil and Session.self.uid == uid end

local function Tell(text)
    Session.Tell(text)
    if Session.window then Session.window.latest:Tell(text) end
end

local function EndAttempt()
    attempt = attempt + 1
    Session.isBusy, Session.self, Link.isInLevel = false, nil, false
end

function Session.Cast(spell, target) Send("Cast", {spell = spell, target = target}) end
function Session.Touch(uid) Send("Touch", {uid = uid}) end
function Session.PickUp(drops) Send("PickUp", {drops = drops}) end

-- Looking up a server's name may hold a frame, so it is done once, and before a player waits for it.
local addresses = {}
function Session.LookUp(name)
    if not addresses[name] then
        local address = TarnGame.NetworkManager.Instance:ResolveDNS(name)
        addresses[name] = address ~= "" and address or nil
    end
    return addresses[name] or ""
end

-- The address is a number or a name. With a role the player goes on into the level (0 is where he was last); without one
-- he chooses it in a window of its own, and is shown and taught what a newcomer should know.
function Session.Begin(address, port, name, role, level)
    local manager = TarnGame.NetworkManager.Instance
    local key = wish.name == name and wish.key or nil -- the server may not have missed him yet
    wish = {name = name, role = role, level = level, address = address, port = port, key = key}
    EndAttempt()
    Session.isBusy = true
    Guides.Begin(role ~= nil)
    manager:SendConnectServer(Session.LookUp(address), port)
end

local function GiveUp()
    local reason = wish.refusal or "连接断开了"
    Session.farewell = not wish.isOver and reason -- whoever has left by himself knows why
    Session.isBusy, wish.hopeUntil = false, nil
    Tell(reason)
    if not GameStateManager.Instance.IsLogin then GameStateManager.Instance:SwitchTo "Login" end
end

-- The server's clock goes on however the game's own does.
local function WaitReal(seconds)
    local due = Time.real + seconds
    while Time.real < due do WaitFrames(1) end
end

-- Brings him back to where he was, as long as there is hope.
local function Resume()
    if Time.real > wish.hopeUntil then return GiveUp() end
    Session.isBusy = true
    Session.Notify "连接断开了，正在重新连接……"
    local current = attempt
    StartRoutine(function()
        WaitReal(pause)
        if current == attempt then TarnGame.NetworkManager.Instance:SendConnectServer(Session.LookUp(wish.address), wish.port) end
    end)
end

-- A connection may die without a word, as when a phone changes networks.
local function WatchServer()
    local current = attempt
    unanswered = 0
    while current == attempt and unanswered < mostUnanswered do
        unanswered = unanswered + 1
        Send("Ping", {})
        WaitReal(beat)
    end
    if current == attempt then TarnGame.NetworkManager.Instance:Disconnect() end
end
On("Pong", function() unanswered = 0 end)

-- For scripts that play: leads straight into a level (0 is where the player was last). A routine calls it, and goes on when
-- he stands there; false when he is back at the log-in.
function Session.Play(level, name, role)
    local address, port = Velder.AppConst.loginServerUrl:match "^(.*):(%d+)$"
    Session.Begin(address, tonumber(port), name or "Player", role or 0, level)
    local states = GameStateManager.Instance
    while Session.isBusy or not states.IsLogin and (states.IsLoading or not states.IsGamePlaying) do WaitFrames(1) end
    return not states.IsLogin
end

function Session.End()
    wish.isOver = true
    TarnGame.NetworkManager.Instance:Disconnect()
    if not wish.hopeUntil then return end
    EndAttempt() -- no connection, so nobody hears that it has ended
    GiveUp()
end

-- Where the player's character stands now, in server units.
function Session.StandAt(x, y, direction)
    if not Session.self then return end
    local place = Session.self.place
    place.x, place.y, place.direction = x, y, direction or place.direction
    Send("Move", {x = place.x, y = place.y, direction = place.direction})
end

-- It runs there.
function Session.RunTo(toX, toY, fromX, fromY)
    if not Session.self then return end
    Session.self.place.x, Session.self.place.y = fromX, fromY
    Send("Walk", {fromX = fromX, fromY = fromY, toX = toX, toY = toY})
end

-- Puts the character somewhere else, as if it had walked.
function Session.Walk(x, y)
    local place = Session.self.place
    Session.StandAt(place.x + x, place.y + y)
    World.Stop(Session.self.uid, place, true)
end

-- Who has asked, by his request. Every table that owns requests is kept for good, so there is just this one.
local asked = {}
local function OnAnswer(_, answer, request)
    local use = asked[request]
    asked[request] = nil
    use(answer.names)
end
local function OnTimeOver(_, request) asked[request] = nil end

-- Calls use(names), or nothing when the server doesn't answer in time.
function Session.FindOnline(use)
    local request = {}
    asked[request] = use
    LuaRequestFactory.Start(ids.WhoIsOnline, ids.Online, asked, OnAnswer, OnTimeOver, 5):Request(request)
end

-- He sees himself who comes and goes; only scripts are told.
local function Appear(player)
    Session.others[player.uid] = player
    Session.Tell(player.name .. " 来了")
end

Network.handlers[Network.Connected] = function()
    Send("Login", {name = wish.name, key = keys[wish.name]})
    StartRoutine(WatchServer)
end

Network.handlers[Network.Disconnected] = function()
    if Session.self and not (wish.isOver or wish.refusal) then wish.hopeUntil = Time.real + patience end
    EndAttempt()
    if wish.hopeUntil then Resume() else GiveUp() end
end

Network.handlers[Network.ConnectFailed] = function()
    EndAttempt()
    Tell "服务器没有回应"
    if wish.hopeUntil then Resume() end
end

-- A level can only be entered from the log-in window or from another level: whoever starts the client with a script is faster
-- than that.
local function AwaitLogin()
    local states = GameStateManager.Instance
    while states.IsLoading or not (UIManager.Instance:IsOpen "LoginWindowV2" or states.IsGamePlaying) do WaitFrames(1) end
end

-- Sex and look count for a new role; without them the server chooses.
function Session.EnterAs(role, sex, level, look)
    Send("ChooseRole", {role = role, sex = sex, look = look})
    Send("EnterLevel", {level = level})
end

-- Whoever has no role yet makes one at once, and has nowhere else to go.
function Session.HasPlayed()
    for _, role in ipairs(Session.roles) do
        if role.level > 0 then return true end
    end
    return false
end

function Session.LeaveCreation()
    if Session.HasPlayed() then GameStateManager.Instance:SwitchTo "SelectRole" else Session.End() end
end

On("Welcome", function(message)
    Tell(message.greeting)
    Session.roles, keys[wish.name] = message.roles, message.key
    local current = attempt
    if wish.hopeUntil then return Session.EnterAs(wish.playing, 0, 0) end
    StartRoutine(function()
        AwaitLogin()
        if current ~= attempt then return end
        if wish.role then
            Session.EnterAs(wish.role, 0, wish.level or 0)
        else
            GameStateManager.Instance:SwitchTo(Session.HasPlayed() and "SelectRole" or "CreateRole")
        end
    end)
end)

On("Entered", function(message)
    if not message.self then return Tell "服务器没有说你是谁" end
    local wasThere = Session.self ~= nil
    Session.self, Session.others, Session.isBusy = message.self, {}, false
    wish.playing, wish.hopeUntil = message.self.role, nil
    Link.isInLevel = false -- the steps that end now were made elsewhere
    World.Enter(message)
    Link.isInLevel = true
    -- Across the edge of a plane the server has him run on.
    local hero, place = InputManager.Instance.ControllingActor, message.self.place
    if wasThere and hero and not hero:IsActiveMoving() then Session.StandAt(place.x, place.y) end
    for _, player in ipairs(message.others) do Appear(player) end
    Session.OnEntered()
end)

On("Appeared", function(message)
    World.AddPlayer(message.player)
    Appear(message.player)
end)

On("Changed", function(message)
    local player = message.player
    if Session.others[player.uid] then
        Session.others[player.uid] = player
    elseif Session.IsSelf(player.uid) then
        Session.self = player
    end
    World.ChangePlayer(player)
end)

On("Spawned", function(message) World.AddCreature(message.creature) end)
On("Placed", function(message) World.AddThing(message.thing) end)
On("Health", World.Recover)
On("Touches", World.Touch)

On("Moved", function(message)
    local player = Session.others[message.uid]
    if player or Session.IsSelf(message.uid) then
        player = player or Session.self
        player.place = message.place
        Session.Tell(player.name .. " 走到 " .. message.place.x .. ", " .. message.place.y)
    end
    World.Stop(message.uid, message.place, Session.IsSelf(message.uid))
end)

On("Walks", World.Walk)

On("Left", function(message)
    local player = Session.others[message.uid]
    if player then Session.Tell(player.name .. " 离开了") end
    Session.others[message.uid] = nil
    World.Remove(message.uid)
end)

On("Casts", World.Cast)
On("Launched", World.Launch)
On("Hits", function(message) World.Hit(message) end)
On("Died", function(message) World.Die(message.uid, message.place) end)
On("Revived", function(message) World.Revive(message.player) end)
On("Dropped", function(message) World.Drop(message) end)

On("PickedUp", function(message)
    World.Remove(message.drop)
    local row = Session.IsSelf(message.uid) and require "Game/Hero".RowOf(message.item)
    if row then Tell("捡到了 " .. row.ItemName .. " × " .. message.count) end
end)

On("Refused", function(message)
    local text = "服务器拒绝：" .. message.reason
    if not wish.hopeUntil then wish.refusal = text end
    Tell(text)
end)

return Session
