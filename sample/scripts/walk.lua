-- A player who runs about the square and tells what he sees. Start ./play twice with
--     --run sample/scripts/walk.lua
local Session = require "Network/Session"

math.randomseed(tonumber(tostring({}):match "%x+$", 16) % 2 ^ 31) -- memory lies elsewhere in each run
Session.Tell = print
StartRoutine(function()
    Session.Play(1001, "Walker" .. math.random(1000))
    while Session.self do
        InputManager.Instance:MoveTo(Vector3(math.random(-8, 8), 0, math.random(-12, 4)))
        Wait(2)
    end
end)
