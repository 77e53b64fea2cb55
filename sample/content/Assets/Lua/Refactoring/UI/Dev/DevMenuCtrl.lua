-- The developers' tools. Each takes the menu's place; the showcase even that of the game, which begins anew afterwards.

local Appear = require "Game/Appear"

local DevMenu = {}

local windows = {viewer = "DevCharacterViewer", bundles = "DevBundleWatcher", load = "DevLoad"}

function DevMenu:OnInit()
    local events = self.uiEventRegister
    events:AddRawClick(self.close, function() UIManager.Instance:CloseCurrent "DevMenu" end)
    events:AddRawClick(self.showcase, function() FirstScene.ChangeTo "Showcase" end)
    for name, window in pairs(windows) do
        events:AddRawClick(self[name], function() UIManager.Instance:Show(window) end)
    end
end

function DevMenu:OnOpen() Appear(self) end

return DevMenu
