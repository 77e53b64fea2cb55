-- What the players carry, wear, buy and sell.

local Clients = require "clients"
local Clock = require "clock"
local Event = require "Game/Event"
local Heroes = require "heroes"
local Prices = require "Game/Prices"
local Shapes = require "Game/Shapes"
local Tables = require "tables"
local World = require "world"

local slots, mostInSlot = 48, 99
local gold, gem = 1, 2 -- money is an item, too
local weapon, clothes = 1, 2
local slotOf = {etWeapon = weapon, etChest = clothes}
local town = 1001

local Bags = {onWhistle = Event()} -- hero, kind of pet, whether it is to come
local items, equips, goods = Tables.Read "itemTable", Tables.Read "equipTable", Tables.Read "shopGoodsTable"

local function RowOf(id) return items[id] or equips[id] end

function Bags.Send(hero)
    if not hero.client then return end
    local list = {}
    for slot, entry in pairs(hero.bag) do list[#list + 1] = {slot = slot, id = entry.id, count = entry.count} end
    table.sort(list, function(a, b) return a.slot < b.slot end)
    Clients.Send(hero.client, "Bag", {items = list, slots = slots, equips = hero.equips})
    Heroes.SendState(hero)
    Heroes.onGain(hero)
end

-- Whether all of it has found a place; otherwise nothing is taken.
function Bags.Give(hero, id, count)
    if id == gold then hero.gold = hero.gold + count end
    if id == gem then hero.gems = hero.gems + count end
    if id == gold or id == gem then return true end
    if not hero.bag then return false end -- a player of the server's own
    local most, left, plan = equips[id] and 1 or mostInSlot, count, {}
    local function Fill(isWanted)
        for slot = 1, slots do
            local entry = hero.bag[slot]
            local room = most - (entry and entry.count or 0)
            if left > 0 and room > 0 and isWanted(entry) then
                plan[slot] = math.min(room, left)
                left = left - plan[slot]
            end
        end
    end
    Fill(function(entry) return entry and entry.id == id end)
    Fill(function(entry) return not entry end)
    if left > 0 then return false end
    for slot, more in pairs(plan) do
        hero.bag[slot] = {id = id, count = more + (hero.bag[slot] and hero.bag[slot].count or 0)}
    end
    Bags.Send(hero)
    return true
end

function Bags.HasFree(hero, count)
    for slot = 1, slots do count = count - (hero.bag[slot] and 0 or 1) end
    return count <= 0
end

Heroes.onCreated:Add(function(hero)
    hero.bag = {{id = 1100001, count = 5}, {id = 1100003, count = 1}}
end)
Heroes.onEntered:Add(Bags.Send)

-- The entry of a slot that holds at least so many.
local function EntryOf(client, slot, count)
    local hero = World.HeroOf(client)
    local entry = hero.bag[slot]
    if entry and RowOf(entry.id) and count >= 1 and entry.count >= count then return hero, entry end
end

local function TakeOut(hero, slot, count)
    local entry = hero.bag[slot]
    entry.count = entry.count - count
    if entry.count == 0 then hero.bag[slot] = nil end
end

-- What using an item does; it says whether the item is used up. Mounts and pets come when `isOn`, and go when not.
local uses = {
    hp = function(hero, item)
        if hero.hp <= 0 or hero.hp == hero.maxHp or Clock.Now() < (hero.thirsty or 0) then return false end
        hero.thirsty = Clock.Now() + (Tables.List(item.CoolDownValue)[1] or 0)
        local before = hero.hp
        hero.hp = math.min(before + item.Param1, hero.maxHp)
        World.TellHealth(hero, hero.hp - before)
        return true
    end,
    scroll = function(hero)
        if hero.hp <= 0 then return false end
        World.EnterBirthPlace(hero, town)
        return true
    end,
    mount = function(hero, item, isOn)
        local mount = isOn and hero.hp > 0 and not Shapes.Of(hero.auras) and item.Param1 or 0
        if hero.mount ~= mount then Heroes.Ride(hero, mount) end
        return false
    end,
    pet = function(hero, item, isOn)
        Bags.onWhistle(hero, item.Param1, isOn)
        return false
    end,
}

local function Wear(hero, slot, entry)
    local row = equips[entry.id]
    local place = slotOf[row.EquipType]
    if not place or hero.level < (row.RequireLevel or 0) then return end
    local old = hero.equips[place]
    hero.bag[slot] = old ~= 0 and {id = old, count = 1} or nil
    hero.equips[place] = entry.id
    Heroes.CountUp(hero)
    World.ShowChange(hero)
end

function Clients.handlers.UseItem(client, message)
    local hero, entry = EntryOf(client, message.slot, 1)
    if not hero then return end
    if equips[entry.id] then
        Wear(hero, message.slot, entry)
    else
        local item = items[entry.id]
        local use = uses[item.SubType]
        if use and hero.level >= (item.RequireLevel or 0) and use(hero, item, message.isOn) then TakeOut(hero, message.slot, 1) end
    end
    Bags.Send(hero)
end

function Clients.handlers.TakeOff(client, message)
    local hero = World.HeroOf(client)
    local id = hero.equips[message.place]
    if not id or id == 0 or not Bags.Give(hero, id, 1) then return end
    hero.equips[message.place] = 0
    Heroes.CountUp(hero)
    World.ShowChange(hero)
    Bags.Send(hero)
end

-- Merchants don't take what has no price: whistles and bells stay with their owners.
function Clients.handlers.Sell(client, message)
    local hero, entry = EntryOf(client, message.slot, message.count)
    local price = hero and RowOf(entry.id).Price
    if not price then return end
    hero.gold = hero.gold + Prices.ForSale(price, message.count)
    TakeOut(hero, message.slot, message.count)
    Bags.Send(hero)
end

local purse = {gold = "gold", gem = "gems"}
function Clients.handlers.Buy(client, message)
    local hero, wanted = World.HeroOf(client), goods[message.goods]
    Clients.Check(wanted, "nobody sells that")
    local money, price = purse[wanted.CostType], wanted.CostValue * message.count
    if message.count < 1 or message.count > mostInSlot or hero[money] < price then return end
    if not Bags.Give(hero, wanted.ItemId, message.count) then return end
    hero[money] = hero[money] - price
    Bags.Send(hero)
end

return Bags
