-- What places add to the picture: rain, and colours of their own.

local Scenery = {}

-- `bank` has the sound of the rain.
local function BeginRain(bank)
    local object = SceneObject.FindByName "rain"
    if not object then return end
    local rain = object:GetComponent(RainManager)
    rain:PreGenerateMesh()
    object:GetComponent(MeshRenderer).mesh = rain:GetPreGennedMesh()
    TarnGame.WwiseManager.Instance:PostEventCoroutine(bank, "Play_Rain", object)
end

-- Moonlight lies on the old stones, and whoever is dead sees no colours.
local moonlight, grey = ColorFilter.filters.BlueLagoon, ColorFilter.filters.BlackAndWhite_Orange
local lights, strengths = {[1004] = moonlight}, {[moonlight] = 0.6, [grey] = 0.85}
local shown, isDead

local function ShowColors()
    local wanted = isDead and grey or lights[LevelManager.Instance.CurrentLevelId]
    local rig = CameraManager.Instance.PlayerCamera
    if wanted == shown or not rig then return end
    CameraManager.Instance:ToggleColorPP(wanted or shown, wanted ~= nil, rig.Camera, FadeMode.Normal, strengths[wanted or shown], false, false)
    shown = wanted
end

function Scenery.Begin(bank)
    shown, isDead = nil, false -- a new level begins without
    BeginRain(bank)
    ShowColors()
end

function Scenery.OnSwitchPlane() ShowColors() end

function Scenery.ShowDeath(isShown)
    isDead = isShown
    ShowColors()
end

return Scenery
