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

local waiting = {}
function Clients.Send(_, name, message) waiting[#waiting + 1] = {id = ids[name], bytes = pb.encode("Game." .. name, message)} end

local player = {}
local function Say(name, message) Clients.handlers[name](player, message) end
function Session.Cast(spell, target) Say("Cast", {spell = spell, target = target}) end
function Session.PickUp(drops) Say("PickUp", {drops = drops}) end
function Session.StandAt(x, y, direction) Say("Move", {x = x, y = y, direction = direction or 0}) end
function Session.RunTo(toX, toY, fromX, fromY) Say("Walk", {fromX = fromX, fromY = fromY, toX = toX, toY = toY}) end
Session.Tell = function() end

UpdateBeat:Add(function()
    Clock.DoWhatIsDue()
    local messages = waiting
    waiting = {}
    for _, message in ipairs(messages) do
        Network.handlers[message.id] {ReadRawBuffer = function() return message.bytes end}
    end
end)

local Server = {world = require "world", fights = require "fights", heroes = require "heroes"}

-- The player comes into a level.
function Server.Enter(role, level)
    Say("Login", {name = "Player"})
    Say("ChooseRole", {role = role, sex = 1})
    Say("EnterLevel", {level = level})
    Server.hero = player.hero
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
