-- The client's side of levels, fights, quests and windows calls these. Some wait for an answer; most only tell what has
-- happened, and the game takes notice where it wants to.

local json = require "cjson.safe"
local Calls = require "Game/Calls"

local Fight = {
    level = nil, -- the level that is open
    servers = {}, notice = "", -- for the log-in
    damage = 0, -- dealt and taken since the level began
}

-- Answers

function Fight.CheckSpellCost(kind, cost) return require "Game/Hero".state.energy >= cost end
function Fight.CheckDeparture(departure) return true end
function Fight.NeedUpdateAllowed(kind) return false end
function Fight.IsQuestSatisfied(quest, state) return require "Game/Quests".StateOf(quest) == state end
function Fight.CheckGuideGroupComplete(group) return require "Game/Guides".done[group] == true end
function Fight.IsAiCanOperationThis(uid) return true end
function Fight.InterceptSendSkillCast(spell) return false end
function Fight.GetAutoAttackSkillId() return require "Game/Skills".Next() end

local friendly = 1
function Fight.GetModelProperty(name, uid) return friendly end

local attributes = {catDamageReduced = 0, catCriHurtRate = 150}
function Fight.GetMainroleAttr(name) return attributes[name] or 0 end

-- What the game keeps

function Fight.OnLevelLoaded(level) Fight.level = level end

-- Each level has its music in a bank of its own, the first that its row names.
local function PlayMusic()
    local map = StaticDataManager.Instance.DataCenter.mapTable:findItemWithId(LevelManager.Instance.CurrentLevelId)
    Fight.music = map and map.dependedBankList.Count > 0 and map.dependedBankList[0] or nil
    if not Fight.music then return end
    local sound = TarnGame.WwiseManager.Instance
    sound:LoadStaticBank(Fight.music)
    sound:PostEventCoroutine(Fight.music, "Play_" .. Fight.music, nil)
end

function Fight.OnLevelStart()
    require "Game/Tips".ShowDeath(false)
    TarnGame.WwiseManager.Instance:LoadStaticBank "Battle"
    Fight.damage = 0
    UIManager.Instance:ShowMain()
    local window = require "Network/Session".window -- it stays from level to level
    if window then
        window:ShowPlace()
        require "Game/Radar".Enter(window.radar)
    end
    PlayMusic()
    require "Game/Scenery".Begin(Fight.music)
    if not require "Game/Movies".seen.Opening then require "Game/Guides".GoOn() end
end

-- The player has crossed the edge of a plane, whose name is new to him.
function Fight.OnLevelSwitchPlane()
    require "Game/Scenery".OnSwitchPlane()
    local window = require "Network/Session".window
    if not window then return end
    window:ShowPlace()
    UIManager.Instance:PresentInclusive("TipMapMessage", window.place.text)
end

function Fight.OnEnterFlaggedArea(kind, isInside)
    local window = require "Network/Session".window
    if kind == "SafeArea" and window then window:ShowSafe(isInside) end
end

function Fight.OnDie(uid)
    require "Game/Sounds".Play("Play_death", uid)
    local who = require "Game/World".known[uid]
    if who then
        require "Game/Movies".OnDied(who.npc)
        require "Game/Guides".OnDied(who.npc)
    end
    local role = EntityManager.Instance.MainRole
    if role and role.UID == uid then require "Game/Tips".ShowDeath(true) end
end

function Fight.OnEndMovie(name) require "Game/Movies".OnEnded(name) end

-- A level that the tables don't have leaves the player nowhere: he goes back to where he can choose another.
function Fight.LoadingFinish()
    local states = GameStateManager.Instance
    if LevelManager.Instance.currentScene or not states.IsGamePlayState then return end
    Fight.ShowTips "这个地方去不了"
    states:SwitchTo "Login"
end

function Fight.ShowMainUI() UIManager.Instance:ShowMain() end

-- The game is over, and with the main window goes what may lie over it.
function Fight.CloseMainUI()
    local windows = UIManager.Instance
    windows:CloseMain()
    for _, name in ipairs {"ChatWindow", "ItemTipWindow", "AskWindow"} do
        if windows:IsOpen(name) then windows:CloseWindow(true, name) end
    end
end

-- The player has come to somebody, or has tapped him from near by.
function Fight.SendInteractNpc(uid) require "Game/Talk".Begin(uid) end

-- Automatic play wants to be in another level. Here one walks: through the gate that leads there.
function Fight.SendFlyToScene(scene)
    local here, gates = LevelManager.Instance.CurSceneTempId, StaticDataManager.Instance.DataCenter.teleportTable
    local group = gates:FindGroup(here)
    if not group then return end
    for _, id in group.groupedElements:Each() do
        local gate = gates:findItemWithId(id)
        if gate.DstSceneID == scene then
            return InputManager.Instance.ControllingActor:MoveTo((LevelManager.Instance:InterpreterFrom(gate.SrcSceneX, gate.SrcSceneY, true)))
        end
    end
end

-- A quest lets the player fly there, for which he stands still until he is told that it is over. Here he walks.
function Fight.MoveToScenePos()
    LevelManager.Instance:OnDelEffect()
    LevelManager.Instance:OnDeleFlyShoe()
end

-- It stands where a plane of this level begins, or wants to go on outside of one.
function Fight.JumpToPlane() require "Network/Link".Send("EnterPlane", {}) end
function Fight.LeaveScene() require "Network/Link".Send("LeavePlane", {}) end

-- The player has come to a place where a quest has something for him.
function Fight.EnterQuestPoint(place) require "Game/Quests".OpenRiddle(place) end

-- The ring around the button for automatic play also stays while that only waits until he has fetched something.
local playsItself = false
local function ShowAuto()
    local window = require "Network/Session".window
    if window then window:ShowAuto(playsItself or AIManagerX.Instance:IsTrusteeWaiting()) end
end

-- Automatic play has begun something, or ended it: the player's quest goes on when nothing else is to be done. Once he
-- steers himself, it waits until he taps it again.
function Fight.SyncAIState()
    ShowAuto()
    if not AIManagerX.Instance:IsRunning() then require "Game/Tips".EndAuto() end
    require "Game/Quests".GoOn()
end
function Fight.CheckAutoQuestState() require "Game/Quests".StopTracing() end

-- The client fights, or only walks, by itself; 3 is neither.
local off = 3
function Fight.OnSwitchTrustee(state)
    playsItself = state ~= off
    ShowAuto()
end

function Fight.OnSkillCircleDragOver()
    local window = require "Network/Session".window
    if window then window.wheel:Turned() end
end

function Fight.CloseDoodad(thing) require "Game/World".inReach[thing.UID] = true end
function Fight.LeaveDoodad(thing) require "Game/World".inReach[thing.UID] = nil end

-- The player bends over a thing for so long; 0 when he has been disturbed.
function Fight.HandleDoodadProcess(seconds)
    local window = require "Network/Session".window
    local thing = require "Game/World".touched
    if window then window:ShowProgress(thing and thing.handleText or "", seconds) end
end

-- Whoever strikes, or comes to where nobody rides, gets off his mount; whoever has far to go mounts, if he has one.
local bell, nextRide = 1100021, 0
function Fight.AutoRideMount()
    if Time.now < nextRide or not require "Game/Addons".AreHere() then return end
    local Hero = require "Game/Hero"
    local slot = Hero.SlotOf(bell)
    if not slot then return end
    nextRide = Time.now + 1 -- until the server has heard of it
    Hero.Use(slot)
end

function Fight.OnLevelUnloaded()
    Fight.level = nil
    if Fight.music then TarnGame.WwiseManager.Instance:UnLoadStaticBank(Fight.music) end
    Fight.music = nil
end

-- What the update server tells the log-in: a list of {name, address}, and some words for the players.
function Fight.SetServerData(servers, notice)
    local isSound, list = pcall(json.decode, servers)
    Fight.servers = {}
    for _, server in ipairs(isSound and type(list) == "table" and list or {}) do
        if type(server) == "table" then table.insert(Fight.servers, server) end
    end
    Fight.notice = require "Game/Chat".Cut(notice, 3000)
end

function Fight.SaveGuideGroupComplete(group) require "Game/Guides".Complete(group) end

-- The health may come with all of its 64 bits, which is no plain number.
function Fight.OnSyncBattleHp(uid, hp, maxHp)
    hp, maxHp = tonumber(tostring(hp)), tonumber(tostring(maxHp))
    require "Game/World".SetHealth(uid, hp, maxHp)
    if uid == require "Game/Hero".uid then require "Game/Guides".OnHurt(hp / maxHp) end
end

function Fight.OnSkillDamage(target, change) Fight.damage = Fight.damage + math.abs(change) end
function Fight.OnApplicationPause(paused) Fight.paused = paused end

function Fight.ShowTips(text) require "Game/Tips".Show(text) end
Fight.DelayShowTips = Fight.ShowTips
function Fight.CheckAudioPermission() require "Game/Voices".CheckMicrophone() end
function Fight.ShowAutoTip(isShown, kind) require "Game/Tips".ShowAuto(isShown, kind) end

function Fight.InputFieldCharsLimitTip(limit) Fight.ShowTips("最多 " .. limit .. " 个字") end

-- Behind the loading screen. The list is kept for good, and the shaders with it.
local shaders
function Fight.WarmUpOnLoading()
    shaders = shaders or Corvel.AssetFileLoader.Load "Assets/GameRoot/Config/Shader/ManualShaderVariants_0.shadervariants"
end

Calls.Watch(Fight, "Game.Fight.")

-- Notices

-- From then on the hero hears the world from where he stands.
function Fight.OnMainRoleAppearanceShow()
    EntityManager.Instance.MainRole:LoadBank()
end

local notices = {
    -- levels, loading and game states
    "OnLevelJumpPosition", "OnInitPosteriorDatas",
    "LoadingShowPlotWindow", "OnCreateRoleStateExit", "OnSelectRoleStateExit",
    -- scene events and trigger volumes
    "DepartureTo", "LeaveDeparture", "OnMountChange", "OnFetterBoxTrigger", "AstralBoxTrigger",
    -- entities
    "OnActorEnterTransform", "OnActorExitTransform", "OnDungeonBossDie", "OnDungeonBossDeadServer",
    "OnNpcInteractionTrigger", "RoleNavPoint", "ShowDPSInfo",
    "MainRoleUpdateHPPercent", "OnSyncBattleSp", "UpdateCanOperationDoodads", "OnUpdateDetectableSoulDoodad",
    "SetTargetAndShow", "TriggerCapture",
    -- skills
    "CloseCaptureNpc", "LeaveCaptureNpc", "ShowDeathMovie",
    -- automatic play
    "ChangeCurTraceQuest", "OnAutoQuestFinishLimitLess", "OnAutoQuestExecuting", "StopAutoQuest",
    "UpdateFollowingState", "LeaveDungeon", "SendEnterGuildScene",
    "OpenDungeonEnterPop", "EnterDungeon", "IdlePlaceAIHandle", "ShowPreviewPath", "HideGuideEffect",
    -- tutorial guide
    "ActiveFunctionOfMain", "OnCommitGuideState", "SendGuideAction", "SetSceneAIRunning", "OnGuideStep",
    "OpenGuideLeftBottom", "OnGuiding",
    -- camera and controls
    "OnFullBodyViewStrategy", "OnHalfBodyViewStrategy", "OnNormalViewStrategy", "RefreshMainRoleShowState",
    "OnPerceivedUpdate",
    -- windows and HUD
    "CloseAttachingPop", "PanelLoading",
    -- cutscenes
    "OnPlayMovie", "OnEnterMovie", "OnExitMovie",
    -- application, update and SDK
    "InitView",
    -- voice
    "VoiceError", "VoiceEvent",
}
for _, name in ipairs(notices) do Fight[name] = Calls.Listener("Game.Fight." .. name) end

return Fight
