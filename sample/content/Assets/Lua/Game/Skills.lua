-- What the player's class can do, and when he can do it again.

local Hero = require "Game/Hero"
local Session = require "Network/Session"
local World = require "Game/World"

local Skills = {}
local again = {} -- by spell: the time when it is ready

-- His plain blow first.
function Skills.Mine()
    local class = StaticDataManager.Instance.DataCenter.classTable:findItemWithId(Session.self.role)
    local spells = {class.defaultAttackIds[0]}
    for _, spell in class.defaultSpellIds:Each() do spells[#spells + 1] = spell end
    return spells
end

function Skills.RowOf(spell) return SkillManager.Instance:GetPlayerSpellById(spell) end

World.onCast:Add(function(cast)
    if not Session.self or cast.uid ~= Session.self.uid or cast.seconds > 0 then return end
    local row = Skills.RowOf(cast.spell)
    if row and row.cooldown > 0 then again[cast.spell] = {at = Time.now + row.cooldown, seconds = row.cooldown} end
end)

-- The share of its rest that a spell still needs.
function Skills.Rest(spell)
    local entry = again[spell]
    return entry and math.max((entry.at - Time.now) / entry.seconds, 0) or 0
end

-- What automatic play casts: the best that is ready, else the plain blow.
function Skills.Next()
    local mine = Skills.Mine()
    for number = #mine, 2, -1 do
        local row = Skills.RowOf(mine[number])
        if row and Skills.Rest(mine[number]) == 0 and Hero.state.energy >= row.initCostValue then return mine[number] end
    end
    return mine[1]
end

return Skills
