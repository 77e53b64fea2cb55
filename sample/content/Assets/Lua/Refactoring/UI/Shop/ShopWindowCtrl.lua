-- What the merchant of the town sells. The player chooses something, and how many of it he wants.

local Amount = require "Game/Amount"
local Hero = require "Game/Hero"
local Items = require "Game/Items"
local Panel = require "Game/Panel"
local ShowChoice = require "Game/ShowChoice"

local ShopWindow = {cells = {}, groups = {}, hears = {{Hero.onBag, "Refresh"}, {Hero.onState, "Refresh"}}}

local shop, mostTabs, mostAtOnce = 50, 2, 99
local purses = {gold = {icon = "Assets/GameRoot/UI/Icon/gold.png", part = "gold", name = "金币"},
    gem = {icon = "Assets/GameRoot/UI/Icon/gem.png", part = "gems", name = "宝石"}}

-- The goods of each of its names, which are the tabs.
local function Groups()
    local groups, byName = {}, {}
    for _, goods in StaticDataManager.Instance.DataCenter.shopGoodsTable:GetShopGoodsListByShopId(shop):Each() do
        local group = byName[goods.ShopName]
        if not group then
            group = {name = goods.ShopName}
            byName[goods.ShopName], groups[#groups + 1] = group, group
        end
        group[#group + 1] = goods
    end
    return groups
end

function ShopWindow:OnInit()
    local events = self.uiEventRegister
    events:AddTabGroupChange(self.tabs, function(tab) self:ShowGroup(tonumber(tab.name:match "%d")) end)
    events:AddClick(self.buy, function() Hero.Buy(self.chosen.Id, self.amount.value) end)
    self.list:InitLuaScript(self)
    self.amount = Amount(self.amountPart, events, function() self:ShowPrice() end)
    self.groups = Groups()
    for number = 1, mostTabs do
        local tab, group = self.tabs.sceneObject:Find("tab" .. number), self.groups[number]
        tab:SetActive(group ~= nil)
        if group then tab:Find("text"):GetComponent(Text).text = group.name end
    end
    self:ShowGroup(1)
end

function ShopWindow:OnOpen() self:Choose(self.chosen) end

function ShopWindow:ShowGroup(number)
    self.group = self.groups[number]
    self.list.m_numRows = #self.group
    self:Choose(self.group[1])
    self.list:ScrollToTop()
end

function ShopWindow:UpdateCell(cell, row)
    local line = self.cells[cell]
    if not line then
        line = {}
        self.cells[cell] = line
        cell:InitLuaScript(line)
        line.uiEventRegister:AddRawClick(line.button, function() self:Choose(line.goods) end)
    end
    local goods = self.group[row + 1]
    local item = Hero.RowOf(goods.ItemId)
    line.goods = goods
    ShowChoice(line.plate, goods == self.chosen)
    Items.Show(line.item, item)
    line.name.text = "<color=" .. Items.ColorOf(item) .. ">" .. item.ItemName .. "</color>"
    line.kind.text = item.RequireLevel > 1 and "需要 " .. item.RequireLevel .. " 级" or item.Type == "itEquip" and "装备" or "道具"
    line.price.text = tostring(goods.CostValue)
    UIHelper.SetIconImage(line.priceIcon.transform, purses[goods.CostType].icon)
end

-- The chosen one

function ShopWindow:Choose(goods)
    self.chosen = goods
    self.list:ReloadData()
    local item, isEquip = Hero.RowOf(goods.ItemId), Hero.RowOf(goods.ItemId).Type == "itEquip"
    Items.Show(self.cell, item)
    self.name.text = "<color=" .. Items.ColorOf(item) .. ">" .. item.ItemName .. "</color>"
    self.text.text = item.ItemDes
    UIHelper.SetIconImage(self.priceIcon.transform, purses[goods.CostType].icon)
    self.amount:Begin(isEquip and 1 or mostAtOnce)
    self:Refresh()
end

function ShopWindow:Refresh()
    self.gold.text, self.gems.text = tostring(Hero.state.gold), tostring(Hero.state.gems)
    self.owned.text = "已有 " .. Hero.CountOf(self.chosen.ItemId)
    self:ShowPrice()
end

function ShopWindow:ShowPrice()
    local purse, price = purses[self.chosen.CostType], self.chosen.CostValue * self.amount.value
    local isEnough = Hero.state[purse.part] >= price
    self.price.text = "<color=" .. (isEnough and "#f4e6d8" or "#ff8a7a") .. ">" .. price .. "</color>"
    self.buy.interactable = isEnough
    self.buyText.text = isEnough and "购买" or purse.name .. "不足"
end

return Panel(ShopWindow)
