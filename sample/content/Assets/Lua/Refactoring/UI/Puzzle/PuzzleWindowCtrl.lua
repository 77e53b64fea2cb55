-- The stele in the forest. Once its picture is whole the riddle that the window was opened for is solved.

local Panel = require "Game/Panel"
local Quests = require "Game/Quests"

local PuzzleWindow = {isSolved = false}

local secondsToRead = 3

function PuzzleWindow:OnInit()
    self.puzzle:InitLua(self, self.OnWhole)
    self.close.sceneObject:SetAsLastSibling() -- a piece may be laid there
end
function PuzzleWindow:OnOpen(riddle) self.riddle = riddle end

function PuzzleWindow:OnWhole()
    self.isSolved = true
    self.close.sceneObject:SetActive(false) -- a tap that comes too late for it would steer the hero
    self.hint.text = "<color=#ffe6a0>“月满之夜，王者归林。”</color>"
    TweenHelper.DoColor(self.bed, "Image", 1, 1, 0.85, 0.45, 1)
    TweenHelper.DoDelay(self.puzzle, secondsToRead, self, self.Close)
end

-- Whoever goes away from it isn't sent back at once.
function PuzzleWindow:OnClose()
    if self.isSolved then Quests.Solve(self.riddle) else Quests.StopTracing() end
end

return Panel(PuzzleWindow)
