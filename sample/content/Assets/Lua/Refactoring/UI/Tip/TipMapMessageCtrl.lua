-- The name of a place appears when the player comes there, and fades. Only the latest is seen.

local TipMapMessage = {}

local template = "TipMapMessage"
local fading, seconds, pause = 0.4, 2.4, 20 -- within the pause the same name isn't shown again
local latest, shownAt = nil, {}

function TipMapMessage:OnInit() end

function TipMapMessage:OnOpen(name)
    if latest and not IsNull(latest.panel) then latest.panel:SetActive(false) end
    latest = self
    self.panel:SetActive(true)
    self.text.text = name
    local group = self.panel:GetComponent(CanvasGroup)
    group.alpha = 0
    local isNew = Time.now - (shownAt[name] or -pause) >= pause
    shownAt[name] = Time.now
    StartRoutine(function()
        if isNew then
            TweenHelper.DOFadeTo(self.panel, 1, fading, nil, nil)
            Wait(seconds)
            if latest == self and not IsNull(self.panel) then TweenHelper.DOFadeTo(self.panel, 0, fading, nil, nil) end
        end
        Wait(fading)
        if latest == self then UIManager.Instance:DismissInclusive(template) end
    end)
end

function TipMapMessage:OnClose()
    if latest == self then latest = nil end
end

return TipMapMessage
