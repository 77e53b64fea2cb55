-- The window of the player's pet or mount. It stands in the showroom, whose picture the window shows; a finger turns it.

local Hero = require "Game/Hero"
local Items = require "Game/Items"
local Panel = require "Game/Panel"

-- What calls it, its shot, the words for a call and for sending it away, and how to come by it.
local kinds = {
    pet = {window = "PetWindow", item = 1100020, shot = 1, call = "召唤", dismiss = "收回",
        way = "米拉会把哨子送给替她采药的人。"},
    mount = {window = "MountWindow", item = 1100021, shot = 2, call = "骑上", dismiss = "下来",
        way = "解开森林里石碑的谜，铃就是你的。"},
}

local function Show(kind, studio, id)
    if kind == "pet" then studio:SelectPet(id, id, false, false) else studio:SelectDriveMount(id, false, false) end
end

return function(name)
    local kind = kinds[name]
    local Window = {hears = {{Hero.onBag, "ShowState"}}}

    function Window:OnInit()
        self.uiEventRegister:AddClick(self.use, function()
            Hero.Use(self.slot)
            self:Close()
        end)
    end

    function Window:OnOpen()
        local row, studios = Hero.RowOf(kind.item), TeleStudioManager.Instance
        studios:EnterSimulateScene(kind.window)
        local studio = studios:GetTeleStudioSimulation()
        studio:EnterIntoRoom(0)
        studio:SelectRenderTexture(0)
        studio:SelectStudioConfig(kind.shot)
        Show(name, studio, row.Param1)
        self.turner.targetTransform = studio.seat
        Items.Show(self.icon, row)
        local who = StaticDataManager.Instance.DataCenter[name .. "Table"]:findItemWithId(row.Param1)
        self.name.text = "<color=" .. Items.ColorOf(row) .. ">" .. who.name .. "</color>"
        self:ShowState()
    end

    function Window:OnClose()
        self.turner.targetTransform = nil
        TeleStudioManager.Instance:LeaveSimulateScene(kind.window)
    end

    function Window:ShowState()
        self.slot = Hero.SlotOf(kind.item)
        local row, isOwn = Hero.RowOf(kind.item), self.slot ~= nil
        self.state.text = isOwn and row.ItemName or "还不是你的"
        self.text.text = row.ItemDes .. (isOwn and "" or "\n\n" .. kind.way)
        self.use.interactable = isOwn
        self.useText.text = isOwn and Hero.isThere[name]() and kind.dismiss or kind.call
    end

    return Panel(Window)
end
