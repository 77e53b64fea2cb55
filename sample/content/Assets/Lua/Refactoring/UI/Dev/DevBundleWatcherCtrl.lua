-- What loading costs, for developers. The window's BundleWatcher does the work, also while the window is closed.

local Appear = require "Game/Appear"

local DevBundleWatcher = {}

function DevBundleWatcher:OnInit()
    self.uiEventRegister:AddRawClick(self.close, function() UIManager.Instance:CloseCurrent "DevBundleWatcher" end)
end

function DevBundleWatcher:OnOpen() Appear(self) end

return DevBundleWatcher
