-- The window's CharaterViwer makes the lists. This shows the model on a stage of its own and dresses it in what was chosen.

local Panel = require "Game/Panel"

local DevCharacterViewer = {}

local stagePath = "Assets/GameRoot/UI/Dev/DevStage.prefab"
local hands = {[MountPoint.RightHand] = "guadian_r_hand", [MountPoint.LeftHand] = "guadian_l_hand"}

function DevCharacterViewer:OnInit()
    self.viewer.onRefresh:Add(function() self:Dress() end)
    self.loaders, self.parts = {}, {}
end

function DevCharacterViewer:OnOpen()
    local loaders = self.loaders
    StartRoutine(function()
        WaitFrames(1) -- the viewer of a new window hasn't started before
        if loaders == self.loaders then self:Load(stagePath, function(template) self:ShowStage(template) end) end
    end)
end

function DevCharacterViewer:ShowStage(template)
    local size = self.picture.transform.size
    local picture = RenderTexture.Create(size.x * 2, size.y * 2)
    self.stage = template:Instantiate()
    self.stage:SurviveSceneChanges()
    self.stage:Find "camera":GetComponent(Camera).targetTexture = picture
    self.picture.texture, self.picture.enabled = picture, true
    self.viewer.proxyAnimator = self.stage:Find "model":GetComponent(Animator)
    self.viewer:InitanimatorUI()
    self:ShowFirst()
end

-- In body, head and hair, which stand first in the lists.
function DevCharacterViewer:ShowFirst()
    local panel = self.close.sceneObject.parent
    self.viewer:SwichCharater(panel:Find "CharContent".children[0])
    local skins = panel:Find "Skins/panel/view/list".children
    for place = 0, 2 do skins[place]:GetComponent(Toggle).isOn = true end
    self.viewer:RefreshView()
end

function DevCharacterViewer:OnClose()
    self.picture.texture, self.picture.enabled = nil, false
    if not IsNull(self.stage) then self.stage:Destroy() end
    for _, loader in ipairs(self.loaders) do loader:Release() end
    self.stage, self.loaders, self.parts = nil, {}, {}
end

-- What comes after the window has closed is too late.
function DevCharacterViewer:Load(path, use)
    local loaders = self.loaders
    table.insert(loaders, Corvel.AssetFileLoader.Load(path, function(isLoaded, template)
        if isLoaded and loaders == self.loaders then use(template) end
    end))
end

function DevCharacterViewer:Dress()
    if IsNull(self.stage) then return end
    local wanted = {}
    for _, path in self.viewer.ChosenSkins:Each() do wanted[path] = "" end
    for _, choice in self.viewer.ChosenAttachments:Each() do
        if choice.attachPath ~= "" then wanted[choice.attachPath] = hands[choice.mountPoint] end
    end
    for path, part in pairs(self.parts) do
        if not wanted[path] then
            part:Destroy()
            self.parts[path] = nil
        end
    end
    for path, bone in pairs(wanted) do
        if not self.parts[path] then self:Load(path, function(template) self:Add(path, template, bone) end) end
    end
end

function DevCharacterViewer:Add(path, template, bone)
    if self.parts[path] then return end
    local model = self.stage:Find "model"
    local place = bone == "" and model or model:GetComponent(Animator):FindBone(bone)
    if not place then return print("The model has no " .. bone) end
    self.parts[path] = template:Instantiate(place)
    self.parts[path]:SetLayer(model.layer, true)
end

return Panel(DevCharacterViewer)
