-- Who and what is where. Everybody is a being with a uid, a place, and `hp` out of `maxHp`: players, the server's own
-- players (bots), townspeople, animals and pets. Those with a client hear what happens in their level.

local Clients = require "clients"
local Clock = require "clock"
local Event = require "Game/Event"
local Tables = require "tables"

local mapSize = 5000     -- server units
local longestStep = 1000 -- between two moves
local unit = 4           -- centimetres
local stepsPerSecond = 16 -- speeds are in centimetres a step
local turn = 8192 -- a full one

local World = {
    beings = {}, -- by uid
    things = {}, -- by uid: what can be gathered or touched
    maps = Tables.Read "mapTable",
    npcs = Tables.Read "npcTable",
    onLeft = Event(), -- being
    onBound = Event(), -- being, level; he is on his way there
    onArrived = Event(), -- being; his client knows who is there
}

function World.Distance(a, b) return math.sqrt((a.x - b.x) ^ 2 + (a.y - b.y) ^ 2) end
function World.Around(center, distance) return math.floor(center + (math.random() * 2 - 1) * distance) end
function World.Metres(count) return count * 100 / unit end

function World.Tell(level, name, message, except)
    for _, being in pairs(World.beings) do
        if being.client and being ~= except and being.place and being.place.level == level then
            Clients.Send(being.client, name, message)
        end
    end
end

function World.TellHealth(being, healed)
    World.Tell(being.place.level, "Health", {uid = being.uid, hp = being.hp, maxHp = being.maxHp, healed = healed})
end

function World.TellOthers(being, name, message) World.Tell(being.place.level, name, message, being) end

-- For what a client may ask for only while his hero is in a level.
function World.HeroOf(client)
    local hero = client.hero
    Clients.Check(hero and hero.place, "not in a level")
    return hero
end

-- Walks

-- Where somebody is who may be on his way.
function World.PlaceOf(being)
    local way, place = being.way, being.place
    if not way then return place end
    local share = math.min((Clock.Now() - way.start) / way.seconds, 1)
    place.x = math.floor(way.fromX + (way.toX - way.fromX) * share)
    place.y = math.floor(way.fromY + (way.toY - way.fromY) * share)
    if share == 1 then being.way = nil end
    return place
end

function World.IsNear(a, b, distance)
    local from, to = World.PlaceOf(a), World.PlaceOf(b)
    return from and to and from.level == to.level and World.Distance(from, to) <= distance
end

local function Walk(being)
    local place, way = World.PlaceOf(being), being.way
    return way and {uid = being.uid, fromX = place.x, fromY = place.y, toX = way.toX, toY = way.toY, speed = way.speed}
end

function World.Radians(direction) return direction / turn * 2 * math.pi end

local function TurnTo(place, x, y) place.direction = math.floor(math.atan2(y - place.y, x - place.x) / (2 * math.pi) * turn) % turn end

-- From where he stands. Nothing when he is there.
local function SetOut(being, x, y, speed)
    local place = World.PlaceOf(being)
    local length = World.Distance(place, {x = x, y = y})
    if length < 1 then return end
    TurnTo(place, x, y)
    being.way = {fromX = place.x, fromY = place.y, toX = x, toY = y, speed = speed, start = Clock.Now(),
        seconds = length * unit / (speed * stepsPerSecond)}
    return being.way
end

function World.GoTo(being, x, y, speed)
    local way = SetOut(being, x, y, speed)
    if not way then return end
    being.latestWay = way
    World.Tell(being.place.level, "Walks", Walk(being))
    -- Where something is in his way, clients may have left him behind.
    Clock.After(way.seconds, function()
        if being.latestWay == way and being.place then World.Halt(being) end
    end)
end

function World.Halt(being)
    local place = World.PlaceOf(being)
    being.way = nil
    World.Tell(place.level, "Moved", {uid = being.uid, place = place})
end

-- He stops for somebody, turns to him, and stays for so many seconds.
function World.Attend(being, other, seconds)
    local place, to = World.PlaceOf(being), World.PlaceOf(other)
    TurnTo(place, to.x, to.y)
    being.busyUntil = Clock.Now() + seconds
    World.Halt(being)
end

-- Nobody knows how long a player reads. So whom he has spoken to stays until he has gone.
local hearing = World.Metres(6)
function World.Listen(being, hero)
    World.Attend(being, hero, 20)
    being.listeners = being.listeners or {}
    being.listeners[hero] = true
end

function World.IsListening(being)
    for hero in pairs(being.listeners or {}) do
        if World.IsNear(being, hero, hearing) then return true end
        being.listeners[hero] = nil
    end
end

-- What others see of somebody who has turned to another by himself.
function World.Face(being, other)
    local place, to = World.PlaceOf(being), World.PlaceOf(other)
    if being.way then return end
    TurnTo(place, to.x, to.y)
    World.TellOthers(being, "Moved", {uid = being.uid, place = place})
end

-- Who stands a little before a place when he has gone there; a turn takes him more to its side.
function World.GoNear(being, place, distance, speed, turn)
    local from = World.PlaceOf(being)
    local length = World.Distance(from, place)
    if length <= distance then return end
    local x, y = (from.x - place.x) * distance / length, (from.y - place.y) * distance / length
    local cos, sin = math.cos(turn or 0), math.sin(turn or 0)
    World.GoTo(being, math.floor(place.x + x * cos - y * sin), math.floor(place.y + x * sin + y * cos), speed)
end

-- What the clients are told of somebody

local function Player(being)
    local auras, seconds = {}, {}
    for aura, ends in pairs(being.auras) do
        auras[#auras + 1], seconds[#seconds + 1] = aura, math.ceil(ends - Clock.Now())
    end
    return {uid = being.uid, name = being.name, role = being.role, sex = being.sex, place = World.PlaceOf(being), hp = being.hp,
        maxHp = being.maxHp, speed = being.speed, level = being.level, equips = being.equips, mount = being.mount, look = being.look, auras = auras,
        auraSeconds = seconds}
end

local function Creature(being)
    return {uid = being.uid, npc = being.npc, pet = being.pet, host = being.host and being.host.uid, place = World.PlaceOf(being),
        hp = being.hp, maxHp = being.maxHp}
end

local function Thing(thing) return {uid = thing.uid, kind = thing.kind, place = thing.place} end

function World.Show(being)
    if being.role then
        World.TellOthers(being, "Appeared", {player = Player(being)})
    else
        World.TellOthers(being, "Spawned", {creature = Creature(being)})
    end
end

-- His looks, his level or his speed are others than before.
function World.ShowChange(being)
    if being.place then World.Tell(being.place.level, "Changed", {player = Player(being)}) end
end

function World.Revive(being)
    being.hp = being.maxHp
    World.Tell(being.place.level, "Revived", {player = Player(being)})
end

-- Safe areas, where nobody fights, as the levels' scenes have them

local safeAreas = {} -- by level
for level, map in pairs(World.maps) do
    if map.isGame == "true" then
        local scene, corner = Tables.ReadFile(map.path .. "export.scene.json"), "%[([%d.-]+), [%d.-]+, ([%d.-]+)%]"
        local west, south = scene:match('"cornerMin": ' .. corner)
        safeAreas[level] = {}
        for x0, z0, x1, z1 in scene:gmatch('%["SafeArea", ' .. corner .. ", " .. corner) do
            local area = {west = World.Metres(x0 - west), south = World.Metres(z0 - south), east = World.Metres(x1 - west), north = World.Metres(z1 - south)}
            table.insert(safeAreas[level], area)
        end
    end
end

function World.IsSafe(being)
    local place = World.PlaceOf(being)
    for _, area in ipairs(place and safeAreas[place.level] or {}) do
        if place.x >= area.west and place.x <= area.east and place.y >= area.south and place.y <= area.north then return true end
    end
    return false
end

-- Levels

function World.Leave(being)
    if not being.place then return end
    World.TellOthers(being, "Left", {uid = being.uid})
    being.place, being.way = nil, nil
    World.onLeft(being)
end

-- Whoever has a way goes on with it.
local function Arrive(being, place, way)
    World.onBound(being, place.level)
    being.place, being.way = place, way
    local entered, walks = {players = {}, creatures = {}, things = {}}, {}
    for _, other in pairs(World.beings) do
        if other ~= being and other.place and other.place.level == place.level and (other.role or other.hp > 0) then
            local list = other.role and entered.players or entered.creatures
            list[#list + 1], walks[#walks + 1] = (other.role and Player or Creature)(other), Walk(other)
        end
    end
    for _, thing in pairs(World.things) do
        if thing.place.level == place.level and not thing.isGone then entered.things[#entered.things + 1] = Thing(thing) end
    end
    if being.client then
        Clients.Send(being.client, "Entered", {self = Player(being), others = entered.players, creatures = entered.creatures,
            things = entered.things})
        for _, walk in ipairs(walks) do Clients.Send(being.client, "Walks", walk) end
    end
    World.Show(being)
    if being.way then World.TellOthers(being, "Walks", Walk(being)) end
    World.onArrived(being)
end

-- Where there is room for one more around a place to which many come, or they would stand in one body.
local room, spots, goldenAngle, width = 45, 200, 2.4, 14
function World.Apart(being, level, x, y)
    local function IsTaken(spot)
        for _, other in pairs(World.beings) do
            local place = other ~= being and World.PlaceOf(other)
            if place and place.level == level and World.Distance(place, spot) < width then return true end
        end
    end
    local function Spot(number)
        local distance, angle = room * math.sqrt(number / spots), number * goldenAngle
        return {x = math.floor(x + distance * math.cos(angle)), y = math.floor(y + distance * math.sin(angle))}
    end
    local number = 0
    while number < spots and IsTaken(Spot(number)) do number = number + 1 end
    local spot = Spot(number < spots and number or being.uid % spots)
    return spot.x, spot.y
end

function World.Enter(being, level, x, y)
    World.Leave(being)
    Arrive(being, {level = level, x = x, y = y, direction = 0})
    if being.follower then World.Enter(being.follower, level, x + 20, y + 20) end
end

-- Where one comes into the world.
function World.EnterBirthPlace(being, level)
    local map = World.maps[level]
    World.Enter(being, level, World.Apart(being, level, map.BirthX, map.BirthY))
end

-- Whoever walks through a gate comes out elsewhere.
local gates = Tables.Read "teleportTable"
function World.PassGates(being)
    local place = World.PlaceOf(being)
    for _, gate in pairs(gates) do
        if gate.SrcSceneID == place.level and
            World.Distance(place, {x = gate.SrcSceneX, y = gate.SrcSceneY}) <= gate.SrcRadius then
            return World.Enter(being, gate.DstSceneID, World.Apart(being, gate.DstSceneID, gate.DstSceneX, gate.DstSceneY))
        end
    end
end

-- Planes are levels that share their ground with another. One comes into them and out across their edge, or by asking; who
-- has asked to leave comes back when he crosses it again.

local planes = {}
for _, map in pairs(World.maps) do
    if map.sceneType == "estPlane" then planes[#planes + 1] = map end
end

-- Clients hold a runner back at the edge, and whoever has tapped on what lies beyond stops up to half a metre before it: he
-- is outside, and comes back by a step more.
local rim, threshold = 12, 20
local function IsInside(plane, place)
    local room = place.level == plane.Id and rim or threshold
    return World.Distance(place, {x = plane.PlaneOfCenterX, y = plane.PlaneOfCenterY}) < plane.PlaneOfDistance - room
end

-- On the same ground, so he runs on, and his animal beside him.
local function Cross(being, level)
    local crossing = {}
    for _, one in ipairs {being, being.follower} do
        crossing[#crossing + 1] = {who = one, place = World.PlaceOf(one), way = one.way}
    end
    World.Leave(being)
    for _, one in ipairs(crossing) do
        one.place.level = level
        Arrive(one.who, one.place, one.way)
    end
end

function World.PassPlanes(being)
    local place = World.PlaceOf(being)
    for _, plane in ipairs(planes) do
        local isInside = IsInside(plane, place)
        if place.level == plane.Id and not isInside then return Cross(being, plane.BelongTo) end
        if place.level == plane.BelongTo then
            if not isInside then
                if being.hasLeft == plane.Id then being.hasLeft = nil end
            elseif being.hasLeft ~= plane.Id then
                return Cross(being, plane.Id)
            end
        end
    end
end

function Clients.handlers.EnterPlane(client)
    local being = World.HeroOf(client)
    being.hasLeft = nil
    World.PassPlanes(being)
end

function Clients.handlers.LeavePlane(client)
    local being = World.HeroOf(client)
    local map = World.maps[being.place.level]
    if map.sceneType ~= "estPlane" then return end
    being.hasLeft = map.Id
    Cross(being, map.BelongTo)
end

-- The players' own moves

local function CanStand(being, x, y)
    local place = being.place
    local function IsOnMap(value) return value >= 0 and value <= mapSize end
    return being.hp > 0 and IsOnMap(x) and IsOnMap(y) and math.max(math.abs(x - place.x), math.abs(y - place.y)) <= longestStep
end

-- Whoever says that he is where he can't be hears where he is.
local function PutBack(being) Clients.Send(being.client, "Moved", {uid = being.uid, place = World.PlaceOf(being)}) end

local function PassBorders(being)
    World.PassGates(being)
    World.PassPlanes(being)
end

function Clients.handlers.Move(client, message)
    local being = World.HeroOf(client)
    if not CanStand(being, message.x, message.y) then return PutBack(being) end
    local place = being.place
    being.way = nil
    place.x, place.y, place.direction = message.x, message.y, message.direction % turn
    World.TellOthers(being, "Moved", {uid = being.uid, place = place})
    PassBorders(being)
end

function Clients.handlers.Walk(client, message)
    local being, place = World.HeroOf(client), client.hero.place
    if not CanStand(being, message.fromX, message.fromY) or not CanStand(being, message.toX, message.toY) then return PutBack(being) end
    being.way = nil
    place.x, place.y = message.fromX, message.fromY
    if SetOut(being, message.toX, message.toY, being.speed) then World.TellOthers(being, "Walks", Walk(being)) end
    PassBorders(being)
end

-- Between two words of whoever runs.
Clock.Every(0.1, function()
    for _, being in pairs(World.beings) do
        if being.client and being.way then PassBorders(being) end
    end
end)

-- Things that are used up come back after a while.
function World.UseUp(thing, seconds)
    thing.isGone = true
    World.Tell(thing.place.level, "Left", {uid = thing.uid})
    Clock.After(seconds, function()
        thing.isGone = false
        World.Tell(thing.place.level, "Placed", {thing = Thing(thing)})
    end)
end

-- Everybody who lives somewhere. The rows of spawnTable say who, and how far he strolls. Whoever always stands in one place
-- looks south, where players see his face.

local south = turn * 3 / 4

function World.Settle(being)
    local home = being.home
    being.hp, being.way, being.enemy = being.maxHp, nil, nil
    being.place = {level = home.level, x = World.Around(home.x, home.room), y = World.Around(home.y, home.room),
        direction = home.room > 0 and math.random(0, turn - 1) or south}
end

local creatures, things = 0x10000000, 0x30000000 -- the uids that clients know them by
for _, spawn in pairs(Tables.Read "spawnTable") do
    local home = {level = spawn.SceneId, x = spawn.CenterX, y = spawn.CenterY, room = spawn.SpawnDistance or 0}
    for number = 1, spawn.SpawnCount or 1 do
        if spawn.ObjectType == "otNpc" then
            local row, uid = World.npcs[spawn.ObjectId], creatures + spawn.Id * 256 + number
            World.beings[uid] = {uid = uid, npc = spawn.ObjectId, home = home, maxHp = row.catMaxHp or 1, isWild = row.npcType ~= 1}
            World.Settle(World.beings[uid])
        else
            local uid = things + spawn.Id * 256 + number
            World.things[uid] = {uid = uid, kind = spawn.ObjectId, place = {level = home.level, x = World.Around(home.x, home.room),
                y = World.Around(home.y, home.room), direction = home.room > 0 and math.random(0, turn - 1) or south}}
        end
    end
end

return World
