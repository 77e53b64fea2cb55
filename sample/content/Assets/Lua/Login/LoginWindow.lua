-- What a player sees first. He gives his name and logs in; then he reads the server's greeting and who else is there.

local BagWindow = require "Bag/BagWindow"
local Session = require "Network/Session"

local LoginWindow = {}

local path = "Assets/GameRoot/UI/Login/LoginWindow.prefab"
local mostLines = 10
local town = 1001
local window, loader
local lines = {}

local function Tell(text)
    lines[#lines + 1] = text
    if #lines > mostLines then table.remove(lines, 1) end
    window:Find("panel/news"):GetComponent(Text).text = table.concat(lines, "\n")
end

local function ServerAddress() return Velder.AppConst.loginServerUrl:match "^(.*):(%d+)$" end

local function LogIn()
    local name = window:Find("panel/name"):GetComponent(InputField).text
    if name == "" then
        Tell "请输入你的名字"
        return
    end
    local address, port = ServerAddress()
    Session.Tell = Tell
    Session.OnEntered = function()
        Session.FindOnline(function(names) Tell("在线: " .. table.concat(names, ", ")) end)
    end
    Session.Begin(address, tonumber(port), name, 1, town)
end

function LoginWindow.Open()
    if loader then return end
    loader = Corvel.AssetFileLoader.Load(path, function(isLoaded, template)
        if not isLoaded then return end
        window = template:Instantiate()
        Session.LookUp((ServerAddress()))
        window:Find("panel/enter"):GetComponent(Button).onClick:Add(LogIn)
        window:Find("panel/bag"):GetComponent(Button).onClick:Add(BagWindow.Open)
    end)
end

function LoginWindow.Close()
    if window then window:Destroy() end
    if loader then loader:Release() end
    window, loader = nil, nil
end

return LoginWindow
