-- Remembers what the client has called, for whoever wants to look: set Calls.list = {} to begin, nil to end.

local Calls = {}

function Calls.Note(name, ...)
    if Calls.list then Calls.list[#Calls.list + 1] = {name = name, n = select("#", ...), ...} end
end

-- A function that only takes notice.
function Calls.Listener(name)
    return function(...) Calls.Note(name, ...) end
end

-- Notes every call of a module's functions before they do their work.
function Calls.Watch(module, prefix)
    for name, func in pairs(module) do
        if type(func) == "function" then
            module[name] = function(...)
                Calls.Note(prefix .. name, ...)
                return func(...)
            end
        end
    end
    return module
end

return Calls
