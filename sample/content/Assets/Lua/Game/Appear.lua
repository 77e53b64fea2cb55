-- The panel of a window that opens grows the last bit to its size.

local from, seconds = 0.94, 0.12

return function(window)
    local panel = window.close.sceneObject.parent.transform
    panel.localScale = Vector3(from, from, 1)
    TweenHelper.DoScale(panel, 1, 1, 1, seconds)
end
