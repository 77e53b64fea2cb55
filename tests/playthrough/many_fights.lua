-- Many of the server's own players and the player, who plays by himself, fight many wolves and their king.

local Fights, Heroes, World = server.fights, server.heroes, server.world
local forest, wolf, king, wolves, players = {level = 1002, x = 2000, y = 2300, room = 300}, 3001, 3002, 24, 20
for number = 0, wolves do server.Settle(number == 0 and king or wolf, forest.level, forest.x, forest.y, forest.room) end
for number = 1, players do
    local bot = Heroes.New("Bot" .. number, number % 2, number % 3 % 2 + 1, 3 + number % 5)
    bot.isBot, bot.home, bot.isHunter, bot.gold, bot.gems = true, forest, true, 0, 0
    World.Settle(bot)
end

local Many = {deaths = 0}
local cast, tell, isOver = Fights.Cast, World.Tell, false
function Fights.Cast(...)
    if not isOver then cast(...) end
end
function World.Tell(level, name, ...)
    if name == "Died" then Many.deaths = Many.deaths + 1 end
    tell(level, name, ...)
end

function Many.Fight(isOn)
    isOver = not isOn
    for _, being in pairs(World.beings) do being.enemy = nil end
    EntityManager.Instance:SetMaxCountOfVisibleRolesValue(players + 1)
    if isOn then return AIManagerX.Instance:AddTarget_AutoBattle(1) end
    AIManagerX.Instance:StopAI()
    SkillMonitor.Instance:LostLockTarget(0)
end

return Many
