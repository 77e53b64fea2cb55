-- What the player has chosen for this device. The client keeps it over restarts.

local Settings = {}

local parameters = {music = "music_bus_vol", sound = "sound_bus_vol"} -- of the sound banks
local usual = 80

-- From 0 to 100.
function Settings.Volume(kind) return SavedSettings.GetInt(kind .. "Volume", usual) end

function Settings.SetVolume(kind, volume)
    SavedSettings.SetInt(kind .. "Volume", volume)
    TarnGame.WwiseManager.Instance:SetRTPCValue(parameters[kind], volume)
end

-- From 0, the fastest, to 3, the finest.
function Settings.Quality() return SavedSettings.GetInt("quality", PerformanceManager.Instance:CurrentQuality()) end

function Settings.SetQuality(level)
    SavedSettings.SetInt("quality", level)
    PerformanceManager.Instance:SetQuality(level)
end

-- What he has never chosen stays as the client has it.
function Settings.Apply()
    for kind, parameter in pairs(parameters) do TarnGame.WwiseManager.Instance:SetRTPCValue(parameter, Settings.Volume(kind)) end
    if SavedSettings.HasKey "quality" then PerformanceManager.Instance:SetQuality(Settings.Quality()) end
end

return Settings
