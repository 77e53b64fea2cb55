-- The player makes a role: class, sex and looks. All heroes are in the scene behind; the one that he has chosen stands in the
-- middle, greets him and shows what he can do.

local Classes = require "Game/Classes"
local Looks = require "Game/Looks"
local Session = require "Network/Session"
local ShowChoice = require "Game/ShowChoice"

local CreateRoleWindow = {}

local sexes = 2
local middle, backstage = Vector3(0, 0, 0), Vector3(0, -50, 0)
local blows, blowSeconds = {"attack-01", "attack-02", "attack-03"}, 0.65

function CreateRoleWindow:OnInit()
    local events = self.uiEventRegister
    for role in pairs(Classes) do events:AddClick(self["class" .. role], function() self:Choose(role, self.sex) end) end
    for sex = 1, sexes do events:AddClick(self["sex" .. sex], function() self:Choose(self.role, sex) end) end
    for _, part in ipairs(Looks.parts) do
        for choice = 1, Looks.choices do
            events:AddClick(self[part .. choice], function()
                self.look[part] = choice
                self:Dress()
            end)
        end
    end
    events:AddClick(self.attack, function() self:Fight() end)
    events:AddClick(self.near, function() self:Approach(not self.isNear) end)
    events:AddClick(self.back, Session.LeaveCreation)
    events:AddClick(self.enter, function() Session.EnterAs(self.role, self.sex, 0, self.look) end)
end

function CreateRoleWindow:OnOpen()
    self.rooms = SceneObject.FindByName "RoomList":GetComponent(DressRoomList)
    self.look, self.isNear = Looks.Plain(), false
    self.role, self.sex, self.room, self.fighter = nil, nil, nil, nil -- whom an earlier player chose
    for _, entry in ipairs(Session.roles) do
        self["class" .. entry.id .. "Text"].text = entry.name
        self["class" .. entry.id].interactable = entry.level == 0 -- one role of each class
    end
    local clothes = StaticDataManager.Instance.DataCenter.fashionTable
    for choice = 1, Looks.choices do
        local row = clothes:findItemWithId(Looks.ClothesOf {clothes = choice})
        self["clothes" .. choice].sceneObject:Find "text":GetComponent(Text).text = row.name
    end
    self:Choose(Session.newRole, sexes)
end

function CreateRoleWindow:Choose(role, sex)
    if role == self.role and sex == self.sex then return end
    self.role, self.sex = role, sex
    self.about.text = Classes[role]
    for number in pairs(Classes) do ShowChoice(self["class" .. number], number == role) end
    for number = 1, sexes do ShowChoice(self["sex" .. number], number == sex) end
    self.rooms:Select(role, sex)
    for i = 0, self.rooms.rooms.Count - 1 do
        local room = self.rooms.rooms[i]
        local isChosen = room.id == role and room.sex == sex
        if isChosen then self.room = room end
        self.rooms.ators[i].position = isChosen and middle or backstage
    end
    TarnGame.WwiseManager.Instance:PostEvent "Play_role_show"
    self:Dress()
    self:Fight()
end

-- After the greeting, and one fight after the other.
function CreateRoleWindow:Fight()
    local room = self.room
    if self.fighter == room then return end
    self.fighter = room
    local function IsThere() return not IsNull(room) and self.room == room end
    StartRoutine(function()
        while IsThere() and not room.seat:GetComponent(Seat).EnableSeat do WaitFrames(1) end
        for _, blow in ipairs(blows) do
            if not IsThere() then break end
            room.DressedActor.AnimCom:OverrideAction("attack-loop", blow, true)
            Wait(blowSeconds)
        end
        if self.fighter == room then self.fighter = nil end
    end)
end

-- Those behind the stage dress, too: whoever steps forward looks as the player wants him from the first moment.
function CreateRoleWindow:Dress()
    for _, part in ipairs(Looks.parts) do
        for choice = 1, Looks.choices do ShowChoice(self[part .. choice], choice == self.look[part]) end
    end
    self:DressHero(self.room)
    for _, room in self.rooms.rooms:Each() do
        if room ~= self.room then self:DressHero(room) end
    end
end

-- He may still be on his way.
function CreateRoleWindow:DressHero(room)
    StartRoutine(function()
        while not IsNull(room) and not room.DressedActor do WaitFrames(1) end
        if IsNull(room) then return end
        room.DressedActor:ReloadAppearance(Looks.Record {role = room.id, sex = room.sex, look = self.look,
            equips = Looks.firstEquips[room.id]})
    end)
end

function CreateRoleWindow:Approach(isNear)
    self.isNear = isNear
    self.rooms:CameraPosition(isNear)
end

return CreateRoleWindow
