-- What the players have reached, in a file that the next server reads. A server that was given no folder forgets it.

local Clients = require "clients"
local Clock = require "clock"
local Heroes = require "heroes"

local kept = {"uid", "level", "exp", "gold", "gems", "energy", "hp", "lessons", "bag", "equips", "look", "quests", "done", "lastPlace", "hasLeft"}
local file = dataFolder and dataFolder .. "/heroes.lua"

local function Written(value)
    if type(value) == "string" then return ("%q"):format(value) end
    if type(value) ~= "table" then return tostring(value) end
    local parts = {}
    for key, part in pairs(value) do parts[#parts + 1] = "[" .. Written(key) .. "]=" .. Written(part) end
    return "{" .. table.concat(parts, ",") .. "}"
end

local hasNews = false
local function Save()
    hasNews = false
    local players = {}
    for name, heroes in pairs(Heroes.byName) do
        players[name] = {}
        for role, hero in pairs(heroes) do
            local state = {sex = hero.sex}
            Heroes.NotePlace(hero)
            for _, field in ipairs(kept) do state[field] = hero[field] end
            players[name][role] = state
        end
    end
    -- Whole before it gets its name, whatever ends this.
    local new, problem = io.open(file .. ".new", "wb")
    if not new then return print(problem) end
    local isWhole = new:write("return " .. Written(players))
    if new:close() and isWhole then os.rename(file .. ".new", file) end
end

local function Restore()
    local stored = io.open(file, "rb")
    if not stored then return end
    local players = assert(loadstring(stored:read "*a")) -- a damaged file is for somebody to look at, not to be replaced
    stored:close()
    for name, heroes in pairs(players()) do
        for role, state in pairs(heroes) do
            local hero = Heroes.Create(name, role, state.sex, nil, state.uid)
            state.uid = nil
            for _, field in ipairs(kept) do
                if state[field] ~= nil then hero[field] = state[field] end -- older servers kept less
            end
            Heroes.CountUp(hero)
        end
    end
end

if file then
    Restore()
    -- Whatever ends the server, it forgets nothing that a player has been told of, and no more than a second of his way.
    Clock.Every(1, Save)
    Heroes.onGain:Add(function(hero) hasNews = hasNews or not hero.isBot end)
    Clients.onSending:Add(function()
        if hasNews then Save() end
    end)
    Heroes.onGone:Add(Save)
    Clients.onEnd:Add(Save)
end
