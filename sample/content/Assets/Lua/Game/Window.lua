-- While a window is open it hears of what it shows: `hears` names each event and the window's function for it.
--     local DialogueWindow = {hears = {{Quests.onChanged, "Renew"}}}
--     ...
--     return Window(DialogueWindow)

local function Hear(window, isOpen)
    for _, entry in ipairs(window.hears or {}) do
        local event, listener = entry[1], window[entry[2]]
        event:Remove(listener, window) -- whoever opens it again doesn't hear twice
        if isOpen then event:Add(listener, window) end
    end
end

return function(window)
    local OnOpen, OnClose = window.OnOpen, window.OnClose

    function window:OnOpen(...)
        Hear(self, true)
        if OnOpen then OnOpen(self, ...) end
    end

    function window:OnClose()
        Hear(self, false)
        if OnClose then OnClose(self) end
    end

    return window
end
