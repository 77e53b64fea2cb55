-- What the player knows of his own role: how far he has come, what he carries and wears. The server tells all of it.

local Event = require "Game/Event"
local Link = require "Network/Link"

local Hero = {
    state = {level = 1, exp = 0, neededExp = 1, gold = 0, gems = 0, attack = 0, defence = 0, hp = 1, maxHp = 1, energy = 100},
    items = {}, -- in the order of their slots: {slot, id, count}
    slots = 0,
    equips = {0, 0}, -- weapon, clothes
    onState = Event(),
    onBag = Event(),
}

-- The row of an item, whatever table it is in.
function Hero.RowOf(id) return ItemManager.GetItemDataWithId(id) end

function Hero.CountOf(id)
    local count = 0
    for _, item in ipairs(Hero.items) do count = count + (item.id == id and item.count or 0) end
    return count
end

-- What a merchant pays for so many.
function Hero.WorthOf(row, count) return math.floor(row.Price * count / 4 + 0.5) end

function Hero.Use(slot) Link.Send("UseItem", {slot = slot}) end
function Hero.TakeOff(place) Link.Send("TakeOff", {place = place}) end
function Hero.ThrowAway(slot, count) Link.Send("ThrowAway", {slot = slot, count = count}) end
function Hero.Buy(goods, count) Link.Send("Buy", {goods = goods, count = count}) end
function Hero.Sell(slot, count) Link.Send("Sell", {slot = slot, count = count}) end

Link.On("State", function(message)
    Hero.state = message
    Hero.onState()
end)

Link.On("Bag", function(message)
    Hero.items, Hero.slots, Hero.equips = message.items, message.slots, message.equips
    Hero.onBag()
end)

return Hero
