-- A question with two answers; Game/Ask.lua opens it.

local Session = require "Network/Session"

local AskWindow = {}

function AskWindow:OnInit()
    self.uiEventRegister:AddClick(self.yes, function() self:Answer(true) end)
    self.uiEventRegister:AddClick(self.no, function() self:Answer(false) end)
end

function AskWindow:OnOpen(question)
    self.question = question
    self.text.text, self.yesText.text, self.noText.text = question.text, question.yes, question.no
end

function AskWindow:OnClose()
    if Session.window then Session.window:Uncover() end
end

function AskWindow:Answer(isYes)
    UIManager.Instance:CloseWindow(true, "AskWindow")
    self.question.Answer(isYes)
end

return AskWindow
