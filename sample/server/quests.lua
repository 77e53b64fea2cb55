-- The story and the other errands: who may accept one, how far he is, and what he gets for it. questTable tells all of that.

local Bags = require "bags"
local Chat = require "chat"
local Clients = require "clients"
local Clock = require "clock"
local Fights = require "fights"
local Heroes = require "heroes"
local Tables = require "tables"
local Teams = require "teams"
local World = require "world"

local talkDistance, touchDistance, touchSeconds = 150, 120, 1.5
local blessings = {[4002] = 1, [4003] = 2} -- what touching something leaves on a hero
local grows = {[4001] = 15} -- seconds until what has been picked is there again; other things stay

local quests = Tables.Read "questTable"

-- What has to be done, one entry for each step.
local function StepsOf(row)
    local kinds, whom, counts = Tables.List(row["QuestToDo.QuestType"]), Tables.List(row["QuestToDo.Param1"]), Tables.List(row["QuestToDo.Param2"])
    local steps = {}
    for i, kind in ipairs(kinds) do steps[i] = {kind = kind, whom = whom[i], count = counts[i] or 1} end
    return steps
end
for _, row in pairs(quests) do row.steps = StepsOf(row) end

-- Daily ones are open again the next day.
local function IsDone(hero, row)
    local day = hero.done[row.Id]
    return day ~= nil and (row.QuestType ~= "qtDaily" or day == Clock.Day())
end

-- `quests` of a hero holds for each one that he has accepted the step and its count; `done` the day on which he has finished
-- one.
local function Send(hero)
    if not hero.client then return end
    local active, done, rested = {}, {}, {}
    for id, state in pairs(hero.quests) do active[#active + 1] = {id = id, step = state.step - 1, count = state.count} end
    for id in pairs(hero.done) do
        done[#done + 1] = id
        if quests[id] and not IsDone(hero, quests[id]) then rested[#rested + 1] = id end
    end
    table.sort(active, function(a, b) return a.id < b.id end)
    Clients.Send(hero.client, "Quests", {active = active, done = done, rested = rested})
end

local function Change(hero)
    Send(hero)
    Heroes.onGain(hero)
end

local day = Clock.Day()
Clock.Every(10, function()
    if day == Clock.Day() then return end
    day = Clock.Day()
    for _, being in pairs(World.beings) do
        if being.client and being.place then Send(being) end
    end
end)

Heroes.onCreated:Add(function(hero) hero.quests, hero.done = {}, {} end)
Heroes.onEntered:Add(Send)

-- One of his steps has come a little further.
local function Count(hero, kind, whom)
    if not hero.quests then return end
    for id, state in pairs(hero.quests) do
        local step = quests[id] and quests[id].steps[state.step] -- the tables may have changed since
        if step and step.kind == kind and step.whom == whom then
            state.count = state.count + 1
            if state.count >= step.count then state.step, state.count = state.step + 1, 0 end
            Change(hero)
        end
    end
end

Fights.onKilled:Add(function(creature, hero)
    for _, member in ipairs(Teams.Near(hero)) do Count(member, "qttKillNpc", creature.npc) end
end)

local function IsWith(hero, npc)
    if (npc or 0) == 0 then return true end
    for _, being in pairs(World.beings) do
        if being.npc == npc and World.IsNear(hero, being, talkDistance) then return true end
    end
end

local function RowFor(client, id)
    local hero = World.HeroOf(client)
    Clients.Check(quests[id], "there is no such quest")
    return hero, quests[id]
end

function Clients.handlers.AcceptQuest(client, message)
    local hero, row = RowFor(client, message.quest)
    local before = row.PreQuestID1 or 0
    if hero.quests[row.Id] or IsDone(hero, row) or before ~= 0 and not hero.done[before] then return end
    if hero.level < (row.MinLevelLimit or 0) or not IsWith(hero, row.StartObjectID) then return end
    hero.quests[row.Id] = {step = 1, count = 0}
    Change(hero)
end

function Clients.handlers.FinishQuest(client, message)
    local hero, row = RowFor(client, message.quest)
    local state = hero.quests[row.Id]
    if not state or row.steps[state.step] or not IsWith(hero, row.FinishObjectID) then return end
    local kinds, whats, counts = Tables.List(row["QuestAward.RewardType"]), Tables.List(row["QuestAward.Param1"]), Tables.List(row["QuestAward.Param2"])
    local items = 0
    for _, kind in ipairs(kinds) do items = items + (kind == "qrtItem" and 1 or 0) end
    -- All or nothing: whoever comes back with a full bag would get the rest each time.
    if not Bags.HasFree(hero, items) then return Chat.Tell(client, "背包满了，先整理一下吧。") end
    hero.quests[row.Id], hero.done[row.Id] = nil, Clock.Day()
    for i, kind in ipairs(kinds) do
        if kind == "qrtExp" then Heroes.Learn(hero, counts[i]) else Bags.Give(hero, whats[i], counts[i]) end
    end
    Bags.Send(hero)
    Change(hero)
end

function Clients.handlers.AbandonQuest(client, message)
    local hero, row = RowFor(client, message.quest)
    if row.CanAbandon ~= 1 or not hero.quests[row.Id] then return end
    hero.quests[row.Id] = nil
    Change(hero)
end

function Clients.handlers.TalkTo(client, message)
    local hero, being = World.HeroOf(client), World.beings[message.uid]
    if not being or not being.npc or not World.IsNear(hero, being, talkDistance) then return end
    if not being.isWild then World.Listen(being, hero) end
    World.Face(hero, being)
    Count(hero, "qttInteractNpc", being.npc)
end

-- Herbs and the like take a moment, one after the other, and whoever walks away meanwhile gets nothing.
local doodads = Tables.Read "doodadTable"
function Clients.handlers.Touch(client, message)
    local hero, thing = World.HeroOf(client), World.things[message.uid]
    local function IsThere()
        return thing and not thing.isGone and hero.place and hero.hp > 0 and World.IsNear(hero, thing, touchDistance)
    end
    local isAtIt = hero.touch and hero.touch.thing == thing -- automatic play may ask again before he is through
    if isAtIt or not IsThere() then return end
    local touch = {thing = thing}
    hero.touch = touch -- the latest
    local seconds = doodads[thing.kind].operationTime or touchSeconds
    World.Tell(thing.place.level, "Touches", {uid = hero.uid, thing = thing.uid, seconds = seconds})
    Clock.After(seconds, function()
        if hero.touch ~= touch then return end
        hero.touch = nil
        if not IsThere() then return end
        if grows[thing.kind] then World.UseUp(thing, grows[thing.kind]) end
        if blessings[thing.kind] then Heroes.Bless(hero, blessings[thing.kind]) end
        Count(hero, "qttOperateDoodad", thing.kind)
    end)
end

-- What happens in a window counts, too: a riddle that has been solved.
function Clients.handlers.Solved(client, message)
    Count(World.HeroOf(client), "qttQuestVariableClient", message.riddle)
end
