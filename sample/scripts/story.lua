-- Plays the sample's whole story by taps alone, from the log-in to the last quest, and keeps a picture of each stop in the
-- player's folder:
--     ./play --run sample/scripts/story.lua

local Hero, Quests = require "Game/Hero", require "Game/Quests"
local windows, lastQuest = UIManager.Instance, 6

local function IsOpen(window) return windows:IsOpen(window) and not GameStateManager.Instance.IsLoading end

local function Await(window)
    while not IsOpen(window) do WaitFrames(1) end
    Wait(0.5)
end

-- Whoever is new makes his role, all others choose one.
local function AwaitRole()
    while not (IsOpen "CreateRoleWindow" or IsOpen "SelectRoleWindow") do WaitFrames(1) end
    while not windows:IsUIRootCanvasActiveTouch() do WaitFrames(1) end -- heroes greet him first
    Wait(0.5)
    return IsOpen "CreateRoleWindow" and "CreateRoleWindow" or "SelectRoleWindow"
end

local function Tap(window, path) SceneObject.FindByName(window):Find(path):GetComponent(Button):Click() end

local function Keep(name) windows:Screenshot("story_" .. name, function(path) print("picture", path) end) end

-- Whatever somebody says: yes, and thank you.
local function Agree()
    local window = SceneObject.FindByName "DialogueWindow"
    if window then Tap("DialogueWindow", window:Find "answer1".active and "answer1" or "next") end
end

-- Looks on, or has enough of it at some moment, if `skipsMovies` says so.
local function AwaitMovie()
    local movies = Vosk.Manager.CutSceneManager.Instance
    if movies.CurrentMovieName == "" then return end
    if skipsMovies then
        Wait(math.random() * 8)
        require "Game/Movies".Skip()
    end
    while movies.CurrentMovieName ~= "" do WaitFrames(1) end
end

local function Tell()
    for _, quest in pairs(Quests.active) do
        if quest.id == Quests.traced then print(quest.id, quest:Describe()) end
    end
end

StartRoutine(function()
    Await "LoginWindowV2"
    SceneObject.FindByName "LoginWindowV2":Find "panel/name":GetComponent(InputField).text = "Wanderer"
    Keep "login"
    Tap("LoginWindowV2", "panel/enter")
    local choice = AwaitRole()
    Keep "role"
    require "Game/Guides".SkipAll()
    Tap(choice, "panel/enter")
    Await "MainWindowX"
    AwaitMovie()
    Keep "town"
    Quests.onChanged:Add(Tell)
    local met = {}
    while not Quests.done[lastQuest] do
        AwaitMovie()
        local traced = Quests.traced
        if traced and Quests.active[traced] and not met[traced] then -- first: a quest may lead from one talk to the next
            met[traced] = true
            Keep(tostring(traced))
        elseif windows:IsOpen "DialogueWindow" then
            Wait(0.6)
            Agree()
        elseif windows:IsOpen "PuzzleWindow" then
            Wait(0.6)
            Quests.Solve(1)
            windows:CloseCurrent "PuzzleWindow"
        elseif not traced then
            Tap("MainWindowX", "quests/quest1")
        end
        Wait(0.4)
    end
    windows:Screenshot("story_end", function() print("The story is over at level " .. Hero.state.level) end)
end)
