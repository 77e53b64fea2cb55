-- How windows show items.

local Items = {}

local mostItems = 10000000 -- a newer server may tell of any
local colors = {white = "#e3e8f0", green = "#7ddc7a", blue = "#6db6ff", purple = "#c79bff", orange = "#ffb45a"}

-- Of its name, by how good it is.
function Items.ColorOf(row) return colors[row.Color] or colors.white end

local function Part(text, from) return tonumber(text:sub(from, from + 1), 16) / 255 end

-- The same colour for a picture, as bright as wanted.
function Items.TintOf(row, light)
    local color = Items.ColorOf(row)
    return Color(Part(color, 2) * light, Part(color, 4) * light, Part(color, 6) * light)
end

-- How a weapon or clothes look when they are worn: a row of the table of fashions. 0 where there is nothing to see.
function Items.LookOf(id)
    if not id or id <= 0 or id > mostItems then return 0 end
    local look = StaticDataManager.Instance.DataCenter.fashionTable:findItemWithId(200000 + id)
    return look and look.Id or 0
end

-- In a copy of UI/Common/ItemCell.prefab. Without a row the place is empty.
function Items.Show(cell, row, count)
    local item = cell:Find "item"
    item:SetActive(row ~= nil)
    if not row then return end
    UIHelper.SetIconImage(item:Find("icon").transform, row.IconUrl)
    item:GetComponent(Image).color = Items.TintOf(row, 0.26)
    item:Find("edge"):GetComponent(Image).color = Items.TintOf(row, 0.62)
    item:Find("count"):GetComponent(Text).text = count and count > 1 and tostring(count) or ""
end

return Items
