-- The sample game's server. Players log in with a name, choose a role, enter a level and see each other walk. It
-- listens on this machine only and remembers nothing. Whoever sends what he may not is told so and has to leave.

local socket = require "socket.core"
local pb = require "pb"
local ids = require "Game/Messages"

local mapSize = 5000       -- server units
local longestStep = 1000   -- between two moves
local mostUnsent = 1000000 -- bytes that a slow client may leave waiting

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
local maps, classes = ReadTable "mapTable", ReadTable "classTable"
local names = {}
for name, id in pairs(ids) do names[id] = name end

local roles = {}
for id, class in pairs(classes) do roles[#roles + 1] = {id = id, name = class.name} end

local clients = {} -- by socket
local lastUid = 0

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

local function SendToOthers(client, name, message)
    for _, other in pairs(clients) do
        if other ~= client and other.place and other.place.level == client.place.level then
            Send(other, name, message)
        end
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
    return {uid = client.uid, name = client.name, role = client.role, place = client.place}
end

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

function handlers.EnterLevel(client, message)
    Check(client.role, "no role has been chosen")
    local map = maps[message.level]
    Check(map and map.sceneType ~= "estClient", "there is no such level")
    LeaveLevel(client)
    client.place = {level = message.level, x = tonumber(map.BirthX), y = tonumber(map.BirthY), direction = 0}
    local others = {}
    for _, other in pairs(clients) do
        if other ~= client and other.place and other.place.level == message.level then
            others[#others + 1] = Player(other)
        end
    end
    Send(client, "Entered", {self = Player(client), others = others})
    SendToOthers(client, "Appeared", {player = Player(client)})
end

function handlers.Move(client, message)
    local place = client.place
    Check(place, "not in a level")
    local function IsOnMap(value) return value >= 0 and value <= mapSize end
    local step = math.max(math.abs(message.x - place.x), math.abs(message.y - place.y))
    if IsOnMap(message.x) and IsOnMap(message.y) and step <= longestStep then
        place.x, place.y, place.direction = message.x, message.y, message.direction % 8192
        SendToOthers(client, "Moved", {uid = client.uid, place = place})
    else
        Send(client, "Moved", {uid = client.uid, place = place})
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
    local readers, writers = {listener}, {}
    for connection, client in pairs(clients) do
        readers[#readers + 1] = connection
        if client.out ~= "" then writers[#writers + 1] = connection end
    end
    local readable, writable = socket.select(readers, writers)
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
