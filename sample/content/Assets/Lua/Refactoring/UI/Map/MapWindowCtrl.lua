-- The map of the level that the player is in, or of another one, and who is to be found there.

local Panel = require "Game/Panel"
local Places = require "Game/Places"
local Quests = require "Game/Quests"
local ShowChoice = require "Game/ShowChoice"
local Tips = require "Game/Tips"

local MapWindow = {cells = {}, places = {}, hears = {{Quests.onChanged, "ShowMarks"}}}

local icons = "Assets/GameRoot/UI/Icon/"
local kinds = {
    person = {icon = "role.png"}, monster = {icon = "map_paw.png", name = "怪物"}, boss = {icon = "map_crown.png", name = "首领"},
    thing = {icon = "map_spark.png"}, gate = {icon = "map_gate.png", name = "出口"},
}
local thing, bossQuality = 3, 3 -- as the tables count them

local function Tables() return StaticDataManager.Instance.DataCenter end
local function Here() return LevelManager.Instance.CurrentLevelId end

local function TellNoWay() Tips.Show "那里走不过去" end

function MapWindow:OnInit()
    self.map:SetPointCallback(self, TellNoWay)
    self.beyond:Add(EventTriggerType.PointerClick, function(event) self:TravelTo(event.position) end)
    self.levels:RegistLuaCallback(self, function() self:ShowLevel(Here()) end, function(_, level) self:ShowLevel(level) end)
    self.list:InitLuaScript(self)
end

function MapWindow:OnOpen() self:ShowLevel(Here()) end

function MapWindow:OnClose() self.marks.IsStartUpdate = false end

-- Only on the map of the level that he is in the hero can be seen. Where his way may lead out of it, `beyond` lies over the map
-- and takes the taps.
function MapWindow:ShowLevel(level)
    local isHere, around = level == Here(), Tables().mapTable:findItemWithId(level).BelongTo
    self.level, self.ground = level, around ~= 0 and around or level
    self.title.text = Tables().mapTable:findItemWithId(level).name
    for _, button in self.levels.areaMapButtons:Each() do ShowChoice(button.sceneObject, button.areaMapId == level) end
    self.map:ConfigForAreaMap(level)
    self.map.isCanClick = isHere and around == 0
    self.beyond.sceneObject:SetActive(not self.map.isCanClick)
    self.marks.IsStartUpdate = isHere
    self.places = self:Gather()
    self:ShowMarks()
    self.list.m_numRows = #self.places
    self.list:ReloadData()
    self.list:ScrollToTop()
end

-- What there is

local function OfNpc(row)
    local who = Tables().npcTable:findItemWithId(row.ObjectId)
    if not who then return end
    local kind = who.npcType == 1 and "person" or who.quality >= bossQuality and "boss" or "monster"
    return {kind = kind, name = who.npcName, about = who.npcTitle, x = row.CenterX, y = row.CenterY, id = row.ObjectId}
end

local function OfThing(row)
    local what = Tables().doodadTable:findItemWithId(row.ObjectId)
    return what and {kind = "thing", name = what.doodadName, about = what.handleText, x = row.CenterX, y = row.CenterY, id = row.ObjectId}
end

function MapWindow:Gather()
    local places = {}
    for _, row in ipairs(Places.In(self.level)) do places[#places + 1] = row.ObjectType == thing and OfThing(row) or OfNpc(row) end
    local gates = Tables().teleportTable:FindGroup(self.level)
    if gates then
        for _, id in gates.groupedElements:Each() do
            local gate = Tables().teleportTable:findItemWithId(id)
            places[#places + 1] = {kind = "gate", name = gate.DstSceneName, x = gate.SrcSceneX, y = gate.SrcSceneY}
        end
    end
    return places
end

local function LandMarks(level)
    local rows = {}
    for id in Tables().mapTable:findItemWithId(level).landMark:gmatch "%d+" do
        rows[#rows + 1] = Tables().landMarkTable:findItemWithId(tonumber(id))
    end
    return rows
end

-- All anew, with the hero's arrow and his flag.
function MapWindow:ShowMarks()
    self.marks.enabled = false
    self.marks.enabled = true
    self.marks:ClearChildNode()
    if self.level == Here() then self.marks:ShowSafeArea() end
    self.marks:ShowLandMark(LandMarks(self.level))
    local marks, gates, levels = {}, {}, LevelManager.Instance
    for _, place in ipairs(self.places) do
        if place.kind == "gate" then
            gates[#gates + 1] = levels:InterpreterFrom(place.x, place.y, false)
        else
            marks[#marks + 1] = {name = place.kind, x = place.x, y = place.y, posFormat = "server"}
        end
    end
    local goal = Places.OfGoal()
    if goal and goal.level == self.level then marks[#marks + 1] = {name = "goal", x = goal.x, y = goal.y, posFormat = "server"} end
    self.marks:ShowDeparturePoint(gates)
    self.marks:RefreshCustomMarks(marks)
end

-- The plane that lies there, else the level around.
local function LevelAt(level, place)
    local x, y = place.X, place.Y
    for _, id in Tables().mapTable:GetAllKeys():Each() do
        local row = Tables().mapTable:findItemWithId(id)
        if row.BelongTo == level and (x - row.PlaneOfCenterX) ^ 2 + (y - row.PlaneOfCenterY) ^ 2 < row.PlaneOfDistance ^ 2 then return id end
    end
    return level
end

function MapWindow:TravelTo(touch)
    local point = UIHelper.ScreenPointToLocalPointInRectangle(self.map.transform, touch, UIManager.Instance.UICamera)
    if not self.map:IsValidArea(point) then return TellNoWay() end
    local goal = self.map:GetWorldPosFromAreaPos(point)
    if self.level == Here() and not LevelManager.Instance:IsPositionWalkable(goal) then return TellNoWay() end
    AIManagerX.Instance:AddTarget_GoTo(LevelAt(self.ground, LevelManager.Instance:InterpreterTo(goal)), goal)
    self:Close()
end

-- The list

function MapWindow:UpdateCell(cell, row)
    local line = self.cells[cell]
    if not line then
        line = {}
        self.cells[cell] = line
        cell:InitLuaScript(line)
        line.uiEventRegister:AddClick(line.button, function() self:GoTo(line.place) end)
    end
    local place = self.places[row + 1]
    local kind = kinds[place.kind]
    line.place = place
    UIHelper.SetIconImage(line.icon.transform, icons .. kind.icon)
    line.name.text = place.name
    line.kind.text = kind.name or place.about
end

-- The client finds the way by itself, also to another level, and does there what one does: talk, fight, gather.
function MapWindow:GoTo(place)
    local deeds = AIManagerX.Instance
    if place.kind == "person" then
        deeds:AddTarget_TalkNpc(place.id, self.level)
    elseif place.kind == "thing" then
        deeds:AddTarget_OperateDoodad(place.id, self.level)
    elseif place.kind ~= "gate" then
        deeds:AddTarget_KillMonster(place.id, self.level)
    elseif self.level == Here() then
        InputManager.Instance:MoveTo((LevelManager.Instance:InterpreterFrom(place.x, place.y, true)))
    end
    self:Close()
end

return Panel(MapWindow)
