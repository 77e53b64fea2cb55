-- Somebody speaks with the player. A tap goes on to the next line; the last one may ask for an answer.

local Quests = require "Game/Quests"
local Talk = require "Game/Talk"
local Window = require "Game/Window"

local DialogueWindow = {hears = {{Quests.onChanged, "Renew"}}}

local mostAnswers = 2
local glance = 0.5 -- seconds in which nobody has read a question

function DialogueWindow:OnInit()
    self.uiEventRegister:AddClick(self.next, function() self:Next() end)
    for number = 1, mostAnswers do
        self.uiEventRegister:AddClick(self["answer" .. number], function() self:Answer(number) end)
    end
end

function DialogueWindow:OnOpen()
    Talk.Face(true)
    self:Begin()
end

function DialogueWindow:OnClose() Talk.Face(false) end

function DialogueWindow:Begin()
    self.number, self.isAnswered, self.begunAt = 0, false, Time.real
    self:Next()
end

function DialogueWindow:Renew()
    local isNew = Talk.Renew()
    if self.isAnswered and not Talk.quest then return self:Close() end
    if isNew then self:Begin() end
end

function DialogueWindow:Next()
    local line = Talk.lines[self.number + 1]
    if not line then return self:Close() end
    self.number = self.number + 1
    local speaker = StaticDataManager.Instance.DataCenter.npcTable:findItemWithId(line.nameId)
    self.name.text = speaker and speaker.npcName or ""
    self.text.text = LanguageManager.Instance:GetContentById(line.wordId)
    local isAsking = false
    for number = 1, mostAnswers do
        local words = line.reply[number - 1] or ""
        isAsking = isAsking or words ~= ""
        self["answer" .. number].sceneObject:SetActive(words ~= "")
        self["answer" .. number .. "Text"].text = words
    end
    self.next.interactable = not isAsking
    self.more:SetActive(not isAsking)
end

-- Whoever has more to say goes on with it once the server has answered. Another tap doesn't wait for that, and one that comes
-- just after it was meant for the question before.
function DialogueWindow:Answer(number)
    if Time.real - self.begunAt < glance then return end
    if self.isAnswered then return self:Close() end
    self.isAnswered = number == 1 and Talk.LeadsOn()
    if not self.isAnswered then self:Close() end
    Talk.Answer(number)
end

function DialogueWindow:Close() UIManager.Instance:CloseCurrent "DialogueWindow" end

return Window(DialogueWindow)
