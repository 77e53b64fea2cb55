-- What an item is: its picture, what it does, and what it is worth. It opens with the item's id.

local Hero = require "Game/Hero"
local Items = require "Game/Items"

local ItemTipWindow = {}
ItemTipWindow.__index = ItemTipWindow

local margin = 200 -- of the panel, above and below the text

function ItemTipWindow.new() return setmetatable({}, ItemTipWindow) end

function ItemTipWindow:OnInit()
    self.uiEventRegister:AddRawClick(self.close, function() UIManager.Instance:CloseWindow(true, "ItemTipWindow") end)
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

function ItemTipWindow:OnOpen(id)
    local row, tables = Hero.RowOf(id), StaticDataManager.Instance.DataCenter
    if not row then return UIManager.Instance:CloseWindow(true, "ItemTipWindow") end
    local isEquip = tables.itemTable:findItemWithId(id) == nil
    UIHelper.SetIconImage(self.icon.transform, row.IconUrl)
    self.name.text = "<color=" .. Items.ColorOf(row) .. ">" .. row.ItemName .. "</color>"
    self.kind.text = (isEquip and "装备" or "物品") .. (row.RequireLevel > 1 and "  需要 " .. row.RequireLevel .. " 级" or "")
    local lines = isEquip and Attributes(row) or {}
    lines[#lines + 1] = row.ItemDes
    if row.Price > 0 then lines[#lines + 1] = "<color=#f0c040>价值 " .. row.Price .. " 金币</color>" end
    self.text.text = table.concat(lines, "\n")
    self.panel.transform.size = Vector2(520, self.text.preferredHeight + margin)
end

return ItemTipWindow
