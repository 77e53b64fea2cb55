-- What a newcomer sees first and is taught then, one lesson after the other. Each is a guide of the client's guide
-- configuration, which says when it begins and what belongs to it. The server remembers those that he has had; one that he
-- has left in the middle begins anew.

local Link = require "Network/Link"
local Movies = require "Game/Movies"
local Quests = require "Game/Quests"

local Guides = {
    lessons = {"Walk", "Talk", "Accept", "Fight", "Bag", "Map"}, -- by the numbers of their guides, from 0
    done = {}, -- by lesson
    areSkipped = false, -- as scripts that play want it
}

local town = 1001
local times = 0 -- that the lesson on fighting has lost its wolf

-- Another hero, whose lessons the server is about to tell.
function Guides.Begin(isSkipped)
    Guides.areSkipped, Movies.areSkipped = isSkipped, isSkipped
    Guides.done, times = {}, 0
    Movies.seen = Guides.done
end

-- What he has found out by himself. Its lesson would come between him and those to whom the quest leads him.
local function Knows(lesson)
    return lesson == "Talk" and Quests.traced ~= nil or lesson == "Accept" and next(Quests.active) ~= nil
end

local function Learn(lesson)
    Guides.done[lesson] = true
    Link.Send("Learnt", {lesson = lesson})
end

function Guides.GoOn()
    local isPlaying = GameStateManager.Instance.IsGamePlaying -- otherwise the level's begin comes back here
    if not Movies.seen.Opening and not (isPlaying and LevelManager.Instance.CurrentLevelId ~= town) then
        if not isPlaying or Movies.PlayOnce("Opening", Guides.GoOn) then return end
    end
    if Guides.areSkipped then return end
    for number, lesson in ipairs(Guides.lessons) do
        if not Guides.done[lesson] and Knows(lesson) then Learn(lesson) end
        if not Guides.done[lesson] then return GuideManager.Instance:StartGuide(number - 1) end
    end
end

function Guides.Complete(lesson)
    Learn(lesson)
    Guides.GoOn()
end

-- Whether he is still going to be taught that.
function Guides.IsAhead(lesson) return not Guides.areSkipped and not Guides.done[lesson] end

-- The present lesson, or all of them until the next log-in.
function Guides.Skip() GuideManager.Instance:StopGuide(true) end
function Guides.SkipAll()
    Guides.areSkipped = true
    GuideManager.Instance:StopGuide(false)
    GuideManager.Instance.resumingStep = nil -- where it would go on
end

-- Somebody else may have slain the wolf that the lesson on fighting points out. It comes back with the next one,
-- though not for ever where many hunt.
local wolf, reach, mostTimes = 3001, 5, 3
function Guides.OnDied(npc)
    if npc ~= wolf or Guides.done.Fight or not Guides.done.Accept then return end
    StartRoutine(function()
        Wait(1)
        local guides, entities = GuideManager.Instance, EntityManager.Instance
        if Guides.done.Fight or not guides:IsGuideShowing() or entities:FindTargetNpcNearby(wolf, reach, nil) then return end
        times = times + 1
        guides:StopGuide(times == mostTimes)
    end)
end

-- Whoever has struck before the lesson on fighting begins is bitten while it holds him. He is let go while he can still win.
function Guides.OnHurt(share)
    if share < 0.6 and Guides.done.Accept and not Guides.done.Fight and GuideManager.Instance:IsGuideShowing() then Guides.Skip() end
end

-- Whoever has taken a quest before he came to the light has found a way of his own.
Quests.onChanged:Add(function()
    if not Guides.done.Walk and next(Quests.active) and GuideManager.Instance:IsGuiding() then Guides.Skip() end
end)

-- The server hears now what he has had while the connection was lost.
Link.On("Lessons", function(message)
    local known = {}
    for _, lesson in ipairs(message.done) do known[lesson], Guides.done[lesson] = true, true end
    for lesson in pairs(Guides.done) do
        if not known[lesson] then Link.Send("Learnt", {lesson = lesson}) end
    end
    Guides.GoOn()
end)

return Guides
