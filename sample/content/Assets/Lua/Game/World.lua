-- Hands what the server tells of a level to the client, which shows it. Session calls this; whoever wants to know what
-- stands where asks the EntityManager.

local Addons = require "Game/Addons"
local Event = require "Game/Event"
local Looks = require "Game/Looks"

local World = {
    onCast = Event(), -- the message
    onStopped = Event(), -- uid; he may have turned to somebody
    onAuras = Event(), -- uid; something else lies on him
    known = {}, -- by uid: name and health of all in sight
    boards = {}, -- by uid: what shows them over their heads
    inReach = {}, -- by uid: things beside which the player stands
    touched = nil, -- the row of the thing that he is busy with
}

local standing, inRange = 2, 2 -- how somebody moves and why he comes into sight
local unseen = 3 -- the aura of whoever only the blessed can see
local runSpeed = 1 -- the attribute

local function Entities() return EntityManager.Instance end

function World.NameOf(uid) return World.known[uid] and World.known[uid].name or "" end

function World.PetOf(uid)
    for pet, who in pairs(World.known) do
        if who.host == uid then return pet end
    end
end

function World.HealthOf(uid)
    local who = World.known[uid]
    return who and who.hp / who.maxHp or 0
end

local function Appear(uid, who, name)
    local before = World.known[uid] -- after a lost connection; what lay on him still shows
    World.known[uid] = {name = name, hp = who.hp, maxHp = who.maxHp, auras = before and before.auras}
    local place = who.place
    Entities():HandleCharAppearRawData(uid, place.x, place.y, place.direction, standing, 0, who.hp, who.maxHp, 0, 0, 0,
        inRange, 0)
end

-- What lies on him, such as a blessing, is seen. The player is told of his own, which may show him others whom he couldn't see
-- before. `auras` has the time when each ends.
local function ShowAuras(player, isNew)
    local entities, who, has = Entities(), World.known[player.uid], {}
    if not who then return end
    local before, isChanged = who.auras or {}, false
    for i, aura in ipairs(player.auras) do has[aura] = Time.now + (player.auraSeconds[i] or 0) end
    local isMine = entities.MainRole ~= nil and entities.MainRole.UID == player.uid
    for aura in pairs(before) do
        if not has[aura] then
            entities:UpdateAuraState(player.uid, aura, false, false)
            isChanged = true
        end
    end
    for aura in pairs(has) do
        entities:UpdateAuraState(player.uid, aura, true, isNew)
        isChanged = isChanged or not before[aura]
        local row = StaticDataManager.Instance.DataCenter.auraTable:findItemWithId(aura)
        if isNew and isMine and row and not before[aura] then
            require "Game/Tips".Show(row.AuraName)
            require "Game/Tips".Show(row.AuraInfo)
        end
    end
    who.auras = has
    if isMine and isChanged then entities:UpdateProxiesVisible() end
    World.onAuras(player.uid)
end

-- Riders go on foot until their mounts have been fetched.
local function MountOf(who) return Addons.AreHere() and who.mount or 0 end
Addons.onChanged:Add(function()
    if Addons.state ~= "finish" then return end
    for uid, who in pairs(World.known) do
        if (who.mount or 0) ~= 0 then Entities():SyncEnityMountState(uid, MountOf(who), 0) end
    end
end)

function World.AddPlayer(player)
    Appear(player.uid, player, player.name)
    World.known[player.uid].mount = player.mount
    local data = Looks.Record(player)
    data.role_id, data.role_name, data.role_level = player.uid, player.name, player.level
    data.name_color, data.mount_monster_id = 1, MountOf(player)
    Entities():SyncRoleData(data)
    Entities():UpdateActorAttribute(player.uid, runSpeed, player.speed)
    ShowAuras(player, false)
end

-- Another level, another coat, a mount or a blessing.
function World.ChangePlayer(player)
    local entities = Entities()
    local looks = Looks.Record(player)
    entities:SyncFashionChange(player.uid, looks.clothes_id, 0, 0, 0, 0, looks.horcruxes_id, 0, 0, 0)
    if World.known[player.uid] then World.known[player.uid].mount = player.mount end
    entities:SyncEnityMountState(player.uid, MountOf(player), 0)
    entities:UpdateActorAttribute(player.uid, runSpeed, player.speed)
    ShowAuras(player, true)
    World.Recover(player)
end

function World.AddCreature(creature)
    local tables = StaticDataManager.Instance.DataCenter
    if creature.pet ~= 0 then
        local row = tables.petTable:findItemWithId(creature.pet)
        Appear(creature.uid, creature, row and row.name or "")
        World.known[creature.uid].host = creature.host
        Entities():SyncPetRawData(creature.uid, creature.pet, World.NameOf(creature.host), 1, creature.pet, false, creature.host)
    else
        local row = tables.npcTable:findItemWithId(creature.npc)
        Appear(creature.uid, creature, row and row.npcName or "")
        World.known[creature.uid].npc = creature.npc
        Entities():SyncNpcRawData(creature.uid, creature.npc, 1, 0, 0)
        if row and row.invisible == 1 then Entities():UpdateAuraState(creature.uid, unseen, true, false) end
    end
end

local untouched = 0
function World.AddThing(thing)
    local row = StaticDataManager.Instance.DataCenter.doodadTable:findItemWithId(thing.kind)
    World.known[thing.uid] = {name = row and row.doodadName or "", hp = 1, maxHp = 1, thing = row}
    Entities():HandleDoodadRawAppear(thing.uid, thing.kind, thing.place.x, thing.place.y, thing.place.direction, untouched)
end

-- What is seen of him stays behind and dissolves. Talks and movies hide him.
local function Fade(uid)
    local isHidden = UIManager.Instance:IsOpen "DialogueWindow" or Vosk.Manager.CutSceneManager.Instance.CurrentMovieName ~= ""
    local who = not isHidden and Entities():FindActor(uid)
    if who then who.AppModCom:MakeCorpse(who, 0) end
end

function World.Remove(uid)
    World.known[uid] = nil
    Fade(uid)
    Entities():HandleEntityDisappear(uid, 0)
end

-- The client keeps nobody's body for the next game unless it hears that he has gone. `stays` is the one who does.
function World.Clear(stays)
    for uid in pairs(World.known) do
        if uid ~= stays then Entities():HandleEntityDisappear(uid, 0) end
    end
    World.known = {[stays or 0] = World.known[stays]}
end

function World.Enter(message)
    local player, states = message.self, GameStateManager.Instance
    local isPlaying = states.IsGamePlayState and not states.IsLogin -- he may still be on his way out
    if not isPlaying then states:SwitchTo "GamePlay" end
    local hero = Entities().MainRole
    local isAlive = hero and not hero.IsDead and not hero.IsDeadByServer -- the blow may not have landed yet
    World.Clear(isPlaying and isAlive and hero.UID == player.uid and player.uid or nil)
    require "Game/Tips".ShowDeath(false) -- he may have lost the connection while he lay there
    LevelManager.Instance:SetCurScene(player.place.level, player.place.level)
    local begin = SyncBeginData()
    begin.role_id, begin.role_name, begin.role_class, begin.role_sex = player.uid, player.name, player.role, player.sex
    begin.role_level, begin.current_hp = player.level, player.hp
    Entities().BeginGameData = begin
    World.AddPlayer(player)
    states:SwitchTo("GamePlay", {player.place.level, player.place.x, player.place.y, player.place.direction})
    -- Only now, or they would stand as high as the ground of the level that he leaves.
    for _, other in ipairs(message.others) do World.AddPlayer(other) end
    for _, creature in ipairs(message.creatures) do World.AddCreature(creature) end
    for _, thing in ipairs(message.things) do World.AddThing(thing) end
end

function World.Stop(uid, place, isForced)
    Entities():HandleCharStop(uid, isForced, place.x, place.y, place.direction)
    World.onStopped(uid)
end

function World.Walk(walk)
    Entities():HandleCharMove(walk.uid, walk.fromX, walk.fromY, walk.toX, walk.toY, walk.speed)
end

-- Fights

-- The client says so when the blow lands.
function World.SetHealth(uid, hp, maxHp)
    if World.known[uid] then World.known[uid].hp, World.known[uid].maxHp = hp, maxHp end
    if World.boards[uid] then World.boards[uid]:OnRefresh(0) end
end

local level, rune, preparing, operating, critical, normal, health = 1, 0, 3, 6, 1, 4, 1 -- as the client counts them
local framesPerSecond = 16

function World.Cast(cast)
    local function Tell(state, frames)
        SkillManager.Instance:OnSpellCastFromServer(cast.uid, cast.spell, level, rune, cast.target, cast.x, cast.y, state, frames, 0,
            cast.series)
    end
    local frames = math.floor(cast.seconds * framesPerSecond)
    local row = SkillManager.Instance:GetPlayerSpellById(cast.spell)
    -- What is prepared plays from then on and strikes by itself; 0 ends the warning.
    Tell(row and row.prepareTime > 0 and preparing or operating, frames)
    World.onCast(cast)
end

function World.Hit(hit)
    local skills = SkillManager.Instance
    skills:OnSpellEffectFromServer(hit.uid, hit.spell, level, rune, hit.target, hit.missile, hit.series, hit.isCritical and critical or normal, -hit.damage, 1, health, 0)
    skills:OnSpellDamageFromServer(hit.target, hit.hp, hit.maxHp)
    local target = World.known[hit.target]
    if hit.hp == 0 and target then require "Game/Movies".OnSlain(target.npc) end
end

-- Something that flies by itself. The server says whom it hits, and when it is gone.
function World.Launch(missile)
    local place = missile.place
    World.known[missile.uid] = {name = "", hp = 1, maxHp = 1}
    Entities():HandleMissleRawAppear(missile.uid, missile.owner, missile.kind, place.x, place.y, 0, place.direction, 0, 0)
end

-- Without a blow.
function World.Recover(message)
    SkillManager.Instance:OnSpellDamageFromServer(message.uid, message.hp, message.maxHp)
    if (message.healed or 0) > 0 then SkillHelper.CreateHurtNumber(message.uid, message.healed, 0, normal, message.uid) end
end

-- Somebody bends over a herb, or reads a stone.
function World.Touch(message)
    local hero, who = Entities().MainRole, World.known[message.thing]
    if hero and hero.UID == message.uid then World.touched = who and who.thing end
    SkillManager.Instance:OnSpellCastFromServer(message.uid, 0, 0, 0, message.thing, 0, 0, operating, 0, 0, 0)
end

-- He lies where the server has him, also if he was running. The player's own steps end at once, before he falls.
function World.Die(uid, place)
    local role = Entities().MainRole
    local isMine = role ~= nil and role.UID == uid
    if isMine then World.inReach = {} end -- the dead touch nothing, so nobody will tell that he has left
    World.Stop(uid, place, isMine)
    SkillManager.Instance:OnSpellDieFromServer(uid, false)
end

function World.Revive(player)
    local role = Entities().MainRole
    if role and role.UID == player.uid then require "Game/Tips".ShowDeath(false) end
    Fade(player.uid) -- he gets up elsewhere
    Entities():HandleCharRevive(player.uid)
    World.Stop(player.uid, player.place, true)
    SkillManager.Instance:OnSpellDamageFromServer(player.uid, player.hp, player.maxHp)
end

function World.Drop(drop)
    World.known[drop.drop] = {name = "", hp = 1, maxHp = 1}
    Entities():HandleRawDropItemAppear(drop.from, drop.place.x, drop.place.y, drop.drop, drop.count, drop.item, drop.npc, drop.owner)
end

-- Crowns of trees thin out where they stand between the hero and the camera. Movies have places of their own.
local function TellTrees()
    local hero, isMovie = Entities().MainRole, Vosk.Manager.CutSceneManager.Instance.CurrentMovieName ~= ""
    local body = hero and hero.AnimatorHelper
    local place = IsNull(body) and Vector3() or body.transform.position
    ShaderGlobals.SetVector("_HeroPlace", Vector4(place.x, place.y + 1, place.z, (isMovie or IsNull(body)) and 0 or 1))
end
LateUpdateBeat:Add(TellTrees)

return World
