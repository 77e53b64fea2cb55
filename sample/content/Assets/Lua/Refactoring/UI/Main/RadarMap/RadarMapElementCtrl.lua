-- A boss on the radar: his mark beats like a heart.

local Mark = {}
Mark.__index = Mark

local beat, size = 0.5, 1.25 -- seconds

function Mark.new(controller) return setmetatable({transform = controller.transform}, Mark) end

function Mark:OnInit() self:OnOpen() end

function Mark:OnOpen() self:Grow(size) end

function Mark:OnClose() self.isClosed = true end

function Mark:Grow(to)
    TweenHelper.DoScale(self.transform, to, to, 1, beat, self, function()
        if self.isClosed then self.isClosed = false else self:Grow(to == 1 and size or 1) end
    end)
end

return Mark
