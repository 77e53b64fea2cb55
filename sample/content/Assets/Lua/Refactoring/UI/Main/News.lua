-- The latest news on the main window: what is said, and what the game has to tell. They leave it after a while; the chat's own
-- window keeps them all.

local Chat = require "Game/Chat"
local ChatText = require "Game/ChatText"
local Window = require "Game/Window"

local News = {hears = {{Chat.onSaid, "Hear"}}}
News.__index = News

local mostLines, seconds = 5, 15
local highest = 170 -- so that long speeches don't hide the hero
local width, frame = 672, 20
local faceSize, speakers = 26, {[Chat.everybody] = "#e9c79e", [Chat.nearby] = "#8cd999", [Chat.team] = "#73bfff"}

-- The server's own also run across the top.
function News:Hear(line)
    if line.channel == Chat.news and not self.isReading then self.window.bell:SetBellMessage {chat_text = line.text} end
    local name = line.channel == Chat.news and "<color=#ffd27a>系统：</color>" or
        "<color=" .. speakers[line.channel] .. ">" .. ChatText.Plain(line.name) .. ": </color>"
    self:Add(name .. ChatText.Rich(line.text, faceSize))
end

function News:Tell(text) self:Add("<color=#b4bdcc>" .. ChatText.Plain(text) .. "</color>") end

-- Not while the player reads them elsewhere.
function News:Show(isShown)
    self.isReading = not isShown
    self.window.chat.sceneObject:SetActive(isShown and #self.lines > 0)
    self.window.bell.sceneObject:SetActive(false)
end

function News:Add(text)
    local chat, news = self.window.chat, self.window.news
    self.lines[#self.lines + 1] = text
    if #self.lines > mostLines then table.remove(self.lines, 1) end
    if IsNull(news) then return end
    news.text = table.concat(self.lines, "\n")
    while #self.lines > 1 and news.preferredHeight > highest do
        table.remove(self.lines, 1)
        news.text = table.concat(self.lines, "\n")
    end
    chat.transform.size = Vector2(width, news.preferredHeight + frame)
    chat.sceneObject:SetActive(not self.isReading)
    self.latest = self.latest + 1
    StartRoutine(function(latest)
        Wait(seconds)
        if self.latest ~= latest or IsNull(chat) then return end
        self.lines = {}
        chat.sceneObject:SetActive(false)
    end, self.latest)
end

Window(News)

return function(window) return setmetatable({window = window, lines = {}, latest = 0}, News) end
