-- The sample game's server. Players log in with a name, choose a role, enter a level, see each other walk and hunt
-- wolves. It listens on this machine only and remembers nothing. Whoever sends what he may not is told so and has to leave.

local socket = require "socket.core"
local pb = require "pb"
local ids = require "Game/Messages"

local mapSize = 5000       -- server units
local longestStep = 1000   -- between two moves
local mostUnsent = 1000000 -- bytes that a slow client may leave waiting
local unit = 4             -- centimetres
local stepsPerSecond = 16  -- speeds are in centimetres a step
local runSpeed, strollSpeed = 31, 9
local playerHp = 300
local reach = 100          -- of a blow, in server units; there is some way between what a client sees and what is
local breath = 0.4         -- seconds between two blows
local respawnSeconds, corpseSeconds, bodySeconds = 12, 4, 6

local function ReadFile(name)
    local file = assert(io.open(contentFolder .. name, "rb"))
    local text = file:read("*a")
    file:close()
    return text
end

-- The rows of a design table by id. Its cells here have neither quotes nor commas in them.
local function ReadTable(name)
    local rows, columns = {}, nil
    for line in ReadFile("Assets/GameRoot/Config/StaticData/Tables/" .. name .. ".csv"):gmatch "[^\r\n]+" do
        local cells = {}
        for cell in (line .. ","):gmatch "(.-)," do cells[#cells + 1] = cell end
        if columns then
            local row = {}
            for i, column in ipairs(columns) do row[column] = cells[i] end
            rows[tonumber(row.Id)] = row
        else
            columns = cells
        end
    end
    return rows
end

pb.parse(ReadFile "Assets/Lua/Protos/game.proto", "game.proto")
local maps, classes, npcs, spells = ReadTable "mapTable", ReadTable "classTable", ReadTable "npcTable", {}
for _, row in pairs(ReadTable "spellTable") do spells[tonumber(row.spellID)] = row end
local names = {}
for name, id in pairs(ids) do names[id] = name end

local roles = {}
for id, class in pairs(classes) do roles[#roles + 1] = {id = id, name = class.name} end

local clients = {} -- by socket
local lastUid, lastSeries, lastDrop = 0, 0, 0x50000000

local function Number16(value) return string.char(value % 256, math.floor(value / 256)) end
local function Read16(text, at) return text:byte(at) + 256 * text:byte(at + 1) end

local function Send(client, name, message)
    local payload = pb.encode("Game." .. name, message)
    client.out = client.out .. Number16(ids[name]) .. Number16(#payload + 4) .. payload
end

local function Answer(client, serial, name, message)
    local payload = pb.encode("Game." .. name, message)
    client.out = client.out .. Number16(0) .. Number16(#payload + 6) .. Number16(serial) .. payload
end

local function SendToLevel(level, name, message, except)
    for _, client in pairs(clients) do
        if client ~= except and client.place and client.place.level == level then Send(client, name, message) end
    end
end

local function SendToOthers(client, name, message) SendToLevel(client.place.level, name, message, client) end

-- Works that are due later, by their time.
local later = {}
local function After(seconds, work) later[#later + 1] = {time = socket.gettime() + seconds, work = work} end

local function DoWhatIsDue()
    local now = socket.gettime()
    for i = #later, 1, -1 do
        if later[i].time <= now then table.remove(later, i).work() end
    end
end

local function LeaveLevel(client)
    if client.place then SendToOthers(client, "Left", {uid = client.uid}) end
    client.place = nil
end

-- What goes wrong here is the client's fault.
local function Check(condition, reason)
    if not condition then error({reason = reason}, 0) end
end

local function Player(client)
    return {uid = client.uid, name = client.name, role = client.role, place = client.place, sex = client.uid % 2 + 1,
        hp = client.hp, maxHp = playerHp, speed = runSpeed}
end

-- Creatures, by uid. The rows of spawnTable say who lives where. Those with some room stroll about in it.
local creatures = {}

local function Distance(a, b) return math.sqrt((a.x - b.x) ^ 2 + (a.y - b.y) ^ 2) end

-- Where somebody is who has been on his way since `start`.
local function PlaceOf(creature)
    local way = creature.way
    if not way then return creature.place end
    local share = math.min((socket.gettime() - way.start) / way.seconds, 1)
    local place = creature.place
    place.x = math.floor(way.fromX + (way.toX - way.fromX) * share)
    place.y = math.floor(way.fromY + (way.toY - way.fromY) * share)
    if share == 1 then creature.way = nil end
    return place
end

local function WalkMessage(creature)
    local place, way = PlaceOf(creature), creature.way
    return way and {uid = creature.uid, fromX = place.x, fromY = place.y, toX = way.toX, toY = way.toY, speed = way.speed}
end

local function GoTo(creature, x, y, speed)
    local place = PlaceOf(creature)
    local length = Distance(place, {x = x, y = y})
    if length < 1 then return end
    creature.way = {fromX = place.x, fromY = place.y, toX = x, toY = y, speed = speed, start = socket.gettime(),
        seconds = length * unit / (speed * stepsPerSecond)}
    SendToLevel(place.level, "Walks", WalkMessage(creature))
end

local function Creature(creature)
    return {uid = creature.uid, npc = creature.npc, place = PlaceOf(creature), hp = creature.hp, maxHp = creature.maxHp}
end

local function Around(center, distance) return math.floor(center + (math.random() * 2 - 1) * distance) end

local function Settle(creature)
    creature.hp, creature.way, creature.enemy = creature.maxHp, nil, nil
    creature.place = {level = creature.level, x = Around(creature.x, creature.room), y = Around(creature.y, creature.room),
        direction = math.random(0, 8191)}
end

for _, spawn in pairs(ReadTable "spawnTable") do
    local row = npcs[tonumber(spawn.ObjectId)]
    for _ = 1, tonumber(spawn.SpawnCount) do
        local creature = {uid = 0x10000000 + tonumber(spawn.Id) * 256 + _, npc = tonumber(spawn.ObjectId),
            level = tonumber(spawn.SceneId), x = tonumber(spawn.CenterX), y = tonumber(spawn.CenterY),
            room = tonumber(spawn.SpawnDistance), maxHp = tonumber(row.catMaxHp), isWild = row.npcType ~= "1"}
        Settle(creature)
        creatures[creature.uid] = creature
    end
end

local function Find(uid)
    for _, client in pairs(clients) do
        if client.uid == uid and client.place then return client end
    end
    return creatures[uid]
end

local function Die(creature, killer)
    SendToLevel(creature.level, "Died", {uid = creature.uid})
    creature.enemy = nil
    local place, drop = PlaceOf(creature), lastDrop + 1
    creature.way, lastDrop = nil, drop
    After(1, function()
        SendToLevel(creature.level, "Dropped", {drop = drop, from = creature.uid, item = 1100010, count = 1,
            npc = creature.npc, place = place})
        if killer.place then killer.drops[drop] = true end
    end)
    After(bodySeconds, function() SendToLevel(creature.level, "Left", {uid = creature.uid}) end)
    After(respawnSeconds, function()
        Settle(creature)
        SendToLevel(creature.level, "Spawned", {creature = Creature(creature)})
    end)
end

local function Fall(client)
    SendToLevel(client.place.level, "Died", {uid = client.uid})
    After(corpseSeconds, function()
        if not client.place then return end
        local map = maps[client.place.level]
        client.hp, client.place.x, client.place.y = playerHp, tonumber(map.BirthX), tonumber(map.BirthY)
        SendToLevel(client.place.level, "Revived", {player = Player(client)})
    end)
end

-- All see the blow, and what it does.
local function Strike(from, spell, target, damage)
    lastSeries = lastSeries + 1
    local level = from.place.level
    SendToLevel(level, "Casts", {uid = from.uid, spell = spell, target = target.uid, series = lastSeries})
    target.hp = math.max(target.hp - damage, 0)
    SendToLevel(level, "Hits", {uid = from.uid, spell = spell, target = target.uid, series = lastSeries, damage = damage,
        hp = target.hp, maxHp = target.maxHp or playerHp})
    if target.hp > 0 then return end
    if target.socket then Fall(target) else Die(target, from) end
end

-- Wild ones follow whoever has hit them, and bite.
local bite, biteReach, farthest = 10001, 45, 600
local function Fight(creature)
    local enemy = creature.enemy
    local isHere = enemy.place and enemy.place.level == creature.level
    if not isHere or enemy.hp <= 0 or Distance(PlaceOf(creature), enemy.place) > farthest then
        creature.enemy = nil
    elseif Distance(creature.place, enemy.place) > biteReach then
        local place, share = creature.place, 1 - biteReach * 0.7 / Distance(creature.place, enemy.place)
        GoTo(creature, math.floor(place.x + (enemy.place.x - place.x) * share),
            math.floor(place.y + (enemy.place.y - place.y) * share), runSpeed - 8)
    else
        Strike(creature, bite, enemy, math.random(6, 14))
    end
end

local function Live()
    local isVisited = {}
    for _, client in pairs(clients) do
        if client.place then isVisited[client.place.level] = true end
    end
    for _, creature in pairs(creatures) do
        if not isVisited[creature.level] or creature.hp <= 0 then
        elseif creature.enemy then
            Fight(creature)
        elseif creature.room > 0 and not WalkMessage(creature) and math.random() < 0.2 then
            GoTo(creature, Around(creature.x, creature.room), Around(creature.y, creature.room), strollSpeed)
        end
    end
    After(1, Live)
end
After(1, Live)

-- The messages of the clients: what must have happened before, and what they do.
local handlers = {}

function handlers.Login(client, message)
    Check(not client.name, "already logged in")
    local _, length = message.name:gsub("[^\128-\191]", "") -- characters, whatever their bytes
    Check(message.name:find "^[%w\128-\255]+$" and length <= 12, "名字要由 1 到 12 个汉字、字母或数字组成")
    for _, other in pairs(clients) do Check(other.name ~= message.name, "这个名字已经有人用了") end
    lastUid = lastUid + 1
    client.name, client.uid = message.name, lastUid
    Send(client, "Welcome", {greeting = "欢迎, " .. client.name .. "!", roles = roles})
    print(client.name .. " logs in")
end

function handlers.ChooseRole(client, message)
    Check(client.name and not client.place, "a role is chosen between login and level")
    Check(classes[message.role], "there is no such role")
    client.role = message.role
end

local function EnterLevel(client, level, x, y)
    LeaveLevel(client)
    client.place = {level = level, x = x, y = y, direction = 0}
    client.drops, client.lastBlow = {}, 0
    local others, here, walks = {}, {}, {}
    for _, other in pairs(clients) do
        if other ~= client and other.place and other.place.level == level then
            others[#others + 1] = Player(other)
        end
    end
    for _, creature in pairs(creatures) do
        if creature.level == level and creature.hp > 0 then
            here[#here + 1], walks[#walks + 1] = Creature(creature), WalkMessage(creature)
        end
    end
    Send(client, "Entered", {self = Player(client), others = others, creatures = here})
    for _, walk in ipairs(walks) do Send(client, "Walks", walk) end
    SendToOthers(client, "Appeared", {player = Player(client)})
end

function handlers.EnterLevel(client, message)
    Check(client.role, "no role has been chosen")
    local map = maps[message.level]
    Check(map and map.sceneType ~= "estClient", "there is no such level")
    client.hp = playerHp
    EnterLevel(client, message.level, tonumber(map.BirthX), tonumber(map.BirthY))
end

-- Whoever walks through a gate comes out elsewhere.
local gates = ReadTable "teleportTable"
local function PassGates(client)
    local place = client.place
    for _, gate in pairs(gates) do
        if tonumber(gate.SrcSceneID) == place.level and
            Distance(place, {x = tonumber(gate.SrcSceneX), y = tonumber(gate.SrcSceneY)}) <= tonumber(gate.SrcRadius) then
            return EnterLevel(client, tonumber(gate.DstSceneID), tonumber(gate.DstSceneX), tonumber(gate.DstSceneY))
        end
    end
end

local function CanStand(client, x, y)
    local place = client.place
    Check(place, "not in a level")
    local function IsOnMap(value) return value >= 0 and value <= mapSize end
    return client.hp > 0 and IsOnMap(x) and IsOnMap(y) and math.max(math.abs(x - place.x), math.abs(y - place.y)) <= longestStep
end

function handlers.Move(client, message)
    local place = client.place
    if CanStand(client, message.x, message.y) then
        place.x, place.y, place.direction = message.x, message.y, message.direction % 8192
        SendToOthers(client, "Moved", {uid = client.uid, place = place})
        PassGates(client)
    else
        Send(client, "Moved", {uid = client.uid, place = place})
    end
end

function handlers.Walk(client, message)
    local place = client.place
    if CanStand(client, message.fromX, message.fromY) and CanStand(client, message.toX, message.toY) then
        place.x, place.y = message.fromX, message.fromY
        SendToOthers(client, "Walks", {uid = client.uid, fromX = message.fromX, fromY = message.fromY, toX = message.toX,
            toY = message.toY, speed = runSpeed})
        PassGates(client)
    else
        Send(client, "Moved", {uid = client.uid, place = place})
    end
end

function handlers.Cast(client, message)
    Check(client.place, "not in a level")
    local target, now = Find(message.target), socket.gettime()
    if client.hp <= 0 or not spells[message.spell] or not target or not target.isWild or target.hp <= 0 then return end
    if now - client.lastBlow < breath or Distance(client.place, PlaceOf(target)) > reach then return end
    client.lastBlow, target.enemy = now, client
    Strike(client, message.spell, target, math.random(18, 32))
end

function handlers.PickUp(client, message)
    Check(client.place, "not in a level")
    for _, drop in ipairs(message.drops) do
        if client.drops[drop] then
            client.drops[drop] = nil
            SendToLevel(client.place.level, "PickedUp", {drop = drop, uid = client.uid})
        end
    end
end

function handlers.WhoIsOnline(client, _, serial)
    Check(client.name, "not logged in")
    local online = {}
    for _, other in pairs(clients) do online[#online + 1] = other.name end
    table.sort(online)
    Answer(client, serial, "Online", {names = online})
end

local requests = {WhoIsOnline = true} -- their serial follows the frame's length

-- Takes the frames out of what has been received.
local function ReadFrames(client)
    while #client.received >= 4 do
        local id, length = Read16(client.received, 1), Read16(client.received, 3)
        local name = names[id]
        local handler = handlers[name]
        local head = requests[name] and 6 or 4
        Check(handler, "unknown message " .. id)
        Check(length >= head, "a frame of " .. length .. " bytes")
        if #client.received < length then return end
        local isSound, message = pcall(pb.decode, "Game." .. name, client.received:sub(head + 1, length))
        Check(isSound, "damaged message " .. name)
        handler(client, message, head == 6 and Read16(client.received, 5))
        client.received = client.received:sub(length + 1)
    end
end

local function Flush(client)
    local sent, problem, partly = client.socket:send(client.out)
    client.out = client.out:sub((sent or partly) + 1)
    return sent or problem == "timeout"
end

local function Remove(client, reason)
    LeaveLevel(client)
    clients[client.socket] = nil
    client.socket:close()
    print((client.name or "somebody") .. " leaves: " .. reason)
end

local function Receive(client)
    local data, problem, partly = client.socket:receive(8192)
    client.received = client.received .. (data or partly)
    local isSound, fault = pcall(ReadFrames, client)
    if not isSound then
        local reason = type(fault) == "table" and fault.reason or "the server's own mistake, " .. fault
        Send(client, "Refused", {reason = reason})
        Flush(client)
        Remove(client, reason)
    elseif not data and problem ~= "timeout" then
        Remove(client, problem)
    end
end

local listener = assert(socket.tcp4())
listener:setoption("reuseaddr", true)
assert(listener:bind("127.0.0.1", port))
assert(listener:listen(16))
listener:settimeout(0)
print("port " .. select(2, listener:getsockname()))

while true do
    DoWhatIsDue()
    local readers, writers = {listener}, {}
    for connection, client in pairs(clients) do
        readers[#readers + 1] = connection
        if client.out ~= "" then writers[#writers + 1] = connection end
    end
    local readable, writable = socket.select(readers, writers, 0.1)
    for _, connection in ipairs(writable) do
        if not Flush(clients[connection]) then Remove(clients[connection], "closed") end
    end
    for _, connection in ipairs(readable) do
        if connection == listener then
            local accepted = listener:accept()
            if accepted then
                accepted:settimeout(0)
                clients[accepted] = {socket = accepted, received = "", out = ""}
            end
        elseif clients[connection] then
            Receive(clients[connection])
        end
    end
    for _, client in pairs(clients) do
        if #client.out > mostUnsent then Remove(client, "too slow") end
    end
end
