-- What the player sees of himself while he plays: his name and health, the joystick, the blow, and the latest news.

local Session = require "Network/Session"
local Fight = require "Game/Fight"

local MainWindow = {}
MainWindow.__index = MainWindow

local mostLines = 4
local attacks = {[0] = 10001, [1] = 10101} -- by class

function MainWindow.new() return setmetatable({lines = {}}, MainWindow) end

function MainWindow:OnInit()
    self.uiEventRegister:AddRawClick(self.attack, function() Fight.Attack(attacks[Session.self.role]) end)
    self.uiEventRegister:AddClick(self.bag, function() UIManager.Instance:OpenWindow(true, "BagWindow") end)
end

function MainWindow:OnOpen()
    self.name.text = Session.self and Session.self.name or ""
    Session.board = self
    self:ShowPlace()
    UpdateBeat:Add(self.Update, self)
end

function MainWindow:ShowPlace()
    local map = StaticDataManager.Instance.DataCenter.mapTable:findItemWithId(Session.self and Session.self.place.level or 0)
    self.place.text = map and map.name or ""
end

function MainWindow:OnClose()
    Session.board = nil
    UpdateBeat:Remove(self.Update, self)
end

-- A tap on the ground leads there.
local nowhere = Vector3(0, 0, 0)
function MainWindow:Update()
    self.hp.fillAmount = Fight.hpPercent
    local input = InputManager.Instance
    if input.touchLocationInMap == nowhere then return end
    input:MoveTo(input.touchLocationInMap)
    input.touchLocationInMap = nowhere
end

function MainWindow:Tell(text)
    self.lines[#self.lines + 1] = text
    if #self.lines > mostLines then table.remove(self.lines, 1) end
    if not IsNull(self.news) then self.news.text = table.concat(self.lines, "\n") end
end

return MainWindow
