-- What players may call themselves. The server reads this file, too.

local Names = {}

local longest = 12

-- Without emoji and the like, which nobody could read over his head.
function Names.WithoutSigns(name) return (name:gsub("[\226\240-\255][\128-\191]*", "")) end

function Names.IsFine(name)
    local _, length = name:gsub("[^\128-\191]", "") -- characters, whatever their bytes
    return length <= longest and name:find "^[%w\128-\255]+$" ~= nil and Names.WithoutSigns(name) == name
end

return Names
