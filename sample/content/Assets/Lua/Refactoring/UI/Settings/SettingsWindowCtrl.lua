-- How fine the picture is, how loud music and sounds are, and the way back to the log-in.

local Panel = require "Game/Panel"
local Session = require "Network/Session"
local Settings = require "Game/Settings"

local SettingsWindow = {}

function SettingsWindow:OnInit()
    local events = self.uiEventRegister
    events:AddTabGroupChange(self.quality, function(tab) Settings.SetQuality(tonumber(tab.name:match "%d")) end)
    for _, kind in ipairs {"music", "sound"} do
        events:AddSliderChange(self[kind], function(volume)
            Settings.SetVolume(kind, volume)
            self:ShowVolume(kind)
        end)
    end
    events:AddClick(self.leave, function() self:Leave() end)
end

function SettingsWindow:OnOpen()
    self.quality:SetTabOn(Settings.Quality() + 1)
    for _, kind in ipairs {"music", "sound"} do
        self[kind].value = Settings.Volume(kind)
        self:ShowVolume(kind)
    end
    self.isSure = false
    self.leaveText.text = "返回登录"
end

function SettingsWindow:ShowVolume(kind) self[kind .. "Text"].text = tostring(Settings.Volume(kind)) end

-- A slip shouldn't cost him his place, so he is asked once more.
function SettingsWindow:Leave()
    if self.isSure then
        self:Close()
        return Session.End()
    end
    self.isSure = true
    self.leaveText.text = "真的离开？"
end

return Panel(SettingsWindow)
