-- Where messages to the player float; it stays open.

local Tips = require "Game/Tips"

local TipWindow = {}

function TipWindow:OnInit() end
function TipWindow:OnOpen() Tips.window = self end
function TipWindow:OnClose() Tips.window = nil end

return TipWindow
