-- What is due later.

local socket = require "socket.core"

local Clock = {Now = socket.gettime}
local works = {}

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
