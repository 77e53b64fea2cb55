-- Puts a question to the player; use(true) when he agrees, use(false) when he doesn't. Several wait for each other:
--     Ask("...", "好", "不", function(isYes) end)

local Game = require "Game/Game"
local Views = require "Game/Views"

local waiting = {}
Game.onLogin:Add(function() waiting = {} end) -- the next hero isn't asked for the last one

local function ShowNext()
    if not waiting[1] then return end
    UIManager.Instance:OpenWindow(true, "AskWindow", waiting[1])
    Views.ShowWindows()
end

return function(text, yes, no, use)
    waiting[#waiting + 1] = {text = text, yes = yes, no = no, Answer = function(isYes)
        table.remove(waiting, 1)
        use(isYes)
        ShowNext()
    end}
    if #waiting == 1 then ShowNext() else Views.ShowWindows() end
end
