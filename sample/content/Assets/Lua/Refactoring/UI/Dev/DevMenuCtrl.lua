-- The developers' tools. Each takes the menu's place; the showcase even that of the game, which begins anew afterwards.

local Panel = require "Game/Panel"

local DevMenu = {}

local windows = {viewer = "DevCharacterViewer", bundles = "DevBundleWatcher", load = "DevLoad"}

function DevMenu:OnInit()
    local events = self.uiEventRegister
    events:AddRawClick(self.showcase, function() FirstScene.ChangeTo "Showcase" end)
    for name, window in pairs(windows) do
        events:AddRawClick(self[name], function() UIManager.Instance:Show(window) end)
    end
end

return Panel(DevMenu)
