-- Animals that follow their masters.

local Bags = require "bags"
local Clock = require "clock"
local World = require "world"

local petsFirst = 0xA0000000
local near = 60

local function Dismiss(hero)
    local pet = hero.follower
    hero.follower, World.beings[pet.uid] = nil, nil
    World.Leave(pet)
end

-- Whistles it up, or sends it away.
Bags.onWhistle:Add(function(hero, kind, isOn)
    if isOn == (hero.follower ~= nil) then return end
    if not isOn then return Dismiss(hero) end
    local pet, place = {uid = petsFirst + hero.uid, pet = kind, host = hero, hp = 1, maxHp = 1}, World.PlaceOf(hero)
    World.beings[pet.uid], hero.follower = pet, pet
    World.Enter(pet, place.level, place.x + near, place.y)
end)

World.onLeft:Add(function(being)
    if being.follower then World.Leave(being.follower) end
end)

Clock.Every(0.5, function()
    for _, pet in pairs(World.beings) do
        if pet.host and pet.place and pet.host.place and not World.IsNear(pet, pet.host, near * 1.5) then
            World.GoNear(pet, World.PlaceOf(pet.host), near, math.floor(pet.host.speed * 1.1))
        end
    end
end)
