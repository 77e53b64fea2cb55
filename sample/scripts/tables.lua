-- Prints what stands in the design tables, texts in both written forms of Chinese, and chat lines as others read them:
--     ./play --headless --seconds 5 --run sample/scripts/tables.lua
local function PrintRows(tables)
    local potion = tables.itemTable:findItemWithId(1100001)
    print(potion.ItemName, potion.ItemDes, potion.Price)
    for _, goods in tables.shopGoodsTable:GetShopGoodsListByShopId(50):Each() do
        local item = tables.itemTable:findItemWithId(goods.ItemId) or tables.equipTable:findItemWithId(goods.ItemId)
        print(goods.ShopName, item.ItemName, goods.CostValue)
    end
    for _, id in tables.spawnTable:FindGroup(1002).groupedElements:Each() do
        local spawn = tables.spawnTable:findItemWithId(id)
        local npc = tables.npcTable:findItemWithId(spawn.ObjectId)
        if npc then print("1002", npc.npcName, spawn.SpawnCount) end
    end
end

local function PrintTexts()
    local texts = LanguageManager.Instance
    for language = 1, 0, -1 do
        texts.langugeType = language
        print(texts:GetContentById "Welcome", texts:GetContentById "quest_wolves_do", texts:GetContentById "no such text")
    end
end

local function PrintChat(words)
    words:OnInitOld()
    words:InitFilter()
    while words.is_init == 0 do WaitFrames(1) end -- a thread makes the expressions ready
    for _, line in ipairs { "大家好", "卖 金币 b a d w o r d!", "Baaad word, 外 挂" } do
        print(line, words:Is(line), words:Filter(line, "*"), words:StringFilter(line))
    end
end

StartRoutine(function()
    local data = StaticDataManager.Instance
    while not data.AllDataOk do WaitFrames(1) end
    data:InitAllTables() -- as the first level does
    PrintRows(data.DataCenter)
    PrintTexts()
    PrintChat(data.DataCenter.tabooTable)
end)
