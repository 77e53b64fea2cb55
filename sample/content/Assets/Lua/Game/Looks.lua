-- How a hero looks beside his class and sex: his face, his hair and what he wears, each a number from 1. The player chooses
-- them when he makes the role; the server, which reads this file, too, keeps them.

local Looks = {
    parts = {"face", "hair", "clothes"},
    choices = 3, -- of each
    firstEquips = {[0] = {104, 0}, [1] = {101, 0}}, -- by class: weapon, clothes
}

-- Whoever hasn't chosen.
function Looks.Plain() return {face = 1, hair = 1, clothes = 1} end

function Looks.IsWhole(look)
    for _, part in ipairs(Looks.parts) do
        local choice = look[part] or 0
        if choice < 1 or choice > Looks.choices then return false end
    end
    return true
end

-- The rest is for the client. Clothes are rows in the table of fashions.
function Looks.ClothesOf(look) return 400000 + look.clothes end

-- What a model is made of, from what the server tells of a player. In the tables each face is a shape of its own. Armour is
-- worn over the clothes.
function Looks.Record(player)
    local LookOf = require "Game/Items".LookOf
    local look = player.look and Looks.IsWhole(player.look) and player.look or Looks.Plain()
    local data = SyncRoleData()
    data.role_class, data.role_sex = player.role, player.sex
    data.role_shape, data.role_face, data.role_hair = look.face, look.face, look.hair
    local weapon, armour = LookOf(player.equips[1]), LookOf(player.equips[2])
    data.clothes_id, data.horcruxes_id = armour ~= 0 and armour or Looks.ClothesOf(look), weapon
    return data
end

return Looks
