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
-- All these views lie in the same filter, so one fades before the next comes.
local ring, blessing, fadePace = 1004, 1, 0.8
local souls, moonlight, grey = "souls", ColorFilter.filters.BlueLagoon, ColorFilter.filters.BlackAndWhite_Orange
local strengths = {[souls] = 1, [moonlight] = 0.8, [grey] = 0.85}
local shown, isDead, change = nil, false, nil

local function Wanted()
    if isDead then return grey end
    if LevelManager.Instance.CurrentLevelId ~= ring then return nil end
    local me = Session.self and World.known[Session.self.uid]
    return me and me.auras and me.auras[blessing] and souls or moonlight
end

local function Toggle(view, isOn, isNight)
    local cameras = CameraManager.Instance
    ShaderGlobals.SetFloat("_Night", (isNight or view == moonlight) and 1 or 0)
    if view == souls then return cameras:ToggleSoulCamera(isOn, false, false) end
    cameras:ToggleColorPP(view, isOn, cameras.PlayerCamera.Camera, FadeMode.Normal, strengths[view], false, false)
end

local function ShowColors()
    if change or shown == Wanted() or not CameraManager.Instance.PlayerCamera then return end
    change = StartRoutine(function()
        while shown ~= Wanted() do
            local isNight = shown == moonlight and Wanted() == souls -- one comes out of the other
            if isNight then shown = nil end
            local view, isOn = shown or Wanted(), shown == nil
            shown = isOn and view or nil
            Toggle(view, isOn, isNight)
            Wait(strengths[view] / fadePace)
        end
        change = nil
    end)
end

function Scenery.Begin(bank)
    if change then StopRoutine(change) end
    shown, isDead, change = nil, false, nil -- a new level begins without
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
