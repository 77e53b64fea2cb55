-- Casts, blows, deaths and what the dead leave behind. Players and the server's own players fight whoever is wild.

local Bags = require "bags"
local Clients = require "clients"
local Clock = require "clock"
local Event = require "Game/Event"
local Heroes = require "heroes"
local Missiles = require "missiles"
local Shapes = require "Game/Shapes"
local Tables = require "tables"
local World = require "world"

local slack = 60 -- there is some way between what a client sees and what is
local criticalShare = 0.12
local breath = 0.4 -- seconds between two blows
local respawnSeconds, reviveSeconds, bodySeconds, dropSeconds = 12, 4, 6, 60
local dropsFirst = 0x50000000
local bite, farthest = 10001, 600
local windUp = 0.35 -- seconds until a missile leaves whoever throws it

local Fights = {onKilled = Event()} -- creature, hero

local spells = {}
for _, row in pairs(Tables.Read "spellTable") do spells[row.spellID] = row end
local thrown = {[30012] = 1} -- skills that throw something: its row in the table of missiles

local lastSeries, lastDrop = 0, dropsFirst
local drops = {} -- by uid: who may have what, and where it lies

local function CountOf(spell, attack) return math.random(math.floor(attack * 0.9), math.floor(attack * 1.6)) * (spell.damagePercent or 100) / 100 end

-- The server's own players need nothing, and what only they may take would lie about for everybody.
local function Leave(creature, hero)
    local item = World.npcs[creature.npc].OutputEquip
    if not item or hero.isBot then return end
    lastDrop = lastDrop + 1
    local drop = {uid = lastDrop, item = item, count = 1, owner = hero, place = World.PlaceOf(creature)}
    Clock.After(1, function()
        drops[drop.uid] = drop
        drop.message = {drop = drop.uid, from = creature.uid, item = drop.item, count = drop.count, npc = creature.npc, place = drop.place,
            owner = hero.uid}
        World.Tell(drop.place.level, "Dropped", drop.message)
    end)
    Clock.After(dropSeconds, function()
        if not drops[drop.uid] then return end
        drops[drop.uid] = nil
        World.Tell(drop.place.level, "Left", {uid = drop.uid})
    end)
end

-- Whoever comes back finds what he has left lying there.
World.onArrived:Add(function(being)
    for _, drop in pairs(being.client and drops or {}) do
        if drop.place.level == being.place.level then Clients.Send(being.client, "Dropped", drop.message) end
    end
end)

local function Die(creature, hero)
    local place = World.PlaceOf(creature)
    local level = place.level
    World.Tell(level, "Died", {uid = creature.uid, place = place})
    creature.enemy, creature.way, creature.latestWay = nil, nil, nil
    Leave(creature, hero)
    Heroes.Learn(hero, 10 * World.npcs[creature.npc].level)
    Fights.onKilled(creature, hero)
    Clock.After(bodySeconds, function() World.Tell(level, "Left", {uid = creature.uid}) end)
    Clock.After(respawnSeconds, function()
        World.Settle(creature)
        World.Show(creature)
    end)
end

-- Players get up where one comes into the world.
local function Fall(hero)
    local place = World.PlaceOf(hero)
    hero.way, hero.latestWay = nil, nil
    if hero.mount ~= 0 then Heroes.Ride(hero, 0) end
    Heroes.EndBlessing(hero)
    World.Tell(place.level, "Died", {uid = hero.uid, place = place})
    hero.falls = (hero.falls or 0) + 1
    local fall = hero.falls
    Clock.After(reviveSeconds, function()
        if not hero.place or hero.hp > 0 or hero.falls ~= fall then return end
        local map = World.maps[hero.place.level]
        hero.place.x, hero.place.y = World.Apart(hero, map.Id, map.BirthX, map.BirthY)
        World.Revive(hero)
        Heroes.SendState(hero)
    end)
end

local blessing, blessed = 1, 1.25 -- what it makes of a blow
local function IsBlessed(being) return being.auras and being.auras[blessing] end

local function Hit(from, spell, series, target, missile)
    if target.hp <= 0 or not target.place or not from.place or World.IsSafe(target) then return end
    if target.place.level ~= from.place.level then return end -- one of them has left meanwhile
    local attack = from.attack or 5 + World.npcs[from.npc].level * 2
    local isCritical = math.random() < criticalShare
    local damage = math.max(math.floor(CountOf(spell, attack) * (isCritical and 1.6 or 1) * (IsBlessed(from) and blessed or 1) - (target.defence or 0) / 4), 1)
    target.hp, target.lastBlow = math.max(target.hp - damage, 0), Clock.Now()
    World.Tell(target.place.level, "Hits", {uid = from.uid, spell = spell.spellID, target = target.uid, series = series,
        damage = damage, hp = target.hp, maxHp = target.maxHp, isCritical = isCritical, missile = missile})
    if target.isWild then
        if target.hp > 0 then target.enemy = target.enemy or from else Die(target, from) end
    else
        if target.hp == 0 then Fall(target) end
        Heroes.SendState(target)
    end
end

-- All see it begin; what needs preparation strikes those who are still there. A spell with a range strikes all around the
-- place it was meant for.
function Fights.Cast(from, id, target)
    local spell = spells[id]
    lastSeries = lastSeries + 1
    local series, aim = lastSeries, World.PlaceOf(spell.lockType == "spltCaster" and from or target)
    local center = {level = aim.level, x = aim.x, y = aim.y}
    local function Tell(seconds)
        World.Tell(center.level, "Casts", {uid = from.uid, spell = id, target = target.uid, series = series, x = center.x, y = center.y,
            seconds = seconds})
    end
    local function Strike()
        if from.hp <= 0 or not from.place then return end
        Tell(0)
        if thrown[id] then
            return Clock.After(windUp, function()
                if from.hp <= 0 then return end
                Missiles.Launch(from, thrown[id], function(hero, uid) Hit(from, spell, series, hero, uid) end)
            end)
        end
        if spell.rangeType ~= "sprtCircle" then return Hit(from, spell, series, target) end
        local hit = {}
        for _, being in pairs(World.beings) do
            local isEnemy = not being.isWild ~= not from.isWild and (being.role or being.isWild)
            if isEnemy and being.place and being.place.level == center.level and
                World.Distance(World.PlaceOf(being), center) <= World.Metres(spell.rangeParam1 / 100) then
                hit[#hit + 1] = being
            end
        end
        for _, being in ipairs(hit) do Hit(from, spell, series, being) end
    end
    if not spell.prepareTime then return Strike() end
    Tell(spell.prepareTime)
    Clock.After(spell.prepareTime, Strike)
end

-- What he can do is up to his class, or to the shape that he has.
local classes = {[0] = "rcltVampire", "rcltMale"}
local function Knows(hero, spell)
    local shape = Shapes.Of(hero.auras)
    if not shape then return spell.requireClass == classes[hero.role] end
    return Shapes.Has(shape, spell.spellID)
end

-- Whether a player's hero may cast it now; then he has paid for it.
function Fights.CanCast(hero, id, target)
    local spell, now = spells[id], Clock.Now()
    if hero.hp <= 0 or not spell or not target or World.IsSafe(hero) then return false end
    local isAround = spell.lockType == "spltCaster" and target == hero
    if not isAround and (not target.isWild or target.hp <= 0) then return false end
    if not Knows(hero, spell) then return false end
    if now - (hero.lastCast or 0) < breath or not World.IsNear(hero, target, World.Metres(spell.maxDistance) + slack) then return false end
    hero.ready = hero.ready or {}
    local cost = spell.initCostValue or 0
    if now < (hero.ready[id] or 0) or (hero.energy or 100) < cost then return false end
    hero.ready[id], hero.lastCast = now + (spell.cooldown or 0) * 0.95, now
    if cost > 0 then
        hero.energy = hero.energy - cost
        Heroes.SendState(hero)
    end
    return true
end

function Clients.handlers.Cast(client, message)
    local hero = World.HeroOf(client)
    local target = World.beings[message.target]
    if not Fights.CanCast(hero, message.spell, target) then return end
    local shape, aura = Shapes.Of(hero.auras)
    if shape and shape.back == message.spell then return Heroes.EndBlessing(hero, aura) end
    Fights.Cast(hero, message.spell, target)
end

function Clients.handlers.PickUp(client, message)
    local hero = World.HeroOf(client)
    for _, uid in ipairs(message.drops) do
        local drop = drops[uid]
        if drop and drop.owner == hero and drop.place.level == hero.place.level and Bags.Give(hero, drop.item, drop.count) then
            drops[uid] = nil
            World.Tell(drop.place.level, "PickedUp", {drop = uid, uid = hero.uid, item = drop.item, count = drop.count})
        end
    end
end

-- The wild ones follow whoever has hit them, and bite once a second. Some can do more, when they have rested from it, and a few
-- throw things from afar.
local reach, throw, tooNear = 45, 180, 15

-- Out of whoever has run into it.
local function StepBack(creature, enemy)
    local place, angle, distance = World.PlaceOf(enemy), creature.uid, reach * 0.7
    World.GoTo(creature, math.floor(place.x + distance * math.cos(angle)), math.floor(place.y + distance * math.sin(angle)), Heroes.runSpeed - 8)
end

local function Fight(creature)
    local enemy, special = creature.enemy, spells[World.npcs[creature.npc].AIID]
    local rest = special and math.max(special.cooldown or 0, 1)
    if not enemy.place or enemy.hp <= 0 or World.IsSafe(enemy) or not World.IsNear(creature, enemy, farthest) then
        creature.enemy = nil
    elseif special and thrown[special.spellID] and World.IsNear(creature, enemy, throw) and Clock.Now() > (creature.busyUntil or 0) then
        World.Attend(creature, enemy, rest)
        Fights.Cast(creature, special.spellID, enemy)
    elseif World.IsNear(creature, enemy, tooNear) then
        StepBack(creature, enemy)
    elseif not World.IsNear(creature, enemy, reach) then
        local side = (creature.uid % 7 - 3) * 0.8 -- a pack stands around whom it bites
        World.GoNear(creature, World.PlaceOf(enemy), reach * 0.7, Heroes.runSpeed - 8, side)
    else
        creature.blows = (creature.blows or 0) + 1
        local isSpecial = special and not thrown[special.spellID] and creature.blows % rest == 0
        Fights.Cast(creature, isSpecial and special.spellID or bite, enemy)
    end
end

local strollSpeed, earshot = 9, 110

-- Whoever comes near a wild one finds it there: it stops and looks at him.
local function Visitor(being, players)
    for _, player in ipairs(being.isWild and players or {}) do
        if player.hp > 0 and World.IsNear(being, player, earshot) then return player end
    end
end

Clock.Every(1, function()
    local isVisited, players = {}, {}
    for _, being in pairs(World.beings) do
        if being.client and being.place then
            isVisited[being.place.level] = true
            players[#players + 1] = being
        end
    end
    for _, being in pairs(World.beings) do
        local home = being.home
        if being.npc and being.place and isVisited[being.place.level] and being.hp > 0 then
            if being.enemy then
                Fight(being)
            elseif home and home.room > 0 and not World.IsListening(being) and (being.way or Clock.Now() > (being.busyUntil or 0) and math.random() < 0.2) then
                local visitor = Visitor(being, players)
                if visitor then
                    World.Attend(being, visitor, 1)
                elseif not being.way then
                    World.GoTo(being, World.Around(home.x, home.room), World.Around(home.y, home.room), strollSpeed)
                end
            end
        end
    end
end)

return Fights
