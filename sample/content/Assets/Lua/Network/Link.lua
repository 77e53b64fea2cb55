-- Messages to the game server and from it, by the names of Protos/game.proto.

local pb = require "pb"
local ids = require "Game/Messages"
local Network = require "Network/Network"

pb.parse(TarnGame.LuaManager.Instance:ReadRawFile "game.proto", "game.proto")

-- Requests find their messages through these.
protobuf = pb
local names = {}
for name, id in pairs(ids) do names[id] = "Game." .. name end
function PB_FindMsgProtoType(id) return names[id] end

local Link = {isInLevel = false} -- the server has said where he stands

-- Fingers don't rest while a lost connection is made again, but the server sends away whoever acts before he is back.
local isForAll = {Login = true, ChooseRole = true, EnterLevel = true, Ping = true}

function Link.Send(name, message)
    if not Link.isInLevel and not isForAll[name] then return end
    local buffer = Velder.ByteBuffer.GetOrNew()
    buffer:WriteRawProto(ids[name], pb.encode("Game." .. name, message))
    TarnGame.NetworkManager.Instance:SendRawMessage(ids[name], buffer)
end

-- What can't be read is left out; one line tells of each kind.
local damaged = {}
function Link.On(name, handler)
    Network.handlers[ids[name]] = function(buffer)
        local isSound, message = pcall(pb.decode, "Game." .. name, buffer:ReadRawBuffer())
        if isSound then return handler(message) end
        if not damaged[name] then print("The server has sent a damaged message: " .. message) end
        damaged[name] = true
    end
end

return Link
