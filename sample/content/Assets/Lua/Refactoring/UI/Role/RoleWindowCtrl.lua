-- The player's own role. The figure stands in a studio, whose picture the window shows; a finger turns it.

local Hero = require "Game/Hero"
local Items = require "Game/Items"
local Panel = require "Game/Panel"
local Session = require "Network/Session"

local RoleWindow = {hears = {{Hero.onState, "ShowState"}, {Hero.onBag, "ShowEquips"}}}

local whole = 0 -- the studio camera's place
local places = {"weapon", "clothes"}

function RoleWindow:OnInit()
    local events = self.uiEventRegister
    events:AddClick(self.pet, function() UIManager.Instance:Show "PetWindow" end)
    events:AddClick(self.mount, function() UIManager.Instance:Show "MountWindow" end)
    for place, name in ipairs(places) do events:AddRawClick(self[name], function() self:Tap(place) end) end
end

function RoleWindow:OnOpen()
    self.studio = TeleStudioManager.Instance:QueryAvatarStudio "RoleWindow"
    self.studio:SetStudioCamera(whole)
    self.turner.targetTransform, self.worn = self.studio.seat, nil
    self:ShowState()
    self:ShowEquips()
end

function RoleWindow:OnClose()
    self.turner.targetTransform, self.studio = nil, nil
    TeleStudioManager.Instance:UnloadAvatarStudio "RoleWindow"
end

function RoleWindow:ShowState()
    local state, player = Hero.state, Session.self
    if not player then return end
    self.name.text = player.name
    local class = StaticDataManager.Instance.DataCenter.classTable:findItemWithId(player.role)
    self.class.text = class and class.name or ""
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
    self.studio:UnloadDressActorAppearance() -- whoever stands there stays as he is
    self.studio:CreateDressMainRole(false, true)
end

function RoleWindow:Tap(place)
    local id = Hero.equips[place]
    if id ~= 0 then UIManager.Instance:OpenWindow(true, "ItemTipWindow", id, {place = place, beside = self[places[place]].transform}) end
end

return Panel(RoleWindow)
