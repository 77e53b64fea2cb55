-- The clients and their messages. Whoever wants one puts a function into Clients.handlers under its name. What a handler
-- finds to be the client's fault it reports with Clients.Check; then that client is told and has to leave.

local socket = require "socket.core"
local pb = require "pb"
local ids = require "Game/Messages"
local Clock = require "clock"
local Event = require "Game/Event"
local Tables = require "tables"

local mostUnsent = 1000000 -- bytes that a slow client may leave waiting
local mostSilence = 60 -- seconds until a player who says nothing counts as gone

pb.parse(Tables.ReadFile "Assets/Lua/Protos/game.proto", "game.proto")
local names = {}
for name, id in pairs(ids) do names[id] = name end

local Clients = {
    all = {}, -- by socket
    handlers = {}, -- function(client, message, serial)
    requests = {}, -- names of messages that have a serial behind the frame's length, which their answer repeats
    OnGone = function(client) end,
    onSending = Event(), -- what has been done since the last time is about to be told
    onEnd = Event(), -- the server has been told to end
}

local function Number16(value) return string.char(value % 256, math.floor(value / 256)) end
local function Read16(text, at) return text:byte(at) + 256 * text:byte(at + 1) end

local function Queue(client, bytes)
    client.out[#client.out + 1] = bytes
    client.unsent = client.unsent + #bytes
end

function Clients.Send(client, name, message)
    local payload = pb.encode("Game." .. name, message)
    Queue(client, Number16(ids[name]) .. Number16(#payload + 4) .. payload)
end

function Clients.Answer(client, serial, name, message)
    local payload = pb.encode("Game." .. name, message)
    Queue(client, Number16(0) .. Number16(#payload + 6) .. Number16(serial) .. payload)
end

function Clients.Check(condition, reason)
    if not condition then error({reason = reason}, 0) end
end

-- Takes the frames out of what has been received.
local function ReadFrames(client)
    while #client.received >= 4 do
        local id, length = Read16(client.received, 1), Read16(client.received, 3)
        local name = names[id]
        local handler, head = Clients.handlers[name], Clients.requests[name] and 6 or 4
        Clients.Check(handler, "unknown message " .. id)
        Clients.Check(length >= head, "a frame of " .. length .. " bytes")
        if #client.received < length then return end
        local isSound, message = pcall(pb.decode, "Game." .. name, client.received:sub(head + 1, length))
        Clients.Check(isSound, "damaged message " .. name)
        handler(client, message, head == 6 and Read16(client.received, 5))
        client.received = client.received:sub(length + 1)
    end
end

local function Flush(client)
    Clients.onSending()
    local text = table.concat(client.out)
    local sent, problem, partly = client.socket:send(text)
    text = text:sub((sent or partly) + 1)
    client.out = text == "" and {} or {text}
    client.unsent = #text
    return sent or problem == "timeout"
end

function Clients.Remove(client, reason)
    Clients.all[client.socket] = nil
    client.socket:close()
    Clients.OnGone(client)
    print((client.name or "somebody") .. " leaves: " .. reason)
end

local function Receive(client)
    client.heardAt = socket.gettime()
    local data, problem, partly = client.socket:receive(8192)
    client.received = client.received .. (data or partly)
    local isSound, fault = pcall(ReadFrames, client)
    if not isSound then
        local reason = type(fault) == "table" and fault.reason or "the server's own mistake, " .. fault
        Clients.Send(client, "Refused", {reason = reason})
        Flush(client)
        Clients.Remove(client, reason)
    elseif not data and problem ~= "timeout" then
        Clients.Remove(client, problem)
    end
end

-- Whoever has pinged once goes on doing so.
function Clients.handlers.Ping(client)
    client.pings = true
    Clients.Send(client, "Pong", {})
end

function Clients.Serve(port)
    local listener = assert(socket.tcp4())
    listener:setoption("reuseaddr", true)
    assert(listener:bind("127.0.0.1", port))
    assert(listener:listen(16))
    listener:settimeout(0)
    print("port " .. select(2, listener:getsockname()))

    while not IsEnding() do
        Clock.DoWhatIsDue()
        local readers, writers = {listener}, {}
        for connection, client in pairs(Clients.all) do
            readers[#readers + 1] = connection
            if client.out[1] then writers[#writers + 1] = connection end
        end
        local readable, writable = socket.select(readers, writers, 0.05)
        for _, connection in ipairs(writable) do
            if not Flush(Clients.all[connection]) then Clients.Remove(Clients.all[connection], "closed") end
        end
        for _, connection in ipairs(readable) do
            if connection == listener then
                local accepted = listener:accept()
                if accepted then
                    accepted:settimeout(0)
                    accepted:setoption("tcp-nodelay", true) -- others see at once what somebody does
                    Clients.all[accepted] = {socket = accepted, received = "", out = {}, unsent = 0, heardAt = socket.gettime()}
                end
            elseif Clients.all[connection] then
                Receive(Clients.all[connection])
            end
        end
        for _, client in pairs(Clients.all) do
            if client.unsent > mostUnsent then
                Clients.Remove(client, "too slow")
            elseif client.pings and socket.gettime() - client.heardAt > mostSilence then
                Clients.Remove(client, "silent")
            end
        end
    end
    Clients.onEnd()
end

return Clients
