-- What the players say. Their texts may hold anything: whoever shows them goes through Chat.Clean.

local Event = require "Game/Event"
local Link = require "Network/Link"

local Chat = {
    everybody = 1, nearby = 2, team = 3, news = 4, -- the channels
    lines = {}, -- newest last: {channel, text, uid, name, role, level}
    onSaid = Event(), -- line
}
local mostLines = 100

function Chat.Say(channel, text) Link.Send("Say", {channel = channel, text = text}) end

-- Without the words that nobody should read.
function Chat.Clean(text)
    return (StaticDataManager.Instance.DataCenter.tabooTable:StringFilter(text))
end

Link.On("Said", function(line)
    Chat.lines[#Chat.lines + 1] = line
    if #Chat.lines > mostLines then table.remove(Chat.lines, 1) end
    Chat.onSaid(line)
end)

return Chat
