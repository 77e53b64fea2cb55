-- The name over somebody's head, and how hurt he is. The client uses each board again for others.

local World = require "Game/World"

local HeadBoard = {}
HeadBoard.__index = HeadBoard

function HeadBoard.new() return setmetatable({}, HeadBoard) end
function HeadBoard:OnInit() end

function HeadBoard:OnOpen(uid)
    self.uid = uid
    World.boards[uid] = self
    self.name.text = World.NameOf(uid)
    self:OnRefresh(0)
end

function HeadBoard:OnRefresh(tag)
    local share = World.HealthOf(self.uid)
    self.bar:SetActive(share > 0 and share < 1)
    self.hp.fillAmount = share
end

function HeadBoard:OnClose()
    if World.boards[self.uid] == self then World.boards[self.uid] = nil end
end
function HeadBoard:SetHudNodeVisibleAfterOptimized(visible) self.name.enabled = visible end

return HeadBoard
