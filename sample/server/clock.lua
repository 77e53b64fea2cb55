-- The time, and what is due later. Tests let the game run faster than the world.

local socket = require "socket.core"

local speed = tonumber(os.getenv "SAMPLE_SPEED") or 1
local begin = socket.gettime()

local Clock = {}
local works = {}

function Clock.Now() return begin + (socket.gettime() - begin) * speed end

-- The players' own, from midnight to midnight.
function Clock.Day() return os.date("%Y-%m-%d", Clock.Now()) end

function Clock.After(seconds, work) works[#works + 1] = {time = Clock.Now() + seconds, work = work} end

function Clock.Every(seconds, work)
    Clock.After(seconds, function()
        Clock.Every(seconds, work)
        work()
    end)
end

-- In its order, however late it is: whoever comes back after his body has gone stays. What fails holds up nothing else.
function Clock.DoWhatIsDue()
    local now, due = Clock.Now(), {}
    for i = #works, 1, -1 do
        if works[i].time <= now then due[#due + 1] = table.remove(works, i) end
    end
    table.sort(due, function(a, b) return a.time < b.time end)
    for _, entry in ipairs(due) do
        local isSound, fault = pcall(entry.work)
        if not isSound then print("the server's own mistake, " .. tostring(fault)) end
    end
end

return Clock
