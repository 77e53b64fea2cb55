-- The time, and what is due later. Tests let the game run faster than the world.

local socket = require "socket.core"

local speed = tonumber(os.getenv "SAMPLE_SPEED") or 1
local begin = socket.gettime()

local Clock = {}
local works = {}

function Clock.Now() return begin + (socket.gettime() - begin) * speed end

function Clock.After(seconds, work) works[#works + 1] = {time = Clock.Now() + seconds, work = work} end

function Clock.Every(seconds, work)
    Clock.After(seconds, function()
        Clock.Every(seconds, work)
        work()
    end)
end

function Clock.DoWhatIsDue()
    local now = Clock.Now()
    for i = #works, 1, -1 do
        if works[i].time <= now then table.remove(works, i).work() end
    end
end

return Clock
