-- What heroes can do while they have another shape. The server reads this file, too; how a shape looks and how long it lasts
-- stands in the table of auras.

local Shapes = {byAura = {
    -- The shadow wolf of the forest, whose last spell makes him himself again.
    [2] = {spells = {20001, 20011, 20012, 20013}, back = 20013, speed = 44, home = 1002},
}}

-- The one that he has among what lies on him, and its aura.
function Shapes.Of(auras)
    for aura in pairs(auras or {}) do
        if Shapes.byAura[aura] then return Shapes.byAura[aura], aura end
    end
end

function Shapes.Has(shape, spell)
    for _, other in ipairs(shape.spells) do
        if other == spell then return true end
    end
    return false
end

return Shapes
