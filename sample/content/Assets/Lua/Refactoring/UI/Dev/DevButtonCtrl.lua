-- Always in sight for developers who have asked for it, whatever window is open.

local DevButton = {}

function DevButton:OnInit()
    self.uiEventRegister:AddRawClick(self.open, function() UIManager.Instance:Show "DevMenu" end)
end

function DevButton:OnOpen() end

return DevButton
