-- The server's part in game_bench.cpp. Its messages wait until Deliver hands them to the game, as if they had just arrived.

local pb = require "pb"
local ids = require "Game/Messages"
local Network = require "Network/Network"
local Session = require "Network/Session"
local World = require "Game/World"

local Bench = {}
local spells = {[0] = 10001, 10101, 10012, 10113} -- plain blows, an arrow and a wave
local others = {0, 0} -- what a hero wears: nothing of his own
local me = 1

Session.Tell = function() end

local waiting, count = {}, 0
local function Hear(name, message)
    count = count + 1
    waiting[count] = {handler = Network.handlers[ids[name]], bytes = pb.encode("Game." .. name, message)}
end

local buffer = {}
function buffer:ReadRawBuffer() return self.bytes end
function Bench.Deliver()
    local last = count
    count = 0
    for i = 1, last do
        buffer.bytes = waiting[i].bytes
        waiting[i].handler(buffer)
    end
end

-- Around the middle of a place, row by row.
local function PlaceOf(uid, level, x, y) return {level = level, x = x + uid % 20 * 25 - 250, y = y + math.floor(uid / 20) * 25, direction = 0} end

local function Player(uid, place)
    return {uid = uid, name = "玩家" .. uid, role = uid % 2, sex = math.floor(uid / 2) % 2 + 1, place = place, hp = 900, maxHp = 1000, speed = 31,
        level = 10, equips = others, mount = 0}
end

-- The player comes into a level, where others and some wolves are already.
function Bench.Enter(level, x, y, players, wolves)
    Bench.level, Bench.x, Bench.y = level, x, y
    local entered = {self = Player(me, {level = level, x = x, y = y, direction = 0}), others = {}, creatures = {}, things = {}}
    for uid = me + 1, players do entered.others[uid - me] = Player(uid, PlaceOf(uid, level, x, y)) end
    for number = 1, wolves do
        entered.creatures[number] = {uid = 0x10000000 + number, npc = 3001, place = PlaceOf(number, level, x, y), hp = 100, maxHp = 120}
    end
    Hear("Entered", entered)
    Bench.Deliver()
end

function Bench.Leave()
    Session.End() -- by himself, so that nobody connects him anew
    Network.handlers[Network.Disconnected]()
end
function Bench.IsPlaying() return GameStateManager.Instance.IsGamePlaying and not GameStateManager.Instance.IsLoading end
function Bench.IsAtLogin() return UIManager.Instance:IsOpen "LoginWindowV2" and not GameStateManager.Instance.IsLoading end

-- The bytes that the scripts have taken since it was asked first; nobody tidies up before it is asked again.
local memory
function Bench.Taken()
    if not memory then
        collectgarbage()
        collectgarbage "stop"
        memory = collectgarbage "count"
        return 0
    end
    local taken = (collectgarbage "count" - memory) * 1024
    collectgarbage "restart"
    memory = nil
    return taken
end

-- Those that the camera sees.
function Bench.Names()
    local count = 0
    for _, board in pairs(World.boards) do count = count + (board.name.sceneObject.activeInHierarchy and 1 or 0) end
    return count
end

function Bench.Appear(uid) Hear("Appeared", {player = Player(uid, PlaceOf(uid, Bench.level, Bench.x, Bench.y))}) end
function Bench.Vanish(uid) Hear("Left", {uid = uid}) end

-- Each runs around a small square of his own, a side a turn.
local corners = {[0] = {0, 0}, {41, 0}, {41, 41}, {0, 41}}
function Bench.Walk(uid, turn)
    local place, from, to = PlaceOf(uid, Bench.level, Bench.x, Bench.y), corners[turn % 4], corners[(turn + 1) % 4]
    Hear("Walks", {uid = uid, fromX = place.x + from[1], fromY = place.y + from[2], toX = place.x + to[1], toY = place.y + to[2],
        speed = 31})
end

function Bench.RunTo(x, z) InputManager.Instance:MoveTo(Vector3(x, 0, z)) end

-- Maps

local Radar = require "Game/Radar"
local update = Radar.Update
function Bench.ShowRadar(isShown)
    Radar.Update = isShown and update or function() end
    SceneObject.FindByName "MainWindowX":Find "radar":SetActive(isShown)
    if not isShown then RadarMapManager.Instance:UnbindRadarMapCtrl() end
end
function Bench.Marks()
    local count = 0
    for _, mark in SceneObject.FindByName "MainWindowX":Find "radar/map/marks".children:Each() do count = count + (mark.active and 1 or 0) end
    return count
end

local marks = {}
for i = 1, 300 do marks[i] = {name = "monster", x = 500 + i % 20 * 200, y = 1500 + math.floor(i / 20) * 130, posFormat = "server"} end
function Bench.OpenMap()
    UIManager.Instance:Show "MapWindow"
    SceneObject.FindByName "MapWindow":Find "panel/view/map/marks":GetComponent(AreaMapTargetHelper):RefreshCustomMarks(marks)
end

local series = 0
function Bench.Cast(uid, target)
    series = series + 1
    Hear("Casts", {uid = uid, spell = spells[uid % 4], target = target, series = series, x = Bench.x, y = Bench.y, seconds = 0})
end
function Bench.Hit(uid, target)
    Hear("Hits", {uid = uid, spell = spells[uid % 4], target = target, series = series, damage = 10 + series % 90,
        hp = 500 + series % 400, maxHp = 1000})
end

-- The server grants the player every cast, and nobody dies of it.
function Session.Cast(spell, target)
    series = series + 1
    Hear("Casts", {uid = me, spell = spell, target = target, series = series, x = Bench.x, y = Bench.y, seconds = 0})
    Hear("Hits", {uid = me, spell = spell, target = target, series = series, damage = 5, hp = 100, maxHp = 120})
    Bench.Deliver()
end

function Bench.Casts() return series end
function Bench.PlayByItself(isOn) AIManagerX.Instance:AddTarget_AutoBattle(isOn and 1 or 0) end

return Bench
