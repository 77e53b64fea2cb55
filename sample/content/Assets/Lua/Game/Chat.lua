-- What the players say. Their texts may hold anything: whoever shows them goes through Chat.Clean and ChatText.

local Event = require "Game/Event"
local Game = require "Game/Game"
local Link = require "Network/Link"
local limits = require "Game/ChatLimits"

local Chat = {
    everybody = 1, nearby = 2, team = 3, news = 4, -- the channels
    lines = {}, -- newest last: {channel, text, uid, name, role, level}; a voice message has a clip and its seconds, too
    onSaid = Event(), -- line, and the oldest one when that had to go
}
local mostLines = 100

-- Whoever is faster than the server listens is heard a moment later.
local listensAt = 0
local function Send(message)
    local now = Time.now
    local at = math.max(listensAt, now)
    listensAt = at + limits.pause * 1.2
    StartRoutine(function()
        if at > now then Wait(at - now) end
        Link.Send("Say", message)
    end)
end
function Chat.Say(channel, text) Send {channel = channel, text = text} end
function Chat.SayClip(channel, clip, seconds) Send {channel = channel, clip = clip, seconds = math.min(seconds, limits.mostSeconds)} end

-- Without the words that nobody should read. The client must make its lists ready first, one of them on a thread.
local isReady = false
function Chat.Clean(text)
    local taboos = StaticDataManager.Instance.DataCenter.tabooTable
    if not isReady then
        isReady = true
        taboos:OnInitOld()
        taboos:InitFilter()
    end
    return (taboos:StringFilter(taboos:Filter(text, "*")))
end

-- Of a text from outside, which may have any length, so many bytes and no half character.
function Chat.Cut(text, mostBytes)
    return #text > mostBytes and text:sub(1, mostBytes):gsub("[\192-\255][\128-\191]*$", "") or text
end

Game.onLogin:Add(function() Chat.lines = {} end)

Link.On("Said", function(line)
    line.clip = line.clip ~= "" and line.clip or nil
    line.text = line.clip and "(语音 " .. line.seconds .. " 秒)" or Chat.Clean(Chat.Cut(line.text, limits.mostBytes))
    if line.channel < Chat.everybody or line.channel > Chat.news then line.channel = Chat.everybody end
    Chat.lines[#Chat.lines + 1] = line
    Chat.onSaid(line, #Chat.lines > mostLines and table.remove(Chat.lines, 1) or nil)
end)

return Chat
