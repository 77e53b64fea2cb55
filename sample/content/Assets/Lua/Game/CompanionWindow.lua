-- The window of the player's pet or mount. It stands in the showroom, whose picture the window shows; a finger turns it.

local Addons = require "Game/Addons"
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

local hints = {missing = "它还在远方", onProgress = "它正从远方赶来", error = "它没有找到路"}

return function(name)
    local kind = kinds[name]
    local Window = {hears = {{Hero.onBag, "ShowState"}, {Addons.onChanged, "ShowFigure"}}}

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
        self.studio, self.isShown = studio, false
        self:ShowFigure()
        Items.Show(self.icon, row)
        local who = StaticDataManager.Instance.DataCenter[name .. "Table"]:findItemWithId(row.Param1)
        self.name.text = "<color=" .. Items.ColorOf(row) .. ">" .. who.name .. "</color>"
        self:ShowState()
    end

    -- A mount may have to be fetched first.
    function Window:ShowFigure()
        local isHere = name ~= "mount" or Addons.AreHere()
        self.hint.text = isHere and "拖动旋转" or hints[Addons.state] or ""
        if not isHere or self.isShown then return end
        self.isShown = true
        Show(name, self.studio, Hero.RowOf(kind.item).Param1)
        self.turner.targetTransform = self.studio.seat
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
