-- What a player sees first. He gives his name and logs in; then he reads the server's greeting and who else is there.
-- The parts of the window are named in its template.

local Session = require "Network/Session"

local LoginWindow = {}
LoginWindow.__index = LoginWindow

local mostLines = 10
local town = 1001

local function ServerAddress() return Velder.AppConst.loginServerUrl:match "^(.*):(%d+)$" end

function LoginWindow.new() return setmetatable({lines = {}}, LoginWindow) end

function LoginWindow:OnInit()
    self.uiEventRegister:AddClick(self.enter, function() self:LogIn() end)
    self.uiEventRegister:AddClick(self.bag, function() UIManager.Instance:OpenWindow(true, "BagWindow") end)
end

function LoginWindow:OnOpen()
    Session.LookUp((ServerAddress()))
    self.news.text = table.concat(self.lines, "\n")
end

function LoginWindow:Tell(text)
    self.lines[#self.lines + 1] = text
    if #self.lines > mostLines then table.remove(self.lines, 1) end
    if not IsNull(self.news) then self.news.text = table.concat(self.lines, "\n") end
end

function LoginWindow:LogIn()
    local name = self.name.text
    if name == "" then
        self:Tell "请输入你的名字"
        return
    end
    local address, port = ServerAddress()
    Session.Tell = function(text) self:Tell(text) end
    Session.OnEntered = function()
        Session.FindOnline(function(names) self:Tell("在线: " .. table.concat(names, ", ")) end)
    end
    Session.Begin(address, tonumber(port), name, 1, town)
end

return LoginWindow
