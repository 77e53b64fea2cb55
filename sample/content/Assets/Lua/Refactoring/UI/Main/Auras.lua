-- What lies on the hero and for how long yet, below his quests.

local Session = require "Network/Session"
local Window = require "Game/Window"
local World = require "Game/World"

local Auras = {hears = {{World.onAuras, "OnAuras"}}}
Auras.__index = Auras

local places = 2
local top, row, gap = -212, 92, 10 -- of the list of quests

function Auras:OnOpen() self:Show() end

function Auras:OnAuras(uid)
    if Session.IsSelf(uid) then self:Show() end
end

function Auras:Show()
    local me, rows = Session.self and World.known[Session.self.uid], StaticDataManager.Instance.DataCenter.auraTable
    self.shown, self.second = {}, nil
    for aura, ends in pairs(me and me.auras or {}) do
        local data = rows:findItemWithId(aura)
        if data and data.AuraIcon ~= "" and #self.shown < places then self.shown[#self.shown + 1] = {icon = data.AuraIcon, ends = ends} end
    end
    table.sort(self.shown, function(a, b) return a.ends < b.ends end)
    for number = 1, places do
        local place, aura = self.object:Find("aura" .. number), self.shown[number]
        place:SetActive(aura ~= nil)
        if aura then UIHelper.SetIconImage(place:Find("icon").transform, aura.icon) end
    end
end

-- So many quests are above.
function Auras:PlaceBelow(quests) self.object.transform.anchoredPosition = Vector2(56, top - quests * row - gap) end

function Auras:Update()
    local second = math.floor(Time.now)
    if second == self.second then return end
    self.second = second
    for number, aura in ipairs(self.shown) do
        local left = math.max(math.floor(aura.ends - Time.now), 0)
        self.object:Find("aura" .. number .. "/time"):GetComponent(Text).text = ("%d:%02d"):format(math.floor(left / 60), left % 60)
    end
end

return setmetatable(Window(Auras), {__call = function(_, object) return setmetatable({object = object, shown = {}}, Auras) end})
