-- The name over somebody's head, how hurt he is, what he has for the player, and for a while what he has said. The client uses each board again for others.

local Chat = require "Game/Chat"
local ChatText = require "Game/ChatText"
local Quests = require "Game/Quests"
local World = require "Game/World"

local HeadBoard = {}
HeadBoard.__index = HeadBoard

function HeadBoard.new() return setmetatable({saying = 0}, HeadBoard) end
function HeadBoard:OnInit() end

function HeadBoard:OnOpen(uid)
    self.uid = uid
    World.boards[uid] = self
    self.name.text = World.NameOf(uid)
    self.name.enabled = true
    self:FallSilent()
    self:ShowSign()
    self:OnRefresh(0)
end

-- Whether he has a quest for the player, or waits for him.
function HeadBoard:ShowSign()
    if not self.sign then return end
    local who = World.known[self.uid]
    local npc = who and who.npc
    local quest, step = Quests.WithNpc(npc)
    local isAwaited = Quests.LeadTo(npc)
    self.sign.sceneObject:SetActive(isAwaited or quest ~= nil)
    self.sign.text = step == TraceQuest.QuestStep.toAccept and not isAwaited and "!" or "?"
end

Quests.onChanged:Add(function()
    for _, board in pairs(World.boards) do board:ShowSign() end
end)

-- From a lookout all names of the town would lie over each other.
local farthest, pause, nextLook = 28, 0.4, 0 -- metres from the camera; seconds between two looks
UpdateBeat:Add(function()
    if Time.now < nextLook then return end
    nextLook = Time.now + pause
    local camera = Camera.main
    for uid, board in pairs(World.boards) do
        local body = EntityManager.Instance:FindProxy(uid)
        local isNear = not camera or not body or Vector3.Distance(body.transform.position, camera.transform.position) < farthest
        if not IsNull(board.name) then board.name.sceneObject:SetActive(isNear) end
    end
end)

function HeadBoard:OnRefresh(tag)
    local share = World.HealthOf(self.uid)
    self.bar:SetActive(share > 0 and share < 1)
    self.hp.fillAmount = share
end

local longest, shortest, perCharacter = 12, 3, 0.08 -- seconds
function HeadBoard:Say(text)
    if not self.bubble then return end
    self:FallSilent()
    self.bubble.sceneObject:SetActive(true)
    self.bubble.sceneObject.parent.parent:SetAsLastSibling() -- over the names of others
    self.bubble:SetText(ChatText.Marked(text))
    StartRoutine(function(saying)
        Wait(math.min(shortest + #text / 3 * perCharacter, longest))
        if self.saying == saying and not IsNull(self.bubble) then self:FallSilent() end
    end, self.saying)
end

function HeadBoard:FallSilent()
    self.saying = self.saying + 1
    if self.bubble then self.bubble.sceneObject:SetActive(false) end
end

Chat.onSaid:Add(function(line)
    local board = line.channel ~= Chat.news and World.boards[line.uid]
    if board then board:Say(line.text) end
end)

function HeadBoard:OnClose()
    if World.boards[self.uid] == self then World.boards[self.uid] = nil end
end
function HeadBoard:SetHudNodeVisibleAfterOptimized(visible) self.name.enabled = visible end

return HeadBoard
