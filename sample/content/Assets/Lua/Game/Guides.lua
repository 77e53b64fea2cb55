-- What a newcomer is taught, one lesson after the other. Each is a guide of the client's guide configuration, which says
-- when it begins and what belongs to it. The server remembers those that he has had; one that he has left in the middle begins anew.

local Link = require "Network/Link"

local Guides = {
    lessons = {"Walk", "Talk", "Accept", "Fight", "Bag", "Map"}, -- by the numbers of their guides, from 0
    done = {}, -- by lesson
    areSkipped = false, -- as scripts that play want it
}

function Guides.GoOn()
    if Guides.areSkipped then return end
    for number, lesson in ipairs(Guides.lessons) do
        if not Guides.done[lesson] then return GuideManager.Instance:StartGuide(number - 1) end
    end
end

function Guides.Complete(lesson)
    Guides.done[lesson] = true
    Link.Send("Learnt", {lesson = lesson})
    Guides.GoOn()
end

-- The present lesson, or all of them until the next log-in.
function Guides.Skip() GuideManager.Instance:StopGuide(true) end
function Guides.SkipAll()
    Guides.areSkipped = true
    GuideManager.Instance:StopGuide(false)
    GuideManager.Instance.resumingStep = nil -- where it would go on
end

Link.On("Lessons", function(message)
    Guides.done = {}
    for _, lesson in ipairs(message.done) do Guides.done[lesson] = true end
    Guides.GoOn()
end)

return Guides
