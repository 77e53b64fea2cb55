-- Where messages to the player float; it stays open.

local Tips = require "Game/Tips"

local TipWindow = {}
TipWindow.__index = TipWindow

function TipWindow.new() return setmetatable({}, TipWindow) end
function TipWindow:OnInit() end
function TipWindow:OnOpen() Tips.window = self end
function TipWindow:OnClose() Tips.window = nil end

return TipWindow
