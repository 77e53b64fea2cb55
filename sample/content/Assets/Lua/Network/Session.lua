-- The player's time on the game server: he logs in, chooses a role, enters a level, walks, and hears what the others do.
-- Session.Begin starts it. Nothing does so by itself after a loss: whoever hears of it calls Session.Begin again.

local pb = require "pb"
local ids = require "Game/Messages"
local Network = require "Network/Network"
local World = require "Game/World"

pb.parse(TarnGame.LuaManager.Instance:ReadRawFile "game.proto", "game.proto")

-- Requests find their messages through these.
protobuf = pb
local names = {}
for name, id in pairs(ids) do names[id] = "Game." .. name end
function PB_FindMsgProtoType(id) return names[id] end

local Session = {
    self = nil, -- the player in his level
    others = {}, -- those he sees there, by uid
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

local function Send(name, message)
    local buffer = Velder.ByteBuffer.GetOrNew()
    buffer:WriteRawProto(ids[name], pb.encode("Game." .. name, message))
    TarnGame.NetworkManager.Instance:SendRawMessage(ids[name], buffer)
end

local function On(name, handler)
    Network.handlers[ids[name]] = function(buffer) handler(pb.decode("Game." .. name, buffer:ReadRawBuffer())) end
end

function Session.Cast(spell, target) Send("Cast", {spell = spell, target = target}) end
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

-- The address is a number or a name. What follows says `wish.name`, and so on, where the server asks.
function Session.Begin(address, port, name, role, level)
    local manager = TarnGame.NetworkManager.Instance
    wish = {name = name, role = role, level = level}
    EndAttempt()
    Session.isBusy, Session.others = true, {}
    manager:SendConnectServer(Session.LookUp(address), port)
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
    if GameStateManager.Instance.IsGamePlayState then GameStateManager.Instance:SwitchTo "Login" end
end

Network.handlers[Network.ConnectFailed] = function()
    EndAttempt()
    Tell "服务器没有回应"
end

-- A level can only be entered from the log-in window: whoever starts the client with a script is faster than that.
local function AwaitLogin()
    while not UIManager.Instance:IsOpen "LoginWindowV2" or GameStateManager.Instance.IsLoading do WaitFrames(1) end
end

On("Welcome", function(message)
    Tell(message.greeting)
    Send("ChooseRole", {role = wish.role})
    local current = attempt
    StartRoutine(function()
        AwaitLogin()
        if current == attempt then Send("EnterLevel", {level = wish.level}) end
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

On("Spawned", function(message) World.AddCreature(message.creature) end)

On("Moved", function(message)
    local player = Session.others[message.uid]
    if player or message.uid == Session.self.uid then
        player = player or Session.self
        player.place = message.place
        Tell(player.name .. " 走到 " .. message.place.x .. ", " .. message.place.y)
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
On("Hits", World.Hit)
On("Died", function(message) World.Die(message.uid) end)
On("Revived", function(message) World.Revive(message.player) end)
On("Dropped", World.Drop)

On("PickedUp", function(message)
    World.Remove(message.drop)
    if message.uid == Session.self.uid then Tell "捡到了一张狼皮" end
end)

On("Refused", function(message) Tell("服务器拒绝: " .. message.reason) end)

return Session
