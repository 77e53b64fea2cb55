-- The player chooses whom he plays. The figures stand in the scene behind; the one that is chosen shows.

local Session = require "Network/Session"
local ShowChoice = require "Game/ShowChoice"

local SelectRoleWindow = {}
SelectRoleWindow.__index = SelectRoleWindow

local male, female = 1, 2
local words = {
    [0] = "血族在夜里最强。他们撕咬敌人，用血雾和血箭从远处取胜。",
    [1] = "剑士身披轻甲，剑不离手。他们冲入敌阵，一招接着一招。",
}

function SelectRoleWindow.new() return setmetatable({}, SelectRoleWindow) end

function SelectRoleWindow:OnInit()
    local events = self.uiEventRegister
    for number = 0, 1 do events:AddClick(self["class" .. number], function() self:Choose(number, self.sex) end) end
    events:AddClick(self.male, function() self:Choose(self.role, male) end)
    events:AddClick(self.female, function() self:Choose(self.role, female) end)
    events:AddClick(self.enter, function() Session.EnterAs(self.role, self.sex, 0) end)
end

local function Known(role)
    for _, entry in ipairs(Session.roles) do
        if entry.id == role then return entry end
    end
end

-- The one he has come furthest with stands there first.
function SelectRoleWindow:OnOpen()
    local best = Known(1)
    for _, entry in ipairs(Session.roles) do
        if entry.level > best.level then best = entry end
        self["class" .. entry.id .. "Text"].text = entry.name .. (entry.level > 0 and "  Lv." .. entry.level or "")
    end
    self:Choose(best.id, best.sex ~= 0 and best.sex or female)
end

-- Whoever has been played keeps his sex.
function SelectRoleWindow:Choose(role, sex)
    local known = Known(role)
    self.role, self.sex = role, known.level > 0 and known.sex or sex
    self.about.text = words[role]
    for number = 0, 1 do ShowChoice(self["class" .. number], number == role) end
    ShowChoice(self.male, self.sex == male)
    ShowChoice(self.female, self.sex == female)
    self.male.interactable, self.female.interactable = known.level == 0, known.level == 0
    self.enterText.text = known.level > 0 and "继续冒险" or "开始冒险"
    for _, figure in SceneObject.FindByName("figures").children:Each() do
        figure:SetActive(figure.name == role .. "_" .. self.sex)
    end
end

return SelectRoleWindow
