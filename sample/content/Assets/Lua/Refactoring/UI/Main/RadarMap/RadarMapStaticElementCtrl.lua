-- A way out on the radar. It swells once when the level begins, so that one knows where it is.

local Mark = {}
Mark.__index = Mark

local seconds, size = 0.6, 1.6

function Mark.new(controller) return setmetatable({transform = controller.transform}, Mark) end

function Mark:OnInit() self:OnOpen() end

function Mark:OnOpen()
    self.transform.localScale = Vector3(size, size, 1)
    self:OnClose()
end

function Mark:OnClose() TweenHelper.DoScale(self.transform, 1, 1, 1, seconds) end

return Mark
