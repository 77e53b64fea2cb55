-- Tells the game server what the player's character does.

local Session = require "Network/Session"

local RoleNet = require "Game/Controller" "RoleNet"

function RoleNet:SendPosUpdateProto(isStopped, x, y, direction) Session.StandAt(x, y, direction) end
function RoleNet:SendMoveProto(toX, toY, fromX, fromY) Session.RunTo(toX, toY, fromX, fromY) end

-- The sample's server has no fights and nothing to pick up.
function RoleNet:SendCastSpellProto() end
function RoleNet:SendCancelSpell() end
function RoleNet:SendDoodadOperate() end
function RoleNet:SendPickItems() end

return RoleNet
