-- What the player carries. The list follows the search field; the goods that are chosen in it stand beside it. The parts
-- of the window are named in its template.

local BagWindow = {}
BagWindow.__index = BagWindow

local mostWeight = 100
local goods = { -- the server will tell these once it keeps them
    {id = 1100001, count = 12}, {id = 1100002, count = 3}, {id = 1100003, count = 1}, {id = 1100010, count = 27},
    {id = 1100001, count = 20}, {id = 1100010, count = 5}, {id = 1100003, count = 4}, {id = 1100002, count = 8},
}

local function RowOf(entry) return StaticDataManager.Instance.DataCenter.itemTable:findItemWithId(entry.id) end

function BagWindow.new() return setmetatable({}, BagWindow) end

function BagWindow:OnInit()
    local events = self.uiEventRegister
    events:AddRawClick(self.close, function() UIManager.Instance:CloseWindow(true, "BagWindow") end)
    events:AddEditChange(self.search, function() self:ShowList() end)
    events:AddClick(self.use, function() self:Take(1) end)
    events:AddClick(self.drop, function() self:Take(self.chosen.count) end)
end

function BagWindow:OnOpen()
    self.search.text = ""
    self:ShowList()
    self:Choose(goods[1])
end

function BagWindow:IconOf(item)
    return self.icons:Find(item.IconUrl:match "([^/]+)%.png$"):GetComponent(Image).sprite
end

function BagWindow:ShowWeight()
    local weight = 0
    for _, entry in ipairs(goods) do weight = weight + entry.count end
    self.weight.fillAmount = weight / mostWeight
    self.weightText.text = "负重 " .. weight .. " / " .. mostWeight
end

function BagWindow:Choose(entry)
    self.chosen = entry
    self.detail:SetActive(entry ~= nil)
    if not entry then return end
    local item = RowOf(entry)
    self.icon.sprite = self:IconOf(item)
    self.name.text = item.ItemName
    self.text.text = item.ItemDes
end

function BagWindow:ShowList()
    local rows = self.row.parent
    for _, row in rows.children:Each() do
        if row ~= self.row then row:DestroyNow() end
    end
    local wanted = self.search.text
    for _, entry in ipairs(goods) do
        local item = RowOf(entry)
        if item.ItemName:find(wanted, 1, true) then
            local row = Instantiate(self.row, rows)
            row:Find("icon"):GetComponent(Image).sprite = self:IconOf(item)
            row:Find("name"):GetComponent(Text).text = item.ItemName
            row:Find("count"):GetComponent(Text).text = "× " .. entry.count
            row:GetComponent(Button).onClick:Add(function() self:Choose(entry) end)
            row:SetActive(true)
        end
    end
    self:ShowWeight()
end

function BagWindow:Take(amount)
    local chosen = self.chosen
    chosen.count = chosen.count - amount
    if chosen.count <= 0 then
        for i, entry in ipairs(goods) do
            if entry == chosen then table.remove(goods, i) break end
        end
        self:Choose(goods[1])
    end
    self:ShowList()
end

return BagWindow
