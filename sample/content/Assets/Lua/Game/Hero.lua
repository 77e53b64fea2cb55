-- What the player knows of his own role: how far he has come, what he carries and wears. The server tells all of it.

local Addons = require "Game/Addons"
local Event = require "Game/Event"
local Game = require "Game/Game"
local Link = require "Network/Link"

local Hero = {
    onState = Event(),
    onBag = Event(),
    onRest = Event(), -- he has used something that now needs its time
}
local levelUpEffect = 300
local used, again -- what he wants to use; by group of things: when they can be used again

-- So it is until the server has told more.
local function Forget()
    Hero.uid = nil -- whose state it is
    Hero.state = {level = 1, exp = 0, neededExp = 1, gold = 0, gems = 0, attack = 0, defence = 0, hp = 1, maxHp = 1, energy = 100}
    Hero.items = {} -- in the order of their slots: {slot, id, count}
    Hero.slots = 0
    Hero.equips = {0, 0} -- weapon, clothes
    used, again = nil, {}
end
Forget()
Game.onLogin:Add(Forget)

-- The row of something that can be carried. Money and looks have rows, too, and a newer server may tell of any.
function Hero.RowOf(id)
    if not id or id <= 0 or id >= 2 ^ 31 then return end
    local tables = StaticDataManager.Instance.DataCenter
    local row = tables.itemTable:findItemWithId(id) or tables.equipTable:findItemWithId(id)
    return row and row.IconUrl ~= "" and row or nil
end

-- Where in his bag he has one; nil without.
function Hero.SlotOf(id)
    for _, item in ipairs(Hero.items) do
        if item.id == id then return item.slot end
    end
end

-- Without an id: of all together.
function Hero.CountOf(id)
    local count = 0
    for _, item in ipairs(Hero.items) do count = count + ((not id or item.id == id) and item.count or 0) end
    return count
end

-- A mount or a pet comes, or goes when it is there. The server hears which is wanted, so that asking again does no harm.
Hero.isThere = {
    mount = function() return EntityManager.Instance.MainRole:HasMount() end,
    pet = function() return require "Game/World".PetOf(EntityManager.Instance.MainRole.UID) ~= nil end,
}
function Hero.Use(slot)
    local items, isOn = StaticDataManager.Instance.DataCenter.itemTable, nil
    for _, item in ipairs(Hero.items) do
        if item.slot == slot then
            used = {id = item.id, count = Hero.CountOf(item.id)}
            local row = items:findItemWithId(item.id)
            local IsThere = row and Hero.isThere[row.SubType]
            if IsThere then isOn = not IsThere() end
            if isOn and row.SubType == "mount" and require "Game/Skills".Shape() then return require "Game/Tips".Show "这个样子可骑不了鹿" end
            if isOn and row.SubType == "mount" and not Addons.AreHere() then return UIManager.Instance:Show("AddonWindow", slot) end
        end
    end
    Link.Send("UseItem", {slot = slot, isOn = isOn})
end

-- The seconds until a thing can be used, and how many they were.
function Hero.Rest(row)
    local entry = again[row.CoolDownGroup[0]]
    if not entry then return 0, 0 end
    return math.max(entry.at - Time.now, 0), entry.seconds
end

function Hero.TakeOff(place) Link.Send("TakeOff", {place = place}) end
function Hero.Buy(goods, count) Link.Send("Buy", {goods = goods, count = count}) end
function Hero.Sell(slot, count) Link.Send("Sell", {slot = slot, count = count}) end

-- Of the same hero as before; whoever plays another one has gained nothing.
Link.On("State", function(message)
    local role, before = EntityManager.Instance.MainRole, Hero.state
    local uid = role and role.UID
    if uid and uid == Hero.uid and message.level > before.level then
        require "Game/Tips".Celebrate("升到 " .. message.level .. " 级", "攻击 " .. message.attack .. "　防御 " .. message.defence .. "　生命 " .. message.maxHp)
        TarnGame.EffectManager.Instance:CreateEffectWithoutSkill(levelUpEffect, uid, uid, nil)
    end
    Hero.uid, Hero.state = uid, message
    Hero.onState()
end)

local places = {etWeapon = 1, etChest = 2}

-- What has come to him and would suit him better than what he wears.
local function TellOfBetter(had)
    for _, item in ipairs(Hero.items) do
        local row = not had[item.id] and StaticDataManager.Instance.DataCenter.equipTable:findItemWithId(item.id)
        local worn = row and Hero.RowOf(Hero.equips[places[row.EquipType]] or 0)
        if row and row.RequireLevel <= Hero.state.level and row.EquipLevel > (worn and worn.EquipLevel or 0) then
            require "Game/Tips".Show(row.ItemName .. " 比身上的更好，打开背包换上吧")
        end
    end
end

Link.On("Bag", function(message)
    local had = {}
    for _, item in ipairs(Hero.items) do had[item.id] = true end
    for _, id in ipairs(Hero.equips) do had[id] = true end
    local isFirst, count = Hero.slots == 0, Hero.CountOf()
    Hero.items, Hero.slots, Hero.equips = {}, message.slots, message.equips
    for _, item in ipairs(message.items) do
        if Hero.RowOf(item.id) then Hero.items[#Hero.items + 1] = item end
    end
    if not isFirst and not require "Game/Guides".IsAhead "Bag" then TellOfBetter(had) end
    if not isFirst and Hero.CountOf() > count then require "Game/Sounds".Play "Play_UI_gain" end
    local row = used and Hero.CountOf(used.id) < used.count and Hero.RowOf(used.id)
    used = nil
    if row and row.Type == "itConsume" and row.CoolDownValue[0] > 0 then
        again[row.CoolDownGroup[0]] = {at = Time.now + row.CoolDownValue[0], seconds = row.CoolDownValue[0]}
        Hero.onRest()
    end
    Hero.onBag()
end)

return Hero
