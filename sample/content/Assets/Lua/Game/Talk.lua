-- What somebody has to say to the player, and what he answers. The window shows the lines one after the other.

local Link = require "Network/Link"
local Quests = require "Game/Quests"
local World = require "Game/World"

local Talk = {
    uid = nil, -- with whom
    npc = nil, -- his row
    quest = nil, -- the row of the quest that it is about
    lines = {}, -- rows of dialogueTable
}

local steps = TraceQuest.QuestStep

local function LinesOf(dialogue)
    local lines, rows = {}, StaticDataManager.Instance.DataCenter.dialogueTable:GetDialogue(dialogue)
    if rows then
        for _, line in rows:Each() do lines[#lines + 1] = line end
    end
    return lines
end

-- About a quest that he gives or ends; otherwise he says what he always does.
local function Choose()
    local quest, step = Quests.WithNpc(Talk.npc.Id)
    Talk.quest, Talk.step = quest, step
    local dialogue = quest and tonumber(step == steps.toAccept and quest.AcceptDialogID or quest.CompleteDialogID)
    Talk.lines = LinesOf(dialogue or tonumber(Talk.npc.dialogue) or 0)
end

-- Automatic play speaks to him each second until the quest has changed, also while the server thinks about an answer.
local patience = 3
local answered = {} -- the latest answer: to which quest and step, and when
local function IsAnswered(npc)
    local quest, step = Quests.WithNpc(npc)
    return quest ~= nil and quest.Id == answered.quest and step == answered.step and Time.now - answered.at < patience
end

function Talk.Begin(uid)
    local who = World.known[uid]
    local npc = who and who.npc and StaticDataManager.Instance.DataCenter.npcTable:findItemWithId(who.npc)
    if not npc or IsAnswered(npc.Id) then return end
    local isSpeaking = uid == Talk.uid and UIManager.Instance:IsOpen "DialogueWindow"
    Talk.uid, Talk.npc = uid, npc
    Link.Send("TalkTo", {uid = uid})
    if isSpeaking then return end
    Choose()
    UIManager.Instance:ShowNext "DialogueWindow"
end

local function Look(uid, isOn)
    local who = EntityManager.Instance:FindActor(uid)
    if who then who:ActivateLookAt(BaseActor.LookAtCondition.Camera, isOn) end
end

-- The camera has two views of a talk, and sees no creatures in them: all others may stand and walk where they like.
local fromEast, fromWest = 0, 1
local view -- the one that is open

-- It comes near from the hero's side, where the other one's face is to be seen, or from the other side if he himself would be
-- in the way.
local function ComeNear(way, other)
    local isBefore = -way.z * 1.7 > math.abs(way.x)
    local cameras, best = CameraManager.Instance, (way.x > 0) ~= isBefore and fromEast or fromWest
    if view == best then return end
    view = best
    cameras:PushSenarioMode(view, other)
    cameras.PlayerCamera:Mask(2 ^ GameConst.Layers.Name.SpellVFX, false) -- what lies on the others, too
end

local faced = {} -- those two, by uid
local shown = {} -- they, and whoever attacks the player meanwhile: by uid

World.onCast:Add(function(cast)
    if cast.target == faced[1] then shown[cast.uid] = true end
end)

local function TurnTo(who, other)
    local way = other.position - who.position
    way.y = 0
    if way:Length() > 0.1 then who.rotation = Quaternion.LookRotation(way) end
end

-- Villagers walk about, and one may have come to stand where the hero does. From him to the hero, who takes a step back then.
-- The camera looks north: whoever stands behind a villager comes round to his side, since it would see nothing but his back.
local closest, apart, mostBehind = 1.1, 1.6, 0.6
local function KeepApart(hero, from, to)
    local way = from.position - to.position
    way.y = 0
    local distance = way:Length()
    local isBehind = way.z > math.abs(way.x) * mostBehind
    if isBehind then
        way = Vector3(way.x < 0 and -1 or 1, 0, 0)
    elseif distance >= closest then
        return way
    else
        way = distance > 0.1 and way / distance or Vector3(0, 0, -1)
    end
    hero:MoveTo(to.position + way * apart, false, false)
    local talk = faced
    StartRoutine(function()
        repeat WaitFrames(1) until IsNull(hero) or not hero:IsActiveMoving()
        if faced ~= talk or IsNull(from) or IsNull(to) then return end
        TurnTo(from, to)
        TurnTo(to, from)
    end)
    return way
end

-- He may have been on his way, and come to stand elsewhere. Others may speak to him, too: he turns to each of them, but
-- whoever is in a talk sees his face.
World.onStopped:Add(function(uid)
    if uid ~= faced[2] then return end
    StartRoutine(function()
        local talk, entities = faced, EntityManager.Instance
        local other, to, from = entities:FindActor(uid), entities:FindActorTransform(uid), entities:FindActorTransform(talk[1])
        while not IsNull(other) and other:IsActiveMoving() do WaitFrames(1) end
        if faced ~= talk or IsNull(to) or IsNull(from) then return end
        TurnTo(to, from)
        ComeNear(from.position - to.position, to)
    end)
end)

-- On a layer that the camera sees and the sun shines on. In each frame, since new clothes are a creature's again.
local function StayInSight()
    for uid in pairs(shown) do
        local who = EntityManager.Instance:FindActor(uid)
        if who then who.AppXXCom:SyncRendererLayer(GameConst.Layers.Name.CutScene) end
    end
end

local function LookAway()
    if #faced == 0 then return end
    LateUpdateBeat:Remove(StayInSight)
    for _, uid in ipairs(faced) do Look(uid, false) end
    for uid in pairs(shown) do
        local who = EntityManager.Instance:FindActor(uid)
        if who then who:UpdateActorLayer() end
    end
    faced, shown, view = {}, {}, nil
    CameraManager.Instance:PopSenarioMode()
end

local function HeadOf(uid) return EntityManager.Instance:FindActorProxy(uid):FindSocketTransform(BindingSocket.Head) end

-- The player turns to him, and both look each other in the eyes while they speak. One talk may take the place of another.
function Talk.Face(isOn)
    LookAway()
    local entities = EntityManager.Instance
    local hero, other = entities.MainRole, entities:FindActor(Talk.uid or 0)
    local from, to = hero and entities:FindActorTransform(hero.UID), other and entities:FindActorTransform(other.UID)
    if not isOn or not from or not to then return end
    TurnTo(from, to)
    hero:IKLookAt(HeadOf(other.UID))
    other:IKLookAt(HeadOf(hero.UID))
    faced = {hero.UID, other.UID}
    for _, uid in ipairs(faced) do
        Look(uid, true)
        shown[uid] = true
    end
    ComeNear(KeepApart(hero, from, to), to)
    LateUpdateBeat:Add(StayInSight)
end

-- That he has been spoken to may have been what the quest was about. Whether there is something new to say.
function Talk.Renew()
    local quest, step = Talk.quest, Talk.step
    Choose()
    return Talk.quest ~= quest or Talk.step ~= step
end

-- Whether he has the next part of the story for whoever hands in this one.
function Talk.LeadsOn()
    if Talk.step ~= steps.tofinished or Talk.quest.Id ~= Quests.traced then return false end
    local next = Quests.After(Talk.quest.Id)
    return next ~= nil and next.StartObjectID == Talk.npc.Id
end

-- The answer to the last line, counted from 1. The first one agrees; any other means later, so nothing leads him back here.
function Talk.Answer(number)
    if not Talk.quest then return end
    if number ~= 1 then return Quests.StopTracing() end
    local id = Talk.quest.Id
    local state = Quests.StateOf(id)
    answered = {quest = id, step = Talk.step, at = Time.now}
    if Talk.step == steps.toAccept then Quests.Accept(id) else Quests.Finish(id) end
    -- The server may refuse, as when his bag is full: he isn't led back to the same question until he has made room.
    StartRoutine(function()
        Wait(patience)
        if Quests.traced == id and Quests.StateOf(id) == state then Quests.StopTracing() end
    end)
end

return Talk
