-- What places add to the picture: rain, and colours of their own.

local Session = require "Network/Session"
local World = require "Game/World"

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

-- Moonlight lies on the old stones; whom they have blessed sees souls there, and little else. Whoever is dead sees no colours.
local ring, blessing = 1004, 1
local moonlight, grey = ColorFilter.filters.BlueLagoon, ColorFilter.filters.BlackAndWhite_Orange
local lights, strengths = {[ring] = moonlight}, {[moonlight] = 0.6, [grey] = 0.85}
local shown, isDead, seesSouls = nil, false, false

local function CanSeeSouls()
    local me = Session.self and World.known[Session.self.uid]
    return not isDead and LevelManager.Instance.CurrentLevelId == ring and me ~= nil and me.auras ~= nil and me.auras[blessing] == true
end

local function ShowColors()
    local rig, sees = CameraManager.Instance.PlayerCamera, CanSeeSouls()
    if not rig then return end
    if sees ~= seesSouls then
        seesSouls, shown = sees, nil -- both views lie in the same filter
        CameraManager.Instance:ToggleSoulCamera(sees, false, false)
    end
    local wanted = isDead and grey or lights[LevelManager.Instance.CurrentLevelId]
    if sees or wanted == shown then return end
    CameraManager.Instance:ToggleColorPP(wanted or shown, wanted ~= nil, rig.Camera, FadeMode.Normal, strengths[wanted or shown], false, false)
    shown = wanted
end

function Scenery.Begin(bank)
    shown, isDead, seesSouls = nil, false, false -- a new level begins without
    BeginRain(bank)
    ShowColors()
end

function Scenery.OnSwitchPlane() ShowColors() end
World.onAuras:Add(function(uid)
    if Session.IsSelf(uid) then ShowColors() end
end)

function Scenery.ShowDeath(isShown)
    isDead = isShown
    ShowColors()
end

return Scenery
