-- Plays the sample's movies and keeps a picture of every second second in the player's folder, for whoever works on them:
--     ./play --run sample/scripts/movies.lua --size 2400x1080
local movies = Vosk.Manager.CutSceneManager.Instance

local function Keep(name)
    local isKept = false
    UIManager.Instance:Screenshot(name, function(path)
        print("picture", path)
        isKept = true
    end)
    while not isKept do WaitFrames(1) end
end

local function Watch(name)
    movies:PlayMovie(name)
    local sequence = movies.CurCutscene.cutscene
    for seconds = 1, 60, 2 do
        while movies.CurrentMovieName == name and sequence.time < seconds do WaitFrames(1) end
        if movies.CurrentMovieName ~= name then return end
        Keep(string.format("%s_%02d", name, seconds))
    end
end

StartRoutine(function()
    local Session = require "Network/Session"
    Session.Play(1001, "Viewer", 1)
    Watch "Opening"
    Session.Play(1002, "Viewer", 1)
    for _ = 1, 4 do -- into the king's clearing
        Session.Walk(860, 210)
        Wait(1)
    end
    while LevelManager.Instance.CurrentLevelId ~= 1003 or GameStateManager.Instance.IsLoading do WaitFrames(1) end
    Wait(1)
    Watch "KingFalls"
end)
