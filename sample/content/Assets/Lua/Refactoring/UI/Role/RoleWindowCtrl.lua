-- The player's own role. The figure stands on a stage of its own, whose picture the window shows; a finger turns it.

local Appear = require "Game/Appear"
local Hero = require "Game/Hero"
local Items = require "Game/Items"
local Session = require "Network/Session"

local RoleWindow = {}
RoleWindow.__index = RoleWindow

local stagePath = "Assets/GameRoot/UI/Role/RoleStage.prefab"
local places = {"weapon", "clothes"}

function RoleWindow.new() return setmetatable({}, RoleWindow) end

function RoleWindow:OnInit()
    local events = self.uiEventRegister
    events:AddRawClick(self.close, function() UIManager.Instance:CloseCurrent "RoleWindow" end)
    for place, name in ipairs(places) do events:AddRawClick(self[name], function() self:Tap(place) end) end
end

function RoleWindow:OnOpen()
    Appear(self)
    Hero.onState:Add(self.ShowState, self)
    Hero.onBag:Add(self.ShowEquips, self)
    self:ShowState()
    self:ShowEquips()
    self.loader = Corvel.AssetFileLoader.Load(stagePath, function(isLoaded, template)
        if isLoaded then self:BuildStage(template) end
    end)
end

function RoleWindow:OnClose()
    Hero.onState:Remove(self.ShowState, self)
    Hero.onBag:Remove(self.ShowEquips, self)
    self.turner.targetTransform = nil
    self.picture.texture, self.picture.enabled = nil, false
    if not IsNull(self.stage) then self.stage:Destroy() end -- it goes with its scene
    self.loader:Release()
    self.stage, self.loader = nil, nil
end

-- Twice as fine as the window shows it, against jagged edges.
function RoleWindow:BuildStage(template)
    local size = self.picture.transform.size
    local picture = RenderTexture.Create(size.x * 2, size.y * 2)
    self.stage = template:Instantiate()
    self.stage:SurviveSceneChanges() -- as the window does
    self.stage:Find("camera"):GetComponent(Camera).targetTexture = picture
    self.picture.texture, self.picture.enabled = picture, true
    self.turner.targetTransform = self.stage:Find("stand").transform
    self:ShowFigure()
end

function RoleWindow:ShowFigure()
    if not IsNull(self.stage) then self.stage:Find("stand"):GetComponent(DressActorLoader):LoadDressActor() end
end

function RoleWindow:ShowState()
    local state, player = Hero.state, Session.self
    if not player then return end
    self.name.text = player.name
    self.class.text = StaticDataManager.Instance.DataCenter.classTable:findItemWithId(player.role).name
    self.level.text = tostring(state.level)
    self.exp:ProgressSetTo(state.exp / state.neededExp, false)
    self.exp:SetProgressText("经验 " .. state.exp .. " / " .. state.neededExp)
    local values = {hp = state.hp .. " / " .. state.maxHp, energy = state.energy .. " / 100", attack = state.attack, defence = state.defence,
        gold = state.gold, gems = state.gems}
    for name, value in pairs(values) do self.rows:Find(name .. "/value"):GetComponent(Text).text = tostring(value) end
end

-- The figure changes only with what it wears.
function RoleWindow:ShowEquips()
    local worn = table.concat(Hero.equips, " ")
    if worn == self.worn then return end
    self.worn = worn
    for place, name in ipairs(places) do Items.Show(self[name].sceneObject, Hero.RowOf(Hero.equips[place])) end
    self:ShowFigure()
end

function RoleWindow:Tap(place)
    local id = Hero.equips[place]
    if id ~= 0 then UIManager.Instance:OpenWindow(true, "ItemTipWindow", id, {place = place, beside = self[places[place]].transform}) end
end

return RoleWindow
