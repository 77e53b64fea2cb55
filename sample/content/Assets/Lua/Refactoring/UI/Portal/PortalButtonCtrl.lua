-- An entry of the main window's menu: the one called "Bag" opens the "BagWindow".

local PortalButton = {}

function PortalButton:OnInit(controller)
    self.uiEventRegister:AddClick(controller:GetComponent(Button), function() UIManager.Instance:Show(controller.UIName .. "Window") end)
end

return PortalButton
