-- As over a head, but the name of a thing always shows: the limit of visible players isn't meant for it.

local HeadBoard = require "Game/HeadBoard"

local ThingBoard = setmetatable({}, {__index = HeadBoard})
ThingBoard.__index = ThingBoard

function ThingBoard.new() return setmetatable(HeadBoard.new(), ThingBoard) end
function ThingBoard:SetHudNodeVisibleAfterOptimized() end

return ThingBoard
