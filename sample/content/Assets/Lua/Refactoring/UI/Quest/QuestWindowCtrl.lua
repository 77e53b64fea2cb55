-- All quests that the player has, could have or has done. The list folds; the chosen one stands beside it.

local Hero = require "Game/Hero"
local Items = require "Game/Items"
local Panel = require "Game/Panel"
local Quests = require "Game/Quests"
local ShowChoice = require "Game/ShowChoice"

local QuestWindow = {groups = {}, isFolded = {}, hears = {{Quests.onChanged, "Refresh"}}}

local mostRewards = 4
local states = {active = "进行中", ready = "可以交了", open = "可以接", done = "已完成", rests = "明天再来"}
local stateColors = {active = "#8fd0ff", ready = "#ffd98a", open = "#7ddc7a", done = "#7f8ca3", rests = "#7f8ca3"}

local function Words(id) return LanguageManager.Instance:GetContentById(id) end
local function NpcName(id)
    local row = StaticDataManager.Instance.DataCenter.npcTable:findItemWithId(id)
    return row and row.npcName or ""
end

function QuestWindow:OnInit()
    local events = self.uiEventRegister
    events:AddClick(self.follow, function() self:Follow() end)
    events:AddClick(self.abandon, function() self:Abandon() end)
    for number = 1, mostRewards do
        events:AddRawClick(self.rewards:Find("reward" .. number):GetComponent(Button), function()
            if self.items[number] then UIManager.Instance:OpenWindow(true, "ItemTipWindow", self.items[number]) end
        end)
    end
    self.tree:SetLuaCallback(self, self.InitCell)
end

function QuestWindow:OnOpen() self:Refresh() end

-- The list

local function Entry(row, state) return {row = row, state = state} end

local function Gather()
    local story, daily, done = {name = "主线"}, {name = "日常"}, {name = "已完成"}
    local function Add(row, state)
        local group = state == "done" and done or row.QuestType == "qtDaily" and daily or story
        group[#group + 1] = Entry(row, state)
    end
    for _, quest in pairs(Quests.active) do Add(quest.row, quest:IsComplete() and "ready" or "active") end
    for _, row in ipairs(Quests.Open()) do Add(row, "open") end
    for id in pairs(Quests.done) do
        local row = Quests.RowOf(id)
        if not Quests.active[id] and Quests.IsOver(id) then Add(row, row.QuestType == "qtDaily" and "rests" or "done") end
    end
    for _, group in ipairs {story, daily, done} do table.sort(group, function(a, b) return a.row.Id < b.row.Id end) end
    return {story, daily, done}
end

function QuestWindow:Refresh()
    self.groups = Gather()
    local counts = self.tree:GetCountMgr()
    counts:Clear()
    for number, group in ipairs(self.groups) do counts:Add(#group, not self.isFolded[number]) end
    if self.isShown then self.lines:SetItemCount(counts.lineCount, false) else self.tree:Init() end
    self.isShown = true
    self:Choose(self:Find(self.chosen and self.chosen.row.Id) or self:Find(Quests.traced) or self.groups[1][1] or self.groups[2][1] or
        self.groups[3][1])
end

function QuestWindow:Find(id)
    for _, group in ipairs(self.groups) do
        for _, entry in ipairs(group) do
            if entry.row.Id == id then return entry end
        end
    end
end

-- A new cell, for a group or for a quest in one.
function QuestWindow:InitCell(cell, isGroup)
    local line = {}
    local function ShowGroup(_, group, isExpanded)
        line.group = group + 1
        line.name.text = self.groups[line.group].name
        line.count.text = tostring(#self.groups[line.group])
        line.arrow.transform.localRotation = Quaternion.Euler(0, 0, isExpanded and 0 or 90)
    end
    local function ShowQuest(_, group, child)
        line.entry = self.groups[group + 1][child + 1]
        local entry = line.entry
        line.name.text = Words(entry.row.QuestName)
        line.state.text = entry == self.chosen and states[entry.state] or "<color=" .. stateColors[entry.state] .. ">" .. states[entry.state] .. "</color>"
        line.mark:SetActive(entry.row.Id == Quests.traced)
        ShowChoice(line.plate, entry == self.chosen)
    end
    cell:InitLuaScript(line, isGroup and ShowGroup or ShowQuest)
    line.uiEventRegister:AddRawClick(line.button, function()
        if not isGroup then return self:Choose(line.entry) end
        self.isFolded[line.group] = not self.isFolded[line.group]
        self.tree:ExpandTreeCell(line.group - 1)
    end)
end

-- The chosen one

function QuestWindow:Choose(entry)
    self.chosen = entry
    self.lines:RefreshAllShownItems()
    self.detail:SetActive(entry ~= nil)
    self.none:SetActive(entry == nil)
    if not entry then return end
    local row = entry.row
    self.name.text = Words(row.QuestName)
    self.state.text = "<color=" .. stateColors[entry.state] .. ">" .. states[entry.state] .. "</color>"
    self:ShowStory(row)
    self:ShowSteps(entry)
    self:ShowRewards(row)
    self:ShowButtons()
end

-- In the words of whoever gives it.
function QuestWindow:ShowStory(row)
    local lines = StaticDataManager.Instance.DataCenter.dialogueTable:GetDialogue(tonumber(row.AcceptDialogID) or 0)
    local words = {}
    if lines then
        for _, line in lines:Each() do words[#words + 1] = Words(line.wordId) end
    end
    self.text.text = "<color=#ffd98a>" .. NpcName(row.StartObjectID) .. "：</color>“" .. table.concat(words) .. "”"
end

function QuestWindow:ShowSteps(entry)
    local quest, lines = Quests.active[entry.row.Id], {}
    local now = Quests.IsOver(entry.row.Id) and 99 or quest and quest.step or -1
    for number = 0, Quests.StepCount(entry.row) - 1 do
        local step = entry.row.QuestToDo[number]
        local count = step.Param2 > 1 and "  " .. (number < now and step.Param2 or number == now and quest.count or 0) .. "/" .. step.Param2 or ""
        local color = number < now and "#7ddc7a" or number == now and "#f4e6d8" or "#8794aa"
        lines[#lines + 1] = "<color=" .. color .. ">" .. (number < now and "●  " or "○  ") .. Words(step.DescriptionID) .. count .. "</color>"
    end
    if entry.state == "ready" then lines[#lines + 1] = "<color=#ffd98a>○  回去找" .. NpcName(entry.row.FinishObjectID) .. "</color>" end
    self.steps.text = table.concat(lines, "\n")
end

local icons = "Assets/GameRoot/UI/Icon/"
local money = {"gold.png", "gem.png"}

function QuestWindow:ShowRewards(row)
    self.items = {}
    for number = 1, mostRewards do
        local award = row.QuestAward[number - 1]
        local part = self.rewards:Find("reward" .. number)
        part:SetActive(award ~= nil and award.RewardType ~= "")
        if part.active then
            local item = award.RewardType == "qrtItem" and Hero.RowOf(award.Param1)
            self.items[number] = item and item.Id
            local icon = item and item.IconUrl or icons .. (award.RewardType == "qrtMoney" and money[award.Param1] or "exp.png")
            UIHelper.SetIconImage(part:Find("icon").transform, icon)
            part:Find("count"):GetComponent(Text).text = "×" .. award.Param2
            part:GetComponent(Image).color = item and Items.TintOf(item, 1) or Color(1, 1, 1)
        end
    end
end

-- Following and abandoning

function QuestWindow:ShowButtons()
    local entry = self.chosen
    self.isSure = false
    self.follow.sceneObject:SetActive(not Quests.IsOver(entry.row.Id))
    self.followText.text = entry.row.Id == Quests.traced and "停止前往" or entry.state == "open" and "去接任务" or "立即前往"
    self.abandon.sceneObject:SetActive(Quests.active[entry.row.Id] ~= nil and entry.row.CanAbandon == 1)
    self.abandonText.text = "放弃"
end

function QuestWindow:Follow()
    if self.chosen.row.Id == Quests.traced then return Quests.StopTracing() end
    Quests.Trace(self.chosen.row.Id)
    self:Close()
    Quests.onChanged()
end

-- What he has done for it is lost, so he is asked once more.
function QuestWindow:Abandon()
    if self.isSure then return Quests.Abandon(self.chosen.row.Id) end
    self.isSure = true
    self.abandonText.text = "真的放弃？"
end

return Panel(QuestWindow)
