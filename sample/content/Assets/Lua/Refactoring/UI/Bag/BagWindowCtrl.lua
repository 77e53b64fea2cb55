-- What the player carries, by kind. A tap on an item tells what it is and what he can do with it.

local Hero = require "Game/Hero"
local Items = require "Game/Items"
local Panel = require "Game/Panel"

local BagWindow = {places = {}, shown = {}, hears = {{Hero.onBag, "Refresh"}, {Hero.onState, "ShowMoney"}}}

local kinds = {equips = "itEquip", potions = "itConsume", materials = "itMaterial"} -- by tab

function BagWindow:OnInit()
    self.uiEventRegister:AddTabGroupChange(self.tabs, function(tab) self:Choose(kinds[tab.name]) end)
    self.list:InitLuaScript(self)
end

-- With all that he has: a kind that he looked at before may be empty.
function BagWindow:OnOpen()
    self.tabs:SetTabOn(1)
    self:Refresh()
    self.list:ScrollToTop()
end

function BagWindow:Choose(kind)
    self.kind = kind
    self:Refresh()
    self.list:ScrollToTop()
end

function BagWindow:ShowMoney()
    self.gold.text, self.gems.text = tostring(Hero.state.gold), tostring(Hero.state.gems)
end

-- With all kinds each item stays in its place.
function BagWindow:Refresh()
    self.shown = {}
    for _, item in ipairs(Hero.items) do
        local place = not self.kind and item.slot or Hero.RowOf(item.id).Type == self.kind and #self.shown + 1
        if place then self.shown[place] = item end
    end
    self.room.text = "已用 " .. #Hero.items .. " / " .. Hero.slots
    self:ShowMoney()
    self.list.m_numRows = math.ceil(Hero.slots / self.list.m_numColumns)
    self.list:ReloadData()
end

function BagWindow:UpdateCell(cell, row, column)
    local item = self.shown[row * self.list.m_numColumns + column + 1]
    if not self.places[cell] then
        self.uiEventRegister:AddRawClick(cell:GetComponent(Button), function() self:Tap(cell) end)
    end
    self.places[cell] = item or {}
    cell:GetComponent(GuideNode).buttonId = item and item.id or 0
    Items.Show(cell.sceneObject, item and Hero.RowOf(item.id), item and item.count)
end

function BagWindow:Tap(cell)
    local item = self.places[cell]
    if item.id then UIManager.Instance:OpenWindow(true, "ItemTipWindow", item.id, {slot = item.slot, count = item.count, beside = cell.transform}) end
end

return Panel(BagWindow)
