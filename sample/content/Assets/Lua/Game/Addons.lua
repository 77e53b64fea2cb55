-- What a small install leaves out (addon.txt names it) is fetched from the update server while the game runs.

local json = require "cjson.safe"
local Event = require "Game/Event"

local Addons = {
    state = "missing", -- then "onProgress", and in the end "finish" or "error"
    share = 0,
    onChanged = Event(),
}

local function Launcher() return TarnGame.Launcher.LauncherUpdate.GetInstance() end

local function Change(state, share)
    Addons.state, Addons.share = state, share
    Addons.onChanged()
end

function Addons.AreHere() return Launcher():AddonIsComplete() end

function Addons.Kilobytes() return math.ceil(tonumber(tostring(Launcher().downAllSize)) / 1024) end

-- Over a phone's network a player wants to be asked first.
function Addons.CostsMoney() return Launcher():isNeedAddonPrompt() end

local function FetchListed(list)
    local lines = {}
    for line in list:gmatch "[^\r\n]+" do
        if line:find "|1$" then lines[#lines + 1] = line end
    end
    local object = SceneObject.Create "addons"
    local download = object:AddComponent(TarnGame.AddonHttpDownload)
    download.m_luaCallback = function(report, share)
        local state = json.decode(report).state
        if state ~= "onProgress" then object:Destroy() end
        if state == "finish" then Launcher():UpdateAssetSyncState() end
        Change(state, share)
    end
    download:SetFiles(lines)
    download:RequestDownloadFiles()
end

function Addons.Fetch()
    if Addons.state == "onProgress" then return end
    Change("onProgress", 0)
    Vosk.Manager.VersionManager.Instance:DownloadTextWithUrl(Launcher().abUrl .. "files.txt", Addons, function(_, list, problem)
        if problem == "" then FetchListed(list) else Change("error", 0) end
    end)
end

return Addons
