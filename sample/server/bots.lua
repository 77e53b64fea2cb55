-- The server's own players. They stroll through the town or hunt in the forest, so that nobody is alone there; others can
-- join them.

local Clock = require "clock"
local Fights = require "fights"
local Heroes = require "heroes"
local World = require "world"

local who = {
    {name = "艾达", role = 1, sex = 2, level = 5, look = {face = 2, hair = 3, clothes = 3}, home = {level = 1001, x = 2420, y = 2380, room = 220}},
    {name = "布鲁诺", role = 0, sex = 1, level = 7, look = {face = 2, hair = 2, clothes = 2}, home = {level = 1001, x = 2530, y = 2410, room = 130}},
    {name = "塞琳", role = 1, sex = 2, level = 9, home = {level = 1002, x = 2000, y = 2350, room = 300}, isHunter = true},
}
local blows = {[0] = 10001, [1] = 10101} -- by class
local sight, reach = 500, 50

local function Knows(hero, lesson)
    for _, known in ipairs(hero.lessons) do if known == lesson then return true end end
end

-- Whoever is about to be taught how to strike has the wolves around him for himself.
local function IsForNewcomer(prey)
    for _, being in pairs(World.beings) do
        if being.client and World.IsNear(being, prey, 1000) and Knows(being, "Accept") and not Knows(being, "Fight") then return true end
    end
end

local function Prey(bot)
    local nearest, distance = nil, sight
    for _, being in pairs(World.beings) do
        if being.isWild and being.hp > 0 and World.IsNear(bot, being, distance) and (being.enemy == bot or not IsForNewcomer(being)) then
            nearest, distance = being, World.Distance(World.PlaceOf(bot), World.PlaceOf(being))
        end
    end
    return nearest
end

local function Live(bot)
    if bot.hp <= 0 then return end
    local prey = bot.isHunter and bot.hp > bot.maxHp / 3 and Prey(bot)
    if prey and not World.IsNear(bot, prey, reach) then
        World.GoNear(bot, World.PlaceOf(prey), reach * 0.7, bot.speed, bot.uid % 3 * 0.8 + 0.8) -- who fights there comes straight on
    elseif prey then
        if bot.way then World.Halt(bot) end
        if Fights.CanCast(bot, blows[bot.role], prey) then Fights.Cast(bot, blows[bot.role], prey) end
    elseif not bot.way and math.random() < 0.3 then
        World.GoTo(bot, World.Around(bot.home.x, bot.home.room), World.Around(bot.home.y, bot.home.room), bot.speed)
    end
end

for _, one in ipairs(who) do
    local bot = Heroes.New(one.name, one.role, one.sex, one.level, one.look)
    bot.isBot, bot.home, bot.isHunter, bot.gold, bot.gems = true, one.home, one.isHunter, 0, 0
    World.Settle(bot)
end

Clock.Every(1, function()
    for _, being in pairs(World.beings) do
        if being.isBot and being.place then Live(being) end
    end
end)
