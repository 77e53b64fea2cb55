-- Follows the states of the client on behalf of those who talk to the server.

local Calls = require "Game/Calls"

return {
    OnInit = Calls.Listener "Game.ProtoManager.OnInit",
    OnEnter = Calls.Listener "Game.ProtoManager.OnEnter",
    OnLevelStart = Calls.Listener "Game.ProtoManager.OnLevelStart",
    OnExit = Calls.Listener "Game.ProtoManager.OnExit",
}
