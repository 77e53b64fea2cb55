-- What the scripts let the player hear, and the ground that his steps sound like.

local Sounds = {}

-- At somebody's place, or everywhere alike.
function Sounds.Play(event, uid)
    local body = uid and EntityManager.Instance:FindActorTransform(uid)
    if uid and not body then return end
    TarnGame.WwiseManager.Instance:PostEvent(event, body and body.sceneObject)
end

-- By the names of what a level's ground is made of; all others are soft.
local grounds, soft = {bridge = "Stone"}, "Grass"
local groundLayer, pause = 2 ^ GameConst.Layers.Name.EditNav, 0.1

local function Below(place)
    local ground = Physics.Raycast(place + Vector3(0, 1, 0), Vector3(0, -1, 0), 3, groundLayer)
    return ground and grounds[ground.sceneObject.name] or soft
end

StartRoutine(function()
    while true do
        Wait(pause)
        local hero = EntityManager.Instance.MainRole
        local body = hero and EntityManager.Instance:FindActorTransform(hero.UID)
        if body then TarnGame.WwiseManager.Instance:SetSwitch("Ground", Below(body.position), body.sceneObject) end
    end
end)

return Sounds
