-- What the player can do by his class, or in the shape that he has, and when he can do it again.

local Event = require "Game/Event"
local Game = require "Game/Game"
local Hero = require "Game/Hero"
local Session = require "Network/Session"
local Shapes = require "Game/Shapes"
local World = require "Game/World"

local Skills = {
    onRest = Event(), -- spell
    onChanged = Event(), -- he can do something else than before
}
local again = {} -- by spell: the time when it is ready
Game.onLogin:Add(function() again = {} end)

function Skills.Shape()
    local who = Session.self and World.known[Session.self.uid]
    return Shapes.Of(who and who.auras)
end

-- His plain blow first. A newer server may have classes that this client has never heard of: their heroes can do nothing here.
local unknown = {}
function Skills.Mine()
    local shape, role = Skills.Shape(), Session.self.role
    if shape then return shape.spells end
    local class = StaticDataManager.Instance.DataCenter.classTable:findItemWithId(role)
    if not class then
        if not unknown[role] then print("There is no class " .. role .. ": its heroes have no skills") end
        unknown[role] = true
        return {}
    end
    local spells = {class.defaultAttackIds[0]}
    for _, spell in class.defaultSpellIds:Each() do spells[#spells + 1] = spell end
    return spells
end

function Skills.RowOf(spell) return SkillManager.Instance:GetPlayerSpellById(spell) end

World.onAuras:Add(function(uid)
    if Session.IsSelf(uid) then Skills.onChanged() end
end)

World.onCast:Add(function(cast)
    if not Session.IsSelf(cast.uid) or cast.seconds > 0 then return end
    local row = Skills.RowOf(cast.spell)
    if not row or row.cooldown == 0 then return end
    again[cast.spell] = {at = Time.now + row.cooldown, seconds = row.cooldown}
    Skills.onRest(cast.spell)
end)

-- The seconds that a spell still needs, and all that it needed.
function Skills.Rest(spell)
    local entry = again[spell]
    if not entry then return 0, 0 end
    return math.max(entry.at - Time.now, 0), entry.seconds
end

function Skills.IsPaid(spell) return Hero.state.energy >= Skills.RowOf(spell).initCostValue end

-- What automatic play casts: the best that is ready, else the plain blow. Nothing while the server can't hear of it.
function Skills.Next()
    if not Session.self then return end
    local mine, shape = Skills.Mine(), Skills.Shape()
    for number = #mine, 2, -1 do
        local spell = mine[number]
        local leaves = shape and shape.back == spell
        if not leaves and Skills.RowOf(spell) and Skills.Rest(spell) == 0 and Skills.IsPaid(spell) then return spell end
    end
    return mine[1]
end

return Skills
