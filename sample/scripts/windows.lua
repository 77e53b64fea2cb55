-- Opens the game's windows one after the other and keeps a picture of each in the player's folder:
--     ./play --run sample/scripts/windows.lua

local Session, Talk, World = require "Network/Session", require "Game/Talk", require "Game/World"
local windows = UIManager.Instance

local function Await(window)
    while not windows:IsOpen(window) or GameStateManager.Instance.IsLoading do WaitFrames(1) end
    Wait(1)
end

local function Keep(name)
    local isKept = false
    windows:Screenshot("window_" .. name, function(path)
        isKept = true
        print("picture", path)
    end)
    while not isKept do WaitFrames(1) end
end

local function Find(path) return SceneObject.FindByName(path:match "^[^/]+"):Find(path:match "/(.*)") end

local function SpeakWithSomebody()
    local kinds = StaticDataManager.Instance.DataCenter.npcTable
    for uid, who in pairs(World.known) do
        local kind = who.npc and kinds:findItemWithId(who.npc)
        if kind and (tonumber(kind.dialogue) or 0) > 0 then return Talk.Begin(uid) end
    end
end

StartRoutine(function()
    Await "LoginWindowV2"
    Find "LoginWindowV2/panel/name":GetComponent(InputField).text = "Wanderer"
    Keep "Login"
    Find "LoginWindowV2/panel/enter":GetComponent(Button):Click()
    while GameStateManager.Instance.IsLogin do WaitFrames(1) end
    for _, state in ipairs {"SelectRole", "CreateRole"} do
        while GameStateManager.Instance.IsLoading do WaitFrames(1) end
        GameStateManager.Instance:SwitchTo(state)
        Await(state .. "Window")
        while not windows:IsUIRootCanvasActiveTouch() do WaitFrames(1) end -- the hero shows himself first
        Keep(state)
    end
    require "Game/Guides".SkipAll() -- a lesson closes the windows that don't belong to it, a movie all of them
    require "Game/Movies".areSkipped = true
    Session.EnterAs(1, 2, 0)
    while not GameStateManager.Instance.IsLoading do WaitFrames(1) end
    Keep "Loading"
    Await "MainWindowX"
    Keep "Main"
    SpeakWithSomebody()
    Await "DialogueWindow"
    Keep "Dialogue"
    windows:CloseCurrent "DialogueWindow"
    for _, name in ipairs {"Bag", "Shop", "Role", "Pet", "Mount", "Settings", "Quest", "Puzzle", "Addon"} do
        windows:Show(name .. "Window")
        Await(name .. "Window")
        Keep(name)
        if name == "Bag" then
            Find "BagWindow/panel/list":GetComponent(SXTableViewController):GetTableViewCell(0, 0):GetComponent(Button):Click()
            Await "ItemTipWindow"
            Keep "ItemTip"
            windows:CloseWindow(true, "ItemTipWindow")
        end
        windows:CloseCurrent(name .. "Window")
    end
    windows:OpenWindow(true, "ChatWindow")
    Await "ChatWindow"
    Keep "Chat"
    print "These are all"
end)
