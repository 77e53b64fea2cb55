-- The name of a place appears when the player comes there, and fades. Only the latest is seen.

local TipMapMessage = {}

local template = "TipMapMessage"
local fading, seconds, pause = 0.4, 2.4, 20 -- within the pause the same name isn't shown again
local shown = require "Game/Tips".places -- each window has a controller, and so a script, of its own

function TipMapMessage:OnInit() end

function TipMapMessage:OnOpen(name)
    if shown.panel and not IsNull(shown.panel) then shown.panel:SetActive(false) end
    local panel = self.panel
    shown.panel = panel
    panel:SetActive(true)
    self.text.text = name
    panel:GetComponent(CanvasGroup).alpha = 0
    local isNew = Time.now - (shown.since[name] or -pause) >= pause
    shown.since[name] = Time.now
    StartRoutine(function()
        if isNew then
            TweenHelper.DOFadeTo(panel, 1, fading, nil, nil)
            Wait(seconds)
            if shown.panel == panel and not IsNull(panel) then TweenHelper.DOFadeTo(panel, 0, fading, nil, nil) end
        end
        Wait(fading)
        if shown.panel ~= panel then return end
        shown.panel = nil
        UIManager.Instance:DismissInclusive(template)
    end)
end

return TipMapMessage
