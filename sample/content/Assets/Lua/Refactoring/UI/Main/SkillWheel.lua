-- What the right thumb fights with: the plain blow, and round it a wheel with the player's spells on one side and what he uses
-- on his way on the other. The plain blow is repeated while the finger stays; anything else begins when it is lifted, and a
-- spell that is held tells about itself.

local Hero = require "Game/Hero"
local Session = require "Network/Session"
local Skills = require "Game/Skills"
local Tips = require "Game/Tips"
local Window = require "Game/Window"

local between = 0.1 -- seconds between two tries of the plain blow
local quick = {"hp", "mount", "pet", "scroll"} -- what the wheel has room for, the most wanted first
local swing = 50 -- degrees by which a page comes in

-- One of the buttons. Each kind has Press, Release and Rest: the seconds until it can be used, and how many they were.

local Place = {}

function Place:Hold() end

function Place:ShowIcon(path) UIHelper.SetIconImage(self.icon, path) end

function Place:ShowRest()
    local rest, seconds = self:Rest()
    self.trigger:SkillBtnCDState(rest > 0, rest, rest / math.max(seconds, 1))
end

local function Kind() return setmetatable({}, {__index = Place}) end

local function NewPlace(kind, object, wheel)
    local place = setmetatable({object = object, wheel = wheel, trigger = object:GetComponent(MainUISkillBtnTrigger),
        icon = object:Find("icon").transform}, {__index = kind})
    place.trigger:RegisterCDComponents(object:Find("mask").transform, place.icon, object:Find("ready").transform, true)
    place.trigger:SetLuaPointerCallback(place, place.Press, place.Release, place.Hold)
    return place
end

local Blow = Kind()

function Blow:Press() self.isHeld, self.next = true, 0 end
function Blow:Release() self.isHeld = false end
function Blow:Rest() return 0, 0 end

local Spell = Kind()

function Spell:Press() InputManager.Instance:OnSkillBtnDown(self.spell, self.number) end
function Spell:Rest() return Skills.Rest(self.spell) end

function Spell:Hold()
    self.isHeld = true
    self.wheel:Describe(Skills.RowOf(self.spell))
end

function Spell:Release()
    local rest, input = self:Rest(), InputManager.Instance
    if not self.isHeld and rest == 0 and Skills.IsPaid(self.spell) then return input:OnSkillBtnUp(self.spell, false) end
    input:ResetSkillBtnClickState()
    if self.isHeld then return self.wheel:LetGo() end
    Tips.Show(rest > 0 and "技能还没有准备好" or "能量不足")
end

local Thing = Kind()

function Thing:Press() end
function Thing:Rest() return Hero.Rest(Hero.RowOf(self.item.id)) end

function Thing:Release()
    if self:Rest() > 0 then return Tips.Show "还要等一会儿" end
    if Hero.RowOf(self.item.id).SubType == "hp" and Hero.state.hp == Hero.state.maxHp then return Tips.Show "生命是满的" end
    Hero.Use(self.item.slot)
end

-- The wheel

local SkillWheel = {hears = {
    {Hero.onState, "ShowEnergy"}, {Hero.onBag, "ShowThings"}, {Hero.onRest, "ShowThings"}, {Skills.onRest, "ShowRest"},
    {Skills.onChanged, "ShowSpells"},
}}
SkillWheel.__index = SkillWheel

local function New(_, window)
    local object = window.skills
    local wheel = setmetatable({scroll = object:GetComponent(SkillCircleScroll), hint = window.spell, energy = 0, spells = {}, things = {}}, SkillWheel)
    wheel.orb, wheel.energyText = object:Find("orb/fill"):GetComponent(OrbFill), object:Find("orb/text"):GetComponent(Text)
    wheel.turn = object:Find "turn"
    wheel.blow = NewPlace(Blow, object:Find "attack", wheel)
    for number = 1, 3 do
        wheel.spells[number] = NewPlace(Spell, object:Find("wheel/spells/" .. number), wheel)
        wheel.things[number] = NewPlace(Thing, object:Find("wheel/things/" .. number), wheel)
        wheel.spells[number].number = number
    end
    window.uiEventRegister:AddClick(wheel.turn:GetComponent(Button), function() wheel.scroll:SetPage(wheel:IsSpells() and 2 or 1) end)
    return wheel
end

function SkillWheel:OnOpen()
    self:ShowSpells()
    self:ShowThings()
    self:ShowEnergy()
    self:ShowTurn()
end

function SkillWheel:OnClose() self:LetGo() end

function SkillWheel:ShowSpells()
    if not Session.self then return end
    local mine = Skills.Mine()
    self.blow.spell = mine[1]
    self.blow.object:SetActive(mine[1] ~= nil)
    if mine[1] then self.blow:ShowIcon(Skills.RowOf(mine[1]).icon) end
    for number, place in ipairs(self.spells) do
        place.spell = mine[number + 1]
        place.object:SetActive(place.spell ~= nil)
        if place.spell then
            place:ShowIcon(Skills.RowOf(place.spell).icon)
            place:ShowRest()
        end
    end
end

function SkillWheel:ShowRest(spell)
    for _, place in ipairs(self.spells) do
        if place.spell == spell then place:ShowRest() end
    end
    self:ShowEnergy()
end

-- Of each kind the best that he may use already.
function SkillWheel:ShowThings()
    local best = {}
    for _, item in ipairs(Hero.items) do
        local row = Hero.RowOf(item.id)
        local other = row and best[row.SubType]
        if row and row.RequireLevel <= Hero.state.level and not (other and other.id > item.id) then best[row.SubType] = item end
    end
    local number = 0
    for _, kind in ipairs(quick) do
        local place = best[kind] and self.things[number + 1]
        if place then
            number, place.item = number + 1, best[kind]
            local count = Hero.CountOf(place.item.id)
            place:ShowIcon(Hero.RowOf(place.item.id).IconUrl)
            place.object:Find("count"):GetComponent(Text).text = count > 1 and tostring(count) or ""
            place:ShowRest()
        end
    end
    for i, place in ipairs(self.things) do place.object:SetActive(i <= number) end
end

function SkillWheel:ShowEnergy()
    self.energyText.text = tostring(Hero.state.energy)
    for _, place in ipairs(self.spells) do
        if place.spell then place.object:Find("lack"):SetActive(not Skills.IsPaid(place.spell) and place:Rest() == 0) end
    end
end

function SkillWheel:IsSpells() return self.scroll.page_1.active end

-- The button beside the wheel shows what is on its other side.
function SkillWheel:ShowTurn()
    self.turn:Find("things"):SetActive(self:IsSpells())
    self.turn:Find("spells"):SetActive(not self:IsSpells())
end

function SkillWheel:Turned()
    local page = self:IsSpells() and self.scroll.page_1 or self.scroll.page_2
    page.transform.rotation = Quaternion.Euler(0, 0, swing)
    TweenHelper.DoRotate(page, 0, 0, 0, 0.25)
    self:ShowTurn()
end

function SkillWheel:Describe(row)
    self.hint:Find("name"):GetComponent(Text).text = row.name
    self.hint:Find("cost"):GetComponent(Text).text = row.initCostValue .. " 能量    " .. row.cooldown .. " 秒"
    self.hint:Find("text"):GetComponent(Text).text = row.description
    self.hint:SetActive(true)
    self.isDescribing = true
end

function SkillWheel:LetGo()
    self.blow.isHeld, self.isDescribing = false, false
    for _, place in ipairs(self.spells) do place.isHeld = false end
    self.hint:SetActive(false)
end

function SkillWheel:Update()
    local energy = Hero.state.energy / 100
    if self.energy ~= energy then
        local way = energy - self.energy
        self.energy = math.abs(way) < 0.005 and energy or self.energy + way * math.min(Time.delta * 8, 1)
        self.orb:SetUIEnergyBall(self.energy)
    end
    if not self.blow.isHeld and not self.isDescribing then return end
    -- While the windows take no touches, nobody tells that the finger has gone.
    if not UIManager.Instance:IsUIRootCanvasActiveTouch() then return self:LetGo() end
    if self.blow.isHeld and Time.now >= self.blow.next then
        self.blow.next = Time.now + between
        SkillMonitor.Instance:TryTriggerSkill(self.blow.spell, false)
    end
end

return setmetatable(Window(SkillWheel), {__call = New})
