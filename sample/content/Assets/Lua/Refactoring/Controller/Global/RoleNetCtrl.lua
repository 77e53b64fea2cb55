-- Tells the game server what the player's character does.

local Session = require "Network/Session"

local RoleNet = require "Game/Controller" "RoleNet"

function RoleNet:SendPosUpdateProto(isStopped, x, y, direction) Session.StandAt(x, y, direction) end
function RoleNet:SendMoveProto(toX, toY, fromX, fromY) Session.RunTo(toX, toY, fromX, fromY) end

function RoleNet:SendCastSpellProto(spell, target) Session.Cast(spell, target) end
function RoleNet:SendPickItems(drops)
    local list = {}
    for _, drop in drops:Each() do list[#list + 1] = drop end
    Session.PickUp(list)
end

-- The sample's server has no long spells and nothing to operate.
function RoleNet:SendCancelSpell() end
function RoleNet:SendDoodadOperate() end

return RoleNet
