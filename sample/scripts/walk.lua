-- A player who runs about the square and tells what he sees. Start ./play twice with
--     --run sample/scripts/walk.lua
local Session = require "Network/Session"

math.randomseed(tonumber(tostring({}):match "%x+$", 16) % 2 ^ 31) -- memory lies elsewhere in each run
Session.Tell = print
local address, port = Velder.AppConst.loginServerUrl:match "^(.*):(%d+)$"
Session.Begin(address, tonumber(port), "Walker" .. math.random(1000), 0, 1001)
StartRoutine(function()
    while true do
        Wait(2)
        if GameStateManager.Instance.IsGamePlaying then
            InputManager.Instance:MoveTo(Vector3(math.random(-8, 8), 0, math.random(-12, 4)))
        end
    end
end)
