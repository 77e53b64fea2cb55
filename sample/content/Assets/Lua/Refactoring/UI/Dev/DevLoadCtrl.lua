-- What the level's things around the player cost to draw: the most expensive kinds first. A recording tells what the
-- frames until the window's next opening took beyond the one at its begin.

local Panel = require "Game/Panel"
local Analyser = TarnGame.Analyser

local DevLoad = {}

local mostRows = 14

function DevLoad:OnInit()
    self.uiEventRegister:AddRawClick(self.record, function()
        self.recorder:BeginSnap()
        self:Close()
    end)
    self.recorder = self.close.sceneObject.parent.parent:GetComponent(Analyser.RealtimeSkillLoad)
    self.reference = self.close.sceneObject.parent.parent:GetComponent(Analyser.TotalLoad)
end

function DevLoad:OnOpen()
    self:ShowLevel()
    self:ShowSkill()
end

-- A level's topmost objects are things or groups of things. What it streams in lies in a group of its own.
local function AddThings(things, group)
    if group.children.Count == 0 then return table.insert(things, group) end
    for _, thing in group.children:Each() do
        if thing.name == "activeInsRoot" then
            AddThings(things, thing)
        elseif thing.activeInHierarchy then
            table.insert(things, thing)
        end
    end
end

-- What carries a character has no name of its own.
local function NameOf(thing)
    local named = thing.name ~= "" and thing or thing.children.Count > 0 and thing.children[0] or thing.parent
    return (named.name:gsub(" %d+$", ""))
end

-- By name, since a level has many of each.
local function Measure()
    local things, byName, kinds = {}, {}, {}
    for _, root in SceneObject.roots:Each() do AddThings(things, root) end
    local batched, total = {}, {calls = 0, load = 0}
    for _, thing in ipairs(things) do
        local load = Analyser.MapLoadPool.MakeFromGameObject(thing)
        local name = NameOf(thing)
        local kind = byName[name] or {name = name, count = 0, calls = 0, load = 0}
        if load.LoadCount > 0 and not byName[name] then
            byName[name] = kind
            table.insert(kinds, kind)
        end
        kind.count, kind.calls, kind.load = kind.count + 1, kind.calls + load.DrawCount, kind.load + load.LoadCount
        total.calls, total.load = total.calls + load.DrawCount, total.load + load.LoadCount
        for _, part in load.staticRenderLoad:Each() do
            if part.canBatch and not batched[part.MaterialId] then
                batched[part.MaterialId], total.calls = true, total.calls + 1
            end
        end
    end
    table.sort(kinds, function(a, b) return a.load > b.load end)
    return kinds, total
end

function DevLoad:ShowLevel()
    local kinds, total = Measure()
    self.total.text = ("绘制调用 %d / %d，三角形 %d / %d"):format(total.calls, self.reference.referenecDrawCall, total.load,
        self.reference.referenecTriangle)
    local columns = {names = {"物件"}, counts = {"数量"}, calls = {"绘制调用"}, loads = {"三角形"}}
    for row = 1, math.min(#kinds, mostRows) do
        local kind = kinds[row]
        table.insert(columns.names, kind.name)
        table.insert(columns.counts, kind.count)
        table.insert(columns.calls, kind.calls)
        table.insert(columns.loads, kind.load)
    end
    for name, lines in pairs(columns) do self[name].text = table.concat(lines, "\n") end
end

function DevLoad:ShowSkill()
    if self.recorder.recording then self.recorder:EndSnap() end
    local snapshots = self.recorder.snapshots
    if snapshots.Count == 0 then
        self.skill.text = "关闭窗口，施放技能，再打开"
        return
    end
    local last = snapshots[snapshots.Count - 1]
    self.skill.text = ("最多增加：绘制调用 %d，三角形 %d，%.1f 毫秒"):format(last.drawCall, last.triangles, last.frameTime * 1000)
end

return Panel(DevLoad)
