-- The players: how they log in, choose a role, and grow.

local Clients = require "clients"
local Clock = require "clock"
local Event = require "Game/Event"
local Looks = require "Game/Looks"
local Shapes = require "Game/Shapes"
local Tables = require "tables"
local World = require "world"

local Check = Clients.Check
local classes = Tables.Read "classTable"
local rideSpeed = 56
local mostLevel = 30

local Heroes = {
    runSpeed = 31,
    byName = {}, -- each player's heroes by their class
    onCreated = Event(), -- hero
    onEntered = Event(), -- hero; he has come from the log-in
    onGone = Event(), -- hero; his player has left
    onGain = Event(), -- hero; his level, his things or his quests are others than before
}
local lastUid = 0

-- A being that looks like a player. He may have had his uid before.
function Heroes.New(name, role, sex, level, look, uid)
    uid = uid and not World.beings[uid] and uid or lastUid + 1
    lastUid = math.max(lastUid, uid)
    local hero = {uid = uid, name = name, role = role, sex = sex, level = level, exp = 0, speed = Heroes.runSpeed, mount = 0,
        equips = {unpack(Looks.firstEquips[role])}, look = look or Looks.Plain(), auras = {}}
    Heroes.CountUp(hero)
    hero.hp = hero.maxHp
    World.beings[hero.uid] = hero
    return hero
end

-- What follows from his level and from what he wears.
local equips = Tables.Read "equipTable"
function Heroes.CountUp(hero)
    local sums = {catAtk = 16 + 4 * hero.level, catDef = 2 * hero.level, catMaxHp = 270 + 30 * hero.level}
    for _, id in ipairs(hero.equips) do
        local row = equips[id]
        local ids, values = Tables.List(row and row.BaseAttrId), Tables.List(row and row.BaseAttrValueMax)
        for i, attribute in ipairs(ids) do sums[attribute] = (sums[attribute] or 0) + values[i] end
    end
    hero.attack, hero.defence, hero.maxHp = sums.catAtk, sums.catDef, sums.catMaxHp
    hero.hp = math.min(hero.hp or hero.maxHp, hero.maxHp)
end

local function NeededFor(level) return 50 * level * level end

function Heroes.SendState(hero)
    if not hero.client then return end
    Clients.Send(hero.client, "State", {level = hero.level, exp = hero.exp, neededExp = NeededFor(hero.level), gold = hero.gold,
        gems = hero.gems, attack = hero.attack, defence = hero.defence, hp = hero.hp, maxHp = hero.maxHp, energy = hero.energy})
end

function Heroes.Learn(hero, exp)
    if hero.level >= mostLevel then return end
    hero.exp = hero.exp + exp
    while hero.level < mostLevel and hero.exp >= NeededFor(hero.level) do
        hero.exp, hero.level = hero.exp - NeededFor(hero.level), hero.level + 1
        Heroes.CountUp(hero)
        if hero.hp > 0 then hero.hp = hero.maxHp end -- the dead still have to get up
        if hero.place then World.TellHealth(hero) end
        World.ShowChange(hero)
    end
    Heroes.SendState(hero)
    Heroes.onGain(hero)
end

-- On a mount, on his own feet, or on those of another shape.
local function SetPace(hero)
    local shape = Shapes.Of(hero.auras)
    hero.speed = hero.mount ~= 0 and rideSpeed or shape and shape.speed or Heroes.runSpeed
    World.ShowChange(hero)
end

function Heroes.Ride(hero, mount)
    hero.mount = mount
    SetPace(hero)
end

-- What lies on a hero for some time, such as the blessing of the old stones or another shape. He may get it anew. `auras` has
-- the time when each ends.
local auras = Tables.Read "auraTable"
function Heroes.Bless(hero, aura)
    local seconds = auras[aura].LifeTime
    local ends = Clock.Now() + seconds
    hero.auras[aura] = ends
    if Shapes.byAura[aura] then hero.mount = 0 end
    SetPace(hero)
    Clock.After(seconds, function()
        if hero.auras[aura] == ends then Heroes.EndBlessing(hero, aura) end
    end)
end

-- Without an aura: of all that lie on him.
function Heroes.EndBlessing(hero, aura)
    if aura then hero.auras[aura] = nil else hero.auras = {} end
    SetPace(hero)
end

-- Some shapes last only where they belong.
World.onBound:Add(function(being, level)
    local shape, aura = Shapes.Of(being.auras)
    local wood = World.maps[level].BelongTo or level
    if shape and shape.home ~= wood then Heroes.EndBlessing(being, aura) end
end)

-- A player's new hero of a class.
function Heroes.Create(name, role, sex, look, uid)
    local hero = Heroes.New(name, role, sex, 1, look, uid)
    hero.gold, hero.gems, hero.energy, hero.lessons = 50, 0, 100, {}
    Heroes.byName[name] = Heroes.byName[name] or {}
    Heroes.byName[name][role] = hero
    Heroes.onCreated(hero)
    return hero
end

-- For his next log-in.
function Heroes.NotePlace(hero)
    if hero.place then hero.lastPlace = World.PlaceOf(hero) end
end

-- Whoever has lost his connection is often back before that is noticed here. The old one's key tells that it is him.
local randomness = assert(io.open("/dev/urandom", "rb"))
local function TakeOver(name, key)
    for _, other in pairs(Clients.all) do
        if other.name == name then
            Check(key == other.key, "这个名字已经有人用了")
            Clients.Remove(other, "back by another connection")
        end
    end
end

function Clients.handlers.Login(client, message)
    Check(not client.name, "already logged in")
    local _, length = message.name:gsub("[^\128-\191]", "") -- characters, whatever their bytes
    local hasSigns = message.name:find "[\226\240-\255]" -- such as emoji, which nobody could read over his head
    Check(message.name:find "^[%w\128-\255]+$" and not hasSigns and length <= 12, "名字要由 1 到 12 个汉字、字母或数字组成")
    for _, being in pairs(World.beings) do Check(not being.isBot or being.name ~= message.name, "这个名字已经有人用了") end
    TakeOver(message.name, message.key)
    client.name, client.key = message.name, randomness:read(16)
    local roles = {}
    for id, class in pairs(classes) do
        local hero = Heroes.byName[client.name] and Heroes.byName[client.name][id]
        roles[#roles + 1] = {id = id, name = class.name, level = hero and hero.level, sex = hero and hero.sex,
            look = hero and hero.look, equips = hero and hero.equips}
    end
    table.sort(roles, function(a, b) return a.id < b.id end)
    Clients.Send(client, "Welcome", {greeting = "欢迎, " .. client.name .. "!", roles = roles, key = client.key})
    print(client.name .. " logs in")
end

function Clients.handlers.ChooseRole(client, message)
    Check(client.name and not (client.hero and client.hero.place), "a role is chosen between login and level")
    Check(classes[message.role], "there is no such role")
    Check(message.sex >= 0 and message.sex <= 2, "there is no such sex")
    Check(not message.look or Looks.IsWhole(message.look), "nobody looks like that")
    local heroes = Heroes.byName[client.name]
    local hero = heroes and heroes[message.role] or
        Heroes.Create(client.name, message.role, message.sex ~= 0 and message.sex or lastUid % 2 + 1, message.look)
    if client.hero then client.hero.client = nil end
    client.hero, hero.client = hero, client
end

-- The newcomers' guide asks for each lesson's name once.
local mostLessons = 32
function Clients.handlers.Learnt(client, message)
    local lessons = client.hero and client.hero.lessons
    for _, lesson in ipairs(lessons or {}) do
        if lesson == message.lesson then return end
    end
    Check(lessons and #lessons < mostLessons and #message.lesson < mostLessons, "nobody learns that much")
    lessons[#lessons + 1] = message.lesson
    Heroes.onGain(client.hero)
end

-- Level 0 is where he was last, to the step. Whoever left before he got up does so now, where all do.
function Clients.handlers.EnterLevel(client, message)
    local hero = client.hero
    Check(hero, "no role has been chosen")
    local last = hero.lastPlace
    if not last or not World.maps[last.level] then last = {level = 1001} end
    local level = message.level ~= 0 and message.level or last.level
    local map = World.maps[level]
    Check(map and map.sceneType ~= "estClient", "there is no such level")
    local wasDead = hero.hp <= 0
    if wasDead then hero.hp = hero.maxHp end
    if message.level == 0 and last.x and not wasDead then World.Enter(hero, level, last.x, last.y) else World.EnterBirthPlace(hero, level) end
    Heroes.SendState(hero)
    Clients.Send(client, "Lessons", {done = hero.lessons})
    Heroes.onEntered(hero)
end

function Clients.OnGone(client)
    local hero = client.hero
    if not hero then return end
    Heroes.NotePlace(hero)
    World.Leave(hero)
    hero.client = nil
    Heroes.onGone(hero)
end

Clients.requests.WhoIsOnline = true
function Clients.handlers.WhoIsOnline(client, _, serial)
    Check(client.name, "not logged in")
    local online = {}
    for _, other in pairs(Clients.all) do online[#online + 1] = other.name end
    table.sort(online)
    Clients.Answer(client, serial, "Online", {names = online})
end

-- Whoever isn't fighting recovers.
Clock.Every(2, function()
    for _, being in pairs(World.beings) do
        if being.role and being.place and being.hp > 0 then
            local hp, energy = being.hp, being.energy
            if Clock.Now() - (being.lastBlow or 0) > 6 then being.hp = math.min(hp + math.ceil(being.maxHp / 25), being.maxHp) end
            being.energy = math.min((energy or 100) + 8, 100)
            if being.hp ~= hp then World.TellHealth(being) end
            if being.hp ~= hp or being.energy ~= energy then Heroes.SendState(being) end
        end
    end
end)

return Heroes
