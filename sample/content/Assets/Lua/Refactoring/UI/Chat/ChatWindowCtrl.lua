-- What has been said, by channel, and the field to say something. The newest line stays in view unless the player reads
-- older ones.

local Chat = require "Game/Chat"
local ChatText = require "Game/ChatText"
local Hero = require "Game/Hero"
local Items = require "Game/Items"
local Session = require "Network/Session"
local Tips = require "Game/Tips"
local Voices = require "Game/Voices"
local Window = require "Game/Window"
local limits = require "Game/ChatLimits"

local ChatWindow = {cells = {}, shown = {}, channel = Chat.everybody,
    hears = {{Chat.onSaid, "Hear"}, {Hero.onBag, "ShowItems"}, {Voices.onChanged, "ShowVoices"}}}

local widest, faceSize = 580, 40 -- of a line's words
local marks = {[Chat.nearby] = "附近", [Chat.team] = "队伍"}
local names = {[Chat.everybody] = Color(0.91, 0.78, 0.62), [Chat.nearby] = Color(0.55, 0.85, 0.6), [Chat.team] = Color(0.45, 0.75, 1),
    [Chat.news] = Color(1, 0.82, 0.45)}
local bubbles = {others = Color(0.22, 0.29, 0.43), mine = Color(0.17, 0.36, 0.42), news = Color(0.33, 0.25, 0.14)}
local badges = {[0] = Color(0.5, 0.2, 0.24), [1] = Color(0.2, 0.34, 0.5)} -- by class

-- One line of the list

local Line = {}
Line.__index = Line

function Line:OnInit()
    self.uiEventRegister:AddHrefClick(self.text, function(link)
        UIManager.Instance:OpenWindow(true, "ItemTipWindow", tonumber(link:match "^item;(%d+)"))
    end)
    self.uiEventRegister:AddRawClick(self.play, function() Voices.Play(self.line) end)
end

-- His own lines stand on the right.
local function Put(part, isMine, x, y)
    local rect, side = part.transform, isMine and 1 or 0
    rect.anchorMin, rect.anchorMax, rect.pivot = Vector2(side, 1), Vector2(side, 1), Vector2(side, 1)
    rect.anchoredPosition = Vector2(isMine and -x or x, y)
end

function Line:Show(line)
    local isMine, isNews = Session.IsSelf(line.uid), line.channel == Chat.news
    Put(self.badge, isMine, 6, -8)
    Put(self.name, isMine, 90, -4)
    Put(self.bubble, isMine, 84, -40)
    self.badge.color = isNews and bubbles.news or badges[line.role] or badges[1]
    self.person:SetActive(not isNews)
    self.bell:SetActive(isNews)
    self.name.text = (marks[line.channel] and "[" .. marks[line.channel] .. "]  " or "") .. (isNews and "系统" or line.name)
    self.name.color = names[line.channel]
    self.name.alignment = isMine and TextAnchor.MiddleRight or TextAnchor.MiddleLeft
    self.bubble.color = isNews and bubbles.news or isMine and bubbles.mine or bubbles.others
    self.bubble.transform.size = Vector2(line.width + 36, line.height + 24)
    self.text.transform.size = Vector2(line.width, line.height)
    self.text.text = line.rich
    self.text.sceneObject:SetActive(not line.clip)
    self.play.sceneObject:SetActive(line.clip ~= nil)
    self.line = line
    self:ShowVoice()
end

function Line:ShowVoice()
    if self.line.clip then self.length.text = (Voices.line == self.line and "■  " or "▶  ") .. self.line.seconds .. "″" end
end

-- The window

function ChatWindow:OnInit()
    local events = self.uiEventRegister
    events:AddRawClick(self.close, function() UIManager.Instance:CloseWindow(true, "ChatWindow") end)
    events:AddTabGroupChange(self.tabs, function(tab) self:Choose(Chat[tab.name]) end)
    events:AddClick(self.send, function() self:Send() end)
    events:AddRawClick(self.more, function() self.picker:SetActive(not self.picker.active) end)
    events:AddRawClick(self.newer, function() self.view:ScrollToBottom() end)
    events:AddScrollValueChange(self.scroll, function() self:ShowNewer(false) end)
    events:AddEditChange(self.input, function(typed) self:OnTyped(typed) end)
    self.input.characterLimit = limits.mostCharacters
    self.input.onSubmit:Add(function()
        self:Send()
        self.input:Activate()
    end)
    self.list:InitLuaScript(self)
    self:InitPicker()
    self:InitSpeech()
end

function ChatWindow:OnOpen()
    self.picker:SetActive(false)
    self:ShowItems()
    self:Choose(self.channel)
    if Session.window then Session.window.latest:Show(false) end
end

function ChatWindow:OnClose()
    self.bar:SetActive(false) -- whoever still speaks is through
    self:EndSpeech()
    if not Session.window then return end
    Session.window.latest:Show(true)
    Session.window:Uncover()
end

-- The first tab has the lines of all channels; what is said there goes to everybody.
function ChatWindow:IsShown(line) return self.channel == Chat.everybody or line.channel == self.channel end

-- How large its words are, by the pattern of the list's cells. A voice message is wider the longer it lasts.
function ChatWindow:Measure(line)
    if line.rich then return end
    if line.clip then
        line.rich, line.width, line.height = "", 150 + 10 * line.seconds, 36
        return
    end
    line.rich = ChatText.Rich(line.text, faceSize)
    local text = self.pattern
    text.transform.size = Vector2(widest, 100)
    text.text = line.rich
    line.width = math.min(math.ceil(text.preferredWidth) + 2, widest)
    line.height = math.ceil(text.preferredHeight)
end

function ChatWindow:Choose(channel)
    self.channel, self.shown = channel, {}
    for _, line in ipairs(Chat.lines) do
        if self:IsShown(line) then self.shown[#self.shown + 1] = line end
    end
    self.bar:SetActive(channel ~= Chat.news)
    if channel == Chat.news then self:EndSpeech() end
    self:Fill()
    self.view:ScrollToBottom()
    self:ShowNewer(false)
end

function ChatWindow:Fill()
    self.rest = -self.scroll.transform.size.y -- how far the list can be moved
    for _, line in ipairs(self.shown) do
        self:Measure(line)
        self.rest = self.rest + self:RowSizeOf(line)
    end
    self.empty:SetActive(#self.shown == 0)
    self.list.m_numRows = #self.shown
    self.list:ReloadData()
end

function ChatWindow:IsAtEnd() return self.view.scrollY >= self.rest - 20 end

function ChatWindow:Hear(line, oldest)
    local place, isAtEnd = self.view.scrollY, self:IsAtEnd()
    if oldest and self.shown[1] == oldest then place = place - self:RowSizeOf(table.remove(self.shown, 1)) end
    if self:IsShown(line) then self.shown[#self.shown + 1] = line end
    self:Fill()
    if isAtEnd then self.view:ScrollToBottom() else self.view:SetScrollY(math.max(place, 0)) end
    self:ShowNewer(self:IsShown(line))
end

-- There are lines below that he hasn't seen.
function ChatWindow:ShowNewer(isNew)
    local isAtEnd = self:IsAtEnd()
    self.newer.sceneObject:SetActive(not isAtEnd and (isNew or self.newer.sceneObject.active))
end

function ChatWindow:RowSizeOf(line) return math.max(line.height + 80, 90) end
function ChatWindow:RowSize(index) return self:RowSizeOf(self.shown[index + 1]) end

function ChatWindow:UpdateCell(cell, row)
    local line = self.cells[cell]
    if not line then
        line = setmetatable({}, Line)
        self.cells[cell] = line
        cell:InitLuaScript(line)
    end
    line:Show(self.shown[row + 1])
end

-- Saying something

function ChatWindow:Send()
    local typed = self.input.text
    if not typed:find "%S" then return end
    local text = ChatText.ToSend(typed, self.rows)
    if #text > limits.mostBytes then
        self.note.text = "太长了，分几句说吧"
        return
    end
    Chat.Say(self.channel, text)
    self.input.text = ""
    self.picker:SetActive(false)
    self.view:ScrollToBottom()
end

function ChatWindow:OnTyped(typed)
    self.note.text = ""
    local text = ChatText.FromKeyboard(typed)
    if text == typed then return end
    self.input.text = text
    self.input:MoveTextEnd()
end

function ChatWindow:Type(text)
    self.input.text = self.input.text .. text
    self.input:MoveTextEnd()
end

-- Speaking: the message goes to the channel that was open when he began.

function ChatWindow:InitSpeech()
    local button = self.speak
    button:SetLuaTableCtrl(self)
    button:SetClickCallback(function() Tips.Show "按住说话" end)
    button:SetSpeechingCallback(self.BeginSpeech)
    button:SetPreCancelCallback(self.ShowSpeechHint)
    button:SetSpeechingShortCallback(function()
        if Voices.hasBegun then Tips.Show "说话时间太短" end
    end)
    button:SetStopAudioCallback(self.EndSpeech)
    button:SetCancelCallback(self.EndSpeech)
    button:SetSendCallback(function(_, clip, seconds) Chat.SayClip(self.speaksTo, clip, seconds) end)
    self:ShowSpeechHint(false)
end

function ChatWindow:BeginSpeech()
    Voices.Begin()
    self.speaksTo = self.channel
    self.speech:SetActive(true)
end

function ChatWindow:ShowSpeechHint(wouldCancel)
    self.speechHint.text = wouldCancel and "松开手指，取消发送" or "松开发送，滑开取消"
    self.speechHint.color = wouldCancel and Color(1, 0.54, 0.48) or Color(1, 1, 1)
end

function ChatWindow:EndSpeech()
    Voices.End()
    self.speech:SetActive(false)
    self:ShowSpeechHint(false) -- he may slide away before the next recording begins
end

function ChatWindow:ShowVoices()
    for _, line in pairs(self.cells) do line:ShowVoice() end
end

-- Emoji and what he carries

function ChatWindow:InitPicker()
    for _, face in ipairs(ChatText.faces) do
        self.uiEventRegister:AddRawClick(self.faces:Find(face.name):GetComponent(Button), function() self:Type("[" .. face.word .. "]") end)
    end
    self.goods:InitLuaScript {UpdateCell = function(_, cell, row, column)
        local item = self.rows[row * self.goods.m_numColumns + column + 1]
        cell.sceneObject:SetActive(item ~= nil)
        if not item then return end
        UIHelper.SetIconImage(cell.sceneObject:Find("icon").transform, item.IconUrl)
        local button = cell.sceneObject:GetComponent(Button)
        self.uiEventRegister:RemoveClickEvents(button)
        self.uiEventRegister:AddRawClick(button, function() self:Type(ChatText.Typed(item)) end)
    end}
end

function ChatWindow:ShowItems()
    local isKnown = {}
    self.rows = {}
    local function Add(id)
        local row = id ~= 0 and not isKnown[id] and Hero.RowOf(id)
        if not row then return end
        isKnown[id] = true
        self.rows[#self.rows + 1] = row
    end
    for _, id in ipairs(Hero.equips) do Add(id) end
    for _, item in ipairs(Hero.items) do Add(item.id) end
    self.goods.m_numRows = math.ceil(#self.rows / self.goods.m_numColumns)
    self.goods:ReloadData()
end

return Window(ChatWindow)
