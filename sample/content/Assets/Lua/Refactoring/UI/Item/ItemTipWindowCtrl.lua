-- What an item is: its picture, what it does, and what it is worth. It opens with the item's id, and for one that the
-- player has with where it is: {slot, count} in his bag or {place} among what he wears, and {beside}, what he has tapped.

local Amount = require "Game/Amount"
local Hero = require "Game/Hero"
local Items = require "Game/Items"
local Preview = require "Game/Preview"
local Prices = require "Game/Prices"

local ItemTipWindow = {}

local width, head, lookHeight, foot, amountHeight, buttonsHeight = 520, 168, 324, 32, 88, 96
local uses = {itEquip = "穿上", itConsume = "使用"}

local function Close() UIManager.Instance:CloseWindow(true, "ItemTipWindow") end

function ItemTipWindow:OnInit()
    local events = self.uiEventRegister
    events:AddRawClick(self.close, Close)
    events:AddClick(self.use, function()
        if self.from.place then Hero.TakeOff(self.from.place) else Hero.Use(self.from.slot) end
        Close()
    end)
    events:AddClick(self.sell, function()
        Hero.Sell(self.from.slot, self.amount.value)
        Close()
    end)
    self.amount = Amount(self.amountPart, events, function(count) self.sellText.text = "出售 +" .. Prices.ForSale(self.row.Price, count) end)
end

local function Attributes(row)
    local lines = {}
    for i = 0, row.BaseAttrId.Count - 1 do
        if row.BaseAttrId[i] ~= "" then
            lines[#lines + 1] = "<color=#7ddc7a>" .. LanguageManager.Instance:GetContentById(row.BaseAttrId[i]) .. " +" .. row.BaseAttrValueMax[i] .. "</color>"
        end
    end
    return lines
end

function ItemTipWindow:OnOpen(id, from)
    self.row, self.from = Hero.RowOf(id), from or {}
    if not self.row then return Close() end
    self:Describe(self.row)
    local isSeen = Preview.Show(self.row)
    self.look:SetActive(isSeen)
    local textTop = head + (isSeen and lookHeight or 0)
    self.text.transform.anchoredPosition = Vector2(0, -textTop)
    self.panel.transform.size = Vector2(width, textTop + self.text.preferredHeight + foot + self:ShowButtons())
    self:Place(self.from.beside)
end

function ItemTipWindow:OnClose() Preview.Hide() end

function ItemTipWindow:Describe(row)
    local isEquip, isAllowed = row.Type == "itEquip", Hero.state.level >= row.RequireLevel
    Items.Show(self.cell, row)
    self.name.text = "<color=" .. Items.ColorOf(row) .. ">" .. row.ItemName .. "</color>"
    self.kind.text = (isEquip and "装备" or "物品") ..
        (row.RequireLevel > 1 and "  <color=" .. (isAllowed and "#9fabc0" or "#ff8a7a") .. ">需要 " .. row.RequireLevel .. " 级</color>" or "")
    local lines = isEquip and Attributes(row) or {}
    lines[#lines + 1] = row.ItemDes
    if row.Price > 0 then lines[#lines + 1] = "<color=#f0c040>价值 " .. row.Price .. " 金币</color>" end
    self.text.text = table.concat(lines, "\n")
end

-- How much room they take.
function ItemTipWindow:ShowButtons()
    local row, from = self.row, self.from
    local use = from.place and "卸下" or from.slot and uses[row.Type]
    local isSold = from.slot ~= nil and row.Price > 0
    self.use.sceneObject:SetActive(use ~= nil)
    self.useText.text = use or ""
    self.use.interactable = Hero.state.level >= row.RequireLevel
    self.sell.sceneObject:SetActive(isSold)
    self.amountPart:SetActive(isSold and from.count > 1)
    self.amount:Begin(from.count or 1)
    return (self.amountPart.active and amountHeight or 0) + ((use or isSold) and buttonsHeight or 0)
end

-- In the middle, or on that side of what was tapped that has more room.
function ItemTipWindow:Place(target)
    local panel = self.panel.transform
    if not target then
        panel.anchoredPosition = Vector2(0, 0)
    else
        UIHelper.SetPopViewPosition(target, panel, nil, target.position.x < self.close.transform.position.x and 1 or -1, 0)
    end
end

return ItemTipWindow
