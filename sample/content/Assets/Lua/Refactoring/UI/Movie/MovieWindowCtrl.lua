-- Lies over a movie: the player reads what is said, and may skip the rest.

local Movies = require "Game/Movies"

local MovieWindow = {}

function MovieWindow:OnInit()
    self.uiEventRegister:AddClick(self.skip, Movies.Skip)
end

function MovieWindow:OnOpen()
    Movies.window = self
    self:Say("", "")
end

function MovieWindow:OnClose() Movies.window = nil end

function MovieWindow:Say(name, text)
    self.name.text, self.text.text = name, text
end

return MovieWindow
