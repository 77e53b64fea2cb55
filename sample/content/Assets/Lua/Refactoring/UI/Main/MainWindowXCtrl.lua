-- What the player sees of himself while he plays: his state, what he can do, his quests and his team. SkillWheel, Target, Auras
-- and News beside this file see to the rest.

local Auras = require "Refactoring/UI/Main/Auras"
local Hero = require "Game/Hero"
local News = require "Refactoring/UI/Main/News"
local Quests = require "Game/Quests"
local Radar = require "Game/Radar"
local Session = require "Network/Session"
local SkillWheel = require "Refactoring/UI/Main/SkillWheel"
local Target = require "Refactoring/UI/Main/Target"
local Team = require "Game/Team"
local Window = require "Game/Window"
local World = require "Game/World"

local MainWindow = {uncoveredAt = 0, hears = {{Hero.onState, "ShowState"}, {Quests.onChanged, "ShowQuests"}, {Team.onChanged, "ShowTeam"}}}

local rows = 3 -- of quests, and of the team
local tapEffect = 301

function MainWindow:OnInit()
    local events, windows = self.uiEventRegister, UIManager.Instance
    for _, name in ipairs {"Bag", "Role", "Quest", "Shop", "Settings"} do self.portals:AddPortalInMenuBar(name, "PortalButton", self.menu) end
    for _, button in ipairs {"chat", "talk"} do events:AddClick(self[button], function() windows:OpenWindow(true, "ChatWindow") end) end
    self.wheel, self.aim, self.latest, self.blessings = SkillWheel(self), Target(self), News(self), Auras(self.auras)
    for number = 1, rows do
        events:AddClick(self.quests:Find("quest" .. number):GetComponent(Button), function() self:TapQuest(number) end)
        events:AddClick(self.team:Find("member" .. number):GetComponent(Button), function() self:TapMember(number) end)
    end
    events:AddClick(self.fold, function() self:Fold(not self.isFolded) end)
    events:AddClick(self.foldMenu, function() self:FoldMenu(not self.isMenuFolded) end)
    events:AddClick(self.auto, function() AIManagerX.Instance:AddTarget_StopTrustee() end)
    events:AddClick(self.invite, function() Team.Join(self.aim.uid) end)
    events:AddClick(self.map, function() windows:Show "MapWindow" end)
    events:AddClick(self.leave, Team.Leave)
    events:AddClick(self.touch, function() Session.Touch(self.touched) end)
end

function MainWindow:OnOpen()
    UIManager.Instance:ShowTipWindow()
    self.name.text = Session.self and Session.self.name or ""
    Session.window = self
    UpdateBeat:Add(self.Update, self)
    self:ShowPlace()
    self.wheel:OnOpen()
    self.latest:OnOpen()
    self.blessings:OnOpen()
    self:ShowState()
    self:ShowQuests()
    self:ShowTeam()
end

function MainWindow:OnClose()
    Session.window = nil
    self.wheel:OnClose()
    self.latest:OnClose()
    self.blessings:OnClose()
    UpdateBeat:Remove(self.Update, self)
end

-- No window lies over it any more.
function MainWindow:Uncover() self.uncoveredAt = Time.real end
MainWindow.OnEnable = MainWindow.Uncover

function MainWindow:ShowPlace()
    local map = StaticDataManager.Instance.DataCenter.mapTable:findItemWithId(Session.self and Session.self.place.level or 0)
    self.place.text = map and map.name or ""
end

-- Where nobody fights, the name of the level is green.
local common, safe = Color(0.96, 0.9, 0.85, 1), Color(0.55, 1, 0.62, 1)
function MainWindow:ShowSafe(isSafe) self.place.color = isSafe and safe or common end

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

-- The first quests that he has, and then those that he could have. A tap sends him off; he stays when the
-- player steers himself.

function MainWindow:ShowQuests()
    self.shown = {}
    for _, quest in pairs(Quests.active) do self.shown[#self.shown + 1] = {row = quest.row, text = quest:Describe()} end
    table.sort(self.shown, function(a, b) return a.row.Id < b.row.Id end)
    for _, row in ipairs(Quests.Open()) do
        local giver = StaticDataManager.Instance.DataCenter.npcTable:findItemWithId(row.StartObjectID)
        self.shown[#self.shown + 1] = {row = row, text = "去找" .. (giver and giver.npcName or "")}
    end
    self.questCount.text = tostring(#self.shown)
    self.blessings:PlaceBelow(self.isFolded and 0 or math.min(#self.shown, rows))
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
    self.blessings:PlaceBelow(isFolded and 0 or math.min(#self.shown, rows))
    self.foldArrow.transform.localRotation = Quaternion.Euler(0, 0, isFolded and 90 or 0)
    self.quests:SetActive(true)
    TweenHelper.DoScale(self.quests, 1, isFolded and 0 or 1, 1, 0.15, self, function() self.quests:SetActive(not self.isFolded) end)
end

function MainWindow:TapQuest(number)
    Quests.Trace(self.shown[number].row.Id)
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
            line:Find("name"):GetComponent(Text).text = (member.place and "" or "离线 · ") .. member.name ..
                (not Team.IsLeader(member.uid) and "" or Team.IsFollowing() and " ★ 跟随中" or " ★")
            line:Find("hp/fill"):GetComponent(Image).fillAmount = member.hp / member.maxHp
        end
    end
end

function MainWindow:TapMember(number)
    if Team.IsLeader(self.others[number].uid) then Team.Follow(not Team.IsFollowing()) end
    self:ShowTeam()
end

-- Something that takes a moment, such as picking a herb

function MainWindow:ShowProgress(text, seconds)
    self.busy = seconds > 0 and {from = Time.now, seconds = seconds} or nil
    self.progress:SetActive(self.busy ~= nil)
    self.progressText.text = text
end

-- A button for what the player stands beside. Some things are only there for a quest.
local function InReach()
    if AIManagerX.Instance:IsRunning() then return end
    for uid in pairs(World.inReach) do
        local row = World.known[uid] and World.known[uid].thing
        if row and (not row.questType or Quests.WantTouched(row.Id)) then return uid, row end
    end
end

function MainWindow:ShowReach()
    local uid, row = InReach()
    if self.busy then uid = nil end
    if uid == self.touched then return end
    self.touched = uid
    self.touch.sceneObject:SetActive(uid ~= nil)
    if uid then self.touch.sceneObject:Find("text"):GetComponent(Text).text = row.handleText .. " · " .. row.doodadName end
end

-- A tap on the ground leads there, unless another player was meant, or the button of a window that has just gone.
local nowhere, glance = Vector3(0, 0, 0), 0.5
function MainWindow:Update()
    self:ShowHealth()
    self.wheel:Update()
    self.aim:Update()
    self.blessings:Update()
    Radar.Update(self.radar)
    self:ShowReach()
    if self.busy then
        local share = (Time.now - self.busy.from) / self.busy.seconds
        self.progressFill.fillAmount = share
        if share >= 1 then self:ShowProgress("", 0) end
    end
    local input = InputManager.Instance
    local ground = input.touchLocationInMap
    if ground == nowhere then return end
    input.touchLocationInMap = nowhere
    if Time.real - self.uncoveredAt < glance or self.aim:Choose(ground) then return end
    input:MoveTo(ground)
    TarnGame.EffectManager.Instance:CreateWorldEffect(tapEffect, ground, nil)
end

function MainWindow:ShowAuto(isOn) self.autoRing:SetActive(isOn) end

return Window(MainWindow)
