-- The stele in the forest. Once its picture is whole the riddle that the window was opened for is solved.

local Appear = require "Game/Appear"
local Quests = require "Game/Quests"

local PuzzleWindow = {}
PuzzleWindow.__index = PuzzleWindow

local secondsToRead = 3

function PuzzleWindow.new() return setmetatable({isSolved = false}, PuzzleWindow) end

local function Close() UIManager.Instance:CloseCurrent "PuzzleWindow" end

function PuzzleWindow:OnInit()
    self.uiEventRegister:AddRawClick(self.close, Close)
    self.puzzle:InitLua(self, self.OnWhole)
end

function PuzzleWindow:OnOpen(riddle)
    Appear(self)
    self.riddle = riddle
end

function PuzzleWindow:OnWhole()
    self.isSolved = true
    self.hint.text = "<color=#ffe6a0>“月满之夜，王者归林。”</color>"
    TweenHelper.DoColor(self.bed, "Image", 1, 1, 0.85, 0.45, 1)
    TweenHelper.DoDelay(self.puzzle, secondsToRead, self, Close)
end

-- Whoever goes away from it isn't sent back at once.
function PuzzleWindow:OnClose()
    if self.isSolved then Quests.Solve(self.riddle) else Quests.StopTracing() end
end

return PuzzleWindow
