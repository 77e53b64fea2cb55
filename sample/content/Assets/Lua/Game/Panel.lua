-- A window that takes the main one's place: the button `close` on its panel closes it, and the panel comes out of the dark and
-- grows the last bit to its size when it opens, which hides that its lists fill a frame later. Its script ends with
--     return Panel(BagWindow)

local Window = require "Game/Window"

local from, seconds = 0.94, 0.12

local function Grow(panel)
    panel.localScale = Vector3(from, from, 1)
    TweenHelper.DoScale(panel, 1, 1, 1, seconds)
    local group = panel.sceneObject:GetComponent(CanvasGroup) or panel.sceneObject:AddComponent(CanvasGroup)
    group.alpha = 0
    TweenHelper.DOFadeTo(panel, 1, seconds)
end

return function(window)
    local OnInit, OnOpen = window.OnInit, window.OnOpen

    function window:Close() UIManager.Instance:CloseCurrent(self.Controller.UITemplateName) end

    function window:OnInit(...)
        self.uiEventRegister:AddRawClick(self.close, function() self:Close() end)
        if OnInit then OnInit(self, ...) end
    end

    function window:OnOpen(...)
        Grow(self.close.sceneObject.parent.transform)
        if OnOpen then OnOpen(self, ...) end
    end

    return Window(window)
end
