-- Where in the world something is, in server units.

local Quests = require "Game/Quests"

local Places = {}

local function Rows() return StaticDataManager.Instance.DataCenter.spawnTable.datalist:Each() end

-- Everybody who lives in a level, by the rows of the spawn table.
function Places.In(level)
    local found = {}
    for _, row in Rows() do
        if row.SceneId == level then found[#found + 1] = row end
    end
    return found
end

local function OfNpc(level, npc)
    for _, row in ipairs(Places.In(level)) do
        if row.ObjectId == npc then return {level = level, x = row.CenterX, y = row.CenterY} end
    end
end

-- Where a quest goes on: at whoever has it, at what is to be done, or at whoever waits for it.
local function OfQuest(row)
    local quest = Quests.active[row.Id]
    if not quest then return OfNpc(row.StartMapID, row.StartObjectID) end
    if quest:IsComplete() then return OfNpc(row.FinishMapID, row.FinishObjectID) end
    local level, x, y = row.QuestToDo[quest.step].Position:match "^(%d+);(%d+);(%d+)$"
    return level and {level = tonumber(level), x = tonumber(x), y = tonumber(y)}
end

-- Of the quest that he follows, else of the first that he has or could have.
function Places.OfGoal()
    local rows = {}
    for _, quest in pairs(Quests.active) do rows[#rows + 1] = quest.row end
    if #rows == 0 then rows = Quests.Open() end
    table.sort(rows, function(a, b) return a.Id < b.Id end)
    local row = Quests.traced and Quests.RowOf(Quests.traced) or rows[1]
    return row and OfQuest(row)
end

return Places
