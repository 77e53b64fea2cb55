-- The player's time on the game server: he logs in, chooses a role, enters a level, walks, and hears what the others do.
-- Session.Begin starts it. Nothing does so by itself after a loss: whoever hears of it calls Session.Begin again.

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
    Tell = print, -- what happens, in words
    board = nil, -- the window that shows it too
    isBusy = false, -- on the way into a level
    OnEntered = function() end, -- the player is in his level
}

local wish -- what the player asked Begin for
local attempt = 0

local function Tell(text)
    Session.Tell(text)
    if Session.board then Session.board:Tell(text) end
end

local function EndAttempt()
    attempt = attempt + 1
    Session.isBusy, Session.self = false, nil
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
-- he chooses it in a window of its own, and is taught if he is new.
function Session.Begin(address, port, name, role, level)
    local manager = TarnGame.NetworkManager.Instance
    wish = {name = name, role = role, level = level}
    EndAttempt()
    Session.isBusy, Session.others = true, {}
    Guides.areSkipped = role ~= nil
    manager:SendConnectServer(Session.LookUp(address), port)
end

-- For scripts that play: leads straight into a level (0 is where the player was last). A routine calls it, and goes on when
-- he stands there; false when he is back at the log-in.
function Session.Play(level, name, role)
    local address, port = Velder.AppConst.loginServerUrl:match "^(.*):(%d+)$"
    Session.Begin(address, tonumber(port), name or "Player", role or 0, level)
    local states = GameStateManager.Instance
    while Session.isBusy or not states.IsLogin and (states.IsLoading or not states.IsGamePlaying) do WaitFrames(1) end
    return not states.IsLogin
end

function Session.End() TarnGame.NetworkManager.Instance:Disconnect() end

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

local function Appear(player)
    Session.others[player.uid] = player
    Tell(player.name .. " 来了")
end

Network.handlers[Network.Connected] = function() Send("Login", {name = wish.name}) end

Network.handlers[Network.Disconnected] = function()
    EndAttempt()
    Tell "连接断开了"
    if not GameStateManager.Instance.IsLogin then GameStateManager.Instance:SwitchTo "Login" end
end

Network.handlers[Network.ConnectFailed] = function()
    EndAttempt()
    Tell "服务器没有回应"
end

-- A level can only be entered from the log-in window: whoever starts the client with a script is faster than that.
local function AwaitLogin()
    while not UIManager.Instance:IsOpen "LoginWindowV2" or GameStateManager.Instance.IsLoading do WaitFrames(1) end
end

function Session.EnterAs(role, sex, level)
    Send("ChooseRole", {role = role, sex = sex})
    Send("EnterLevel", {level = level})
end

On("Welcome", function(message)
    Tell(message.greeting)
    Session.roles = message.roles
    local current = attempt
    StartRoutine(function()
        AwaitLogin()
        if current ~= attempt then return end
        if wish.role then
            Session.EnterAs(wish.role, 0, wish.level or 0)
        else
            GameStateManager.Instance:SwitchTo "SelectRole"
        end
    end)
end)

On("Entered", function(message)
    Session.self, Session.isBusy = message.self, false
    World.Enter(message)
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
    elseif Session.self and player.uid == Session.self.uid then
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
    if player or message.uid == Session.self.uid then
        player = player or Session.self
        player.place = message.place
        Session.Tell(player.name .. " 走到 " .. message.place.x .. ", " .. message.place.y)
    end
    World.Stop(message.uid, message.place, message.uid == Session.self.uid)
end)

On("Walks", World.Walk)

On("Left", function(message)
    local player = Session.others[message.uid]
    if player then Tell(player.name .. " 离开了") end
    Session.others[message.uid] = nil
    World.Remove(message.uid)
end)

On("Casts", World.Cast)
On("Hits", function(message) World.Hit(message) end)
On("Died", function(message) World.Die(message.uid) end)
On("Revived", function(message) World.Revive(message.player) end)
On("Dropped", function(message) World.Drop(message) end)

On("PickedUp", function(message)
    World.Remove(message.drop)
    if message.uid ~= Session.self.uid then return end
    Tell("捡到了 " .. require "Game/Hero".RowOf(message.item).ItemName .. " × " .. message.count)
end)

On("Refused", function(message) Tell("服务器拒绝: " .. message.reason) end)

return Session
