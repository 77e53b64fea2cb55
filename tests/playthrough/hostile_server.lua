-- The sample game's server, gone mad: whoever calls himself Wild hears, between what is true, every message that there is
-- with anything in its fields, old messages once more, damaged ones, and now and then his connection ends.

local Clients = require "clients"
local Clock = require "clock"
local Tables = require "tables"
local ids = require "Game/Messages"

local perSecond, steps = 40, 10
local secondsOnline = 25 -- on average

local function Either(list) return list[math.random(#list)] end

-- What each message has in it, by the text that defines them.
local fields = {}
for name, body in Tables.ReadFile "Assets/Lua/Protos/game.proto":gmatch "message (%w+) (%b{})" do
    fields[name] = {}
    for rule, kind, field in body:gsub("//[^\n]*", ""):gmatch "(r?e?p?e?a?t?e?d?) *(%w+) (%w+) = %d+;" do
        table.insert(fields[name], {name = field, kind = kind, isList = rule == "repeated"})
    end
end

local extremes = {
    int32 = {0, 1, -1, 2, 7, 255, 5000, 999999, 2 ^ 31 - 1, -2 ^ 31},
    uint32 = {0, 1, 2, 77, 0x10000001, 0x30000001, 0x50000001, 0x60000001, 2 ^ 31, 2 ^ 32 - 1},
    float = {0, -1, 0.001, 1e9, 3e38, 1 / 0, -1 / 0, 0 / 0},
    string = {"", " ", "\n", "[0#smile]", "[1#item;x;red;1100001]", "<color=red>", "<quad name=none size=-1 width=1e9/>", "{0}%s%n",
        ("长"):rep(3000), "Wild"},
}

-- Values that have been true at some time make the others believable.
local known, latest, mostKnown = {}, {}, 60
local function Keep(list, value)
    if #list < mostKnown then list[#list + 1] = value else list[math.random(mostKnown)] = value end
end
local function Learn(name, message)
    for _, field in ipairs(fields[name]) do
        local value = message[field.name]
        for _, each in ipairs(field.isList and value or {value}) do
            if fields[field.kind] then
                Learn(field.kind, each)
            else
                known[field.name] = known[field.name] or {}
                Keep(known[field.name], each)
            end
        end
    end
end

local function Invent(name)
    local message = {}
    local share = math.random() ^ 2 -- of what is nonsense
    for _, field in ipairs(fields[name]) do
        local function Value()
            if fields[field.kind] then return Invent(field.kind) end
            if known[field.name] and math.random() > share then return Either(known[field.name]) end
            return Either(extremes[field.kind])
        end
        if field.isList then
            message[field.name] = {}
            for i = 1, math.random(0, 4) do message[field.name][i] = Value() end
        elseif math.random() < 0.95 then
            message[field.name] = Value()
        end
    end
    return message
end

local send = Clients.Send
function Clients.Send(client, name, message)
    Learn(name, message)
    Keep(latest, {name = name, message = message})
    send(client, name, message)
end

local rare = {Entered = 0.03, Welcome = 0.1, Refused = 0.3}
local function Confuse(client)
    local names = {}
    for name in pairs(ids) do
        if not Clients.handlers[name] and math.random() < (rare[name] or 1) then names[#names + 1] = name end
    end
    local old = latest[1] and Either(latest)
    if math.random() < 0.2 and old and math.random() < (rare[old.name] or 1) then return send(client, old.name, old.message) end
    local name = Either(names)
    if math.random() < 0.03 then return Clients.Answer(client, math.random(0, 65535), name, Invent(name)) end
    send(client, name, Invent(name))
    if math.random() < 0.01 then client.out[#client.out] = client.out[#client.out]:gsub("().", function(at)
        if at > 4 and math.random() < 0.2 then return string.char(math.random(0, 255)) end
    end) end
end

Clock.Every(1 / steps, function()
    for connection, client in pairs(Clients.all) do
        if client.name == "Wild" and client.hero then
            for _ = 1, perSecond / steps do Confuse(client) end
            if math.random() < 1 / steps / secondsOnline then connection:shutdown "both" end
        end
    end
end)

require "game"
