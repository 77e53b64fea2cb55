-- The sample game's server inside of the client, by the game's own clock: an hour takes minutes, and each run goes alike.
-- `sampleFolder` names where its files are.

local files = sampleFolder .. "server/"
contentFolder, port = sampleFolder .. "content/", 0
table.insert(package.loaders, 2, function(name)
    local file = io.open(files .. name .. ".lua")
    if not file then return end
    local text = file:read "*a"
    file:close()
    return assert(loadstring(text, "@" .. name))
end)

local pb, ids = require "pb", require "Game/Messages"
local Network, Session = require "Network/Network", require "Network/Session"
local parse = pb.parse
function pb.parse() end -- the client knows them already
local Clients, Clock = require "clients", require "clock"
pb.parse = parse
function Clock.Now() return Time.now end
function Clients.Serve() end
require "game"
Session.Tell = function() end

local Server = {world = require "world", fights = require "fights", heroes = require "heroes", hero = nil} -- the player's own
Server.heroes.onEntered:Add(function(hero) Server.hero = hero end)

-- What the client hears in the next frame.
local waiting = {}
local function Tell(id, bytes) waiting[#waiting + 1] = {id = id, ReadRawBuffer = function() return bytes end} end

-- Another player, who only sees the hero. What he hears of him the client is told of the hero's double.
local watcher = {client = {}, uid = 0x0fffffff, hp = 0}
local heldBack -- while his line stands still
function Server.HoldBack() heldBack = {} end
function Server.LetGo()
    for _, told in ipairs(heldBack) do Tell(told.id, told.bytes) end
    heldBack = nil
end
function Server.ShowDouble()
    watcher.place = Server.hero.place
    Server.world.beings[watcher.uid] = watcher
    Server.world.Show(Server.hero)
    return watcher.uid
end

function Clients.Send(to, name, message)
    local kind = "Game." .. name
    local bytes = pb.encode(kind, message)
    if to == watcher.client then
        local copy = pb.decode(kind, bytes)
        local who = copy.player or copy
        if who.uid ~= Server.hero.uid then return end
        who.uid = watcher.uid
        if who.target == Server.hero.uid then who.target = watcher.uid end
        bytes = pb.encode(kind, copy)
        if heldBack then
            heldBack[#heldBack + 1] = {id = ids[name], bytes = bytes}
            return
        end
    end
    Tell(ids[name], bytes)
end

UpdateBeat:Add(function()
    Clock.DoWhatIsDue()
    local messages = waiting
    waiting = {}
    for _, message in ipairs(messages) do Network.OnSocket(message.id, message) end
end)

-- In place of the connection.
local names, client = {}, nil
for name, id in pairs(ids) do names[id] = name end
local Wire = {}
TarnGame.NetworkManager = {Instance = Wire}
function Wire:ResolveDNS(name) return name end
function Wire:SendConnectServer()
    client = {}
    Clients.all[client] = client
    Tell(Network.Connected)
end
function Wire:Disconnect()
    if not client then return end
    Clients.all[client] = nil
    Clients.OnGone(client)
    client = nil
    Tell(Network.Disconnected)
end
function Wire:SendRawMessage(id, buffer)
    if not client then return end
    local payload = buffer:ToBytes():sub(5, buffer:dataSize())
    local isSound, fault = pcall(Clients.handlers[names[id]], client, pb.decode("Game." .. names[id], payload))
    if isSound then return end
    if type(fault) ~= "table" then error(fault, 0) end
    Clients.Send(client, "Refused", fault) -- who makes a mistake has to leave
    self:Disconnect()
end

-- Somebody wild who lives there, within `room` server units.
local lastWild = 0x1000f000
function Server.Settle(npc, level, x, y, room)
    lastWild = lastWild + 1
    local being = {uid = lastWild, npc = npc, home = {level = level, x = x, y = y, room = room},
        maxHp = Server.world.npcs[npc].catMaxHp, isWild = true}
    Server.world.beings[being.uid] = being
    Server.world.Settle(being)
    return being
end

return Server
