-- Movies that each hero sees once, by their rows in movieTable. The server keeps them among the lessons that he has had.

local Link = require "Network/Link"

local Movies = {
    areSkipped = false, -- as scripts that play want it
    seen = {}, -- by name
    window = nil, -- that of the one that plays
}

local follow = {} -- what comes after each

-- False when it isn't to be seen, or can't be; otherwise `goOn` is called at its end.
function Movies.PlayOnce(name, goOn)
    if Movies.areSkipped or Movies.seen[name] then return false end
    local manager = Vosk.Manager.CutSceneManager.Instance
    if manager.CurrentMovieName == name then return true end
    manager:PlayMovie(name)
    if manager.CurrentMovieName ~= name then return false end
    follow[name] = goOn
    return true
end

function Movies.OnEnded(name)
    if not Movies.seen[name] then Link.Send("Learnt", {lesson = name}) end
    Movies.seen[name] = true
    local goOn = follow[name]
    follow[name] = nil
    if goOn then goOn() end
end

-- Whoever falls gets his moment first. The movie plays where he fell: whoever has left that level doesn't see it, so automatic
-- play waits, and does so from the blow on, since the quest may lead away before he is seen to fall.
local falls, mostSeconds, pause = {[3002] = "KingFalls"}, 6, 2
local fellIn -- the level
local function IsToCome(npc) return falls[npc] and not Movies.areSkipped and not Movies.seen[falls[npc]] end

function Movies.OnSlain(npc)
    if not IsToCome(npc) then return end
    fellIn = LevelManager.Instance.CurrentLevelId
    AIManagerX.Instance:InterruptAI(mostSeconds)
end

function Movies.OnDied(npc)
    if not IsToCome(npc) then return end
    AIManagerX.Instance:InterruptAI(pause + 1)
    StartRoutine(function()
        Wait(pause)
        if GameStateManager.Instance.IsGamePlaying and LevelManager.Instance.CurrentLevelId == fellIn then Movies.PlayOnce(falls[npc]) end
    end)
end

function Movies.Skip()
    local movie = Vosk.Manager.CutSceneManager.Instance.CurCutscene
    if movie then movie:SkipAndEndPlay() end
end

-- Called by the movies themselves: a text of locazationTable, and who speaks, a row of npcTable.
function Movies.Say(word, npc)
    if not Movies.window then return end
    local speaker = StaticDataManager.Instance.DataCenter.npcTable:findItemWithId(tonumber(npc) or 0)
    Movies.window:Say(speaker and speaker.npcName or "", word ~= "" and LanguageManager.Instance:GetContentById(word) or "")
end
function Movies.Sound(event) require "Game/Sounds".Play(event) end

return Movies
