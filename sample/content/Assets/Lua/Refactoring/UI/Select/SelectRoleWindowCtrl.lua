-- The player chooses with which of his roles he goes on, or makes another one. Whoever is chosen stands in the scene behind.

local Classes = require "Game/Classes"
local Looks = require "Game/Looks"
local Session = require "Network/Session"
local ShowChoice = require "Game/ShowChoice"

local SelectRoleWindow = {}

local female = 2
local longest = 3 -- seconds that he may take to come

function SelectRoleWindow:OnInit()
    local events = self.uiEventRegister
    for number in pairs(Classes) do events:AddClick(self["class" .. number], function() self:Choose(number) end) end
    events:AddClick(self.enter, function() self:Enter() end)
end

-- The one he has come furthest with stands there first.
function SelectRoleWindow:OnOpen()
    self.figure = SceneObject.FindByName "figure":GetComponent(DressActorLoader)
    self.roles = {}
    local best
    for _, role in ipairs(Session.roles) do
        self.roles[role.id] = role
        self["class" .. role.id .. "Text"].text = role.name .. (role.level > 0 and "  Lv." .. role.level or "")
        if not best or role.level > best.level then best = role end
    end
    self:Choose(best.id)
    StartRoutine(self.Unveil, self, self.figure)
end

-- The loading picture stays until somebody stands there.
function SelectRoleWindow:Unveil(figure)
    local function IsComing() return not IsNull(figure) and not figure.sceneObject:GetComponentInChildren "SkinnedRenderer" end
    local group = self.veil:GetComponent(CanvasGroup)
    group.alpha = 1
    local latest = Time.now + longest
    while IsComing() and Time.now < latest do WaitFrames(1) end
    if figure == self.figure and not IsNull(group) then TweenHelper.DOFadeTo(self.veil.transform, 0, 0.25) end
end

function SelectRoleWindow:Choose(number)
    self.role = self.roles[number]
    self.about.text = Classes[number]
    for other in pairs(Classes) do ShowChoice(self["class" .. other], other == number) end
    local isNew = self.role.level == 0
    self.enterText.text = isNew and "创建角色" or "继续冒险"
    local record = Looks.Record {role = number, sex = isNew and female or self.role.sex, look = self.role.look,
        equips = isNew and Looks.firstEquips[number] or self.role.equips}
    local hero = self.figure.LoadedEntity
    if hero then return hero:ReloadAppearance(record) end -- so that nobody sees an empty stage in between
    self.figure:CopyRoleData(record)
    self.figure:LoadDressActor()
    self.figure.LoadedProxy.transform.localRotation = Quaternion.Euler(0, 0, 0) -- as its place does
end

function SelectRoleWindow:Enter()
    if self.role.level > 0 then return Session.EnterAs(self.role.id, 0, 0) end
    Session.newRole = self.role.id
    GameStateManager.Instance:SwitchTo "CreateRole"
end

return SelectRoleWindow
