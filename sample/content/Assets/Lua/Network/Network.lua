-- Every message of the game server and every event of the connection arrives here. Whoever waits for one adds a function
-- under its number.

local Calls = require "Game/Calls"

local Network = {
    ConnectFailed = 1020,
    Connected = 1021,
    Exception = 1022,
    Disconnected = 1023,
    handlers = {},
}

function Network.OnSocket(id, buffer)
    local handler = Network.handlers[id]
    if handler then handler(buffer) end
end

return Calls.Watch(Network, "Network.")
