-- What a player sees first: he chooses a server, gives his name and logs in. Beside it stands what is new.

local Fight = require "Game/Fight"
local Session = require "Network/Session"
local Settings = require "Game/Settings"
local ShowChoice = require "Game/ShowChoice"

local LoginWindow = {lines = {}}

local mostServers, mostLines = 2, 3
local noticeWidth, noticeFrame, newsFrame = 600, 136, 28

-- Without an update server there is just the one that the program knows.
local function Servers()
    return #Fight.servers > 0 and Fight.servers or {{name = "石桥镇", address = Velder.AppConst.loginServerUrl}}
end

-- The page with all the news; empty without an update server.
local function NewsAddress() return TarnGame.Launcher.LauncherUpdate.GetInstance().m_packageConfig.noticeurl end

function LoginWindow:OnInit()
    self.uiEventRegister:AddClick(self.enter, function() self:LogIn() end)
    self.uiEventRegister:AddClick(self.more, function() self:ShowNews() end)
    self.name.onSubmit:Add(function() self:LogIn() end)
    for number = 1, mostServers do
        self.uiEventRegister:AddClick(self["server" .. number], function() self:Choose(number) end)
    end
end

function LoginWindow:OnOpen()
    Settings.Apply()
    self.servers = Servers()
    for number = 1, mostServers do
        local server = self.servers[number]
        self["server" .. number].sceneObject:SetActive(server ~= nil)
        if server then self["server" .. number .. "Text"].text = tostring(server.name) end
    end
    self.noticePanel:SetActive(Fight.notice ~= "")
    self.more.sceneObject:SetActive(NewsAddress() ~= "")
    self.notice.text = Fight.notice
    self.noticePanel.transform.size = Vector2(noticeWidth, noticeFrame + self.notice.preferredHeight)
    self:Choose(1)
    self:Forget()
    if Session.farewell then self:Tell(Session.farewell) end
    Session.farewell = nil
    self.name.text = SavedSettings.GetString("name", self.name.text)
end

function LoginWindow:ShowNews()
    UniWebManager.Instance:OpenUrl(NewsAddress(), 0, 0, 0, 0, function(isThere)
        if not isThere then self:Tell "新闻现在打不开，请稍后再试" end
    end)
end

function LoginWindow:Choose(number)
    self.address, self.port = tostring(self.servers[number].address):match "^(.*):(%d+)$"
    if self.address then Session.LookUp(self.address) end
    for other = 1, mostServers do ShowChoice(self["server" .. other], other == number) end
end

-- What the server or the window itself says about the log-in. One reason may come twice, before and after the connection ends.
function LoginWindow:Tell(text)
    if IsNull(self.news) or text == self.lines[#self.lines] then return end
    self.lines[#self.lines + 1] = text
    if #self.lines > mostLines then table.remove(self.lines, 1) end
    self.newsText.text = table.concat(self.lines, "\n")
    self.news.transform.size = Vector2(self.news.transform.size.x, self.newsText.preferredHeight + newsFrame)
    self.news:SetActive(true)
end

function LoginWindow:Forget()
    self.lines = {}
    self.news:SetActive(false)
end

function LoginWindow:LogIn()
    local name = self.name.text
    if name == "" then return self:Tell "请输入你的名字" end
    if not self.address then return self:Tell "这个服务器没有地址" end
    SavedSettings.SetString("name", name)
    self:Forget()
    Session.Tell = function(text) self:Tell(text) end
    Session.Begin(self.address, tonumber(self.port), name)
end

return LoginWindow
