-- Follows the states of the client on behalf of those who talk to the server.

local Calls = require "Game/Calls"
local World = require "Game/World"

return {
    OnInit = Calls.Listener "Game.ProtoManager.OnInit",
    OnEnter = Calls.Listener "Game.ProtoManager.OnEnter",
    OnLevelStart = Calls.Listener "Game.ProtoManager.OnLevelStart",
    OnExit = function()
        Calls.Note "Game.ProtoManager.OnExit"
        World.Clear()
    end,
}
