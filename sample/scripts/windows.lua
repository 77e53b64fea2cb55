-- Opens the game's windows one after the other and keeps a picture of each in the player's folder:
--     ./play --run sample/scripts/windows.lua

local Session = require "Network/Session"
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

StartRoutine(function()
    Await "LoginWindowV2"
    Find "LoginWindowV2/panel/name":GetComponent(InputField).text = "Wanderer"
    Find "LoginWindowV2/panel/enter":GetComponent(Button):Click()
    Await "SelectRoleWindow"
    Session.EnterAs(1, 2, 0)
    Await "MainWindowX"
    Keep "Main"
    for _, name in ipairs {"Bag", "Shop", "Role", "Settings", "Quest", "Chat"} do
        windows:OpenWindow(true, name .. "Window")
        Await(name .. "Window")
        Keep(name)
        if name == "Bag" then
            Find "BagWindow/panel/list":GetComponent(SXTableViewController):GetTableViewCell(0, 0):GetComponent(Button):Click()
            Await "ItemTipWindow"
            Keep "ItemTip"
            windows:CloseWindow(true, "ItemTipWindow")
        end
        windows:CloseWindow(true, name .. "Window")
    end
    print "These are all"
end)
