-- What places add to picture and sound: rain, a brook, and colours of their own.

local Session = require "Network/Session"
local World = require "Game/World"

local Scenery = {}

local sounds = {rain = "Play_Rain", brook = "Play_Brook"} -- of these objects; the level's bank has them

local function BeginRain()
    local object = SceneObject.FindByName "rain"
    if not object then return end
    local rain = object:GetComponent(RainManager)
    rain:PreGenerateMesh()
    object:GetComponent(MeshRenderer).mesh = rain:GetPreGennedMesh()
end

local function BeginSounds(bank)
    for name, event in pairs(sounds) do
        local object = SceneObject.FindByName(name)
        if object then TarnGame.WwiseManager.Instance:PostEventCoroutine(bank, event, object) end
    end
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
    BeginRain()
    BeginSounds(bank)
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
