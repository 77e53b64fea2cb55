-- What flies by itself, straight on, and hits the first hero who stands in its way.

local Clock = require "clock"
local Tables = require "tables"
local World = require "world"

local Missiles = {}

local rows = Tables.Read "missileTable"
local lastUid = 0x40000000
local stepsPerSecond, unit = 16, 4 -- speeds are in centimetres a step, places in 4 cm
local seconds, room = 1.8, 22 -- how long it flies, and how near it must come

-- Calls `hit` with the hero and the missile.
function Missiles.Launch(owner, kind, hit)
    lastUid = lastUid + 1
    local uid, from, start = lastUid, World.PlaceOf(owner), Clock.Now()
    local place = {level = from.level, x = from.x, y = from.y, direction = from.direction}
    local speed, angle = rows[kind].moveSpeed * stepsPerSecond / unit, World.Radians(from.direction)
    World.Tell(place.level, "Launched", {uid = uid, owner = owner.uid, kind = kind, place = place})
    local function End() World.Tell(place.level, "Left", {uid = uid}) end
    local flown = 0
    local function Fly()
        local way = (Clock.Now() - start) * speed
        repeat -- step by step, or it flies through somebody when the server is late
            flown = math.min(flown + room, way)
            local at = {x = place.x + flown * math.cos(angle), y = place.y + flown * math.sin(angle)}
            for _, being in pairs(World.beings) do
                if being.role and being.place and being.place.level == place.level and being.hp > 0 and
                    World.Distance(World.PlaceOf(being), at) <= room then
                    hit(being, uid)
                    return Clock.After(0.1, End) -- the client shows the blow by it
                end
            end
        until flown == way
        if Clock.Now() - start > seconds then End() else Clock.After(0.05, Fly) end
    end
    Fly()
end

return Missiles
