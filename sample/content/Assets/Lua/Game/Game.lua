-- The game as a whole: its frames, and what the device and the publisher's kit report.

local Calls = require "Game/Calls"
local Event = require "Game/Event"

local Game = {
    onLogin = Event(), -- the player is at the log-in: whoever keeps something of his hero forgets it
    seconds = 0, -- played since the scripts are up
    sdk = {}, -- the latest answers of the publisher's kit, by command
}

function Game.OnEntry() end
function Game.OnReEntry() end
function Game.OnResourseDone() end

function Game.gFnLoginReset() Game.onLogin() end

function Game.gFnFromSDK(command, parameter) Game.sdk[command] = parameter end
function Game.gFnOnLocalSDK(command, parameter) Game.sdk[command] = parameter end

-- Whether the publisher's own question comes up when the player wants to leave.
function Game.checkExitToSdk() return false end

Calls.Watch(Game, "Game.")

function Game.OnUpdate(seconds) Game.seconds = Game.seconds + seconds end

return Game
