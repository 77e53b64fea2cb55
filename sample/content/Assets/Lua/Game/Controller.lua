-- What all controllers of the client's states have in common. Each stands in a file of its own, which the client finds by
-- the name of its state; one that has nothing to do yet only takes notice.

local Calls = require "Game/Calls"

return function(name)
    return {
        OnInit = Calls.Listener(name .. ".OnInit"),
        OnEnter = Calls.Listener(name .. ".OnEnter"),
        OnExit = Calls.Listener(name .. ".OnExit"),
    }
end
