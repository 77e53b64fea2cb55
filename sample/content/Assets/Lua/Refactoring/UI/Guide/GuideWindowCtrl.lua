-- Points at what the player should tap next, and tells him why. It opens with a GuideInfo and the marked control, if there
-- is one. Whatever a step asks for, he can leave it after a while.

local Guides = require "Game/Guides"

local GuideWindow = {opening = 0}

local gap, margin, pad, corner, swing = 72, 24, 8, 28, 10
local patience = 15 -- seconds until he may skip a step that holds him
-- Where the arrow points, and how it is turned for that. The words stand behind it.
local ways = {
    [DialogType.ArrowRight] = {x = 1, y = 0, angle = 90}, [DialogType.ArrowLeft] = {x = -1, y = 0, angle = -90},
    [DialogType.ArrowUp] = {x = 0, y = 1, angle = 180}, [DialogType.ArrowDown] = {x = 0, y = -1, angle = 0},
}

function GuideWindow:OnInit()
    self.uiEventRegister:AddRawClick(self.skip, Guides.Skip)
    self.touches.onClick:Add(function() self:OnTapBeside() end)
end

function GuideWindow:OnOpen(info, node)
    self.info, self.node, self.slips = info, node, 0
    self.opening = self.opening + 1
    self.text.text = info.dialogComment
    self.skip.sceneObject:SetActive(info.skipEnable)
    self.mask.sceneObject:SetActive(node ~= nil)
    self.mask.raycastTarget = info.isForce
    self.panel:SetActive(true)
    self:Place()
    UpdateBeat:Add(self.Update, self)
    StartRoutine(self.Wait, self, self.opening)
end

function GuideWindow:OnClose()
    self.opening = self.opening + 1
    UpdateBeat:Remove(self.Update, self)
end

-- Without a control the words stand over the player's head.
function GuideWindow:Place()
    local panel, arrow, info = self.panel.transform, self.arrow.transform, self.info
    local way = self.node and ways[info.dialogType]
    self.arrow:SetActive(way ~= nil)
    local place, half = Vector3(0, 270, 0), Vector2(0, 0)
    if self.node then place, half = self:Surround() end
    if way then
        self.way, self.tip = way, Vector2(place.x - way.x * (half.x + gap / 2), place.y - way.y * (half.y + gap / 2))
        arrow.anchoredPosition = self.tip
        arrow.localRotation = Quaternion.Euler(0, 0, way.angle + info.arrowZRotation)
        place = Vector3(place.x - way.x * (half.x + gap + panel.size.x / 2 + 60), place.y - way.y * (half.y + gap + panel.size.y / 2), 0)
    end
    local room = self.panel.parent.transform.size / 2 - panel.size / 2 - Vector2(margin + 60, margin)
    panel.anchoredPosition = Vector2(math.max(-room.x, math.min(place.x, room.x)), math.max(-room.y, math.min(place.y, room.y))) +
        info.dialogAnchoredPosition
    self:PlaceSkip(way)
end

-- Under the words, or over them where the control is or the screen ends: never on what they point at.
function GuideWindow:PlaceSkip(way)
    local panel, skip = self.panel.transform, self.skip.transform
    local distance = (panel.size.y + skip.size.y) / 2 + pad
    local lowest = (skip.size.y - self.panel.parent.transform.size.y) / 2
    local isBelow = not (way and way.y < 0) and panel.anchoredPosition.y - distance >= lowest
    skip.anchoredPosition = Vector2(0, isBelow and -distance or distance)
end

-- The hole fits the control, which is seldom as high as it is wide. Its middle and half of its size.
function GuideWindow:Surround()
    local control, window = self.node.transform, self.mask.transform
    local rect, scope = control.rect, self.node.minScope
    self.seenAt = control.position
    local isRound = scope ~= 0
    local half = isRound and Vector2(scope, scope) or Vector2(rect.width / 2 + pad, rect.height / 2 + pad)
    if not isRound then scope = math.max(rect.width, rect.height) * 2 / 3 end
    self.mask.material:SetVector("_Shape", Vector4(half.x / scope, half.y / scope, isRound and 1 or corner / scope, scope))
    self.touches.maskNotify:StartAnimation()
    return window:PointToLocal(control:PointToWorld(Vector3(rect.x + rect.width / 2, rect.y + rect.height / 2, 0))), half
end

-- Words that belong to nothing on the screen wait while somebody speaks.
function GuideWindow:Update()
    if not self.node then return self.panel:SetActive(not UIManager.Instance:IsOpen "DialogueWindow") end
    if IsNull(self.node) then return end
    if self.node.transform.position ~= self.seenAt then self:Place() end
    if not self.arrow.active then return end
    local way = math.sin(Time.real * 6) * swing
    self.arrow.transform.anchoredPosition = Vector2(self.tip.x + self.way.x * way, self.tip.y + self.way.y * way)
end

-- Who does nothing gets the help that the step has for him.
function GuideWindow:Wait(opening)
    local info = self.info
    for _, help in ipairs {{info.waitTime, info.waitResult}, {info.waitTime1, info.waitResult1}, {info.isForce and patience or 0, FallbackType.ShowSkip}} do
        if help[1] > 0 then
            Wait(help[1])
            if self.opening ~= opening then return end
            self:Help(help[2])
        end
    end
end

function GuideWindow:Help(kind)
    if kind == FallbackType.Notify and self.node then self:Place() end
    if kind == FallbackType.AutoComplete and self.node then self.node:InvokeManually() end
    if kind == FallbackType.CloseGuide then GuideManager.Instance:StopGuide(false) end
    if kind == FallbackType.ShowSkip then self.skip.sceneObject:SetActive(true) end
end

function GuideWindow:OnTapBeside()
    self.slips = self.slips + 1
    self:Help(FallbackType.Notify)
    if self.slips == self.info.triggerFallbackCount then self:Help(self.info.fallback) end
end

return GuideWindow
