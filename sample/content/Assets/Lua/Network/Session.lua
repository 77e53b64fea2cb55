-- The player's time on the game server: he logs in, chooses a role, enters a level, walks, and hears what the others do.
-- Session.Begin starts it and, after a loss, starts it again.

local pb = require "pb"
local ids = require "Game/Messages"
local Network = require "Network/Network"

pb.parse(TarnGame.LuaManager.Instance:ReadRawFile "game.proto", "game.proto")

local Session = {
    self = nil, -- the player in his level
    others = {}, -- those he sees there, by uid
    Tell = print, -- what happens, in words
}

local wish -- what the player asked Begin for

local function Send(name, message)
    local buffer = Velder.ByteBuffer.GetOrNew()
    buffer:WriteRawProto(ids[name], pb.encode("Game." .. name, message))
    TarnGame.NetworkManager.Instance:SendRawMessage(ids[name], buffer)
end

local function On(name, handler)
    Network.handlers[ids[name]] = function(buffer) handler(pb.decode("Game." .. name, buffer:ReadRawBuffer())) end
end

-- The address is a number or a name. What follows says `wish.name`, and so on, where the server asks.
function Session.Begin(address, port, name, role, level)
    local manager = TarnGame.NetworkManager.Instance
    wish = {name = name, role = role, level = level}
    Session.self, Session.others = nil, {}
    manager:SendConnectServer(manager:ResolveDNS(address), port)
end

function Session.End() TarnGame.NetworkManager.Instance:Disconnect() end

-- By so many server units.
function Session.Walk(x, y)
    local place = Session.self.place
    place.x, place.y = place.x + x, place.y + y
    Send("Move", {x = place.x, y = place.y, direction = place.direction})
end

local function Appear(player)
    Session.others[player.uid] = player
    Session.Tell(player.name .. " is here")
end

Network.handlers[Network.Connected] = function() Send("Login", {name = wish.name}) end

Network.handlers[Network.Disconnected] = function()
    Session.self = nil
    Session.Tell "The connection has ended"
end

Network.handlers[Network.ConnectFailed] = function() Session.Tell "The server doesn't answer" end

On("Welcome", function(message)
    Session.Tell(message.greeting)
    Send("ChooseRole", {role = wish.role})
    Send("EnterLevel", {level = wish.level})
end)

On("Entered", function(message)
    Session.self = message.self
    for _, player in ipairs(message.others) do Appear(player) end
end)

On("Appeared", function(message) Appear(message.player) end)

On("Moved", function(message)
    local player = Session.others[message.uid] or Session.self
    player.place = message.place
    Session.Tell(player.name .. " walks to " .. message.place.x .. ", " .. message.place.y)
end)

On("Left", function(message)
    Session.Tell(Session.others[message.uid].name .. " has left")
    Session.others[message.uid] = nil
end)

On("Refused", function(message) Session.Tell("The server refuses: " .. message.reason) end)

return Session
