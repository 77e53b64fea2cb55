-- Whoever wants to hear of something adds a function to its event, and takes it away when he is through:
--     Hero.onChanged:Add(self.Refresh, self)

local Event = {}
Event.__index = Event

function Event:Add(listener, owner) self[#self + 1] = {call = listener, owner = owner} end

function Event:Remove(listener, owner)
    for i = #self, 1, -1 do
        if self[i].call == listener and self[i].owner == owner then table.remove(self, i) end
    end
end

-- Who listens may add and remove some.
function Event:__call(...)
    local listeners = {unpack(self)}
    for _, listener in ipairs(listeners) do
        if listener.owner then listener.call(listener.owner, ...) else listener.call(...) end
    end
end

return function() return setmetatable({}, Event) end
