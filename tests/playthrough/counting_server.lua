-- The sample game's server, where everybody lives for a while after the second player has come; then all stand still and
-- fight no more, and in the end it tells where they are and how well.

local Chat = require "chat"
local Clock = require "clock"
local Fights = require "fights"
local Heroes = require "heroes"
local World = require "world"

local seconds = tonumber(os.getenv "WALK_SECONDS")
local restSeconds = 20 -- then the dead are back, and the wounded well again

local function Tell()
    for uid, being in pairs(World.beings) do
        local place = World.PlaceOf(being)
        if place then print("being", uid, place.level, place.x, place.y, being.hp) end
    end
    print "all told"
end

local function StandStill()
    World.GoTo, Fights.Cast, Fights.CanCast = function() end, function() end, function() return false end
    for _, being in pairs(World.beings) do being.enemy = nil end
    Chat.Announce "halt"
    Clock.After(restSeconds, Tell)
end

local players = 0
Heroes.onEntered:Add(function()
    players = players + 1
    if players == 2 then Clock.After(seconds, StandStill) end
end)

require "game"
