-- A thousand requests for windows, levels and states, in any order and from within each other. `wanted` is where they lead.

local Calls = require "Game/Calls"
local windows, states, levels = UIManager.Instance, GameStateManager.Instance, LevelManager.Instance
local names = {"BagWindow", "ShopWindow", "RoleWindow", "SettingsWindow", "QuestWindow", "ChatWindow", "ItemTipWindow", "DialogueWindow",
    "MainWindowX", "LoginWindowV2", "SelectRoleWindow", "CreateRoleWindow"}
local login, missing, plane = 102, 999, 1003
local maps = {1001, 1002, plane, 1001, 1002, plane, missing}
local item, mostDepth = 1100001, 4

isOver, wanted = false, {state = "Login", level = login}

local function Any(list) return list[math.random(#list)] end

function Enter(level)
    if wanted.state ~= "GamePlay" then
        wanted = {state = "GamePlay"}
        states:SwitchTo "GamePlay"
        if wanted.state ~= "GamePlay" then return end -- who heard of it wanted something else
    end
    wanted.level = level
    states:SwitchTo("GamePlay", {level, 2500, 2500, 0})
end

function Leave(state, level)
    wanted = {state = state, level = level}
    states:SwitchTo(state)
end

local requests = {
    function() windows:Show(Any(names), item) end,
    function() windows:ShowNext(Any(names), item) end,
    function() windows:CloseCurrent() end,
    function() windows:Hide() end,
    function() windows:HideAll() end,
    function() windows:ShowMain() end,
    function() windows:Present(Any(names), item) end,
    function() windows:PresentInclusive(Any(names), item) end,
    function() windows:Dismiss() end,
    function() windows:Dismiss(Any(names)) end,
    function() windows:OpenWindow(true, Any(names), item) end,
    function() windows:CloseWindow(true, Any(names), 0) end,
    function() Enter(Any(maps)) end,
    function() Enter(Any(maps)) end,
    function() if levels.CurrentLevelId == 1002 then Enter(plane) end end,
    function()
        if wanted.state ~= "GamePlay" then return end
        wanted.level = Any(maps)
        levels:LoadLevelScene(wanted.level, math.random() < 0.8)
    end,
    function() Leave("Login", login) end,
    function() Leave("SelectRole", 100) end,
    function() Leave("CreateRole", 101) end,
    function() error "as scripts do" end,
}

local count, depth, isBusy = 0, 0, true
local function Request()
    if depth >= mostDepth then return end
    count, depth = count + 1, depth + 1
    pcall(Any(requests))
    depth = depth - 1
end
function Calls.Note() if isBusy and math.random() < 0.05 then Request() end end

StartRoutine(function()
    while count < 1000 do
        Request()
        local pause = math.random()
        if pause < 0.03 then Wait(math.random()) elseif pause < 0.5 then WaitFrames(math.random(4)) end
    end
    isBusy = false
    if wanted.level == missing then wanted = {state = "Login", level = login} end
    isOver = true
end)
