-- The player's quests. The server counts; the client's automatic play goes after the one that is traced, step by step.

local Event = require "Game/Event"
local Game = require "Game/Game"
local Link = require "Network/Link"

local Quests = {
    active = {}, -- by id: {id, step, count, row}, and IsComplete for the client
    done = {}, -- by id
    rested = {}, -- by id: those of them that can be done again, as daily ones on another day
    traced = nil, -- the id of the quest that the player follows
    onChanged = Event(),
}

local toAccept, executing, toFinish = TraceQuest.QuestStep.toAccept, TraceQuest.QuestStep.executing, TraceQuest.QuestStep.tofinished

local function Table() return StaticDataManager.Instance.DataCenter.questTable end
function Quests.RowOf(id) return Table():findItemWithId(id) end

-- How many steps a quest has; the entries behind them are empty.
function Quests.StepCount(row)
    local count = 0
    while count < row.QuestToDo.Count and row.QuestToDo[count].QuestType ~= "" do count = count + 1 end
    return count
end

local Quest = {} -- what each active one can say; the client asks it, too
function Quest:IsComplete() return self.step >= Quests.StepCount(self.row) end

-- What he has to do now, in words, with the count behind it.
function Quest:Describe()
    if self:IsComplete() then return "回去领取奖励" end
    local step = self.row.QuestToDo[self.step]
    local text = LanguageManager.Instance:GetContentById(step.DescriptionID)
    return step.Param2 > 1 and text .. " " .. self.count .. "/" .. step.Param2 or text
end

-- For today, if it is a daily one.
function Quests.IsOver(id) return Quests.done[id] == true and not Quests.rested[id] end

-- Whether it waits to be accepted by this player.
function Quests.IsOpen(row)
    if Quests.active[row.Id] or Quests.IsOver(row.Id) then return false end
    return (row.PreQuestID1 == 0 or Quests.done[row.PreQuestID1] == true) and require "Game/Hero".state.level >= row.MinLevelLimit
end

-- How far he is with one, as steps of a guide ask for it; nil while he can't have it yet.
local states = QuestCondition.QuestState
function Quests.StateOf(id)
    local quest, row = Quests.active[id], Quests.RowOf(id)
    if quest then return quest:IsComplete() and states.Completing or states.Active end
    return Quests.done[id] and states.Completed or row and Quests.IsOpen(row) and states.Accept or nil
end

-- All that he could accept, in the order of their ids.
function Quests.Open()
    local open = {}
    for _, id in Table():GetAllKeys():Each() do
        local row = Quests.RowOf(id)
        if Quests.IsOpen(row) then open[#open + 1] = row end
    end
    table.sort(open, function(a, b) return a.Id < b.Id end)
    return open
end

-- The next part of the story, whether or not he can have it yet.
function Quests.After(id)
    for _, next in Table():GetAllKeys():Each() do
        local row = Quests.RowOf(next)
        if row.PreQuestID1 == id and row.QuestType == "qtMain" then return row end
    end
end

-- The client runs there, fights, gathers and talks by itself, and goes on when the server has counted something.
function Quests.Trace(id)
    local quest, row = Quests.active[id], Quests.RowOf(id)
    Quests.traced = id
    local manager = QuestManager.Instance
    if not quest then
        manager:InitCurTraceQuest(row, toAccept, 0)
    elseif quest:IsComplete() then
        manager:InitCurTraceQuest(row, toFinish, 0)
    else
        manager:InitCurTraceQuest(row, executing, quest.step)
    end
    if not AIManagerX.Instance:IsAutoQuest() then AIManagerX.Instance:AddTarget_AutoQuest() end
end

-- What has just been chosen begins with the next frame.
local function IsFree()
    if AIManagerX.Instance:IsRunning() then return false end
    WaitFrames(1)
    return not AIManagerX.Instance:IsRunning()
end

-- Something else came between, such as a thing to pick up.
local isWaiting = false
function Quests.GoOn()
    if isWaiting or not Quests.traced then return end
    isWaiting = true
    StartRoutine(function()
        repeat Wait(0.5) until not Quests.traced or IsFree()
        isWaiting = false
        if Quests.traced then Quests.Trace(Quests.traced) end
    end)
end

function Quests.StopTracing()
    if not Quests.traced then return end
    Quests.traced = nil
    QuestManager.Instance:ClearCurTraceQuest()
    if AIManagerX.Instance:IsAutoQuest() then AIManagerX.Instance:StopAI() end
    Quests.onChanged()
end

function Quests.Accept(id) Link.Send("AcceptQuest", {quest = id}) end
function Quests.Finish(id) Link.Send("FinishQuest", {quest = id}) end
function Quests.Abandon(id) Link.Send("AbandonQuest", {quest = id}) end

-- Its window would open again while the server thinks about that.
local patience = 3
local solved = {} -- the latest riddle, and when
function Quests.Solve(riddle)
    solved = {riddle = riddle, at = Time.now}
    Link.Send("Solved", {riddle = riddle})
end
local function IsSolved(riddle) return riddle == solved.riddle and Time.now - solved.at < patience end

-- Some steps are riddles, each with a window that opens at its place; without one it opens wherever the player stands in
-- the right place already.
function Quests.OpenRiddle(place)
    if UIManager.Instance:IsOpen "PuzzleWindow" then return end
    for _, quest in pairs(Quests.active) do
        local step = not quest:IsComplete() and quest.row.QuestToDo[quest.step]
        if step and step.QuestType == "qttQuestVariableClient" and not IsSolved(step.Param1) and
            (step.Param3 == place or not place and LevelManager.Instance:IsActorInQuestPoint(step.Param3, InputManager.Instance.ControllingActor)) then
            return UIManager.Instance:Show("PuzzleWindow", step.Param1)
        end
    end
end

-- What somebody has to say: to hand in comes before to accept.
function Quests.WithNpc(npc)
    if not npc then return end
    for _, quest in pairs(Quests.active) do
        if quest:IsComplete() and quest.row.FinishObjectID == npc then return quest.row, toFinish end
    end
    for _, row in ipairs(Quests.Open()) do
        if row.StartObjectID == npc then return row, toAccept end
    end
end

-- Whether the next step of one is to do that with him, or with such a thing.
local function Want(kind, whom)
    for _, quest in pairs(Quests.active) do
        local step = not quest:IsComplete() and quest.row.QuestToDo[quest.step]
        if whom and step and step.QuestType == kind and step.Param1 == whom then return true end
    end
    return false
end
function Quests.LeadTo(npc) return Want("qttInteractNpc", npc) end
function Quests.WantTouched(thing) return Want("qttOperateDoodad", thing) end

Game.onLogin:Add(function()
    Quests.active, Quests.done, Quests.rested, Quests.traced = {}, {}, {}, nil
    QuestManager.Instance:ClearCurTraceQuest()
end)

Link.On("Quests", function(message)
    local traced = Quests.traced
    local before = traced and Quests.active[traced]
    local wasActive = Quests.active
    Quests.active, Quests.done, Quests.rested = {}, {}, {}
    -- A newer server may have quests that this client has never heard of.
    for _, entry in ipairs(message.active) do
        entry.row, entry.IsComplete, entry.Describe = Quests.RowOf(entry.id), Quest.IsComplete, Quest.Describe
        entry.step = math.max(entry.step, 0)
        if entry.row then Quests.active[entry.id] = entry end
    end
    for _, id in ipairs(message.done) do Quests.done[id] = Quests.RowOf(id) and true end
    for _, id in ipairs(message.rested) do Quests.rested[id] = true end
    for id, quest in pairs(wasActive) do
        if Quests.IsOver(id) and not Quests.active[id] then
            require "Game/Tips".Celebrate("任务完成", LanguageManager.Instance:GetContentById(quest.row.QuestName))
        end
    end
    local manager = QuestManager.Instance
    manager.ActiveQuestMap = Quests.active
    manager:UpdateQuests()
    if traced and before and not Quests.active[traced] then
        Quests.StopTracing()
        local row = Quests.After(traced)
        if row and Quests.IsOpen(row) then return Quests.Trace(row.Id), Quests.onChanged() end
    elseif traced then
        Quests.Trace(traced)
    end
    Quests.onChanged()
    Quests.OpenRiddle()
end)

return Quests
