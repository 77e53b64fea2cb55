-- Whoever rings for the stag before its model is on the device waits for it here, with a few questions to shorten the time.

local Addons = require "Game/Addons"
local Hero = require "Game/Hero"
local Panel = require "Game/Panel"

local AddonWindow = {hears = {{Addons.onChanged, "Show"}}}

function AddonWindow:OnInit() self.uiEventRegister:AddClick(self.go, function() self:Go() end) end

-- The bell lies in `slot` of his bag.
function AddonWindow:OnOpen(slot)
    self.slot = slot
    self.show:OnFinish() -- pictures of the country, until there is something to wait for
    if Addons.state ~= "onProgress" and not Addons.CostsMoney() then Addons.Fetch() end
    self:Show()
end

function AddonWindow:OnClose()
    self.show:Stop()
    self.isAsking = false
end

local words = {
    missing = {"它还在远方。要用移动网络下载 %dKB 吗？", "召唤它"},
    onProgress = {"它听见了铃声，正从远方赶来。等它的时候，回答几个问题吧。"},
    finish = {"它到了。", "骑上去"},
    error = {"它没有找到路。请检查网络，再试一次。", "再试一次"},
}

function AddonWindow:Show()
    local text, button = unpack(words[Addons.state])
    self.words.text = text:format(Addons.Kilobytes())
    self.fill.fillAmount = Addons.share
    self.percent.text = math.floor(Addons.share * 100) .. "%"
    self.go.sceneObject:SetActive(button ~= nil)
    self.goText.text = button or ""
    if Addons.state == "onProgress" and not self.isAsking then
        self.isAsking = true
        self.show:Play()
    end
end

function AddonWindow:Go()
    if Addons.state ~= "finish" then return Addons.Fetch() end
    self:Close()
    Hero.Use(self.slot)
end

return Panel(AddonWindow)
