-- What the players say to each other, and what the server has to say to all.

local Clients = require "clients"
local Clock = require "clock"
local limits = require "Game/ChatLimits"
local Teams = require "teams"
local World = require "world"

local everybody, nearby, team, news = 1, 2, 3, 4 -- the channels

local Chat = {}

function Chat.Tell(client, text) Clients.Send(client, "Said", {channel = news, text = text}) end
function Chat.Announce(text)
    for _, client in pairs(Clients.all) do
        if client.hero then Chat.Tell(client, text) end
    end
end

local hears = {
    [everybody] = function() return true end,
    [nearby] = function(listener, speaker) return World.IsNear(listener, speaker, World.Metres(30)) end,
    [team] = function(listener, speaker) return listener == speaker or Teams.AreTogether(listener, speaker) end,
}

-- Some words, or a voice message.
local function IsSound(message)
    if message.clip == "" then return #message.text > 0 and #message.text <= limits.mostBytes end
    return message.text == "" and #message.clip <= limits.mostClipBytes and message.seconds > 0 and message.seconds <= limits.mostSeconds
end

function Clients.handlers.Say(client, message)
    local speaker, isHeard, now = World.HeroOf(client), hears[message.channel], Clock.Now()
    Clients.Check(isHeard, "there is no such channel")
    if not IsSound(message) or now - (client.lastWord or 0) < limits.pause then return end
    client.lastWord = now
    for _, other in pairs(Clients.all) do
        local listener = other.hero
        if listener and listener.place and isHeard(listener, speaker) then
            Clients.Send(other, "Said", {channel = message.channel, text = message.text, uid = speaker.uid, name = speaker.name,
                role = speaker.role, level = speaker.level, clip = message.clip, seconds = message.seconds})
        end
    end
end

local announcements = {
    "石桥镇的市集开张了，奥多在广场等着大家。", "夜里别独自走进低语森林。", "击败狼王的勇士可以找米拉领赏。",
}
local latest = 0
Clock.Every(600, function()
    latest = latest % #announcements + 1
    Chat.Announce(announcements[latest])
end)

return Chat
