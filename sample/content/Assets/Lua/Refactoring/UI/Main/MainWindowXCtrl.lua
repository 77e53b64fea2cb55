-- What the player sees of himself while he plays: his state, what he can do, his quests, his team, his target, and the
-- latest news.

local Chat = require "Game/Chat"
local ChatText = require "Game/ChatText"
local Hero = require "Game/Hero"
local Quests = require "Game/Quests"
local Radar = require "Game/Radar"
local Session = require "Network/Session"
local SkillWheel = require "Refactoring/UI/Main/SkillWheel"
local Team = require "Game/Team"
local Window = require "Game/Window"
local World = require "Game/World"

local MainWindow = {lines = {}, hears = {
    {Hero.onState, "ShowState"}, {Quests.onChanged, "ShowQuests"}, {Team.onChanged, "ShowTeam"}, {Chat.onSaid, "Hear"},
}}

local mostLines, rows = 5, 3
local tapEffect = 301
local newsSeconds = 15 -- until what was said leaves the picture

function MainWindow:OnInit()
    local events, windows = self.uiEventRegister, UIManager.Instance
    for _, name in ipairs {"Bag", "Role", "Quest", "Shop", "Settings"} do self.portals:AddPortalInMenuBar(name, "PortalButton", self.menu) end
    for _, button in ipairs {"chat", "talk"} do events:AddClick(self[button], function() windows:OpenWindow(true, "ChatWindow") end) end
    self.wheel = SkillWheel(self)
    for number = 1, rows do
        events:AddClick(self.quests:Find("quest" .. number):GetComponent(Button), function() self:TapQuest(number) end)
        events:AddClick(self.team:Find("member" .. number):GetComponent(Button), function() self:TapMember(number) end)
    end
    events:AddClick(self.fold, function() self:Fold(not self.isFolded) end)
    events:AddClick(self.foldMenu, function() self:FoldMenu(not self.isMenuFolded) end)
    events:AddClick(self.auto, function() AIManagerX.Instance:AddTarget_StopTrustee() end)
    events:AddClick(self.invite, function() Team.Join(self.aim) end)
    events:AddClick(self.map, function() windows:Show "MapWindow" end)
    events:AddClick(self.leave, Team.Leave)
end

function MainWindow:OnOpen()
    UIManager.Instance:ShowTipWindow()
    self.name.text = Session.self and Session.self.name or ""
    Session.board = self
    UpdateBeat:Add(self.Update, self)
    self:ShowPlace()
    self.wheel:OnOpen()
    self:ShowState()
    self:ShowQuests()
    self:ShowTeam()
end

function MainWindow:OnClose()
    Session.board = nil
    self.wheel:OnClose()
    UpdateBeat:Remove(self.Update, self)
end

function MainWindow:ShowPlace()
    local map = StaticDataManager.Instance.DataCenter.mapTable:findItemWithId(Session.self and Session.self.place.level or 0)
    self.place.text = map and map.name or ""
end

function MainWindow:ShowState()
    local state = Hero.state
    self.level.text = tostring(state.level)
    self.exp.fillAmount = state.exp / state.neededExp
end

-- What the blows that one has seen have left him; the server is ahead of them.
function MainWindow:ShowHealth()
    local who = Session.self and World.known[Session.self.uid]
    if not who or who.hp == self.shownHp and who.maxHp == self.shownMaxHp then return end
    self.shownHp, self.shownMaxHp = who.hp, who.maxHp
    self.hp.fillAmount = who.hp / who.maxHp
    self.hpText.text = who.hp .. " / " .. who.maxHp
end

-- The menu can make room for the world, too.
function MainWindow:FoldMenu(isFolded)
    self.isMenuFolded = isFolded
    self.foldMenu.sceneObject:Find("arrow").transform.localRotation = Quaternion.Euler(0, 0, isFolded and -90 or 90)
    self.menu:SetActive(true)
    TweenHelper.DoScale(self.menu, isFolded and 0 or 1, 1, 1, 0.15, self, function() self.menu:SetActive(not self.isMenuFolded) end)
end

-- The first quests that he has, and then those that he could have. A tap sends him off, another one lets him stay.

function MainWindow:ShowQuests()
    self.shown = {}
    for _, quest in pairs(Quests.active) do self.shown[#self.shown + 1] = {row = quest.row, text = quest:Describe()} end
    table.sort(self.shown, function(a, b) return a.row.Id < b.row.Id end)
    for _, row in ipairs(Quests.Open()) do
        local giver = StaticDataManager.Instance.DataCenter.npcTable:findItemWithId(row.StartObjectID)
        self.shown[#self.shown + 1] = {row = row, text = "去找" .. (giver and giver.npcName or "")}
    end
    self.questCount.text = tostring(#self.shown)
    for number = 1, rows do
        local line, entry = self.quests:Find("quest" .. number), self.shown[number]
        line:SetActive(entry ~= nil)
        if entry then
            line:Find("name"):GetComponent(Text).text = LanguageManager.Instance:GetContentById(entry.row.QuestName)
            line:Find("text"):GetComponent(Text).text = entry.text
            line:Find("mark"):SetActive(entry.row.Id == Quests.traced)
        end
    end
end

-- The list can make room for the world.
function MainWindow:Fold(isFolded)
    self.isFolded = isFolded
    self.foldArrow.transform.localRotation = Quaternion.Euler(0, 0, isFolded and 90 or 0)
    self.quests:SetActive(true)
    TweenHelper.DoScale(self.quests, 1, isFolded and 0 or 1, 1, 0.15, self, function() self.quests:SetActive(not self.isFolded) end)
end

function MainWindow:TapQuest(number)
    local id = self.shown[number].row.Id
    if id == Quests.traced then Quests.StopTracing() else Quests.Trace(id) end
    self:ShowQuests()
end

-- The others of his team. A tap on the leader follows him, another one lets him go.

function MainWindow:ShowTeam()
    self.others = {}
    for _, member in ipairs(Team.members) do
        if not Session.IsSelf(member.uid) then self.others[#self.others + 1] = member end
    end
    self.leave.sceneObject:SetActive(#self.others > 0)
    for number = 1, rows do
        local line, member = self.team:Find("member" .. number), self.others[number]
        line:SetActive(member ~= nil)
        if member then
            line:Find("name"):GetComponent(Text).text = member.name .. (not Team.IsLeader(member.uid) and "" or Team.IsFollowing() and " ★ 跟随中" or " ★")
            line:Find("hp/fill"):GetComponent(Image).fillAmount = member.hp / member.maxHp
        end
    end
end

function MainWindow:TapMember(number)
    if Team.IsLeader(self.others[number].uid) then Team.Follow(not Team.IsFollowing()) end
    self:ShowTeam()
end

-- Whom he aims at. The client aims at those that one can fight or speak with; another player shows after a tap on him.

local bodyHeight, bodyWidth = Vector3(0, 1.8, 0), 0.3 -- the width as a share of the height

-- Who stands on the screen where the ground was tapped.
local function PlayerOver(ground)
    local camera, found, distance = Camera.main, nil, math.huge
    local tap = camera:WorldToScreenPoint(ground)
    for uid in pairs(Session.others) do
        local body = EntityManager.Instance:FindActorTransform(uid)
        if body then
            local feet, head = camera:WorldToScreenPoint(body.position), camera:WorldToScreenPoint(body.position + bodyHeight)
            local height = head.y - feet.y
            if feet.z > 0 and feet.z < distance and tap.y > feet.y and tap.y < head.y and math.abs(tap.x - feet.x) < height * bodyWidth then
                found, distance = uid, feet.z
            end
        end
    end
    return found
end

function MainWindow:ShowTarget()
    local target = SkillMonitor.Instance.LockedTarget
    local locked = target and target.UID
    if locked ~= self.locked then self.locked, self.friend = locked, nil end
    local uid = self.friend or locked
    uid = World.known[uid or 0] and uid
    if uid ~= self.aim then
        self.aim = uid
        self.target:SetActive(uid ~= nil)
        if uid then self.targetName.text = World.NameOf(uid) end
    end
    if not uid then return end
    self.targetHp.fillAmount = World.HealthOf(uid)
    self.invite.sceneObject:SetActive(Session.others[uid] ~= nil and not Team.Has(uid))
end

-- Something that takes a moment, such as picking a herb

function MainWindow:ShowProgress(text, seconds)
    self.busy = seconds > 0 and {from = Time.now, seconds = seconds} or nil
    self.progress:SetActive(self.busy ~= nil)
    self.progressText.text = text
end

-- A tap on the ground leads there, unless another player was meant.
local nowhere = Vector3(0, 0, 0)
function MainWindow:Update()
    self:ShowHealth()
    self.wheel:Update()
    self:ShowTarget()
    Radar.Update(self.radar)
    if self.busy then
        local share = (Time.now - self.busy.from) / self.busy.seconds
        self.progressFill.fillAmount = share
        if share >= 1 then self:ShowProgress("", 0) end
    end
    local input = InputManager.Instance
    local ground = input.touchLocationInMap
    if ground == nowhere then return end
    input.touchLocationInMap = nowhere
    self.friend = PlayerOver(ground)
    if self.friend then return end
    input:MoveTo(ground)
    TarnGame.EffectManager.Instance:CreateWorldEffect(tapEffect, ground, nil)
end

function MainWindow:ShowAuto(isOn) self.autoRing:SetActive(isOn) end

-- What is said shows among the news; the server's own also run across the top.
local faceSize, speakers = 26, {[Chat.everybody] = "#e9c79e", [Chat.nearby] = "#8cd999", [Chat.team] = "#73bfff"}

function MainWindow:Hear(line)
    if line.channel == Chat.news and not self.isReading then self.bell:SetBellMessage {chat_text = line.text} end
    local name = line.channel == Chat.news and "<color=#ffd27a>系统：</color>" or
        "<color=" .. speakers[line.channel] .. ">" .. ChatText.Plain(line.name) .. ": </color>"
    self:Add(name .. ChatText.Rich(line.text, faceSize))
end

function MainWindow:Tell(text) self:Add("<color=#b4bdcc>" .. ChatText.Plain(text) .. "</color>") end

-- The chat's own window shows them all.
function MainWindow:ShowNews(isShown)
    self.isReading = not isShown
    self.chat.sceneObject:SetActive(isShown and #self.lines > 0)
    self.bell.sceneObject:SetActive(false)
end

function MainWindow:Add(text)
    self.lines[#self.lines + 1] = text
    if #self.lines > mostLines then table.remove(self.lines, 1) end
    if IsNull(self.news) then return end
    self.news.text = table.concat(self.lines, "\n")
    self.chat.transform.size = Vector2(672, self.news.preferredHeight + 20)
    self.chat.sceneObject:SetActive(not self.isReading)
    StartRoutine(function(latest)
        Wait(newsSeconds)
        if self.latest ~= latest or IsNull(self.chat) then return end
        self.lines = {}
        self.chat.sceneObject:SetActive(false)
    end, self:CountNews())
end

function MainWindow:CountNews()
    self.latest = (self.latest or 0) + 1
    return self.latest
end

return Window(MainWindow)
