-- What the player carries. The list follows the search field; the goods that are chosen in it stand beside it.

local BagWindow = {}

local path = "Assets/GameRoot/UI/Bag/BagWindow.prefab"
local mostWeight = 100
local goods = { -- the server will tell these once it keeps them
    {id = 1100001, count = 12}, {id = 1100002, count = 3}, {id = 1100003, count = 1}, {id = 1100010, count = 27},
    {id = 1100001, count = 20}, {id = 1100010, count = 5}, {id = 1100003, count = 4}, {id = 1100002, count = 8},
}
local window, loader, chosen

local function Part(place, class) return window:Find("panel/" .. place):GetComponent(class) end

local function RowOf(entry) return StaticDataManager.Instance.DataCenter.itemTable:findItemWithId(entry.id) end

local function IconOf(item)
    return window:Find("icons/" .. item.IconUrl:match "([^/]+)%.png$"):GetComponent(Image).sprite
end

local function ShowWeight()
    local weight = 0
    for _, entry in ipairs(goods) do weight = weight + entry.count end
    Part("weight/fill", Image).fillAmount = weight / mostWeight
    Part("weight/text", Text).text = "负重 " .. weight .. " / " .. mostWeight
end

local function Choose(entry)
    chosen = entry
    window:Find("panel/detail"):SetActive(entry ~= nil)
    if not entry then return end
    local item = RowOf(entry)
    Part("detail/icon", Image).sprite = IconOf(item)
    Part("detail/name", Text).text = item.ItemName
    Part("detail/text", Text).text = item.ItemDes
end

local function ShowList()
    local pattern = window:Find "panel/list/content/row"
    local rows = pattern.parent
    for _, row in rows.children:Each() do
        if row ~= pattern then row:DestroyNow() end
    end
    local wanted = Part("search", InputField).text
    for _, entry in ipairs(goods) do
        local item = RowOf(entry)
        if item.ItemName:find(wanted, 1, true) then
            local row = Instantiate(pattern, rows)
            row:Find("icon"):GetComponent(Image).sprite = IconOf(item)
            row:Find("name"):GetComponent(Text).text = item.ItemName
            row:Find("count"):GetComponent(Text).text = "× " .. entry.count
            row:GetComponent(Button).onClick:Add(function() Choose(entry) end)
            row:SetActive(true)
        end
    end
    ShowWeight()
end

local function Take(amount)
    chosen.count = chosen.count - amount
    if chosen.count <= 0 then
        for i, entry in ipairs(goods) do
            if entry == chosen then table.remove(goods, i) break end
        end
        Choose(goods[1])
    end
    ShowList()
end

function BagWindow.Open()
    if loader then return end
    loader = Corvel.AssetFileLoader.Load(path, function(isLoaded, template)
        if not isLoaded then return end
        window = template:Instantiate()
        Part("close", Button).onClick:Add(BagWindow.Close)
        Part("search", InputField).onValueChanged:Add(ShowList)
        Part("detail/use", Button).onClick:Add(function() Take(1) end)
        Part("detail/drop", Button).onClick:Add(function() Take(chosen.count) end)
        ShowList()
        Choose(goods[1])
    end)
end

function BagWindow.Close()
    if window then window:Destroy() end
    if loader then loader:Release() end
    window, loader, chosen = nil, nil, nil
end

return BagWindow
