-- Tells the game server what the player's character does.

local Session = require "Network/Session"

local RoleNet = require "Game/Controller" "RoleNet"

-- While he runs, each new heading tells where he is.
function RoleNet:SendPosUpdateProto(isStopped, x, y, direction)
    if isStopped then Session.StandAt(x, y, direction) end
end
function RoleNet:SendMoveProto(toX, toY, fromX, fromY) Session.RunTo(toX, toY, fromX, fromY) end

function RoleNet:SendCastSpellProto(spell, target) Session.Cast(spell, target) end
function RoleNet:SendPickItems(drops)
    local list = {}
    for _, drop in drops:Each() do list[#list + 1] = drop end
    Session.PickUp(list)
end

function RoleNet:SendDoodadOperate(uid) Session.Touch(uid) end

-- The sample's server has no spells that last.
function RoleNet:SendCancelSpell() end

return RoleNet
