-- Whom the player aims at, on the main window. The client aims at those that one can fight or speak with; another player shows
-- after a tap on him.

local Session = require "Network/Session"
local Team = require "Game/Team"
local World = require "Game/World"

local Target = {}
Target.__index = Target

local bodyHeight, bodyWidth = Vector3(0, 1.8, 0), 0.3 -- the width as a share of the height

-- Who stands on the screen where the ground was tapped.
local function PlayerOver(ground)
    local camera, found, distance = Camera.main, nil, math.huge
    local tap = camera:WorldToScreenPoint(ground)
    for uid in pairs(Session.others) do
        local body = EntityManager.Instance:FindActorTransform(uid)
        if body then
            local feet, head = camera:WorldToScreenPoint(body.position), camera:WorldToScreenPoint(body.position + bodyHeight)
            local height = head.y - feet.y
            if feet.z > 0 and feet.z < distance and tap.y > feet.y and tap.y < head.y and math.abs(tap.x - feet.x) < height * bodyWidth then
                found, distance = uid, feet.z
            end
        end
    end
    return found
end

-- Whether a player was meant by the tap.
function Target:Choose(ground)
    self.friend = PlayerOver(ground)
    if self.friend then
        SkillMonitor.Instance:LostLockTarget(0) -- its ring would stay under somebody else
        self.locked = nil
    end
    return self.friend ~= nil
end

-- Nobody fights villagers and herbs: they have no health to show.
function Target:Introduce(uid)
    local window, who = self.window, EntityManager.Instance:FindActor(uid)
    local hasHealth = Session.others[uid] ~= nil or who ~= nil and not who:IsFriend()
    window.targetBar:SetActive(hasHealth)
    window.targetName.text = World.NameOf(uid)
    window.targetName.transform.anchoredPosition = Vector2(0, hasHealth and 16 or 0)
end

function Target:Update()
    local window, target = self.window, SkillMonitor.Instance.LockedTarget
    local locked = target and target.UID
    if locked ~= self.locked then self.locked, self.friend = locked, nil end
    local uid = self.friend or locked
    uid = World.known[uid or 0] and uid
    if uid ~= self.uid then
        self.uid = uid
        window.target:SetActive(uid ~= nil)
        if uid then self:Introduce(uid) end
    end
    if not uid then return end
    window.targetHp.fillAmount = World.HealthOf(uid)
    window.invite.sceneObject:SetActive(Session.others[uid] ~= nil and not Team.Has(uid))
end

return function(window) return setmetatable({window = window}, Target) end
