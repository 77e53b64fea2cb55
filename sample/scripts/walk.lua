-- A player who takes a step each second and tells what he sees. Start ./play twice with
--     --run sample/scripts/walk.lua
local Session = require "Network/Session"

math.randomseed(tonumber(tostring({}):match "%x+$", 16) % 2 ^ 31) -- memory lies elsewhere in each run
Session.Tell = print
local address, port = Velder.AppConst.loginServerUrl:match "^(.*):(%d+)$"
Session.Begin(address, tonumber(port), "Walker" .. math.random(1000), 0, 1001)
StartRoutine(function()
    while true do
        Wait(1)
        if Session.self then Session.Walk(math.random(-50, 50), math.random(-50, 50)) end
    end
end)
